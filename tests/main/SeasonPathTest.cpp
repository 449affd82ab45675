#include "base/Guard.h"
#include "common/GameManager.h"
#include "common/Settings.h"
#include "content/I18n.h"
#include "data/Config.h"
#include "data/Definitions.h"
#include "data/GameConfig.h"
#include "data/Season.h"
#include "data/SeasonPath.h"
#include "data/Units.h"
#include "engine/TextRenderer.h"
#include "framework/ServerTime.h"
#include "main/ShopScreens.h"
#include "main/TroubledServer.h"
#include "meta/gacha/GachaState.h"
#include "meta/lobby/UIMainMenu.h"
#include "meta/progression/SeasonBar.h"
#include "meta/progression/SeasonOverview.h"
#include "meta/shop/ChestContents.h"
#include "meta/shop/ConfirmPurchaseState.h"
#include "meta/shop/SeasonPassOffer.h"
#include "meta/widgets/SeasonTimer.h"

namespace Brindlemark {

using enum RelativeTo;

namespace {

constexpr const char *kClaim = "Claim!", *kPass = "Get the season pass",
                     *kPath = "/v1/inventory/claimSeasonReward";

class SeasonPaths : public ShopScreens {
  protected:
    /// 120 points are behind the third step, 2500 behind the path.
    void HavePoints(int points, int gems = 0, int claimedSteps = 0) {
        ChangeAccount([&](Backend::Account& account) {
            Data::PlayerData& player = *account.player;
            player.rank = 3;
            player.rankPoints = points;
            const SeasonPath path(*GameConfig::m_seasonConfig);
            player.seasonPathIndex = std::min(path.StepAt(points), path.StepCount()) - 1;
            player.resources->gems = gems;
            for (int step = 0; step < claimedSteps; ++step)
                player.claimedSeasonPathRewards.Edit().push_back(step);
        });
        m_player.Wait(2);
    }
    void OpenPath() {
        m_player.Tap("ENTER_SEASON_PATH_STATE");
        m_player.WaitForState<MenuSeasonOverviewState>();
        m_player.Wait(2);
    }
    void ClosePath() {
        m_player.Press(Engine::Key::Escape);
        m_player.WaitUntil([] { return !IsOpen<MenuSeasonOverviewState>(); }, "the lobby");
        m_player.Wait(1);
    }
    template <class Screen>
    static bool IsOpen() {
        return Main::m_currentGame->GetActiveStateOfType<Screen>();
    }
    /// The game and its server agree.
    std::vector<int> Claimed() {
        WaitForAnswers();
        const std::vector<int> claimed = *Self().claimedSeasonPathRewards;
        const Ref<Data::PlayerData> stored = Stored();
        EXPECT_EQ(*stored->claimedSeasonPathRewards, claimed);
        EXPECT_EQ(stored->resources->coins, Self().resources->coins);
        EXPECT_EQ(stored->unlocks->unitGroups, Self().unlocks->unitGroups);
        return claimed;
    }
};
class SeasonPathScreens : public SeasonPaths {};

INSTANTIATE_TEST_SUITE_P(Screens, SeasonPathScreens, kAllScreens);
INSTANTIATE_TEST_SUITE_P(WideScreen, SeasonPaths, kWide);

TEST_P(SeasonPathScreens, LookRight) {
    HavePoints(170);
    TakePicture("season_1_lobby");
    OpenPath();
    m_player.WaitFor("Reward");
    const UIComponent* count = m_player.WaitFor("10 / 60");
    const Rect& window = count->m_camera->m_viewport;
    EXPECT_LT(PixelOf(count).x, (window.x + 0.9f * window.width) * static_cast<float>(m_screenWidth))
        << "a post covers it";
    TakePicture("season_2_path");
    m_player.Tap(kClaim);
    OpenChests();
    TakePicture("season_3_claimed");
    for (int i = 0; i < 8; ++i)
        m_player.FlickAt(Vector2(m_screenWidth, m_screenHeight) / 2.0f, {-0.8f, 0});
    m_player.Wait(1);
    m_player.WaitFor("Reward");
    TakePicture("season_4_end");
    OfferSeasonPass(m_player.WaitForState<MenuSeasonOverviewState>());
    TakePicture("popup_season_pass");
}

/// It is built anew with each answer of the server, and when its season ends.
TEST_P(SeasonPathScreens, StayBehindTheOfferOfTheirPass) {
    HavePoints(170);
    OpenPath();
    auto* screen = m_player.WaitForState<MenuSeasonOverviewState>();
    OfferSeasonPass(screen);
    m_player.Wait(1);
    const auto isOnPath = [](UIComponent* thing) {
        return dynamic_cast<UISeasonOverview*>(thing->GetRoot()) != nullptr;
    };
    screen->StateDataUpdated();
    m_player.Wait(1.5);
    TakePictureNow("season_c_offer");
    EXPECT_TRUE(std::ranges::none_of(m_player.TouchableThings(), isOnPath));
    GameConfig::m_seasonConfig->endTime = Corbeline::ServerTime::UtcNow() - TimeSpan::FromSeconds(2);
    m_player.Wait(1.5);
    TakePictureNow("season_d_offer_after_end");
    EXPECT_TRUE(std::ranges::none_of(m_player.TouchableThings(), isOnPath));
    m_player.Tap(kPass);
    m_player.Wait(1);
    EXPECT_TRUE(UIFramedPopup::IsAnyOpen()) << "the shop doesn't sell it any more";
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(1);
    EXPECT_TRUE(m_player.CanTouch(kClaim));
}

/// The post begins at 0.94 of the window, and there are wider digits.
TEST_P(SeasonPaths, OpenWhereNoPostCoversTheirCount) {
    HavePoints(688, 0, 7);
    OpenPath();
    const UIComponent* count = m_player.WaitFor("108 / 120");
    const auto* text = count->m_TC->transform->FindAll<Engine::TextRenderer>().front();
    const float end = count->m_camera->WorldToScreen(text->WorldBounds().max).x;
    const Rect& window = count->m_camera->m_viewport;
    EXPECT_LT(end, (window.x + 0.91f * window.width) * static_cast<float>(m_screenWidth));
}

TEST_P(SeasonPaths, TellWhatIsPurpleInThem) {
    HavePoints(15);
    OpenPath();
    m_player.Tap("Points of the season");
    m_player.WaitFor(I18n::Translate("season_path_bar_tooltip"));
    TakePicture("season_2_purple");
}

/// The points run along the path, and the button in the lobby counts the new reward.
TEST_P(SeasonPathScreens, CountWhatABattleHasWon) {
    HavePoints(15);
    const BattleState* battle = BeginBattle();
    const Ref<Data::MatchResponseDataObject> result = WaitForResult(battle);
    m_player.WaitFor("Reward screen");
    for (const char* moment : {"a", "b", "c", "d", "e"}) {
        m_player.Wait(1.6);
        TakePictureNow(std::string("season_5_battle_") + moment);
    }
    EXPECT_TRUE(m_player.Sees("+" + std::to_string(result->playerSeasonXp - 15)));
    ComeHome();
    EXPECT_EQ(Self().rankPoints, result->playerSeasonXp);
    EXPECT_EQ(Self().GetNumberOfUnclaimedSeasonPathRewards(), 1);
    OpenPath();
    m_player.Tap(kClaim);
    OpenChests();
    EXPECT_EQ(Claimed(), std::vector{0});
}

TEST_P(SeasonPaths, StandStillWhileTheyCount) {
    HavePoints(15);
    WaitForResult(BeginBattle());
    const auto* path = dynamic_cast<UICSeasonProgressBarWithThresholds*>(m_player.WaitFor("Season path"));
    ASSERT_TRUE(path);
    m_player.Wait(1.5);
    const auto moves = [&] {
        const float before = path->ScrollPosition();
        m_player.FlickAt(path->m_camera->WorldToScreen(path->m_TC->transform->Position()), {-0.5f, 0});
        return path->ScrollPosition() != before;
    };
    EXPECT_FALSE(moves());
    m_player.Wait(8);
    EXPECT_TRUE(moves());
    ComeHome();
}

/// Its own camera shows no more of the path than the posts beside it leave.
TEST_P(SeasonPaths, StayBetweenTheirPostsWhileTheyShake) {
    HavePoints(15);
    const BattleState* battle = BeginBattle();
    WaitFor(battle, BattleSubState::BATTLE);
    DefeatOpponent();
    WaitForResult(battle);
    const UIComponent* path = m_player.WaitFor("Season path");
    const Engine::Camera& window = *m_player.WaitFor("mainBackground")->m_camera;
    m_player.Wait(2);
    const float width = window.m_viewport.width;
    m_player.WaitUntil([&] { return path->m_TC->transform->LocalScale().x < 0.95f; }, "the shake");
    EXPECT_LT(window.m_viewport.width, 0.96f * width);
    ComeHome();
}

TEST_P(SeasonPaths, SlideNoFurtherUnderAFinger) {
    HavePoints(2400, 0, 19);
    m_player.Tap("ENTER_SEASON_PATH_STATE");
    const auto* path = dynamic_cast<UICSeasonProgressBarWithThresholds*>(m_player.WaitFor("Season path"));
    ASSERT_TRUE(path);
    m_player.WaitUntil([&] { return path->ScrollPosition() > 0.1f; }, "the slide");
    const Vector2 middle = Vector2(m_screenWidth, m_screenHeight) / 2.0f;
    Engine::Input::FingerDown(0, middle);
    Step(2);
    const float touched = path->ScrollPosition();
    m_player.Wait(0.5);
    EXPECT_EQ(path->ScrollPosition(), touched);
    Engine::Input::FingerUp(0, middle);
}

TEST_P(SeasonPaths, GiveOwnersOfThePassWhatTheyMissed) {
    HavePoints(120, 700);
    OpenPath();
    m_player.Tap(kClaim);
    OpenChests();
    m_player.Tap(kPass);
    m_player.WaitForState<ShopSubMenuState>();
    m_player.Wait(1);
    Find("season_pass");
    m_player.Tap("season_pass");
    m_player.WaitForState<ConfirmPurchaseState>();
    m_player.Tap("ACTION_CONFIRM_PURCHASE");
    m_player.WaitUntil([] { return IsOpen<GachaState>(); }, "the reward of the step that was claimed");
    OpenChests();
    EXPECT_TRUE(Self().seasonData->seasonPass);
    EXPECT_EQ(Self().resources->gems, 700 - 300 + 20);
    const UIMainMenu& menu = *m_player.WaitForState<MenuState>()->m_menu;
    m_player.Tap(menu.m_tabbedContainer->m_tabs->m_childs.at(MenuState::SubMenuState::BATTLE).Get());
    OpenPath();
    TakePictureNow("season_6_reveal");
    m_player.Wait(3);
    TakePictureNow("season_7_pass");
    EXPECT_FALSE(m_player.Sees(kPass));
    for (int left = 2; left > 0; --left) {
        m_player.Tap(kClaim);
        OpenChests();
    }
    EXPECT_FALSE(m_player.CanTouch(kClaim));
    EXPECT_EQ(Claimed(), (std::vector{0, 1, 2}));
}

/// 120 coins are 144 at rank 3 and 204 at rank 5.
TEST_P(SeasonPaths, GoOnTellingWhatWasGiven) {
    HavePoints(120);
    OpenPath();
    m_player.Tap(kClaim);
    OpenChests();
    ClosePath();
    ChangeAccount([](Backend::Account& account) { account.player->rank = 5; });
    m_player.Wait(2);
    OpenPath();
    EXPECT_TRUE(m_player.Sees("144"));
    EXPECT_TRUE(m_player.Sees("204"));
}

/// Rare units come with rank 2, mythic ones with rank 3.
TEST_P(SeasonPaths, PromiseNoUnitsThatCantComeYet) {
    UIComponent* ground = m_player.WaitFor("ENTER_SEASON_PATH_STATE");
    for (const int rank : {1, 2, 3}) {
        auto* contents = Add<UICanvas>(ground, {.width = 300 * World, .height = 300 * World, .depth = -20});
        AddChestContents(contents, *Definitions::GetGacha("GoldenChest"), rank);
        contents->Update();
        EXPECT_TRUE(m_player.Sees("26 unit fragments")) << rank;
        EXPECT_EQ(m_player.Sees("8 of them rare"), rank >= 2) << rank;
        EXPECT_EQ(m_player.Sees("3 of them mythic"), rank >= 3) << rank;
        contents->DestroyNow();
    }
}

/// The clan can be asked for them from then on.
TEST_P(SeasonPaths, GiveUnitsThatNobodyHasMetYet) {
    HavePoints(380, 0, 6);
    ChangeAccount([](Backend::Account& account) { account.player->unlocks->unitGroups = {"SpearmanGroup"}; });
    m_player.Wait(2);
    OpenPath();
    m_player.Tap(kClaim);
    OpenChests();
    EXPECT_EQ(Claimed().back(), 6);
    EXPECT_GT(Self().unlocks->unitGroups.size(), 1u);
}

TEST_P(SeasonPaths, GoOnBehindTheirEnd) {
    HavePoints(2500 + 510, 0, 20);
    OpenPath();
    TakePicture("season_8_off_season");
    const size_t before = Claimed().size();
    m_player.Tap(kClaim);
    OpenChests();
    EXPECT_EQ(Claimed().size(), before + 1);
}

/// A claim whose answer is lost is asked for again, or found done after a new start.
TEST_P(SeasonPaths, PayOnceWhateverTheServerDoes) {
    HavePoints(120);
    std::string& address = Corbeline::Config::m_config->SERVER_BASE;
    {
        TroubledServer server(address, {.status = 0}, kPath);
        const ScopedValue troubled(address, server.Address());
        OpenPath();
        m_player.Tap(kClaim);
        m_player.WaitFor("Retry");
        server.MendAll();
        m_player.Tap("Retry");
        OpenChests();
        EXPECT_EQ(Claimed(), std::vector{0});
    }
    LoseAnswer(kPath, [this] { m_player.Tap(kClaim); });
    EXPECT_EQ(Claimed(), (std::vector{0, 1}));

    // Somebody else has claimed it meanwhile.
    OpenPath();
    Self().claimedSeasonPathRewards.Edit().pop_back();
    m_player.WaitForState<MenuSeasonOverviewState>()->StateDataUpdated();
    m_player.Wait(2);
    m_player.Tap(kClaim);
    m_player.Tap("OK");
    m_player.WaitUntil([] { return !IsOpen<GachaState>(); }, "the path");
    m_player.Wait(0.5);
    EXPECT_TRUE(m_player.CanTouch(kClaim));
}

TEST_P(SeasonPaths, MayHaveNoSteps) {
    m_player.WaitForState<MenuState>();
    m_player.Wait(2);
    GameConfig::m_seasonConfig->rpRequirements.clear();
    OpenPath();
    TakePictureNow("season_b_no_steps");
    ClosePath();
    const BattleState* battle = BeginBattle();
    LookAtResult(battle);
}

TEST_P(SeasonPaths, TellOnceHowLongTheyLast) {
    WhatWaits::s_tellsSeasonsEnd = true;
    HavePoints(0);
    const auto isTold = [this] { return m_player.Sees("Tooltip"); };
    m_player.WaitUntil(isTold, "the time that is left");
    TakePictureNow("season_a_timer");
    Lobby()->CallAction("ENTER_ARMY_EDIT_STATE");
    m_player.Wait(0.5);
    EXPECT_FALSE(isTold()) << "beside a badge that has left";
    m_player.Press(Engine::Key::Escape);
    HavePoints(20);
    m_player.Wait(5);
    EXPECT_FALSE(isTold());
}

/// Nothing that was earned is lost, and the player sees it once.
TEST_P(SeasonPaths, EndWhileTheyAreOpen) {
    HavePoints(120);
    OpenPath();
    const std::string beforeTime = SeasonName() + "  -  Ends in";
    EXPECT_TRUE(m_player.Sees(beforeTime));
    m_player.WaitFor(kPass);
    GameConfig::m_seasonConfig->endTime = Corbeline::ServerTime::UtcNow();
    m_player.Wait(1.5);
    m_player.WaitFor("The season has ended");
    m_player.Wait(0.1);
    EXPECT_FALSE(m_player.Sees(beforeTime));
    EXPECT_FALSE(m_player.Sees(kPass));
    OfferSeasonPass(m_player.WaitForState<MenuSeasonOverviewState>());
    EXPECT_FALSE(UIFramedPopup::IsAnyOpen()) << "its pass would bring nothing";
    const PurchasableItem& pass = *ShopDataManager::CurrentShopData()->GetItemWithOfferPopupId("season_pass");
    EXPECT_FALSE(ShopDataManager::GetShopItemAvailabilityState(pass).CanBeBought());
    m_player.Tap(kClaim);
    OpenChests();
    EXPECT_EQ(Claimed(), std::vector{0});
    ClosePath();

    // A server whose clock was ahead has shown that season's rewards before.
    Settings::autoClaimedRewardsForSeason = std::to_string(GameManager::GetPreviousSeasonRollingNumber() - 1);
    int last = 0;  // the player has missed the one after it
    ChangeAccount(
        [&last](Backend::Account& account) { last = account.player->seasonData->currentSeason -= 2; });
    m_player.WaitUntil([] { return IsOpen<GachaState>(); }, "what was left");
    m_player.Wait(1);
    EXPECT_TRUE(m_player.Sees("Season " + std::to_string(GameManager::GetSeasonNumber(last))));
    TakePictureNow("season_9_last_one");
    OpenChests();
    EXPECT_EQ(Self().rankPoints, 0);
    EXPECT_EQ(Claimed(), std::vector<int>());
    StartAnew();
    EXPECT_FALSE(IsOpen<GachaState>());

    // The server may never hear that they were seen, and what they held is spent by now.
    ChangeAccount([](Backend::Account& account) {
        account.player->previousSeasonRewards = New<Data::PreviousSeasonRewards>();
        account.player->previousSeasonRewards->powerstoneCompensationGold = 500;
        account.player->resources->coins = 7;
    });
    m_player.Wait(1);
    EXPECT_FALSE(IsOpen<GachaState>());
    EXPECT_EQ(Inventory().m_coins->GetUIValue(), 7);
}

}  // namespace
}  // namespace Brindlemark
