/*
 * Turns rows of TextStyles.inc and a set of hand-written choices into FontData. The macros below
 * make one method of a row, while the written-out methods pick their colours by a number or a
 * word, or take them from the caller. Nearly all of them end in a helper such as Header(), which
 * passes size and colours as FontChanges to UIConfig, where the default material fills in the
 * rest. UIManager::m_config must therefore be set before these styles are asked for. A few build
 * their FontData directly and depend on LocalizedFontManager alone.
 */
#include "common/RankLadders.h"
#include "content/LocalizedFontManager.h"
#include "data/Season.h"
#include "ui/draw/DebugDraw.h"
#include "ui/materials/BMUIConfig.h"

using Brindlemark::RankLadders;
using Corbeline::LocalizedFontManager;

namespace {

// What the table names.

FontData Header(float size, const FontColors& colors) {
    // A size of 0 means "keep the material's own", so Header(0, colors) changes only the colours.
    // These replace the material's colours as a whole; nothing of its shadow or outline shines
    // through.
    return UIConfig::GetHeaderFontData(nullptr, {.size = size, .colors = colors});
}
FontData SubHeader(float size, const FontColors& colors) {
    return UIConfig::GetSubHeaderFontData(nullptr, {.size = size, .colors = colors});
}
FontData Body(float size, const FontColors& colors) {
    return UIConfig::GetBodyFontData(nullptr, {.size = size, .colors = colors});
}
/// Small texts in the font of headers.
FontData SmallHeader(float size, const FontColors& colors) {
    // The material would use the body font here, so the header font has to be named; a size of 0
    // still gives the material's small size.
    return UIConfig::GetSmallFontData(
        nullptr, {.font = LocalizedFontManager::HeaderFont(), .size = size, .colors = colors});
}
/// Texts as large as headers, in the other font.
FontData HeaderSizedBody(float size, const FontColors& colors) {
    return UIConfig::GetHeaderFontData(
        nullptr, {.font = LocalizedFontManager::BodyFont(), .size = size, .colors = colors});
}

/// A share of the way to a grey; transparent colours become more opaque.
std::string TowardsGrey(UIColor color, float grey, float share) {
    // With grey 0.1 and share 0.15 a channel of 1 becomes 0.865 and an alpha of 0.5 becomes 0.575,
    // as the grey is opaque.
    return DebugDraw::ColorToHex(Lerp(color, Color{grey, grey, grey, 1}, share));
}

// Carries over just the main colour and the shadow's colour. Outline and gradient end up empty,
// and the shadow's direction and dilation return to the defaults of FontColors.
FontColors Darkened(const FontColors& colors) {
    return {TowardsGrey(colors.color, 0.1f, 0.15f), TowardsGrey(colors.shadow, 0.1f, 0.15f)};
}

// Returns a reference to one of its arguments, so a temporary passed in must be used within the
// same expression. An index below 0 or past the end gets the last argument, which is why callers
// put their fallback there.
template <class... Colors>
const FontColors& Choose(int index, const Colors&... colors) {
    const FontColors* const choices[] = {&colors...};
    return *choices[index >= 0 && index < static_cast<int>(sizeof...(colors)) ? index
                                                                              : sizeof...(colors) - 1];
}

// "bronze" isn't tested for: it gets the last colours together with words that aren't known.
const FontColors& ByRarity(std::string_view rarity, const FontColors& silver, const FontColors& gold,
                           const FontColors& other) {
    return rarity == "silver" ? silver : rarity == "gold" ? gold : other;
}

}  // namespace

// The row's text is pasted into the method, so its size and colours are evaluated at each call and
// not at start-up. A comma within braces would split a macro argument; one within parentheses
// wouldn't.
#define STYLE(name, base, size, colors) \
    FontData BMUIConfig::name() {       \
        return base(size, colors);      \
    }
