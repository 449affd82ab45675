#include "backend/core/SampleGameCheck.h"

#include <algorithm>
#include <functional>
#include <map>
#include <set>

#include "backend/core/SampleGame.h"
#include "base/Text.h"
#include "battle/abilities/Effect.h"
#include "battle/abilities/EffectTypes.h"
#include "battle/artifacts/ArmyEffects.h"
#include "battle/artifacts/ArtifactEffect.h"
#include "battle/projectiles/FlyingProjectile.h"
#include "battle/units/TomeEffects.h"
#include "common/BattleEffects.h"
#include "data/Currencies.h"
#include "data/ItemTable.h"
#include "data/QuestDeeds.h"
#include "data/Shop.h"

using namespace Brindlemark::Data;

namespace Backend {

namespace {

/// The way from a file's top to a value: members, and the names of list items that have one.
using Path = std::vector<std::string>;

std::string NameOfItem(const Document& item) {
    for (const char* member : {"name", "effectID", "skinID", "tomeId", "identifier", "artifactId", "runeId",
                               "talentId", "commanderId", "elixirId", "effectId"}) {
        if (!item[member].AsText().empty()) return item[member].AsText();
    }
    return {};
}

Path Longer(Path path, const std::string& part) {
    if (!part.empty()) path.push_back(part);
    return path;
}

/// Adds a line that tells of a fault at the end of the path. The file's text tells the line: a fault that is
/// there already is about an earlier place. `isSecond` leaves out the first place after the path.
void AddFault(const SampleFile& file, const Path& path, const std::string& what,
              std::vector<std::string>& faults, bool isSecond = false) {
    size_t position = 0;
    for (const std::string& part : path) {
        const size_t found = file.text.find("\"" + part + "\"", position);
        if (found != std::string::npos) position = found;
    }
    const auto isKnown = [&] {
        return std::find(faults.begin(), faults.end(), PlaceInFile(file, position) + what) != faults.end();
    };
    while (isSecond || isKnown()) {
        isSecond = false;
        const size_t next = file.text.find("\"" + path.back() + "\"", position + 1);
        if (next == std::string::npos) return;
        position = next;
    }
    faults.push_back(PlaceInFile(file, position) + what);
}

// Members

void FindUnknownMembers(const SampleFile& file, const Path& path, const Document& written,
                        const Document& known, std::vector<std::string>& faults) {
    for (const auto& [name, value] : written.AsFields()) {
        if (known.AsFields().Contains(name))
            FindUnknownMembers(file, Longer(path, name), value, known[name], faults);
        else
            AddFault(file, Longer(path, name), "there is no member \"" + name + "\"", faults);
    }
    const Document::Array& items = written.AsArray();
    for (size_t i = 0; i < items.size(); ++i) {
        const int place = static_cast<int>(i);
        FindUnknownMembers(file, Longer(path, NameOfItem(items[i])), items[i], known[place], faults);
    }
}

bool CanBeRead(const Document& content) {
    return New<SampleGame>()->Read(BsonReader(WriteBson(content)));
}

/// Narrows what can't be read down to its smallest part. `whole` puts a part back into its place.
void FindUnreadable(const SampleFile& file, const Path& path, const Document& value,
                    const std::function<Document(const Document&)>& whole, std::vector<std::string>& faults) {
    const size_t before = faults.size();
    for (const auto& [name, inner] : value.AsFields()) {
        const auto around = [&whole, &name = name](const Document& part) {
            return whole(Document{{name, part}});
        };
        if (!CanBeRead(around(inner))) FindUnreadable(file, Longer(path, name), inner, around, faults);
    }
    for (const Document& item : value.AsArray()) {
        const auto around = [&whole](const Document& part) { return whole(Document::Array{part}); };
        if (!CanBeRead(around(item)))
            FindUnreadable(file, Longer(path, NameOfItem(item)), item, around, faults);
    }
    if (faults.size() > before) return;
    if (path.empty())
        faults.push_back(PlaceInFile(file, 0) + "this can't be read");
    else
        AddFault(file, path, "\"" + path.back() + "\" can't have this value", faults);
}

// Names

/// Where things are listed, and the member that names them.
struct Listed {
    const char* list;
    const char* name;
};
constexpr Listed kListed[] = {
    {"units", "name"},
    {"groups", "name"},
    {"abilities", "name"},
    {"effects", "effectID"},
    {"buffs", "name"},
    {"projectiles", "name"},
    {"skins", "skinID"},
    {"gachas", "name"},
    {"tomes", "tomeId"},
    {"titles", "titleId"},
    {"portraits", "portraitId"},
    {"banners", "bannerId"},
    {"battlefields", "name"},
    {"artifacts", "artifactId"},
    {"elixirs", "elixirId"},
    {"runes", "runeId"},
    {"talents", "talentId"},
    {"commander", "commanderId"},
    {"modifiers", "effectID"},
    {"achievements", "identifier"},
    {"dailyWeeklyQuests", "identifier"},
};

/// Words that the game knows, between commas.
struct Words {
    const char* kind;
    const char* words;
};
constexpr Words kWords[] = {
    {"movement", "static,march,forward,sway"},
    {"colliders", "circle,rect,segment"},
    {"targeting",
     "targetClosest,targetClosestCorpse,targetClosestEnemyWithTag,targetClosestSticky,targetClosestPool,"
     "targetClosestBroadQuery,targetEnemyWithBiggestHP,targetRandom,targetRandomSticky,targetClosestFriendly,"
     "targetClosestToadReservation,"
     "targetClosestFriendlySticky,targetFriendlyWithBiggestHP,targetClosestFriendlyStickyBroadQuery,"
     "targetFriendlyAndSpecialEnemy,targetAnyClosest"},
    {"rarities", "bronze,silver,gold"},
    {"formations", "line,unevenLine,looseCircle"},
    {"factions", "order,nature,construct,chaos"},
    {"roles", "tank,damageMelee,damageRanged,support"},
    {"tomeClasses", "offensive,defensive,movement,ranged,ability"},
    {"triggers",
     "onStart,alwaysTick,noTrigger,onHeal,onHit,onMeleeHit,onRangedHit,onConditionHit,onBuffHit,onDamage,"
     "onMeleeDamage,onRangedDamage,onConditionDamage,onBuffDamage,onDeath,onMeleeDeath,onRangedDeath,"
     "onConditionDeath,onBuffDeath"},
    {"artifactTriggers", "OnStart,OnSpawn,OnceOnStart,OnOpponentStart,OnOpponentSpawn,Cooldown"},
    {"buffTags",
     "Condition,MindControlled,Burn,Grounded,Invisible,Slowed,Frozen,Stun,Plague,ReversePlagueSlow,"
     "OneHitDamageMultiplier,Bleed,ExtraPlague,Fear,Demoralized,Charm,Teleport"},
    {"targets",
     "Enemy,Friendly,EnemyGround,FriendlyGround,EnemyAir,FriendlyAir,EnemyAllGround,FriendlyAllGround,"
     "EnemyAllAir,FriendlyAllAir,EnemyStealthGround,FriendlyStealthGround,EnemyStealthAir,FriendlyStealthAir,"
     "EnemyStructure,FriendlyStructure,EnemyProjectileShield,FriendlyProjectileShield,Dead,DeadGround,"
     "DeadAir,projectileMask"},
    {"fragmentColors", "red,green,blue,prismatic"},
    // Those that SoundManager::InitBattleSoundDatas() names.
    {"attackSounds",
     "Metal,Organic,MindControl,CrystalSpire,Electric,Heal,SoulPylon,DrainingSpirit,Devourer,FrostDragon,"
     "R31N0,"
     "StormDragon,Windreaver"},
    {"groupSounds", "Archer,KnifeThrower,AssassinVanish,SpiderNest,RisenWarriorRise,RisenWarriorTeleport"},
    {"movementSounds", "Humanoid,Spider,UntamedBeast,Slime,MechanicalHorror"},
    {"crowdSounds",
     "HumanMale,HumanFemale,HumanMaleLarge,HumanFemaleLarge,HumanMaleHelmet,Dog,DogLarge,DogSmall,Spider,"
     "Wraith,"
     "PlagueBearer,Monster,MonsterLarge,Mechanical,Skeleton,Merfolk,BeastLarge,Crow,GiantToad,Boss,Phoenix,"
     "Bat,"
     "Boar"},
    {"battleMusic", "Melee,Ranged,Magic"},  // what the event Music_Battle follows
    {"prices", "coins,gems,eternite,ad,iap"},
    {"links",
     "ACTION_MENU_TO_SHOP_OFFER,ACTION_MENU_TO_PVP,ACTION_MENU_TO_SAGA,ACTION_MENU_TO_RAID,"
     "ACTION_MENU_TO_GRB,ACTION_MENU_TO_HUNT,ACTION_MENU_TO_SKIRMISH,ACTION_MENU_TO_CLAN,"
     "ACTION_MENU_TO_SEASON_PATH,ACTION_GAMEMODE,ENTER_SHOP_STATE,ENTER_QUEST_STATE,ACTION_COMMANDAR_STATE,"
     "ACTION_OPEN_WEBSHOP"},
};

/// Where names stand, and what they name. Lists on the way are walked; texts may hold several between commas.
struct Reference {
    const char* place;
    const char* target;
};
constexpr Reference kReferences[] = {
    {"units.abilityIds", "abilities"},
    {"units.defaultSkin", "skins"},
    {"units.skins", "skins"},
    {"units.movementType", "movement"},
    {"units.colliderShape", "colliders"},
    {"units.targetingType", "targeting"},
    {"units.deathEffect", "particleEffects"},
    {"groups.unitName", "units"},
    {"groups.rarity", "rarities"},
    {"groups.formation", "formations"},
    {"groups.unitMultiFactions", "factions"},
    {"groups.roles", "roles"},
    {"groups.slot1Tomes", "tomeClasses"},
    {"groups.slot2Tomes", "tomeClasses"},
    {"groups.slot3Tomes", "tomeClasses"},
    {"abilities.effectIds", "effects"},
    {"abilities.triggers", "triggers"},
    {"abilities.audioAbilityLoop", "attackSounds"},
    {"abilities.audioAbilitySingleGroup", "groupSounds"},
    {"skins.audioUnitFlavorLoop", "crowdSounds"},
    {"skins.values.battleMusic", "battleMusic"},
    {"buffs.onApplyEffectIds", "effects"},
    {"buffs.onTickEffectIds", "effects"},
    {"buffs.onRemoveEffectIds", "effects"},
    {"buffs.tags", "buffTags"},
    {"projectiles.effectIds", "effects"},
    {"projectiles.projectileType", "projectileTypes"},
    {"effects.effectType", "effectTypes"},
    {"artifacts.primaryEffect.effectType", "artifactEffectTypes"},
    {"artifacts.secondaryEffects.effectType", "artifactEffectTypes"},
    {"artifacts.primaryEffect.triggers", "artifactTriggers"},
    {"artifacts.secondaryEffects.triggers", "artifactTriggers"},
    {"talents.talentEffects.effectType", "artifactEffectTypes"},
    {"runes.runeEffects.effectType", "artifactEffectTypes"},
    {"elixirs.effectType", "artifactEffectTypes"},
    {"modifiers.effectType", "artifactEffectTypes"},
    {"artifacts.rarity", "rarities"},
    {"artifacts.faction", "factions"},
    {"artifacts.levelColor", "fragmentColors"},
    {"artifacts.attunementColor", "fragmentColors"},
    {"artifactSlotConfig.artifactSlots.compatibleRarities", "rarities"},
    {"tomes.rarity", "rarities"},
    {"tomes.tomeClass", "tomeClasses"},
    {"tomes.effects.effectType", "tomeEffectTypes"},
    {"progressionThresholds.reward", "gachas"},
    {"seasonData.freeRewards.gacha", "gachas"},
    {"seasonData.premiumRewards.gacha", "gachas"},
    {"seasonData.leagueConfig.leagues.substeps.reward", "gachas"},
    {"topFiveRankedRewardConfig.gachaNames", "gachas"},
    {"wheelOfFortuneConfig.wheelGachaRewards", "gachas"},
    {"rollOffers.items.currency", "prices"},
    {"dailyWeeklyQuests.questType", "questTypes"},
    {"dailyWeeklyQuests.logic", "questDeeds"},
    {"questConfig.dailyChests.gachaReward", "gachas"},
    {"questConfig.weeklyChests.gachaReward", "gachas"},
    {"questConfig.seasonalChests.gachaReward", "gachas"},
    {"hunt.contracts.logic.sourceUnitInterests", "groups"},
    {"hunt.contracts.logic.targetUnitInterests", "groups"},
    {"seasonTomes", "tomes"},
    {"skirmish.rewards", "gachas"},
    {"skirmish.completionReward", "gachas"},
    {"commanderLevelChests", "gachas"},
    {"newArmy", "groups"},
    {"newSagaArmy", "groups"},
    {"chestOrder", "gachas"},
    {"beginner.unlocks.unitGroups", "groups"},
    {"tutorial.newArmy", "groups"},
    {"tutorial.showLeft", "groups"},
    {"tutorial.showRight", "groups"},
    {"tutorial.battles.army", "groups"},
    {"tutorial.battles.recruit", "groups"},
    {"tutorial.battles.train", "groups"},
    {"tutorial.battles.slide", "battlefields"},
    {"tutorial.chests", "gachas"},
    {"newPlayer.unlocks.unitGroups", "groups"},
    {"newPlayer.gachaSlots.gacha", "gachas"},
    {"newPlayer.adSequence.rewards.gachaId", "gachas"},
    {"opponents.favourites", "groups"},
    {"trustedArtifacts", "artifacts"},
    {"opponents.slide", "battlefields"},
    {"opponents.portraitId", "portraits"},
    {"sagaEncounters.rewards.unitUnlocks", "groups"},
    {"sagaArmies.army", "groups"},
    {"sagaArmies.slide", "battlefields"},
    {"lobbyItems.period", "questTypes"},
    {"lobbyItems.redirectionLink", "links"},
    {"raids.raid.portrait", "portraits"},
    {"raids.level.slide", "battlefields"},
    {"raids.level.unitGroupsOnSlide.levelInfo.unitType", "groups"},
    {"raids.modifiers", "modifiers"},
};

/// What the free-form values of effects, projectiles and others name. "*AbilityName" is any that ends so,
/// such as "breathTickAbilityName". The first that fits counts.
constexpr Reference kNamesInValues[] = {
    {"affectedEffectAbilities", "effectTypes"},
    {"affectedAbilities", "effectTypes"},
    {"addEffectType", "effectTypes"},
    {"effect", "effectTypes"},
    {"*Ability", "abilities"},
    {"*AbilityName", "abilities"},
    {"*AbilityNames", "abilities"},
    {"*AbilityTwoName", "abilities"},
    {"*AbilityId", "abilities"},
    {"*Abilities", "abilities"},
    {"abilityToInterrupt", "abilities"},
    {"*BuffName", "buffs"},
    {"buff", "buffs"},
    {"buffId", "buffs"},
    {"buffToAdd", "buffs"},
    {"availableBuffs", "buffs"},
    {"associateBuff", "buffs"},
    {"*BuffTag", "buffTags"},
    {"*BuffTags", "buffTags"},
    {"buffIgnoreTag", "buffTags"},
    {"projectileName", "projectiles"},
    {"*GroupName", "groups"},
    {"*GroupNames", "groups"},
    {"skeletonUnitGroup", "groups"},
    {"addedEffectId", "effects"},
    {"effectName", "effects"},
    {"effectList", "effects"},
    {"*CollisionEffects", "effects"},
    {"*ParticleEffect", "particleEffects"},
    {"particleSystemName", "particleEffects"},
    {"overrideProjectileLaunchEffect", "particleEffects"},
    {"tomeId", "tomes"},
    {"*TargetMask", "targets"},
    {"targetMasks", "targets"},
};

/// What things can't do without, between commas: left out, it would be read as nothing.
struct Needed {
    const char* place;
    const char* members;
    const char* onlyIf = nullptr;  ///< a switch of the thing itself
};
constexpr Needed kNeeded[] = {
    {"dailyWeeklyQuests", "questType,logic,requiredAmount,points"},
    {"groups", "rarity,customPool,unitMultiFactions,roles,formation", "isLive"},
    {"groups.parameters.parameters", "unitCount"},
    {"artifacts", "primaryEffect"},
    {"artifacts.primaryEffect", "triggers,tierUIType"},
    {"artifacts.secondaryEffects", "triggers,maxStepsPerTier"},
};

/// Where records name the class that reads their values, and which of these others read.
struct ReadByClass {
    const char* place;
    const char* others = "";
};
constexpr ReadByClass kOfArmyEffects[] = {
    {"artifacts.primaryEffect"},
    {"artifacts.secondaryEffects"},
    {"talents.talentEffects", "initEffect"},
    {"runes.runeEffects"},
    {"elixirs", "sortOrder,headerColor,AffectsEnemies"},
    {"modifiers"},
};

/// What the value with that key names, or none.
const char* NamedBy(std::string_view key) {
    for (const auto& [place, target] : kNamesInValues) {
        std::string_view end = place;
        const bool isEnd = end.starts_with('*');
        end.remove_prefix(isEnd);
        const size_t before = key.size() - std::min(key.size(), end.size());
        if ((isEnd || before == 0) && EqualsIgnoreCase(key.substr(before), end)) return target;
    }
    return nullptr;
}

/// "key.value,key.value": what a tome gives to the effect that it makes.
Document ValuesToSet(const std::string& text) {
    Document values = Document::Fields();
    for (const std::string& pair : Split(text, ',')) {
        const size_t dot = std::min(pair.find('.'), pair.size());
        values.Set(pair.substr(0, dot), pair.substr(std::min(dot + 1, pair.size())));
    }
    return values;
}

/// The way to a value while looking around, as a chain that costs nothing. Only faults need its names.
struct Step {
    const Step* before = nullptr;
    std::string_view member;
    const Document* item = nullptr;  ///< of a list, in place of a member

