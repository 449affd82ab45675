#include "common/Economy.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "content/LanguageManager.h"
#include "data/Ads.h"
#include "data/Config.h"
#include "data/Gacha.h"
#include "framework/TouchAreaS.h"
#include "main/CutTexts.h"
#include "main/MainRoad.h"
#include "main/TroubledServer.h"
#include "meta/ads/AdManager.h"
#include "meta/ads/AdOfferButton.h"
#include "meta/army/ArmyEditState.h"
#include "meta/battle/UIBattleState.h"
#include "meta/camp/CampView.h"
#include "meta/camp/GachaSlotWidget.h"
#include "meta/camp/GachaTimerState.h"
#include "meta/gacha/GachaState.h"
#include "meta/player/GachaSlots.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/player/QuestManager.h"
#include "meta/progression/RankButton.h"

namespace Brindlemark {
namespace {

class Camp : public MainRoad {
  protected:
    void SetUp() override {
        const int64_t hoursAgo = DateTime::UtcNow().ToUnixMilliseconds() - 4 * 3600 * 1000;
        PreparePlayer([hoursAgo](Data::PlayerData& player) {
            player.lastGoldPileClaim = player.lastBRPoolClaim = player.lastAutoRollClaim = hoursAgo;
            // One chest is complete, one has taken its time already, and one gathers keys.
            player.gachaSlots[0]->keys = player.gachaSlots[0]->maxProgression;
            player.gachaSlots[1]->state = "timerRunning";
            player.gachaSlots[1]->endTime = hoursAgo;
            player.gachaSlots[2]->keys = 5;
            player.losses = 1;  // who hasn't fought is shown how
        });
        MainRoad::SetUp();
        GoToCamp();
        m_player.Wait(2);
    }
    /// Adds the hidden things from there down that a tap would press all the same.
    static void FindPressable(const UIComponent& thing, std::vector<std::string>& found) {
        const Vector2 place(thing.m_camera->WorldToScreen(thing.m_TC->transform->Position()));
        if (thing.m_hidden && thing.m_TAC && TouchAreaS::IsReachable(thing.m_TAC, place))
            found.push_back(thing.m_TC->transform->Name());
        for (const Ref<UIComponent>& child : thing.m_childs)
            FindPressable(*child, found);
    }
    /// Adds what is shown though what it stands on is hidden.
    static void FindLeftOver(const UIComponent& thing, std::vector<std::string>& found) {
        for (const Ref<UIComponent>& child : thing.m_childs) {
            if (thing.m_hidden && !child->m_hidden) found.push_back(child->m_TC->transform->Name());
            FindLeftOver(*child, found);
        }
    }
    static const GachaSlot& Slot(size_t index) {
        return *Lobby()->m_inventory->m_gachaSlots->m_gachaSlots[index];
    }
};

INSTANTIATE_TEST_SUITE_P(Screens, Camp, kAllScreensAndLobbies);

TEST_P(Camp, GivesWhatHasGatheredThere) {
    TakePicture("camp_1_full");
    Lobby()->CallAction("ENTER_ARMY_EDIT_STATE");
    m_player.WaitForState<ArmyEditState>();
    m_player.Wait(1);
    std::vector<std::string> leftOver;
    for (const Ref<UIComponent>& layer : UIManager::m_uiComponents)
        FindLeftOver(*layer, leftOver);
    EXPECT_EQ(leftOver, std::vector<std::string>());
    m_player.Press(Engine::Key::Escape);
    m_player.WaitFor("Pool of coins");
    m_player.Wait(1);
    for (const char* resource : {"coins", "bonusRP", "autoRolls"}) {
        const ObservableValue& own = *Lobby()->m_inventory->GetObservableValue(resource);
        const int before = own.GetCurrentValue();
        const bool isLast = std::string(resource) == "autoRolls";
        // The words are as good, and fingers slip.
        m_player.Drag(isLast ? "Claim!" : std::string("Pool of ") + resource, {0, 0.018f});
        EXPECT_GT(own.GetCurrentValue(), before) << resource;
        EXPECT_FALSE(m_player.Sees("Hand")) << "who taps " << resource << " wants no battle";
        if (std::string(resource) == "coins") {
            m_player.Wait(0.5);
            TakePictureNow("camp_2_flying");
        }
    }
    m_player.Wait(3);
    TakePicture("camp_3_empty");
    // What is hidden, as the ad for gold that isn't there, still is after the camp was rolled.
    m_player.Drag("Pool of coins", {0, 0.1f});
    m_player.Wait(1);
    std::vector<std::string> pressable;
    for (const Ref<UIComponent>& layer : UIManager::m_uiComponents)
        FindPressable(*layer, pressable);
    EXPECT_EQ(pressable, std::vector<std::string>());
    WaitForAnswers();
    const Data::PlayerResources& stored = *Stored()->resources;
    EXPECT_EQ(stored.coins, Lobby()->m_inventory->m_coins->GetCurrentValue());
    EXPECT_EQ(static_cast<int>(Lobby()->m_inventory->m_coins->GetUIValue()), stored.coins);
    EXPECT_EQ(stored.bonusRP, Lobby()->m_inventory->m_bonusRp->GetCurrentValue());
    EXPECT_EQ(stored.autoRolls, Lobby()->m_inventory->m_autoRolls->GetCurrentValue());
}

TEST_P(Camp, StaysFreeWhileAnAchievementIsTold) {
    Lobby()->m_inventory->m_questManager->ProgressQuest("likeFacebook");
    m_player.WaitFor("Quest banner");
    TakePicture("camp_achievement");
    EXPECT_TRUE(m_player.CanTouch("Gacha slot 1"));
}

TEST_P(Camp, CanBeReadBesideTheWordsOfTheHand) {
    const char* const said = "Fast, and let go while it moves!";
    m_player.Tap("SCROLL CANVAS");
    const Rect words = m_player.WaitFor(said)->m_parent->GetRectInScreenSpace();
    const auto isCovered = [&words](const UIComponent* thing) {
        const auto* text = dynamic_cast<const UITextBase*>(thing);
        return text && text->Text() == "Claim!" && words.Overlaps(text->GetRectInScreenSpace());
    };
    EXPECT_FALSE(FindShown(isCovered));

    m_player.Tap("Gacha slot 3");
    m_player.WaitFor("Each ranked victory fills this chest's bar a little more.");
    m_player.Wait(0.5);
    TakePictureNow("camp_chest_explained");
    EXPECT_FALSE(m_player.Sees(said));
    m_player.WaitFor(said);
}

/// Its words are longer.
class RussianCamp : public Camp {
  protected:
    static void ExpectBehind(const UIComponent& words, const UIComponent& things) {
        const auto* picture = dynamic_cast<const Corbeline::UICSpriteFitted*>(&things);
        if (picture) EXPECT_LT(words.m_TC->transform->Position().z, picture->m_TC->transform->Position().z);
        for (const Ref<UIComponent>& child : things.m_childs)
            ExpectBehind(words, *child);
    }
};
INSTANTIATE_TEST_SUITE_P(Tablet, RussianCamp, testing::Values(PlayedOn{1200, 900}));

TEST_P(RussianCamp, HidesNoLettersBehindPictures) {
    Corbeline::LanguageManager::SetLocale("ru-RU");
    StartAnew();
    GoToCamp();
    TakePicture("camp_4_ru-RU");
    ExpectBehind(*m_player.WaitFor("Забрать!"), *m_player.WaitFor("Pool of coins"));
}

class SlowCamp : public Camp {};
INSTANTIATE_TEST_SUITE_P(WideScreen, SlowCamp, kWide);

/// What the player has taken is gone at once.
TEST_P(SlowCamp, RunsDownBeforeTheServerAnswers) {
    std::string& address = Corbeline::Config::m_config->SERVER_BASE;
    const TroubledServer server(address, {.delay = 3}, "/v2/inventory/claimBRP");
    const ScopedValue troubled(address, server.Address());
    const std::string most = "/" + std::to_string(Economy::GetMaxRPPile());
    const auto isEmpty = [&] {
        return std::ranges::any_of(m_player.Texts(), [&](std::string text) {
            std::erase(text, ' ');
            return text == "0" + most;
        });
    };
    EXPECT_FALSE(isEmpty());
    m_player.Tap("Pool of bonusRP");
    m_player.Wait(1.2);
    EXPECT_TRUE(isEmpty());
    EXPECT_TRUE(Lobby()->m_inventory->m_bonusRpClaimInProgress);
    WaitForAnswers();
    EXPECT_FALSE(Lobby()->m_inventory->m_bonusRpClaimInProgress);
    EXPECT_EQ(Stored()->resources->bonusRP, Lobby()->m_inventory->m_bonusRp->GetCurrentValue());
}

class CampWithAds : public Camp {
  protected:
    void Take(const char* offer) {
        m_player.Tap(offer);
        WatchAd();
        WaitForAnswers();
        m_player.Wait(2);
        EXPECT_FALSE(m_player.Sees(offer)) << "the next one takes a while";
    }
};
INSTANTIATE_TEST_SUITE_P(WideScreen, CampWithAds, kWide);

TEST_P(CampWithAds, GivesTwiceTheGold) {
    PlayerInventoryData& inventory = *Lobby()->m_inventory;
    const int before = inventory.m_coins->GetCurrentValue(), gathered = inventory.GetCurrentGold();
    ASSERT_GT(gathered, 0);
    Take("2x");
    TakePicture("camp_gold_for_ad");
    EXPECT_EQ(inventory.m_coins->GetCurrentValue(), before + 2 * gathered);
    EXPECT_EQ(static_cast<int>(inventory.m_coins->GetUIValue()), before + 2 * gathered);
    EXPECT_EQ(Stored()->resources->coins, before + 2 * gathered);
    EXPECT_LT(inventory.GetCurrentGold(), gathered);
}

TEST_P(CampWithAds, BeginsNoneForThoseWhoTapOnAfterAChest) {
    const Vector2 offer = PixelOf(m_player.WaitFor("2x"));
    m_player.Tap("Gacha slot 2");
    m_player.WaitForState<GachaState>();
    for (int tap = 0; tap < 40; ++tap) {
        m_player.TapAt(offer);
        m_player.Wait(0.35);
    }
    EXPECT_FALSE(Main::m_currentGame->GetActiveStateOfType<GachaState>());
    EXPECT_FALSE(Corbeline::AdManager::IsShowing());
}

TEST_P(CampWithAds, ShortensAChestsTime) {
    constexpr int kMinutes = 30, kTolerance = 10;
    m_player.Tap("Gacha slot 1");
    m_player.Tap(I18n::Translate("start_gacha_timer"));
    m_player.WaitUntil([] { return Slot(0).State() == Data::GachaSlotObjectState::Running; },
                       "the chest's time");
    m_player.Wait(1);
    const int64_t end = Stored()->gachaSlots[0]->endTime;
    const int left = Slot(0).TimeLeftInSeconds();
    ASSERT_GT(left, 60 * kMinutes + kTolerance);
    Take("\u2212");
    TakePicture("camp_time_for_ad");
    EXPECT_EQ(Stored()->gachaSlots[0]->endTime, end - 60'000 * kMinutes);
    EXPECT_NEAR(Slot(0).TimeLeftInSeconds(), left - 60 * kMinutes, kTolerance);

    Corbeline::LanguageManager::SetLocale("ru-RU");  // has the longest times
    m_player.Wait(1.2);
    EXPECT_EQ(CutText(), "");
}

class HurriedCamp : public MainRoad {
  protected:
    void SetUp() override {
        PreparePlayer([](Data::PlayerData& player) {
            player.gachaSlots[0]->state = "timerRunning";
            player.gachaSlots[0]->endTime = DateTime::UtcNow().ToUnixMilliseconds() + 20 * 60 * 1000;
            player.gachaSlots[1]->keys = player.gachaSlots[1]->maxProgression - 1;
            player.mmr = player.topRewardMmr = 120;  // a victory before the next reward
        });
        MainRoad::SetUp();
    }
};
INSTANTIATE_TEST_SUITE_P(WideScreen, HurriedCamp, kWide);

/// An ad takes half an hour off the time, and the last one brings the goods.
TEST_P(HurriedCamp, OpensAChestAfterAnAd) {
    GoToCamp();
    m_player.Wait(2);
    const ObservableValue& own = *Lobby()->m_inventory->m_coins;
    const int coins = own.GetCurrentValue();
    m_player.WaitForState<MenuBattleState>()->CallAction(
        UICGachaSlot::ACTION_WATCH_AD_GACHA, Lobby()->m_inventory->m_gachaSlots->m_gachaSlots[0].Get());
    WatchAd();
    m_player.WaitForState<GachaState>();
    OpenChests();
    m_player.Wait(3);
    EXPECT_GT(static_cast<int>(own.GetUIValue()), coins);
    EXPECT_EQ(Stored()->resources->coins, own.GetCurrentValue());
}

TEST_P(HurriedCamp, OpensAChestThatWasReadyBeforeTheAdWasOver) {
    GoToCamp();
    m_player.Wait(2);
    GachaSlot* slot = Lobby()->m_inventory->m_gachaSlots->m_gachaSlots[0];
    m_player.WaitForState<MenuBattleState>()->CallAction(UICGachaSlot::ACTION_WATCH_AD_GACHA, slot);
    slot->m_slotData->endTime = DateTime::UtcNow().ToUnixMilliseconds() - 1000;
    WatchAd();
    m_player.WaitForState<GachaState>();
    OpenChests();
}

/// It takes a while until the next one can be watched.
class CampAfterAnAd : public MainRoad {
  protected:
    void SetUp() override {
        PreparePlayer([](Data::PlayerData& player) {
            player.gachaSlots[0]->state = "timerRunning";
            player.gachaSlots[0]->endTime = DateTime::UtcNow().ToUnixMilliseconds() + 20 * 60 * 1000;
            player.playerAdPlacement->lastWagonHurryClaimed = DateTime::UtcNow();
        });
        MainRoad::SetUp();
    }
    bool IsAdOffered() const {
        return std::ranges::any_of(m_player.TouchableThings(), [](const UIComponent* thing) {
            return dynamic_cast<const UIAdOfferButton*>(thing) &&
                   dynamic_cast<const UICGachaSlot*>(thing->m_parent.Get());
        });
    }
};
INSTANTIATE_TEST_SUITE_P(WideScreen, CampAfterAnAd, kWide);

TEST_P(CampAfterAnAd, OffersTheNextOneInTime) {
    GoToCamp();
    m_player.Wait(2);
    EXPECT_FALSE(IsAdOffered());
    Lobby()->m_playerData->playerAdPlacement->lastWagonHurryClaimed = DateTime();
    m_player.Wait(1);
    EXPECT_TRUE(IsAdOffered());
}

/// A chest stays as large as it was when it was found, whatever the player's rank is now.
TEST_P(HurriedCamp, TellsTwiceTheSameOfAChest) {
    constexpr int kRank = 12;
    GoToCamp();
    m_player.Wait(2);
    const GachaSlot& slot = *Lobby()->m_inventory->m_gachaSlots->m_gachaSlots[0];
    slot.m_slotData->rank = kRank;
    m_player.Tap("Gacha slot 1");
    m_player.WaitForState<GachaTimerState>();
    m_player.Wait(0.5);
    const Data::GachaConfigDataObject& chest = *slot.m_gachaConfig;
    const std::string gold = std::to_string(Economy::AmountIn(chest, *chest.gachaEntries.front(), kRank));
    EXPECT_TRUE(m_player.Sees(gold + " gold"));
    m_player.Tap("Chances");
    m_player.Wait(1);
    EXPECT_TRUE(m_player.Sees("Gold: " + gold));
}

TEST_P(HurriedCamp, TellsWhyAutoRollWaits) {
    WaitForHome();
    Self().topSeason = New<Data::SeasonRecord>();
    Self().topSeason->mmr = 1000;  // no new reward comes first
    GameManager::EnableAutoplay();
    WaitFor(BeginBattle(), BattleSubState::BATTLE);
    DefeatOpponent();
    const std::string reason = I18n::Translate("autoroll_chest");
    m_player.WaitFor(reason);
    m_player.Wait(15);
    TakePictureNow("camp_auto_roll_waits");
    EXPECT_TRUE(m_player.Sees(reason)) << "as long as it does";
    m_player.Tap(Lobby()->Find(LobbyControl::Autoplay));
    m_player.WaitUntilGone(reason);
}

TEST_P(HurriedCamp, TellsThatAutoRollWaitsForWhoHasANewReward) {
    WaitForHome();
    GameManager::EnableAutoplay();
    WaitFor(BeginBattle(), BattleSubState::BATTLE);
    DefeatOpponent();
    const std::string reason = I18n::Translate("autoroll_reward");
    m_player.WaitFor(reason);
    m_player.Wait(3);
    m_player.Tap(Lobby()->Find(LobbyControl::Autoplay));
    m_player.WaitUntilGone(reason);
}

/// The second tap meets the badge while it leaves with the result.
TEST_P(HurriedCamp, LetsAutoRollGoOnAfterTwoQuickTaps) {
    WaitForHome();
    GameManager::EnableAutoplay();
    const BattleState* battle = BeginBattle();
    WaitFor(battle, BattleSubState::BATTLE);
    DefeatOpponent();
    m_player.WaitFor(I18n::Translate("autoroll_reward"));
    m_player.Wait(3);
    const Vector2 badge = PixelOf(battle->m_menu->m_rankProgressionButton);
    m_player.TapAt({m_screenWidth / 2, m_screenHeight / 4});
    m_player.TapAt(badge);
    m_player.WaitUntil([&] { return battle->IsRetired(); }, "the camp");
    m_player.Wait(3);
    EXPECT_TRUE(GameManager::GetAutoplayEnabled());
    EXPECT_TRUE(m_player.Sees(I18n::Translate("autoroll_chest")));
}

class CampOfRisers : public MainRoad {
  protected:
    void SetUp() override {
        PreparePlayer([](Data::PlayerData& player) {
            RiseTo(player, 3);
            --player.mmr;
            player.rank = 2;
        });
        MainRoad::SetUp();
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, CampOfRisers, kAllScreensAndLobbies);

TEST_P(CampOfRisers, TellsWhyAutoRollWaits) {
    WaitForHome();
    GameManager::EnableAutoplay();
    const BattleState* battle = BeginBattle();
    WaitFor(battle, BattleSubState::BATTLE);
    DefeatOpponent();
    ASSERT_EQ(LookAtResult(battle)->result, "win");
    m_player.Wait(5);
    TakePictureNow("camp_new_rank");
    EXPECT_TRUE(m_player.Sees(I18n::Translate("autoroll_rank")));
}

TEST_P(Camp, OpensChests) {
    using namespace Data::GachaSlotObjectState;
    // A finger that rolls the camp opens nothing.
    m_player.Drag("Gacha slot 2", {0, 0.1f});
    m_player.Wait(1);
    EXPECT_FALSE(Main::m_currentGame->GetActiveStateOfType<GachaState>());

    const int coins = Lobby()->m_inventory->m_coins->GetCurrentValue();
    m_player.Tap("Gacha slot 2");
    OpenChests();
    m_player.Wait(1);
    EXPECT_EQ(Slot(1).State(), Progress);
    EXPECT_GT(Lobby()->m_inventory->m_coins->GetCurrentValue(), coins);

    m_player.Tap("Gacha slot 1");
    m_player.WaitForState<GachaTimerState>();
    m_player.Wait(0.5);
    TakePicture("popup_camp_4_start");
    m_player.Tap(I18n::Translate("start_gacha_timer"));
    m_player.WaitUntil([] { return Slot(0).State() == Running; }, "the chest's time");
    m_player.Wait(1);
    TakePicture("camp_5_running");

    // Gems open it at once.
    const int gems = Lobby()->m_inventory->m_gems->GetCurrentValue(), price = Slot(0).GetSkipPrice();
    m_player.Tap("Gacha slot 1");
    m_player.WaitForState<GachaTimerState>();
    m_player.Wait(0.5);
    TakePicture("popup_camp_6_skip");
    m_player.Tap("SKIP");
    m_player.Wait(1);  // the bar counts down
    EXPECT_EQ(static_cast<int>(Lobby()->m_inventory->m_gems->GetUIValue()), gems - price);
    OpenChests();
    m_player.Wait(1);
    EXPECT_EQ(Slot(0).State(), Progress);
    WaitForAnswers();
    EXPECT_EQ(Stored()->resources->coins, Lobby()->m_inventory->m_coins->GetCurrentValue());
    EXPECT_EQ(Stored()->resources->gems, Lobby()->m_inventory->m_gems->GetCurrentValue());
    EXPECT_GE(Stored()->resources->gems, gems - price);
}

}  // namespace
}  // namespace Brindlemark
