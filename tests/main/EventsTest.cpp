/*
 * Plays the events tab, the hunt and the skirmish through taps and waits, and checks the screens,
 * the gems and the stored account. The fixtures write the account before the game starts, through
 * virtual methods that derived fixtures override to change contracts, days or armies. Many tests
 * then alter the loader's live event data, often by moving a start or an end, and wait for the
 * screen to follow. The hunt fixtures add whole battles, whose results go to the server and come
 * back as progress, towns and rewards.
 */
#include "base/Guard.h"
#include "battle/field/BrindlemarkLevel.h"
#include "battle/units/UnitGroup.h"
#include "common/GameManager.h"
#include "content/LanguageManager.h"
#include "data/Config.h"
#include "data/Events.h"
#include "data/News.h"
#include "engine/TextRenderer.h"
#include "framework/Entity.h"
#include "framework/PrefabS.h"
#include "framework/ServerTime.h"
#include "main/CutTexts.h"
#include "main/MainRoad.h"
#include "main/PreparedPlayer.h"
#include "main/TroubledServer.h"
#include "meta/army/ArmyEditState.h"
#include "meta/army/UnitInfoState.h"
#include "meta/battle/ModeBattles.h"
#include "meta/collection/DraggableUnit.h"
#include "meta/events/HuntBattleState.h"
#include "meta/events/HuntMenu.h"
#include "meta/events/HuntTowns.h"
#include "meta/events/MenuEventsState.h"
#include "meta/events/SkirmishMenu.h"
#include "meta/field/SlideData.h"
#include "meta/gacha/GachaState.h"
#include "meta/home/ModeMapState.h"
#include "meta/lessons/LessonControls.h"
#include "meta/lobby/BaseState.h"
#include "meta/news/MessageCenter.h"
#include "meta/player/ArmySlots.h"
#include "meta/player/EventConfigDataLoader.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/shop/MenuShopState.h"
#include "meta/shop/PayQuestion.h"
#include "meta/shop/Prices.h"
#include "meta/widgets/Badges.h"
#include "meta/widgets/EventLooks.h"
#include "meta/widgets/UnitPicture.h"
#include "net/LoginState.h"

namespace Brindlemark {
namespace {

using Loader = EventConfigDataLoader;
using Data::HuntContractDataObject, Data::HuntContractState::COMPLETED, Data::HuntContractState::PROGRESSING;

/// The events tab, for a player who has come to the third rank. The hunt has one contract that the army will
/// fulfil, one that it won't, and one that rests.
class Events : public MainRoad {
  protected:
    // Pays for a few swaps at 10 gems each, and is soon spent down to less than one of them costs.
    static constexpr int kGems = 90;

    void SetUp() override {
        // Has to come first, as the block below dereferences the account's hunt and skirmish.
        BeginHunt();
        {
            // The handle lives only in this block, so the account is let go before MainRoad::SetUp
            // runs.
            const auto account = Backend::KeptAccount();
            const int64_t now = DateTime::UtcNow().ToUnixMilliseconds();
            account->player->resources->gems = kGems;
            // This and the next two calls are virtual: a derived fixture's version runs here,
            // after the gems are set and before the game can see the account.
            PrepareHunt(*account->hunt, now);
            PrepareSkirmish(*account->skirmish, now);
            PrepareArmies(*account->player);
        }
        MainRoad::SetUp();
        OpenEvents();
    }
    void OpenEvents() {
        GoToEvents();
        m_player.Wait(1);  // until it shows what the server says
    }
    /// It comes with the third rank.
    static void BeginHunt() {
        PreparePlayer([](Data::PlayerData& player) {
            player.mmr = 250;
            player.rank = 3;
        });
        // A server is asked for the events in the prepared player's name, with the session id from
        // the stored account, so that there is a hunt for SetUp to rewrite.
        ServerToBe server;
        server.GoOnAs(Backend::ReadAccount()->player->sessionId);
        server.Ask("GET", "/v1/gameEvent/getEvents?ts=3");
    }
    // Rewrites the first three contracts in place, so the hunt must have at least three. The ids
    // prepared0 to prepared2 let tests tell them from contracts that come later. An override calls
    // this version first and then changes what it has written.
    virtual void PrepareHunt(Data::PlayerHuntDataObject& hunt, int64_t now) {
        const auto prepare = [&hunt](size_t index, std::string_view state, const char* logic) {
            HuntContractDataObject& contract = *hunt.contracts[index];
            contract.contractId = "prepared" + std::to_string(index);
            contract.state = state;
            contract.progressReward = 10;
            contract.logic = Corbeline::DataObject::FromJSON<Data::HuntLogicDataObject>(logic);
            return &contract;
        };
        prepare(0, PROGRESSING, R"({"logicType": "Survive", "amount": 1, "sourceUnit": "SpearmanGroup",
                                    "sourceUnitInterests": ["SpearmanGroup"]})");
        prepare(1, PROGRESSING, R"({"logicType": "Devour", "amount": 9, "sourceUnit": "ToadGroup",
                                    "sourceUnitInterests": ["ToadGroup"]})");
        HuntContractDataObject* resting = prepare(
            2, COMPLETED,
            R"({"logicType": "Kill", "amount": 5, "sourceUnit": "WolfGroup", "sourceUnitInterests": ["WolfGroup"]})");
        // The rest began a minute ago and ends m_rest seconds from now: an hour ahead by default,
        // 8 seconds ahead in OpenEvents. The factor 1000LL turns seconds into milliseconds and
        // keeps the product in 64 bits.
        resting->cooldownStart = DateTime::FromUnixMilliseconds(now - 60'000);
        resting->cooldownEnd = DateTime::FromUnixMilliseconds(now + 1000LL * m_rest);
    }
    // SetUp reads this through PrepareHunt, so a derived fixture has to set it in its constructor.
    int m_rest = 3600;  ///< seconds