    Path Names() const {
        if (!before) return {};
        return Longer(before->Names(), item ? NameOfItem(*item) : std::string(member));
    }
};

/// Calls use(way, value) for what lies there. Lists on the way are walked.
template <class Use>
void VisitAt(std::string_view place, const Step& way, const Document& value, const Use& use) {
    if (value.Kind() == ValueKind::Array) {
        for (const Document& item : value.AsArray())
            VisitAt(place, {&way, {}, &item}, item, use);
    } else if (place.empty()) {
        use(way, value);
    } else if (value.Kind() == ValueKind::Document) {
        const std::string_view member = place.substr(0, place.find('.'));
        place.remove_prefix(std::min(member.size() + 1, place.size()));
        VisitAt(place, {&way, member}, value[member], use);
    }
}

class NameCheck {
  public:
    NameCheck(const std::vector<SampleFile>& files, std::vector<std::string>& faults)
        : m_files(files), m_faults(faults) {
        for (const Words& known : kWords) {
            for (const std::string& word : Split(known.words, ','))
                m_known[known.kind].insert(word);
        }
        for (const Brindlemark::Currency& currency : Brindlemark::CURRENCIES)
            if (currency.canBeWon) m_known["currencies"].emplace(currency.name);
        for (const QuestPeriod& period : QUEST_PERIODS)
            m_known["questTypes"].emplace(period.questType);
        for (const QuestDeed& deed : QUEST_DEEDS)
            m_known["questDeeds"].emplace(deed.logic);
        for (const auto& maker : m_projectiles)
            m_known["projectileTypes"].emplace(maker.name);
        for (const auto& maker : m_effects)
            m_known["effectTypes"].emplace(maker.name);
        for (const auto& maker : Brindlemark::Artifacts::ArtifactEffect::Classes())
            m_known["artifactEffectTypes"].emplace(maker.name);
        m_known["artifactEffectTypes"].emplace(Brindlemark::Artifacts::ArmyEffects::kRaidTimeElixir);
        for (const auto& maker : Brindlemark::TomeEffect::Classes())
            m_known["tomeEffectTypes"].emplace(maker.name);
        for (const std::string& name : BattleEffectNames())
            m_known["particleEffects"].insert(name);
        for (const Listed& listed : kListed) {
            for (const SampleFile& file : files) {
                for (const Document& item : file.content["definitions"][listed.list].AsArray())
                    AddKnown(file, listed, item[listed.name].AsText());
            }
        }
        for (const SampleFile& file : files) {
            for (const Document& effect : file.content["definitions"]["effects"].AsArray()) {
                const Ref made = MakeByName(m_effects, effect["effectType"].AsText());
                if (made && made->NeedsBuff()) m_lasting.insert(effect["effectID"].AsText());
            }
        }
    }

