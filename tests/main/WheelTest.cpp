/*
 * Checks a prize wheel whose turns are free at first, then cost an ad, then gems. The pricing rule
 * is tested on bare data. The other tests start a game with a prepared player, open the wheel from
 * the shop and compare the screen with the player's counts and with what is stored. Derived
 * fixtures set the starting gems and turns in their constructors, since SetUp hands these to the
 * player. Where an answer has to be slow or made up, the server address is replaced for one scope.
 */
#include "data/Definitions.h"
#include "data/Gacha.h"
#include "data/GameConfig.h"
#include "framework/ServerTime.h"
#include "main/ShopScreens.h"
#include "meta/lessons/LessonControls.h"
#include "meta/shop/WheelPopup.h"
#include "meta/shop/WheelState.h"
#include "meta/widgets/Reward.h"

namespace Brindlemark {
namespace {

// The second number of a spin is how many of its kind were used before, the third its price in
// gems. With prices 15 and 25 the third gem turn has index 2, past the end of the list, and still
// costs 25.
TEST(WheelTest, TurnsCostNothingThenAnAdThenMoreAndMoreGems) {
    const auto rules = New<Data::WheelOfFortuneConfig>();
    rules->dailyFreeSpinLimit = 1;
    rules->dailyAdsLimit = 2;
    rules->gemConfig = {15, 25};
    const auto today = New<Data::PlayerWheelOfFortune>();
    const WheelSpin expected[] = {{"free", 0},    {"ad", 0},      {"ad", 1},
                                  {"gem", 0, 15}, {"gem", 1, 25}, {"gem", 2, 25}};
    for (const WheelSpin& spin : expected) {
        EXPECT_EQ(NextSpin(*today, *rules), spin);
        // Counts the turn as taken; without this NextSpin would give the same answer again.
        ++(spin.type == "free" ? today->freeSpins
           : spin.type == "ad" ? today->watchedAd
                               : today->usedGemIndex);
    }
}

/// In the shop of the second lobby.
class Wheel : public ShopScreens {
  protected:
    void SetUp() override {
        // Goes before the base SetUp, so that the game starts with this player. One number fills
        // both counts: 2 uses up the one free turn and the two ads, and the next turn costs gems.
        PreparePlayer([this](Data::PlayerData& player) {
            player.resources->gems = m_gems;
            player.playerWheelOfFortune->freeSpins = player.playerWheelOfFortune->watchedAd = m_turns;
        });
        ShopScreens::SetUp();
    }
    void Open() {
        OpenShop();
        m_player.Tap("ACTION_OPEN_WHEELOFFORTUNE");
        m_player.WaitForState<WheelState>();
        m_player.Wait(1);
    }
    // Call it after a turn was started: it waits for the prize, opens it and gives the wheel time
    // to come back.
    void LookAtPrize() {
        m_player.WaitFor("Reward screen");
        OpenChests();
        m_player.Wait(2);
    }
    /// The hand points at the uppermost one.
    static int ChestOnTop() {
        // Collects the heights in the order in which the tree is walked, so the answer is a place
        // in that order and can be compared with an index in the config. Without a reward on
        // screen it is 0 as well, so ask while the wheel is there.
        std::vector<float> heights;
        // A lambda can't name itself, so it is passed to itself; the written return type is needed
        // for the recursive call.
        const auto look = [&](const auto& self, const UIComponent& from) -> void {
            if (dynamic_cast<const UICReward*>(&from)) heights.push_back(from.m_TC->transform->Position().y);
            for (const Ref<UIComponent>& child : from.m_childs)
                self(self, *child);
        };
        for (const Ref<UIComponent>& root : UIManager::m_uiComponents)
            look(look, *root);
        return static_cast<int>(std::ranges::max_element(heights) - heights.begin());
    }
    static const Data::PlayerWheelOfFortune& Turns() { return *Self().playerWheelOfFortune; }