// The row also names the parameter, and this name must be the same for both uses of it. True takes
// the first colours, false the others.
#define CHOICE(name, condition, base, size, colors, otherColors) \
    FontData BMUIConfig::name(bool condition) {                  \
        return base(size, condition ? colors : otherColors);     \
    }
#include "ui/materials/TextStyles.inc"
#undef STYLE
#undef CHOICE

// Tiers 1 to 3 become indices 0 to 2; tier 0 becomes -1 and so gets BannerTitleColors, as does 4.
FontData BMUIConfig::GetBannerTitleFontData(int tier) {
    return Header(0.05f, Choose(tier - 1, BannerTitleTier1Colors, BannerTitleTier2Colors,
                                BannerTitleTier3Colors, BannerTitleColors));
}

// 1 and 2 become indices 0 and 1. A 3 lands on the win by its index, a 0 because it is out of
// range.
FontData BMUIConfig::GetBattleEndResultFontData(int endResult) {
    return Header(0.13f, Choose(endResult - 1, BattleEndLoseColors, BattleEndDrawColors, BattleEndWinColors));
}

FontData BMUIConfig::GetUnitLevelFontData(int unitLevel, bool isBoosted) {
    return Header(0, GetUnitLevelBadgeFontColors(unitLevel, isBoosted));
}

FontData BMUIConfig::GetTomeDescriptionTomeClassTextFontData(int tomeType) {
    return Header(0, GetTomeClassFontColors(tomeType));
}

FontData BMUIConfig::GetRarityFontData(std::string_view rarity) {
    return Header(0, ByRarity(rarity, SilverRarityFontColors, GoldRarityFontColors, BronzeRarityFontColors));
}

FontData BMUIConfig::GetShopRarityFontData(std::string_view rarity) {
    return Header(0, ByRarity(rarity, ShopSilverRarityFontColors, ShopGoldRarityFontColors,
                              ShopBronzeRarityFontColors));
}

// --- Seasons and their eras

FontData BMUIConfig::GetSeasonRewardTitleFontData(int colorIndex) {
    return Header(0,
                  Choose(colorIndex, SeasonRewardTitleLight, SeasonRewardTitleTinted, SeasonRewardTitleDark));
}

FontData BMUIConfig::GetSeasonChestItemMultiplierFontData(int colorIndex) {
    return Header(0, Choose(colorIndex, SeasonOverviewRewardsCountColor,
                            SeasonOverviewRewardsCountColorTinted, SeasonOverviewRewardsCountColorDarkened));
}

// The steps are shifted against those of the item multiplier: index 0 already has the darkened
// colours here, and the locked ones come last.
FontData BMUIConfig::GetSeasonChestMmrThresholdFontData(int colorIndex) {
    return Header(0, Choose(colorIndex, SeasonOverviewRewardsCountColorDarkened,
                            SeasonOverviewRewardsCountColorTinted, SeasonOverviewRewardsCountColorLocked));
}

FontData BMUIConfig::GetEraNameFontData(int eraNumber) {
    static constexpr struct {
        const char *dark, *top, *bottom;
    } kEras[] = {{"#003673", "#0edfff", "#c5eaff"}, {"#35005d", "#736cfa", "#ffcbb9"},
                 {"#113f31", "#a8aa00", "#97f756"}, {"#321038", "#f3e2ff", "#f3e2ff"},
                 {"#290b39", "#fe42ce", "#ffeb55"}, {"#450d02", "#fCf291", "#a8531f"}};
    // Eras count from 1 and the array from 0; a number outside 1 to 6 gets the colours of era 1.
    // Era 4 has the same colour at top and bottom, so its gradient is flat.
    const auto& era = kEras[eraNumber >= 1 && eraNumber <= 6 ? eraNumber - 1 : 0];
    // The values follow the order of the fields in FontColors: the dark colour is both shadow and
    // outline, and the outline's width, left out at the end, stays 0.2.
    return {LocalizedFontManager::HeaderFont(),
            1,
            {"", era.dark, era.dark, era.top, era.bottom, {0, -0.05f}, 0.5f}};
}