    void Run() {
        for (const SampleFile& file : m_files) {
            const Document& definitions = file.content["definitions"];
            const auto check = [&](std::string_view place, const char* target) {
                Follow(file, {}, file.content, place, target);
                Follow(file, {}, definitions, place, target);
            };
            for (const Reference& reference : kReferences)
                check(reference.place, reference.target);
            for (const ShopTabRow& tab : SHOP_TABS)
                check("shopData." + std::string(tab.member) + ".items.currency", "prices");
            FindItems(file, {}, file.content);
            for (const Needed& needed : kNeeded)
                CheckNeeded(file, definitions, needed);
            CheckValues(file, definitions, {"effects", "sortOrder"}, "effectType", m_effects);
            CheckValues(file, definitions, {"projectiles"}, "projectileType", m_projectiles);
            CheckValues(file, definitions, {"tomes.effects", "value,coolDown"}, "effectType",
                        Brindlemark::TomeEffect::Classes());
            for (const ReadByClass& read : kOfArmyEffects)
                CheckValues(file, definitions, read, "effectType",
                            Brindlemark::Artifacts::ArtifactEffect::Classes());
            CheckValuesToSet(file, definitions);
            CheckEffectsOfProjectiles(file, definitions);
            CheckMovementSounds(file, definitions);
            CheckRivals(file, definitions);
        }
    }

