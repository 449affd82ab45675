#include "meta/lobby/SideScreens.h"

#include <algorithm>

#include "common/Actions.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/SoundManager.h"
#include "data/Player.h"
#include "framework/Main.h"
#include "framework/TouchAreaS.h"
#include "meta/army/ArmyEditState.h"
#include "meta/battle/BattleState.h"
#include "meta/clans/ClanLeaderboardState.h"
#include "meta/clans/ClanState.h"
#include "meta/clans/MemberProfile.h"
#include "meta/commanders/CommanderState.h"
#include "meta/lobby/LobbyBaseState.h"
#include "meta/news/MessageCenter.h"
#include "meta/offers/WebShopInfo.h"
#include "meta/progression/MenuRankProgressionState.h"
#include "meta/progression/RankButton.h"
#include "meta/progression/SeasonOverview.h"
#include "meta/quests/QuestPopup.h"
#include "meta/raids/RaidOverview.h"
#include "meta/saga/WorldMapState.h"
#include "meta/settings/SettingsState.h"
#include "meta/widgets/Badges.h"
#include "ui/widgets/Covers.h"

namespace Brindlemark {

namespace {

template <class T>
bool IsOpen() {
    return Main::m_currentGame->GetActiveStateOfType<T>();
}

/// The nearest screen whose field can be edited.
ArmyEditHost* HostOf(State& screen) {
    for (State* state = &screen; state; state = state->m_parentState)
        if (auto* host = dynamic_cast<ArmyEditHost*>(state)) return host;
    return nullptr;
}

/// Not while the lobby turns into something else.
bool LobbyIsQuiet(const LobbyBaseState&) {
    return LobbyBaseState::AllowEntryToClanAndSettingsState;
}

bool MayOpenClans(const LobbyBaseState& lobby) {
    return LobbyIsQuiet(lobby) && GameManager::m_ftueManager->ShowMessageCenter() && !lobby.DoOthersFight();
}

/// The button for it can still be touched while a battle begins.
bool MayEditArmy(const LobbyBaseState&) {
    const auto* battle = Main::m_currentGame->GetActiveStateOfType<BattleState>();
    return !battle || battle->m_subState == BattleSubState::EDITING;
}

/// From a screen without an army, as there are among events and raids, it leads to the ranked one first.
State* EditArmy(LobbyBaseState& lobby, BmState& screen, const Any& shown) {
    auto* host = HostOf(screen);
    if (host && lobby.GetArmySlotsType() != GameMode::NONE)
        return New<ArmyEditState>(screen, host, shown.As<ArmyEditState::ShownUnit>());
    lobby.GoToAndCall({.kind = LobbyPlace::Battles}, Actions::ENTER_ARMY_EDIT_STATE, shown);
    return nullptr;
}

template <GameMode kMode>
State* ShowRaid(LobbyBaseState&, BmState& screen, const Any&) {
    return New<RaidOverviewState>(screen, RaidKind::Of(kMode));
}

constexpr SideScreen kSideScreens[] = {
    {.action = UICRankProgressionButton::ACTION_ENTER_RANK_OVERVIEW,
     .sound = "/UIButtonGeneral",
     .isOpen = &IsOpen<MenuRankProgressionState>,
     .make = [](LobbyBaseState&, BmState& screen, const Any&) -> State* {
         return New<MenuRankProgressionState>(&screen);
     },
     .fades = true},
    // The player's own, also in a battle between others.
    {.action = Actions::ACTION_SETTINGS,
     .isOpen = &IsOpen<SettingsState>,
     .mayOpen = &LobbyIsQuiet,
     .make = [](LobbyBaseState& lobby, BmState&, const Any&) -> State* { return New<SettingsState>(lobby); }},
    {.action = UIQuestPopupButton::ACTION_OPEN,
     .sound = "/UIButtonGeneral",
     .isOpen = &IsOpen<QuestAndAchievementParentState>,
     .make = [](LobbyBaseState&, BmState& screen, const Any&) -> State* {
         return New<QuestAndAchievementParentState>(screen);
     }},
    {.action = Actions::ENTER_ARMY_EDIT_STATE,
     .isOpen = &IsOpen<ArmyEditState>,
     .mayOpen = &MayEditArmy,
     .make = &EditArmy,
     .keepsTouches = true},
    {.action = Actions::ACTION_MINI_ICONS_PRESSED,
     .isOpen = [] { return false; },
     .mayOpen = &MayEditArmy,
     .make = [](LobbyBaseState& lobby, BmState&, const Any&) -> State* {
         if (auto* editor = Main::m_currentGame->GetActiveStateOfType<ArmyEditState>()) {
             editor->OpenTab(ArmyEditState::ARTIFACTS);
             return nullptr;
         }
         ArmyEditState::OpenOn(lobby, ArmyEditState::ARTIFACTS);
         return nullptr;
     },
     .keepsTouches = true},
    {.action = CommanderState::ACTION_OPEN,
     .sound = "/UIButtonGeneral",
     .isOpen = &IsOpen<CommanderState>,
     .make = [](LobbyBaseState&, BmState& screen, const Any&) -> State* {
         return New<CommanderState>(&screen);
     },
     .fades = true},
    {.action = ClanState::ACTION_OPEN,
     .isOpen = &IsOpen<ClanState>,
     .mayOpen = &MayOpenClans,
     .make = [](LobbyBaseState&, BmState& screen, const Any&) -> State* { return New<ClanState>(screen); }},
    {.action = Actions::ACTION_TOP_GRB_CLAN_BUTTON,
     .isOpen = &IsOpen<ClanState>,
     .mayOpen = &MayOpenClans,
     .make = [](LobbyBaseState&, BmState& screen,
                const Any&) { return ClanLeaderboardState::ForWorldRaids(screen); }},
    {.action = Actions::ACTION_OWN_PLAYER_BANNER_SELECTED,
     .isOpen = [] { return false; },
     .mayOpen = [](const LobbyBaseState& lobby) { return !lobby.DoOthersFight(); },
     .make = [](LobbyBaseState&, BmState& screen, const Any&) -> State* {
         New<ViewOwnClanMemberProfile>(&screen, New<Data::PlayerProfileData>(*screen.m_playerData));
         return nullptr;
     }},
    {.action = UIMessageCenterButton::ACTION_OPEN,
     .sound = "/UIButtonMessageCenter",
     .isOpen = &IsOpen<MessageCenterState>,
     .make = [](LobbyBaseState&, BmState& screen, const Any&) -> State* {
         return New<MessageCenterState>(screen);
     }},
    {.action = Actions::ENTER_SEASON_PATH_STATE,
     .sound = "/UIButtonGeneral",
     .isOpen = &IsOpen<MenuSeasonOverviewState>,
     .make = [](LobbyBaseState&, BmState& screen, const Any&) -> State* {
         return New<MenuSeasonOverviewState>(screen);
     },
     .fades = true},
    {.action = ACTION_OPEN_WEBSHOP,
     .isOpen = [] { return false; },
     .mayOpen = [](const LobbyBaseState& lobby) { return HasWebShop(*lobby.m_playerData); },
     .make = [](LobbyBaseState&, BmState& screen, const Any&) -> State* {
         ExplainWebShop(&screen);
         return nullptr;
     }},
    {.action = WorldMapState::ACTION_ENTER,
     .sound = "/UIButtonGeneral",
     .isOpen = &IsOpen<WorldMapState>,
     .make = [](LobbyBaseState& lobby, BmState& screen, const Any&) -> State* {
         return New<WorldMapState>(&lobby, &screen);
     },
     .fades = true},
    {.action = Actions::ACTION_ENTER_RAID_REWARDS_OVERVIEW,
     .sound = "/UIButtonGeneral",
     .isOpen = &IsOpen<RaidOverviewState>,
     .make = &ShowRaid<GameMode::PVE>,
     .fades = true},
    {.action = Actions::ACTION_ENTER_GLOBALRAID_REWARDS_OVERVIEW,
     .sound = "/UIButtonGeneral",
     .isOpen = &IsOpen<RaidOverviewState>,
     .make = &ShowRaid<GameMode::GRB>,
     .fades = true},
};

}  // namespace

const SideScreen* SideScreens::Find(std::string_view action) {
    const auto found = std::ranges::find(kSideScreens, action, &SideScreen::action);
    return found == std::end(kSideScreens) ? nullptr : found;
}

void SideScreens::Register(LobbyBaseState& lobby) {
    for (const SideScreen& screen : kSideScreens)
        lobby.SetAction(screen.action,
                        {&lobby, [&lobby, &screen](const Any& data) { Open(lobby, screen, data); }});
}

void SideScreens::Open(LobbyBaseState& lobby, const SideScreen& side, const Any& data) {
    const Ref<BmState> screen = dynamic_cast<BmState*>(Main::m_currentGame->GetCurrentState());
    if (!screen || side.isOpen() || (side.mayOpen && !side.mayOpen(lobby))) return;
    const Ref<State> opened = side.make(lobby, *screen, data);
    if (!opened) return;
    if (!side.keepsTouches) TouchAreaS::CancelAllTouches();
    if (side.sound) SoundManager::PlayUISound(side.sound);
    const Delegate<void()> change = {screen, [screen, opened] {
                                         if (screen->IsRetired()) return opened->State::Exit();
                                         if (!screen->m_subStateMachine) New<StateMachine>(screen);
                                         screen->m_subStateMachine->ChangeStateImmediately(opened);
                                     }};
    side.fades ? New<UIScreenFader>(&lobby)->FadeOutAndIn(change) : change();
}

}  // namespace Brindlemark
