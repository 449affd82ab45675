#include "base/Guard.h"
#include "common/Settings.h"
#include "data/Gacha.h"
#include "support/GameRules.h"
#include "ui/UITest.h"

namespace {

class StyleSheet : public UITest {};

TEST_F(StyleSheet, AnswersForWordsThatItDoesNotKnow) {
    using C = BMUIConfig;
    EXPECT_EQ(C::GetRarityColor("gold"), UIColor("#ffae00"));
    EXPECT_EQ(C::GetRarityColor("Gold"), (Color{1, 0, 1, 1}));
    EXPECT_EQ(C::GetRarityFontData("legendary").colors.color, C::BronzeRarityFontColors.color);
    EXPECT_EQ(C::GetResourceFlashColor("eternite"), kWhite);
    EXPECT_EQ(C::GetBiasColorForArtifact("gold", "GiantArtifact"), kBlack);
    EXPECT_EQ(C::GetRuneRarityFontColor(5), "#FFFFFF");
    EXPECT_EQ(C::GetTomeClassFontColors(-1).color, "ffffff");
    EXPECT_EQ(C::GetBattleEndResultFontData(2).colors.outline, C::BattleEndDrawColors.outline);
    EXPECT_EQ(C::GetBattleEndResultFontData(7).colors.outline, C::BattleEndWinColors.outline);
    EXPECT_EQ(C::GetEraNameFontData(9).colors.shadow, C::GetEraNameFontData(1).colors.shadow);
    EXPECT_EQ(C::GetEraSpecificSeasonOverviewBackgroundColors(6)[0], UIColor("#6b8ab0"));
    EXPECT_FLOAT_EQ(C::ShopSeasonBannerTextsYOffset(4), 0.14f);
}

TEST_F(StyleSheet, LooksShineInTheirOwnColor) {
    const Brindlemark::GameRules rules;
    Brindlemark::GameRules::Set(
        R"({"skins": [{"skinID": "gilded", "isLive": true, "effectBiasColor": "E8C060"},
                      {"skinID": "plain", "isLive": true}],
            "portraits": [{"portraitId": "witch", "isLive": true, "effectBiasColor": "9A6FC0"}],
            "battlefields": [{"name": "swamp", "isLive": true, "effectBiasColor": "6B7F58"}]})");
    const std::array<const char*, 3> cases[] = {
        {"skin", "gilded", "E8C060"},       {"skin", "plain", "FFFFFF"}, {"portrait", "witch", "9A6FC0"},
        {"brindlemark", "swamp", "6B7F58"}, {"skin", "", "FFFFFF"},      {"banner", "x", "000000"}};
    for (const auto& [category, look, color] : cases)
        EXPECT_EQ(BMUIConfig::GetItemBiasColor(category, look), UIColor(color)) << category << look;
}

TEST_F(StyleSheet, StylesTakeTheMaterialsWhereNothingElseIsSaid) {
    const UIMaterial* stone = UIConfig::StoneMaterial();
    FontData style = UIConfig::GetHeaderFontData();
    EXPECT_EQ(style.colors.color, stone->m_headerFontColors.color) << "stone is the default";
    EXPECT_EQ(style.size, 0.05f);
    EXPECT_TRUE(style.font);
    style = UIConfig::WoodMaterial()->GetHeaderFontData({.size = 0.07f, .colors = FontColors{"ff0000"}});
    EXPECT_EQ(style.colors.color, "ff0000");
    EXPECT_EQ(style.size, 0.07f);

    EXPECT_EQ(BMUIConfig::GetGoldFontData(true).colors.color, "DDBB42") << "darker";
    BMUIConfig::GetCustomFontDataWithOutline("ff0000", "00ff00");
    EXPECT_EQ(BMUIConfig::DefaultWhiteOutlineFontColors.color, "ffffff") << "shared ones stay";
}

TEST_F(StyleSheet, KnowsThePicturesOfResources) {
    ResourceUIData& gems = *BMUIConfig::ResourceUIDatas().Find("gems");
    EXPECT_EQ(gems.rewardFrameName, "resource_gem_pile");
    EXPECT_FLOAT_EQ(gems.scale, 1.05f);
    EXPECT_EQ(gems.GetFrame(), gems.GetFrame()) << "looked up once";
}

TEST_F(StyleSheet, ColorsTitlesByTheirLeague) {
    Brindlemark::GameRules rules;
    Brindlemark::GameRules::Set(R"({"seasonData": {"leagueConfig": {"leagues": [
        {"name": "Iron", "visuals": {"titleGradientTopColor": "#ff0000"}},
        {"name": "Gold", "visuals": {"titleGradientTopColor": "#ffff00", "titleGradientBottomColor": "#aa8800",
                                     "titleDecorationTintColor": "#00ff00"}}]}}})");
    const FontColors colors = BMUIConfig::GetLeagueTitleFontColors(1).colors;
    EXPECT_EQ(colors.gradientTop + colors.gradientBottom, "#ffff00#aa8800");
    EXPECT_EQ(BMUIConfig::GetLeagueTitleDecorationTintColor(1), UIColor("00ff00"));
}

TEST_F(StyleSheet, HasAPictureForEachReward) {
    using Brindlemark::Data::BasicResource;
    Brindlemark::GameRules rules;
    Brindlemark::GameRules::Set(R"({"gachas": [{"name": "WoodenWagon", "spriteAssetName": "wagon_1"}]})");
    const struct {
        const char *name, *chest, *frame;
    } cases[] = {{"gems", "", "resource_diamond"},
                 {"", "WoodenWagon", "wagon_1"},
                 {"", "GlassWagon", "gold"},
                 {"pebbles", "", "gold"}};
    for (const auto& [name, chest, frame] : cases)
        EXPECT_EQ(New<BasicResource>("resource", name, 1, chest)->GetIconFrameName(), frame) << name << chest;
}

}  // namespace
