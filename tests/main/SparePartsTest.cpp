#include "base/Guard.h"
#include "battle/units/UnitDatabase.h"
#include "common/RankLadders.h"
#include "content/ResourceManager.h"
#include "data/Config.h"
#include "data/Gacha.h"
#include "data/Inventory.h"
#include "data/Player.h"
#include "data/Quests.h"
#include "engine/Material.h"
#include "engine/Platform.h"
#include "main/MainRoad.h"
#include "meta/ads/AdManager.h"
#include "meta/army/SkillWidgets.h"
#include "meta/army/UnitAdButton.h"
#include "meta/camp/MenuBattleState.h"
#include "meta/chat/ChatEntries.h"
#include "meta/home/BattleShop.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/player/QuestManager.h"
#include "meta/player/ShopDataManager.h"
#include "meta/progression/PathBar.h"
#include "meta/progression/RankCard.h"
#include "meta/progression/RankUnits.h"
#include "meta/progression/SeasonPassButton.h"
#include "meta/quests/QuestScreen.h"
#include "meta/settings/SocialLinks.h"
#include "meta/shop/ContentPreviews.h"
#include "meta/shop/ShopCards.h"
#include "meta/widgets/LobbyScreen.h"
#include "meta/widgets/ProgressBars.h"
#include "meta/widgets/ResourceBar.h"
#include "meta/widgets/SeasonTimer.h"
#include "meta/widgets/UILevelIndicator.h"
#include "meta/widgets/WebPictures.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/Covers.h"
#include "ui/widgets/Popups.h"

namespace Brindlemark {
namespace {

using enum RelativeTo;

/// What no screen of the game shows yet.
class SpareParts : public MainRoad {
  protected:
    void SetUp() override {
        MainRoad::SetUp();
        m_tab = m_player.WaitForState<MenuBattleState>();
        m_player.Wait(2);
    }
    void TearDown() override {
        m_tab = nullptr;
        MainRoad::TearDown();
    }
    Ref<MenuBattleState> m_tab;
};
INSTANTIATE_TEST_SUITE_P(Screens, SpareParts, kWideAndTablet);

TEST_P(SpareParts, OfRanksAndSeasons) {
    const Ref<Corbeline::UIRootContainer> screen = New<Corbeline::UIRootContainer>(m_tab);
    screen->CoverAll();
    screen->SetDrawHandler(UIDrawHandlers::Filled("4a5560"));
    const auto place = [&](double x, double width, double height) {
        return Add<UICanvas>(
            screen,
            {.width = width * ScreenHeight, .height = height * ScreenHeight, .offset = {x, 0, ScreenHeight}});
    };
    auto* list = Add<UIVerticalList>(place(-0.42, 0.4, 0.9), {.width = 1 * ParentWidth});
    New<UIBlockRankUnits>(list, m_tab->m_inventory, 2, true);
    New<UIBlockRankUnits>(list, m_tab->m_inventory, 5, false);
    New<UICRankProgressionRankTeaser>(place(0, 0.36, 0.7), 17);
    New<UICSagaProgressionRankTeaser>(place(0.36, 0.36, 0.7));
    Add<UICSeasonOverviewChestProgressBar>(
        screen,
        {.width = 0.5 * ScreenHeight, .height = 0.05 * ScreenHeight, .offset = {0.2, -0.43, ScreenHeight}},
        0.4f, 0.7f);
    auto* button = Add<UICSeasonPassButton>(
        screen,
        {.width = 0.12 * ScreenHeight, .height = 0.2 * ScreenHeight, .offset = {0.2, 0.4, ScreenHeight}},
        "ENTER_SEASON_PATH_STATE", m_tab->m_playerData.Get());
    Add<UICSeasonPassButton>(
        screen,
        {.width = 0.12 * ScreenHeight, .height = 0.2 * ScreenHeight, .offset = {0.4, 0.4, ScreenHeight}},
        "ENTER_SEASON_PATH_STATE", m_tab->m_playerData.Get(), true);
    auto* sealed = Add<UICProgressBarWithBonus>(
        screen,
        {.width = 0.3 * ScreenHeight, .height = 0.04 * ScreenHeight, .offset = {0.6, -0.43, ScreenHeight}},
        UICProgressBarWithBonus::Progress{1, 1, 1});
    sealed->Seal();
    Add<UICRankProgressBar>(
        screen,
        {.width = 0.3 * ScreenHeight, .height = 0.04 * ScreenHeight, .offset = {0.6, -0.36, ScreenHeight}}, 3,
        10);
    screen->Update();
    button->GetFlyingBonusXpTarget(15);
    m_player.Wait(0.6);
    ShowSeasonTimer(button);
    for (const char* words : {"Scout", "Banner Bearer", "Still a secret"})
        EXPECT_TRUE(m_player.Sees(words)) << words;
    TakePictureNow("spare_parts");
    screen->DestroyNow();
}

TEST_P(SpareParts, AreClaimedOnlyWhereAChestWaits) {
    const Ref<Corbeline::UIRootContainer> screen = New<Corbeline::UIRootContainer>(m_tab);
    screen->CoverAll();
    for (const char* chest : {"", "WoodenChest"}) {
        CardStep step;
        step.step.reward = chest;
        step.reward = RewardState::CLAIMABLE;
        const Handle<UICRankThresholdCard> card = Add<UICRankThresholdCard>(
            screen, {.width = 0.3 * ScreenHeight, .height = 0.6 * ScreenHeight}, step);
        card->Fill();
        screen->Update();
        m_player.Wait(0.1);
        EXPECT_EQ(m_player.Sees("Claimable card"), *chest != 0);
        card->DestroyNow();
    }
    screen->DestroyNow();
}

TEST_P(SpareParts, TellAllThatAChestMayBring) {
    const auto chest = Corbeline::DataObject::FromJSON<Data::GachaConfigDataObject>(
        R"({"name": "WoodenChest", "gachaEntries": [
            {"category": "unit", "name": "SpearmanGroup", "amount": 1, "chanceToAppear": 100},
            {"category": "unit", "name": "ArcherGroup", "amount": 1, "chanceToAppear": 100}]})");
    New<UICustomItemPoolPopup>(m_tab, chest, 1);
    m_player.Wait(0.5);
    for (const GenericItemData& unit :
         {GenericItemData("unit", "SpearmanGroup", 0, 1), {"unit", "ArcherGroup", 0, 1}})
        EXPECT_TRUE(m_player.Sees(NameOf(unit))) << unit.name;
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(0.5);
}

