#include "meta/widgets/ItemPicture.h"

#include <climits>
#include <cmath>

#include "battle/units/UnitDatabase.h"
#include "content/I18n.h"
#include "data/Artifacts.h"
#include "data/Commanders.h"
#include "data/Cosmetics.h"
#include "data/Gacha.h"
#include "data/ItemKinds.h"
#include "data/PictureValues.h"
#include "engine/RichText.h"
#include "meta/field/SlideData.h"
#include "meta/widgets/Titles.h"
#include "meta/widgets/TomePicture.h"
#include "meta/widgets/UnitPicture.h"
#include "ui/materials/BMUIConfig.h"

namespace Brindlemark {

using Corbeline::UICBundledFittedTexture;
using Corbeline::UICSpriteFitted;
using enum RelativeTo;
using Kind = ItemKinds;
using Word = ItemKinds::Word;

// --- How large

namespace {

constexpr Word kSeasonPass = "seasonpass";

struct Measure {
    float width = 1, x = 0, y = 0;
    /// How many tens the amount has to be multiplied with until the picture is twice as wide; 0 for ever.
    float growth = 0;
};

/// The first row that fits holds. One without a name is for all of its category, one with an amount for so
/// many and more.
struct Row {
    Word category, name;
    int amount;
    Measure shop, reward;
};
constexpr Row kRows[] = {
    {Kind::BRINDLEMARK, "", 0, {0.85f, 0, -0.05f}, {0.85f, 0, -0.05f}},
    {Kind::PORTRAIT, "", 0, {1.25f, 0.075f, 0.175f}, {1.05f, 0, 0.03f}},
    {Kind::UNIT, "", 0, {0.75f, 0, -0.075f}, {0.875f, 0, -0.4f}},
    {Kind::UNIT_FRAGMENT, "", 0, {0.75f, 0, -0.075f}, {0.875f, 0, -0.4f}},
    {Kind::GACHA, "ShopWagonCosmetic", 0, {1.025f, 0, 0.025f}, {1.025f, 0, 0.025f}},
    {Kind::GACHA, "", 0, {1, 0, -0.05f}, {1, 0, -0.05f}},
    {Kind::TOME, "", 0, {0.775f, 0, -0.085f}, {0.95f, 0, -0.4f}},
    {Kind::TITLE, "", 0, {1, 0, 0.45f}, {1, 0, 0.45f}},
    {Kind::BANNER_BG, "", 0, {1, 0, 0.3f}, {1, 0, 0.3f}},
    {Kind::RANDOM_TOME, "", 0, {0.725f, 0, 0.165f}, {}},
    {Kind::ELIXIR, "", 0, {0.8f}, {0.9f, 0, 0.15f}},
    {Kind::RESOURCE, Kind::RESOURCE_GEM, 0, {1, 0, 0, 7}, {1, 0, 0, 7}},
    {Kind::RESOURCE, Kind::RESOURCE_GOLD, 0, {1.05f, 0, 0.15f, 20}, {1.05f, 0, 0.15f, 20}},
    {Kind::RESOURCE, Kind::RESOURCE_ETERNITE, 0, {0.9f, 0, 0, 20}, {0.9f, 0, 0, 10}},
    {Kind::RESOURCE, Kind::RESOURCE_AUTOROLLS, 0, {0.9f, 0, 0, 20}, {0.9f, 0, 0, 10}},
    {Kind::RESOURCE, Kind::RESOURCE_BONUSRP, 0, {0.9f, 0, 0, 20}, {0.9f, 0, 0, 20}},
    {Kind::RESOURCE, Kind::RESOURCE_COMMANDERXP, 0, {}, {0.9f, 0, 0, 20}},
    {Kind::RESOURCE, Kind::RESOURCE_ARTIFACT_FRAGMENT_RED, 0, {}, {1, 0, 0.1f}},
    {Kind::RESOURCE, Kind::RESOURCE_ARTIFACT_FRAGMENT_GREEN, 0, {}, {1, 0, 0.1f}},
    {Kind::RESOURCE, Kind::RESOURCE_MANA, 0, {}, {0.8f, 0, 0, 8}},
    {Kind::RESOURCE, Kind::RESOURCE_RAID_RATION_PREMIUM, 8, {}, {0.95f, 0, 0.05f}},
    {Kind::RESOURCE, Kind::RESOURCE_RAID_RATION_PREMIUM, 0, {}, {0.85f, 0, -0.05f}},
    {Kind::RESOURCE, Kind::RESOURCE_ENERGY_RATION, 8, {}, {0.95f, 0, 0.05f}},
    {Kind::RESOURCE, Kind::RESOURCE_ENERGY_RATION, 0, {}, {0.85f, 0, -0.05f}},
    {Kind::RESOURCE, Kind::RESOURCE_ETHEREAL_RATION, 8, {}, {0.95f, 0, 0.05f}},
    {Kind::RESOURCE, Kind::RESOURCE_ETHEREAL_RATION, 0, {}, {0.85f, 0, -0.05f}},
    {Kind::RESOURCE, Kind::RESOURCE_SEASON_EXP, 0, {}, {0.99f}},
};

Measure MeasureOf(const GenericItemData& item, ItemUse use) {
    if (item.category == Kind::SKIN) {
        const Data::SkinDataObject* skin = UnitDatabase::GetSkin(item.name);
        if (!skin) return {};
        const Vector2 offset = skin->UiOffset();
        if (use == ItemUse::Shop) return {skin->UiWidthMpl(), offset.x};
        return {skin->UiWidthMpl() * 1.05f, offset.x * 1.05f, offset.y * 1.05f + 0.065f};
    }
    const Word category =
        item.category == Kind::GENERIC_ARTIFACT_FRAGMENT ? Kind::RESOURCE : Word(item.category);
    for (const Row& row : kRows)
        if (row.category == category && (row.name.empty() || row.name == item.name) &&
            item.amount >= row.amount) {
            Measure measure = use == ItemUse::Shop ? row.shop : row.reward;
            if (category == Kind::ELIXIR) {
                const ElixirFit fit(item.name);
                measure.width *= fit.scale;
                measure.x += fit.offset.x;
                measure.y += fit.offset.y;
            }
            return measure;
        }
    return {};
}

// --- Which picture

struct Pile {
    Word resource;
    int amount;
    const char* picture;
};
/// The largest first.
constexpr Pile kPiles[] = {
    {Kind::RESOURCE_GEM, 5000, "shop_bundle_gems_giga"},
    {Kind::RESOURCE_GEM, 3000, "shop_bundle_gems_mega"},
    {Kind::RESOURCE_GEM, 2000, "shop_bundle_gems_huge"},
    {Kind::RESOURCE_GEM, 1000, "shop_bundle_gems_big"},
    {Kind::RESOURCE_GEM, 50, "shop_bundle_gems_medium"},
    {Kind::RESOURCE_GEM, INT_MIN, "shop_bundle_gems_small"},
    {Kind::RESOURCE_GOLD, 15000, "shop_bundle_gold_big"},
    {Kind::RESOURCE_GOLD, 2000, "shop_bundle_gold_medium"},
    {Kind::RESOURCE_GOLD, INT_MIN, "shop_bundle_gold_small"},
    {Kind::RESOURCE_ETERNITE, 1600, "shop_bundle_eternite_big"},
    {Kind::RESOURCE_ETERNITE, 750, "shop_bundle_eternite_medium"},
    {Kind::RESOURCE_ETERNITE, INT_MIN, "shop_bundle_eternite_small"},
    {Kind::RESOURCE_AUTOROLLS, 60, "shop_bundle_charges_big"},
    {Kind::RESOURCE_AUTOROLLS, 30, "shop_bundle_charges_medium"},
    {Kind::RESOURCE_AUTOROLLS, INT_MIN, "shop_bundle_charges_small"},
    {Kind::RESOURCE_BONUSRP, 1000, "shop_bundle_rpb_big"},
    {Kind::RESOURCE_BONUSRP, 600, "shop_bundle_rpb_medium"},
    {Kind::RESOURCE_BONUSRP, INT_MIN, "shop_bundle_rpb_small"},
    {Kind::RESOURCE_RAID_RATION_PREMIUM, 8, "shop_bundle_rationpremium_big"},
    {Kind::RESOURCE_RAID_RATION_PREMIUM, 2, "shop_bundle_rationpremium_medium"},
    {Kind::RESOURCE_RAID_RATION_PREMIUM, INT_MIN, "shop_bundle_rationpremium_small"},
    {Kind::RESOURCE_ETHEREAL_RATION, 8, "shop_bundle_etherealRations_big"},
    {Kind::RESOURCE_ETHEREAL_RATION, 2, "shop_bundle_etherealRations_medium"},
    {Kind::RESOURCE_ETHEREAL_RATION, INT_MIN, "shop_bundle_etherealRations_small"},
    {Kind::RESOURCE_MANA, INT_MIN, "resource_mana"},
};

std::string ChestPicture(const std::string& name, int) {
    const Data::GachaConfigDataObject* chest = UnitDatabase::GetGacha(name);
    return chest ? chest->spriteAssetName : "";
}

std::string ResourcePicture(const std::string& name, int amount) {
    return GetBundleNameAccordingToResourceAmount(name, amount);
}

/// Kinds that one picture shows.
struct Picture {
    Word category;
    bool isBundled;
    std::string (*name)(const std::string& item, int amount);
};
constexpr Picture kPictures[] = {
    {"", false, [](const std::string& name, int) { return name; }},
    {Kind::SKIN, true,
     [](const std::string& name, int) {
         const Data::SkinDataObject* skin = UnitDatabase::GetSkin(name);
         return skin ? skin->uiAssetName : "";
     }},
    {Kind::BRINDLEMARK, true,
     [](const std::string& name, int) { return SlideDataManager::GetSlide(name)->Icon(); }},
    {Kind::PORTRAIT, true,
     [](const std::string& name, int) { return UnitDatabase::GetPortraitAssetName(name); }},
    {Kind::BANNER_BG, true,
     [](const std::string& name, int) {
         const Data::BannerDataObject* banner = UnitDatabase::GetBanner(name);
         return banner ? banner->uiAssetName : "";
     }},
    {Kind::RUNE, true,
     [](const std::string& name, int) {
         const Data::RunesDataObject* rune = UnitDatabase::GetRunesMetaData(name);
         return rune ? rune->uiAssetName : "";
     }},
    {Kind::GACHA, false, ChestPicture},
    {Kind::DAILY_GACHA, false, ChestPicture},
    {Kind::RESOURCE, false, ResourcePicture},
    {Kind::GENERIC_ARTIFACT_FRAGMENT, false, ResourcePicture},
    {Kind::ELIXIR, false, [](const std::string& name, int) { return name; }},
    {Kind::RANDOM_TOME, false, [](const std::string&, int) { return std::string("resource_tome_pile"); }},
    {Kind::RANDOM_RUNE, false, [](const std::string&, int) { return std::string("runes_icon"); }},
    {kSeasonPass, false, [](const std::string&, int) { return std::string("season_badge_premium"); }},
};

const Picture* PictureOf(std::string_view category) {
    const Picture* picture = std::ranges::find(kPictures, category, &Picture::category);
    return picture == std::end(kPictures) ? nullptr : picture;
}

}  // namespace

ItemLook LookOf(const GenericItemData& item, ItemUse use) {
    const Measure measure = MeasureOf(item, use);
    const float tens = item.amount >= 2 ? std::log10(static_cast<float>(item.amount)) : 0;
    return {.category = item.category,
            .name = item.name,
            .amount = item.amount,
            .width = measure.width * (measure.growth > 0 ? 1 + tens / measure.growth : 1),
            .height = use == ItemUse::Shop ? 1.25f : 2.0f,
            .offset = {measure.x, measure.y},
            .level = item.upgradeLevel};
}

std::string GetBundleNameAccordingToResourceAmount(std::string_view resource, int amount) {
    for (const Pile& pile : kPiles)
        if (pile.resource == resource && amount >= pile.amount) return pile.picture;
    const ResourceUIData* look = BMUIConfig::ResourceUIDatas().Find(resource);
    return look ? look->rewardFrameName : "";
}

std::string GetItemFrameName(std::string_view category, const std::string& name, int amount) {
    const Picture* picture = PictureOf(category);
    return picture ? picture->name(name, amount) : "";
}

// --- The widget

void UIItemPicture::Construct(UIComponent* parent, const ItemLook& look) {
    UICanvas::Construct(parent, false, "Item");
    Place({.width = look.width * ParentWidth,
           .height = look.height * ParentWidth,
           .align = {.y = 0},
           .offset = {look.offset.x, look.offset.y, ParentWidth}});
    ShowItem(look);
}

void UIItemPicture::ShowItem(const ItemLook& look) {
    if (look.category == Kind::UNIT || look.category == Kind::UNIT_FRAGMENT) {
        auto* fragment = New<UIUnitFragment>(this, look.name, 0, 1.15f);
        Keep(fragment->m_background.Get());
        Keep(fragment->m_unit.Get());
        Keep(fragment->m_setIcon.Get());
        m_setIcon = fragment->m_setIcon;
    } else if (look.category == Kind::TOME) {
        auto* tome = New<UITomePicture>(this, look.name);
        Keep(tome->m_gem.Get());
        Keep(tome->m_rarityFrame.Get());
        Keep(tome->m_icon.Get());
        Keep(tome->m_uniqueIcon.Get());
    } else if (look.category == Kind::ARTIFACT) {
        ShowArtifact(look.name);
    } else if (look.category == Kind::TITLE) {
        Keep(Add<UICTitleBanner>(this, {.align = {.y = 0}}, UnitDatabase::FindTitle(look.name), look.level));
    } else if (const Picture* picture = PictureOf(look.category)) {
        const std::string name = picture->name(look.name, look.amount);
        if (name.empty()) return;
        if (picture->isBundled) {
            auto* texture = Keep(Add<UICBundledFittedTexture>(this, {.align = {.y = 0}}, name));
            if (look.category == Kind::BANNER_BG) texture->m_part = {0.5f, 0, 0.5f, 1};
            return;
        }
        auto* sprite = Keep(Add<UICSpriteFitted>(this, {.align = {.y = 0}}, SpriteS::GetFrame(name)));
        if (look.category == Kind::GACHA) {
            m_setIcon = UIUnitSetIcon::CreateForGacha(sprite, look.name);
            if (m_setIcon)
                m_setIcon->Place(
                    {.width = 0.3 * ParentWidth, .align = {0, 1}, .offset = {0, -0.1, ParentWidth}});
        } else if (look.category == kSeasonPass) {
            auto* place = Add<UICanvas>(sprite, {.width = 0.85 * ParentWidth,
                                                 .height = 0.6 * ParentHeight,
                                                 .align = {.y = 0},
                                                 .offset = {0, -0.325, ParentHeight}});
            New<Corbeline::UICTextFitted>(place, I18n::Translate(look.name),
                                          BMUIConfig::CategoryTextFontData())
                ->SetFontStyle(Engine::TextStyle::Italic);
        }
    }
}

ElixirFit::ElixirFit(const std::string& elixir) {
    const Artifacts::RaidConsumableMetaData* record = UnitDatabase::GetRaidConsumableMetaData(elixir);
    if (!record) return;
    scale = Data::UiScale(record->values);
    offset = Data::UiOffset(record->values);
}

const char* ArtifactFrameOf(std::string_view rarity) {
    if (rarity == Kind::GOLD) return "artifact_background_mythic";
    return rarity == Kind::SILVER ? "artifact_background_rare" : "artifact_background_common";
}

void UIItemPicture::ShowArtifact(const std::string& id) {
    const Artifacts::ArtifactItemMetaData* artifact = UnitDatabase::GetArtifactItemMetaData(id);
    const std::string rarity = artifact ? artifact->rarity : "";
    auto* place =
        Keep(Add<UICSpriteFitted>(this, {.align = {.y = 0}}, SpriteS::GetFrame(ArtifactFrameOf(rarity))));
    if (!artifact) return;
    const Vector2 offset = Data::UiOffset(artifact->values);
    auto* box =
        Add<UICanvas>(place, {.width = 0.72 * ParentWidth, .height = 0.72 * ParentWidth, .depth = -2});
    Keep(Add<UICBundledFittedTexture>(box,
                                      {.width = Data::UiWidthMpl(artifact->values) * ParentWidth,
                                       .height = 2 * ParentWidth,
                                       .align = {.y = 0},
                                       .offset = {offset.x, offset.y, ParentWidth}},
                                      id + "Icon"));
}

void UIItemPicture::ShowAs(PictureLook look) {
    for (const Handle<UISpriteBase>& sprite : m_sprites)
        if (sprite) Brindlemark::ShowAs(sprite, look);
}

}  // namespace Brindlemark
