#include <algorithm>

#include "common/Actions.h"
#include "common/Economy.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "data/Commanders.h"
#include "data/Definitions.h"
#include "data/Inventory.h"
#include "data/Player.h"
#include "data/Shop.h"
#include "framework/EventS.h"
#include "meta/battle/BattleState.h"
#include "meta/battle/UIBattleStatScreen.h"
#include "meta/camp/MenuBattleState.h"
#include "meta/commanders/CommanderBar.h"
#include "meta/commanders/CommanderRunesState.h"
#include "meta/commanders/CommanderRunesView.h"
#include "meta/commanders/CommanderState.h"
#include "meta/commanders/CommanderTalentsState.h"
#include "meta/events/HuntMenu.h"
#include "meta/field/Lobby.h"
#include "meta/home/ChinaMenuShopState.h"
#include "meta/home/ModeMapState.h"
#include "meta/lessons/LessonControls.h"
#include "meta/lessons/Lessons.h"
#include "meta/lobby/EdgeButtons.h"
#include "meta/player/ShopDataManager.h"
#include "net/Metrics.h"
#include "ui/widgets/Navigation.h"

namespace Brindlemark {

namespace {

template <class T>
bool IsOpen() {
    return Active<T>();
}

template <LobbyControl CONTROL>
LessonTarget Button() {
    return ButtonOf(CONTROL);
}

// --- The end of the way that all players take

constexpr LessonRow kSecondLobbyWagons[] = {
    Say("ftue_wagon_introduction_2"),
    Flick(),
};
constexpr LessonRow kSecondLobbyGems[] = {
    Say("ftue_give_gems", "ftue_give_gems_2").Tells("FTUE_give_gems_start"),
    Gift().Tells("FTUE_give_gems_reward_received_from_server"),
    Until(),
    Say("ftue_next_1").Tells("FTUE_give_gems_rewards_seen"),
};

// --- The shop

/// It has led from battle to battle until now.
void LeaveCamp() {
    if (Active<MenuBattleState>()) Lobby::Current()->GoTo({});
}
/// What the shop has for newcomers; none when it has nothing.
const PurchasableItem* ShopGift() {
    const Data::ShopData* shop = ShopDataManager::CurrentShopData();
    if (!shop) return nullptr;
    const auto block = std::ranges::find_if(shop->wagonShop, [](const Ref<ShopBlock>& b) {
        return b->identifier == "FTUE_Free_Gems" && !b->items.empty();
    });
    return block == shop->wagonShop.end() ? nullptr : &(*block)->items.front();
}
LessonTarget GiftOnSale() {
    const PurchasableItem* gift = ShopGift();
    return gift ? Tagged(gift->identifier) : LessonTarget();
}
/// The player stands in the shop, and has it, or there is none.
bool IsGiftTaken() {
    const PurchasableItem* gift = ShopGift();
    return IsOpen<ChinaMenuShopState>() &&
           (!gift || !ShopDataManager::GetShopItemAvailabilityState(*gift).CanBeBought());
}
LessonTarget ChestsTab() {
    return GiftOnSale() ? LessonTarget() : Tagged("gachas");
}
constexpr LessonRow kShop[] = {
    Do(&LeaveCamp, 1),
    Say("lobby_intro_1", "shop_intro_1", "shop_intro_2"),
    Tap(&Button<LobbyControl::Shop>),
    Tap(&ChestsTab),
    Tap(&GiftOnSale),
    Until(&IsGiftTaken),
    Tap(&Calling, Actions::BACK).Tells("FTUE_shop_finish"),
};

// --- The ways to battles

void ShowFlick() {
    using Tabs = Corbeline::UINavigationTabsMainRight;
    EventS::SendEventImmidiately(Tabs::EVENT_SOURCE, Tabs::EVENT_CHANGE_SUB_TAB);
}
constexpr LessonRow kSecondLobbyFight[] = {
    Say("gamemode_intro_0"),
    Tap(&Button<LobbyControl::Fight>).Tells("FTUE_fight_button_intro"),
    Until(&IsOpen<MenuBattleState>),
    Do(&ShowFlick),
};

constexpr LessonRow kModes[] = {
    Say("gamemode_intro_2"),
    Tap(&Button<LobbyControl::Modes>),
    Until(&IsOpen<ModeMapState>),
    Say("gamemode_intro_1").Tells("FTUE_gamemode_intro_finish"),
};
constexpr LessonRow kSecondLobbySaga[] = {
    Tap(&Button<LobbyControl::Modes>),
    Do(&MakeSagaArmy),
    Say("ftue_saga_introduction_0"),
    Tap(&Tagged, "Event saga"),
    Say("ftue_saga_introduction_1"),
    Tap(&Tagged, "Saga node 1"),
    Until(),  // in that battle
};
/// There the player reads about events, and stays.
LessonTarget HuntsExit() {
    return IsOpen<MenuEventHuntState>() ? Button<LobbyControl::Exit>() : LessonTarget();
}
constexpr LessonRow kSecondLobbyEvents[] = {
    Tap(&Button<LobbyControl::Modes>),
    Say("ftue_events_introduction_1", "ftue_events_introduction_2"),
    Tap(&Tagged, "Event hunt"),
    Say("ftue_events_introduction_3"),
    Tap(&HuntsExit).WithoutEffect(),
    Popup("ftue_events_popup_header", "ftue_events_popup_content", "tutorial_events_unlocked"),
};

// --- What each group has done in a battle

constexpr const char* kReportButton = "Way to the report";
bool IsReportOpen() {
    return FindShown([](const UIComponent* c) { return dynamic_cast<const UIBattleStatScreen*>(c); });
}
/// The report does the same, and goes on when it is closed.
void StayAtResult() {
    if (GameManager::GetAutoplayEnabled()) GameManager::PauseAutoplay();
}
constexpr LessonRow kReport[] = {
    Do(&StayAtResult, 1),
    Say("battle_report_intro"),
    Tap(&Tagged, kReportButton).Tells("FTUE_battle_report_button_intro"),
    Until(&IsReportOpen),
    Tap(&CloseButton).After(10),
};
bool IsReportNew() {
    return GameManager::m_ftueManager->IsFirstFtueCompleted() && Active<BattleState>() &&
           Tagged(kReportButton);
}

/// As the analytics hear of touches on these screens.
void Note(const char* action, const char* screen, const char* name) {
    Metrics::Report(
        "ui_interaction",
        {{"ui_action", action}, {"ui_location", screen}, {"ui_name", name}, {"ui_type", "button"}});
}

// --- Who leads the army

const CommanderSlotConfig* Leader() {
    return Lobby::Current()->m_playerData->resources->GetActiveCommander();
}
/// While the first one is shown.
LessonTarget NextCommander() {
    const auto* screen = Active<CommanderState>();
    const auto all = Definitions::GetCommanders();
    return screen && !all.empty() && screen->Shown() == all.front() ? Tagged("Next commander")
                                                                    : LessonTarget();
}
constexpr LessonRow kCommander[] = {
    Say("lobby_intro_2").Tells("FTUE_commander_intro_start"),
    Tap(&Button<LobbyControl::Commander>),
    Say("commander_intro_1", "commander_intro_2"),
    Tap(&Calling, CommanderState::ACTION_SELECT).Tells("FTUE_commander_intro_select_commander"),
    Tap(&NextCommander),
    Until([] { return Leader() != nullptr; }),
    Do([] {}).Tells("FTUE_commander_intro_finish"),
};

LessonTarget Experience() {
    return FindShown([](const UIComponent* c) { return dynamic_cast<const UICommanderBar*>(c); });
}
constexpr LessonRow kProgression[] = {
    Tap(&Button<LobbyControl::Commander>),
    Do([] { Note("view", "commander_screen", "ftue_start"); }),
    Light(&Experience),
    Say("ftue_commander_xp_intro", "ftue_commander_rankup_intro"),
    Light({&Calling, CommanderState::ACTION_UPGRADE}),
    Say("ftue_commander_rankup_resources", "ftue_commander_rankup_benefits"),
    Tap(&CloseButton),
    Do([] { Note("click", "commander_screen", "ftue_end"); }),
};

// --- Runes and talents, which the commanders' screens know as lessons while their step is the next one

template <FtueSteps STEP>
void Begin() {
    GameManager::m_ftueManager->m_nextFtueStep = STEP;
}

/// The first rune of that rarity of which the player has so many. "" when there is none.
std::string RuneOf(std::string_view rarity, int amount) {
    for (const auto& [id, owned] : Lobby::Current()->m_playerData->resources->runes) {
        const Data::RunesDataObject* rune = Definitions::GetRunesMetaData(id);
        if (rune && rune->runeRarity == rarity && owned >= amount) return id;
    }
    return {};
}
constexpr int kForOne = 3;
LessonTarget CommonRune() {
    return Tagged(RuneOf("common", kForOne));
}
LessonTarget UncommonRune() {
    return Tagged(RuneOf("uncommon", 1));
}
const UICommanderRunes* Runes() {
    return dynamic_cast<const UICommanderRunes*>(
        FindShown([](const UIComponent* c) { return dynamic_cast<const UICommanderRunes*>(c); }));
}

/// The leader's screen is open, and they could wear one.
bool CanWearRune() {
    const auto* screen = Active<CommanderState>();
    const CommanderSlotConfig* own = screen ? screen->Own() : nullptr;
    return own && own->active && own->attachedRunes.IsEmpty() && !Active<CommanderTalentsState>() &&
           GameManager::m_ftueManager->FtueStepIsFinished(FtueSteps::commanderProgression) &&
           Economy::CheckIfRuneSlotIsAvailableAtCurrentCommanderRank(0, *own);
}
constexpr LessonRow kCraft[] = {
    Do(&Begin<FtueSteps::commanderRuneCraft>),
    Do([] { Note("view", "commander_screen", "rune_ftue_start"); }),
    Say("ftue_runes_button_intro"),
    Tap(&Calling, CommanderState::ACTION_RUNES),
    Say("ftue_runes_intro"),
    Drag(&CommonRune, {&Tagged, "Rune anvil"}),
    Until([] { return Runes() && !Runes()->OnAnvil().empty(); }),
    Say("ftue_increment_rune_count"),
    Tap(&Tagged, "More runes").Repeatedly(),
    Until([] { return Runes() && Runes()->CanCraft(); }),
    Say("ftue_execute_craft"),
    Tap(&Calling, CommanderRunesState::ACTION_CRAFT),
    Until(),
};
constexpr LessonRow kWear[] = {
    Do(&Begin<FtueSteps::commanderRuneEquip>),
    Do([] {
        if (!Active<CommanderRunesState>()) Note("view", "commander_screen", "ftue_start_slot");
    }),
    Tap(&Calling, CommanderState::ACTION_RUNES),
    Say("ftue_rune_crafted", "ftue_equip_rune"),
    Drag(&UncommonRune, {&Tagged, "Rune slot 1"}),
    Until(),
    Do([] { Note("click", "runes_screen", "ftue_slot"); }),
    Say("ftue_rune_expiration"),
};

bool IsShownLeading() {
    const auto* screen = Active<CommanderState>();
    return screen && screen->Own() && screen->Own()->active;
}
/// Those of the commander on the screen.
size_t TalentCount() {
    const auto* screen = Active<CommanderState>();
    return screen && screen->Own() ? screen->Own()->attachedTalents.size() : 0;
}
/// The next one that can be learnt.
LessonTarget NextTalent() {
    const auto* screen = Active<CommanderState>();
    const CommanderSlotConfig* own = screen ? screen->Own() : nullptr;
    if (!own) return {};
    std::vector<const Data::TalentDataObject*> learnt;
    for (const std::string& id : own->attachedTalents)
        learnt.push_back(Definitions::GetTalentMetaData(id));
    for (const std::string& id : screen->Shown()->Talents()) {
        const Data::TalentDataObject* talent = Definitions::GetTalentMetaData(id);
        if (talent && screen->Shown()->CanLearn(*talent, learnt)) return Tagged(id);
    }
    return {};
}
/// That costs nothing in the lesson, which an open tree has to show, too.
void LetTakeBack() {
    Begin<FtueSteps::commanderTalents>();
    if (auto* tree = Active<CommanderTalentsState>()) tree->StateDataUpdated();
}
constexpr LessonRow kTalents[] = {
    Tap(&Calling, CommanderState::ACTION_SELECT),
    Until(&IsShownLeading),
    Say("ftue_talent_button_intro"),
    Tap(&Calling, CommanderState::ACTION_TALENTS),
    Do([] { Note("view", "talents_screen", "ftue_start"); }),
    Say("ftue_talents_intro", "ftue_unlock_active_talent"),
    Tap(&NextTalent),
    Tap(&Calling, CommanderTalentsState::ACTION_UNLOCK),
    Until([] { return TalentCount() > 0; }),
    Do([] { Note("click", "talents_screen", "ftue_unlock_active"); }),
    Tap(&Calling, CommanderState::ACTION_TALENTS),
    Say("ftue_unlock_passive_talent"),
    Tap(&NextTalent),
    Tap(&Calling, CommanderTalentsState::ACTION_UNLOCK),
    Until([] { return TalentCount() > 1; }),
    Do([] { Note("click", "talents_screen", "ftue_unlock_passive"); }),
    Do(&LetTakeBack),
    Tap(&Calling, CommanderState::ACTION_TALENTS),
    Say("ftue_reset_talent_tree"),
    Tap(&Calling, CommanderTalentsState::ACTION_RESET),
    Until(),
    Say("ftue_reset_talent_tree_successful"),
};
/// The commander has risen, and has points for two.
bool CanLearnTalents() {
    const auto* screen = Active<CommanderState>();
    const CommanderSlotConfig* own = screen ? screen->Own() : nullptr;
    return own && own->level > 0 && !Active<CommanderRunesState>() &&
           own->talentPoints + static_cast<int>(own->attachedTalents.size()) >= 2 &&
           GameManager::m_ftueManager->FtueStepIsFinished(FtueSteps::commanderProgression);
}

using enum FtueSteps;
constexpr Lesson InSecondLobby(FtueSteps step, std::span<const LessonRow> rows, bool (*isDue)() = nullptr) {
    return {.step = step, .rows = rows, .isDue = isDue, .layout = Lesson::Layout::Newer};
}
constexpr Lesson kSecondLobbyLessons[] = {
    InSecondLobby(ninthBattleEnd, kSecondLobbyWagons),
    InSecondLobby(giveGemsToPlayer, kSecondLobbyGems),
    InSecondLobby(shopIntro, kShop),
    InSecondLobby(lobbyIntro, kSecondLobbyFight),
    InSecondLobby(gamemodeIntro, kModes),
    InSecondLobby(sagaIntroduction, kSecondLobbySaga),
    InSecondLobby(eventsIntroduction, kSecondLobbyEvents),
    {battleReportIntro, kReport, Where::Battle, &IsReportNew, Lesson::Layout::Newer},
    InSecondLobby(commanderIntro, kCommander),
    InSecondLobby(commanderProgression, kProgression),
    InSecondLobby(commanderRuneCraft, kCraft,
                  [] { return CanWearRune() && !RuneOf("common", kForOne).empty(); }),
    InSecondLobby(commanderRuneEquip, kWear,
                  [] {
                      return CanWearRune() && !RuneOf("uncommon", 1).empty() &&
                             GameManager::m_ftueManager->FtueStepIsFinished(commanderRuneCraft);
                  }),
    InSecondLobby(commanderTalents, kTalents, &CanLearnTalents),
};

}  // namespace

std::span<const Lesson> SecondLobbyLessons() {
    return kSecondLobbyLessons;
}

}  // namespace Brindlemark