  private:
    void AddKnown(const SampleFile& file, const Listed& listed, const std::string& name) {
        if (!m_known[listed.list].insert(name).second)
            AddFault(file, {listed.list, name}, "\"" + name + "\" is there twice", m_faults, true);
    }

    /// Texts may hold several names between commas.
    void Follow(const SampleFile& file, const Step& way, const Document& value, std::string_view place,
                const char* target) {
        VisitAt(place, way, value, [&](const Step& at, const Document& names) {
            if (names.AsText().empty()) return;
            for (const std::string& name : Split(names.AsText(), ','))
                CheckName(file, at, name, names.AsText(), target);
        });
    }

    void CheckNeeded(const SampleFile& file, const Document& definitions, const Needed& needed) {
        VisitAt(needed.place, {}, definitions, [&](const Step& way, const Document& record) {
            if (record.Kind() != ValueKind::Document || (needed.onlyIf && !record[needed.onlyIf].AsBool()))
                return;
            for (const std::string& member : Split(needed.members, ','))
                if (!record.AsFields().Contains(member))
                    AddFault(file, way.Names(), "there is no \"" + member + "\"", m_faults);
        });
    }

    /// Finds values that the class which a record names never reads: they are misspelt.
    template <class Makers>
    void CheckValues(const SampleFile& file, const Document& definitions, const ReadByClass& read,
                     const char* type, const Makers& makers) {
        VisitAt(read.place, {}, definitions, [&](const Step& way, const Document& record) {
            const Step values{&way, "values"};
            FindUnread(file, values, record["values"], record[type].AsText(), makers, read.others);
        });
    }

