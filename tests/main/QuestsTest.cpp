/*
 * Plays through quests, their banners and their rewards in a running game with a backend, and
 * compares what the screen shows with what client and server hold. The fixture alters the player
 * before the game starts, and the expected points, counts and amounts follow from that start.
 * Self() is the client's player and Stored() the server's; several tests make the two disagree on
 * purpose to see which one prevails. Most tests open the list, find cards by the quest's id, act,
 * and let WaitForAnswers finish before they compare both sides.
 */
#include "base/Guard.h"
#include "common/Actions.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "data/Config.h"
#include "data/GameConfig.h"
#include "data/Quests.h"
#include "framework/BMParticleS.h"
#include "main/PreparedPlayer.h"
#include "main/ShopScreens.h"
#include "main/TroubledServer.h"
#include "meta/army/ArmyEditState.h"
#include "meta/camp/MenuBattleState.h"
#include "meta/gacha/GachaState.h"
#include "meta/lobby/EdgeButtons.h"
#include "meta/player/GachaRewardData.h"
#include "meta/player/NotificationManager.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/player/QuestManager.h"
#include "meta/player/QuestRefresh.h"
#include "meta/progression/MenuRankProgressionState.h"
#include "meta/progression/SeasonOverview.h"
#include "meta/quests/QuestLists.h"
#include "meta/quests/QuestPopup.h"
#include "meta/quests/QuestTrack.h"
#include "meta/shop/MenuShopState.h"
#include "net/Realtime.h"

namespace Brindlemark {
namespace {

using Data::QUEST_PERIODS;

/// A player who has already done some of today's quests.
class Quests : public ShopScreens {
  protected:
    // The player is altered before ShopScreens::SetUp, so that the game started there finds the
    // prepared quests. Only then can it wait for the lobby and for the realtime connection,
    // through which news of quests arrives.
    void SetUp() override {
        PreparePlayer([this](Data::PlayerData& player) { Prepare(player); });
        ShopScreens::SetUp();
        WaitForHome();
        // The list would ask for all quests anew otherwise.
        using Status = Centrifugo::CentrifugoWebsocketProtobuf::Status;
        m_player.WaitUntil([] { return Lobby()->m_realtimeConnection->m_status == Status::CONNECTED; });
        m_player.Wait(2);
    }

    // Sets the numbers that the tests count on. dailyKill is one short at 99, dailySeasonPoints is
    // done but unclaimed, dailyUpgrade has not begun, and dailyShopChest is done and claimed.
    // Their order matters too, since tests reach them by index: 0 is dailyKill and 3 is
    // dailyShopChest.
    void Prepare(Data::PlayerData& player) const {
        Data::QuestProgressDataObject& quests = *player.questProgress;
        quests.dailyQuests = {Quest("dailyKill", 99), Quest("dailySeasonPoints", 60),
                              Quest("dailyUpgrade", 0), Quest("dailyShopChest", 1, true)};
        quests.questState->dailyPoints = 10;
        // Before midnight, which is the next day's end: the server would take a later one for that of
        // tomorrow.
        constexpr int64_t kDay = 86'400'000;
        const int64_t now = DateTime::UtcNow().ToUnixMilliseconds(), end = now + kDay / 4;
        // Takes the earlier of six hours from now and the last millisecond of the current UTC day.
        // At 10:00 that is 16:00; at 20:00 six hours more would be 02:00 tomorrow, so it becomes
        // 23:59:59.999. The whole-number division by kDay drops the hours of the day.
        quests.questState->nextDailyReset =
            DateTime::FromUnixMilliseconds(std::min(end, (now / kDay + 1) * kDay - 1));
        player.resources->coins = 5000;
        for (auto& [group, amount] : player.resources->fragments)
            amount = 500;
        // One kill short of the 200 that complete the first of Slayer's three tiers, so a single
        // ProgressQuest("kill") brings up its banner.
        auto* slayer = New<Data::PlayerQuestDataObject>("Slayer", "Slayer");
        slayer->currentAmount = 199;
        player.quests = {slayer};
        if (!m_isImmortal) return;
        player.quests.emplace_back(New<Data::PlayerQuestDataObject>("Immortal", "Immortal"));
        player.quests.back()->currentAmount = 1;
    }
    static Data::DailyWeeklyQuestProgressionStatusDataObject* Quest(const char* id, int amount,
                                                                    bool claimed = false) {
        auto* quest = New<Data::DailyWeeklyQuestProgressionStatusDataObject>();
        quest->quest = id;
        quest->currentAmount = amount;
        quest->claimed = claimed;
        return quest;
    }

