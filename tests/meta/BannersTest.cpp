#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "common/Settings.h"
#include "data/Artifacts.h"
#include "data/Clan.h"
#include "data/Level.h"
#include "data/Player.h"
#include "data/Saga.h"
#include "engine/RichText.h"
#include "meta/Widgets.h"
#include "meta/widgets/ArtifactMiniIcon.h"
#include "meta/widgets/ModeBanners.h"

using namespace Brindlemark;
using enum RelativeTo;

namespace {

class BannersTest : public WidgetsTest {
  protected:
    void SetUp() override {
        WidgetsTest::SetUp();
        m_player->name = "Maren";
        m_player->titleId = "default";
        m_player->slidingWinRate = 61;
        m_screen = New<UICanvas>(nullptr);
    }
    void TearDown() override {
        m_player = nullptr;
        GameManager::m_ftueManager = nullptr;
        GameManager::m_sharedUIAtlasArtifactGlowMaterial = nullptr;
        m_screen = nullptr;
        WidgetsTest::TearDown();
    }

    /// An army's artifacts of these names, in their slots.
    void AddArtifacts(UICPlayerBanner* banner, std::initializer_list<std::pair<int, const char*>> artifacts) {
        GameRules::Set(R"({"artifacts": [
            {"artifactId": "horn", "rarity": "gold"}, {"artifactId": "bell", "rarity": "bronze"}]})");
        GameManager::m_ftueManager = New<FtueManager>();
        m_player->ftueList = {static_cast<int>(FtueSteps::giveGemsToPlayer)};
        GameManager::m_ftueManager->UpdateFinishedFtueStepList(m_player, false);
        auto* glow = New<Engine::Material>(
            *ResourceManager::GetMaterial(BM_RESOURCE::ArtifactMiniIconMaterial_Material));
        glow->SetMainTexture(ResourceManager::GetTexture(BM_RESOURCE::ui_atlas_Texture2D));
        GameManager::m_sharedUIAtlasArtifactGlowMaterial = glow;
        Data::LevelMeta::ArtifactList items;
        for (const auto& [slot, id] : artifacts) {
            items.push_back(New<Artifacts::ArtifactInventoryItem>());
            items.back()->slot = slot;
            items.back()->artifactId = id;
            items.back()->tier = 4;
        }
        banner->CreateArtifactSlotsOnBanner(items);
    }

    Ref<Data::PlayerData> m_player = New<Data::PlayerData>();
    Ref<UICanvas> m_screen;
};

}  // namespace

TEST_F(BannersTest, ShowWhatThePlayerHasReachedInRankedBattlesOnly) {
    auto* profile = New<Data::PlayerProfileData>(*m_player);
    profile->mmr = 900;
    auto* banner = New<UICPlayerBanner>(m_screen, profile, true, GameMode::PVP);
    EXPECT_EQ(TextsOf(banner->m_mmrIndicator), "900|")
        << "others don't show their rate, nor a place they don't have";
    profile->leaderBoardPos = 12;
    banner->SetMmrVisibilityState(true, true, false);
    EXPECT_EQ(TextsOf(banner->m_mmrIndicator), "900|#12|");
    banner->ChangeGameMode(GameMode::HUNT);
    EXPECT_EQ(TextsOf(banner->m_mmrIndicator), "");
    banner->ChangeGameMode(GameMode::PVP);
    EXPECT_EQ(TextsOf(banner->m_mmrIndicator), "900|#12|");
    banner->SetMmrVisibilityState(false, true, false);
    EXPECT_FALSE(banner->m_mmrIndicator);
}

TEST_F(BannersTest, StatBoxesMakeRoomForArtifacts) {
    auto* banner = New<UICLocalPlayerBanner>(m_screen, m_player, GameMode::PVP);
    banner->m_playerProfileData->leaderBoardPos = 5;
    const auto places = [&] {
        std::string text;
        for (const UICanvas* box : {banner->m_mmrPointsCanvas.Get(), banner->m_winrationCanvas.Get(),
                                    banner->m_leaderPosCanvas.Get(), banner->m_bottomBackground.Get()})
            text += ShortText(box->m_offset.x, 2) + " ";
        return text + ShortText(banner->m_bottomBackground->m_width, 2);
    };
    banner->SetMmrVisibilityState(true, false, false);
    EXPECT_EQ(places(), "-0.18 0.2 0 0.01 0.63");
    AddArtifacts(banner, {{2, "horn"}, {0, "bell"}});
    EXPECT_EQ(places(), "-0.44 0.26 -0.26 -0.09 0.96");
    banner->SetMmrVisibilityState(true, true, false);
    EXPECT_EQ(places(), "0.26 0.26 0.44 0.35 0.44");
}

