#include "framework/CameraS.h"
#include "meta/Widgets.h"
#include "meta/player/GachaRewardData.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/widgets/FlyingResources.h"
#include "net/RequestBundleManager.h"

using namespace Brindlemark;
using enum RelativeTo;

namespace {

class ResourceBarTest : public WidgetsTest {
  protected:
    void SetUp() override {
        WidgetsTest::SetUp();
        m_top = Add<UICanvas>(New<UICanvas>(nullptr), {.width = 800 * World, .height = 45 * World});
        m_bar = AddBar(m_top);
        m_top->GetRoot()->Update();
        m_entity = EntityManager::AddEntity();
        m_manager = New<FlyingResourcesManager>(ResourceValues(m_purse, &Purse::Value), m_bar);
    }
    void TearDown() override {
        m_top = nullptr;
        m_bar = nullptr;
        m_manager = nullptr;
        WidgetsTest::TearDown();
    }

    /// From the left.
    std::string Cells() const {
        std::vector<std::pair<float, std::string>> cells;
        for (const char* name : {"coins", "gems", "eternite", "energyRations"}) {
            if (const UICResources* cell = m_bar->GetResource(name))
                cells.emplace_back(cell->m_TC->transform->Position().x, name);
        }
        std::ranges::sort(cells);
        std::string text;
        for (const auto& [x, name] : cells)
            text += (text.empty() ? "" : " ") + name;
        return text;
    }
    static void OpenScreen(const UICResourceBar::Names& resources) {
        EventS::SendEvent(UICResourceBar::RESOURCE_BAR_GLOBAL_SOURCE,
                          UICResourceBar::RESOURCE_BAR_ADD_RESOURCE_EVENT,
                          New<UICResourceBar::ResourceNames>(resources));
    }
    double Shown(const char* name) { return m_purse->Value(name)->GetUIValue(); }

    Ref<UICanvas> m_top;
    Ref<UICResourceBar> m_bar;
    Ref<FlyingResourcesManager> m_manager;
    Handle<Entity> m_entity;
};

}  // namespace

TEST_F(ResourceBarTest, ShowsWhatTheOpenScreenNeeds) {
    Step();
    EXPECT_EQ(Cells(), "coins gems");
    EXPECT_GT(m_bar->GetResource("gems")->m_TC->transform->LocalPosition().y, 40) << "it slides in";
    Step(30);
    EXPECT_NEAR(m_bar->GetResource("gems")->m_TC->transform->LocalPosition().y, 0, 1);

    OpenScreen({"eternite", "nothing that there is"});
    Step(30);
    EXPECT_EQ(Cells(), "eternite coins gems");

    OpenScreen({"energyRations"});
    Step(3);
    EXPECT_EQ(Cells(), "coins gems") << "first the old ones go";
    Step(40);
    EXPECT_EQ(Cells(), "energyRations coins gems");

    OpenScreen({});
    Step(2);
    OpenScreen({"energyRations"});  // back again, while the cell goes
    Step(60);
    EXPECT_EQ(Cells(), "energyRations coins gems");
}

TEST_F(ResourceBarTest, HasRoomForALongRowBesideTheRank) {
    const UICResourceBar::Names all{"eternite", "energyRations", "huntCurrency", "SeasonExp", "bonusRP",
                                    "red",      "green",         "blue",         "prismatic"};
    for (const std::string& name : all)
        if (!m_purse->Value(name)) m_purse->m_values.Set(name, New<ObservableValue>(7));
    m_top->SetWidth(650, World);  // half the screen without its tabs
    m_top->GetRoot()->Update();
    OpenScreen(all);
    Step(60);
    const UICResources* last = m_bar->GetResource("prismatic");
    ASSERT_TRUE(last);
    const float left = last->m_TC->transform->Position().x - last->m_actualWidth / 2;
    const float barsLeft = m_bar->m_TC->transform->Position().x - m_bar->m_actualWidth / 2;
    EXPECT_GE(left - barsLeft, -0.4f * static_cast<float>(m_screenWidth) - 1);
}

TEST_F(ResourceBarTest, ComesToRestWhateverScreensOpenMeanwhile) {
    const Ref<Notes> notes = New<Notes>();
    const Delegate<void()> note(notes, [notes = notes.Get()] { notes->Add("rest"); });
    m_bar->RegisterForTweensEnd(note);
    EXPECT_EQ(notes->Take(), "") << "its first cells are still to come";
    Step(30);
    EXPECT_EQ(notes->Take(), "rest");
    m_bar->RegisterForTweensEnd(note);
    EXPECT_EQ(notes->Take(), "rest") << "now";

    OpenScreen({"eternite"});
    Step(3);
    OpenScreen({});  // while it slides in
    m_bar->RegisterForTweensEnd(note);
    Step(30);
    EXPECT_EQ(Cells(), "coins gems");
    EXPECT_EQ(notes->Take(), "rest");
}

