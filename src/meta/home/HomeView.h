#pragma once

#include "meta/lobby/EdgeButtons.h"
#include "ui/widgets/Covers.h"

class LobbyDataObject;

namespace Brindlemark {

enum class FtueSteps;
class ChinaLobbyState;
class UIMenuComponents;

/// The home screen: a large button for battles, the player's commander in the middle, and around them the
/// ways to all else.
class UIHome final : public UIWholeScreen {
  public:
    TYPE_NAME(UIHome)
    void Construct(ChinaLobbyState* lobby);
    /// The buttons come in once the player has seen what waited.
    void SlideIn();
    void Step() override;

    Link<EdgeButtons> m_buttons{Self()};
    Handle<UIMenuComponents> m_components;
    /// Leads to the commanders, or says from when on there are any.
    Handle<Corbeline::UICButton> m_commander;

  private:
    /// The figure that stands there: "" for players without a commander, and none for those who can't have
    /// one yet.
    std::optional<std::string> Figure() const;
    void ShowCommander();
    void AddBanners();
    void AddChat();

    Link<ChinaLobbyState> m_lobby{Self()};
    Handle<UICanvas> m_world, m_banners;
    Dropped<std::vector<Ref<LobbyDataObject>>> m_shownBanners{Self()};
    std::optional<std::string> m_shownFigure;
    std::optional<FtueSteps> m_shownLesson;  ///< that was next when the buttons came
};

}  // namespace Brindlemark