TEST_P(SpareParts, OfArmiesAndAmounts) {
    const Ref<Corbeline::UIRootContainer> screen = New<Corbeline::UIRootContainer>(m_tab);
    screen->CoverAll();
    screen->SetDrawHandler(UIDrawHandlers::Filled("4a5560"));
    int places = 0;
    const auto next = [&] {
        const int column = places % 4, row = places++ / 4;
        return Add<UICanvas>(screen, {.width = 0.28 * ScreenHeight,
                                      .height = 0.2 * ScreenHeight,
                                      .offset = {0.33 * column - 0.5, 0.3 - 0.3 * row, ScreenHeight}});
    };
    PlayerInventoryData& inventory = *m_tab->m_inventory;
    using Mode = UISkillsButton::Mode;
    const struct {
        const char* group;
        bool isHighest, hasTomes;
        Mode mode;
    } buttons[] = {
        {"SpearmanGroup", false, true, Mode::NotOnMaxRank},
        {"SpearmanGroup", true, true, Mode::Enabled},
        {"SpearmanGroup", true, false, Mode::NoSuitableTomesAvailable},
    };
    const Ref<Data::InventoryTome> tome = New<Data::InventoryTome>();
    tome->tomeId = "sharpBlades";
    tome->amount = 1;
    const ScopedValue rank(inventory.m_playerData->rank, 1);
    for (const auto& [group, isHighest, hasTomes, mode] : buttons) {
        inventory.m_playerData->rank = isHighest ? RankLadders::MaxRank() : 1;
        inventory.m_clientTomes.clear();
        if (hasTomes) inventory.m_clientTomes.push_back(tome);
        EXPECT_EQ(UISkillsButton::ModeFor(*UnitDatabase::GetUnitGroup(group), inventory), mode);
        New<UISkillsButton>(next(), *UnitDatabase::GetUnitGroup(group), inventory);
    }
    const Handle<UISkillRemoveButton> remove = New<UISkillRemoveButton>(next(), "REMOVE");
    auto* meter = New<UICWinRateMeter>(next(), 40);
    auto* health = Add<UIHealthBar>(next(), {.width = 1 * ParentWidth, .height = 0.15 * ParentHeight});
    auto* amount = Add<UICResources>(next(), {.height = 0.3 * ParentHeight}, "coins", inventory.m_coins.Get(),
                                     UICResources::TweenState::HAS_TWEENED_IN);
    const Ref<Engine::Material> light =
        New<Engine::Material>(*ResourceManager::GetMaterial(BM_RESOURCE::TwoColorProgressBar_Material));
    auto* flash = New<UICProgressFlashEffect>(screen, light);
    screen->Update();
    New<UICComingSoonText>(next());
    remove->SetMode(UISkillRemoveButton::Mode::Disabled);
    meter->SetWinRatePercentage(60);
    health->SetHealthPercentage(0.4f);
    amount->ShowResourceChangingNumber(-20);
    amount->DoReductionNumberAnimation(20);
    flash->StartEffect(0.6f);
    m_player.Wait(0.3);
    EXPECT_GT(light->m_properties.Float("_FlashStartAlpha"), 0.5f);
    EXPECT_TRUE(m_player.Sees("-20") && m_player.Sees("20"));
    EXPECT_FALSE(m_player.CanTouch("REMOVE"));
    TakePictureNow("spare_small_things");
    m_player.Wait(1.5);
    EXPECT_FALSE(m_player.Sees("-20") || m_player.Sees("20"));
    EXPECT_TRUE(m_player.Sees("60<size=75%>%</size>"));
    screen->DestroyNow();
}