    virtual void PrepareSkirmish(Data::SkirmishEventDataObject& /*skirmish*/, int64_t /*now*/) {}
    virtual void PrepareArmies(Data::PlayerData& /*player*/) {}

    void OpenHunt() {
        m_player.Tap("Event hunt");
        m_player.WaitForState<MenuEventHuntState>();
    }
    // Looks the contract up anew on each call, so that a wait which calls it notices when the
    // record has been replaced.
    static const HuntContractDataObject& Contract(size_t index) {
        return *Loader::Hunt()->huntProgress->contracts.at(index);
    }
    // The count in the running game's inventory, not the one in the stored account.
    static int Gems() { return Lobby()->m_inventory->m_gems->GetCurrentValue(); }
};

INSTANTIATE_TEST_SUITE_P(Screens, Events, kAllScreensAndLobbies);

TEST_P(Events, AreClosedToAPlayerWhoseRankHasFallen) {
    // Leaving the tab makes OpenEvents enter it again, this time with the remembered event set
    // below.
    Lobby()->GoTo({});
    m_player.Wait(1);
    Lobby()->m_openEvent = GameMode::GRB;  // as when the player was last here
    OpenEvents();
    EXPECT_TRUE(m_player.Sees("Event skirmish"));
}

/// As quests lead to them.
TEST_P(Events, AreFoundWhileAnotherOneIsOpen) {
    OpenHunt();
    Lobby()->GoTo({.kind = LobbyPlace::Battles, .mode = GameMode::SKIRMISH});
    // The second lobby goes straight to the skirmish, while the first one stops at the tab and
    // needs the tap.
    if (!GetParam().isSecondLobby) m_player.Tap("Event skirmish");
    m_player.WaitForState<MenuSkirmishState>();
}

TEST_P(Events, AreThereWhileTheGameLogsInAgain) {
    OpenHunt();
    Lobby()->GoTo({});
    m_player.Wait(1);
    // Set only after the hunt was opened and left, so that the tab has an event to return to. The
    // guard puts the flag back when the test ends.
    const ScopedValue loggingIn(Corbeline::LoginState::m_loggingIn, true);
    OpenEvents();  // the hunt, which was open, can't be entered now
    EXPECT_TRUE(m_player.Sees("Event skirmish"));
}

/// When the game logged in there was no hunt yet.
TEST_P(Events, HaveContractsForPlayersWhoHaveJustRisen) {
    // Only the progress is dropped and not the event, so the hunt can still be opened and has to
    // get its contracts after that.
    Loader::Hunt()->huntProgress = nullptr;
    OpenHunt();
    m_player.WaitFor(ModeBattles::ACTION_START_HUNT_BATTLE);
}

// Goes through the payments in one run, so each expectation builds on the step before: 90 gems, 80
// after the first swap, less after the skip, and at last fewer than 10.
TEST_P(Events, ContractsCostWhatTheyShow) {
    m_player.Wait(2);
    TakePicture("events_1_tab");
    OpenHunt();
    TakePicture("events_2_hunt");
    m_player.Tap("ACTION_OPEN_INFO_POPUP");
    TakePicture("popup_events_info");
    m_player.Press(Engine::Key::Escape);
    m_player.Tap("ACTION_OPEN_TOWN_MENU");
    m_player.WaitForState<HuntTownProgressionState>();
    TakePicture("popup_events_towns");
    m_player.Press(Engine::Key::Escape);

    // The other contract costs 10 gems.
    m_player.Tap("ACTION_REROLL_CONTRACT");
    m_player.WaitForState<PayQuestionState>();
    TakePicture("popup_events_reroll");
    EXPECT_TRUE(m_player.Sees("Swap now"));
    m_player.Tap("ACTION_CONFIRM_PAYMENT");
    // Waiting for another id, and not just for the question to close, makes sure that the payment
    // has gone through before the gems are counted.
    m_player.WaitUntil([] { return Contract(0).contractId != "prepared0"; }, "another contract");
    EXPECT_EQ(Gems(), kGems - 10);

    // The rest of the cooldown costs less and less.
    m_player.Tap("ACTION_SKIP_CONTRACT_COOLDOWN");
    m_player.WaitForState<PayQuestionState>();
    TakePicture("popup_events_skip");
    m_player.Tap("ACTION_CONFIRM_PAYMENT");
    m_player.WaitUntil([] { return Contract(2).IsOngoing(); }, "the next contract");
    // The exact price depends on how many seconds have passed since SetUp, so the test asks only
    // that something was paid on top of the 10.
    EXPECT_LT(Gems(), kGems - 10);
    TakePicture("events_3_new_contracts");

    // Who has too little is led to the shop.
    while (Gems() >= 10) {
        // Remembered before the tap, so that each round waits for its own payment. Without the
        // wait the loop could tap again while the count still shows the old sum.
        const int before = Gems();
        m_player.Tap("ACTION_REROLL_CONTRACT");
        m_player.Tap("ACTION_CONFIRM_PAYMENT");
        m_player.WaitUntil([before] { return Gems() < before; }, "the payment");
    }
    // At most 9 gems are left now, so confirming the same question has to offer the shop.
    m_player.Tap("ACTION_REROLL_CONTRACT");
    m_player.Tap("ACTION_CONFIRM_PAYMENT");
    m_player.WaitFor("ACTION_GO_TO_SHOP");
    m_player.Wait(0.5);
    TakePicture("popup_events_no_gems");
    m_player.Tap("ACTION_GO_TO_SHOP");
    m_player.WaitForState<ShopSubMenuState>();
}

class EventsInTheFirstLobby : public Events {};
// GoogleTest doesn't pass on the instantiation of Events to a derived fixture, so this one needs
// its own. It has a single value, so each of its tests runs once.
INSTANTIATE_TEST_SUITE_P(Screens, EventsInTheFirstLobby, testing::Values(PlayedOn{1600, 900}));

TEST_P(EventsInTheFirstLobby, CallThePlayerOnlyWhileTheyRun) {
    const auto isCalled = [] {
        return FindShown([](const UIComponent* c) { return dynamic_cast<const UICNotificationEvent*>(c); });
    };
    Lobby()->GoTo({});
    m_player.WaitUntil(isCalled, "the sign on the events' tab");
    const DateTime now = Corbeline::ServerTime::UtcNow();
    // Both have to end, since one that still runs would keep the sign. An end equal to the present
    // time counts as over.
    Loader::Hunt()->endTime = Loader::Skirmish()->endTime = now;
    m_player.WaitUntil([&] { return !isCalled(); }, "the end of the events");
    Loader::Skirmish()->endTime = now + TimeSpan::FromSeconds(3600);
    m_player.WaitUntil(isCalled, "the sign for the skirmish");
}

TEST_P(EventsInTheFirstLobby, HaveRoomForTheLongestTimes) {
    Corbeline::LanguageManager::SetLocale("ru-RU");
    // 86390 seconds are 23 hours, 59 minutes and 50 seconds, so the awaited text stays right for
    // 50 seconds before the minutes drop to 58.
    Loader::Hunt()->endTime = Corbeline::ServerTime::UtcNow() + TimeSpan::FromSeconds(86390);
    Loader::TellChange();
    m_player.WaitFor("23\u00a0ч 59\u00a0мин ");
    // CutText returns the text that lacks room, so a failure names the culprit.
    EXPECT_EQ(CutText(), "");
}

TEST_P(EventsInTheFirstLobby, SayWhatAnAdBringsWhileTheTimeRuns) {
    OpenHunt();
    HuntContractDataObject& resting = *Loader::Hunt()->huntProgress->contracts[2];
    // Only the way to pay for the skip changes. GemPrice goes on following the clock, which the
    // test uses below.
    resting.cooldownSkipCurrency = "ad";
    m_player.Tap("ACTION_SKIP_CONTRACT_COOLDOWN");
    const int price = Contract(2).GemPrice();
    const std::string offer = m_player.TextOf("ACTION_CONFIRM_PAYMENT");
    EXPECT_NE(offer.find("Watch ad"), std::string::npos) << offer;
    // Both ends move by the same 1800 seconds, so the rest keeps its length and only what is left
    // of it shrinks, from nearly 3600 seconds to nearly 1800.
    for (DateTime* time : {&resting.cooldownStart, &resting.cooldownEnd})
        *time = *time - TimeSpan::FromSeconds(1800);  // as half an hour later
    EXPECT_LT(resting.GemPrice(), price);
    m_player.Wait(0.2);
    // The price in gems has fallen by now, but the question offers an ad, and its words must not
    // change under the player's eyes.
    EXPECT_EQ(m_player.TextOf("ACTION_CONFIRM_PAYMENT"), offer);
}

/// The server may have the next one by then.
TEST_P(EventsInTheFirstLobby, SellNoLastSecondsOfARest) {
    OpenHunt();
    const Ref<HuntContractDataObject> resting = Loader::Hunt()->huntProgress->contracts[2];
    m_player.WaitFor("ACTION_SKIP_CONTRACT_COOLDOWN");
    // With 1.9 seconds left the button has to go before the rest is over. The last expectation
    // proves that it didn't just vanish with the end of the cooldown.
    resting->cooldownEnd = Corbeline::ServerTime::UtcNow() + TimeSpan::FromSeconds(1.9);
    m_player.WaitUntilGone("ACTION_SKIP_CONTRACT_COOLDOWN");
    EXPECT_GT(resting->SecondsCooldownLeft(), 0);
}

/// While the tab is open.
TEST_P(EventsInTheFirstLobby, LeaveTheFieldToTheRankedArmy) {
    m_player.Tap("Event skirmish");
    m_player.WaitForState<MenuSkirmishState>();
    m_player.Wait(1);
    // Ends the skirmish under its open menu. When the hunt can be seen again, the player is back
    // at the list.
    Loader::Skirmish()->endTime = Corbeline::ServerTime::UtcNow();
    m_player.WaitFor("Event hunt");
    m_player.Wait(1);
    // An assertion, because the search below means something only with the ranked army on the
    // field.
    ASSERT_EQ(Lobby()->GetArmySlotsType(), GameMode::PVP);
    EXPECT_FALSE(FindShown([this](const UIComponent* c) {
        // Only the left half of the screen counts, so pictures further to the right are allowed.
        return dynamic_cast<const UIUnitPicture*>(c) && PixelOf(c).x < static_cast<float>(m_screenWidth) / 2;
    })) << "guests at a fire would sit among the soldiers";
}

/// For somebody who has begun with the lessons.
class FirstEvents : public Events {
  protected:
    // Leaves the event armies in place but without id or groups, so that the hunt finds nobody set
    // up for it.
    void PrepareArmies(Data::PlayerData& player) override {
        for (const Ref<Data::LevelMeta>& army : player.eventLevels) {
            army->id = nullptr;
            army->unitGroupsOnSlide.Edit().clear();
        }
    }
    static size_t GroupsOnField() { return Lobby()->m_currentLevel->GetUnitGroupNodes().size(); }
};
INSTANTIATE_TEST_SUITE_P(Screens, FirstEvents, kAllScreensAndLobbies);

TEST_P(FirstEvents, MeetTheRankedArmy) {
    ArmySlotLevelManager& armies = *Lobby()->m_inventory->m_armySlots;
    // Counted before the index moves to the empty army below, since the hunt is expected to take
    // over the groups of the one that was current until then.
    const size_t ranked =
        armies.GetArmySlotByType(GameMode::PVP)->GetCurrentLevel()->unitGroupsOnSlide->size();
    // Meanwhile the player looks at another one, in which nobody stands yet.
    armies.GetArmySlotByType(GameMode::PVP)->m_currentIndex = 1;
    OpenHunt();
    m_player.Wait(1);
    EXPECT_EQ(GroupsOnField(), ranked);
    TakePicture("events_6_first_army");
    // The loop below reads the stored account and not the game's, so the changes have to be sent
    // and answered first.
    armies.SendChangesToServer();
    WaitForAnswers();
    for (const Ref<Data::LevelMeta>& army : Stored()->eventLevels)
        if (army->version == "hunt") {
            EXPECT_EQ(army->unitGroupsOnSlide->size(), ranked);
        }

    // Whoever sends all of them away wants to begin anew.
    armies.GetCurrentLevel()->unitGroupsOnSlide.Edit().clear();
    // The hunt is left and entered again, which must not fill the emptied field with the ranked
    // groups a second time.
    Lobby()->GoTo({});
    m_player.Wait(1);
    Lobby()->GoTo({.kind = LobbyPlace::Battles, .mode = GameMode::HUNT});
    m_player.WaitForState<MenuEventHuntState>();
    m_player.Wait(1);
    EXPECT_EQ(GroupsOnField(), 0u);
}

/// A contract comes soon.
class OpenEvents : public Events {
  protected:
    // Eight seconds pass within a test, so FollowTheTime can watch the rest end. The class's name
    // also hides the method Events::OpenEvents in here, so a call to that would have to be
    // qualified.
    OpenEvents() { m_rest = 8; }
};

INSTANTIATE_TEST_SUITE_P(Screens, OpenEvents, kAllScreensAndLobbies);

TEST_P(OpenEvents, FollowTheTime) {
    OpenHunt();
    m_player.WaitUntil([] { return Contract(2).IsOngoing(); }, "the end of the cooldown");
    // The contract came through waiting alone, so no gems may be gone.
    EXPECT_EQ(Gems(), kGems);
    // Ends the hunt while its menu is open. The menu has to close by itself and leave the player
    // at the list, where the skirmish still is.
    Loader::Hunt()->endTime = Corbeline::ServerTime::UtcNow();
    m_player.WaitUntilGone("Beside the event");
    m_player.WaitFor("Event skirmish");
    EXPECT_FALSE(Main::m_currentGame->GetActiveStateOfType<MenuEventHuntState>());
    TakePicture("events_4_without_hunt");
}

TEST_P(OpenEvents, BeginWhenTheirTimeHasCome) {
    // Moves the start of the skirmish to so many seconds from now and tells those who show it. A
    // negative number puts the start in the past.
    const auto beginLater = [](double seconds) {
        Loader::Skirmish()->startTime = Corbeline::ServerTime::UtcNow() + TimeSpan::FromSeconds(seconds);
        Loader::TellChange();
    };
    // A start 60 seconds ahead is only announced, and one 60 seconds ago lets the skirmish be
    // entered. The third call, 5 seconds ahead, comes while its menu is open and turns it back
    // into the next event.
    beginLater(60);
    m_player.Wait(1);
    TakePicture("events_5_announced");
    beginLater(-60);
    m_player.Tap("Event skirmish");
    m_player.WaitForState<MenuSkirmishState>();
    beginLater(5);
    m_player.WaitFor("Next event");
    TakePicture("events_6_next");
    // The server says the same again, and the old records are gone.
    Ref<Data::EventListDataObject> list = New<Data::EventListDataObject>();
    // At first the list shares the game's own records. The deep copy then makes new ones with the
    // same contents, so a menu that clung to the old ones would miss the start.
    list->events = GameManager::m_eventDatas;
    list = list->DeepCopy<Data::EventListDataObject>();
    Loader::SetUpdatedEventDatas(*list);
    // The copied start is still the one set 5 seconds ahead, so this wait spans the moment when it
    // comes.
    m_player.WaitFor("To battle!");
}

TEST_P(OpenEvents, EndUnderATap) {
    OpenHunt();
    // The references keep the state and the contract alive for the calls below, even when the hunt
    // has gone from the loader.
    const Ref<State> hunt = m_player.WaitForState<MenuEventHuntState>();
    const Ref<HuntContractDataObject> contract = Loader::Hunt()->huntProgress->contracts[2];
    Loader::SetUpdatedEventDatas({});
    // Called directly instead of tapped, so that the actions surely come after the hunt has gone.
    // Both have to cope with a contract that no longer belongs to any event.
    for (const char* action : {"ACTION_REROLL_CONTRACT", "ACTION_SKIP_CONTRACT_COOLDOWN"})
        hunt->CallAction(action, contract);
    m_player.WaitUntilGone("Beside the event");
}

/// Players come back there from their battles.
TEST_P(OpenEvents, AreWhereNewsOpen) {
    OpenHunt();
    // Copied from the player's first message, so that its other fields are filled in. The player
    // therefore needs at least one.
    const Ref<Data::MessageDataObject> news = Self().news.front()->DeepCopy<Data::MessageDataObject>();
    news->popup = true;
    news->releaseTime = Corbeline::ServerTime::UtcNow();
    // Put into the running game's data while the hunt is open, the message has to show up without
    // a visit to the news.
    Lobby()->m_playerData->news.insert(Lobby()->m_playerData->news.begin(), news);
    m_player.WaitForState<MessageState>();
    m_player.Wait(1);
    m_player.Press(Engine::Key::Escape);
    m_player.WaitFor(ModeBattles::ACTION_START_HUNT_BATTLE);
}

TEST_P(OpenEvents, ChangeWhileTheArmyIsEdited) {
    OpenHunt();
    m_player.Tap("ENTER_ARMY_EDIT_STATE");
    m_player.WaitForState<ArmyEditState>();
    m_player.Wait(1);
    // The change is told while the editor covers the hunt's menu, whose header must still be whole
    // when the player comes back.
    Loader::TellChange();
    m_player.Wait(0.5);
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(1);
    TakePicture("events_7_after_editor");
    const auto* header = dynamic_cast<UIEventHeader*>(m_player.WaitFor("Event header"));
    // The header can have a portrait that isn't visible, so the test looks for a prefab on the
    // entity of the portrait's first child.
    const Entity* portrait = header->m_portrait->m_childs.front()->m_entity;
    EXPECT_FALSE(EntityManager::GetComponentsByEntity<PrefabC>(portrait).empty()) << "it is drawn";
}

TEST_P(OpenEvents, AskNoPriceThatHasChanged) {
    OpenHunt();
    m_player.Tap("ACTION_REROLL_CONTRACT");
    m_player.WaitForState<PayQuestionState>();
    // Changes what the swap costs while its question is open. The question has to close by itself,
    // with all 90 gems still there.
    Loader::Hunt()->huntProgress->rerollCurrency = "ad";
    m_player.WaitUntil([] { return !Main::m_currentGame->GetActiveStateOfType<PayQuestionState>(); },
                       "the end of the question");
    EXPECT_EQ(Gems(), kGems);
}

/// A battle for the first contract, whose result the server takes, but whose answer gets lost.
class Hunts : public Events {
  protected:
    // Fights one battle for the first contract and returns when the results are shown. It gives
    // back a bare pointer, so a caller that goes on past the battle keeps it in a Ref, as
    // StillGiveWhatWasEarned does.
    HuntBattleState* Fight() {
        LeaveForAWhile();  // the game fetches its definitions anew
        OpenHunt();
        m_player.Tap(ModeBattles::ACTION_START_HUNT_BATTLE);
        auto* battle = m_player.WaitForState<HuntBattleState>();
        m_player.Wait(0.7);
        TakePictureNow("hunt_1_contract");
        WaitFor(battle, BattleSubState::COUNTDOWN);
        m_player.Wait(0.3);  // the groups' levels are there
        TakePictureNow("hunt_2_opponent");
        EXPECT_FALSE(m_player.CanTouch("Auto-roll")) << "it isn't on";
        WaitFor(battle, BattleSubState::RESULTS);
        return battle;
    }
    // The first contract asks for 1. A larger amount, or progress beyond the start of town 1,
    // would mean that one result was counted twice.
    void ExpectContractFilledOnce() {
        const Data::PlayerHuntDataObject& hunt = *Loader::Hunt()->huntProgress;
        EXPECT_FALSE(Contract(0).IsOngoing());
        EXPECT_EQ(Contract(0).amount, 1);
        EXPECT_EQ(std::pair(hunt.town, hunt.townProgress), std::pair(1, 0));
    }
};

INSTANTIATE_TEST_SUITE_P(Screens, Hunts, kAllScreensAndLobbies);

TEST_P(Hunts, FillContractsAndLeadFromTownToTown) {
    // Status 0 makes the answer get lost, and the path limits the trouble to the results of hunt
    // battles.
    TroubledServer server(Corbeline::Config::m_config->SERVER_BASE, {.status = 0}, "/v1/hunt/complete");
    const ScopedValue troubled(Corbeline::Config::m_config->SERVER_BASE, server.Address());
    Fight();
    m_player.WaitFor("Retry");
    // The retry sends a result that the server has already taken, which is why the contract is
    // checked for being filled only once.
    server.MendAll();
    m_player.Tap("Retry");
    m_player.WaitFor("Contract prepared0");
    TakePicture("hunt_3_result");
    ExpectContractFilledOnce();
    // Each flag turns true when its screen is first seen, so the pictures are taken once although
    // the condition runs many times.
    bool areRewardsSeen = false, isMapSeen = false;
    m_player.WaitUntil(
        [&] {
            if (Main::m_currentGame->GetActiveStateOfType<GachaState>() &&
                !std::exchange(areRewardsSeen, true)) {
                TakePicture("hunt_4_rewards");
                EXPECT_TRUE(m_player.Sees("Town strip")) << "it fills with what is revealed";
            }
            if (Main::m_currentGame->GetActiveStateOfType<HuntTownProgressionState>() &&
                !std::exchange(isMapSeen, true)) {
                m_player.Wait(3);
                TakePicture("hunt_5_next_town");
            }
            // The condition itself presses Escape, so the wait also leads the player through
            // whatever lies between the results and the hunt.
            m_player.Press(Engine::Key::Escape);
            m_player.Wait(0.5);
            return Main::m_currentGame->GetActiveStateOfType<MenuEventHuntState>() != nullptr;
        },
        "the hunt");
    EXPECT_TRUE(isMapSeen);
    TakePicture("hunt_6_back");
    EXPECT_FALSE(m_player.Sees("Town strip"));
    m_player.Tap("Auto-roll");
    m_player.WaitFor("Now begin a battle for a contract. The battles after that start by themselves.");
}

TEST_P(Hunts, SayWhyAutoRollWaits) {
    OpenHunt();
    // Auto-roll is on, but the first contract asks for just 1 and this battle fills it. It
    // therefore has to wait twice, first for the reward and then for the choice of another
    // contract.
    GameManager::EnableAutoplay();
    m_player.Tap(ModeBattles::ACTION_START_HUNT_BATTLE);
    m_player.WaitForState<HuntBattleState>();
    m_player.WaitFor("A new reward is yours, so auto-roll waits. Tap to go on.");
    m_player.Wait(3);
    TakePictureNow("hunt_7_auto_roll_waits");
    const auto isBack = [this] {
        m_player.Press(Engine::Key::Escape);
        m_player.Wait(0.5);
        return Main::m_currentGame->GetActiveStateOfType<MenuEventHuntState>() != nullptr;
    };
    m_player.WaitUntil(isBack, "the hunt");
    const char* reason = "Your contract is done, so auto-roll waits. Begin another one to go on.";
    m_player.WaitFor(reason);
    TakePicture("hunt_8_auto_roll_waits");
    // Auto-roll was on, so this tap switches it off, and the reason for its waiting has to go too.
    m_player.Tap(Lobby()->Find(LobbyControl::Autoplay));
    m_player.WaitUntilGone(reason);
}

/// The other contracts rest.
class LastContracts : public Hunts {
  protected:
    void PrepareHunt(Data::PlayerHuntDataObject& hunt, int64_t now) override {
        // Has to run first, as it sets the cooldown that is copied below.
        Hunts::PrepareHunt(hunt, now);
        hunt.contracts[1]->state = COMPLETED;
        // Ends an hour from now like the third one's, so once the battle has filled the first
        // contract all three rest.
        hunt.contracts[1]->cooldownEnd = hunt.contracts[2]->cooldownEnd;
    }
};
INSTANTIATE_TEST_SUITE_P(WideScreen, LastContracts, kWide);

TEST_P(LastContracts, AreFollowedByNoOther) {
    OpenHunt();
    GameManager::EnableAutoplay();
    m_player.Tap(ModeBattles::ACTION_START_HUNT_BATTLE);
    m_player.WaitForState<HuntBattleState>();
    m_player.WaitUntil(
        [this] {
            m_player.Press(Engine::Key::Escape);
            m_player.Wait(0.5);
            return Main::m_currentGame->GetActiveStateOfType<MenuEventHuntState>() != nullptr;
        },
        "the hunt");
    m_player.Wait(1);
    TakePicture("hunt_9_all_rest");
    // There is no contract to begin, so the advice to begin another one would lead nowhere.
    EXPECT_FALSE(m_player.Sees("Your contract is done, so auto-roll waits. Begin another one to go on."));
}

/// The player has come to the last town. The first contract is for a group that isn't in the army, and takes
/// many battles.
class LongHunts : public Hunts {
  protected:
    static constexpr const char* kMissing = "SwordsmanGroup";

