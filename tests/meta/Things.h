/*
 * Sets up tests that draw what players can own on several screen sizes. The constructor takes the
 * size from the test's parameter, SetUp puts kThings in force as the rules and makes an empty root
 * canvas, and a test then fills that canvas, mostly place by place through NextPlace. LooksLike
 * lays the canvas out and compares the screen with a picture chosen by the screen's shape. A suite
 * built on ThingsTest has to be instantiated with pairs of width and height, such as
 * kPlayersScreens.
 */
#pragma once

#include "battle/units/UnitDatabase.h"
#include "common/RankLadders.h"
#include "meta/Widgets.h"
#include "support/Picture.h"
#include "ui/draw/UIPainter.h"

namespace Brindlemark {

/// A few things of each kind that players can own.
inline constexpr const char* kThings = R"({
    "units": [{"name": "SpearmanUnit", "defaultSkin": "spearman"}, {"name": "KnightUnit", "defaultSkin": "knight", "baseHealth": 150, "healthGainPerLevel": 0.08, "baseAttackPower": 25, "attackPowerGainPerLevel": 0.08},
              {"name": "GolemUnit", "defaultSkin": "golem"}],
    "groups": [{"name": "Spearmen", "unitName": "SpearmanUnit", "rarity": "bronze"},
               {"name": "Knights", "unitName": "KnightUnit", "rarity": "silver", "slot1Tomes": ["offensive", "defensive", "ability"], "slot2Tomes": ["movement"]},
               {"name": "Golems", "unitName": "GolemUnit", "rarity": "gold"}],
    "skins": [{"skinID": "spearman", "isLive": true, "uiAssetName": "spearman_portrait"},
              {"skinID": "knight", "isLive": true, "uiAssetName": "knight_portrait"},
              {"skinID": "golem", "isLive": true, "uiAssetName": "golem_portrait", "values": {"uiWidth": "1.2"}}],
    "portraits": [{"portraitId": "profileKnight", "isLive": true, "uiAssetName": "profileKnight"},
                  {"portraitId": "profileWitch", "isLive": true, "uiAssetName": "profileWitch"}],
    "banners": [{"bannerId": "plank-banner", "isLive": true, "uiAssetName": "plank-banner"},
                {"bannerId": "linen-banner", "isLive": true, "uiAssetName": "linen-banner"}],
    "titles": [{"titleId": "default", "isLive": true, "titleText": "Recruit"},
               {"titleId": "long", "isLive": true, "titleText": "WWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWW"},
               {"titleId": "league", "isLive": true, "titleText": "Marshal", "values": {"leagueTitle": "true", "leagueId": "silver"}}],
    "tomes": [
        {"tomeId": "sharpBlades", "tomeClass": "offensive", "rarity": "bronze", "isLive": true, "uiAssetName": "sharpBlades", "family": "sharpBlades"},
        {"tomeId": "thickHides", "tomeClass": "defensive", "rarity": "bronze", "isLive": true, "uiAssetName": "thickHides", "family": "thickHides"},
        {"tomeId": "lightBoots", "tomeClass": "movement", "rarity": "silver", "isLive": true, "uiAssetName": "lightBoots", "family": "lightBoots"},
        {"tomeId": "longBows", "tomeClass": "ranged", "rarity": "silver", "isLive": true, "uiAssetName": "longBows", "family": "longBows"},
        {"tomeId": "steadyHands", "tomeClass": "ability", "rarity": "gold", "isLive": true, "uiAssetName": "steadyHands", "family": "steadyHands"},
        {"tomeId": "lastStand", "tomeClass": "offensive", "rarity": "gold", "isLive": true, "unique": true, "uiAssetName": "lastStand", "family": "lastStand"}],
    "artifacts": [{"artifactId": "voidEye", "rarity": "gold"}],
    "gachas": [{"name": "WoodenChest", "spriteAssetName": "season_chest_rare_reward"}],
    "seasonData": {"leagueConfig": {"leagues": [{"name": "Iron", "visuals": {}}, {"name": "Silver", "visuals": {
        "titleDecorationTintColor": "7ec8ff", "titleGradientTopColor": "f4fbff", "titleGradientBottomColor": "7d929f"}}]}},
    "rankMultiplierConfig": {"goldMultiplier": [1, 1, 1.5], "shardMultiplierCommon": [1, 1, 2], "shardMultiplierRare": [1, 1, 3], "shardMultiplierMythic": [1, 1, 4]},
    "unitUpgradeCostConfig": {"maxLevel": 3, "maxCostScaleLevel": 9, "commonFragmentGrowth": 2, "commonGoldGrowth": 2,
        "commonGoldBaseValue": 10, "skillSlotUnlockLevel": [1, 10, 20, 30]}
})";