TEST_F(ResourceBarTest, ALongBarHasADarkBandBehindIt) {
    const size_t roots = UIManager::m_uiComponents.size();
    OpenScreen({"eternite", "energyRations", "red", "blue"});
    Step(30);
    EXPECT_EQ(UIManager::m_uiComponents.size(), roots + 1);
    OpenScreen({"eternite"});
    Step(30);
    EXPECT_EQ(UIManager::m_uiComponents.size(), roots);
}

TEST_F(ResourceBarTest, NumbersCountToTheirNewValue) {
    Step(30);
    ObservableValue* gold = m_purse->Value("coins");
    gold->SetUIValue(12510);
    Step(15);
    EXPECT_GT(Shown("coins"), 12460);
    EXPECT_LT(Shown("coins"), 12500);
    Step(30);
    EXPECT_EQ(Shown("coins"), 12510);

    gold->SetUIValue(16777217 * 2.0 + 1);  // more than a float can hold
    m_manager->SendSingleFlyingResources("coins", 50, m_entity);
    Step(150);
    EXPECT_EQ(Shown("coins"), 16777217 * 2.0 + 51) << "what came in meanwhile is added";
}

TEST_F(ResourceBarTest, ResourcesFlyToTheirCells) {
    Step(30);
    const Ref<Notes> notes = New<Notes>();
    const size_t cameras = CameraS::m_cameras.size();
    const Ref<GachaRewardData> rewards = New<GachaRewardData>();
    for (const auto& [name, amount] :
         {std::pair{"coins", 40}, {"eternite", 5}, {"coins", 10}, {"mana", 3}, {"gems", 0}})
        rewards->m_claimedRewards.emplace_back(New<GenericItemData>("resource", name, 0, amount));
    rewards->m_claimedRewards.emplace_back(New<GenericItemData>("fragment", "bear", 0, 4));
    m_manager->SendFlyingResourcesFromRewardScreen(rewards, m_entity, nullptr,
                                                   {notes, [notes = notes.Get()] { notes->Add("end"); }});
    EXPECT_EQ(CameraS::m_cameras.size(), cameras + 1);
    Step(2);
    EXPECT_EQ(Cells(), "eternite coins gems") << "there has to be a place for it";
    EXPECT_EQ(Shown("coins"), 12450);
    Step(70);
    EXPECT_GT(Shown("coins"), 12450);
    EXPECT_LT(Shown("coins"), 12500);
    Step(60);
    EXPECT_EQ(Shown("coins"), 12500);
    EXPECT_EQ(Shown("eternite"), 17);
    EXPECT_EQ(notes->Take(), "end, end, end") << "one for each kind";
    EXPECT_EQ(CameraS::m_cameras.size(), cameras);
    EXPECT_EQ(Cells(), "coins gems") << "after two seconds";
}

TEST_F(ResourceBarTest, WhatHasNoCellFliesToTheButtonForMore) {
    auto* bar = Add<UICResourceBar>(m_top, {}, ResourceValues(m_purse, &Purse::Value), 2);
    m_manager = New<FlyingResourcesManager>(ResourceValues(m_purse, &Purse::Value), bar);
    OpenScreen({"eternite", "energyRations"});
    Step(30);
    ASSERT_TRUE(bar->More());
    m_manager->SendSingleFlyingResources("eternite", 5, m_entity);
    Step(30);
    EXPECT_FALSE(bar->HasResource("eternite"));
    EXPECT_EQ(m_manager->GetTargetPosition("eternite"), bar->More()->m_TC->transform->Position());
    EXPECT_NE(m_manager->GetTargetPosition("coins"), bar->More()->m_TC->transform->Position());
    Step(130);
}

