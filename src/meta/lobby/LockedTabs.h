#pragma once

#include "app/BmState.h"
#include "meta/field/BackgroundScroller.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

class MenuState;

/// Lies over a tab that can't be used yet, and says why. The text is translated.
class UITabIsLocked final : public UICanvas {
  public:
    TYPE_NAME(UITabIsLocked)
    void Construct(UIComponent* menu, const std::string& text);
};

/// A tab for a kind of battles that isn't there yet. Its camp can be seen already, and its army if it has
/// one.
class LockedTabState : public BmState {
  public:
    TYPE_NAME(LockedTabState)
    /// The mode tells why it is locked.
    void Construct(MenuState* menu, GameMode mode, GameMode armies, int camp);
    void Enter() override;
    void Exit() override;

  private:
    void Unlink() override;

    Ref<MenuState> m_menuState;
    GameMode m_mode = GameMode::NONE, m_armies = GameMode::NONE;
    int m_camp = 0;
    Handle<UITabIsLocked> m_lockedUI;
};

/// Raids of clans.
class EventMenuSubState final : public LockedTabState {
  public:
    TYPE_NAME(EventMenuSubState)
    void Construct(MenuState* menu) {
        LockedTabState::Construct(menu, GameMode::PVE, GameMode::NONE,
                                  BackgroundScrollerRight::RAID_CAMP_INDEX);
    }
};

}  // namespace Brindlemark
