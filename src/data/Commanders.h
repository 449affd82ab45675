#pragma once

#include "base/EnumNames.h"
#include "data/DataObject.h"

namespace Brindlemark::Data {
class EquippedCommanderInfo;
class TalentDataObject;
}  // namespace Brindlemark::Data

/// A rune on a commander.
class AttachedRuneConfig : public Corbeline::DataObject {
  public:
    RECORD(AttachedRuneConfig)
    std::string runeId;
    DateTime runeExpirationTime;
};

/// How far a talent was upgraded.
class UpgradedTalentsConfig : public Corbeline::DataObject {
  public:
    RECORD(UpgradedTalentsConfig)
    std::string talentId;
    int currentLevel = 0;
};

/// A commander that a player has.
class CommanderSlotConfig : public Corbeline::DataObject {
  public:
    RECORD(CommanderSlotConfig)
    bool active = false;
    std::string commanderId;
    int level = 0;
    int commanderXP = 0;
    int talentPoints = 0;
    int resetTokensUsed = 0;
    OrderedMap<int, Ref<AttachedRuneConfig>> attachedRunes;  ///< by slot
    std::vector<std::string> attachedTalents;
    std::vector<Ref<UpgradedTalentsConfig>> upgradedTalents;

    /// As it goes into a battle now, without the runes that have expired.
    Brindlemark::Data::EquippedCommanderInfo* Equipped() const;
    bool HasTalent(std::string_view talentId) const;
    /// 1 for a talent that wasn't upgraded.
    int TalentLevel(std::string_view talentId) const;
};

namespace Brindlemark::Artifacts {

/// A kind of commander.
class CommanderMetaData : public Corbeline::DataObject {
  public:
    RECORD(CommanderMetaData)
    enum class CommandeRarity { common, rare, epic, mythic };

    std::string commanderId;
    bool isLive = false;
    std::string effectType;  ///< the effect's class
    std::vector<std::string> passiveTalents;
    std::string asset;
    std::string commanderRarity;
    OrderedMap<std::string, std::string> values;

    /// The commander's own, which comes first, and all others of their tree.
    std::vector<std::string> Talents() const;
    /// Whether it is the next one to be learnt, by a commander who has learnt these.
    bool CanLearn(const Data::TalentDataObject& talent,
                  const std::vector<const Data::TalentDataObject*>& learnt) const;
};
ENUM_NAMES(CommanderMetaData::CommandeRarity, common, rare, epic, mythic)

}  // namespace Brindlemark::Artifacts

namespace Brindlemark::Data {

using Corbeline::DataObject;

/// The commander of an army.
class EquippedCommanderInfo : public DataObject {
  public:
    RECORD(EquippedCommanderInfo)
    std::string commanderId;
    int level = 0;
    std::vector<std::string> attachedRunes;
    std::vector<std::string> attachedTalents;
    std::vector<Ref<UpgradedTalentsConfig>> upgradedTalents;

    /// 1 for a talent that wasn't upgraded.
    int GetCurrentTalentLevel(std::string_view talentId) const;
};

/// What the levels of commanders of one rarity cost.
class CommanderBaseValue : public DataObject {
  public:
    RECORD(CommanderBaseValue)
    double baseXP = 0;
    double xpGrowthRate = 0;
    double xpVariable = 0;
    double baseGold = 0;
    double basePrismatic = 0;
    double currencyGrowthRate = 0;
    // Costs are rounded up to a multiple of these.
    double goldVariable = 0;
    double prismaticVariable = 0;
    std::vector<int> maxLevel;  ///< by the player's rank, from rank 1

    // To reach a level.
    double XpCost(int level) const;
    double GoldCost(int level) const;
    double PrismaticCost(int level) const;
    bool IsOpen(int level, int playerRank) const;
};

/// What levels of commanders cost, and what they open.
class CommanderLevelUpConfig : public DataObject {
  public:
    RECORD(CommanderLevelUpConfig)
    Ref<CommanderBaseValue> commonCommanderCosts;
    Ref<CommanderBaseValue> rareCommanderCosts;
    Ref<CommanderBaseValue> epicCommanderCosts;
    Ref<CommanderBaseValue> mythicCommanderCosts;
    std::vector<int> commanderRuneSlotUnlockLevel;  ///< the commander's level, by slot