    // Goes back to the start first, so it can be called several times in one test. The last second
    // lets the list come to rest before anything on it is tapped.
    void OpenList() {
        GoToStart();
        m_player.Tap(Lobby()->Find(LobbyControl::Quests));
        m_player.WaitForState<DailyQuestListingState>();
        m_player.Wait(1);
    }
    // Waits on the parent state and not on DailyQuestListingState, since tests also close the list
    // from the Achievements tab.
    void CloseList() {
        m_player.Press(Engine::Key::Escape);
        m_player.WaitUntil(
            [] { return !Main::m_currentGame->GetActiveStateOfType<QuestAndAchievementParentState>(); });
        m_player.Wait(1);
    }
    // Searches all roots of the interface and keeps the first hit. The result is null when no card
    // with this id exists at the moment, so the right tab has to be open before it is used.
    const UIDailyQuestListElement* Card(const std::string& id) {
        const UIComponent* found = nullptr;
        for (const Ref<UIComponent>& root : UIManager::m_uiComponents)
            if (!found) found = FindCard(*root, id);
        // The cast needs no check of its own: FindCard returns either null or something that has
        // passed its dynamic_cast.
        return static_cast<const UIDailyQuestListElement*>(found);
    }
    // Goes depth first, a component before its children, and stops at the first card whose content
    // has this id.
    static const UIComponent* FindCard(const UIComponent& root, const std::string& id) {
        const auto* card = dynamic_cast<const UIDailyQuestListElement*>(&root);
        if (card && card->Content().id == id) return card;
        for (const Ref<UIComponent>& child : root.m_childs)
            if (const UIComponent* found = FindCard(*child, id)) return found;
        return nullptr;
    }
    /// As the server does when a unit is upgraded.
    void UpgradeSomething() {
        PlayerInventoryData& inventory = *Lobby()->m_inventory;
        Data::InventoryUnit* unit = inventory.GetHighestLevelUnit("SpearmanGroup");
        inventory.UpgradeUnit(unit, unit->unitLevel + 1);
    }

