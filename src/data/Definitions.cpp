/*
 * Keeps one registry of definitions by name, which AddDefinitions fills from each record of the
 * server and the lookups read. Records are merged: tables and pools take in what is new, while the
 * newest artifacts and the seasonal powers are replaced as a whole. Pools hold names rather than
 * definitions, so a name drawn from one is looked up again and gives the current definition. Some
 * lookups fall back to a stock definition or build one on the spot; what they build for tomes,
 * titles and chests stays out of the registry.
 */
#include "data/Definitions.h"

#include <algorithm>
#include <memory>
#include <set>

#include "base/Numbers.h"
#include "data/Abilities.h"
#include "data/Artifacts.h"
#include "data/Commanders.h"
#include "data/Cosmetics.h"
#include "data/DefinitionTable.h"
#include "data/Gacha.h"
#include "data/ItemKinds.h"
#include "data/Metagame.h"
#include "data/Raid.h"
#include "data/Season.h"
#include "data/Tomes.h"
#include "data/Units.h"
#include "framework/Debug.h"

namespace Brindlemark {

using namespace Data;

namespace {

template <class T>
using Table = DefinitionTable<T>;
using Pools = OrderedMap<std::string, Definitions::Pool>;

// All that the lookups share. It is one value, so that Shutdown can empty it with a single
// assignment; a new table added here is cleared along with the rest.
struct Registry {
    Table<UnitDataObject> units;
    Table<UnitGroupDataObject> groups;
    Table<AbilityDataObject> abilities;
    Table<EffectDataObject> effects;
    Table<ProjectileDataObject> projectiles;
    Table<GachaConfigDataObject> gachas;
    Table<TomeDataObject> tomes;
    // The transparent std::less<> lets contains take a string_view without making a string of it.
    std::set<std::string, std::less<>> seasonalPowers;
    Table<RunesDataObject> runes;
    Table<TalentDataObject> talents;
    Table<Artifacts::CommanderMetaData> commanders;
    Table<Artifacts::RaidConsumableMetaData> elixirs;
    Table<SkinDataObject> skins;
    Table<BannerDataObject> banners;
    Table<TitleDataObject> titles;
    Table<PortraitDataObject> portraits;
    Table<BattleFieldDataObject> battlefields;
    Ref<PortraitDataObject> tutorialOpponentsPortrait;
    Table<Artifacts::ArtifactItemMetaData> artifacts;
    std::vector<Ref<Artifacts::ArtifactItemMetaData>> newestArtifacts;
    Table<RaidModifierData> modifiers;
    Pools unitPools, powerstonePools, artifactPools;
    OrderedMap<std::string, Pools> cosmeticPools;
};

Registry& All() {
    // Made at the first call, so it is ready for whichever code asks first, whatever the order in
    // which other statics are set up.
    static Registry registry;
    return registry;
}

/// Adds what has a name, and calls `added` for it.
template <class T, class Added>
void Add(Table<T>& table, const std::vector<Ref<T>>& definitions, std::string T::* name, const Added& added) {
    for (const Ref<T>& definition : definitions) {
        const std::string& key = (*definition).*name;
        // Without a name it can't be looked up, so it gets into no table, and `added` isn't
        // called, which keeps it out of the pools too.
        if (key.empty()) continue;
        table.Set(key, definition);
        // The table and the record share this object, so what a callback changes, as those for
        // skins and elixirs do, shows in both.
        added(*definition);
    }
}

template <class T>
void Add(Table<T>& table, const std::vector<Ref<T>>& definitions, std::string T::* name) {
    Add(table, definitions, name, [](const T&) {});
}

// Works on a copy of the list, so the record keeps its definitions that aren't live. Leaving one
// out here doesn't remove what an earlier record has entered under the same name.
template <class T>
std::vector<Ref<T>> Live(std::vector<Ref<T>> definitions) {
    std::erase_if(definitions, [](const Ref<T>& definition) { return !definition->isLive; });
    return definitions;
}

// Enters the item in each pool named, making pools as needed. With the ids "a", "" and "a", the
// item ends up once in pool "a" and nowhere else.
void AddToPools(Pools& pools, const std::vector<std::string>& ids, const std::string& item) {
    for (const std::string& id : ids) {
        if (id.empty()) continue;
        Definitions::Pool& pool = pools[id];
        // A later record brings the same items again; without this check they would be listed once
        // more with each record.
        if (std::ranges::count(pool, item) == 0) pool.push_back(item);
    }
}

// Cosmetic pools have two levels: the pool's id, then the category. Skin "s1" with the id "p1"
// goes to cosmeticPools["p1"]["skin"].
void AddToCosmeticPools(const std::vector<std::string>& ids, std::string_view category,
                        const std::string& item) {
    for (const std::string& id : ids) {
        // Checked before the index, which would otherwise make a pool with an empty id.
        if (!id.empty()) AddToPools(All().cosmeticPools[id], {std::string(category)}, item);
    }
}

void AddUnits(const MetaDataObject& meta) {
    Registry& all = All();
    // Pools of units hold the names of groups; single units join none.
    Add(all.groups, meta.groups, &UnitGroupDataObject::name,
        [&](const UnitGroupDataObject& group) { AddToPools(all.unitPools, group.customPool, group.name); });
    Add(all.units, meta.units, &UnitDataObject::name);
    Add(all.abilities, meta.abilities, &AbilityDataObject::name);
    Add(all.projectiles, meta.projectiles, &ProjectileDataObject::name);
    // Set replaces what is there, so walking backwards lets the first one come last and win. With
    // the ids a, b, a, the third is set, then b, then the first takes the third's place. The
    // decrement in the condition gives the body size - 1 down to 0, and an empty list is never
    // entered.
    for (size_t i = meta.modifiers.size(); i-- > 0;) {  // of two with the same id, the first one counts
        const Ref<RaidModifierData>& modifier = meta.modifiers[i];
        if (!modifier->effectID.empty()) all.modifiers.Set(modifier->effectID, modifier);
    }
}

// Of these, skins alone are filtered by isLive. Banners and titles are entered in no pool.
void AddLooks(const MetaDataObject& meta) {
    Registry& all = All();
    Add(all.skins, Live(meta.skins), &SkinDataObject::skinID, [](SkinDataObject& skin) {
        // The part before the first dash: "knight-gold" gives "knight". Without a dash, find gives
        // npos and substr keeps the whole name.
        skin.spineAssetName = skin.assetName.substr(0, skin.assetName.find('-'));
        AddToCosmeticPools(skin.cosmeticPools, ItemKinds::SKIN, skin.skinID);
    });
    Add(all.banners, meta.banners, &BannerDataObject::bannerId);
    Add(all.portraits, meta.portraits, &PortraitDataObject::portraitId,
        [](const PortraitDataObject& portrait) {
            AddToCosmeticPools(portrait.cosmeticPools, ItemKinds::PORTRAIT, portrait.portraitId);
        });
    Add(all.titles, meta.titles, &TitleDataObject::titleId);
    Add(all.battlefields, meta.battlefields, &BattleFieldDataObject::name,
        [](const BattleFieldDataObject& field) {
            AddToCosmeticPools(field.cosmeticPools, ItemKinds::BRINDLEMARK, field.name);
        });
}

void AddItems(const MetaDataObject& meta) {
    using namespace Artifacts;
    Registry& all = All();
    Add(all.gachas, meta.gachas, &GachaConfigDataObject::name);
    Add(all.tomes, Live(meta.tomes), &TomeDataObject::tomeId,
        [&](const TomeDataObject& tome) { AddToPools(all.powerstonePools, tome.customPool, tome.tomeId); });
    Add(all.artifacts, meta.artifacts, &ArtifactItemMetaData::artifactId,
        [&](const ArtifactItemMetaData& artifact) {
            AddToPools(all.artifactPools, artifact.customPool, artifact.artifactId);
        });
    // Replaced, not merged, so GetArtifacts follows the newest record, while artifacts of earlier
    // ones can still be found by id in the table. This list also keeps those without an id, which
    // Add skips.
    all.newestArtifacts = meta.artifacts;
    Add(all.elixirs, Live(meta.elixirs), &RaidConsumableMetaData::elixirId,
        [](RaidConsumableMetaData& elixir) {
            const std::string* order = elixir.values.Find("sortOrder");
            // The order comes as text among the elixir's values; a missing one or one that is no
            // number counts as 0.
            elixir.sortOrder = ParseInt32(order ? *order : "").value_or(0);
        });
    Add(all.commanders, Live(meta.commander), &CommanderMetaData::commanderId);
    Add(all.runes, Live(meta.runes), &RunesDataObject::runeId);
    Add(all.talents, Live(meta.talents), &TalentDataObject::talentId);
    const SeasonConfigDataObject* season = meta.seasonData;
    // A record without a season, or with null powers, leaves the earlier set alone. A list that is
    // empty but not null clears it.
    if (season && !season->powers.IsNull())
        all.seasonalPowers = {season->powers.begin(), season->powers.end()};
}

}  // namespace

// The order matters: effects, sorting, tables and pools, then the listeners.
void Definitions::AddDefinitions(MetaDataObject& meta) {
    // Entered before the lists are sorted, since SortEffects takes each effect's sortOrder from
    // the registry and would count this record's new effects as unknown.
    Add(All().effects, meta.effects, &EffectDataObject::effectID);
    meta.SortLists();
    AddUnits(meta);
    AddLooks(meta);
    AddItems(meta);
    // Comes last, so that listeners can already look up all that this record defines.
    s_added(meta);
}

void Definitions::Shutdown() {
    // Lookups find nothing after this until definitions are added again. The listeners of s_added
    // aren't part of the registry and stay.
    All() = {};
}

// --- Units and what they can do

UnitDataObject* Definitions::GetUnit(std::string_view name) {
    return All().units.Find(name);
}

UnitGroupDataObject* Definitions::GetUnitGroup(std::string_view name) {
    return All().groups.Find(name);
}

AbilityDataObject* Definitions::GetAbilityData(std::string_view name) {
    return All().abilities.Find(name);
}

EffectDataObject* Definitions::GetEffectData(std::string_view id) {
    return All().effects.Find(id);
}

ProjectileDataObject* Definitions::GetProjectileData(std::string_view name) {
    return All().projectiles.Find(name);
}

RaidModifierData* Definitions::GetRaidModifierMetaData(std::string_view effectId) {
    return All().modifiers.Find(effectId);
}

void Definitions::SortEffects(std::vector<std::string>& effectIds) {
    // Unknown effects count as 0, and equal ones keep the order they came in. If a has 2, b is
    // unknown and c has 1, then a, b, c becomes b, c, a.
    std::ranges::stable_sort(effectIds, {}, [](const std::string& id) {
        const EffectDataObject* effect = GetEffectData(id);
        return effect ? effect->sortOrder : 0;
    });
}

// --- What they learn and carry

TomeDataObject* Definitions::FindTome(std::string_view id) {
    return All().tomes.Find(id);
}

TomeDataObject* Definitions::GetTome(std::string_view id) {
    if (TomeDataObject* tome = FindTome(id)) return tome;
    Debug::LogImportantLiveError("Could not find TomeData for tome ID " + std::string(id));
    // Made anew at each call and not entered, so FindTome still gives none for this id, GetTomes
    // doesn't list it, and each further request is logged again.
    auto* fault = New<TomeDataObject>();
    fault->tomeId = fault->family = "error";
    fault->tomeClass = "error_tome_class";
    fault->uiAssetName = "error_tome_asset";
    fault->rarity = "Common";
    fault->isLive = true;
    return fault;
}

std::vector<TomeDataObject*> Definitions::GetTomes() {
    return All().tomes.List();
}

int Definitions::GetAmountOfTomesInThisFamily(std::string_view family) {
    // Counts what the registry holds, so tomes that never came as live are left out.
    return static_cast<int>(std::ranges::count(GetTomes(), family, &TomeDataObject::family));
}

bool Definitions::IsThisSeasonalPowerAvailableThisSeason(std::string_view tomeId) {
    return All().seasonalPowers.contains(tomeId);
}

Artifacts::ArtifactItemMetaData* Definitions::GetArtifactItemMetaData(std::string_view id) {
    return All().artifacts.Find(id);
}

const std::vector<Ref<Artifacts::ArtifactItemMetaData>>& Definitions::GetArtifacts() {
    return All().newestArtifacts;
}

Artifacts::RaidConsumableMetaData* Definitions::GetRaidConsumableMetaData(std::string_view elixirId) {
    return All().elixirs.Find(elixirId);
}

std::vector<Artifacts::RaidConsumableMetaData*> Definitions::GetRaidConsumables() {
    std::vector<Artifacts::RaidConsumableMetaData*> elixirs = All().elixirs.List();
    // Taken out of a copy of the list; GetRaidConsumableMetaData still finds them by id.
    std::erase_if(elixirs, [](const auto* elixir) { return elixir->elixirType == "auto"; });
    return elixirs;
}

Artifacts::CommanderMetaData* Definitions::GetCommanderMetaData(std::string_view id) {
    return All().commanders.Find(id);
}

std::vector<Artifacts::CommanderMetaData*> Definitions::GetCommanders() {
    return All().commanders.List();
}

RunesDataObject* Definitions::GetRunesMetaData(std::string_view id) {
    return All().runes.Find(id);
}

std::vector<RunesDataObject*> Definitions::GetRunes() {
    std::vector<RunesDataObject*> runes = All().runes.List();
    // The samples too stay in the registry and can be had by id.
    std::erase_if(runes, [](const RunesDataObject* rune) { return rune->runeFamily == "sample"; });
    return runes;
}

TalentDataObject* Definitions::GetTalentMetaData(std::string_view id) {
    return All().talents.Find(id);
}

std::vector<TalentDataObject*> Definitions::GetTalents() {
    return All().talents.List();
}

// --- How units and players look

SkinDataObject* Definitions::GetSkin(std::string_view id) {
    if (SkinDataObject* skin = All().skins.Find(id)) return skin;
    const UnitDataObject* spearman = GetUnit("SpearmanUnit");
    // Asks the table rather than GetSkin, which would call itself without end if the spearman's
    // skin were unknown too. The result is none in that case.
    return spearman ? All().skins.Find(spearman->defaultSkin) : nullptr;
}

SkinDataObject* Definitions::GetDefaultSkinData(std::string_view unitName) {
    const UnitDataObject* unit = GetUnit(unitName);
    // None is for an unknown unit; a known unit whose skin is unknown gets GetSkin's fallback.
    return unit ? GetSkin(unit->defaultSkin) : nullptr;
}

std::vector<SkinDataObject*> Definitions::GetSkins(const std::vector<std::string>& ids) {
    std::vector<SkinDataObject*> skins;
    for (const std::string& id : ids) {
        // Asks the table directly, so an unknown id is passed over instead of showing up as the
        // spearman's skin.
        SkinDataObject* skin = All().skins.Find(id);
        if (!skin) continue;
        const std::string* hide = skin->values.Find("hide");
        // A skin is left out just when its "hide" reads as true; without that value, or with one
        // that is no truth value, it is listed.
        if (!ParseBool(hide ? *hide : "").value_or(false)) skins.push_back(skin);
    }
    return skins;
}

std::vector<SkinDataObject*> Definitions::GetAllSkins() {
    return All().skins.List();
}

BannerDataObject* Definitions::FindBanner(std::string_view id) {
    return All().banners.Find(id);
}

BannerDataObject* Definitions::GetBanner(std::string_view id) {
    BannerDataObject* banner = FindBanner(id);
    // Still none when the record has not brought the plank banner either, so callers must check.
    return banner ? banner : FindBanner("plank-banner");
}

std::vector<BannerDataObject*> Definitions::GetBanners() {
    return All().banners.List();
}

TitleDataObject* Definitions::FindTitle(std::string_view id) {
    // The marker may stand anywhere in the id. Such a title is made anew at each call and isn't
    // listed by GetTitles.
    if (id.find("FTUE_OPPONENT_TITLE") == id.npos) return All().titles.Find(id);
    auto* title = New<TitleDataObject>();
    title->titleId = id;
    // The last character picks the text: "FTUE_OPPONENT_TITLE_3" gives "ftue_opponent_title_3".
    // The id can't be empty here, as the marker was found in it.
    title->titleText = std::string("ftue_opponent_title_") + id.back();
    return title;
}

TitleDataObject* Definitions::GetTitle(std::string_view id) {
    TitleDataObject* title = FindTitle(id);
    return title ? title : FindTitle("default");
}

std::vector<TitleDataObject*> Definitions::GetTitles() {
    return All().titles.List();
}

// Shared by GetPortrait and GetPortraitAssetName; gives none when the knight isn't defined either.
static PortraitDataObject* FindPortraitOrKnight(std::string_view id) {
    PortraitDataObject* portrait = All().portraits.Find(id);
    return portrait ? portrait : All().portraits.Find("profileKnight");
}

PortraitDataObject* Definitions::GetPortrait(std::string_view id) {
    constexpr std::string_view kTutorialOpponents = "FTUE_OPPONENT_PORTRAIT_ID";
    if (id != kTutorialOpponents) return FindPortraitOrKnight(id);
    Ref<PortraitDataObject>& portrait = All().tutorialOpponentsPortrait;
    // Made at the first request and then kept, so later calls give the same object until Shutdown.
    // It lies outside the table, so GetPortraits doesn't list it.
    if (!portrait) {
        portrait = New<PortraitDataObject>();
        portrait->portraitId = kTutorialOpponents;
        portrait->uiAssetName = "ProfileSkullface";
    }
    return portrait;
}

std::string Definitions::GetPortraitAssetName(std::string_view id) {
    // Goes past GetPortrait's special case on purpose of the lookup alone; the text is empty when
    // not even the knight is defined.
    const PortraitDataObject* portrait = FindPortraitOrKnight(id);
    return portrait ? portrait->uiAssetName : "";
}

std::vector<PortraitDataObject*> Definitions::GetPortraits() {
    return All().portraits.List();
}

BattleFieldDataObject* Definitions::GetBattlefield(std::string_view name) {
    return All().battlefields.Find(name);
}

std::vector<BattleFieldDataObject*> Definitions::GetBattlefields() {
    return All().battlefields.List();
}

// --- Chests

GachaConfigDataObject* Definitions::GetGacha(std::string_view name) {
    return All().gachas.Find(name);
}

GachaConfigDataObject* Definitions::GetGachaByRank(int rank) {
    // Rank 3 asks for "WagonRank3"; a rank without such a chest gives none.
    return GetGacha("WagonRank" + IntText(rank));
}

GachaConfigDataObject* Definitions::GetGeneratedGachaConfig(const std::string& category,
                                                            const std::string& name, int amount) {
    auto* entry = New<GachaEntryDataObject>();
    entry->category = category;
    entry->name = name;
    entry->amount = amount;
    // Not entered in the registry, so GetGacha can't find it; the caller has the chest from this
    // result alone.
    auto* chest = New<GachaConfigDataObject>();
    chest->gachaEntries = {entry};
    chest->fragmentMultiplier = 1;
    chest->doNotScaleShards = true;
    return chest;
}

GachaConfigDataObject* Definitions::GetGeneratedGachaConfig(
    const std::vector<Ref<GenericItemData>>& claimedRewards) {
    // Must come first, as front() on an empty list is undefined.
    if (claimedRewards.empty()) return nullptr;
    const GenericItemData& first = *claimedRewards.front();
    int amount = first.amount;
    // Tomes are added up under the first one's name: tome 2, skin 1, tome 3 gives a chest with 5
    // of the first tome. When the first is something else, such as skin 1 before tome 3, the chest
    // holds that skin alone.
    if (first.category == ItemKinds::TOME) {
        for (size_t i = 1; i < claimedRewards.size(); ++i)
            amount += claimedRewards[i]->category == ItemKinds::TOME ? claimedRewards[i]->amount : 0;
    }
    return GetGeneratedGachaConfig(first.category, first.name, amount);
}

// --- Pools

const Definitions::Pool* Definitions::GetUnitPool(std::string_view id) {
    // Points at the registry's own pool, not a copy. AddDefinitions can add to it and Shutdown
    // drops it, so look it up again after either.
    return All().unitPools.Find(id);
}

const Definitions::Pool* Definitions::GetPowerstonePool(std::string_view id) {
    return All().powerstonePools.Find(id);
}

const Definitions::Pool* Definitions::GetArtifactPool(std::string_view id) {
    return All().artifactPools.Find(id);
}

const OrderedMap<std::string, Definitions::Pool>* Definitions::GetCosmeticPool(std::string_view id) {
    // Gives the categories below this id; a category that no item has joined is missing from the
    // map, so check for it too.
    return All().cosmeticPools.Find(id);
}

}  // namespace Brindlemark