    void PrepareHunt(Data::PlayerHuntDataObject& hunt, int64_t now) override {
        Hunts::PrepareHunt(hunt, now);
        hunt.town = 3;
        hunt.townProgress = 20;
        // The second contract now asks for 1000 from the missing group, and the swap puts it
        // first. Contract(0) is then the long one, and the spearmen's contract, which asks for 1,
        // comes second.
        Data::HuntLogicDataObject& logic = *hunt.contracts[1]->logic;
        logic.logicType = "Survive";
        logic.amount = 1000;
        logic.sourceUnit = kMissing;
        logic.sourceUnitInterests = {kMissing};
        std::swap(hunt.contracts[0], hunt.contracts[1]);
    }
    // Takes the group out of each event army, so that the hunt has to offer to add it.
    void PrepareArmies(Data::PlayerData& player) override {
        for (const Ref<Data::LevelMeta>& army : player.eventLevels)
            std::erase_if(army->unitGroupsOnSlide.Edit(),
                          [](const auto& group) { return group->unitType == kMissing; });
    }
    /// The group has done something for its contract.
    HuntBattleState* Win(const char* group) {
        auto* battle = m_player.WaitForState<HuntBattleState>();
        WaitFor(battle, BattleSubState::BATTLE);
        // A wound of 1 is enough for the group to have taken part. It has to come before
        // DefeatOpponent, which ends the battle.
        ForEachUnit(false, [group](Unit* unit) {
            if (unit->m_parent->m_data->name == group) unit->Damage(1, nullptr, DamageType::Melee);
        });
        DefeatOpponent();
        WaitFor(battle, BattleSubState::RESULTS);
        return battle;
    }
};
INSTANTIATE_TEST_SUITE_P(WideScreen, LongHunts, kWide);

TEST_P(LongHunts, GoOnByThemselvesOnceTheUnitIsThere) {
    OpenHunt();
    m_player.Tap("Auto-roll");
    m_player.Tap("Add unit");
    auto* info = m_player.WaitForState<MenuStateUnitInfo>();
    m_player.Wait(1);
    TakePicture("hunt_add_unit");
    // The player must own the group although the army lacks it, since its card is looked up in the
    // inventory.
    m_player.Drag(info->CardOf(*Lobby()->m_inventory->m_unitItemDatas.Find(kMissing)->front()),
                  {-0.75f, 0.05f});
    m_player.Wait(0.5);
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(1);
    m_player.Press(Engine::Key::Escape);
    m_player.WaitUntilGone("Add unit");
    // Two battles begin after this, the first by a tap and the second by itself, but only one roll
    // may be spent on them.
    const int rolls = Self().resources->autoRolls;
    m_player.Tap(ModeBattles::ACTION_START_HUNT_BATTLE);
    // The reference keeps the first battle alive after the game has dropped it, so that IsRetired
    // can still be asked.
    const Ref<HuntBattleState> first = Win(kMissing);
    m_player.WaitUntil([&] { return first->IsRetired(); }, "the next battle");
    const auto* next = m_player.WaitForState<HuntBattleState>();
    WaitFor(next, BattleSubState::COUNTDOWN);
    // Switched off during the countdown, so that no third battle can spend another roll while the
    // numbers are compared.
    GameManager::DisableAutoplay();
    EXPECT_GT(Contract(0).amount, 0);
    EXPECT_EQ(Self().resources->autoRolls, rolls - 1);
    EXPECT_EQ(Stored()->resources->autoRolls, rolls - 1);
}

TEST_P(LongHunts, EndInTheLastTown) {
    const int before = Self().resources->eternite;
    OpenHunt();
    m_player.Tap(ModeBattles::ACTION_START_HUNT_BATTLE);
    // The spearmen belong to the contract that now comes second and asks for 1, so a single battle
    // can bring the hunt to its end.
    const Ref<HuntBattleState> battle = Win("SpearmanGroup");
    bool isMapSeen = false;
    m_player.WaitUntil(
        [&] {
            if (Main::m_currentGame->GetActiveStateOfType<HuntTownProgressionState>() &&
                !std::exchange(isMapSeen, true)) {
                m_player.Wait(2);
                TakePicture("hunt_7_last_town");
            }
            m_player.Press(Engine::Key::Escape);
            m_player.Wait(0.5);
            return Main::m_currentGame->GetActiveStateOfType<MenuEventHuntState>() != nullptr;
        },
        "the hunt");
    EXPECT_TRUE(isMapSeen);
    m_player.Wait(2);
    TakePicture("hunt_8_over");
    EXPECT_TRUE(m_player.Sees("All towns reached"));
    EXPECT_GT(Self().resources->eternite, before);
}

class KilledHunts : public Hunts {};

INSTANTIATE_TEST_SUITE_P(WideScreen, KilledHunts, kWide);

TEST_P(KilledHunts, AreFoughtWhereTheTownLies) {
    for (const auto& [town, field] : {std::pair(1, "desert"), {2, "jungle"}, {3, "bay"}}) {
        OpenHunt();
        // Set only in the running game, right before the battle that has to choose its field by
        // it.
        Loader::Hunt()->huntProgress->town = town;
        m_player.Tap(ModeBattles::ACTION_START_HUNT_BATTLE);
        const auto* battle = m_player.WaitForState<HuntBattleState>();
        WaitFor(battle, BattleSubState::COUNTDOWN);
        TakePicture(std::string("hunt_field_") + field);
        const std::string& slide = battle->m_opponentLevelData->slide.Value();
        EXPECT_EQ(slide, std::string("field_") + field);
        // The right name isn't enough, as there also has to be a field under it.
        EXPECT_TRUE(SlideDataManager::Contains(slide));
        // Breaks the battle off during its countdown, so that the next round can begin another one
        // from the events tab.
        StartAnew();
        OpenEvents();
    }
}

TEST_P(KilledHunts, FillContractsOnce) {
    // The whole fight runs while the answer to its result is being lost. The contract must come
    // out as it does after a retry, filled once.
    LoseAnswer("/v1/hunt/complete", [this] { Fight(); });
    ExpectContractFilledOnce();
}

/// The hunt ends while its last battle is fought. The battle's own contract takes many more.
class EndingHunts : public Hunts {
  protected:
    void PrepareHunt(Data::PlayerHuntDataObject& hunt, int64_t now) override {
        Hunts::PrepareHunt(hunt, now);
        // A deep copy, since with a shared record the 1000 below would also raise the goal of the
        // spearmen's first contract. The swap then makes the long one the battle's own.
        hunt.contracts[1]->logic = hunt.contracts[0]->logic->DeepCopy<Data::HuntLogicDataObject>();
        hunt.contracts[1]->logic->amount = 1000;
        std::swap(hunt.contracts[0], hunt.contracts[1]);
    }
    template <typename State>
    static State* Active() {
        return Main::m_currentGame->GetActiveStateOfType<State>();
    }
    /// The map has gone with the hunt, and no battle follows.
    void ExpectTheWayHome(const Ref<HuntBattleState>& battle) {
        // Waits until the battle has retired and some screen has followed it. Escape is pressed
        // only up to that point, as one more could close the screen that the player has reached.
        m_player.WaitUntil(
            [&] {
                EXPECT_FALSE(Active<HuntTownProgressionState>());
                if (!battle->IsRetired()) m_player.Press(Engine::Key::Escape);
                m_player.Wait(0.5);
                // Another battle also ends the wait, so that one which wrongly follows fails the
                // check below at once instead of being waited out.
                return battle->IsRetired() && (Active<MenuEventsState>() || Active<ModeMapState>() ||
                                               Active<MenuEventHuntState>() || Active<HuntBattleState>());
            },
            "the events");
        EXPECT_FALSE(Active<HuntBattleState>());
    }
};

INSTANTIATE_TEST_SUITE_P(Screens, EndingHunts, kBothLobbies);

TEST_P(EndingHunts, StillGiveWhatWasEarned) {
    const int gold = Self().resources->coins;
    const Ref<HuntBattleState> battle = Fight();
    // The hunt vanishes from the loader while the battle shows its results, so the coins have to
    // be handed out without it.
    Loader::ResetData(Data::EventTypeBl::hunt);
    ExpectTheWayHome(battle);
    EXPECT_GT(Self().resources->coins, gold);
}

TEST_P(EndingHunts, LeaveTheNextOneAsItIs) {
    OpenHunt();
    GameManager::EnableAutoplay();
    m_player.Tap(ModeBattles::ACTION_START_HUNT_BATTLE);
    const Ref<HuntBattleState> battle = m_player.WaitForState<HuntBattleState>();
    WaitFor(battle, BattleSubState::COUNTDOWN);
    const Ref<Data::HuntEventDataObject> next = Loader::Hunt()->DeepCopy<Data::HuntEventDataObject>();
    // The increment comes first, so the event and its progress get the same new number: from 7,
    // both become 8.
    next->huntProgress->huntId = ++next->identifier;
    for (const Ref<HuntContractDataObject>& contract : next->huntProgress->contracts)
        contract->contractId = "next";
    auto* events = New<Data::EventListDataObject>();
    // The skirmish stays as it is, so only the hunt changes under the battle.
    events->events = {next, Loader::Skirmish()};
    Loader::SetUpdatedEventDatas(*events);
    m_player.WaitUntil([&] { return battle->IsResultKnown(); }, "the result");
    // The result belongs to the old hunt and must not be written over the contract that now has
    // the same place.
    EXPECT_EQ(Contract(0).contractId, "next");
    ExpectTheWayHome(battle);
}

/// Since yesterday there is a skirmish, and the player has missed its first day.
class Skirmishes : public Events {
  protected:
    void PrepareSkirmish(Data::SkirmishEventDataObject& skirmish, int64_t now) override {
        constexpr int64_t kDay = 86'400'000;
        // With one missed day the start lies a day and a half back: day 0 is over, day 1 is half
        // done, and five and a half days remain. The half day keeps the test away from midnight
        // between two days.
        const int64_t start = now - m_missed * kDay - kDay / 2;
        skirmish.startTime = DateTime::FromUnixMilliseconds(start);
        skirmish.endTime = DateTime::FromUnixMilliseconds(start + 7 * kDay);
    }
    // Has to stay below 7. With 6 the skirmish still has half a day left, and with 7 it would
    // already be over.
    int m_missed = 1;
    static const Data::SkirmishEventDataObject& Skirmish() { return *Loader::Skirmish(); }
    /// The price isn't red.
    bool CanPayForDay() {
        // Finds the price by its text, so this works only while a missed day costs 20 gems.
        const UIComponent* price = m_player.WaitFor(PriceTextUtil::GetPriceText(20, "gems"));
        return dynamic_cast<const UITextBase&>(*price).m_tmc->m_textMesh->m_look.color == kWhite;
    }
};

INSTANTIATE_TEST_SUITE_P(Screens, Skirmishes, kAllScreensAndLobbies);

TEST_P(Skirmishes, SellMissedDays) {
    m_player.Tap("Event skirmish");
    m_player.WaitForState<MenuSkirmishState>();
    TakePicture("skirmish_1_days");
    // With 5 gems the price of 20 is out of reach, with 90 it isn't. The colour has to follow
    // while the menu stays open, and the loop ends with enough gems for the purchase below.
    for (const int gems : {5, kGems}) {  // as after a visit to the quests
        Lobby()->m_inventory->m_gems->SetCurrentValue(gems);
        m_player.Wait(0.1);
        EXPECT_EQ(CanPayForDay(), gems == kGems);
    }
    m_player.Tap(UICSkirmishChallenge::ACTION_OPEN_UNLOCK_POPUP);
    m_player.WaitForState<PayQuestionState>();
    EXPECT_TRUE(m_player.Sees("Open now"));
    TakePicture("popup_events_missed_day");
    m_player.Tap("ACTION_CONFIRM_PAYMENT");
    // Waits for the event's own record to list day 0, the one that was missed, before the gems are
    // counted: 90 less 20.
    m_player.WaitUntil([] { return Skirmish().unlockedChallenges == std::vector{0}; }, "the day");
    EXPECT_EQ(Gems(), kGems - 20);
    TakePicture("skirmish_2_bought");
    EXPECT_EQ(UICSkirmishChallenge::StateOf(Skirmish(), 0), SkirmishDay::Bought);
}

class MissedSkirmishes : public Skirmishes {
  protected:
    MissedSkirmishes() { m_missed = 6; }
};
INSTANTIATE_TEST_SUITE_P(Screens, MissedSkirmishes, kAllScreensAndLobbies);

/// The price in the question may lie under the button that has opened it.
TEST_P(MissedSkirmishes, SellNothingToWhoTapsTwice) {
    m_player.Tap("Event skirmish");
    m_player.WaitForState<MenuSkirmishState>();
    m_player.Wait(2);
    // The places are noted before the first tap, so that both taps hit the same spot even when a
    // question lies over the button.
    std::vector<Vector2> prices;
    for (const UIComponent* thing : m_player.TouchableThings())
        if (thing->m_hitStateActionCall == UICSkirmishChallenge::ACTION_OPEN_UNLOCK_POPUP)
            prices.push_back(PixelOf(thing));
    // Six days were missed, 0 to 5, and each has its price.
    EXPECT_EQ(prices.size(), 6u);
    for (const Vector2 price : prices) {
        // The first tap opens the question. The second comes half a second later, may land on the
        // button that pays, and must not set it off.
        for (int tap = 0; tap < 2; ++tap) {
            m_player.TapAt(price);
            m_player.Wait(0.5);
        }
        EXPECT_TRUE(m_player.Sees("ACTION_CONFIRM_PAYMENT"));
        // Closes the question unpaid, so that the next price can be reached.
        m_player.Press(Engine::Key::Escape);
        m_player.Wait(1);
    }
    EXPECT_EQ(Gems(), kGems);
}

TEST_P(Skirmishes, CanGiveADayAway) {
    // Even at a price of 0 the question has to come up with a button that can be touched.
    Loader::Skirmish()->unlockPrices = {0};
    m_player.Tap("Event skirmish");
    m_player.Tap(UICSkirmishChallenge::ACTION_OPEN_UNLOCK_POPUP);
    m_player.Wait(1);
    EXPECT_TRUE(m_player.CanTouch("ACTION_CONFIRM_PAYMENT"));
}

TEST_P(Skirmishes, NeedAnArmy) {
    m_player.Tap("Event skirmish");
    m_player.WaitForState<MenuSkirmishState>();
    BrindlemarkLevel& army = *Lobby()->m_currentLevel;
    // Changes only what the level believes about its army, so the groups can stay where they are.
    army.m_isValidArmy = army.m_hasHealers = false;
    m_player.Tap("To battle!");
    m_player.Wait(0.2);
    EXPECT_TRUE(m_player.Sees("No active units on the field."));
    // Gives a battle time to begin, in case the tap has started one in spite of the message.
    m_player.Wait(1);
    EXPECT_TRUE(Main::m_currentGame->GetActiveStateOfType<MenuSkirmishState>());
}

}  // namespace
}  // namespace Brindlemark