TEST_P(SpareParts, OfMessagesAndPictures) {
    const Ref<Corbeline::UIRootContainer> screen = New<Corbeline::UIRootContainer>(m_tab);
    screen->CoverAll();
    screen->SetDrawHandler(UIDrawHandlers::Filled("4a5560"));
    const auto place = [&](double x, double y) {
        return Add<UICanvas>(
            screen,
            {.width = 0.4 * ScreenHeight, .height = 0.2 * ScreenHeight, .offset = {x, y, ScreenHeight}});
    };
    UICanvas* message = place(-0.3, 0.2);
    message->SetDrawHandler(UIDrawHandlers::Filled("f5ecc4"));
    AddPlayerBannerAndNameToMessage(message, "profileKnight", "Wilma");
    AddTimeStampToPlayerMessages(message, "3 h");
    AddPortraitToMessage(message, "profileKnight", true, 1);
    const FontData letters = BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow();
    auto* words = New<Corbeline::UICTextFitted>(place(0.3, 0.2), "Only these, not those", letters);
    words->SetVisibleWords(2);
    UICanvas* picture = place(-0.3, -0.2);
    picture->m_drawer = New<TextureDrawer>(ResourceManager::GetMaterial(BM_RESOURCE::StoneMaterial_Material),
                                           UIColor("f0c080"));
    UICanvas* tome = place(0.3, -0.1);
    auto* train = Add<Corbeline::UICButton>(
        screen,
        {.width = 0.2 * ScreenHeight, .height = 0.1 * ScreenHeight, .offset = {0.3, -0.35, ScreenHeight}});
    int trained = 0;
    TrainByHolding(train, tome, {nullptr, [&trained] { ++trained; }});
    screen->Update();
    for (const char* words : {"Wilma", "3 h"})
        EXPECT_TRUE(m_player.Sees(words)) << words;
    TakePicture("spare_messages");
    const Rect button = train->GetRectInScreenSpace();
    const Vector2 finger(Vector2(button.x + button.width / 2, button.y + button.height / 2) *
                         Vector2(UIManager::ScreenWidth, UIManager::ScreenHeight));
    for (const double seconds : {0.5, 2.0}) {
        EXPECT_EQ(trained, 0);
        Engine::Input::FingerDown(0, finger);
        m_player.Wait(seconds);
        Engine::Input::FingerUp(0, finger);
        m_player.Wait(1.2);  // long enough for a ring that went on without the finger
    }
    EXPECT_EQ(trained, 1);
    const Handle<UIScreenFader> fader = New<UIScreenFader>(m_tab);
    fader->FadeOut(0.2f);
    m_player.Wait(1);
    EXPECT_FALSE(m_player.CanTouch(train));
    fader->FadeIn(0.2f);
    m_player.WaitUntil([&] { return m_player.CanTouch(train); }, "the light");
    screen->DestroyNow();
}