    bool m_isImmortal = false;  ///< which brings a portrait
};

// Tests are instantiated by the name of their fixture, so each fixture derived from this one needs
// a line of its own, or its tests would not run.
INSTANTIATE_TEST_SUITE_P(Screens, Quests, kAllScreensAndLobbies);

// Goes the whole way once: a battle completes dailyKill and Slayer, two daily quests are claimed,
// their points open the chest, and the other tabs and an achievement follow. Each part lives on
// what the one before has left.
TEST_P(Quests, RiseWithBattlesAndOpenTheDaysChest) {
    const BattleState* battle = BeginBattle();
    m_player.WaitFor("Quest banner");
    m_player.Wait(1);
    TakePictureNow("quests_1_banner");
    LookAtResult(battle);
    EXPECT_GE(Stored()->quests[0]->currentAmount, 200);

    GoToStart();
    const UIComponent* button = Lobby()->Find(LobbyControl::Quests);
    // These are dailyKill, dailySeasonPoints and Slayer. dailyShopChest is done as well, but was
    // claimed beforehand and so isn't counted.
    EXPECT_EQ(m_player.TextOf(button), "3") << "two quests and an achievement";
    TakePicture("quests_2_lobby");
    OpenList();
    TakePicture("quests_3_day");
    const int coins = Self().resources->coins;
    // Fetched before the tap, because its scale is read while it turns.
    const UIDailyQuestListElement* card = Card("dailyKill");
    m_player.Tap(UIDailyQuestListElement::QUEST_CARD_CLAIM_BUTTON_PRESSED);
    m_player.Wait(0.4);
    // A card turns by getting narrower, so its horizontal scale tells how far it is.
    EXPECT_LT(card->m_TC->transform->LocalScale().x, 0.6f) << "it turns";
    m_player.Wait(0.2);
    TakePictureNow("quests_4_claimed");
    m_player.Wait(3);
    // All cards share this action. With dailyKill claimed, the tap falls on the next one, which
    // brings its points as well.
    m_player.Tap(UIDailyQuestListElement::QUEST_CARD_CLAIM_BUTTON_PRESSED);
    m_player.Wait(4);
    TakePicture("quests_5_chest");
    m_player.Tap(UIQuestTrack::ACTION_QUEST_PROGRESSION_REWARD_CHEST_PRESSED);
    OpenChests();
    EXPECT_EQ(BMParticleS::LiveCount(), 2) << "gold and the season's points fly once";
    TakePicture("quests_6_opened");
    WaitForAnswers();
    const Ref<Data::PlayerData> stored = Stored();
    // 10 from the start, 20 for dailyKill and 30 for dailySeasonPoints.
    EXPECT_EQ(stored->questProgress->questState->dailyPoints, 60);
    // Claimed chests are kept by their index, and 0 is the first on the track.
    EXPECT_EQ(stored->questProgress->questState->dailyChestClaims, std::vector<int>{0});
    EXPECT_GT(Self().resources->coins, coins);
    EXPECT_EQ(AccountOf(Self()), AccountOf(*stored));

    // The first entry is spelled out as a pair because it gives the list its type; the second can
    // then do with braces.
    for (const auto& [tab, name] :
         {std::pair("Weekly", "quests_7_week"), {"Seasonal Challenges", "quests_8_season"}}) {
        m_player.Tap(tab);
        TakePicture(name);
    }
    m_player.Tap("Achievements");
    TakePicture("quests_9_achievements");
    // Comes from the copy that was read before the achievement is claimed, so its 10 gems show up
    // as the difference.
    const int gems = stored->resources->gems;
    m_player.Tap(UIDailyQuestListElement::ACTION_OPEN_QUEST_INFO);
    m_player.Wait(0.5);
    TakePicture("quests_a_tiers");
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(0.5);
    m_player.Tap(UIDailyQuestListElement::QUEST_CARD_CLAIM_BUTTON_PRESSED);
    m_player.Wait(3);
    WaitForAnswers();
    EXPECT_EQ(Stored()->resources->gems, gems + 10);
    EXPECT_EQ(static_cast<int>(Lobby()->m_inventory->m_gems->GetUIValue()), gems + 10) << "they flew there";
    CloseList();
    GoToCamp();
    m_player.Tap("SCROLL CANVAS");
}

// 10 points are too few for the first chest, so a tap on it shows only what it holds. GO on an
// unfinished quest then has to close the list as well as open the other state.
TEST_P(Quests, ShowWhatIsInAChestAndLeadToWhatIsToDo) {
    OpenList();
    m_player.Tap(UIQuestTrack::ACTION_QUEST_PROGRESSION_REWARD_CHEST_PRESSED);
    m_player.Wait(0.5);
    TakePicture("quests_b_preview");
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(0.5);
    m_player.Tap("GO");
    m_player.WaitUntil(
        [] { return !Main::m_currentGame->GetActiveStateOfType<QuestAndAchievementParentState>(); });
    EXPECT_TRUE(m_player.WaitForState<MenuBattleState>());
}

/// What goes on while the list is open.
class OpenQuests : public Quests {
  protected:
    // Brings the day's end to this very moment. Requests under way are awaited first, as a late
    // answer could overwrite the new time. Client and kept account get the same end, the account
    // only after EndServer. Once the client has a reset later than this end, the next day has
    // reached it.
    void WaitForMidnight() {
        WaitForAnswers();
        const DateTime end = DateTime::UtcNow();
        Self().questProgress->questState->nextDailyReset = end;
        EndServer();
        Backend::KeptAccount()->player->questProgress->questState->nextDailyReset = end;
        m_player.WaitUntil([&] { return Self().questProgress->questState->nextDailyReset > end; },
                           "midnight");
    }
};
INSTANTIATE_TEST_SUITE_P(WideScreen, OpenQuests, kWide);

// Begins with a change that comes from the server, then makes two in the client alone, which have
// to show on the cards within a tenth of a second.
TEST_P(OpenQuests, FollowTheServer) {
    OpenList();
    ASSERT_EQ(Card("dailyUpgrade")->Content().amount, 0);
    UpgradeSomething();
    m_player.WaitUntil([this] { return Card("dailyUpgrade")->Content().amount == 1; }, "the server's news");

    m_player.Tap("Achievements");
    m_player.Wait(1);
    // The argument tells what happened and not which quest is meant: "kill" moves Slayer from 199
    // to 200.
    Lobby()->m_inventory->m_questManager->ProgressQuest("kill");
    m_player.Wait(0.1);
    EXPECT_EQ(Card("Slayer")->Content().state, Data::QuestTierState::COMPLETED_NOT_CLAIMED);
    // The realtime data carries the new total and not a step, so it is built from the amount that
    // the card shows now.
    const int amount = Card("Immortal")->Content().amount + 1;
    Lobby()->m_inventory->m_questManager->ProgressQuestsUsingRealtimeConnectionData("Immortal", amount);
    m_player.Wait(0.1);
    EXPECT_EQ(Card("Immortal")->Content().amount, amount);
    CloseList();
}

/// Where no army stands on the field, the one for ranked battles is edited.
TEST_P(OpenQuests, LeadToAnArmyFromTheEvents) {
    Self().rank = 3;  // opens them
    GoToEvents();
    // If a type were set already, the last check would not show that the quest has chosen it.
    ASSERT_EQ(Lobby()->m_inventory->m_armySlots->m_currentArmySlotsType, GameMode::NONE);
    m_player.Tap(Lobby()->Find(LobbyControl::Quests));
    // Called with the quest's id, because all cards share the action and a tap could land on
    // another one.
    m_player.WaitForState<DailyQuestListingState>()->CallAction(
        UIDailyQuestListElement::QUEST_CARD_CLAIM_BUTTON_PRESSED, std::string("dailyUpgrade"));
    m_player.WaitForState<ArmyEditState>();
    m_player.Wait(1);
    EXPECT_EQ(Lobby()->m_inventory->m_armySlots->m_currentArmySlotsType, GameMode::PVP);
}

/// The cards of what opens would be drawn over a list that still fades.
TEST_P(OpenQuests, AreGoneWhenTheyLeadElsewhere) {
    // This is dailyShopChest, which Prepare has marked as claimed. Only when it is open again does
    // its button lead elsewhere.
    Data::DailyWeeklyQuestProgressionStatusDataObject& chest = *Self().questProgress->dailyQuests[3];
    chest.currentAmount = 0;
    chest.claimed = false;
    for (const char* id : {"dailyUpgrade", "dailyShopChest"}) {
        OpenList();
        ASSERT_TRUE(m_player.Sees("Quest track"));
        TheGame().GetActiveStateOfType<DailyQuestListingState>()->CallAction(
            UIDailyQuestListElement::QUEST_CARD_CLAIM_BUTTON_PRESSED, std::string(id));
        // Goes frame by frame, so that the check below falls on the first frame in which the
        // editor or the shop is active. A longer wait would let the fading end and hide an
        // overlap.
        while (!TheGame().GetActiveStateOfType<ArmyEditState>() &&
               !TheGame().GetActiveStateOfType<MenuShopState>())
            Step();
        EXPECT_FALSE(m_player.Sees("Quest track")) << id;
        m_player.Wait(1);
        m_player.Press(Engine::Key::Escape);  // out of the editor
        m_player.Wait(1);
    }
}

TEST_P(OpenQuests, AreRightAfterARefreshWithoutTheConnection) {
    // Without the connection the upgrade can reach the card only by the refresh that comes with
    // the list.
    Lobby()->m_realtimeConnection->Disconnect();
    m_player.Wait(1);
    UpgradeSomething();
    m_player.Wait(2);
    // The server must know of the upgrade before the list asks it for the quests.
    WaitForAnswers();
    OpenList();
    m_player.WaitUntil([this] { return Card("dailyUpgrade")->Content().amount == 1; }, "the refresh");
    // The claim will make 40 out of 10. If that number stood on the screen already, the wait for
    // it would end at once and prove nothing.
    ASSERT_FALSE(m_player.Sees("40"));
    m_player.Tap(UIDailyQuestListElement::QUEST_CARD_CLAIM_BUTTON_PRESSED);
    m_player.WaitFor("40");  // 30 more points on the track
    CloseList();
}

/// The server answers with what it knew before.
TEST_P(OpenQuests, StayClaimedAfterASlowRefresh) {
    std::string& address = Corbeline::Config::m_config->SERVER_BASE;
    // Stands before the real server and delays the answers on this path by two seconds. It is
    // given the real address before that is replaced by its own. The ScopedValue is made later and
    // so ends earlier, which puts the real address back while this server still lives.
    TroubledServer slow(address, {.delay = 2}, "/v1/quest/getAllWithMeta");
    const ScopedValue troubled(address, slow.Address());
    OpenList();
    // Asked before the claim, so the late answer still has dailySeasonPoints unclaimed and 10
    // points.
    Lobby()->m_questRefresh->Refresh();
    m_player.Tap(UIDailyQuestListElement::QUEST_CARD_CLAIM_BUTTON_PRESSED);
    m_player.WaitUntil([&] { return slow.HadTrouble(); }, "the old answer");
    slow.MendAll();
    WaitForAnswers();
    m_player.Wait(1);
    // Taking over the old answer as it came would bring this back to 10.
    EXPECT_EQ(Self().questProgress->questState->dailyPoints, 40);
    EXPECT_EQ(Card("dailySeasonPoints")->Content().state, Data::QuestTierState::CLAIMED);
    CloseList();
}

TEST_P(OpenQuests, ShowLongTextsAndEmptyLists) {
    std::string text;
    // The sentence has 56 characters: five of them make 280, which is still too short, so the loop
    // ends with six and 336.
    while (text.size() < 300)
        text += "Defeat {0} enemy units that nobody else dares to fight. ";
    // The text and the weekly quests are changed before the list opens, so that its cards are made
    // from them.
    GameConfig::m_dailyAndWeeklyQuestsDictionary.Find("dailyKill")->Get()->description = text;
    Self().questProgress->weeklyQuests.clear();
    OpenList();
    TakePicture("popup_long_quest");
    m_player.Tap("Weekly");
    m_player.Wait(0.5);
    // Without weekly quests there are no cards, and so no button that leads anywhere.
    EXPECT_FALSE(m_player.Sees("GO"));
    CloseList();
}

// The client opens the chest at once, before the server has agreed. A refusal has to undo all of
// it: the chest's screen closes, the claim is forgotten and the chest can be tapped again.
TEST_P(OpenQuests, TakeBackWhatTheServerRefuses) {
    Data::PlayerQuestProgressionsDataObject& state = *Self().questProgress->questState;
    // 35 points are enough for the first chest in the client, while the 10 on the server are not.
    state.dailyPoints = 35;  // the server knows better
    OpenList();
    m_player.Tap(UIQuestTrack::ACTION_QUEST_PROGRESSION_REWARD_CHEST_PRESSED);
    m_player.Tap("OK");
    m_player.WaitUntil([] { return !Main::m_currentGame->GetActiveStateOfType<GachaState>(); }, "the list");
    EXPECT_TRUE(state.dailyChestClaims.empty());
    m_player.Wait(1);
    EXPECT_TRUE(m_player.CanTouch(UIQuestTrack::ACTION_QUEST_PROGRESSION_REWARD_CHEST_PRESSED));
    CloseList();
}

TEST_P(OpenQuests, TakeBackPointsThatTheServerRefuses) {
    // Completes dailyKill in the client only, so the claim shows there first and is refused
    // afterwards.
    Self().questProgress->dailyQuests[0]->currentAmount = 100;  // the server knows of 99
    OpenList();
    m_player.Tap(UIDailyQuestListElement::QUEST_CARD_CLAIM_BUTTON_PRESSED);
    const auto shows = [this](const char* points) { return m_player.TextOf("Quest track") == points; };
    // The points have to leave 10 first. Otherwise the second wait would find the 10 from before
    // the claim and end too early.
    m_player.WaitUntil([&] { return !shows("10"); }, "the points of the quest");
    m_player.Tap("OK");
    m_player.WaitUntil([&] { return shows("10"); }, "the points from before");
    CloseList();
}

// Claims through the manager, without the list. The portrait is there at once, and the refusal has
// to take away both the portrait and its notification.
TEST_P(OpenQuests, TakeBackPortraitsThatTheServerRefuses) {
    PlayerInventoryData& inventory = *Lobby()->m_inventory;
    QuestManager& quests = *inventory.m_questManager;
    quests.ProgressQuest("immortal");  // of which the server hears nothing
    quests.ClaimQuest(quests.Find("Immortal"), Lobby());
    const auto hasPortrait = [&] { return inventory.HasCosmetic("portrait", "profileBoneKing"); };
    EXPECT_TRUE(hasPortrait());
    m_player.Tap("OK");
    m_player.WaitUntil([&] { return !hasPortrait(); }, "the portrait to go");
    EXPECT_EQ(NotificationManager::GetAllNotifications(NotificationManager::Kind::Portrait), 0);
}

TEST_P(OpenQuests, PayOnceWhenTheServerWasAway) {
    std::string& address = Corbeline::Config::m_config->SERVER_BASE;
    TroubledServer server(address, {.status = 0}, "/v1/quest/claimDailyQuest");
    const ScopedValue troubled(address, server.Address());
    OpenList();
    m_player.Tap(UIDailyQuestListElement::QUEST_CARD_CLAIM_BUTTON_PRESSED);
    m_player.WaitFor("Retry");
    // Has to come before the tap, or the second try would fail like the first.
    server.MendAll();
    m_player.Tap("Retry");
    m_player.WaitUntilGone("Retry");
    WaitForAnswers();
    // One claim makes 10 + 30; a claim paid twice would make 70. Both sides are checked, as either
    // could count the repeated request again.
    EXPECT_EQ(Stored()->questProgress->questState->dailyPoints, 40);
    EXPECT_EQ(Self().questProgress->questState->dailyPoints, 40);
    m_player.Wait(3);
    CloseList();
}

// Progress that could not be sent has to be kept and sent again once the player returns.
TEST_P(OpenQuests, TellOfAchievementsAgainWhenTheGameIsBack) {
    std::string& address = Corbeline::Config::m_config->SERVER_BASE;
    TroubledServer server(address, {.status = 0}, "/v1/quest");
    server.Refuse();
    const ScopedValue troubled(address, server.Address());
    QuestManager& quests = *Lobby()->m_inventory->m_questManager;
    quests.ProgressQuest("immortal");
    const Ref<QuestData> quest = quests.Find("Immortal");
    ASSERT_TRUE(quest);
    quests.SendToServer();
    // The mark shows that this progress still has to be sent. If the server were mended earlier,
    // the first request could get through and nothing would be left to send again.
    m_player.WaitUntil([&] { return quest->m_isDirty; }, "the request to fail");
    server.MendAll();
    LeaveForAWhile();
    WaitForAnswers();
    const Ref<Data::PlayerData> stored = Stored();
    // Achievements are stored as a list and not by key, so the record has to be searched by its
    // identifier.
    const auto record = std::ranges::find_if(stored->quests, [&](const Data::PlayerQuestDataObject* told) {
        return told->quest == quest->m_achievement->identifier;
    });
    // Ends the test when there is no such record, because the next line reads through the
    // iterator.
    ASSERT_NE(record, stored->quests.end());
    EXPECT_EQ((*record)->currentAmount, quest->m_progress->currentAmount);
}

TEST_P(OpenQuests, AreClaimedAfterANewStartThatLostTheAnswer) {
    OpenList();
    LoseAnswer("/v1/quest/claimDailyQuest",
               [this] { m_player.Tap(UIDailyQuestListElement::QUEST_CARD_CLAIM_BUTTON_PRESSED); });
    OpenList();
    EXPECT_EQ(Card("dailySeasonPoints")->Content().state, Data::QuestTierState::CLAIMED);
    // The 30 points come from what the server has kept, although the client never heard the answer
    // to its claim.
    EXPECT_EQ(Self().questProgress->questState->dailyPoints, 40);
    CloseList();
}

// Both quests are completed at the same moment, yet only one banner shows. The tap sends the first
// away, and the second must not have been lost.
TEST_P(OpenQuests, AreAnnouncedOneAfterTheOther) {
    QuestManager& quests = *Lobby()->m_inventory->m_questManager;
    quests.ProgressQuest("kill");
    quests.ProgressQuest("likeFacebook");
    m_player.WaitFor("Slayer 1/3");
    EXPECT_FALSE(m_player.Sees("Friend of the Camp 1/1"));
    m_player.Wait(1);
    m_player.Tap("Quest banner");
    m_player.WaitFor("Friend of the Camp 1/1");

    // What has been announced once must not come up again with a new start.
    StartAnew();
    EXPECT_FALSE(m_player.Sees("Quest banner"));
}

/// Also those that have come up beside the camp.
TEST_P(OpenQuests, AreAnnouncedInTheMiddleBelowTheFight) {
    Lobby()->m_inventory->m_questManager->ProgressQuest("kill");
    m_player.WaitFor("Quest banner");
    BeginBattle();
    m_player.Wait(1);
    TakePictureNow("quests_banner_in_battle");
    // One pixel is left for rounding: on a screen 1920 wide the banner's middle has to lie between
    // 959 and 961.
    EXPECT_NEAR(PixelOf(m_player.WaitFor("Quest banner")).x, m_screenWidth / 2, 1);
}

// Adds only a name of its own, under which its tests get other parameters than those of Quests.
class QuestsAndOffers : public Quests {};
INSTANTIATE_TEST_SUITE_P(Lobbies, QuestsAndOffers, kBothLobbies);

TEST_P(QuestsAndOffers, DontLieOverEachOther) {
    m_player.WaitUntil(&ShopDataManager::IsShopDataAvailable, "the shop");
    Lobby()->m_inventory->m_questManager->ProgressQuest("kill");
    m_player.WaitFor("Slayer 1/3");
    // Calls up the first offer, which pushes the banner aside. After Escape the same text has to
    // return, so a banner that was covered doesn't count as seen.
    ShopDataManager::s_showsFirstRow = true;
    m_player.WaitUntil([this] { return m_player.CanTouch("buy_starterPack"); }, "the first offer");
    EXPECT_FALSE(m_player.Sees("Quest banner"));
    m_player.Press(Engine::Key::Escape);
    m_player.WaitFor("Slayer 1/3");
}

TEST_P(QuestsAndOffers, ComeBackAfterALessonThatBeginsMeanwhile) {
    Lobby()->m_inventory->m_questManager->ProgressQuest("kill");
    m_player.WaitFor("Slayer 1/3");
    {
        // Lasts to the end of the block. There the old value returns, the lesson is over and the
        // banner has to come back.
        const ScopedValue teaching(GameManager::m_ftueManager->m_isTeaching, true);
        m_player.Wait(1);
        EXPECT_FALSE(m_player.Sees("Quest banner"));
    }
    m_player.WaitFor("Slayer 1/3");
}

TEST_P(OpenQuests, AreCountedFromTheFirstRankOn) {
    GoToStart();
    // The label follows a change only after a moment, so each reading waits a little first.
    const auto count = [this] {
        m_player.Wait(0.2);
        return m_player.TextOf(Lobby()->Find(LobbyControl::Quests));
    };
    const std::string before = count();
    // With rank 0 the label has to differ from what the same quests give later on; the old rank is
    // kept to be put back.
    const int rank = std::exchange(Self().rank, 0);
    Lobby()->m_inventory->m_questManager->ProgressQuest("kill");
    const std::string atFirst = count();
    Self().rank = rank;
    // Adds no points and is called for its event, after which the lobby counts again.
    Self().UpdateRankPointsAndSendEventForThat(0);
    EXPECT_NE(count(), atFirst);
    EXPECT_NE(count(), before) << "the achievement counts, too";
}

/// Opening it has often completed one.
TEST_P(OpenQuests, AreAnnouncedOnceAChestHasShownWhatItHolds) {
    // The reward is made up here, so the chest's screen can be shown without asking the server for
    // one.
    GachaRewardData::Items coins;
    coins.emplace_back(New<GenericItemData>("resource", "coins", 0, 450));
    GachaState::Show(
        m_player.WaitForState<MenuBattleState>(),
        {New<GachaRewardData>(std::move(coins), GachaRewardData::Conversions(), "GoldenChest", 3, "")});
    // Completes a tier while the chest is still closed. The banner has to wait for OpenChests and
    // must not be dropped.
    Lobby()->m_inventory->m_questManager->ProgressQuest("kill");
    m_player.Wait(1);
    EXPECT_FALSE(m_player.Sees("Quest banner"));
    OpenChests();
    m_player.WaitFor("Quest banner");
}

TEST_P(OpenQuests, LeaveTheRewardsOfRanksToBeClaimed) {
    m_player.Tap("ACTION_ENTER_RANK_OVERVIEW");
    m_player.WaitForState<MenuRankProgressionState>();
    // The tier is completed while the ranks are shown. A second without a banner and its arrival
    // after Escape prove that it was held back.
    Lobby()->m_inventory->m_questManager->ProgressQuest("kill");
    m_player.Wait(1);
    EXPECT_FALSE(m_player.Sees("Quest banner"));
    m_player.Press(Engine::Key::Escape);
    m_player.WaitFor("Quest banner");
}

TEST_P(OpenQuests, LeaveTheSeasonsRewardsToBeClaimed) {
    m_player.Tap("ENTER_SEASON_PATH_STATE");
    m_player.WaitForState<MenuSeasonOverviewState>();
    // The season's screen has to hold the banner back in the same way as that of the ranks.
    Lobby()->m_inventory->m_questManager->ProgressQuest("kill");
    m_player.Wait(1);
    EXPECT_FALSE(m_player.Sees("Quest banner"));
    m_player.Press(Engine::Key::Escape);
    m_player.WaitFor("Quest banner");
}

class QuestsOfImmortals : public OpenQuests {
  protected:
    // Belongs in the constructor, because SetUp runs after it and already prepares the player by
    // this flag.
    QuestsOfImmortals() { m_isImmortal = true; }
};
INSTANTIATE_TEST_SUITE_P(Screens, QuestsOfImmortals, kAllScreensAndLobbies);

TEST_P(QuestsOfImmortals, SendPortraitsToTheArmy) {
    OpenList();
    m_player.Tap("Achievements");
    m_player.Wait(1);
    // The same card is read before, during and after the claim, so it must not be replaced
    // meanwhile.
    const UIDailyQuestListElement* card = Card("Immortal");
    // The card may lie below the view. Five flicks are the limit, so a button that can't be
    // reached doesn't keep the loop going forever.
    for (int i = 0; i < 5 && !m_player.CanTouch(UIDailyQuestListElement::QUEST_CARD_CLAIM_BUTTON_PRESSED);
         ++i) {
        m_player.FlickAt(Vector2(m_screenWidth, m_screenHeight) / 2.0f, {0, 0.3f}, 0.3);
        m_player.Wait(1);
    }
    m_player.Tap(UIDailyQuestListElement::QUEST_CARD_CLAIM_BUTTON_PRESSED);
    // The portrait is still on its way after 1.1 seconds, so the card stands still. Another 0.6
    // seconds later it has begun to narrow.
    m_player.Wait(1.1);
    TakePictureNow("quests_c_portrait");
    EXPECT_EQ(card->m_TC->transform->LocalScale().x, 1) << "it turns once the portrait has arrived";
    m_player.Wait(0.6);
    EXPECT_LT(card->m_TC->transform->LocalScale().x, 1);
    m_player.Wait(1);
    EXPECT_EQ(card->Content().state, Data::QuestTierState::CLAIMED);
    CloseList();
}

TEST_P(OpenQuests, BeginAnewBehindTheSeason) {
    OpenList();
    // From here on these are the steps of WaitForMidnight, except that the season's screen opens
    // between the wait for answers and the day's end.
    WaitForAnswers();
    Lobby()->CallAction(Actions::ENTER_SEASON_PATH_STATE);
    m_player.WaitForState<MenuSeasonOverviewState>();
    const DateTime end = DateTime::UtcNow();
    Self().questProgress->questState->nextDailyReset = end;
    EndServer();
    Backend::KeptAccount()->player->questProgress->questState->nextDailyReset = end;
    m_player.WaitUntil([&] { return Self().questProgress->questState->nextDailyReset > end; }, "midnight");
    m_player.Wait(1);
    TakePicture("quests_d_season");
    // The list begins its new day while it is covered. Its buttons must not take touches through
    // the season's screen, but have to do so once Escape has closed that.
    EXPECT_FALSE(m_player.CanTouch(UIDailyQuestListElement::QUEST_CARD_CLAIM_BUTTON_PRESSED));
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(1);
    EXPECT_TRUE(m_player.CanTouch(UIDailyQuestListElement::QUEST_CARD_CLAIM_BUTTON_PRESSED));
    CloseList();
}

TEST_P(OpenQuests, BeginAnewAtMidnight) {
    OpenList();
    // Nothing is claimed by hand here, so more gold afterwards can only have come with the change
    // of the day.
    const int gold = Self().resources->coins;
    WaitForMidnight();
    m_player.Wait(1);
    EXPECT_EQ(Self().questProgress->questState->dailyPoints, 0);
    // The new day may bring other quests, so the id is read only after the change.
    const std::string quest = Self().questProgress->dailyQuests[0]->quest;
    EXPECT_TRUE(Card(quest)) << quest;
    EXPECT_GT(Self().resources->coins, gold) << "a chest was left over";
    EXPECT_EQ(AccountOf(Self()), AccountInBackend());
    CloseList();
}

TEST_P(OpenQuests, BringAllThatWasLeftOverWhenAnotherAnswerBringsItsGold) {
    WaitForMidnight();
    // Gives the client the server's resources, as another answer would. Gold that was left over
    // may be among them already, so it must not be added a second time.
    Self().resources = Stored()->resources;
    m_player.Wait(1);
    EXPECT_EQ(AccountOf(Self()), AccountInBackend());
}

}  // namespace
}  // namespace Brindlemark