    /// The same in those that tomes give to the effects which they make.
    void CheckValuesToSet(const SampleFile& file, const Document& definitions) {
        VisitAt("tomes.effects.values", {}, definitions, [&](const Step& way, const Document& values) {
            const Document set = ValuesToSet(values["setKeyValues"].AsText());
            for (const char* type : {"effect", "addEffectType"})
                FindUnread(file, {&way, "setKeyValues"}, set, values[type].AsText(), m_effects,
                           "applyProbability");
        });
    }

    template <class Makers>
    void FindUnread(const SampleFile& file, const Step& way, const Document& values, const std::string& type,
                    const Makers& makers, std::string_view others) {
        const Ref reader = MakeByName(makers, type);
        if (!reader) return;  // another check tells it
        OrderedMap<std::string, std::string> written;
        for (const auto& [name, value] : values.AsFields())
            written.Set(name, value.AsText());
        Brindlemark::Values::Names asked;
        for (const std::string& name : Split(others, ','))
            asked.insert(name);
        Brindlemark::Values read(written, &asked);
        reader->ReadValues(read);
        for (const auto& [name, value] : written)
            if (!asked.contains(name))
                AddFault(file, Longer(way.Names(), name), "\"" + name + "\" is no value of " + type,
                         m_faults);
    }

