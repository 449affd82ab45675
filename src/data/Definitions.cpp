#include "data/Definitions.h"

#include <algorithm>
#include <memory>
#include <set>

#include "base/Numbers.h"
#include "data/Abilities.h"
#include "data/Artifacts.h"
#include "data/Commanders.h"
#include "data/Cosmetics.h"
#include "data/Gacha.h"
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
using Table = OrderedMap<std::string, Ref<T>>;
using Pools = OrderedMap<std::string, Definitions::Pool>;

struct Registry {
    Table<UnitDataObject> units;
    Table<UnitGroupDataObject> groups;
    Table<AbilityDataObject> abilities;
    Table<EffectDataObject> effects;
    Table<ProjectileDataObject> projectiles;
    Table<GachaConfigDataObject> gachas;
    Table<TomeDataObject> tomes;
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
    Table<Artifacts::ArtifactItemMetaData> artifacts;
    Table<RaidModifierData> modifiers;
    Pools unitPools, powerstonePools, artifactPools;
    OrderedMap<std::string, Pools> cosmeticPools;
};

Registry& All() {
    static Registry registry;
    return registry;
}

template <class T>
void Add(Table<T>& table, const std::vector<Ref<T>>& definitions, std::string T::*name) {
    for (const Ref<T>& definition : definitions) {
        if (!((*definition).*name).empty()) table.Set((*definition).*name, definition);
    }
}

template <class T>
void AddLive(Table<T>& table, std::vector<Ref<T>> definitions, std::string T::*name) {
    std::erase_if(definitions, [](const Ref<T>& definition) { return !definition->isLive; });
    Add(table, definitions, name);
}

template <class T>
T* Get(const Table<T>& table, std::string_view name) {
    const Ref<T>* definition = table.Find(name);
    return definition ? definition->Get() : nullptr;
}

template <class T>
std::vector<T*> List(const Table<T>& table) {
    std::vector<T*> list;
    for (const auto& item : table)
        list.push_back(item.value);
    return list;
}

void AddToPools(Pools& pools, const std::vector<std::string>& ids, const std::string& item) {
    for (const std::string& id : ids) {
        Definitions::Pool& pool = pools[id];
        if (std::ranges::find(pool, item) == pool.end()) pool.push_back(item);
    }
}

void AddToCosmeticPools(const std::vector<std::string>& ids, const char* category, const std::string& item) {
    for (const std::string& id : ids)
        AddToPools(All().cosmeticPools[id], {category}, item);
}

}  // namespace

void Definitions::AddDefinitions(MetaDataObject& meta) {
    Registry& all = All();
    Add(all.effects, meta.effects, &EffectDataObject::effectID);
    meta.SortLists();
    Add(all.groups, meta.groups, &UnitGroupDataObject::name);
    Add(all.units, meta.units, &UnitDataObject::name);
    Add(all.abilities, meta.abilities, &AbilityDataObject::name);
    Add(all.projectiles, meta.projectiles, &ProjectileDataObject::name);
    AddLive(all.skins, meta.skins, &SkinDataObject::skinID);
    Add(all.gachas, meta.gachas, &GachaConfigDataObject::name);
    Add(all.banners, meta.banners, &BannerDataObject::bannerId);
    Add(all.portraits, meta.portraits, &PortraitDataObject::portraitId);
    Add(all.titles, meta.titles, &TitleDataObject::titleId);
    Add(all.battlefields, meta.battlefields, &BattleFieldDataObject::name);
    AddLive(all.tomes, meta.tomes, &TomeDataObject::tomeId);
    Add(all.artifacts, meta.artifacts, &Artifacts::ArtifactItemMetaData::artifactId);
    AddLive(all.elixirs, meta.elixirs, &Artifacts::RaidConsumableMetaData::elixirId);
    AddLive(all.commanders, meta.commander, &Artifacts::CommanderMetaData::commanderId);
    AddLive(all.runes, meta.runes, &RunesDataObject::runeId);
    AddLive(all.talents, meta.talents, &TalentDataObject::talentId);
    // Of two modifiers with one id the first counts.
    for (size_t i = meta.modifiers.size(); i-- > 0;)
        all.modifiers.Set(meta.modifiers[i]->effectID, meta.modifiers[i]);

    for (const auto& group : meta.groups)
        AddToPools(all.unitPools, group->customPool, group->name);
    for (const auto& tome : meta.tomes)
        if (tome->isLive) AddToPools(all.powerstonePools, tome->customPool, tome->tomeId);
    for (const auto& artifact : meta.artifacts)
        AddToPools(all.artifactPools, artifact->customPool, artifact->artifactId);
    for (const auto& skin : meta.skins)
        if (skin->isLive) AddToCosmeticPools(skin->cosmeticPools, "skin", skin->skinID);
    for (const auto& portrait : meta.portraits)
        AddToCosmeticPools(portrait->cosmeticPools, "portrait", portrait->portraitId);
    for (const auto& field : meta.battlefields)
        AddToCosmeticPools(field->cosmeticPools, "brindlemark", field->name);
    if (meta.seasonData && meta.seasonData->powers)
        all.seasonalPowers = {meta.seasonData->powers->begin(), meta.seasonData->powers->end()};
    s_added(meta);
}

