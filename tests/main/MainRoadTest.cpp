/*
 * Plays ranked battles from the lobby to the rewards and back, and checks that the client's
 * account agrees with the one in the backend. The tests act through m_player, which taps, waits
 * and reads the screen, while BattleSubState tells how far a battle has come. Some repeat the trip
 * and compare counts of living objects and memory; others spoil or delay the server's answers, log
 * in during a fight or pause the program. Global settings and the server's address are changed on
 * the way, so the order of waits and scoped values matters.
 */
#include <span>
#include <vector>

#include "Long.h"
#include "base/Guard.h"
#include "base/Random.h"
#include "battle/units/BrindlemarkUnitSystem.h"
#include "battle/units/Unit.h"
#include "common/GameManager.h"
#include "common/Settings.h"
#include "common/UnitAssets.h"
#include "content/AssetBundleManager.h"
#include "content/I18n.h"
#include "data/Abilities.h"
#include "data/Account.h"
#include "data/Config.h"
#include "data/FileVersions.h"
#include "data/GameConfig.h"
#include "data/Season.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/HttpS.h"
#include "framework/PrefabS.h"
#include "main/ShopScreens.h"
#include "main/TroubledServer.h"
#include "meta/army/ArmyEditState.h"
#include "meta/battle/UIBattleState.h"
#include "meta/lobby/BaseState.h"
#include "meta/lobby/MenuState.h"
#include "meta/lobby/UIMainMenu.h"
#include "meta/player/ArmySlots.h"
#include "meta/player/PlayerInventoryData.h"
#include "native/ChipmunkProWrapper.h"
#include "ui/widgets/UIHoldToConfirmButton.h"

// Declared by hand from the sanitizer runtime's allocator interface, so the program links only
// when it is built with such a sanitizer. It gives the bytes that are allocated and not yet freed.
extern "C" size_t __sanitizer_get_current_allocated_bytes();

