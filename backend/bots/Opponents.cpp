#include "backend/bots/Opponents.h"

#include <algorithm>
#include <cmath>
#include <deque>
#include <tuple>

#include "backend/bots/ClanMates.h"
#include "backend/clans/Clans.h"
#include "backend/endpoints/Boards.h"
#include "backend/endpoints/Items.h"
#include "backend/endpoints/Season.h"
#include "base/AtClamped.h"
#include "base/Text.h"
#include "data/Artifacts.h"
#include "data/Commanders.h"
#include "data/Cosmetics.h"
#include "data/Inventory.h"
#include "data/ItemKinds.h"
#include "data/Level.h"
#include "data/Season.h"
#include "data/Tomes.h"
#include "data/Units.h"

using namespace Brindlemark::Artifacts;
using namespace Brindlemark::Data;
using Brindlemark::ItemKinds;

namespace Backend {

namespace {

using Group = const UnitGroupDataObject*;

constexpr double kEvenWinRate = 50;

// --- Armies

constexpr size_t kRowLength = 4;

/// Where groups stand, from the front to the back. Healers only reach those who stand close.
enum class Place { Shield, Melee, Support, Shooter };

Place PlaceOf(const UnitGroupDataObject& group) {
    const std::string_view role = group.roles.empty() ? "" : std::string_view(group.roles.front());
    if (role == "tank") return Place::Shield;
    if (role == "damageRanged") return Place::Shooter;
    return role == "support" ? Place::Support : Place::Melee;
}

/// Fills one part of an army.
class Recruiter {
  public:
    Recruiter(const std::vector<std::string>& favourites, Random& chance)
        : m_favourites(favourites), m_chance(chance) {}

    /// Answers how much power was left over.
    int Hire(const std::vector<Group>& candidates, int power, std::vector<Group>& army) {
        while (const Group group = Pick(candidates, power, army)) {
            army.push_back(group);
            power -= group->Cost();
        }
        return power;
    }

  private:
    Group Pick(const std::vector<Group>& candidates, int power, const std::vector<Group>& army) {
        const auto weight = [&](Group group) {
            const auto same = std::ranges::count(army, group);
            const int most = PlaceOf(*group) == Place::Support || group->Cost() > 2 ? 1 : 4;
            if (group->Cost() > power || same >= most) return 0;
            return std::ranges::count(m_favourites, group->name) > 0 ? 4 : 1;
        };
        int sum = 0;
        for (const Group group : candidates)
            sum += weight(group);
        int draw = m_chance.Range(0, sum);
        for (const Group group : candidates) {
            draw -= weight(group);
            if (draw < 0) return group;
        }
        return nullptr;
    }

