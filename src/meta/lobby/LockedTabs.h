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
    void Construct(MenuState* menu, GameMode armies, int camp);
    void Enter() override;
    void Exit() override;

  private:
    void Unlink() override;

    Ref<MenuState> m_menuState;
    GameMode m_armies = GameMode::NONE;
    int m_camp = 0;
    Handle<UITabIsLocked> m_lockedUI;
};

class MenuSagaState final : public LockedTabState {
  public:
    TYPE_NAME(MenuSagaState)
    void Construct(MenuState* menu) {
        LockedTabState::Construct(menu, GameMode::SAGA, BackgroundScrollerRight::SAGA_CAMP_INDEX);
    }
};

class MenuEventsState final : public LockedTabState {
  public:
    TYPE_NAME(MenuEventsState)
    void Construct(MenuState* menu) {
        LockedTabState::Construct(menu, GameMode::NONE, BackgroundScrollerRight::EVENT_CAMP_INDEX);
    }
};

/// Raids of clans.
class EventMenuSubState final : public LockedTabState {
  public:
    TYPE_NAME(EventMenuSubState)
    void Construct(MenuState* menu) {
        LockedTabState::Construct(menu, GameMode::NONE, BackgroundScrollerRight::RAID_CAMP_INDEX);
    }
};

class MenuShopState final : public LockedTabState {
  public:
    TYPE_NAME(MenuShopState)
    void Construct(MenuState* menu) {
        LockedTabState::Construct(menu, GameMode::PVP, BackgroundScrollerRight::PVP_CAMP_INDEX);
    }
};

}  // namespace Brindlemark
