#include "meta/collection/ItemTooltips.h"

#include <algorithm>

#include "base/Text.h"
#include "battle/units/TomeDescription.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitFactions.h"
#include "battle/units/UnitGroupData.h"
#include "common/BmState.h"
#include "content/I18n.h"
#include "data/Artifacts.h"
#include "data/Currencies.h"
#include "data/Definitions.h"
#include "data/Gacha.h"
#include "data/GameConfig.h"
#include "data/ItemKinds.h"
#include "data/Player.h"
#include "data/Tomes.h"
#include "meta/artifacts/ArtifactTexts.h"
#include "meta/offers/RollOfferState.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/shop/ChestContents.h"
#include "meta/shop/ContentPreviews.h"
#include "meta/widgets/Reward.h"
#include "meta/widgets/ScreenOf.h"
#include "ui/materials/BMUIConfig.h"

namespace Brindlemark {

namespace {

using Line = ItemExplanation::Line;

std::string Translated(std::string_view key, const std::vector<Any>& arguments = {}) {
    return I18n::Translate(key, arguments);
}
/// "" for a text that isn't there, since players would read its key.
std::string IfTranslated(const std::string& key) {
    const std::string text = Translated(key);
    return text == key ? "" : text;
}

/// Things that are still to be drawn by chance.
struct Known {
    std::string_view category, name;
    const char *header, *color, *description;
};
constexpr Known kKnown[] = {
    {"resource", "elixir", "elixir", "#e87451", ""},
    {"randomElixir", "", "raid_consumables_equip_view_header", "#ea8cff",
     "raid_consumables_shop_tooltip_description"},
    {"artifactFragment", "", "resource_fragments_general", "#7af5b4", "fragments_shop_tooltip_description"},
    {"randomArtifact", "", "Artifacts", "#7af5b4", "artifacts_tooltip_description_contains_all"},
    {"randomRune", "", "rune_shop_tooltip_header", "#A259FF", "rune_shop_tooltip_description"},
};

ItemExplanation Explain(std::string_view category, std::string_view name) {
    const Currency* currency = category == ItemKinds::RESOURCE ? FindCurrency(name) : nullptr;
    if (currency && *currency->description)
        return {{{Translated(name), currency->color}}, IfTranslated(currency->description)};
    const auto known = std::ranges::find_if(kKnown, [&](const Known& row) {
        return row.category == category && (row.name.empty() || row.name == name);
    });
    if (known == std::end(kKnown)) {
        const std::string shown = category == ItemKinds::RESOURCE ? IfTranslated(std::string(name)) : "";
        return shown.empty() ? ItemExplanation{} : ItemExplanation{{{shown, "#FFBA00"}}};
    }
    return {{{Translated(known->header), known->color}}, IfTranslated(known->description)};
}

Line RarityLine(std::string_view category, std::string_view rarity, int count = 1) {
    return {RarityInWords(category, rarity, count), BMUIConfig::GetRarityColor(rarity)};
}

ItemExplanation ExplainUnit(const GenericItemData& item) {
    const UnitGroupData* group = UnitDatabase::GetUnitGroup(item.name);
    if (!group) return {};
    constexpr int kMany = 2;  // its name is a plural, too
    return {{RarityLine(item.category, group->rarity, kMany),
             {Translated(group->name)},
             {UnitFactionHelpers::UnitFactionBitmapToLocalizedString(group->unitFactionBitmap), "#e3e2cf"}},
            IfTranslated(group->name + "Description")};
}

ItemExplanation ExplainElixir(const GenericItemData& item) {
    const Artifacts::RaidConsumableMetaData* elixir = Definitions::GetRaidConsumableMetaData(item.name);
    if (!elixir) return {};
    const std::string* color = elixir->values.Find("headerColor");
    return {{{Translated("elixir_name_" + item.name), color ? UIColor(*color) : UIColor(kWhite)}},
            Translated("elixir_description_" + item.name,
                       {ArtifactDescriptionTextFormatting::FormatDescriptionVal(elixir->mainGameplayValue,
                                                                                elixir->valueUIType) +
                        ArtifactDescriptionTextFormatting::UnitOf(elixir->valueUIType)})};
}

/// The numbers are those that the tome alone gives.
ItemExplanation ExplainTome(const GenericItemData& item) {
    constexpr int kMostNumbers = 10;
    const Data::TomeDataObject* tome = Definitions::FindTome(item.name);
    if (!tome) return {};
    const std::string key = TomeDescription::GetTranslationKeyForTomeDependingOnContext(item.name, nullptr);
    const std::string form = TomeDescription::GetTranslatedTomeDescription(key, tome->family);
    std::vector<std::string> numbers;
    for (int stat = 0; stat < kMostNumbers && form.find("{" + IntText(stat) + "}") != std::string::npos;
         ++stat) {
        for (std::string& number :
             TomeDescription::ListTomeParametersForStat(stat, "", item.name, nullptr, {}, 0, true))
            numbers.push_back(std::move(number));
    }
    numbers.resize(kMostNumbers);
    std::string text = TomeDescription::GetTranslatedTomeDescription(key, tome->family, numbers);
    std::ranges::replace(text, '|', '\n');
    const auto kind = UnitGroupData::GetSlotTypeForString(tome->tomeClass);
    return {{{TomeDescription::GetTranslatedTomeName(item.name, tome->family, tome->tomeLevel),
              BMUIConfig::GetTomeClassFontColors(static_cast<int>(kind)).color}},
            text};
}

/// What it does in the player's hands, or when it is new.
ItemExplanation ExplainArtifact(const GenericItemData& item, const IBmState& player) {
    const Artifacts::ArtifactItemMetaData* kind = Definitions::GetArtifactItemMetaData(item.name);
    if (!kind) return {};
    const Ref<Artifacts::ArtifactInventoryItem>* own =
        player.m_inventory->m_playerArtifactDictionary.Find(item.name);
    const Ref<Artifacts::ArtifactInventoryItem> shown =
        own ? own->Get() : New<Artifacts::ArtifactInventoryItem>();
    return {{RarityLine(item.category, kind->rarity), {Translated(item.name)}},
            kind->primaryEffect ? ArtifactDescriptionTextFormatting::MainEffect(*kind, *shown, false) : ""};
}

/// Without a pack they may be of any rarity.
ItemExplanation ExplainTomePack(const Data::GachaConfigDataObject* pack) {
    const char* rarity = !pack                                ? ""
                         : pack->AllEntriesGuaranteedCommon() ? "bronze"
                         : pack->AllEntriesGuaranteedRare()   ? "silver"
                         : pack->AllEntriesGuaranteedMythic() ? "gold"
                                                              : "";
    // A header for each, as for those of any rarity.
    static constexpr const char* kHeaders[] = {"skill_tomes", "skill_tomes_common", "skill_tomes_rare",
                                               "skill_tomes_mythic"};
    const int value = ItemKinds::GetRarityValue(rarity);
    return {{{Translated(kHeaders[value]), value > 0 ? BMUIConfig::GetRarityColor(rarity) : UIColor(kWhite)}},
            Translated("powerstone_shop_tooltip_description") + "\n" +
                Translated("powerstone_additional_info_text")};
}

/// Looks have a word for what they are; those of units also tell whose they are.
ItemExplanation ExplainLook(const GenericItemData& item) {
    ItemExplanation explanation;
    // What all players begin with has no rarity.
    if (item.category != ItemKinds::BANNER_BG && !item.rarity.empty())
        explanation.lines.push_back(RarityLine(item.category, item.rarity));
    explanation.lines.push_back({Translated(item.category)});
    if (item.category != ItemKinds::SKIN) return explanation;
    if (const std::string name = IfTranslated(item.name); !name.empty()) explanation.lines.push_back({name});
    if (const UnitGroupData* group = UnitDatabase::GetSkinOwnerGroup(item.name))
        explanation.lines.push_back({Translated(group->name)});
    return explanation;
}

/// Raids bring better ones with more stars.
ItemExplanation ExplainRandomArtifact(int stars) {
    ItemExplanation explanation = Explain("randomArtifact", "");
    const ArtifactRewardConfig* rules = GameConfig::m_artifactRewardConfig;
    if (stars < 0 || !rules || rules->ContainMythics(stars)) return explanation;
    const bool hasRares = rules->ContainRares(stars);
    explanation.description = Translated(hasRares ? "artifacts_tooltip_description_contains_rares"
                                                  : "artifacts_tooltip_description_only_commons");
    if (const int* from = rules->artifactStarRatingUnlock.Find(hasRares ? "gold" : "silver"))
        explanation.description +=
            "\n" + Translated(hasRares ? "artifacts_tooltip_additional_text_for_mythic_artifacts"
                                       : "artifacts_tooltip_additional_text_for_rare_artifacts",
                              {*from});
    return explanation;
}

/// In an offer, or wherever else its name and rank aren't seen.
ItemExplanation ExplainChest(const Data::GachaConfigDataObject& chest, const RewardSource& source,
                             const IBmState& player) {
    const auto& entries = chest.gachaEntries;
    if (entries.empty()) return {};
    const Data::GachaEntryDataObject& first = *entries.front();
    const bool isCosmetic = ItemKinds::IsCosmeticWagon(&chest);
    if (isCosmetic && entries.size() == 1 && !first.name.empty()) {
        GenericItemData look(first.category, first.name, 0, 1);
        look.InitializeRarity();
        return ExplanationOf(look, player);
    }
    if (ItemKinds::IsPowerstonePack(&chest)) return ExplainTomePack(&chest);
    if (ItemKinds::IsRunePack(&chest)) return Explain(ItemKinds::RANDOM_RUNE, "");
    if (ItemKinds::IsElixirPack(&chest)) return Explain("randomElixir", "");
    if (ItemKinds::IsArtifactFragmentPack(&chest)) return Explain(ItemKinds::GENERIC_ARTIFACT_FRAGMENT, "");
    if (first.category == ItemKinds::ARTIFACT) return ExplainRandomArtifact(source.stars);

    ItemExplanation explanation{.chest = &chest, .rank = source.rank};
    if (!isCosmetic) explanation.lines.push_back({Translated("rank_requirement_rank_only", {source.rank})});
    explanation.lines.push_back({Translated(chest.name)});
    return explanation;
}

}  // namespace

std::string RarityInWords(std::string_view category, std::string_view rarity, int count) {
    // Russian has other words for battlefields, which are neuter.
    return I18n::Translate(std::string(ItemKinds::GetRarityNameForRarityMedal(rarity)) +
                               (category == ItemKinds::BRINDLEMARK ? "_field" : ""),
                           {count});
}

ItemExplanation ExplanationOfResource(std::string_view name) {
    return Explain(ItemKinds::RESOURCE, name);
}

ItemExplanation ExplanationOf(const GenericItemData& item, const IBmState& player, int chestRank) {
    const std::string_view category = item.category;
    if (category == ItemKinds::UNIT || category == ItemKinds::UNIT_FRAGMENT) return ExplainUnit(item);
    if (category == ItemKinds::ELIXIR) return ExplainElixir(item);
    if (category == ItemKinds::TOME) return ExplainTome(item);
    if (category == ItemKinds::ARTIFACT) return ExplainArtifact(item, player);
    if (category == ItemKinds::RANDOM_TOME) return ExplainTomePack(Definitions::GetGacha(item.name));
    for (const std::string_view look :
         {ItemKinds::SKIN, ItemKinds::PORTRAIT, ItemKinds::BRINDLEMARK, ItemKinds::BANNER_BG}) {
        if (category == look) return ExplainLook(item);
    }
    if (category == ItemKinds::GACHA || category == ItemKinds::DAILY_GACHA) {
        const Data::GachaConfigDataObject* chest = Definitions::GetGacha(item.name);
        const int rank = chestRank > 0 ? chestRank : player.m_playerData->rank;
        return chest ? ExplainChest(*chest, {.rank = rank}, player) : ItemExplanation{};
    }
    return Explain(category, item.name);
}

ItemExplanation ExplanationOf(const Data::GachaConfigDataObject& chest, const RewardSource& source,
                              const IBmState& player) {
    const auto& entries = chest.gachaEntries;
    const bool isMoney = !entries.empty() && std::ranges::all_of(entries, [](const auto& entry) {
        return entry->category == ItemKinds::RESOURCE;
    });
    if (isMoney) return Explain(ItemKinds::RESOURCE, entries.front()->name);
    ItemExplanation explanation = ExplainChest(chest, source, player);
    if (explanation.chest) explanation.lines.clear();
    return explanation;
}

// --- The touch area

void UICGenericItemTooltipHandler::Construct(UIComponent* icon, const GenericItemData& item, int chestRank) {
    Construct(icon, ExplanationOf(item, *ScreenOf(*icon), chestRank));
}

void UICGenericItemTooltipHandler::Construct(UIComponent* icon, ItemExplanation explanation) {
    UICanvas::Construct(icon, !explanation.IsEmpty(), "ToolTipHandler");
    SetRogue();
    m_explanation = std::move(explanation);
    SetHitAction({this, &UICGenericItemTooltipHandler::CreateTooltip});
}

void UICGenericItemTooltipHandler::CreateTooltip() {
    auto* tooltip = New<UICToolTipCustomizable>(this);
    for (const ItemExplanation::Line& line : m_explanation.lines)
        tooltip->AddHeader(line.text, line.color);
    if (!m_explanation.description.empty()) tooltip->AddText(m_explanation.description);
    if (m_explanation.chest) AddContents(tooltip);
    tooltip->Open();
}

/// With a way to the chances.
void UICGenericItemTooltipHandler::AddContents(UICToolTipCustomizable* tooltip) {
    using enum RelativeTo;
    const Ref<const Data::GachaConfigDataObject> chest = m_explanation.chest;
    UIComponent* list = tooltip->m_contentList;
    if (!ItemKinds::IsCosmeticWagon(chest)) {
        // A single draw has at most two rows.
        const double rows = chest->gachaEntries.size() == 1 ? 2.2 : 4.5;
        AddChestContents(
            Add<UICanvas>(list, {.width = 1 * ParentWidth, .height = 0.138 * rows * OwnWidth, .depth = -2}),
            *chest, m_explanation.rank, 1, rows);
    }
    const Ref<BmState> screen = ScreenOf(*this);
    // An offer of the search for an opponent doesn't wait.
    if (!screen || dynamic_cast<RollOfferState*>(screen.Get())) return;
    auto* preview = Add<UIPreviewButton>(
        Add<UICanvas>(list, {.width = 1 * ParentWidth, .height = 0.12 * OwnWidth, .depth = -4}),
        {.width = 1 * OwnHeight, .align = {.x = 1}}, chest->name, m_explanation.rank);
    preview->SetHitAction({tooltip, [tooltip, screen, chest, rank = m_explanation.rank] {
                               tooltip->Destroy();
                               New<UICustomItemPoolPopup>(screen, chest, rank);
                           }});
}

}  // namespace Brindlemark