namespace Brindlemark {
namespace {

class RankedBattles : public ShopScreens {
  protected:
    /// How many the graphics device has depends on the opponents. It gets anew what is shown.
    size_t MemoryWithoutPictures() const {
        // The count has to fall between closing and reopening the device, or the device's own
        // memory would be part of it. Although the method is const, it replaces the global
        // graphics device.
        Engine::Graphics::Close();
        const size_t bytes = __sanitizer_get_current_allocated_bytes();
        EXPECT_TRUE(Engine::Graphics::OpenOffScreen(m_screenWidth, m_screenHeight));
        return bytes;
    }
};
INSTANTIATE_TEST_SUITE_P(WideScreen, RankedBattles, kWide);

class WholeRoad : public MainRoad {};
INSTANTIATE_TEST_SUITE_P(Screens, WholeRoad, kAllScreensAndLobbies);

/// Else armies that stand among each other take a draw for nearly every unit.
void ExpectOneTextureForAllUnits() {
    // Units whose prefab has no skeletal animation have no atlas to compare and are skipped. For
    // the others it is the texture that has to be the same one, not merely an equal one.
    const auto& units = BrindlemarkUnitSystem::Get().m_singleUnits;
    for (const Unit* unit : units) {
        const auto& figure = unit->m_looks.m_prefab->p_skeletalAnimation;
        if (!figure) continue;
        EXPECT_EQ(figure->Data()->Atlas()->GetTexture(), UnitAssets::s_packedTexture);
    }
}

TEST_P(WholeRoad, LeadsThroughABattleAndBack) {
    GoToCamp();
    TakePicture("road_1_lobby");
    // Read before the battle, because the result tells the gold as a gain and not as a sum. With
    // 200 coins and a gain of 30, the lobby has to show 230 afterwards, while the new rating is
    // compared as it stands.
    const int gold = Self().resources->coins;
    const BattleState* battle = BeginBattle();
    // The sub-states are awaited in the order in which a battle runs through them. The short waits
    // after them let the animations get far enough for the pictures.
    WaitFor(battle, BattleSubState::COUNTDOWN);
    m_player.Wait(0.3);
    TakePictureNow("road_2_countdown");
    WaitFor(battle, BattleSubState::BATTLE);
    ExpectOneTextureForAllUnits();
    m_player.Wait(5);
    TakePictureNow("road_3_battle");
    WaitFor(battle, BattleSubState::RESULTS);
    m_player.Wait(0.6);
    TakePictureNow("road_4_result");
    m_player.WaitFor("Reward screen");
    m_player.Wait(3);
    TakePictureNow("road_5_rewards");
    const Ref<Data::MatchResponseDataObject> result = LookAtResult(battle);
    EXPECT_EQ(Self().mmr, result->newPlayerRating);
    EXPECT_EQ(Self().resources->coins, gold + result->battleGoldGain);
    TakePicture("road_6_lobby");
}

/// The winners cheer for a while, and a tap ends it.
TEST_P(RankedBattles, ShowTheirResultWhenThePlayerHasSeenWhoWon) {
    const BattleState* battle = BeginBattle();
    WaitFor(battle, BattleSubState::BATTLE);
    DefeatOpponent();
    WaitFor(battle, BattleSubState::RESULTS);
    // Taken before WaitForResult(), so the time that the answer needs counts towards the two
    // seconds of cheering. The reward screen must still be absent after that, even though the
    // result is already known.
    const double end = Main::m_gameplayTimeSinceAppStart;
    WaitForResult(battle);
    m_player.WaitUntil([end] { return Main::m_gameplayTimeSinceAppStart > end + 2; }, "the cheers");
    TakePictureNow("road_7_cheers");
    EXPECT_FALSE(m_player.Sees("Reward screen"));
    // Half of the width and half of the height, which is the middle of the screen: on 1900 by 900
    // the tap lands at 950, 450.
    m_player.TapAt(Vector2(m_screenWidth, m_screenHeight) * 0.5f);
    m_player.Wait(0.2);
    EXPECT_TRUE(m_player.Sees("Reward screen"));
}

/// All that lives, by name, once nothing is kept that isn't used.
std::map<std::string, int> Population() {
    // What is unused goes first, so that the counts hold what something still refers to and not
    // what merely waits to be freed. Both sides of a comparison have to come from this function,
    // or they would differ by such leftovers.
    Corbeline::AssetBundleManager::UnloadAllUnusedBundles();
    FreeUnusedAssets();
    std::map<std::string, int> counts;
    for (const auto& [name, count] : LiveObjects())
        counts[name] = count;
    // These three come from counters of their own and share the map with the names from
    // LiveObjects(). FollowOneAnother gives them stricter limits by these very keys.
    counts["entities"] = EntityManager::LiveCount();
    counts["cameras"] = static_cast<int>(CameraS::m_cameras.size() + CameraS::m_overlayCameras.size());
    counts["bodies"] = ChipmunkProWrapper::ucpGetTotalBodyCount();
    return counts;
}

/// Berserk units end each battle at once.
Ref<Data::BattleConfigDataObject> RulesOfADraw() {
    // A fresh object and not a copy of the rules in force, so what isn't set here has the value
    // that a new object starts with.
    Ref<Data::BattleConfigDataObject> rules = New<Data::BattleConfigDataObject>();
    rules->berserkingFinalTick = 0;
    return rules;
}

/// After a new season, for one.
TEST_P(RankedBattles, LeaveNothingOfTheLobbyThatANewLoginEnds) {
    // Three logins, with a count three seconds after each. The first one may still fill pools and
    // caches, so the third is compared with the second: after 400 objects, 449 pass and 450 fail.
    int objects[3] = {};
    for (int& count : objects) {
        ChangeAccount([](Backend::Account&) {});
        m_player.Wait(3);
        count = Population()["SceneObject"];
    }
    EXPECT_LT(objects[2], objects[1] + 50);
}

class VisitedPlaces : public MainRoad {
  protected:
    void SetUp() override {
        PreparePlayer([](Data::PlayerData& player) { RiseTo(player, 6); });
        MainRoad::SetUp();
        WaitForHome();
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, VisitedPlaces, kBothLobbies);

TEST_P(VisitedPlaces, LeaveNothingBehind) {
    // One round through four modes, a second in each. It ends in PVP each time, so the counts
    // before and after are taken in the same place.
    const auto visitAll = [this] {
        for (const GameMode mode : {GameMode::SAGA, GameMode::HUNT, GameMode::PVE, GameMode::PVP}) {
            Lobby()->GoTo({.kind = LobbyPlace::Battles, .mode = mode});
            m_player.Wait(1);
        }
    };
    // Pools hide from Population() what is in use.
    const auto countTransforms = [] {
        return std::ssize(EntityManager::GetComponentsByType(ComponentType::Transform));
    };
    constexpr int kVisits = 5;
    // Two rounds before the first count fill the pools and caches that would otherwise look like
    // growth.
    for (int i = 0; i < 2; ++i)
        visitAll();
    const auto transforms = countTransforms();
    const int entities = EntityManager::LiveCount();
    for (int i = 0; i < kVisits; ++i)
        visitAll();
    // One transform left behind in each round is enough to fail: from 300, five rounds lead to
    // 305, which isn't less than 300 + 5. Fewer than five are tolerated as chance.
    EXPECT_LT(countTransforms(), transforms + kVisits);
    EXPECT_LT(EntityManager::LiveCount(), entities + kVisits);
}

/// Both sides count alike, and nothing piles up.
TEST_P(RankedBattles, FollowOneAnother) {
    std::map<std::string, int> outcomes, population;
    size_t memory = 0;
    for (int battles = 1; battles <= WholeOrShort(50, 3); ++battles) {
        SCOPED_TRACE(battles);
        // Rounds 9, 18, 27, 36 and 45 of the long run log in with the searches set back to zero.
        // The short run of three rounds doesn't get there.
        if (battles % 9 == 0)
            ChangeAccount([](Backend::Account& account) { account.searches = 0; });  // or it finds offers
        // This condition also acts: it may tap "No" while it is polled, and the canvas can be
        // touched once that popup has gone.
        const auto isHome = [this] {
            // Who has won often is asked for a review.
            if (m_player.CanTouch("No")) m_player.Tap("No");
            return m_player.CanTouch("SCROLL CANVAS");
        };
        WaitForHome();
        m_player.Wait(1);
        m_player.WaitUntil(isHome, "the lobby");
        // Out of five rounds the second is surrendered and the third is a draw; the others are
        // fought out. So the short run has one of each kind, and fifty rounds have ten surrenders,
        // ten draws and thirty fights.
        const bool surrenders = battles % 5 == 2, isDraw = battles % 5 == 3;
        // Has to be in place before the battle begins and to last until its result is seen, which
        // the scope of the round ensures. In other rounds the rules are replaced by themselves.
        const ScopedValue rules(GameConfig::m_battleConfig,
                                isDraw ? RulesOfADraw() : GameConfig::m_battleConfig);
        const BattleState* battle = BeginBattle();
        WaitFor(battle, BattleSubState::BATTLE);
        if (surrenders) m_player.Hold(battle->m_menu->m_surrenderButton->m_clearButton, 2);
        const std::string outcome = LookAtResult(battle)->result;
        ++outcomes[outcome];
        // Checks both directions: a planned draw has to be one, and no other round may end as one.
        EXPECT_EQ(outcome == "draw", isDraw);
        EXPECT_EQ(AccountOf(Self()), AccountInBackend());
        m_player.WaitUntilGone("Quest banner");
        if (battles == WholeOrShort(25, 2)) {  // ranks that bring more buttons are behind the player
            population = Population();
            memory = MemoryWithoutPictures();
        }
    }
    // The short run asks for two kinds, since its first battle may be lost just like the
    // surrendered second one. The third is the draw.
    EXPECT_GE(outcomes.size(), WholeOrShort<size_t>(3, 2)) << "victories, defeats and draws";
    for (const auto& [name, count] : Population()) {
        // A name that wasn't there at the first count gets 0 here, so a new type may have up to 30
        // objects.
        const int before = population[name];
        const bool isExact = name == "cameras" || name == "bodies";
        // A battle may bring a badge; pools and caches grow.
        const int most = isExact ? before : name == "entities" ? before + 5 : 2 * before + 30;
        EXPECT_LE(count, most) << name << "; on the screen:\n" << Player::DescribeScreen();
    }
    // Like the first measurement this one follows a call of Population(), so unused assets don't
    // count in either. A tenth more is the limit: 200 MB may grow to just under 220 MB.
    EXPECT_LT(MemoryWithoutPictures(), memory + memory / 10);
}

/// Wherever on the road an answer gets lost, the player can try again and nothing counts twice.
TEST_P(RankedBattles, ComeThroughAllTroublesOfTheServer) {
    using Headers = std::vector<std::pair<std::string, std::string>>;
    // One row for each way in which an answer can go wrong. Rows that name no popup or button
    // expect "Connection error" and "Retry"; the maintenance row changes the popup alone. The
    // short run takes the first two rows, so their order matters.
    const struct {
        const char* name;
        TestAnswer answer;
        const char *popup = "Connection error", *button = "Retry";
    } troubles[] = {
        {"stopped", {.status = 0}},
        {"answers garbage", {.body = "garbage"}},
        {"in maintenance", {.status = 503}, "Server maintenance"},
        {"closes in the middle", {.body = "halfhalf", .breaks = true}},
        {"signs wrongly", {.body = "changed", .headers = Headers{{"play_status", "OK"}, {"play_hash", "0"}}}},
        {"signs nonsense",
         {.body = "nonsense", .headers = Headers{{"play_status", "OK"}, {"play_hash", ""}}}},
        {"has a new season",
         {.headers = Headers{{"play_status", "ERROR"}, {"play_error", "SEASON_CHANGED"}}},
         "SeasonChangePopupTitle",
         "SeasonChangePopupButton"},
        {"very slow", {.delay = 60}},
    };
    m_player.WaitForState<MenuState>();
    // A reference to the configuration itself, so that the scoped value below redirects the whole
    // game and not a copy of the address.
    std::string& address = Corbeline::Config::m_config->SERVER_BASE;
    for (const auto& [name, answer, popup, button] :
         std::span(troubles).first(WholeOrShort<size_t>(std::size(troubles), 2))) {
        SCOPED_TRACE(name);
        // Or searches find offers. The new login also forgets the last trouble's server.
        ChangeAccount([](Backend::Account& account) { account.searches = 0; });
        // Long enough for a sound server on a busy machine.
        const ScopedValue<double> patience(HttpS::m_localTimeOut, answer.delay > 0 ? 4 : 20);
        // The server must get the real address before the next line puts its own in that place. At
        // the end of the round they go in reverse order: first the address is restored, then the
        // server ends.
        TroubledServer server(address, answer, "");
        const ScopedValue troubled(address, server.Address());
        std::set<std::string> mended;
        const auto goOnUntil = [&](const std::function<bool()>& condition, const char* what) {
            // Runs at each poll, so a popup is dealt with whenever it appears during a wait. The
            // server is mended before the button is tapped, because the repeated request has to
            // meet a sound one.
            const auto tryAgain = [&] {
                if (m_player.CanTouch(I18n::Translate(button))) {
                    EXPECT_TRUE(m_player.Sees(I18n::Translate(popup)));
                    // Replaces the set and doesn't add to it, so the check after the loop needs
                    // both paths in what the last call returned.
                    mended = server.Mend();
                    m_player.Tap(I18n::Translate(button));
                }
                // A battle that began before the game had to start again was left.
                if (m_player.Sees(I18n::Translate("left_battle_title")) && m_player.CanTouch("OK"))
                    m_player.Tap("OK");
                LookAtRewards();
                return condition();
            };
            m_player.WaitUntil(tryAgain, what);
        };
        const auto isHome = [&] { return m_player.CanTouch("SCROLL CANVAS"); };

        LeaveForAWhile();
        // Battles go on until the request to the second path has been hit by the trouble as well.
        // Ten is a bound, so that the test fails below and doesn't run forever if that doesn't
        // happen.
        for (int battles = 0; battles < 10 && !mended.contains("/v7/match/ranked"); ++battles) {
            goOnUntil(isHome, "the lobby");
            m_player.Wait(3);
            TheGame().GetActiveStateOfType<BaseState>()->m_inventory->m_armySlots->SetCurrentDirty();
            goOnUntil(isHome, "the lobby");
            m_player.Flick("SCROLL CANVAS", {0, -0.5f});
            // Gives the lobby time to go away. Without it the next wait could find the canvas
            // still there and take the battle for finished before it began.
            m_player.Wait(1);
            goOnUntil(isHome, "the end of the battle");
        }
        EXPECT_TRUE(mended.contains("/v6/match/ranked") && mended.contains("/v7/match/ranked"));
        EXPECT_EQ(AccountOf(Self()), AccountInBackend());
        // Requests that are still open have to end while the troubled server and its address
        // exist, and they may bring up further popups, which is why this wait can tap them away,
        // too.
        goOnUntil([] { return HttpS::LiveComponents().empty(); }, "the last answers");
    }
}

/// The game starts anew while an answer is under way.
TEST_P(RankedBattles, TakeAnswersThatComeTooLate) {
    m_player.WaitForState<MenuState>();
    std::string& address = Corbeline::Config::m_config->SERVER_BASE;
    for (const char* path : {"/v6/match/ranked", "/v7/match/ranked"}) {
        SCOPED_TRACE(path);
        TroubledServer server(address, {.delay = 0.2}, path);
        const ScopedValue slowly(address, server.Address());
        // Held by a Ref, because IsRetired() is asked after the new login has ended the battle.
        const Ref<BattleState> battle = BeginBattle();
        // The login has to fall between sending and answer. The delay of 0.2 on this path keeps
        // that gap open long enough for a poll to see the request.
        const auto isUnderWay = [&] {
            return std::ranges::any_of(HttpS::LiveComponents(), [&](const HttpC* request) {
                return request->fired && request->url.find(path) != std::string::npos;
            });
        };
        Self().mmr = 0;  // the result will bring a new rank, which changes the most
        m_player.WaitUntil(isUnderWay, "the request");
        TheGame().Login(true);
        m_player.WaitUntil([&] { return battle->IsRetired(); }, "the end of the battle");
        ComeHome();
        // The late answer has to arrive before the accounts are compared, and before the scope
        // ends the server that still holds it back.
        WaitForAnswers();
        EXPECT_EQ(AccountOf(Self()), AccountInBackend());
    }
}

TEST_P(RankedBattles, CostWhoLeavesThemWhatSurrenderingCosts) {
    m_player.WaitForState<MenuState>();
    // Nobody falls below the rating with which they began, so there is a victory first.
    WinUnfought();
    // The rating is the first entry of an account. If it is 1030 here, leaving the battle has to
    // bring it to 1015.
    const int rating = AccountInBackend().front();

    const BattleState* battle = BeginBattle();
    Lobby()->CallAction("ENTER_ARMY_EDIT_STATE");  // its button still slides away
    EXPECT_FALSE(TheGame().GetActiveStateOfType<ArmyEditState>());
    WaitFor(battle, BattleSubState::BATTLE);
    WaitForAnswers();
    // Set by hand to something other than zero, so that the check for zero below proves that
    // leaving ended the streak.
    Settings::streakCount = 1;
    // A login in the middle of the fight stands for a player who closed the game and came back.
    TheGame().Login(true);
    m_player.WaitUntil([&] { return m_player.CanTouch("OK"); }, "the popup");
    TakePicture("popup_left_battle");
    m_player.Tap("OK");
    m_player.WaitForState<MenuState>();
    EXPECT_EQ(AccountInBackend().front(), rating - 15);
    EXPECT_EQ(Settings::streakCount, 0) << "the portrait still burns for victories in a row";
    EXPECT_EQ(AccountOf(Self()), AccountInBackend());
}

/// The new login has surrendered, but the fight goes on here.
TEST_P(RankedBattles, TellWhoPlaysOnAnotherDeviceThatTheyAreLost) {
    m_player.WaitForState<MenuState>();
    WinUnfought();
    StartAnew();
    const int rating = AccountInBackend().front();
    const BattleState* battle = BeginBattle();
    WaitFor(battle, BattleSubState::BATTLE);
    WaitForAnswers();
    bool isOnOther = false;
    // Sends a login for the same player and session past the running game, which plays the part of
    // the second device. The fight here goes on and learns of it when its own result is due.
    auto* login = New<Corbeline::LoginData>();
    login->playerId = Settings::playerId;
    login->sessionId = Settings::sessionId;
    login->SendToServer({.ok = {&TheGame(), [&](HttpC*) { isOnOther = true; }}});
    // The callback writes to a local variable, so the test may not go on before it has run.
    m_player.WaitUntil([&] { return isOnOther; }, "the other device");
    DefeatOpponent();
    m_player.WaitFor("Session error");
    EXPECT_TRUE(m_player.Sees("DEFEAT"));
    EXPECT_FALSE(m_player.Sees("VICTORY"));
    TakePicture("popup_other_device");
    m_player.Tap("OK");
    m_player.Wait(3);
    TakePictureNow("battle_surrendered_elsewhere");
    ComeHome();
    // The fight was won on this screen, yet the account loses 15 and not more: what the other
    // login settled counts, and it counts once.
    EXPECT_EQ(AccountInBackend().front(), rating - 15);
    EXPECT_EQ(AccountOf(Self()), AccountInBackend());
}

/// As skeletons do that a Bone Flute calls.
TEST_P(RankedBattles, StayLostWhenAUnitRisesAfterTheEnd) {
    BattleState* battle = BeginBattle();
    WaitFor(battle, BattleSubState::BATTLE);
    DefeatOwnArmy();
    WaitFor(battle, BattleSubState::RESULTS);
    // Done after the results have begun, when the side without units has already lost. A count
    // above zero must not turn that into a victory which the server would contradict.
    ++battle->m_ownUnitCount;
    // Waits for either outcome, so that a session error fails at the check below and not by
    // running out of time.
    m_player.WaitUntil([this] { return m_player.Sees("Reward screen") || m_player.Sees("OK"); },
                       "the result");
    EXPECT_FALSE(m_player.Sees("Session error"));
}

TEST_P(RankedBattles, OutliveTheLocalServer) {
    BattleState* battle = BeginBattle();
    WaitFor(battle, BattleSubState::BATTLE);
    // The server goes while the fight is still on, so the result has to be reached without it, and
    // the accounts must agree nevertheless.
    EndServer();
    LookAtResult(battle);
    EXPECT_EQ(AccountOf(Self()), AccountInBackend());
}

TEST_P(RankedBattles, GoOnAfterThePlayerWasAway) {
    // The place appears in the trace as its number, from 0 for Lobby to 3 for Result. Inside this
    // test the name Lobby means this value and hides the fixture's function.
    enum Place { Lobby, Search, Fight, Result };
    enum Then { GoesOn, AsksToRestart, RestartsAtOnce };
    const struct {
        const char* name;
        std::function<void()> event;
        // The second value holds for Search, Fight and Result alike. Three events at four places
        // make twelve cases; the short run takes the four that the lists name.
        Then inLobby, inBattle;
        std::vector<Place> inShortForm;
    } meanwhile[] = {
        {"nothing", [] {}, GoesOn, GoesOn, {Fight}},
        {"new files",
         [] { Corbeline::FileVersions::AddFileVersion("en-US.i18n", "0", "", false); },
         AsksToRestart,
         AsksToRestart,
         {Search}},
        {"new season",
         [] {
             // Works on a deep copy, so whoever still holds the old configuration sees no change.
             // A season that ends when it starts is over at once.
             auto* season = GameConfig::m_seasonConfig->DeepCopy<Data::SeasonConfigDataObject>();
             season->endTime = season->startTime;
             GameConfig::m_seasonConfig = season;
         },
         RestartsAtOnce,
         AsksToRestart,
         {Lobby, Fight}},
    };
    for (const auto& [name, event, inLobby, inBattle, inShortForm] : meanwhile) {
        for (const Place place : {Lobby, Search, Fight, Result}) {
            // The long run skips nothing. The short one skips a place that the event's list
            // doesn't have.
            if (WholeOrShort(false, std::ranges::count(inShortForm, place) == 0)) continue;
            const Then then = place == Lobby ? inLobby : inBattle;
            SCOPED_TRACE(std::string(name) + ", away from " + std::to_string(place));
            m_player.WaitForState<MenuState>();
            const Ref<State> lobby = TheGame().GetActiveStateOfType<BaseState>();
            const Account before = AccountOf(Self());
            const Ref<BattleState> battle = place == Lobby ? nullptr : BeginBattle();
            if (place == Fight) {
                WaitFor(battle, BattleSubState::BATTLE);
                WaitForAnswers();
            }
            if (place == Result) WaitFor(battle, BattleSubState::RESULTS);

            // The event happens between the two calls, so the game can notice it only when it
            // comes back.
            m_program.OnPauseChanged(true);
            event();
            m_program.OnPauseChanged(false);
            m_player.Wait(2);
            if (place == Fight) {
                // Coming back during a fight opens the settings, and the ticks must stand still
                // for a second. Escape closes them, without which the battle wouldn't reach its
                // result.
                const int ticks = battle->m_ticks;
                m_player.Wait(1);
                EXPECT_EQ(battle->m_ticks, ticks) << "the fight waits behind the settings";
                m_player.Press(Engine::Key::Escape);
            }
            if (battle) WaitForResult(battle);
            if (then == AsksToRestart) {
                // Rewards may lie over the question, so they are looked at while polling.
                const auto isAsked = [&] {
                    LookAtRewards();
                    return m_player.CanTouch("OK");
                };
                m_player.WaitUntil(isAsked, "the question");
                m_player.Tap("OK");
            }
            ComeHome();
            // The old lobby is retired exactly when the game started anew, by itself or after the
            // question. The next line expects a changed account exactly when there was a battle.
            EXPECT_EQ(lobby->IsRetired(), then != GoesOn);
            EXPECT_EQ(AccountOf(Self()) != before, place != Lobby);
            EXPECT_EQ(AccountOf(Self()), AccountInBackend());
        }
    }
}

class AutomaticBattles : public MainRoad {};
INSTANTIATE_TEST_SUITE_P(Screens, AutomaticBattles, kBothLobbies);

TEST_P(AutomaticBattles, FollowEachOtherAsLongAsThereAreRolls) {
    const PlayerInventoryData& inventory = *WaitForHome()->m_inventory;
    const int rolls = Stored()->resources->autoRolls;
    // The client is left with one roll, in the display as well as in the data, while the backend
    // keeps its own number. So the first battle uses up the last roll here.
    inventory.m_autoRolls->SetCurrentValue(1);
    Self().resources->autoRolls = 1;
    // Whose best rating brings a new reward has to look at it first.
    Self().topSeason = New<Data::SeasonRecord>();
    Self().topSeason->mmr = 1000;
    GameManager::EnableAutoplay();
    const Ref<BattleState> first = BeginBattle();
    // Nobody looks at the first result: autoplay has to leave it and begin the second battle by
    // itself.
    m_player.WaitUntil([&] { return first->IsRetired(); }, "the end of the first battle");
    const Ref<BattleState> second = m_player.WaitForState<BattleState>();
    EXPECT_EQ(inventory.m_autoRolls->GetCurrentValue(), 0);
    LookAtResult(second);  // the last one's waits for the player
    EXPECT_TRUE(GameManager::GetAutoplayDisabled());
    // Counted from the backend's own number: with 5 stored before, 4 have to be left, although the
    // client went from 1 to 0.
    EXPECT_EQ(Stored()->resources->autoRolls, rolls - 1) << "the server counts them, too";
}

}  // namespace
}  // namespace Brindlemark