Color BMUIConfig::GetEraThemeColor() {
    return UIColor("#764ab9");  // of the ribbon below the era's name
}

FontData BMUIConfig::GetEraThemedTextFontData() {
    // The shadow comes from era 4, whatever era is on. It goes three quarters of the way to near
    // black, while the theme colour goes two fifths of the way to a middle grey: its blue falls
    // from about 0.73 to 0.68.
    const std::string shadow = GetEraNameFontData(4).colors.shadow;
    return Header(0, {TowardsGrey(GetEraThemeColor(), 0.6f, 0.4f), TowardsGrey(shadow, 0.05f, 0.75f)});
}

// --- In colours that the caller chooses

FontData BMUIConfig::GetToolTipHeaderFontData(std::string color) {
    return Header(0, {std::move(color)});
}

FontData BMUIConfig::GetToolTipContentFontData(std::string color) {
    return Header(0.03f, {std::move(color)});
}

FontData BMUIConfig::GetLeagueTopPercentFontData(std::string color) {
    return HeaderSizedBody(0, {std::move(color), "#000000"});
}

FontData BMUIConfig::GetLeagueTitleFontColors(int leagueNumber) {
    const auto* visuals = RankLadders::GetLeagueColors(leagueNumber);
    return GetCustomFontDataWithGradient(visuals->titleGradientTopColor, visuals->titleGradientBottomColor);
}

FontData BMUIConfig::GetCustomFontDataWithGradient(std::string topColor, std::string botColor) {
    // A copy, as the named colours are shared constants. HasGradient() holds only if both colours
    // have text.
    FontColors colors = DefaultWhiteOutlineFontColors;
    colors.gradientTop = std::move(topColor);
    colors.gradientBottom = std::move(botColor);
    return Header(0, colors);
}

FontData BMUIConfig::GetCustomFontDataWithOutline(std::string main, std::optional<std::string> outline) {
    FontColors colors = DefaultWhiteOutlineFontColors;
    colors.color = std::move(main);
    // No value keeps the base's outline, whereas an empty string replaces it and so leaves the
    // text without one.
    if (outline) colors.outline = std::move(*outline);
    return Header(0, colors);
}

FontData BMUIConfig::GetCustomFontDataWithOutlineAndShadow(std::string main, float shadowY,
                                                           std::optional<std::string> outline,
                                                           std::optional<std::string> shadow) {
    FontColors colors = DefaultWhiteOutlineFontColors;
    colors.color = std::move(main);
    if (outline) colors.outline = std::move(*outline);
    if (shadow) colors.shadow = std::move(*shadow);
    // Replaces the sideways part as well. The measure is the font size, and a negative y, as in
    // the default of -0.035, moves the shadow down.
    colors.shadowDirection = {0, shadowY};
    return Header(0, colors);
}

FontData BMUIConfig::GetCustomGradientFontDataWithOutlineAndShadow(std::string topColor, std::string botColor,
                                                                   float shadowY) {
    FontColors colors = DefaultWhiteWithOutlineAndShadowColors;
    colors.gradientTop = std::move(topColor);
    colors.gradientBottom = std::move(botColor);
    colors.shadowDirection = {0, shadowY};
    return Header(0, colors);
}

// --- Others

FontData BMUIConfig::TextOnlyPopUpMessageFont() {
    // Passes the material by: the size of 1 is final, and restyling the default material doesn't
    // reach this text.
    return {LocalizedFontManager::HeaderFont(), 1, TextOnlyMessageFontColors};
}

FontData BMUIConfig::GachaWagonTimerFontData() {
    // Digits of equal width keep a running timer from shifting sideways.
    return {LocalizedFontManager::MonospacedFont(), 1, CampGachaFontColors};
}

FontData BMUIConfig::GetAdSequenceTimerFontData() {
    return {LocalizedFontManager::MonospacedFont(), 0.05f, SkillRemoveButtonsTextColor};
}
