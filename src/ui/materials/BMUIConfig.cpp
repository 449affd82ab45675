/*
 * Keeps the game's UI look as data: font colours, icons of currencies, sizes, and colours by era,
 * rarity or item. The constructor fills the table of resources, which the rest of the program
 * reaches through ResourceUIDatas and the configuration that UIManager holds. Frames are looked up
 * when they are first asked for. Values by era mostly go through ByEra and colours by word through
 * Find, and both take a fallback for keys they don't list.
 */
#include "ui/materials/BMUIConfig.h"

#include "common/RankLadders.h"
#include "common/Settings.h"
#include "data/Cosmetics.h"
#include "data/Currencies.h"
#include "data/Definitions.h"
#include "data/ItemKinds.h"
#include "data/Season.h"
#include "ui/core/UIComponent.h"

// Each COLORS entry in the included list becomes the definition of a static member of that name,
// which the class has to declare too. The variable arguments let an entry have several colours
// separated by commas.
#define COLORS(name, ...) const FontColors BMUIConfig::name{__VA_ARGS__};
#include "ui/materials/TextColors.inc"
#undef COLORS

using Brindlemark::RankLadders;

const UIColor BMUIConfig::UnitUpgradeAndDeployFlashColor = "#fffcdb";
const UIColor BMUIConfig::UnitUpgradeBlingEffectColor = "#fffef0";
const UIColor BMUIConfig::UnitUpgradeDefaultBiasColor = "#B4B4B4";

BMUIConfig::BMUIConfig() {
    m_defaultMaterial = m_stoneMaterial;
    for (const Brindlemark::Currency& currency : Brindlemark::CURRENCIES) {
        // Currencies with an empty icon name get no entry, so a name from CURRENCIES may be absent
        // from the table. The pointer itself must not be null, as its first character is read.
        if (*currency.icon)
            m_resourceUIDatas.Set(std::string(currency.name),
                                  {currency.icon, currency.reward, currency.sound, currency.iconScale,
                                   currency.refills, ResourceGemFontColors});
    }
}

OrderedMap<std::string, ResourceUIData>& BMUIConfig::ResourceUIDatas() {
    // The cast isn't checked at run time: m_config must be set and must be a BMUIConfig. Callers
    // get the table itself, so what they change is changed for everybody.
    return static_cast<BMUIConfig&>(*UIManager::m_config).m_resourceUIDatas;
}

Frame* ResourceUIData::GetFrame() {
    // Kept after the first success, so a later change of frameName has no effect. A null result
    // isn't remembered, and the next call looks again.
    if (!singleFrame) singleFrame = SpriteS::GetFrame(frameName);
    return singleFrame;
}

Frame* ResourceUIData::GetRewardFrame() {
    // Stored apart from the other frame, so that asking for one doesn't look up both.
    if (!rewardFrame) rewardFrame = SpriteS::GetFrame(rewardFrameName);
    return rewardFrame;
}

// --- Sizes

float BMUIConfig::BannerWidth() {
    // The setting is read on each call; a caller that keeps the number doesn't notice a change.
    return Corbeline::Settings::isChinaUI ? UIManager::ScaleValueByAspectRatio(0.32f, 0.28f) : 0.3f;
}

float BMUIConfig::BattleMenuProgressBarHeight() {
    return Corbeline::Settings::isChinaUI ? 0.025f : 0.035f;
}

// --- Eras

namespace {

// Eras count from 1, array places from 0: for era 3 the list {0.145f, 0.145f, 0.12f, 0.0775f,
// 0.0775f} gives 0.12, and eras 0 and 6 give the fallback. N follows from the list, so a new era
// needs just one more value. The list and the fallback must have the same type, hence the f on
// both.
template <class T, size_t N>
T ByEra(int era, const T (&values)[N], T other) {
    return era >= 1 && era <= static_cast<int>(N) ? values[era - 1] : other;
}

}  // namespace

std::string BMUIConfig::GetEraBackgroundBanner(int era) {
    // The number isn't limited here: era 7 gives a name ending in era_7, and it is up to the
    // caller that such a picture exists.
    return "ui_seasonal_background_banner_era_" + std::to_string(era);
}