/// Widgets that show things, on the screens that players have.
class ThingsTest : public WidgetsTest, public testing::WithParamInterface<std::pair<int, int>> {
  protected:
    // The base's constructor has already set 1600 by 900; these values replace that before SetUp
    // runs.
    ThingsTest() { std::tie(m_screenWidth, m_screenHeight) = GetParam(); }

    void SetUp() override {
        WidgetsTest::SetUp();
        UnitDatabase::Initialize();
        // Comes after the base's SetUp, which sets smaller rules of its own, so that kThings is in
        // force when the widgets are made.
        GameRules::Set(kThings);
        // Static, so it outlasts the test; TearDown sets it to 0 for the tests that follow.
        RankLadders::MaxRankCached = 16;
        Corbeline::AssetBundleManager::LoadAssetBundles();
        m_screen = New<UICanvas>(nullptr);
        CameraS::m_mainCamera->m_background = {0.35f, 0.24f, 0.16f, 1};
    }
    void TearDown() override {
        // The canvas is let go before the base destroys the UI and shuts the asset bundles down.
        m_screen = nullptr;
        RankLadders::MaxRankCached = 0;
        UnitDatabase::Shutdown();
        WidgetsTest::TearDown();
    }

    /// The next of equal places from the upper left on, so many in a row.
    UICanvas* NextPlace(int perRow, int rows) {
        // Just the number of places is kept, so a test must pass the same perRow and rows in all
        // its calls and ask for at most perRow * rows places. One more would land below the
        // screen: with 5 rows, row 5 gets 0.5 - 5.5 / 5 = -0.6 of the height.
        const double width = 1.0 / perRow, height = 1.0 / rows;
        // The column is read before m_places++ takes effect. With 10 in a row, a count of 23 gives
        // column 3 in row 2.
        const int column = m_places % perRow, row = m_places++ / perRow;
        // Offsets run from the middle of the screen, upwards positive: in a grid of 10 by 5 the
        // first place is at -0.45 of the width and 0.4 of the height.
        auto* place =
            Add<UICanvas>(m_screen.Get(), {.width = width * ScreenWidth,
                                           .height = height * ScreenHeight,
                                           .offset = {((column + 0.5) * width - 0.5) * ScreenWidth,
                                                      (0.5 - (row + 0.5) * height) * ScreenHeight}});
        // The inner canvas keeps a shape of 1 to 1.25 with some room around it. In 10 by 5 on 1600
        // by 900 the height decides: min(160, 180 / 1.25 = 144) * 0.85 = 122.4. On 1200 by 900 the
        // width does: 120 * 0.85 = 102.
        const double side = std::min(width * m_screenWidth, height * m_screenHeight / 1.25) * 0.85;
        return Add<UICanvas>(place, {.width = side * World, .height = 1.25 * side * World});
    }

    /// The picture is called NAME_tablet on tablets, NAME_phone on phones.
    testing::AssertionResult LooksLike(const std::string& name) {
        m_screen->Update();
        Step(2);
        // 1200 / 900 = 1.33 makes a tablet and 1900 / 900 = 2.11 a phone; 1600 / 900 = 1.78 lies
        // between and gets the plain name.
        const float ratio = static_cast<float>(m_screenWidth) / static_cast<float>(m_screenHeight);
        return PictureTest::LooksLike(name + (ratio < 1.5f ? "_tablet" : ratio > 2 ? "_phone" : ""));
    }

    Ref<UICanvas> m_screen;
    // Starts at 0 in each test, since the test framework makes a new fixture for each.
    int m_places = 0;
    using enum RelativeTo;
};

// One size for each of the three picture names that LooksLike can form.
inline const auto kPlayersScreens =
    testing::Values(std::pair(1600, 900), std::pair(1200, 900), std::pair(1900, 900));

}  // namespace Brindlemark