TEST_F(ResourceBarTest, GainsCountOnceWhenMoreComeMeanwhile) {
    RequestBundleManager::Initialize();
    const Ref<PlayerInventoryData> inventory =
        New<PlayerInventoryData>(Corbeline::DataObject::FromJSON<Data::PlayerData>(R"({"resources": {}})"),
                                 nullptr, ArmySlotLevelManager::Start{});
    const ResourceValues values(inventory, &PlayerInventoryData::GetObservableValue);
    m_manager = New<FlyingResourcesManager>(values, Add<UICResourceBar>(m_top, {}, values));
    m_top->GetRoot()->Update();
    Step(30);
    ObservableValue* gold = inventory->GetObservableValue("coins");
    gold->SetCurrentValue(500);
    FlyingResourcesManager::SendGains(*inventory, m_entity);
    Step(30);
    gold->SetCurrentValue(530);
    FlyingResourcesManager::SendGains(*inventory, m_entity);
    Step(130);
    EXPECT_EQ(gold->GetUIValue(), 530);
    RequestBundleManager::Shutdown();
}

TEST_F(ResourceBarTest, NothingIsLostWhenTheScreenClosesMeanwhile) {
    Step(30);
    m_manager->SendSingleFlyingResources("coins", 50, m_entity);
    m_manager->SendSingleFlyingResources("energyRations", 5, m_entity);
    Step(60);
    m_top->GetRoot()->Destroy();
    Step(2);
    EXPECT_EQ(Shown("coins"), 12500);
    EXPECT_EQ(Shown("energyRations"), 8);
    EntityManager::RemoveEntity(m_entity);
    Step(2);
    EXPECT_EQ(Shown("coins"), 12500);

    m_entity = EntityManager::AddEntity();
    m_manager->SendSingleFlyingResources("eternite", 5, m_entity);  // an answer that came late
    EXPECT_EQ(Shown("eternite"), 17);
    Step(150);
}

TEST_F(ResourceBarTest, CountsAgainOnceTheBarOfAPopupHasGone) {
    Step(30);
    UIComponent* popup = Add<UICanvas>(New<UICanvas>(nullptr), {.width = 800 * World, .height = 45 * World});
    AddBar(popup);
    popup->GetRoot()->Update();
    Step(30);
    popup->GetRoot()->Destroy();
    Step(2);
    m_manager->SendSingleFlyingResources("coins", 50, m_entity);
    EXPECT_EQ(Shown("coins"), 12450) << "they are still on their way";
    Step(130);
    EXPECT_EQ(Shown("coins"), 12500);
}

TEST_F(ResourceBarTest, ManyAreShownByFewerParticles) {
    for (const auto& [amount, particles] : {std::pair{0, 0},
                                            {5, 5},
                                            {10, 10},
                                            {50, 23},
                                            {99, 40},
                                            {100, 40},
                                            {999, 80},
                                            {1000, 80},
                                            {1500, 110},
                                            {1000000, 140}})
        EXPECT_EQ(FlyingResourcesManager::GetVisualParticleAmount(amount), particles) << amount;
}

TEST(GachaRewardDataTest, RewardsAreStackedAndSortedForTheReveal) {
    GameRules rules;
    GameRules::Set(
        R"({"groups": [{"name": "bear", "rarity": "gold"}, {"name": "wolf", "rarity": "bronze"}],
                       "tomes": [{"tomeId": "slash", "rarity": "bronze", "isLive": true}]})");
    const auto chest = [](std::initializer_list<GenericItemData*> items) {
        Ref<Data::ClaimedGachaData> data = New<Data::ClaimedGachaData>();
        data->addedResources.assign(items.begin(), items.end());
        return data;
    };
    const std::vector<Ref<Data::ClaimedGachaData>> claimed{
        chest({New<GenericItemData>("fragment", "bear", 0, 3),
               New<GenericItemData>("resource", "coins", 0, 10), New<GenericItemData>("tome", "slash", 0, 1),
               New<GenericItemData>("unit", "bear", 1, 1)}),
        chest({New<GenericItemData>("resource", "coins", 0, 5), New<GenericItemData>("unit", "wolf", 1, 1),
               New<GenericItemData>("title", "founder", 2, 1), New<GenericItemData>("tome", "slash", 0, 2)})};
    const Ref<GachaRewardData> all = New<GachaRewardData>(claimed);
    all->PrepareForReveal();
    std::string shown;
    for (const GenericItemData* item : all->m_claimedRewards)
        shown += item->name + " " + IntText(item->amount) + " " + item->rarity + ", ";
    EXPECT_EQ(shown,
              "coins 15 bronze, wolf 1 bronze, founder 1 silver, bear 1 gold, slash 3 bronze, bear 3 gold, ");
    EXPECT_EQ(claimed[0]->addedResources[1]->amount, 10) << "the server's record stays";
}