    const std::vector<std::string>& m_favourites;
    Random& m_chance;
};

/// Spreads groups over as few rows as they need, with the same ones on both wings.
void AddRows(std::vector<Group> groups, ArmyRows& rows) {
    std::ranges::sort(groups, {}, [](Group group) {
        return std::tuple(PlaceOf(*group), group->displayOrder, std::string_view(group->name));
    });
    size_t next = 0;
    for (size_t row = (groups.size() + kRowLength - 1) / kRowLength; row > 0; --row) {
        const size_t length = (groups.size() - next + row - 1) / row;
        std::deque<std::string> names;
        for (size_t i = 0; i < length; ++i) {
            const std::string& name = groups[next++]->name;
            i % 2 == 0 ? names.push_back(name) : names.push_front(name);
        }
        rows.emplace_back(names.begin(), names.end());
    }
}

// --- How strong armies are

int UnitsIn(const MetaDataObject& definitions, const UnitGroupDataObject& group, int level) {
    const auto step = std::ranges::count_if(definitions.unitUpgradeCostConfig->unitGroupSizeScalingLevels,
                                            [level](int first) { return first <= level; });
    const auto* values = group.GetLevelParameters(static_cast<int>(std::max<int64_t>(step, 1)));
    const std::string* count = values ? values->Find("unitCount") : nullptr;
    return count ? ParseInt32(*count).value_or(1) : 1;
}

/// What a group counts for on the field, in power that new ones would need. At some levels it gets more
/// units, which counts for more than all that each of them gains. Some gain more attack than health.
double StrengthOf(const MetaDataObject& definitions, const UnitGroupDataObject& group, int level) {
    const UnitDataObject& unit = Get(definitions.units, &UnitDataObject::name, group.unitName);
    const auto growth = [level](double gain) { return (1 + gain * level) / (1 + gain); };
    const double units = UnitsIn(definitions, group, level);
    return group.Cost() * units / UnitsIn(definitions, group, 1) *
           std::sqrt(growth(unit.healthGainPerLevel) * growth(unit.attackPowerGainPerLevel));
}

struct Strength {
    int power = 0;
    double onField = 0;
};

int LevelOf(const PlayerResources& resources, const Brindlemark::UnitGroupLevelInfo& group) {
    for (const Ref<InventoryUnit>& unit : resources.units) {
        if (group.inventoryId == unit->inventoryId) return unit->unitLevel;
    }
    return group.unitLevel;
}

Strength StrengthOf(const Call& call) {
    const PlayerData& player = call.Player();
    Strength strength;
    for (const Ref<LevelMeta>& army : player.levels) {
        if (army->version != player.activeArmy) continue;
        for (const Ref<Brindlemark::UnitGroupLevelInfo>& info : army->unitGroupsOnSlide) {
            const Group group = FindUnitGroup(call.Definitions(), info->unitType);
            if (!group) continue;
            strength.power += group->Cost();
            strength.onField += StrengthOf(call.Definitions(), *group, LevelOf(*player.resources, *info));
        }
    }
    // Nobody can fight an army without units.
    return strength.power > 0 ? strength : Strength{1, 1};
}

/// The army's strength if all of it had that level.
double StrengthAt(const MetaDataObject& definitions, const LevelMeta& army, double level) {
    const int below = TruncToInt32(level);
    double strength = 0;
    for (const Ref<Brindlemark::UnitGroupLevelInfo>& info : army.unitGroupsOnSlide) {
        const UnitGroupDataObject& group = UnitGroup(definitions, info->unitType);
        const double least = StrengthOf(definitions, group, below);
        strength += least + (level - below) * (StrengthOf(definitions, group, below + 1) - least);
    }
    return strength;
}

/// Raises a new army's levels evenly until it is about that strong.
void Train(const MetaDataObject& definitions, double strength, LevelMeta& army, Random& chance) {
    auto& groups = army.unitGroupsOnSlide.Edit();
    const auto first = static_cast<size_t>(chance.Range(0, std::max<int>(std::ssize(groups), 1)));
    double now = StrengthAt(definitions, army, 1);
    for (int level = 2; level <= definitions.unitUpgradeCostConfig->maxLevel; ++level) {
        for (size_t i = 0; i < groups.size(); ++i) {
            Brindlemark::UnitGroupLevelInfo& info = *groups[(first + i) % groups.size()];
            const UnitGroupDataObject& group = UnitGroup(definitions, info.unitType);
            const double gain =
                StrengthOf(definitions, group, level) - StrengthOf(definitions, group, level - 1);
            if (now + gain / 2 > strength) return;
            now += gain;
            info.unitLevel = level;
        }
    }
}

// --- What an army carries

/// How much players of that rating have of all that the last rank leaves to gain: from 0, where the leagues
/// begin, to 1 far above their last step, which nobody would reach otherwise.
double MasteryAt(const MetaDataObject& definitions, int mmr) {
    constexpr double kUntilAll = 3300;
    const auto& leagues = definitions.seasonData->leagueConfig->leagues;
    return leagues.empty() ? 0 : std::clamp((mmr - leagues.front()->mmr) / kUntilAll, 0.0, 1.0);
}

template <class List>
const auto& PickFrom(const List& list, Random& chance) {
    return list[static_cast<size_t>(chance.Range(0, static_cast<int>(list.size())))];
}

/// The same, but masters know what is best.
template <class List, class IsBest>
auto PickFrom(const List& list, double mastery, IsBest isBest, Random& chance) {
    List best;
    if (mastery > 0 && chance.Value() < mastery) std::ranges::copy_if(list, std::back_inserter(best), isBest);
    return PickFrom(best.empty() ? list : best, chance);
}

void AddTome(const std::string& group, const std::string& tome, int slot, LevelMeta& army) {
    auto* learnt = New<UnitSkill>();
    learnt->unitId = group;
    learnt->skillId = tome;
    learnt->slot = slot;
    army.skills.Edit().emplace_back(learnt);
}

/// Groups have learnt half of the tomes that players' groups can have at their level, more often common ones.
/// Masters' have all of them.
void TeachTomes(const MetaDataObject& definitions, int rank, double mastery, LevelMeta& army,
                Random& chance) {
    const double learntShare = std::lerp(0.45, 1, mastery);
    const std::vector<int>& levels = definitions.unitUpgradeCostConfig->skillSlotUnlockLevel;
    int number = 0;
    for (const Ref<Brindlemark::UnitGroupLevelInfo>& info : army.unitGroupsOnSlide.Edit()) {
        info->inventoryId = "group " + std::to_string(++number);  // by which tomes know it
        const UnitGroupDataObject& group = UnitGroup(definitions, info->unitType);
        std::vector<const TomeDataObject*> learnt;
        for (size_t i = 0; i < levels.size() && info->unitLevel >= levels[i]; ++i) {
            const int slot = static_cast<int>(i);
            std::vector<const TomeDataObject*> fitting;
            for (const Ref<TomeDataObject>& tome : definitions.tomes) {
                // Whoever left their faction would lose the artifacts that are for it. Beginners' tomes are
                // gifts that nobody finds later.
                if (!tome->CanBeLearnt(group, slot, rank, learnt) || tome->ContainsFamily("changeFaction") ||
                    std::ranges::count(tome->customPool, "beginners") > 0)
                    continue;
                const int weight = 4 - ItemKinds::GetRarityValue(tome->rarity);
                fitting.insert(fitting.end(), static_cast<size_t>(weight), tome.Get());
            }
            if (fitting.empty() || chance.Value() > learntShare) continue;
            const auto isBest = [](const TomeDataObject* tome) { return tome->rarity == ItemKinds::GOLD; };
            learnt.push_back(PickFrom(fitting, mastery, isBest, chance));
            AddTome(info->inventoryId, learnt.back()->tomeId, slot, army);
        }
    }
}

/// Whether enough of the army's power is of the faction that the artifact is for.
bool IsWorthCarrying(const MetaDataObject& definitions, const ArtifactItemMetaData& artifact,
                     const LevelMeta& army) {
    constexpr double kLeastShare = 0.4;
    if (artifact.faction.empty()) return true;
    int all = 0, fitting = 0;
    for (const Ref<Brindlemark::UnitGroupLevelInfo>& info : army.unitGroupsOnSlide) {
        const UnitGroupDataObject& group = UnitGroup(definitions, info->unitType);
        all += group.Cost();
        if (std::ranges::count(group.unitMultiFactions, artifact.faction) > 0) fitting += group.Cost();
    }
    return fitting >= kLeastShare * all;
}

bool Accepts(const Brindlemark::ArtifactSlotConfig& slots, int slot, const ArtifactItemMetaData& artifact,
             int rank) {
    return slots.IsOpen(slot, rank) &&
           std::ranges::count(slots.artifactSlots[static_cast<size_t>(slot)]->compatibleRarities,
                              artifact.rarity) > 0;
}

/// Gives an artifact for each slot that players of that rank have, the stronger the longer they have had it.
void AddArtifacts(const SampleGame& game, int rank, double mastery, LevelMeta& army, Random& chance) {
    constexpr int kRanksForTier = 5;
    const MetaDataObject& definitions = *game.definitions;
    const auto isTrusted = [&game](const std::string& id) {
        return std::ranges::count(game.trustedArtifacts, id) > 0;
    };
    const Brindlemark::ArtifactSlotConfig& slots = *definitions.artifactSlotConfig;
    for (int slot = 0; slot < std::ssize(slots.artifactSlots); ++slot) {
        std::vector<std::string> fitting;
        for (const Ref<ArtifactItemMetaData>& artifact : definitions.artifacts) {
            const bool isCarried = std::ranges::count(army.artifacts, artifact->artifactId,
                                                      &ArtifactInventoryItem::artifactId) > 0;
            if (Accepts(slots, slot, *artifact, rank) && !isCarried &&
                IsWorthCarrying(definitions, *artifact, army))
                fitting.push_back(artifact->artifactId);
        }
        if (fitting.empty()) continue;
        auto* artifact = New<ArtifactInventoryItem>();
        artifact->artifactId = PickFrom(fitting, mastery, isTrusted, chance);
        artifact->slot = slot;
        const int ranks = rank - slots.artifactSlots[static_cast<size_t>(slot)]->unlockRank;  // with it
        const int most = ItemKinds::MAX_ARTIFACT_TIER_AMOUNT;
        artifact->tier = TruncToInt32(std::lerp(std::min(ranks / kRanksForTier, most), most, mastery));
        artifact->level = chance.Range(0, std::min(ranks, ItemKinds::MAX_ARTIFACT_LEVEL_PER_TIER) + 1);
        artifact->attunements = RollAttunements(artifact->tier, chance);
        for (int& roll : artifact->attunements->rolls)
            roll = TruncToInt32(
                std::lerp(roll, ItemKinds::ARTIFACT_ATTUNEMENT_RANDOMNESS_DIE_FACE_AMOUNT - 1, mastery));
        army.artifacts.emplace_back(artifact);
    }
}

/// Gives a commander with the talent of their own, and more at higher ranks.
void AddCommander(const Context& context, int rank, LevelMeta& army, Random& chance) {
    constexpr int kRanksPerTalent = 3;
    const auto& commanders = context.Definitions().commander;
    const int firstRank = context.game.newPlayer->commanderUnlockRankConfig->minimumRank;
    if (rank < firstRank || commanders.empty()) return;
    const CommanderMetaData& kind = *PickFrom(commanders, chance);
    army.commander = New<EquippedCommanderInfo>();
    army.commander->commanderId = kind.commanderId;
    army.commander->level = rank - firstRank + 1;
    army.commander->attachedTalents = {kind.effectType};
    for (int i = kRanksPerTalent; i <= rank - firstRank && !kind.passiveTalents.empty();
         i += kRanksPerTalent) {
        const std::string& talent = PickFrom(kind.passiveTalents, chance);
        if (std::ranges::count(army.commander->attachedTalents, talent) == 0)
            army.commander->attachedTalents.push_back(talent);
    }
}

/// The level that units of players with that rating have on average. It rises ever more slowly, since each
/// level costs a quarter more than the one before. Masters' units have the highest one.
double UsualLevel(const Context& context, int mmr, double mastery) {
    constexpr double kMmrForFirstLevels = 170, kLevels = 4.65;
    const double level =
        1 + kLevels * std::log1p(std::max(mmr - context.game.newPlayer->mmr, 0) / kMmrForFirstLevels);
    const int highest = context.Definitions().unitUpgradeCostConfig->maxLevel;
    return std::lerp(std::min<double>(level, highest), highest, mastery);
}

/// How much power an opponent's army has. The more experienced the player, the more of them bring all that
/// their rank allows, or few groups that got all the gold would climb fastest. Who keeps losing meets armies
/// of their own size again.
double PowerOfOpponents(const Call& call, int own) {
    constexpr double kFirstBattles = 40, kUntilWhole = 60, kHopeless = 40;
    const PlayerData& player = call.Player();
    const double experience =
        std::clamp((player.wins + player.losses - kFirstBattles) / kUntilWhole, 0.0, 1.0);
    // Who has just risen to a rank has no more groups yet.
    const int whole = std::max(AtClamped(call.Definitions().rankConfigs, player.rank)->armyPower - 1, own);
    const double hope = (player.slidingWinRate - kHopeless) / (kEvenWinRate - kHopeless);
    return std::lerp(own, whole, experience * std::clamp(hope, 0.0, 1.0));
}

}  // namespace

int UnitsIn(const MetaDataObject& definitions, const LevelMeta& army) {
    int units = 0;
    for (const Ref<Brindlemark::UnitGroupLevelInfo>& group : army.unitGroupsOnSlide)
        units += UnitsIn(definitions, UnitGroup(definitions, group->unitType), group->unitLevel);
    return units;
}

ArmyRows ComposeArmy(const MetaDataObject& definitions, const std::vector<std::string>& favourites, int rank,
                     int power, Random& chance) {
    std::vector<Group> fighters, shooters;
    for (const Ref<UnitGroupDataObject>& group : definitions.groups) {
        const bool isForBeginners = std::ranges::count(group->tags, "beginners") > 0;
        if (group->isLive && group->unlockRank <= rank && !isForBeginners)
            (PlaceOf(*group) == Place::Shooter ? shooters : fighters).push_back(group.Get());
    }
    // Of armies with other shares of fighters, most lose.
    const int forFighters = RoundToInt32(power * chance.Range(0.55f, 0.7f));
    Recruiter recruiter(favourites, chance);
    std::vector<Group> front, back;
    int left = power - forFighters + recruiter.Hire(fighters, forFighters, front);
    left = recruiter.Hire(shooters, left, back);
    recruiter.Hire(fighters, left, front);

    ArmyRows rows;
    AddRows(std::move(front), rows);
    AddRows(std::move(back), rows);
    return rows;
}

ArmyRows LineUp(const MetaDataObject& definitions, const std::vector<std::string>& groups) {
    std::vector<Group> front, back;
    for (const std::string& name : groups) {
        const Group group = &UnitGroup(definitions, name);
        (PlaceOf(*group) == Place::Shooter ? back : front).push_back(group);
    }
    ArmyRows rows;
    AddRows(std::move(front), rows);
    AddRows(std::move(back), rows);
    return rows;
}

const Opponent& ChooseOpponent(const SampleGame& game, int mmr, std::string_view last, Random& chance) {
    constexpr size_t kNearest = 24;
    std::vector<const Opponent*> near;
    for (const Ref<Opponent>& opponent : game.opponents) {
        if (opponent->name != last) near.push_back(opponent);
    }
    std::ranges::stable_sort(near, {},
                             [mmr](const Opponent* opponent) { return std::abs(opponent->mmr - mmr); });
    near.resize(std::min(near.size(), kNearest));
    return *PickFrom(near, chance);
}

const Opponent& NextOpponent(Call& call, Random& chance) {
    const Opponent& next = ChooseOpponent(call.game, call.Player().mmr, call.account.lastOpponent, chance);
    call.account.lastOpponent = next.name;
    return next;
}

const Opponent* FindOpponent(const SampleGame& game, std::string_view name) {
    const auto known = std::ranges::find(game.opponents, name, &Opponent::name);
    return known == game.opponents.end() ? nullptr : known->Get();
}

double ShareForWins(int wins) {
    return std::min(0.75 + 0.1 * wins, 1.0);
}

double ExperienceAfter(int battles) {
    constexpr double kFirstDays = 80, kUntilUsual = 160;
    return std::clamp((battles - kFirstDays) / kUntilUsual, 0.0, 1.0);
}

LevelMeta* BuildSagaArmy(const MetaDataObject& definitions, const SagaArmy& waiting) {
    LevelMeta* army = BuildArmy(definitions, waiting.army, waiting.unitLevel, waiting.slide);
    constexpr float kHighest = 6;  // rows of four groups are higher than the first battlefields
    float highest = kHighest;
    for (const Ref<Brindlemark::UnitGroupLevelInfo>& group : *army->unitGroupsOnSlide)
        highest = std::max(highest, group->positionY);
    for (const Ref<Brindlemark::UnitGroupLevelInfo>& group : army->unitGroupsOnSlide.Edit())
        group->positionY *= kHighest / highest;
    return army;
}

void DressAsRivals(const MetaDataObject& definitions, LevelMeta& army) {
    for (const Ref<UnitDataObject>& unit : definitions.units) {
        const std::string* chosen = army.skins->Find(unit->name);
        const std::string skin = "rival_" + (chosen ? *chosen : unit->defaultSkin);
        if (std::ranges::count(definitions.skins, skin, &SkinDataObject::skinID) > 0)
            army.skins.Edit().Set(unit->name, skin);
    }
}

static Brindlemark::Data::SeasonRecord* RecordAt(const Context& context, int mmr) {
    auto* record = New<Brindlemark::Data::SeasonRecord>();
    record->mmr = mmr;
    record->pos = LeaderboardPosition(context, mmr);
    return record;
}

static PlayerProfileData* ProfileOf(const Context& context, const Opponent& opponent, int mmr) {
    Random chance(SeedOf(opponent.name));
    PlayerProfileData* profile = New<PlayerProfileData>();
    profile->playerId = profile->name = opponent.name;
    profile->portraitId = opponent.portraitId;
    profile->countryCode = opponent.countryCode;
    if (!context.Definitions().banners.empty())
        profile->bannerBgId = PickFrom(context.Definitions().banners, chance)->bannerId;
    profile->mmr = mmr;
    profile->rank = RankAt(context.Definitions(), mmr);
    profile->leaderBoardPos = LeaderboardPosition(context, mmr);
    // About as many as it takes to get that rating.
    profile->wins = opponent.mmr / 10 + chance.Range(0, 50);
    profile->losses = TruncToInt32(profile->wins * chance.Range(0.7f, 1.1f));
    profile->spinWinRatio = static_cast<double>(profile->wins) / (profile->wins + profile->losses + 1);
    profile->slidingWinRate = chance.Range(40, 66);
    profile->bestWinStreak = chance.Range(3, 12);
    profile->lastLogin = profile->lastSpin = DateTime::FromUnixMilliseconds(
        LastAwake(opponent.name, context.now) - chance.Range(0, 5) * kMinuteMs);
    constexpr int kMostDonations = 3000;
    profile->totalDonations = chance.Range(0, kMostDonations);
    const int bestNow = opponent.mmr + chance.Range(0, 50);
    profile->seasonRecord = RecordAt(context, std::max(bestNow, mmr));
    profile->topSeason = RecordAt(context, std::max(bestNow + chance.Range(0, 150), mmr));
    return profile;
}

static PlayerProfileData* ProfileOf(const Context& context, const Account& account, int mmr) {
    // What others may see has the same names in both records.
    PlayerProfileData* profile = DataObject::FromBytes<PlayerProfileData>(account.player->ToBSON());
    profile->socialIds = nullptr;
    const bool hasBegun = account.player->seasonData->currentSeason >= SeasonAt(context.now);
    if (!hasBegun) {  // they stand where this season will begin for them
        profile->mmr = mmr;
        profile->rank = RankAt(context.Definitions(), mmr);
        profile->seasonRecord = RecordAt(context, mmr);
        profile->leaderBoardPos = profile->seasonRecord->pos;
    }
    const bool isThere = !context.connections.UsersIn(ChannelOf(*account.player)).empty();
    profile->lastSpin = DateTime::FromUnixMilliseconds(isThere ? context.now : account.changedAt);
    return profile;
}

PlayerProfileData* ProfileWithoutClan(const Context& context, const std::string& id, int mmr) {
    if (const Opponent* opponent = FindOpponent(context.game, id)) return ProfileOf(context, *opponent, mmr);
    const Account* account = context.realm.Find<Account>(id);
    return account ? ProfileOf(context, *account, mmr) : nullptr;
}

PlayerProfileData* FindProfile(const Context& context, const std::string& id) {
    return ProfileIn(context, ClanOf(context, id), id);
}

namespace {

/// As players of that rating are.
void Equip(const Context& context, const Opponent& opponent, int rank, double mastery, double strength,
           LevelMeta& army, Random& chance) {
    army.playerId = opponent.name;
    Train(context.Definitions(), strength, army, chance);
    TeachTomes(context.Definitions(), rank, mastery, army, chance);
    AddArtifacts(context.game, rank, mastery, army, chance);
}

/// What the army carries, as the player's own game would have it: one artifact in each open slot, and none of
/// them twice.
std::vector<Ref<ArtifactInventoryItem>> ArtifactsNow(const Context& context, const PlayerData& player,
                                                     const LevelMeta& army) {
    const Brindlemark::ArtifactSlotConfig& slots = *context.Definitions().artifactSlotConfig;
    std::vector<Ref<ArtifactInventoryItem>> carried;
    for (int slot = 0; slot < std::ssize(slots.artifactSlots); ++slot) {
        const auto* chosen = LevelMeta::GetArtifactInventoryItemBasedOnSlotIndex(army.artifacts, slot);
        const std::string id = chosen ? chosen->artifactId : "";
        const auto* own = Find(player.resources->artifacts, &ArtifactInventoryItem::artifactId, id);
        const auto* kind = Find(context.Definitions().artifacts, &ArtifactItemMetaData::artifactId, id);
        const bool isCarried = std::ranges::count(carried, id, &ArtifactInventoryItem::artifactId) > 0;
        if (!own || !kind || isCarried || !Accepts(slots, slot, *kind, player.rank)) continue;
        carried.emplace_back(New<ArtifactInventoryItem>(*own))->slot = slot;
    }
    return carried;
}

}  // namespace

LevelMeta* ArmyNow(const Context& context, const Account& account, const std::vector<Ref<LevelMeta>>& armies,
                   std::string_view version) {
    const PlayerData& player = *account.player;
    const PlayerResources& own = *player.resources;
    const auto stored =
        std::ranges::find_if(armies, [version](const auto& army) { return army->version == version; });
    if (stored == armies.end()) return nullptr;
    LevelMeta* army = (*stored)->DeepCopy<LevelMeta>();
    army->playerId = player.playerId;
    army->skills.Edit().clear();
    for (const Ref<Brindlemark::UnitGroupLevelInfo>& group : army->unitGroupsOnSlide.Edit()) {
        const auto unit = std::ranges::find_if(
            own.units, [&](const auto& owned) { return group->inventoryId == owned->inventoryId; });
        if (unit == own.units.end()) continue;
        group->unitLevel = (*unit)->unitLevel;
        for (const auto& [place, skill] : (*unit)->attachedSkills)
            AddTome(group->inventoryId, skill->tomeId, place, *army);
    }
    army->artifacts = ArtifactsNow(context, player, *army);
    const CommanderSlotConfig* commander = own.GetActiveCommander();
    army->commander = commander ? commander->Equipped() : nullptr;
    return army;
}

LevelMeta* ArmyOfToday(const Context& context, const Opponent& opponent) {
    Random chance(SeedOf(opponent.name + std::to_string(context.now / kDayMs)));
    const int rank = RankAt(context.Definitions(), opponent.mmr);
    const int power = AtClamped(context.Definitions().rankConfigs, rank)->armyPower;
    const ArmyRows rows = ComposeArmy(context.Definitions(), opponent.favourites, rank, power, chance);
    LevelMeta* army = BuildArmy(context.Definitions(), rows, 1, opponent.slide);
    const double mastery = MasteryAt(context.Definitions(), opponent.mmr);
    const double strength =
        StrengthAt(context.Definitions(), *army, UsualLevel(context, opponent.mmr, mastery));
    Equip(context, opponent, rank, mastery, strength, *army, chance);
    AddCommander(context, rank, *army, chance);
    return army;
}

LevelMeta* OpponentArmy(const Call& call, const Opponent& opponent, Random& chance, double strengthShare,
                        bool needsFavourite, std::optional<double> experience) {
    const PlayerData& player = call.Player();
    const Strength strength = StrengthOf(call);
    const double size = experience ? PowerOfOpponents(call, strength.power) : strength.power;
    const int power = std::max(TruncToInt32(size * strengthShare), 1);
    ArmyRows rows = ComposeArmy(call.Definitions(), opponent.favourites, player.rank, power, chance);
    const auto isFavourite = [&opponent](const std::string& group) {
        return std::ranges::count(opponent.favourites, group) > 0;
    };
    if (needsFavourite && !opponent.favourites.empty() && !rows.empty() &&
        std::ranges::none_of(rows, [&](const auto& row) { return std::ranges::any_of(row, isFavourite); }))
        rows.front().front() = opponent.favourites.front();
    LevelMeta* army = BuildArmy(call.Definitions(), rows, 1, opponent.slide);
    // Between the player's own and what is usual, so that upgrades pay. Whoever loses often meets weaker
    // ones, or one defeat would follow the other; so do newcomers, and who has no spells any more. Whoever
    // wins often rather climbs faster.
    constexpr double kUsualShare = 0.6, kHelp = 1.5, kChallenge = 0.3, kForNewcomers = 0.96,
                     kForOthers = 1.13, kWithoutSpells = 0.95;
    const double winRate = player.slidingWinRate - kEvenWinRate;
    const double usualShare = kUsualShare * experience.value_or(1);
    const double own = strength.onField * army->armyPower / strength.power;
    // In events the best may stay better than others.
    const double mastery = experience ? MasteryAt(call.Definitions(), player.mmr) : 0;
    const double usual = StrengthAt(call.Definitions(), *army, UsualLevel(call, player.mmr, mastery));
    const double needed = std::pow(own, 1 - usualShare) * std::pow(usual, usualShare) *
                          (1 + (winRate < 0 ? kHelp : kChallenge) * winRate / 100) *
                          (experience ? std::lerp(kForNewcomers, kForOthers, *experience) : 1) *
                          (player.rank < Brindlemark::ItemKinds::LOCK_ABILITIES_RANK ? 1 : kWithoutSpells);
    Equip(call, opponent, RankAt(call.Definitions(), player.mmr), mastery, needed, *army, chance);
    // Players of the old lobby have none, either.
    if (player.uiState == "new") AddCommander(call, player.rank, *army, chance);
    DressAsRivals(call.Definitions(), *army);
    return army;
}

}  // namespace Backend
