#pragma once

#include <span>
#include <vector>

#include "common/ButtonSetup.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

class LobbyBaseState;

/// What stands in a lobby, wherever its layout puts it.
enum class LobbyControl {
    Settings,
    Autoplay,
    Clan,
    SeasonPath,
    WebShop,
    MessageCenter,
    Quests,
    ArmyEdit,
    WorldMap,
    Exit,
    Home,
    Shop,
    Rank,
    Options,
    Fight,
    Modes,
    Commander
};

/// A row of a layout's table. Its button is made once the lobby leads somewhere by the action. One without an
/// action does something by itself.
struct EdgeButton {
    LobbyControl control;
    /// None for one that is always there.
    bool LobbyButtons::* isShown = nullptr;
    const char *action = nullptr, *icon = "";
    UIPlace (*place)();
    /// How far it slides to be out of sight, in shares of the screen's shortest side.
    Vector2 (*wayOut)();
    /// Some wait for a lesson, or for an army. None when it always may.
    bool (*mayCome)(const LobbyBaseState& lobby) = nullptr;
    /// None for a plain one with its icon.
    Corbeline::UICButton* (*make)(UIComponent* view, LobbyBaseState* lobby) = nullptr;
    /// For the analytics, which hear of each press.
    const char* name = nullptr;
};

// For the tables of several layouts.

template <class Button>
Corbeline::UICButton* MakeEdgeButton(UIComponent* view, LobbyBaseState* lobby) {
    return New<Button>(view, lobby);
}
Corbeline::UICButton* MakeSeasonPathButton(UIComponent* view, LobbyBaseState* lobby);
UIPlace PlaceOfRank();

/// The buttons along a lobby's edges. They slide in when a screen asks for them.
class EdgeButtons final : public Object {
  public:
    TYPE_NAME(EdgeButtons)
    enum class Place { In, HalfWay, Out };

    /// In a view that is laid out once all of its contents are there: Ready() has to follow.
    EdgeButtons(UIComponent* view, LobbyBaseState* lobby, std::span<const EdgeButton> table);
    /// They begin out of sight.
    void Ready();

    /// On a screen that the analytics know by that name.
    void Show(const LobbyButtons& buttons, const std::string& screen);
    void Slide(LobbyControl control, bool in) { Slide(control, in ? Place::In : Place::Out); }
    void Slide(LobbyControl control, Place to);
    /// None for what there is no button for.
    Corbeline::UICButton* Find(LobbyControl control) const;

  private:
    struct Button {
        const EdgeButton* row;
        Handle<Corbeline::UICButton> button;
    };
    static Vector2 WayTo(const Button& button, Place place);
    void Move(const Button& button, Place to);

    Ref<LobbyBaseState> m_lobby;
    std::vector<Button> m_buttons;
};

}  // namespace Brindlemark
