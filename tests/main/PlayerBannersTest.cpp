#include "data/Artifacts.h"
#include "data/Level.h"
#include "framework/TextMeshS.h"
#include "main/MainRoad.h"
#include "meta/camp/MenuBattleState.h"
#include "meta/widgets/ArtifactMiniIcon.h"
#include "meta/widgets/PlayerBanner.h"
#include "ui/Screen.h"
#include "ui/widgets/Popups.h"

namespace Brindlemark {
namespace {

using enum RelativeTo;

class PlayerBanners : public MainRoad {};
INSTANTIATE_TEST_SUITE_P(WideScreen, PlayerBanners, kWide);

TEST_P(PlayerBanners, HaveRoomForWhatOpponentsHaveReached) {
    BmState* tab = m_player.WaitForState<MenuBattleState>();
    const Ref<Corbeline::UIRootContainer> screen = New<Corbeline::UIRootContainer>(tab);
    screen->CoverAll();
    screen->SetDrawHandler(UIDrawHandlers::Filled("5a8560"));
    std::vector<Ref<UICPlayerBanner>> banners;
    for (int count = 0; count <= 3; ++count) {
        auto* profile = New<Data::PlayerProfileData>(Self());
        profile->name = "Jorunn Merriweather";
        profile->mmr = 4610;
        profile->leaderBoardPos = 15;
        auto* banner = Add<UICPlayerBanner>(screen.Get(),
                                            {.width = 0.42 * ScreenWidth,
                                             .height = 0.259 * OwnWidth,
                                             .align = {0.5f, 0.95f - 0.3f * static_cast<float>(count)}},
                                            profile, true, GameMode::PVP);
        Data::LevelMeta::ArtifactList items;
        for (const char* name : {"warHorn", "eagleQuiver", "ironBoots"}) {
            if (std::ssize(items) == count) break;
            auto* item = New<Artifacts::ArtifactInventoryItem>();
            item->slot = static_cast<int>(items.size());
            item->artifactId = name;
            item->tier = 4;
            items.emplace_back(item);
        }
        banner->SetMmrVisibilityState(true, true, false);
        banner->CreateArtifactSlotsOnBanner(items);
        banners.emplace_back(banner);
    }
    screen->Update();
    m_player.Wait(0.5);
    TakePictureNow("player_banners");
    for (const Ref<UICPlayerBanner>& banner : banners) {
        SCOPED_TRACE(banner->m_artifactMiniIconListing.size());
        const float nameEnd = PixelOf(banner->m_nameText).x +
                              TextMeshS::GetTextSize(banner->m_nameText->m_tmc).x / 2,
                    middle = PixelOf(banner->m_portraitCanvas).x;
        EXPECT_LT(nameEnd, middle - 0.46f * banner->m_portraitCanvas->GetActualHeight());
        const Rect plate = banner->GetRectInScreenSpace(),
                   place = banner->m_leaderPosCanvas->GetRectInScreenSpace(),
                   rating = banner->m_mmrPointsCanvas->GetRectInScreenSpace();
        EXPECT_LE(place.x + place.width, plate.x + plate.width + 0.002f);
        for (const Ref<ArtifactMiniIcon>& icon : banner->m_artifactMiniIconListing) {
            const Rect artifact = icon->GetRectInScreenSpace();
            EXPECT_LE(artifact.x + artifact.width, rating.x + 0.005f);
        }
    }
    screen->DestroyNow();
}

}  // namespace
}  // namespace Brindlemark
