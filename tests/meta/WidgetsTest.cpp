#include "app/GameManager.h"
#include "content/AssetBundleManager.h"
#include "content/Content.h"
#include "content/I18n.h"
#include "content/ResourceManager.h"
#include "data/Clan.h"
#include "data/Player.h"
#include "engine/Template.h"
#include "meta/gacha/GachaRewardData.h"
#include "meta/widgets/FlyingResources.h"
#include "meta/widgets/HideableUIElement.h"
#include "meta/widgets/PlayerBanner.h"
#include "meta/widgets/ProgressBars.h"
#include "meta/widgets/Timers.h"
#include "support/GameRules.h"
#include "support/Picture.h"
#include "ui/UITest.h"
#include "ui/materials/UIButtonDrawer.h"
#include "ui/widgets/UIBackgroundShadow.h"

using namespace Brindlemark;
using enum RelativeTo;

namespace {

/// What a player has of each resource.
struct Purse : Object {
    ObservableValue* Value(std::string_view name) {
        const Ref<ObservableValue>* value = m_values.Find(name);
        return value ? value->Get() : nullptr;
    }
    OrderedMap<std::string, Ref<ObservableValue>> m_values;
};

class WidgetsTest : public Installed<UITest> {
  protected:
    WidgetsTest() {
        m_screenWidth = 1600;
        m_screenHeight = 900;
    }

    void SetUp() override {
        Installed<UITest>::SetUp();
        Corbeline::AssetBundleManager::Initialize();
        Corbeline::AssetBundleManager::LoadAssetBundles();
        Engine::Texture* atlas = ResourceManager::GetTexture(BM_RESOURCE::ui_atlas_Texture2D);
        auto* material = New<Engine::Material>(
            *ResourceManager::GetMaterial(RESOURCE_CORBELINE::UIAtlasMaterial_Material));
        material->SetMainTexture(atlas);
        SpriteS::AddSpriteSheet(
            CameraS::m_uiCamera, material,
            TextureAtlas::FromText(ResourceManager::GetTextAsset(BM_RESOURCE::ui_atlas_TextAsset)->Text()));
        GameRules::Set(R"({"banners": [{"bannerId": "plank-banner", "uiAssetName": "plank-banner"},
                                       {"bannerId": "iron-banner", "uiAssetName": "iron-banner"}],
                           "portraits": [{"portraitId": "profileKnight", "uiAssetName": "profileKnight"},
                                         {"portraitId": "profileWitch", "uiAssetName": "profileWitch"}],
                           "titles": [{"titleId": "default", "titleText": "Recruit"}]})");
        for (const auto& [name, amount] :
             {std::pair{"gems", 320}, {"coins", 12450}, {"eternite", 12}, {"energyRations", 3}})
            m_purse->m_values.Set(name, New<ObservableValue>(amount));
        CameraS::m_mainCamera->m_background = {0.42f, 0.56f, 0.3f, 1};
    }

    void TearDown() override {
        m_purse = nullptr;
        Corbeline::AssetBundleManager::Shutdown();
        Installed<UITest>::TearDown();
    }

    UICResourceBar* AddBar(UIComponent* parent) {
        return Add<UICResourceBar>(parent, {}, ResourceValues(m_purse, &Purse::Value));
    }

    Ref<Purse> m_purse = New<Purse>();
    GameRules m_rules;
};

Data::PlayerProfileData* Somebody() {
    auto* profile = New<Data::PlayerProfileData>();
    profile->name = "Rowan <b>";
    profile->mmr = 1240;
    profile->rank = 4;
    profile->leaderBoardPos = 87;
    profile->titleId = "default";
    profile->titleUpgradeLevel = 3;
    return profile;
}

}  // namespace

TEST_F(WidgetsTest, BannerBarAndTimersLookRight) {
    auto* screen = New<UICanvas>(nullptr);
    auto* player = New<Data::PlayerData>();
    player->name = "Maren";
    player->mmr = 1180;
    player->titleId = "default";
    player->slidingWinRate = 54.5;
    New<PlayerCanvas>(screen, false, "Player", player, GameMode::PVP, false, true)
        ->m_banner->SetMmrVisibilityState(true, false, false);

    auto* opponent = Add<UICPlayerBanner>(
        screen,
        {.width = BMUIConfig::BannerWidth() * ScreenWidth, .height = 0.259 * OwnWidth, .align = {0.9f, 0.6f}},
        Somebody(), true, GameMode::PVP);
    opponent->SetMmrVisibilityState(true, true, false);

    auto* top = Add<UICanvas>(
        screen,
        {.width = 0.5 * ScreenWidth, .height = 0.05 * ScreenShortest, .margins = {0.02}, .align = {1, 1}});
    UICResourceBar* bar = AddBar(top);
    screen->Update();
    Step(30);
    auto* manager = New<FlyingResourcesManager>(ResourceValues(m_purse, &Purse::Value), bar);
    const Ref<FlyingResourcesManager> held = manager;
    Entity* entity = EntityManager::AddEntity();
    manager->SendSingleFlyingResources("coins", 50, entity);
    manager->SendSingleFlyingResources("energyRations", 20, entity);
    Step(75);
    EXPECT_TRUE(PictureTest::LooksLike("widgets_lobby"));
    EntityManager::RemoveEntity(entity);
}