    /// What lasts would last for ever.
    void CheckEffectsOfProjectiles(const SampleFile& file, const Document& definitions) {
        for (const Document& projectile : definitions["projectiles"].AsArray()) {
            const Ref made = MakeByName(m_projectiles, projectile["projectileType"].AsText());
            if (!made || made->TakesEffectsBack()) continue;
            for (const Document& id : projectile["effectIds"].AsArray())
                if (m_lasting.contains(id.AsText()))
                    AddFault(file, {"projectiles", NameOfItem(projectile), "effectIds", id.AsText()},
                             "it would never end: put it into a buff, and give that by an ApplyBuff",
                             m_faults);
        }
    }

    /// A skin whose units are heard one by one names an event in place of a word.
    void CheckMovementSounds(const SampleFile& file, const Document& definitions) {
        const Step top;
        for (const Document& skin : definitions["skins"].AsArray()) {
            const std::string& sound = skin["audioUnitMovementLoop"].AsText();
            if (!sound.empty() && skin["values"]["audioSingleMove"].AsText().empty())
                CheckName(file, {&top, {}, &skin}, sound, sound, "movementSounds");
        }
    }

    /// On the other side, units wear other colours. Bosses have no other side.
    void CheckRivals(const SampleFile& file, const Document& definitions) {
        const auto check = [&](const Document& unit, const char* member, const std::string& skin) {
            if (!m_known["skins"].contains(skin) || m_known["skins"].contains("rival_" + skin)) return;
            AddFault(file, {"units", NameOfItem(unit), member, skin},
                     "\"rival_" + skin + "\" is not in skins: opponents' would look like the player's own",
                     m_faults);
        };
        for (const Document& unit : definitions["units"].AsArray()) {
            if (std::ranges::count(unit["unitTags"].AsArray(), Document("boss")) > 0) continue;
            check(unit, "defaultSkin", unit["defaultSkin"].AsText());
            for (const Document& skin : unit["skins"].AsArray())
                check(unit, "skins", skin.AsText());
        }
    }

