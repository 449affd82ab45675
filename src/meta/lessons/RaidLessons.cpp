#include "common/Actions.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "meta/field/BackgroundScroller.h"
#include "meta/field/Lobby.h"
#include "meta/lessons/LessonControls.h"
#include "meta/lessons/Lessons.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/raids/BossBanner.h"
#include "meta/raids/RaidBattleState.h"
#include "meta/raids/RaidTab.h"
#include "meta/raids/RaidTimer.h"
#include "meta/raids/RaidView.h"
#include "meta/raids/UIRaidBattleState.h"
#include "meta/widgets/FlyingResources.h"
#include "meta/widgets/ResourceBar.h"

namespace Brindlemark {

namespace {

// --- What the screen shows

const UIRaidView* View() {
    const auto* screen = Main::m_currentGame->GetActiveStateOfType<RaidScreen>();
    return screen ? screen->View() : nullptr;
}
LessonTarget Boss() {
    return View() ? View()->m_banner.Get() : nullptr;
}
LessonTarget BossInfo() {
    return Boss() ? View()->m_banner->m_infoButton.Get() : nullptr;
}
LessonTarget Modifiers() {
    return Boss() ? View()->m_banner->m_modifiers.Get() : nullptr;
}
LessonTarget FirstModifier() {
    const LessonTarget all = Modifiers();
    return all && !all.component->m_childs.empty() ? all.component->m_childs.front().Get() : nullptr;
}
LessonTarget Hearts() {
    return Boss() ? View()->m_banner->m_heart.Get() : nullptr;
}
LessonTarget Timer() {
    return View() ? View()->m_timer.Get() : nullptr;
}
LessonTarget AmountOf(std::string_view resource) {
    return FindShown([resource](const UIComponent* c) {
        const auto* cell = dynamic_cast<const UICResources*>(c);
        return cell && cell->m_type == resource;
    });
}

// --- The lessons follow each other, on the player's first raid

/// The player has something to learn before the first battle.
bool IsRaidNew() {
    const auto* screen = Main::m_currentGame->GetActiveStateOfType<RaidScreen>();
    return screen && screen->Status() == RaidStatus::TUTORIAL;
}
/// On a field that has rolled in, and with nothing open over it, so that players see what is spoken of.
bool IsBossThere() {
    const auto* screen = dynamic_cast<const RaidScreen*>(Main::m_currentGame->GetCurrentState());
    return screen && IsRaidNew() && !screen->IsShowingNews() && Lobby::Current()->m_rightScroller->IsIdle();
}
bool Knows(FtueSteps step) {
    return GameManager::m_ftueManager->FtueStepIsFinished(step);
}

/// At once: what flies in is the difference to what is shown.
void HideRations() {
    Lobby::Current()->m_inventory->m_rations->UpdateUIValueFromController(0);
}

/// Players first see where they are, and what a new screen brings flies in. The boss arrives after that.
constexpr LessonRow kWelcome[] = {
    Do([] {}, 1.25f),
    Do(&HideRations),
    Popup("raid_tut_popup_header", "raid_tut_popup_content_v2", "tutorial_raids", "raid_tut_popup_button"),
};
constexpr LessonRow kBoss[] = {
    Say("raid_tut_intro"),
    Light(&Boss),
    Say("raid_tut_boss_banner"),
    Light(&BossInfo).Pulses(1.2f),
    Say("raid_tut_boss_info"),
    Tap(&BossInfo),  // the others wait until it has been read
};
constexpr LessonRow kModifiers[] = {
    Light(&Modifiers).Pulses(1.2f),
    Say("raid_tut_boss_modifiers"),
    Tap(&FirstModifier),
};

void BringRations() {
    HideRations();
    Lobby* lobby = Lobby::Current();
    FlyingResourcesManager::SendGains(*lobby->m_inventory, lobby->m_stateEntity);
}
constexpr const char* kRewards = Actions::ACTION_ENTER_RAID_REWARDS_OVERVIEW;
constexpr LessonRow kRations[] = {
    Do(&BringRations, 1.5f),
    Light({&AmountOf, "raidRations"}).Pulses(1.3f),
    Say("raid_tut_rations_v2"),
    Light({&AmountOf, "premiumRations"}).Pulses(1.3f),
    Say("raid_tut_premium_rations"),
    Light(&Timer, &Hearts).Pulses(1.2f),
    Say("raid_tut_goal"),
    Light({&Calling, kRewards}).Pulses(1),
    Say("raid_tut_reward"),
    Tap(&Calling, kRewards),
};

// --- The first battle

const UIRaidBattleState* RaidBattle() {
    const auto* battle = Main::m_currentGame->GetActiveStateOfType<RaidBattleState>();
    return battle ? dynamic_cast<const UIRaidBattleState*>(battle->m_menu.Get()) : nullptr;
}
/// The battle waits for it.
bool IsBattleNew() {
    const auto* battle = Main::m_currentGame->GetActiveStateOfType<RaidBattleState>();
    return battle && battle->m_subState == BattleSubState::PACKING && battle->ExplainsItself();
}
LessonTarget Armor() {
    return RaidBattle() ? RaidBattle()->m_armor.Get() : nullptr;
}
LessonTarget Clock() {
    return RaidBattle() ? RaidBattle()->m_clock.Get() : nullptr;
}
constexpr LessonRow kBattle[] = {
    Light(&Armor).Pulses(2),
    Say("raid_tut_battle_damage"),
    Light(&Clock).Pulses(1.2f),
    Say("raid_tut_battle_goal"),
};

using enum FtueSteps;
constexpr Lesson kRaidLessons[] = {
    {raidIntro, kWelcome, Where::Lobby, [] { return IsRaidNew() && !Knows(raidIntro); }, Lesson::Layout::Any,
     true},
    {raidIntro, kBoss, Where::Lobby, &IsBossThere},
    {raidModifiers, kModifiers, Where::Lobby,
     [] { return IsBossThere() && Knows(raidIntro) && FirstModifier(); }},
    {raidRationGoalReward, kRations, Where::Lobby, [] { return IsBossThere() && Knows(raidIntro); }},
    {raidBattle, kBattle, Where::Battle, &IsBattleNew},
};

}  // namespace

std::span<const Lesson> RaidLessons() {
    return kRaidLessons;
}

}  // namespace Brindlemark