    /// None for an unknown rarity.
    CommanderBaseValue* CostsOf(std::string_view rarity) const;
    bool IsRuneSlotOpen(int slot, int commanderLevel) const;
};

/// From which rank players have commanders.
class CommanderUnlockRankConfig : public DataObject {
  public:
    RECORD(CommanderUnlockRankConfig)
    int minimumRank = 0;

    /// Also without a rule.
    static int RankOf(const CommanderUnlockRankConfig* config) {
        constexpr int kUsual = 6;
        return config ? config->minimumRank : kUsual;
    }
};

// Talents

enum class TalentRarity { basic, advanced, elite, mastery, ascendant };
ENUM_NAMES(TalentRarity, basic, advanced, elite, mastery, ascendant)

/// What it takes to learn a talent.
class CommanderTalentUnlockRequirement : public DataObject {
  public:
    RECORD(CommanderTalentUnlockRequirement)
    int talentPoint = 0;  ///< how many it takes
};

/// What it costs to upgrade a talent, before its level counts.
class CommanderTalentUpgradeBaseValue : public DataObject {
  public:
    RECORD(CommanderTalentUpgradeBaseValue)
    double baseGold = 0;
    double basePrismaticFragments = 0;
    double goldMultiplier = 0;
    double prismaticFragmentsMultiplier = 0;

    // To reach a level.
    int GoldCost(int level) const;
    int PrismaticCost(int level) const;
};

/// What talents cost.
class CommanderTalentConfig : public DataObject {
  public:
    RECORD(CommanderTalentConfig)
    OrderedMap<TalentRarity, Ref<CommanderTalentUnlockRequirement>> unlockRequirements;
    OrderedMap<TalentRarity, Ref<CommanderTalentUpgradeBaseValue>> upgradeRequirements;

    /// Talent points; 0 for an unknown rarity.
    int UnlockCost(std::string_view rarity) const;
    /// None for an unknown rarity.
    CommanderTalentUpgradeBaseValue* UpgradeCostsOf(std::string_view rarity) const;
};

/// What it costs to take all talents of a commander back.
class ResetTokenConfig : public DataObject {
  public:
    RECORD(ResetTokenConfig)
    int baseGemCost = 0;
    float costMultiplier = 0;  ///< for each time before
    int maxResetsPerCommander = 0;

    /// Gems, for a commander whose talents were taken back that often.
    int Cost(int resetsBefore) const;
};

/// What a talent or rune does.
class CommanderEffectDataObject : public DataObject {
  public:
    RECORD(CommanderEffectDataObject)
    std::string effectId;
    std::string effectType;  ///< the effect's class
    std::string triggers;
    std::vector<float> value;  ///< by level
    std::string valueType;     ///< how it is shown
    OrderedMap<std::string, std::string> values;

    /// 0 for a level without one.
    float ValueAt(int level) const;
};
using TalentEffectDataObject = CommanderEffectDataObject;
using RuneEffectDataObject = CommanderEffectDataObject;

/// A talent in the tree of the commanders.
class TalentDataObject : public DataObject {
  public:
    RECORD(TalentDataObject)
    std::string talentId;
    std::string talentType;
    std::string talentRarity;
    std::string uiAssetName;
    std::vector<Ref<TalentEffectDataObject>> talentEffects;
    int maxLevel = 0;
    std::string uiSlot;  ///< its place in the tree
    bool isLive = false;
    std::vector<std::string> nextTalent;  ///< those that it opens
    std::vector<std::string> nextTalentPath;
};

enum class RuneRarity { common, uncommon, rare, epic, legendary };
ENUM_NAMES(RuneRarity, common, uncommon, rare, epic, legendary)

/// A kind of rune.
class RunesDataObject : public DataObject {
  public:
    RECORD(RunesDataObject)
    std::string runeId;
    std::string runeFamily;
    std::string runeType;
    std::string runeRarity;
    std::string uiAssetName;
    std::vector<Ref<RuneEffectDataObject>> runeEffects;
    bool isLive = false;
    float duration = 0;
    int upgradeRequirement = 0;  ///< how many make one of `upgradeResult`
    int rank = 0;
    OrderedMap<std::string, std::string> values;
    std::string upgradeResult;  ///< empty for the last of its family
};

}  // namespace Brindlemark::Data
