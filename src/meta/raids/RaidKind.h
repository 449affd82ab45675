#pragma once

#include <span>
#include <string>
#include <vector>

#include "base/Object.h"
#include "base/Text.h"
#include "common/GameMode.h"
#include "data/Callbacks.h"

namespace Brindlemark {

class BmState;
class BrindlemarkLevel;
class UnitData;
struct Claim;
struct NotificationPackage;

namespace Data {
class EventLevelUpdateData;
class LastSeenPvERaidStatus;
class LevelMeta;
class PlayerData;
class PlayerResources;
class RaidParticipation;
class RaidBattleResultMessage;
class RaidRules;
class RaidState;
enum class RaidBoard;
struct RaidRewardTier;
}  // namespace Data

/// What a kind of raid shows and says. Texts are given by their keys.
struct RaidLooks {
    std::string_view pictures;     ///< begins the names of those that it has for itself
    std::string_view rations;      ///< the resource that comes in by itself
    std::string_view soldRations;  ///< the one that its shop sells
    std::string_view endsIn, timesUp, notAvailable, nextStartIn, noRations, buyRations;
    // Of the popup about its score.
    std::string_view scoreHeader, scoreText, scorePicture;
};

/// What the raids of a clan and of the world don't have in common. All else asks here, and needs no kind of
/// its own. Records are replaced by newer ones, so screens keep the kind and ask it again.
class RaidKind {
  public:
    static const RaidKind& Of(GameMode mode);  ///< PVE or GRB

    const GameMode mode;
    const RaidLooks& looks;
    /// The raid's own picture of that name; the clan raid's where it has none.
    std::string Picture(std::string_view name) const;

    // --- The player's records.
    virtual const Data::RaidRules* Rules() const = 0;
    /// None while it isn't known.
    virtual Data::RaidState* State(const Data::PlayerData& player) const = 0;
    /// The run that has a reward to claim; "" for none.
    virtual std::string& Unclaimed(Data::PlayerData& player) const = 0;
    /// Whose run it has to be: the clan's id, or the player's.
    virtual std::string Owner(const Data::PlayerData& player) const = 0;
    /// From which the next raid's star rating follows.
    virtual int Score(const Data::PlayerData& player) const = 0;

    virtual int Rations(Data::PlayerResources& own) const = 0;
    /// Those that came since the player last saw the raid.
    int NewRations(const Data::PlayerData& player) const;
    /// Also that there is another raid, or that its results are there.
    NotificationPackage News(Data::PlayerData& player) const;
    void SeeNews(const Data::PlayerData& player) const;
    virtual int SecondsToNextRation() const = 0;
    virtual void PayRation(Data::PlayerResources& own) const = 0;

    virtual std::span<const Data::RaidBoard> Boards() const = 0;
    /// All that a player did to the boss, as the board has it.
    int64_t TotalDamage(const Data::RaidParticipation& results) const;
    /// A chest for each: one, or two for who has a place on one of two boards.
    std::vector<const Data::RaidRewardTier*> Won(const Data::PlayerData& player) const;
    /// From which the rewards follow, as far as is known: at the end it may have cost one that the boss
    /// escapes.
    int RewardStars(const Data::RaidState& raid) const;

    // --- The boss.
    /// Its army, on a field that has grown to the player's rank; or those who help the player against it.
    enum class Side { Boss, Player };
    Data::LevelMeta* ArmyOf(const Data::RaidState& raid, int rank, Side side = Side::Boss) const;
    /// Those who help, in the player's army. They go with RemoveAllGameModeSpecificUnitsFromArmy().
    void PutUpHelpers(BrindlemarkLevel& army, const Data::RaidState& raid, int rank) const;

    // --- What the player was shown of which run, kept on the device.
    using Seen = Data::LastSeenPvERaidStatus;
    Ref<Seen> GetSeen() const;
    void SetSeen(const Seen& seen) const;
    bool HasSeen(NullableText Seen::* what, const Data::RaidState& raid) const;
    /// Answers whether it was the first time.
    bool See(NullableText Seen::* what, const Data::RaidState& raid) const;

    // --- The server. Answers are taken over even if the screen has gone, which then isn't called back.

    /// Asks for the current raid and its boards. Calls back in any case, with what there is.
    virtual void Load(BmState* screen, const Delegate<void()>& then) const = 0;
    /// Asks who has fought by now, where the game isn't told of it anyway. Calls back in any case.
    virtual void LoadBoards(BmState* screen, const Delegate<void()>& then) const = 0;
    /// Pays for a battle of the army that is the active one.
    virtual void Begin(BmState* battle, const Data::EventLevelUpdateData& armies,
                       const Delegate<void()>& then, const Corbeline::ErrorCallback& refused) const = 0;
    /// Tells how it went. The kind adds whose battle it was.
    virtual void Finish(BmState* battle, Data::RaidBattleResultMessage& result, const Delegate<void()>& then,
                        const Corbeline::ErrorCallback& refused) const = 0;
    /// Reveals the chests; the next raid takes the place of this one.
    virtual void Claim(BmState* screen, Brindlemark::Claim claim) const = 0;

  protected:
    RaidKind(GameMode mode, const RaidLooks& looks) : mode(mode), looks(looks) {}
    ~RaidKind() = default;
};

/// An attack that a boss begins to use when few of its hearts are left.
struct AttackPhase {
    std::string ability;
    float heartShare = 0;  ///< up to which it is used
    std::string powerStoneIcon;
    int phase = 0;
};

/// The boss among the raid's groups, or none.
const UnitData* BossOf(const Data::RaidState& raid);
/// From the first; none without a boss.
std::vector<AttackPhase> PhasesOf(const UnitData* boss);
/// The one that a boss with that share of its hearts is in; 0 for none.
int PhaseAt(const std::vector<AttackPhase>& phases, float heartShare);

}  // namespace Brindlemark