    void FindItems(const SampleFile& file, const Step& way, const Document& value) {
        for (const Document& item : value.AsArray())
            FindItems(file, {&way, {}, &item}, item);
        for (const auto& [name, inner] : value.AsFields()) {
            const Step step{&way, name};
            if (name == "values") CheckNamesInValues(file, step, inner);
            FindItems(file, step, inner);
        }
        const std::string &category = value["category"].AsText(), &name = value["name"].AsText();
        const bool isAchievement = !value["tiers"].AsArray().empty();  // with categories of their own
        if (category.empty() || isAchievement) return;
        const Brindlemark::ItemKind* kind = Brindlemark::FindItemKind(category);
        if (!kind)  // the word stands before the item's name
            AddFault(file, Longer((way.item ? *way.before : way).Names(), category),
                     "\"" + category + "\" is no kind of item", m_faults);
        else if (!name.empty() && *kind->listedIn)  // without a name, chance chooses the item
            CheckName(file, way, name, name, kind->listedIn);
    }

    void CheckNamesInValues(const SampleFile& file, const Step& way, const Document& values) {
        for (const auto& [key, value] : values.AsFields()) {
            const bool isSwitch = value.AsText() == "true" || value.AsText() == "false";
            if (key == "setKeyValues") CheckNamesInValues(file, {&way, key}, ValuesToSet(value.AsText()));
            const char* target = isSwitch ? nullptr : NamedBy(key);
            if (target) Follow(file, {&way, key}, value, "", target);
        }
    }

    void CheckName(const SampleFile& file, const Step& way, const std::string& name,
                   const std::string& written, const char* target) {
        if (!m_known[target].contains(name))
            AddFault(file, Longer(way.Names(), written), "\"" + name + "\" is not in " + std::string(target),
                     m_faults);
    }

    const std::vector<SampleFile>& m_files;
    std::vector<std::string>& m_faults;
    const std::vector<Maker<Brindlemark::Effect>> m_effects = Brindlemark::AllEffects();
    const std::vector<Maker<Brindlemark::Projectile>> m_projectiles = Brindlemark::AllProjectiles();
    std::map<std::string, std::set<std::string>, std::less<>> m_known;
    std::set<std::string> m_lasting;  ///< effects that need a buff
};

}  // namespace

std::string PlaceInFile(const SampleFile& file, size_t position) {
    const auto end = file.text.begin() + static_cast<ptrdiff_t>(std::min(position, file.text.size()));
    return file.name + ":" + std::to_string(1 + std::count(file.text.begin(), end, '\n')) + ": ";
}

void CheckMembers(const SampleFile& file, std::vector<std::string>& faults) {
    SampleGame* read = New<SampleGame>();
    if (!read->Read(BsonReader(WriteBson(file.content)))) {
        const auto itself = [](const Document& content) { return content; };
        FindUnreadable(file, {}, file.content, itself, faults);
    } else {
        FindUnknownMembers(file, {}, file.content, ReadJson(read->ToJSON()).value(), faults);
    }
}

void CheckNames(const std::vector<SampleFile>& files, std::vector<std::string>& faults) {
    NameCheck(files, faults).Run();
}

}  // namespace Backend
