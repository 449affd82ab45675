/*
 * Measures how long it takes to read a large BSON document of game definitions into reflected
 * records, compared with a reader written by hand. The field structures are shared bases, so both
 * sides fill the same members, and only the nested lists differ in type. MakeDefinitions builds
 * the records and serializes them once. Then DataObject::FromBytes and ReadDefinitions each parse
 * the same bytes. The hand reader goes down from definitions to units to levels, with a cursor
 * over each nested document.
 */
#include <benchmark/benchmark.h>

#include "benchmarks/Ratio.h"
#include "data/Members.h"

namespace {

using Corbeline::DataObject;

// Members as the server's definitions of units, abilities and effects have them.

using Values = OrderedMap<std::string, std::string>;

// A base of LevelRecord, and used as it is by the hand reader.
struct LevelFields {
    int level = 0;
    Values parameters;
};

// The list of levels is missing here on purpose: UnitRecord holds references to records, while
// UnitStruct holds plain values, so each declares its own `parameters`.
struct UnitFields {
    std::string version, name, category, movementType, colliderShape;
    double colliderSizeHeight = 0, colliderSizeWidth = 0, unitMass = 0, movementSpeed = 0, targetingRange = 0;
    std::string targetingType;
    double hitpointsBarVerticalOffset = 0;
    std::string hitpointsBarType;
    int unitType = 0;
    std::vector<std::string> unitTags;
    std::string defaultSkin;
    std::vector<std::string> skins, upgradeIconTags;
    double animationSpeed = 0;
    std::string deathGfx, deathEffect;
    double deathScale = 0;
    // This default and the -45 below stay when a document lacks the field. A field that is there
    // but has no fitting value becomes 0 in the hand reader.
    int sortingOrder = 50;
    double customRotation = -45;
    Values values;
    std::vector<std::string> abilityIds;
    int baseHealth = 0, baseAttackPower = 0;
    float healthGainPerLevel = 0, attackPowerGainPerLevel = 0;
};

struct AbilityFields {
    std::string name;
    float abilitySpeed = 0, cooldown = 0;
    double abilityRange = 0;
    std::string audioAbilitySingle, audioAbilityLoop, audioAbilitySingleGroup;
    // The spelling is also the key in ReadAbility, so the member, its entry in RECORD_MEMBERS and
    // that string must change together.
    int aliveTreshold = 0;
    std::string animationName;
    bool affectMoving = false, singleUse = false, requireTarget = false;
    std::string triggers;
    std::vector<std::string> onCollisionTypes, effectIds;
    Values values;
};

struct EffectFields {
    std::string effectID, effectType;
    Values values;
    int sortOrder = 0;
};

// As records

struct LevelRecord : DataObject, LevelFields {
    RECORD(LevelRecord)
};
RECORD_MEMBERS(LevelRecord, DataObject, level, parameters)

struct UnitRecord : DataObject, UnitFields {
    RECORD(UnitRecord)
    std::vector<Ref<LevelRecord>> parameters;
};
// Inherited members are listed beside the record's own `parameters`. The names must match the
// strings in ReadUnit, which reads what these records have written.
RECORD_MEMBERS(UnitRecord, DataObject, version, name, category, movementType, colliderShape,
               colliderSizeHeight, colliderSizeWidth, unitMass, movementSpeed, targetingRange, targetingType,
               hitpointsBarVerticalOffset, hitpointsBarType, unitType, unitTags, defaultSkin, skins,
               upgradeIconTags, animationSpeed, deathGfx, deathEffect, deathScale, sortingOrder,
               customRotation, values, abilityIds, parameters, baseHealth, baseAttackPower,
               healthGainPerLevel, attackPowerGainPerLevel)

struct AbilityRecord : DataObject, AbilityFields {
    RECORD(AbilityRecord)
};
RECORD_MEMBERS(AbilityRecord, DataObject, name, abilitySpeed, cooldown, abilityRange, audioAbilitySingle,
               audioAbilityLoop, audioAbilitySingleGroup, aliveTreshold, animationName, affectMoving,
               singleUse, requireTarget, triggers, onCollisionTypes, effectIds, values)

struct EffectRecord : DataObject, EffectFields {
    RECORD(EffectRecord)
};
RECORD_MEMBERS(EffectRecord, DataObject, effectID, effectType, values, sortOrder)

struct DefinitionsRecord : DataObject {
    RECORD(DefinitionsRecord)
    std::vector<Ref<UnitRecord>> units;
    std::vector<Ref<AbilityRecord>> abilities;
    std::vector<Ref<EffectRecord>> effects;
};
RECORD_MEMBERS(DefinitionsRecord, DataObject, units, abilities, effects)

// By hand, into plain structures

struct UnitStruct : UnitFields {
    // Levels are held by value, so a unit owns all its data and needs no reference counts.
    std::vector<LevelFields> parameters;
};

struct Definitions {
    std::vector<UnitStruct> units;
    std::vector<AbilityFields> abilities;
    std::vector<EffectFields> effects;
};

// The overloads of Set let the readers below treat all types alike: the member's type picks the
// conversion. Each reads the entry at which the cursor stands and does not move it.
void Set(bool& value, const BsonReader& field) {
    value = field.AsBool().value_or(false);
}
void Set(int& value, const BsonReader& field) {
    value = field.AsInt32().value_or(0);
}
void Set(float& value, const BsonReader& field) {
    // Read as a double and then narrowed, so a float member may lose digits.
    value = static_cast<float>(field.AsDouble().value_or(0));
}
void Set(double& value, const BsonReader& field) {
    value = field.AsDouble().value_or(0);
}
void Set(std::string& value, const BsonReader& field) {
    value = field.AsText().value_or("");
}
// Appends to the list, so it must be empty beforehand, and a field that came twice would add its
// items twice. An item that is not text still takes its place, as an empty string.
void Set(std::vector<std::string>& list, const BsonReader& field) {
    for (BsonReader items = field.Inner(); items.Next();)
        list.emplace_back(items.AsText().value_or(""));
}
void Set(Values& values, const BsonReader& field) {
    // Names and texts are copied into strings of their own, so the map does not depend on the
    // bytes that are read.
    for (BsonReader entries = field.Inner(); entries.Next();)
        values.Set(std::string(entries.Name()), std::string(entries.AsText().value_or("")));
}
// For lists of documents: `read` gets a cursor inside each item and returns the finished value. T
// is deduced from both the list and the function, so a reader for another type does not compile.
template <class T>
void Set(std::vector<T>& list, const BsonReader& field, T (*read)(BsonReader)) {
    for (BsonReader items = field.Inner(); items.Next();)
        list.push_back(read(items.Inner()));
}

// clang-format off

LevelFields ReadLevel(BsonReader fields) {
    LevelFields level;
    // Next() has to come before the first Name(). A name without a branch is passed over without
    // an error, here and in the other readers, so a misspelled key would only leave its member at
    // the default.
    while (fields.Next()) {
        const std::string_view name = fields.Name();
        if (name == "level") Set(level.level, fields);
        else if (name == "parameters") Set(level.parameters, fields);
    }
    return level;
}

UnitStruct ReadUnit(BsonReader fields) {
    UnitStruct unit;
    while (fields.Next()) {
        const std::string_view name = fields.Name();
        // The names are tried from the top, so the last field, attackPowerGainPerLevel, takes 31
        // comparisons. Texts of different lengths are told apart by their length alone, which
        // keeps most of them cheap.
        if (name == "version") Set(unit.version, fields);
        else if (name == "name") Set(unit.name, fields);
        else if (name == "category") Set(unit.category, fields);
        else if (name == "movementType") Set(unit.movementType, fields);
        else if (name == "colliderShape") Set(unit.colliderShape, fields);
        else if (name == "colliderSizeHeight") Set(unit.colliderSizeHeight, fields);
        else if (name == "colliderSizeWidth") Set(unit.colliderSizeWidth, fields);
        else if (name == "unitMass") Set(unit.unitMass, fields);
        else if (name == "movementSpeed") Set(unit.movementSpeed, fields);
        else if (name == "targetingRange") Set(unit.targetingRange, fields);
        else if (name == "targetingType") Set(unit.targetingType, fields);
        else if (name == "hitpointsBarVerticalOffset") Set(unit.hitpointsBarVerticalOffset, fields);
        else if (name == "hitpointsBarType") Set(unit.hitpointsBarType, fields);
        else if (name == "unitType") Set(unit.unitType, fields);
        else if (name == "unitTags") Set(unit.unitTags, fields);
        else if (name == "defaultSkin") Set(unit.defaultSkin, fields);
        else if (name == "skins") Set(unit.skins, fields);
        else if (name == "upgradeIconTags") Set(unit.upgradeIconTags, fields);
        else if (name == "animationSpeed") Set(unit.animationSpeed, fields);
        else if (name == "deathGfx") Set(unit.deathGfx, fields);
        else if (name == "deathEffect") Set(unit.deathEffect, fields);
        else if (name == "deathScale") Set(unit.deathScale, fields);
        else if (name == "sortingOrder") Set(unit.sortingOrder, fields);
        else if (name == "customRotation") Set(unit.customRotation, fields);
        else if (name == "values") Set(unit.values, fields);
        else if (name == "abilityIds") Set(unit.abilityIds, fields);
        else if (name == "parameters") Set(unit.parameters, fields, ReadLevel);
        else if (name == "baseHealth") Set(unit.baseHealth, fields);
        else if (name == "baseAttackPower") Set(unit.baseAttackPower, fields);
        else if (name == "healthGainPerLevel") Set(unit.healthGainPerLevel, fields);
        else if (name == "attackPowerGainPerLevel") Set(unit.attackPowerGainPerLevel, fields);
    }
    return unit;
}

AbilityFields ReadAbility(BsonReader fields) {
    AbilityFields ability;
    while (fields.Next()) {
        const std::string_view name = fields.Name();
        // The order of the branches has no effect on the result, as each name occurs once. It only
        // decides how many comparisons a field costs.
        if (name == "name") Set(ability.name, fields);
        else if (name == "abilitySpeed") Set(ability.abilitySpeed, fields);
        else if (name == "cooldown") Set(ability.cooldown, fields);
        else if (name == "abilityRange") Set(ability.abilityRange, fields);
        else if (name == "audioAbilitySingle") Set(ability.audioAbilitySingle, fields);
        else if (name == "audioAbilityLoop") Set(ability.audioAbilityLoop, fields);
        else if (name == "audioAbilitySingleGroup") Set(ability.audioAbilitySingleGroup, fields);
        else if (name == "aliveTreshold") Set(ability.aliveTreshold, fields);
        else if (name == "animationName") Set(ability.animationName, fields);
        else if (name == "affectMoving") Set(ability.affectMoving, fields);
        else if (name == "singleUse") Set(ability.singleUse, fields);
        else if (name == "requireTarget") Set(ability.requireTarget, fields);
        else if (name == "triggers") Set(ability.triggers, fields);
        else if (name == "onCollisionTypes") Set(ability.onCollisionTypes, fields);
        else if (name == "effectIds") Set(ability.effectIds, fields);
        else if (name == "values") Set(ability.values, fields);
    }
    return ability;
}

EffectFields ReadEffect(BsonReader fields) {
    EffectFields effect;
    while (fields.Next()) {
        const std::string_view name = fields.Name();
        // Only the effect's own fields arrive here. A "sortOrder" inside `values`, as
        // MakeDefinitions writes it, is read by the map's cursor and does not touch the member of
        // that name.
        if (name == "effectID") Set(effect.effectID, fields);
        else if (name == "effectType") Set(effect.effectType, fields);
        else if (name == "values") Set(effect.values, fields);
        else if (name == "sortOrder") Set(effect.sortOrder, fields);
    }
    return effect;
}

// The view must stay valid during the call. The result owns copies of all its texts and may
// outlive the bytes.
Definitions ReadDefinitions(ByteView bson) {
    Definitions all;
    // A missing list leaves its vector empty, so an empty document gives empty definitions.
    for (BsonReader fields(bson); fields.Next();) {
        const std::string_view name = fields.Name();
        if (name == "units") Set(all.units, fields, ReadUnit);
        else if (name == "abilities") Set(all.abilities, fields, ReadAbility);
        else if (name == "effects") Set(all.effects, fields, ReadEffect);
    }
    return all;
}
// clang-format on

Bytes MakeDefinitions(int count) {
    // With a count of 0 the document has three empty lists. Otherwise each round adds one unit,
    // one ability and one effect.
    DefinitionsRecord* all = New<DefinitionsRecord>();
    for (int i = 0; i < count; ++i) {
        // Makes the names of each round distinct and ties them together: unit 7 lists the ability
        // SpearmanThrow7, and that ability lists the effect SpearmanDamage7. Reading follows none
        // of these names.
        const std::string number = std::to_string(i);
        UnitRecord* unit = New<UnitRecord>();
        unit->version = "1";
        unit->name = "SpearmanUnit" + number;
        unit->movementType = "GroundMovement";
        unit->colliderShape = "circle";
        unit->targetingType = "ClosestTargeting";
        // One value for all three, different for each unit: unit 3 gets 3.7.
        unit->colliderSizeHeight = unit->colliderSizeWidth = unit->unitMass = 0.7 + i;
        unit->unitTags = {"useDieAnimation", "randomFlip"};
        unit->defaultSkin = "SpearmanUnit_default_skin";
        unit->skins = {"SpearmanUnit_default_skin", "SpearmanUnit_winter_skin", "SpearmanUnit_gold"};
        unit->upgradeIconTags = {"attack", "swingTime", "health", "unitCount"};
        unit->deathGfx = "Death";
        unit->values = {{"graphicalScale", "1.25"}, {"auraAbilityName", "SpearmanAura"}};
        unit->abilityIds = {"SpearmanAttack", "SpearmanThrow" + number};
        // Four levels for each unit, so 2,000 units bring 8,000 small documents, each with a map
        // of its own.
        for (int level = 1; level <= 4; ++level) {
            unit->parameters.push_back(New<LevelRecord>());
            unit->parameters.back()->level = level;
            // The first `parameters` is the unit's list of levels, the second the map inside the
            // level that was just added.
            unit->parameters.back()->parameters = {{"unitCount", number}, {"health", "120"}};
        }
        all->units.push_back(unit);

        AbilityRecord* ability = New<AbilityRecord>();
        ability->name = "SpearmanThrow" + number;
        ability->audioAbilitySingle = "Unit_AttackGroup_Spearman";
        ability->animationName = "Attack";
        ability->triggers = "onStart,onMeleeHit";
        ability->onCollisionTypes = {"EnemyUnit", "EnemyStructure"};
        ability->effectIds = {"SpearmanDamage" + number, "SpearmanBleed"};
        ability->values = {{"minRange", "1.5"}, {"checkPrevention", "true"}};
        all->abilities.push_back(ability);

        EffectRecord* effect = New<EffectRecord>();
        effect->effectID = "SpearmanDamage" + number;
        effect->effectType = "DamageEffect";
        // All values are texts, numbers and flags too, because the map holds only strings.
        effect->values = {
            {"damage", "25"}, {"damageType", "melee"}, {"ignoreArmor", "false"}, {"sortOrder", "5"}};
        all->effects.push_back(effect);
    }
    // Writing through the records gives both readers the keys and types that the record side
    // expects, so the hand reader has to follow them.
    return all->ToBSON();
}

/// What the game reads at its start: the definitions of a grown server, against the same by hand.
const bool g_read = CompareTimes("records_read", [] {
    // Made once while preparing, so neither side pays for building or writing the 2,000 rounds.
    const Bytes bson = MakeDefinitions(2000);
    // Ends the frame in which the source records were made, so that this is not left to the first
    // measured call.
    EndFrame();
    return Contest{
        .measured =
            [bson] {
                benchmark::DoNotOptimize(DataObject::FromBytes<DefinitionsRecord>(bson));
                // Inside the timing, so that each call also pays for the end of its frame. The
                // baseline pays for its clearing too, since its result is destroyed at the end of
                // the statement.
                EndFrame();
            },
        .baseline = [bson] { benchmark::DoNotOptimize(ReadDefinitions(bson)); },
    };
});

}  // namespace