void Definitions::Shutdown() {
    All() = {};
}

UnitDataObject* Definitions::GetUnit(std::string_view name) {
    return Get(All().units, name);
}

UnitGroupDataObject* Definitions::GetUnitGroup(std::string_view name) {
    return Get(All().groups, name);
}

AbilityDataObject* Definitions::GetAbilityData(std::string_view name) {
    return Get(All().abilities, name);
}

EffectDataObject* Definitions::GetEffectData(std::string_view id) {
    return Get(All().effects, id);
}

ProjectileDataObject* Definitions::GetProjectileData(std::string_view name) {
    return Get(All().projectiles, name);
}

GachaConfigDataObject* Definitions::GetGacha(std::string_view name) {
    return Get(All().gachas, name);
}

GachaConfigDataObject* Definitions::GetGachaByRank(int rank) {
    return GetGacha("WagonRank" + IntText(rank));
}

GachaConfigDataObject* Definitions::GetGeneratedGachaConfig(const std::string& category, const std::string& name,
                                                            int amount) {
    auto* entry = New<GachaEntryDataObject>();
    entry->category = category;
    entry->name = name;
    entry->amount = amount;
    auto* chest = New<GachaConfigDataObject>();
    chest->gachaEntries.push_back(entry);
    chest->fragmentMultiplier = 1;
    chest->doNotScaleShards = true;
    return chest;
}

TomeDataObject* Definitions::FindTome(std::string_view id) {
    return Get(All().tomes, id);
}

TomeDataObject* Definitions::GetTome(std::string_view id) {
    if (TomeDataObject* tome = FindTome(id)) return tome;
    Debug::LogImportantLiveError("Could not find TomeData for tome ID " + std::string(id));
    auto* fault = New<TomeDataObject>();
    fault->uiAssetName = "error_tome_asset";
    fault->rarity = "Common";
    fault->isLive = true;
    fault->family = fault->tomeId = "error";
    fault->tomeClass = "error_tome_class";
    return fault;
}

std::vector<TomeDataObject*> Definitions::GetTomes() {
    return List(All().tomes);
}

int Definitions::GetAmountOfTomesInThisFamily(std::string_view family) {
    return static_cast<int>(std::ranges::count(GetTomes(), family, &TomeDataObject::family));
}

bool Definitions::IsThisSeasonalPowerAvailableThisSeason(std::string_view tomeId) {
    return All().seasonalPowers.contains(tomeId);
}

RunesDataObject* Definitions::GetRunesMetaData(std::string_view id) {
    return Get(All().runes, id);
}

std::vector<RunesDataObject*> Definitions::GetRunes() {
    std::vector<RunesDataObject*> runes = List(All().runes);
    std::erase_if(runes, [](const RunesDataObject* rune) { return rune->runeFamily == "sample"; });
    return runes;
}

TalentDataObject* Definitions::GetTalentMetaData(std::string_view id) {
    return Get(All().talents, id);
}

std::vector<TalentDataObject*> Definitions::GetTalents() {
    return List(All().talents);
}

Artifacts::CommanderMetaData* Definitions::GetCommanderMetaData(std::string_view id) {
    return Get(All().commanders, id);
}

Artifacts::RaidConsumableMetaData* Definitions::GetRaidConsumableMetaData(std::string_view id) {
    return Get(All().elixirs, id);
}

std::vector<Artifacts::RaidConsumableMetaData*> Definitions::GetRaidConsumables() {
    return List(All().elixirs);
}