TEST_F(BannersTest, ArtifactsShowWhatTheyDo) {
    auto* profile = New<Data::PlayerProfileData>(*m_player);
    auto* banner = Add<UICPlayerBanner>(m_screen, {.width = 0.5 * ParentWidth, .height = 0.259 * OwnWidth},
                                        profile, true, GameMode::PVP);
    AddArtifacts(banner, {{0, "bell"}, {1, "horn"}, {2, "horn"}, {3, "horn"}});
    ASSERT_EQ(banner->m_artifactMiniIconListing.size(), 3u);
    ArtifactMiniIcon* horn = banner->GetArtifactMiniIcon("horn");
    EXPECT_EQ(horn, banner->m_artifactMiniIconListing[1]) << "of two, the first one shows it";
    EXPECT_EQ(banner->GetArtifactMiniIcon("drum"), nullptr);

    const UISpriteBase* picture = dynamic_cast<UISpriteBase*>(horn->m_childs[0]->m_childs[0].Get());
    const auto size = [&] { return picture->m_TC->transform->LocalScale().x; };
    Step();
    EXPECT_EQ(horn->m_color.r, 0);
    EXPECT_EQ(picture->m_color.r, 0);
    EXPECT_EQ(size(), 1);
    horn->m_artifactFrameActive = true;
    horn->Pulse();
    Step();
    EXPECT_GT(horn->m_color.r, 0);
    EXPECT_GT(picture->m_color.r, 0.9f);
    EXPECT_GT(size(), 1.15f);
    Step(60);
    EXPECT_EQ(picture->m_color.r, 0);
    EXPECT_EQ(size(), 1);
}

TEST_F(BannersTest, ThePlayersOwnFollowsTheirChanges) {
    auto* banner = New<UICLocalPlayerBanner>(m_screen, m_player, GameMode::PVP);
    EXPECT_EQ(TextsOf(banner->m_titleCanvas), "Recruit|");
    m_player->name = "Mara";
    EventS::SendEvent(UICLocalPlayerBanner::EVENT_SOURCE, UICLocalPlayerBanner::EVENT_UPDATE_PLAYER_NAME);
    m_player->titleUpgradeLevel = 1;
    EventS::SendEvent(UICLocalPlayerBanner::EVENT_SOURCE, UICLocalPlayerBanner::EVENT_UPDATE_TITLE,
                      m_player.Get());
    Step();
    EXPECT_EQ(banner->m_nameText->Text(), Engine::RichText::Escape("Mara"));
    EXPECT_EQ(TextsOf(banner->m_titleCanvas),
              "<sprite name=\"titleornament_bronze\"> Recruit <sprite name=\"titleornament_bronze_2\">|");

    const Ref<UICanvas> portrait = banner->m_portraitCanvas, whole = banner->m_bannerCanvas;
    const UIComponent* knight = portrait->m_childs[0];
    m_player->portraitId = "profileWitch";
    banner->RefreshCustomizableParts(m_player);
    EXPECT_NE(portrait->m_childs[0], knight);
    m_player->bannerBgId = "iron-banner";
    banner->RefreshCustomizableParts(m_player);
    EXPECT_EQ(banner->m_bannerCanvas, whole) << "and the army's artifacts stay on it";
}

TEST_F(BannersTest, PlayersBurnWhoWinAgainAndAgain) {
    const auto isBurning = [this] {
        auto* banner = New<UICLocalPlayerBanner>(m_screen, m_player, GameMode::PVP);
        return banner->m_portraitCanvas->m_childs.size() > 1;
    };
    Settings::playerId = m_player->playerId = "maren";
    EXPECT_FALSE(isBurning());
    Settings::streakCount = 4;
    EXPECT_TRUE(isBurning());
    GameManager::m_ftueManager = New<FtueManager>();
    EXPECT_FALSE(isBurning()) << "the tutorial's battles are too easy";
    EXPECT_EQ(Settings::streakCount, 0);
    GameManager::m_ftueManager = nullptr;
}

TEST_F(BannersTest, SagaBannersNameTheEncounter) {
    auto* encounter = New<SagaEncounterConfig>();
    encounter->region = 3;
    encounter->index = 4;
    encounter->number = 17;
    auto* profile = New<Data::PlayerProfileData>();
    EXPECT_EQ(TextsOf(New<UICSagaBanner>(m_screen, profile, encounter)), "3|3-1-5|");
    I18n::SetLocale("en-US", {{"saga_level_3-1-5", "The Old Mill"}});
    EXPECT_EQ(TextsOf(New<UICSagaBanner>(m_screen, profile, encounter)), "3|17. The Old Mill|");
}
