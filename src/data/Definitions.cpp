#include "data/Definitions.h"

#include <algorithm>
#include <memory>

#include "data/Abilities.h"
#include "data/Artifacts.h"
#include "data/Commanders.h"
#include "data/Cosmetics.h"
#include "data/Gacha.h"
#include "data/Metagame.h"
#include "data/Tomes.h"
#include "data/Units.h"

namespace Brindlemark {

using namespace Data;

namespace {

template <class T>
using Table = OrderedMap<std::string, Ref<T>>;

struct Registry {
    Table<UnitDataObject> units;
    Table<UnitGroupDataObject> groups;
    Table<EffectDataObject> effects;
    Table<GachaConfigDataObject> gachas;
    Table<TomeDataObject> tomes;
    Table<RunesDataObject> runes;
    Table<Artifacts::CommanderMetaData> commanders;
    Table<SkinDataObject> skins;
    Table<Artifacts::ArtifactItemMetaData> artifacts;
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

}  // namespace

void Definitions::AddDefinitions(MetaDataObject& meta) {
    Add(All().effects, meta.effects, &EffectDataObject::effectID);
    meta.SortLists();
    Add(All().groups, meta.groups, &UnitGroupDataObject::name);
    Add(All().units, meta.units, &UnitDataObject::name);
    AddLive(All().skins, meta.skins, &SkinDataObject::skinID);
    Add(All().gachas, meta.gachas, &GachaConfigDataObject::name);
    AddLive(All().tomes, meta.tomes, &TomeDataObject::tomeId);
    Add(All().artifacts, meta.artifacts, &Artifacts::ArtifactItemMetaData::artifactId);
    AddLive(All().commanders, meta.commander, &Artifacts::CommanderMetaData::commanderId);
    AddLive(All().runes, meta.runes, &RunesDataObject::runeId);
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

EffectDataObject* Definitions::GetEffectData(std::string_view id) {
    return Get(All().effects, id);
}

GachaConfigDataObject* Definitions::GetGacha(std::string_view name) {
    return Get(All().gachas, name);
}

TomeDataObject* Definitions::GetTome(std::string_view id) {
    return Get(All().tomes, id);
}

RunesDataObject* Definitions::GetRunesMetaData(std::string_view id) {
    return Get(All().runes, id);
}

Artifacts::CommanderMetaData* Definitions::GetCommanderMetaData(std::string_view id) {
    return Get(All().commanders, id);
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

Artifacts::ArtifactItemMetaData* Definitions::GetArtifactItemMetaData(std::string_view id) {
    return Get(All().artifacts, id);
}

void Definitions::SortEffects(std::vector<std::string>& effectIds) {
    std::ranges::stable_sort(effectIds, {}, [](const std::string& id) {
        const EffectDataObject* effect = GetEffectData(id);
        return effect ? effect->sortOrder : 0;
    });
}

}  // namespace Brindlemark