TEST_P(SpareParts, OfTheShop) {
    m_player.WaitUntil(&ShopDataManager::IsShopDataAvailable, "the shop");
    const Ref<Corbeline::UIRootContainer> screen = New<Corbeline::UIRootContainer>(m_tab);
    screen->CoverAll();
    screen->SetDrawHandler(UIDrawHandlers::Filled("4a5560"));
    UIChinaBattleShop::MakeShopBlock(screen, *m_tab);
    screen->Update();
    m_player.Wait(0.6);
    TakePictureNow("spare_offers");
    int count = 0;
    for (const ShopBlock* block : ShopDataManager::CurrentShopData()->wagonShop) {
        if (block->identifier != "directShardOffers") continue;
        for (const PurchasableItem& item : block->items) {
            ++count;
            EXPECT_TRUE(m_player.Sees(NameOf(*ShopOffer::Of(item, *m_tab).content.front())));
        }
    }
    EXPECT_GT(count, 0);
    screen->DestroyNow();
}

/// A player who has earned an achievement.
class SpareQuests : public SpareParts {
  protected:
    void SetUp() override {
        PreparePlayer([](Data::PlayerData& player) {
            auto* slayer = New<Data::PlayerQuestDataObject>("Slayer", "Slayer");
            slayer->currentAmount = 200;
            player.quests = {slayer};
        });
        SpareParts::SetUp();
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, SpareQuests, kWideAndTablet);

TEST_P(SpareQuests, AreClaimedAndExplained) {
    const int gems = m_tab->m_inventory->m_gems->GetCurrentValue();
    m_tab->m_subStateMachine->ChangeStateImmediately(New<QuestState>(*m_tab));
    TakePicture("spare_achievements");
    m_player.Tap("Slayer");
    m_player.Wait(2);
    EXPECT_EQ(m_tab->m_inventory->m_gems->GetCurrentValue(), gems + 10);
    m_player.Tap("Slayer");
    TakePicture("spare_tiers");
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(0.5);
    EXPECT_TRUE(Main::m_currentGame->GetActiveStateOfType<QuestState>()) << "only the tiers are closed";
    Main::m_currentGame->GetActiveStateOfType<QuestState>()->CallAction("Back");
    m_player.Wait(0.5);
    EXPECT_FALSE(Main::m_currentGame->GetActiveStateOfType<QuestState>());
}

TEST_P(SpareParts, OfSeveralAdvertisers) {
    using Corbeline::AdManager, Corbeline::AdNetwork, Corbeline::AdResult;
    static std::string shown;
    static const Delegate<bool()> kReady = +[] { return true; }, kBusy = +[] { return false; };
    const auto make = [](const char* name, int priority, bool isEnabled, const Delegate<bool()>& isReady) {
        return AdNetwork{name, priority, isEnabled, isReady, {}};
    };
    const struct {
        std::vector<AdNetwork> networks;
        const char* shown;
    } cases[] = {
        {{make("a", 2, true, kReady), make("b", 1, true, kReady)}, "b"},
        {{make("a", 2, true, kReady), make("b", 1, true, kBusy)}, "a"},
        {{make("a", 2, true, kReady), make("b", 1, false, kReady)}, "a"},
        {{make("a", 1, false, kReady)}, "none"},
    };
    const ScopedValue before(AdManager::s_networks, std::vector<AdNetwork>());
    for (const auto& test : cases) {
        AdManager::s_networks = test.networks;
        shown = "none";
        for (AdNetwork& network : AdManager::s_networks)
            network.show = {m_tab,
                            [name = network.name](const std::string&, const Delegate<void(AdResult)>& done) {
                                shown = name;
                                done(AdResult::Finished);
                            }};
        AdManager::ShowAd({}, "AdDailyGold");
        EXPECT_EQ(shown, test.shown);
        EXPECT_EQ(AdManager::AdsAvailable(), shown != "none");
    }
}

TEST_P(SpareParts, OfUnits) {
    const Ref<Corbeline::UIRootContainer> screen = New<Corbeline::UIRootContainer>(m_tab);
    screen->CoverAll();
    screen->SetDrawHandler(UIDrawHandlers::Filled("4a5560"));
    PlayerInventoryData& inventory = *m_tab->m_inventory;
    const auto add = [&](double x, const char* group) {
        Data::InventoryUnit* unit = inventory.GetHighestLevelUnit(group);
        return Add<UICAdButton>(
            screen,
            {.width = 0.3 * ScreenHeight, .height = 0.12 * ScreenHeight, .offset = {x, 0, ScreenHeight}},
            UnitDatabase::GetUnitGroup(group), unit, &inventory, "ACTION_DEPLOY_UNIT", "ACTION_UPGRADE_UNIT");
    };
    add(-0.2, "SpearmanGroup");
    add(0.2, "GiantGroup");
    std::string called;
    m_tab->SetAction("ACTION_UPGRADE_UNIT", {nullptr, [&called] { called += "raised "; }});
    m_tab->SetAction("ACTION_DEPLOY_UNIT", {nullptr, [&called] { called += "recruited "; }});
    screen->Update();
    TakePicture("spare_units");
    m_player.Tap("Free");
    m_player.Tap("Recruit");
    EXPECT_EQ(called, "raised recruited ");
    screen->DestroyNow();
}

TEST_P(SpareParts, OfOtherServices) {
    static std::string opened;
    Engine::Platform::SetAddressOpener([](const std::string& address) {
        opened = address;
        return true;
    });
    Corbeline::Configuration& pages = *Corbeline::Config::m_config;
    const ScopedValue<std::string> channel(pages.YOUTUBE_CHANNEL, "channel"), none(pages.FACEBOOK_PAGE, ""),
        account(pages.INSTAGRAM_ACCOUNT, "account");
    const std::string own = pages.SERVER_BASE + "/pages/en-US/community";
    const struct {
        const char *button, *quest;
        std::string address;
    } links[] = {
        {UIMenuSocialState::ACTION_OPEN_YOUTUBE, "", "https://www.youtube.com/channel/channel"},
        {UIMenuSocialState::ACTION_OPEN_DISCORD, "JoinDiscord", own},
        {UIMenuSocialState::ACTION_OPEN_FACEBOOK, "LikeFacebook", own},
        {UIMenuSocialState::ACTION_OPEN_INSTAGRAM, "", "https://www.instagram.com/account"},
    };
    UIMenuSocialState::SetActions(m_tab);
    const Ref<Corbeline::UIRootContainer> screen = New<Corbeline::UIRootContainer>(m_tab);
    screen->CoverAll();
    screen->SetDrawHandler(UIDrawHandlers::Filled("4a5560"));
    UIMenuSocialState::CreateVerticalSocialsButtonList(
        Add<UICanvas>(screen, {.width = 0.15 * ScreenHeight, .height = 0.8 * ScreenHeight}));
    screen->Update();
    TakePicture("spare_links");
    for (const auto& link : links) {
        m_player.Tap(link.button);
        m_player.WaitUntil([&] { return opened == link.address; }, link.button);
        if (*link.quest) {
            EXPECT_EQ(m_tab->m_inventory->m_questManager->Find(link.quest)->Amount(), 1);
        }
    }
    screen->DestroyNow();
    Engine::Platform::SetAddressOpener(nullptr);
}

}  // namespace
}  // namespace Brindlemark