    // 500 gems are enough for the four turns bought below, which cost 15 + 25 + 40 + 40 = 120.
    int m_gems = 500, m_turns = 0;
};
// One height with three widths: 16:9, 4:3 and 19:9.
INSTANTIATE_TEST_SUITE_P(Screens, Wheel,
                         testing::Values(PlayedOn{1600, 900, true}, PlayedOn{1200, 900, true},
                                         PlayedOn{1900, 900, true}));

TEST_P(Wheel, CostsNothingThenAdsThenGems) {
    Open();
    TakePicture("popup_wheel");
    m_player.Tap("Free spin");
    // Tries the back key for up to 12 seconds (60 times 0.2) and stops at the prize, so that the
    // key doesn't reach the reward screen.
    for (int i = 0; i < 60 && !m_player.Sees("Reward screen"); ++i) {  // nobody leaves before the prize
        m_player.Press(Engine::Key::Escape);
        m_player.Wait(0.2);
    }
    LookAtPrize();
    for (int ad = 1; ad <= 2; ++ad) {
        m_player.Tap("Watch ad");
        WatchAd();
        LookAtPrize();
        EXPECT_EQ(Turns().watchedAd, ad);
    }
    // The second 40 shows that the last price stays once the list has ended.
    for (const char* price : {"15", "25", "40", "40"}) {
        SCOPED_TRACE(price);
        const int turns = Turns().usedGemIndex;
        if (turns == 1) TakePicture("popup_wheel_for_gems");
        EXPECT_TRUE(m_player.TextOf(UIWheelPopup::ACTION_SPIN).starts_with(price));
        const ObservableValue& gems = *Lobby()->m_inventory->m_gems;
        // Read anew for each turn, as a prize may have changed the gems.
        const int before = gems.GetCurrentValue();
        {
            std::string& address = Corbeline::Config::m_config->SERVER_BASE;
            // The server is given the address before that is replaced by its own. At the end of
            // the block they go in reverse order, so the address is dealt with while the server
            // still stands.
            TroubledServer server(address, {.delay = 2}, "/v1/wheelOfFortune/claim");
            const ScopedValue slow(address, server.Address());
            m_player.Tap(UIWheelPopup::ACTION_SPIN);
            m_player.Wait(1);
            // The claim's answer is held back for 2, and this looks after 1: the price has to be
            // gone from the counter before the server has answered. From 500 gems a price of 15
            // leaves 485.
            EXPECT_EQ(gems.GetUIValue(), before - std::stoi(price));
            m_player.WaitFor("Reward screen");
        }
        LookAtPrize();
        EXPECT_EQ(Turns().usedGemIndex, turns + 1);
        // Once the prize was seen, the game and the server must agree again.
        EXPECT_EQ(Lobby()->m_inventory->m_gems->GetCurrentValue(), Stored()->resources->gems);
    }
    EXPECT_EQ(Stored()->playerWheelOfFortune->ToBSON(), Turns().ToBSON());

    // The next day comes while it is open. The player had its free turn before the game began to count it.
    const auto today = New<Data::PlayerWheelOfFortune>();
    // With the free turn used and no ad watched, the new day has to offer an ad, which is what the
    // test waits for below.
    today->freeSpins = 1;
    EndServer();
    Backend::KeptAccount()->player->playerWheelOfFortune = today;
    constexpr int64_t kDay = 86'400'000;
    // Dividing drops the time of day, adding one goes to the next midnight, and the clock stands
    // 11 seconds after it. From noon of day 100 it goes to day 101, 00:00:11.
    Corbeline::ServerTime::Sync((Corbeline::ServerTime::Epoch() / kDay + 1) * kDay + 11'000);
    m_player.WaitFor("Watch ad");
    m_player.Press(Engine::Key::Escape);
    m_player.WaitUntilGone("Watch ad");
    m_player.Wait(0.5);
    EXPECT_TRUE(m_player.CanTouch("season_pass")) << "the shop has stayed below it";
}

// Empty on purpose: tests are instantiated by the name of their fixture, and these need one screen
// size instead of three.
class WheelOnWide : public Wheel {};
INSTANTIATE_TEST_SUITE_P(WideScreen, WheelOnWide, testing::Values(PlayedOn{1600, 900, true}));

TEST_P(WheelOnWide, ShowsNoAdToThoseWhoTapOnAfterTheirPrize) {
    Open();
    // The pixel is kept from before the first turn, as the finger stays there whatever button
    // comes up below it.
    const Vector2 place = PixelOf(m_player.WaitFor(UIWheelPopup::ACTION_SPIN));
    m_player.TapAt(place);
    m_player.WaitFor("Reward screen");
    // Ten seconds of taps, enough to get through the prize and go on tapping at the wheel.
    for (int tap = 0; tap < 40; ++tap) {
        m_player.TapAt(place);
        m_player.Wait(0.25);
    }
    EXPECT_FALSE(m_player.Sees("Reward screen"));
    EXPECT_FALSE(m_player.Sees("Close")) << "an ad that nobody wanted";
}

TEST_P(WheelOnWide, StopsAtTheChestThatItGives) {
    WaitForHome();
    // A reference into the config itself. It is changed before the wheel opens, and all names must
    // differ for the prize to tell which place was won.
    std::vector<std::string>& chests = GameConfig::m_wheelOfFortuneConfig->wheelGachaRewards;
    chests[4] = "RunePouch";  // so that all are different
    Open();
    std::string& address = Corbeline::Config::m_config->SERVER_BASE;
    for (size_t i = 0; i < chests.size(); ++i) {
        SCOPED_TRACE(chests[i]);
        const auto answer = New<Data::WheelOfFortuneResponseDataObject>();
        // A fresh count has no turns used, so the wheel offers "Free spin" again in the next
        // round.
        answer->playerWheelOfFortune = New<Data::PlayerWheelOfFortune>();
        answer->resources = Self().resources;
        auto* won = New<Data::ClaimedGachaData>();
        won->gachaId = chests[i];
        won->addedResources.emplace_back(New<GenericItemData>("resource", "coins", 0, 10));
        answer->claimedGachas.emplace_back(won);
        const Bytes body = answer->ToBSON();
        TroubledServer server(
            address,
            {.body = std::string(AsText(body)), .headers = {{"play_status", "OK"}, {"play_hash", ""}}},
            "/v1/wheelOfFortune/claim");
        const ScopedValue rigged(address, server.Address());
        m_player.Tap("Free spin");
        m_player.WaitFor("Reward screen");
        if (i == 3) TakePicture("wheel_prize");
        // Has to come before LookAtPrize, while the wheel still stands where it stopped.
        EXPECT_EQ(ChestOnTop(), static_cast<int>(i));
        LookAtPrize();
    }
}

TEST_P(WheelOnWide, HasGivenItsPrizeOnceWhenTheGameIsKilled) {
    Open();
    const Ref<Data::PlayerData> before = Stored();
    LoseAnswer("/v1/wheelOfFortune/claim", [this] { m_player.Tap("Free spin"); });
    const Ref<Data::PlayerData> after = Stored();
    // The prize is booked on the server although its answer was lost.
    EXPECT_NE(after->resources->ToBSON(), before->resources->ToBSON());
    EXPECT_EQ(Lobby()->m_inventory->m_coins->GetUIValue(), after->resources->coins);
    EXPECT_EQ(Turns().freeSpins, 1);
    StartAnew();
    const Ref<Data::PlayerResources> later = Stored()->resources;
    // The time stamp may differ after a new start, so it is made equal; any other difference would
    // mean that the prize was given twice or taken back.
    later->epochMs = after->resources->epochMs;
    EXPECT_EQ(later->ToBSON(), after->resources->ToBSON());
}

class WheelForGems : public Wheel {
  protected:
    // Free turn and ads are used up, so the first tap already costs gems.
    WheelForGems() { m_turns = 2; }
};
INSTANTIATE_TEST_SUITE_P(WideScreen, WheelForGems, testing::Values(PlayedOn{1600, 900, true}));

/// The next turn's price comes up below the finger.
TEST_P(WheelForGems, TurnsOnceForWhoTapsOnThroughThePrize) {
    Open();
    const Vector2 pixel = PixelOf(m_player.WaitFor(UIWheelPopup::ACTION_SPIN));
    // Answers whether the prize is gone, but taps first: WaitUntil thus keeps tapping for as long
    // as it asks.
    const auto tapOn = [&] {
        m_player.TapAt(pixel);
        m_player.Wait(0.4);
        return !Main::m_currentGame->GetActiveStateOfType<GachaState>();
    };
    m_player.TapAt(pixel);
    m_player.WaitForState<GachaState>();
    m_player.WaitUntil(tapOn, "the end of the prize");
    // Almost five more seconds of taps (12 times 0.4) on the button that now shows a price. None
    // may buy a turn, so the count is still 1 after the pause.
    for (int tap = 0; tap < 12; ++tap)
        tapOn();
    m_player.Wait(1.5);
    EXPECT_EQ(Turns().usedGemIndex, 1);
    // After a pause without taps the same pixel works again.
    m_player.TapAt(pixel);
    m_player.WaitForState<GachaState>();
    EXPECT_EQ(Turns().usedGemIndex, 2) << "who wants another turn gets it";
    LookAtPrize();
}

class WheelForThePoor : public Wheel {
  protected:
    WheelForThePoor() {
        m_gems = 0;
        m_turns = 2;
    }
};
INSTANTIATE_TEST_SUITE_P(WideScreen, WheelForThePoor, testing::Values(PlayedOn{1600, 900, true}));

// Without gems the turn leads to an offer to go to the shop. The wheel must close then and leave
// the resources within reach, whichever tab it was opened from.
TEST_P(WheelForThePoor, MakesRoomForWhatIsSoldThere) {
    for (const char* tab : {"deals", "resources"}) {
        SCOPED_TRACE(tab);
        OpenShop();
        m_player.Tap(tab);
        m_player.Wait(0.5);
        m_player.Tap("ACTION_OPEN_WHEELOFFORTUNE");
        m_player.Tap(UIWheelPopup::ACTION_SPIN);
        m_player.Tap("To the shop");
        m_player.WaitUntil([] { return !Active<WheelState>(); }, "the shop");
        m_player.Wait(1);
        TakePicture(std::string("wheel_left_from_") + tab);
        EXPECT_TRUE(m_player.CanTouch("resources"));
        m_player.Press(Engine::Key::Escape);
    }
}

}  // namespace
}  // namespace Brindlemark