SkinDataObject* Definitions::GetSkin(std::string_view id) {
    if (SkinDataObject* skin = Get(All().skins, id)) return skin;
    const UnitDataObject* spearman = GetUnit("SpearmanUnit");
    return spearman ? Get(All().skins, spearman->defaultSkin) : nullptr;
}

SkinDataObject* Definitions::GetDefaultSkinData(std::string_view unitName) {
    const UnitDataObject* unit = GetUnit(unitName);
    return unit ? GetSkin(unit->defaultSkin) : nullptr;
}

std::vector<SkinDataObject*> Definitions::GetSkins(const std::vector<std::string>& ids) {
    std::vector<SkinDataObject*> skins;
    for (const std::string& id : ids) {
        SkinDataObject* skin = Get(All().skins, id);
        if (!skin) continue;
        const std::string* hide = skin->values.Find("hide");
        if (!hide || !ParseBool(*hide).value_or(false)) skins.push_back(skin);
    }
    return skins;
}

std::vector<SkinDataObject*> Definitions::GetAllSkins() {
    return List(All().skins);
}

BannerDataObject* Definitions::FindBanner(std::string_view id) {
    return Get(All().banners, id);
}

BannerDataObject* Definitions::GetBanner(std::string_view id) {
    BannerDataObject* banner = FindBanner(id);
    return banner ? banner : FindBanner("plank-banner");
}

std::vector<BannerDataObject*> Definitions::GetBanners() {
    return List(All().banners);
}

TitleDataObject* Definitions::FindTitle(std::string_view id) {
    if (!id.contains("FTUE_OPPONENT_TITLE")) return Get(All().titles, id);
    auto* title = New<TitleDataObject>();
    title->titleId = id;
    title->titleText = "ftue_opponent_title_" + std::string(1, id.back());
    return title;
}

TitleDataObject* Definitions::GetTitle(std::string_view id) {
    TitleDataObject* title = FindTitle(id);
    return title ? title : FindTitle("default");
}

std::vector<TitleDataObject*> Definitions::GetTitles() {
    return List(All().titles);
}

PortraitDataObject* Definitions::GetPortrait(std::string_view id) {
    constexpr std::string_view kTutorialOpponent = "FTUE_OPPONENT_PORTRAIT_ID";
    if (id == kTutorialOpponent) {
        auto* portrait = New<PortraitDataObject>();
        portrait->portraitId = kTutorialOpponent;
        portrait->uiAssetName = "ProfileSkullface";
        return portrait;
    }
    PortraitDataObject* portrait = Get(All().portraits, id);
    return portrait ? portrait : Get(All().portraits, "profileKnight");
}

std::string Definitions::GetPortraitAssetName(std::string_view id) {
    const PortraitDataObject* portrait = Get(All().portraits, id);
    if (!portrait) portrait = Get(All().portraits, "profileKnight");
    return portrait ? portrait->uiAssetName : std::string();
}

std::vector<PortraitDataObject*> Definitions::GetPortraits() {
    return List(All().portraits);
}

BattleFieldDataObject* Definitions::GetBattlefield(std::string_view name) {
    return Get(All().battlefields, name);
}

std::vector<BattleFieldDataObject*> Definitions::GetBattlefields() {
    return List(All().battlefields);
}

Artifacts::ArtifactItemMetaData* Definitions::GetArtifactItemMetaData(std::string_view id) {
    return Get(All().artifacts, id);
}

std::vector<Artifacts::ArtifactItemMetaData*> Definitions::GetArtifacts() {
    return List(All().artifacts);
}

RaidModifierData* Definitions::GetRaidModifierMetaData(std::string_view effectId) {
    return Get(All().modifiers, effectId);
}

const Definitions::Pool* Definitions::GetUnitPool(std::string_view id) {
    return All().unitPools.Find(id);
}

const Definitions::Pool* Definitions::GetPowerstonePool(std::string_view id) {
    return All().powerstonePools.Find(id);
}

const Definitions::Pool* Definitions::GetArtifactPool(std::string_view id) {
    return All().artifactPools.Find(id);
}

const OrderedMap<std::string, Definitions::Pool>* Definitions::GetCosmeticPool(std::string_view id) {
    return All().cosmeticPools.Find(id);
}

void Definitions::SortEffects(std::vector<std::string>& effectIds) {
    std::ranges::stable_sort(effectIds, {}, [](const std::string& id) {
        const EffectDataObject* effect = GetEffectData(id);
        return effect ? effect->sortOrder : 0;
    });
}

}  // namespace Brindlemark