std::array<UIColor, 3> BMUIConfig::GetEraSpecificSeasonOverviewBackgroundColors(int era) {
    // Serves as the first era and as the fallback for unknown ones.
    const std::array<UIColor, 3> winter{"#6b8ab0", "#3f6166", "#202930"};
    return ByEra(era,
                 {winter,
                  {"#996399", "#663f66", "#302130"},
                  {"#6a965d", "#44663f", "#242e1f"},
                  {"#605d96", "#663f51", "#2e1f29"},
                  {"#965d78", "#633f66", "#2e1f2e"}},
                 winter);
}

void BMUIConfig::AdjustSeasonOverviewBannerGraphicsSize(UIComponent* component, int era) {
    // This limit stands apart from the lists for ByEra and has to be raised along with them. Known
    // eras have 0.05 of the parent's height as their third margin, others 0.075 as their fourth.
    const bool isKnown = era >= 1 && era <= 5;
    component->SetMargins({0, 0, isKnown ? 0.05 : 0, isKnown ? 0 : 0.075, RelativeTo::ParentHeight});
}

void BMUIConfig::AdjustShopBannerGraphicsSize(UIComponent* component, int era) {
    component->SetMargins({0, 0, 0, ByEra(era, {0.15, 0.15, 0.1, 0.1, 0.1}, 0.2), RelativeTo::ParentHeight});
}

float BMUIConfig::SeasonOverviewBannerNameYOffset(int era) {
    return ByEra(era, {0.145f, 0.145f, 0.12f, 0.0775f, 0.0775f}, 0.14f);
}

float BMUIConfig::ShopSeasonBannerTextsYOffset(int era) {
    // Values don't fall steadily: era 4 has 0.14, but era 5 has 0.18 again, like era 3. Unknown
    // eras are placed like the first two.
    return ByEra(era, {0.21f, 0.21f, 0.18f, 0.14f, 0.18f}, 0.21f);
}

// --- Colours

namespace {

// Holds views and pointers only, which is enough for literals. A colour string is turned into a
// colour only when its word is found.
struct ColorOf {
    std::string_view word;
    const char* color;
};

// The first match wins, and words must agree exactly, including upper and lower case: "Gold"
// doesn't find "gold" and gets the fallback.
UIColor Find(std::string_view word, std::initializer_list<ColorOf> colors, UIColor other) {
    for (const ColorOf& item : colors) {
        if (item.word == word) return item.color;
    }
    return other;
}

}  // namespace

UIColor BMUIConfig::GetRarityColor(std::string_view rarity) {
    // Differs from all the listed colours, so an unknown rarity shows at once.
    constexpr Color kMagenta{1, 0, 1, 1};
    return Find(rarity, {{"bronze", "#dfccb7"}, {"silver", "#00FFF6"}, {"gold", "#ffae00"}}, kMagenta);
}

std::string BMUIConfig::GetRuneRarityFontColor(int rarity) {
    // Rarities count from 0 here, unlike eras. The limit below is written as a number and has to
    // grow with the list.
    constexpr const char* kColors[] = {"#B6FAFD", "#98FFBB", "#91B7FF", "#F8B3FF", "#FFCB91"};
    return rarity >= 0 && rarity < 5 ? kColors[rarity] : "#FFFFFF";
}

FontColors BMUIConfig::GetTomeClassFontColors(int tomeType) {
    // Types 0 to 5 have a colour of their own and others get white; the second colour is the same
    // for all.
    constexpr const char* kColors[] = {"ff684f", "3bbcff", "29da00", "ffd200", "14e284", "46534e"};
    return {tomeType >= 0 && tomeType < 6 ? kColors[tomeType] : "ffffff", "433F35"};
}

const FontColors& BMUIConfig::GetUnitLevelBadgeFontColors(int level, bool isBoosted) {
    return isBoosted ? BoostedLevelFontColors : SilverLevelFontColors;
}

UIColor BMUIConfig::GetLeagueTitleDecorationTintColor(int league) {
    // The league must be one that RankLadders has colours for, as the result is dereferenced right
    // away.
    return RankLadders::GetLeagueColors(league)->titleDecorationTintColor;
}

