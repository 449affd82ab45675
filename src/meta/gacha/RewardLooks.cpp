#include "meta/gacha/RewardLooks.h"

#include <algorithm>

#include "base/Text.h"
#include "battle/units/TomeDescription.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroupData.h"
#include "content/I18n.h"
#include "data/Artifacts.h"
#include "data/Commanders.h"
#include "data/Cosmetics.h"
#include "data/Definitions.h"
#include "data/ItemKinds.h"
#include "data/Tomes.h"
#include "data/Units.h"
#include "meta/collection/ItemTooltips.h"
#include "meta/widgets/ItemPicture.h"
#include "meta/widgets/Reward.h"
#include "meta/widgets/Titles.h"
#include "meta/widgets/TomePicture.h"
#include "meta/widgets/UnitPicture.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/FrameworkComponents.h"
#include "ui/widgets/UIRig.h"

namespace Brindlemark {

using enum RelativeTo;
using Corbeline::UICBundledFittedTexture, Corbeline::UICSpriteFitted;

namespace {

enum class Amount { None, InFooter, OnPicture };

/// What cards of a category have.
struct Kind {
    std::string_view category;
    float footerHeight;
    bool hasRarity, hasName;
    Amount amount;
    /// Hardly darker when it lands.
    bool landsBright = false;
    bool hasBadge = true;
};
constexpr Kind kOther{"", 0.15f, true, true, Amount::None};
constexpr Kind kKinds[] = {
    {ItemKinds::RESOURCE, 0.2f, false, false, Amount::InFooter, false, false},
    {ItemKinds::UNIT_FRAGMENT, 0.15f, true, true, Amount::None, true},
    {ItemKinds::TOME, 0.115f, true, true, Amount::OnPicture, true, false},
    {ItemKinds::ELIXIR, 0.115f, false, true, Amount::OnPicture, true, false},
    {ItemKinds::ARTIFACT, 0.115f, true, true, Amount::None, true, false},
    {ItemKinds::RUNE, 0.15f, true, true, Amount::OnPicture},
    {ItemKinds::PORTRAIT, 0.15f, true, false, Amount::None},
    {ItemKinds::TITLE, 0.15f, false, false, Amount::None},
    {ItemKinds::BANNER_BG, 0.15f, false, false, Amount::None},
};

const Kind& KindOf(std::string_view category) {
    const auto kind = std::ranges::find(kKinds, category, &Kind::category);
    return kind == std::end(kKinds) ? kOther : *kind;
}

/// How the light passes. An empty bias is that of the item.
struct Shine {
    std::string_view key, sound, bias;
    float tint, brightness, glow, direction, biasAmount, biasSteepness, length, duration, delay, start, end,
        edge;
};

// By rarity, where the last row stands for all others.
constexpr Shine kItems[] = {
    {"bronze", "/Gacha_ItemBronze", "", 0.8f, 3, 0, -15, 4, 2.25f, 2, 1.5f, 0.4f, -2, 4, 10},
    {"silver", "/Gacha_ItemSilver", "", 0.9f, 3, 0, -15, 3.9f, 2.25f, 2.5f, 1.85f, 0.35f, -2, 4, 10},
    {"", "/Gacha_ItemGold", "", 1, 3, 0, -15, 3.75f, 2.25f, 3, 2.25f, 0.3f, -2, 4, 10},
};
constexpr Shine kTitle = {
    "", "/Gacha_ItemSilver", "CFBA90", 1, 3, 0, -35, 3.75f, 2.25f, 3, 2.25f, 0.3f, -2, 4, 10};
constexpr Shine kFragments[] = {
    {"bronze", "/Gacha_ItemBronze", "", 0.8f, 3, 0, -15, 4, 2.25f, 2, 1.5f, 0.4f, -2, 4, 10},
    {"silver", "/Gacha_ItemSilver", "", 0.8f, 3, 0, -15, 4, 2.25f, 2, 1.85f, 0.4f, -2, 4, 10},
    {"", "/Gacha_ItemGold", "", 0.8f, 3, 0, -15, 4, 2.25f, 2, 2.25f, 0.4f, -2, 4, 10},
};
constexpr Shine kPodiums[] = {
    {"bronze", "", "A89572", 0.8f, 4, 0, -45, 4.5f, 6, 9, 3.75f, 0.55f, -1.25f, 9, 50},
    {"silver", "", "0097C3", 0.8f, 3.8f, 0.1f, -45, 4, 6, 9, 3.75f, 0.55f, -1.25f, 9, 50},
    {"", "", "C37E00", 0.8f, 3.7f, 0.3f, -45, 4, 6, 9, 3.75f, 0.55f, -1.25f, 9, 50},
};
constexpr Shine kTomes[] = {
    {"bronze", "/Gacha_ItemBronze", "E7E7E7", 0.6f, 6, 2, -80, 9, 4.5f, 4, 2, 0.5f, -1.25f, 5, 8},
    {"silver", "/Gacha_ItemSilver", "C6C6C6", 0.6f, 7, 1.5f, -55, 8.5f, 3, 5, 2.95f, 0.5f, -1.25f, 6, 8},
    {"", "/Gacha_ItemGold", "DEDEDE", 0.6f, 8.5f, 1.25f, -70, 8.5f, 3, 9, 3.45f, 0.5f, -1.25f, 7, 8},
};
constexpr Shine kTomeFrames[] = {
    {"silver", "", "C3E1EC", 0.6f, 6, 2, -45, 9, 6, 5, 2.95f, 0.5f, -1.25f, 6, 8},
    {"", "", "D6C423", 0.6f, 5, 1.5f, -45, 6, 6, 5, 3.95f, 0.5f, -1.25f, 6, 8},
};
constexpr Shine kArtifacts[] = {
    {"bronze", "/Gacha_ItemBronze", "", 0.7f, 6, 1.5f, -45, 8.5f, 5, 4, 2.5f, 0.5f, -1.25f, 5, 8},
    {"silver", "/Gacha_ItemSilver", "", 0.9f, 6, 1.5f, -45, 8.5f, 5, 5, 3.25f, 0.5f, -1.25f, 6, 8},
    {"", "/Gacha_ItemGold", "", 1, 6, 1.5f, -45, 8.5f, 5, 6, 3.6f, 0.5f, -1.25f, 6, 8},
};

constexpr std::string_view kGold = "/Reward_Resource_Gold", kKeys = "/Reward_Resource_PortalKeys",
                           kEternite = "/Reward_Resource_Eternite", kPoints = "/Reward_Resource_BonusRp",
                           kRolls = "/Reward_Resource_AutoRolls";
constexpr Shine kResources[] = {
    {"coins", kGold, "FFF94C", 1, 4, 0.75f, -45, 5, 7, 6, 2.5f, 0.4f, -1.25f, 6, 16},
    {"gems", "/Reward_Resource_Gems", "83D938", 1, 9.5f, 0.5f, -45, 10, 7.5f, 9, 2.5f, 0.4f, -1.25f, 9, 16},
    {"bonusRP", kPoints, "FF92FF", 0.8f, 7.5f, 0.5f, -45, 7.5f, 5, 5, 2, 0.5f, -1.25f, 6, 16},
    {"commanderXP", kPoints, "FFFFFF", 0.8f, 7.5f, 0.5f, -45, 7.5f, 5, 5, 2, 0.5f, -1.25f, 6, 16},
    {"autoRolls", kRolls, "A8A8A8", 1, 9, 0, -45, 10, 10, 6, 2, 0.5f, -1.25f, 6, 16},
    {"huntCurrency", kRolls, "C36667", 1, 3.5f, 0, -45, 3.75f, 6, 6, 2, 0.5f, -1.25f, 6, 16},
    {"raidRations", kKeys, "57395E", 0.9f, 3, 0, -45, 10, 3, 6, 2, 0.5f, -1.25f, 6, 16},
    {"energyRations", kKeys, "57395E", 0.9f, 3, 0, -45, 10, 3, 6, 2, 0.5f, -1.25f, 6, 16},
    {"etherealRations", kKeys, "57395E", 0.9f, 3, 0, -45, 10, 3, 6, 2, 0.5f, -1.25f, 6, 16},
    {"premiumRations", kKeys, "DD9737", 0.8f, 12, 0.25f, -45, 12, 8, 6, 2, 0.5f, -1.25f, 6, 16},
    {"eternite", kEternite, "1DB2B2", 0.8f, 4, 0.3f, -45, 4, 7, 9, 2, 0.5f, -1.25f, 9, 16},
    {"blue", kEternite, "628BBE", 0.8f, 4, 0.3f, -45, 4, 7, 9, 2, 0.5f, -1.25f, 9, 16},
    {"green", kEternite, "4AAD81", 0.8f, 4, 0.3f, -45, 4, 7, 9, 2, 0.5f, -1.25f, 9, 16},
    {"red", kEternite, "BC2D3F", 0.8f, 4, 0.3f, -45, 4, 7, 9, 2, 0.5f, -1.25f, 9, 16},
    {"prismatic", kEternite, "BC2D3F", 0.8f, 4, 0.3f, -45, 4, 7, 9, 2, 0.5f, -1.25f, 9, 16},
    {"mana", kGold, "8096AD", 0.9f, 4.9f, 0, -45, 4.8f, 7, 6, 2, 0.5f, -1.25f, 6, 16},
    {"SeasonExp", kGold, "C8B645", 0.8f, 4.9f, 0, -45, 4.8f, 7, 6, 2, 0.5f, -1.25f, 6, 16},
    {"", kGold, "FFF700", 1, 4, 0.5f, -45, 5, 7, 6, 2.5f, 0.4f, -1.25f, 6, 16},
};

/// Of money that a duplicate became.
constexpr Shine kConverted[] = {
    {"gems", "/Reward_Resource_Gems", "83D938", 1, 4.5f, 0.5f, -45, 5, 7.5f, 9, 2.5f, 0.4f, -1.25f, 9, 16},
    {"eternite", kEternite, "1DB2B2", 0.8f, 4, 0.3f, -45, 4, 7, 9, 2, 0.5f, -1.25f, 9, 16},
    {"", "/Gacha_Gold", "FFF94C", 1, 4, 0.75f, -45, 5, 7, 6, 2.5f, 0.4f, -1.25f, 6, 16},
};

template <size_t N>
const Shine& Find(const Shine (&rows)[N], std::string_view key) {
    const auto row = std::ranges::find(rows, key, &Shine::key);
    return row == std::end(rows) ? rows[N - 1] : *row;
}

RewardShine Make(const Shine& s, UIColor color, UIColor itemBias = kWhite) {
    return {s.sound,
            {.color = color,
             .tintAmount = s.tint,
             .brightness = s.brightness,
             .glowiness = s.glow,
             .direction = s.direction,
             .biasColor = s.bias.empty() ? itemBias : UIColor(s.bias),
             .biasAmount = s.biasAmount,
             .biasSteepness = s.biasSteepness,
             .length = s.length,
             .duration = s.duration,
             .delay = s.delay,
             .start = s.start,
             .end = s.end,
             .edgeSteepness = s.edge}};
}

const Data::SkinDataObject* SkinOf(const GenericItemData& item) {
    return item.category == ItemKinds::SKIN ? Definitions::GetSkin(item.name) : DefaultSkinOf(item.name);
}

/// Colours are made for dark grounds, and descriptions stand on paper.
std::string WithoutTags(const std::string& text) {
    std::string plain;
    int depth = 0;
    for (const char c : text) {
        if (c == '<') ++depth;
        if (depth == 0) plain += c;
        if (c == '>' && depth > 0) --depth;
    }
    return plain;
}

void NameTome(RewardLook& look, const GenericItemData& item) {
    const Data::TomeDataObject* tome = Definitions::GetTome(item.name);
    if (!tome) return;
    const std::string name = TomeDescription::GetTranslatedTomeName(item.name, tome->family, tome->tomeLevel);
    size_t first = 0;
    NextCharacter(name, first);
    look.name = ToUpper(name.substr(0, first)) + name.substr(first);
    look.nameColors = BMUIConfig::GetTomeClassFontColors(
        static_cast<int>(UnitGroupData::GetSlotTypeForString(tome->tomeClass)));
}

/// Those that work by themselves belong to the season.
void NameElixir(RewardLook& look, const GenericItemData& item) {
    const Artifacts::RaidConsumableMetaData* elixir = Definitions::GetRaidConsumableMetaData(item.name);
    const bool isSeasonal = IsAutoElixir(item);
    look.category = ToUpper(I18n::Translate(isSeasonal ? "seasonal_elixir_popup_header"
                                                       : "elixir_inventory_description_popup_header"));
    look.name = I18n::Translate("elixir_name_" + item.name);
    if (const std::string* color = elixir ? elixir->values.Find("headerColor") : nullptr) {
        look.nameColors = BMUIConfig::GetBannerNameFontData().colors;
        look.nameColors->color = *color;
    }
    look.description +=
        "\n<size=70%>" + I18n::Translate(isSeasonal ? "seasonal_elixir_description_footer"
                                                    : "elixir_pop_up_description_box_footer_disclaimer");
}

/// "" for what has no name of its own.
std::string NameOf(const GenericItemData& item) {
    const std::string name = I18n::Translate(item.name);
    return name == item.name ? "" : name;
}

}  // namespace

RewardLook RewardLook::Of(const GenericItemData& item, const IBmState& player) {
    const Kind& kind = KindOf(item.category);
    const bool isResource = item.category == ItemKinds::RESOURCE, isRune = item.category == ItemKinds::RUNE;
    const std::string_view medal =
        item.rarity.empty() || isRune ? ItemKinds::BRONZE : std::string_view(item.rarity);
    RewardLook look;
    look.footerHeight = kind.footerHeight;
    look.glow = isResource ? ItemKinds::COMMON : ItemKinds::GetRarityNameForRarityMedal(medal);
    if (kind.hasRarity)
        look.rarity = isRune ? I18n::Translate(item.rarity + "_runes") : RarityInWords(item.category, medal);
    if (isRune) {
        const auto own = ParseEnum<Data::RuneRarity>(item.rarity);
        look.rarityColor = BMUIConfig::GetRuneRarityFontColor(own ? static_cast<int>(*own) : -1);
    }
    look.category = ToUpper(I18n::Translate(isResource ? item.name : item.category));
    if (!isResource && !ItemKinds::IsCosmetic(item.category))
        look.description = WithoutTags(ExplanationOf(item, player).description);
    if (item.category == ItemKinds::TOME) {
        NameTome(look, item);
    } else if (item.category == ItemKinds::ELIXIR) {
        NameElixir(look, item);
    } else if (kind.hasName) {
        look.name = NameOf(item);
    }
    if (kind.landsBright) look.landing = {.saturation = -0.075f, .brightness = -0.25f, .contrast = -0.2f};
    if (item.category == ItemKinds::SKIN) {
        const UnitGroupData* owner = UnitDatabase::GetSkinOwnerGroup(item.name);
        if (owner) look.owner = I18n::Translate(owner->name);
    }
    look.isAmountOnPicture = kind.amount == Amount::OnPicture;
    if (kind.amount != Amount::None)
        look.amount = (look.isAmountOnPicture ? "x" : "+") + std::to_string(item.amount);
    if (kind.hasBadge) look.badge = ToUpper(I18n::Translate("REWARD_ONLY_IN_RUSSIAN_LANGUAGE"));
    return look;
}

RewardLook RewardLook::BriefOf(const GenericItemData& item, const IBmState& player) {
    const RewardLook whole = Of(item, player);
    RewardLook look;
    look.amount = whole.amount;
    look.isAmountOnPicture = whole.isAmountOnPicture;
    look.glow = whole.glow;
    look.landing = whole.landing;
    // Several are heard at once, but for those that are rare there.
    if (item.category != ItemKinds::GACHA && item.category != ItemKinds::UNIT &&
        item.name != ItemKinds::RESOURCE_COMMANDERXP)
        look.volume = 0.65f;
    look.footerHeight = 0.25f;
    return look;
}

RewardShine RewardLook::ShineOf(std::string_view currency) {
    return Make(Find(kConverted, currency), BMUIConfig::GetResourceFlashColor(currency));
}

RewardShine RewardLook::ShineOf(const GenericItemData& item) {
    const std::string& rarity = item.rarity;
    if (item.category == ItemKinds::RESOURCE)
        return Make(Find(kResources, item.name), BMUIConfig::GetResourceFlashColor(item.name));
    if (item.category == ItemKinds::TOME || item.category == ItemKinds::ELIXIR) {
        RewardShine shine = Make(Find(kTomes, rarity), BMUIConfig::GetTomeFlashColor(rarity));
        if (item.category == ItemKinds::ELIXIR)
            shine.sound = rarity == "bronze"   ? "/Gacha_Elixir_Common"
                          : rarity == "silver" ? "/Gacha_Elixir_Rare"
                                               : "/Gacha_Elixir_Mythic";
        return shine;
    }
    const UIColor color = BMUIConfig::GetItemFlashColor(rarity);
    if (item.category == ItemKinds::ARTIFACT)
        return Make(Find(kArtifacts, rarity), color, BMUIConfig::GetBiasColorForArtifact(rarity, item.name));
    if (item.category == ItemKinds::TITLE) return Make(kTitle, color);
    if (item.category != ItemKinds::UNIT_FRAGMENT)
        return Make(Find(kItems, rarity), color, BMUIConfig::GetItemBiasColor(item.category, item.name));
    const Data::SkinDataObject* skin = SkinOf(item);
    return Make(Find(kFragments, rarity), color,
                BMUIConfig::GetItemBiasColor(std::string(ItemKinds::SKIN), skin ? skin->skinID : ""));
}

RewardShine RewardLook::GroundShineOf(const GenericItemData& item) {
    if (item.category == ItemKinds::TOME) {
        const bool isRare = item.rarity == ItemKinds::SILVER;
        RewardShine shine = Make(kTomeFrames[isRare ? 0 : 1], isRare ? "B6FFFA" : "FFE46B");
        shine.middle = isRare ? 1.05f : 1.15f;
        return shine;
    }
    RewardShine shine = Make(Find(kPodiums, item.rarity), BMUIConfig::GetFragmentFlashColor(item.rarity));
    shine.middle = 0.4f;
    return shine;
}

// --- Pictures

namespace {

/// How large pictures are, in widths of their area.
struct PicturePlace {
    std::string_view category, name;
    float width, x, y;
};
constexpr PicturePlace kPictures[] = {
    {ItemKinds::RESOURCE, "gems", 0.7f, 0.01f, -0.1f},
    {ItemKinds::RESOURCE, "premiumRations", 0.85f, 0, -0.1f},
    {ItemKinds::RESOURCE, "mana", 0.75f, 0, -0.1f},
    {ItemKinds::RESOURCE, "commanderXP", 0.85f, 0.035f, -0.05f},
    {ItemKinds::RESOURCE, "SeasonExp", 0.85f, 0.035f, -0.05f},
    {ItemKinds::RESOURCE, "bonusRP", 0.85f, 0.035f, -0.05f},
    {ItemKinds::RESOURCE, "huntCurrency", 0.6f, 0, -0.05f},
    {ItemKinds::RESOURCE, "etherealRations", 0.7f, 0, -0.05f},
    {ItemKinds::RESOURCE, "raidRations", 0.7f, 0, -0.05f},
    {ItemKinds::RESOURCE, "energyRations", 0.7f, 0, -0.05f},
    {ItemKinds::RESOURCE, "autoRolls", 0.7f, 0, -0.05f},
    {ItemKinds::RESOURCE, "", 0.9f, 0, -0.05f},
    {ItemKinds::BRINDLEMARK, "", 0.75f, 0, -0.05f},
    {ItemKinds::PORTRAIT, "", 0.95f, 0.07f, -0.07f},
    {ItemKinds::TITLE, "", 1.6f, 0, 0},
    {ItemKinds::TOME, "", 0.725f, 0, -0.05f},
    {ItemKinds::ELIXIR, "", 0.8f, 0, 0},
    {ItemKinds::RUNE, "", 0.85f, 0, -0.05f},
    {"", "", 1, 0, 0},
};

std::string BundleNameOf(const GenericItemData& item) {
    const auto nameOf = [](const auto* definition) {
        return definition ? definition->uiAssetName : std::string();
    };
    if (item.category == ItemKinds::PORTRAIT) return nameOf(Definitions::GetPortrait(item.name));
    if (item.category == ItemKinds::BANNER_BG) return nameOf(Definitions::GetBanner(item.name));
    if (item.category == ItemKinds::RUNE) return nameOf(Definitions::GetRunesMetaData(item.name));
    return item.category == ItemKinds::BRINDLEMARK ? item.name + "_icon" : "";
}

}  // namespace

bool IsAutoElixir(const GenericItemData& item) {
    const auto* elixir =
        item.category == ItemKinds::ELIXIR ? Definitions::GetRaidConsumableMetaData(item.name) : nullptr;
    return elixir && elixir->elixirType == "auto";
}

RewardPicture AddRewardPicture(UIComponent* area, const GenericItemData& item) {
    const auto row = std::ranges::find_if(kPictures, [&item](const PicturePlace& place) {
        return (place.category.empty() || place.category == item.category) &&
               (place.name.empty() || place.name == item.name);
    });
    const ElixirFit fit(item.category == ItemKinds::ELIXIR ? item.name : "");
    const UIPlace place{.width = row->width * fit.scale * ParentWidth,
                        .offset = {row->x + fit.offset.x, row->y + fit.offset.y, ParentWidth}};
    const auto one = [](UISpriteBase* sprite) { return RewardPicture{sprite, {sprite}}; };
    const std::string_view category = item.category;
    if (category == ItemKinds::TOME) {
        auto* book = Add<UITomePicture>(area, place, item.name);
        RewardPicture picture{book, {book->m_gem}};
        if (book->m_rarityFrame) picture.sprites.emplace_back(book->m_rarityFrame);
        picture.sprites.emplace_back(book->m_icon);
        if (book->m_uniqueIcon) picture.sprites.emplace_back(book->m_uniqueIcon);
        return picture;
    }
    if (category == ItemKinds::ARTIFACT) {
        auto* whole = Add<UICanvas>(area, {.width = 0.64 * ParentWidth, .height = 1 * OwnWidth});
        return {whole, New<UIItemPicture>(whole, item)->m_sprites};
    }
    if (IsAutoElixir(item)) {
        auto* whole = Add<UICanvas>(area, {.width = 0.9 * ParentWidth, .height = 1 * OwnWidth});
        New<UIRig>(whole, item.name + "_Template", "Character", "Idle", true, 0.0f);
        auto* light = New<UICSpriteFitted>(whole, SpriteS::GetFrame(item.name));
        light->Hide();  // effects work on it
        return {whole, {light}};
    }
    const Data::GachaConfigDataObject* chest =
        category == ItemKinds::GACHA ? Definitions::GetGacha(item.name) : nullptr;
    if (chest) {
        auto* whole = Add<UICanvas>(area, {.height = 0.75 * OwnWidth});  // its picture stands on the ground
        return {whole, New<UIItemPicture>(whole, LookOf(*chest, {}).picture)->m_sprites};
    }
    if (category == ItemKinds::TITLE)
        return one(Add<UICTitleBanner>(area, place, Definitions::FindTitle(item.name), item.upgradeLevel));
    if (category == ItemKinds::SKIN) {
        auto* unit = New<UIUnitPicture>(area, SkinOf(item), 0.8f);
        unit->SetAlign(0.5f, 0.55f);
        return one(unit);
    }
    if (category == ItemKinds::UNIT) {
        auto* podium = Add<UICUnitPodiumLayout>(
            area, {.width = 0.8 * ParentWidth, .height = 2 * OwnWidth, .align = {.y = 0}}, item.rarity, 1);
        return {podium, {New<UIUnitPicture>(podium->m_unitCanvas, SkinOf(item))}};
    }
    if (category == ItemKinds::UNIT_FRAGMENT) return one(New<UIUnitPicture>(area, SkinOf(item)));
    if (const std::string bundle = BundleNameOf(item); !bundle.empty())
        return one(Add<UICBundledFittedTexture>(area, place, bundle));
    if (category != ItemKinds::RESOURCE)
        return one(Add<UICSpriteFitted>(area, place, SpriteS::GetFrame(item.name)));
    const ResourceUIData* look = BMUIConfig::ResourceUIDatas().Find(item.name);
    return one(Add<UICSpriteFitted>(
        area, place,
        SpriteS::GetFrame(look ? look->rewardFrameName
                               : GetBundleNameAccordingToResourceAmount(item.name, item.amount))));
}

}  // namespace Brindlemark
