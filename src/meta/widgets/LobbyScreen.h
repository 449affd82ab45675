#pragma once

#include "common/ButtonSetup.h"
#include "meta/field/Lobby.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

/// Lies over a screen that can't be used yet, and says why. The text is translated. Above it stands the badge
/// of the rank that opens the screen, if it is one.
class UITabIsLocked final : public UICanvas {
  public:
    TYPE_NAME(UITabIsLocked)
    void Construct(UIComponent* view, const std::string& text, int rank);
};

/// For later screens: drops into a place that has nothing to show yet.
class UICComingSoonText final : public UICanvas {
  public:
    TYPE_NAME(UICComingSoonText)
    void Construct(UIComponent* container);
};

/// The base of what runs in a lobby between battles, beside the army: the battles of a mode, or the shop. It
/// is written once and runs in every lobby, which gives it the room for its contents.
class LobbyScreen : public BmState {
  public:
    /// Called by the screen when the player leaves it. Whoever opened it answers.
    static constexpr const char* ACTION_LEAVE = "ACTION_LEAVE_LOBBY_SCREEN";
    void Construct(Lobby* lobby, UIComponent* container);
    void Enter() override;
    void Exit() override;
    /// The player looks at something new. Whatever else waits has to come later.
    virtual bool IsShowingNews() const { return false; }

    /// The lobby hides its contents while something else needs the room.
    Handle<UIComponent> m_container;
    /// Whose battles the player's banner tells of.
    GameMode m_banner = GameMode::NONE;

  protected:
    /// The camp of a mode comes into view, and an army onto the field, which NONE leaves empty.
    void ShowOnField(GameMode camp, GameMode army, GameMode banner = GameMode::NONE);
    /// The edges' buttons that most screens show, and these.
    void ShowButtons(LobbyButtons more);
    /// The way back leads out of the screen.
    void LeaveOnBack();
    /// What the army lacks is written over the field, as soon as it changes or at once.
    void TellWhatArmyLacks(bool atOnce);
    /// A hand shows how the camp is flicked into battle, until the player does so.
    void ShowFlick();
    void HideFlick();
    /// Shows it to whoever only taps the camp, or throws it too slowly.
    void HelpToFlick();
    /// Covers the whole lobby but its edges. "" takes the lock away.
    void Lock(const std::string& why, int rank = 0);
    /// The same for as long as the player's rank is too low for the mode.
    void LockUntilRankOf(GameMode mode);

    Link<Lobby> m_lobby{Self()};
    /// The resource bar and all else that the lobby's screens share.
    Handle<UIMenuComponents> m_beside;

  private:
    Handle<UITabIsLocked> m_lock;
    Handle<UIComponent> m_hand;
    int m_failedThrows = 0;
};

}  // namespace Brindlemark