UIColor BMUIConfig::GetFragmentFlashColor(std::string_view rarity) {
    // Bronze isn't listed and shares the fallback with unknown words, as it does in the next two
    // functions.
    return Find(rarity, {{"silver", "#FFFFFF"}, {"gold", "#FFE888"}}, "#CFA965");
}

UIColor BMUIConfig::GetItemFlashColor(std::string_view rarity) {
    return Find(rarity, {{"silver", "#E8FFFF"}, {"gold", "#FFEACC"}}, "#fffcdb");
}

UIColor BMUIConfig::GetTomeFlashColor(std::string_view rarity) {
    return Find(rarity, {{"silver", "#E1FFFE"}, {"gold", "FFF9DF"}}, "#FFFFFF");
}

UIColor BMUIConfig::GetResourceFlashColor(std::string_view resource) {
    // Keys are the resources' names as spelled here, with their capitals. A resource that is added
    // elsewhere flashes white until it has a line in this list.
    return Find(resource,
                {{"coins", "#FFF7D7"},
                 {"gems", "#C6FF86"},
                 {"bonusRP", "#FFB3EB"},
                 {"autoRolls", "#C4FBFF"},
                 {"huntCurrency", "#F5D7D4"},
                 {"raidRations", "FFC9FF"},
                 {"energyRations", "FFC9FF"},
                 {"etherealRations", "FFC9FF"},
                 {"premiumRations", "FFFDE6"},
                 {"mana", "FFFDE6"},
                 {"SeasonExp", "E5DA82"}},
                "#FFFFFF");
}

UIColor BMUIConfig::GetBiasColorForArtifact(std::string_view rarity, std::string_view artifact) {
    // Rarity and artifact have to fit together: GiantArtifact is found under bronze, but gives
    // black under gold. An artifact that changes its rarity must move to the other list.
    if (rarity == "bronze")
        return Find(artifact,
                    {{"BurnMasteryArtifact", "A68670"},
                     {"GiantArtifact", "9EADA8"},
                     {"SwarmArtifact", "ABA287"},
                     {"FreezeMasteryArtifact", "8C989A"},
                     {"PlagueMasteryArtifact", "869C89"},
                     {"MCMasteryArtifact", "A3A0A4"},
                     {"TurtlingArtifact", "9AAB73"},
                     {"AntiConditionArtifact", "9E9FB9"}},
                    kBlack);
    if (rarity == "silver")
        return Find(artifact,
                    {{"OrderArtifact", "B29C51"},
                     {"ChaosArtifact", "8CB9CC"},
                     {"NatureArtifact", "7EAB87"},
                     {"ConstructArtifact", "B3D6C7"},
                     {"RingOfUnityArtifact", "ABA472"}},
                    kBlack);
    if (rarity == "gold")
        return Find(artifact,
                    {{"DelayWinConditionArtifact", "737E82"},
                     {"SacrificeArtifact", "BCA1C0"},
                     {"LuckyWinConditionArtifact", "C04837"},
                     {"ControlWinConditionArtifact", "8B758E"}},
                    kBlack);
    // An unknown rarity gives the same black as an unknown artifact, so callers can't tell them
    // apart.
    return kBlack;
}

UIColor BMUIConfig::GetItemBiasColor(const std::string& category, const std::string& item) {
    if (category.empty() || item.empty()) return kWhite;
    // Generic, because the three lookups may return pointers to different types; each needs an
    // effectBiasColor. An item that isn't found gives white.
    const auto colorOf = [](const auto* look) { return look ? UIColor(look->effectBiasColor) : kWhite; };
    if (category == Brindlemark::ItemKinds::BRINDLEMARK)
        return colorOf(Brindlemark::Definitions::GetBattlefield(item));
    if (category == Brindlemark::ItemKinds::PORTRAIT)
        return colorOf(Brindlemark::Definitions::GetPortrait(item));
    if (category == Brindlemark::ItemKinds::SKIN) return colorOf(Brindlemark::Definitions::GetSkin(item));
    // A category without a lookup above gives black, whereas an empty category or an unknown item
    // in a listed one gives white.
    return kBlack;
}
