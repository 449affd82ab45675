#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "backend/core/Call.h"
#include "data/Raid.h"

namespace Backend {

class Clan;
using Brindlemark::Data::RaidRules;
using RaidResults = Brindlemark::Data::PlayerRaidData::ResultsData;

/// Who has fought a boss together: a clan, or the world.
class RaidParty : public DataObject {
  public:
    RECORD(RaidParty)
    std::vector<std::string> people;                    ///< the bots, as they were when it began
    int size = 0;                                       ///< with the players
    OrderedMap<std::string, Ref<RaidResults>> results;  ///< of players
    std::vector<std::string> rewarded;                  ///< players who have had their reward
    bool hasNews = false;  ///< players have fought, which the clan's score doesn't know yet
    /// How many hearts of the world's boss players took for which clan, by their ids; "" for none.
    OrderedMap<std::string, OrderedMap<std::string, int>> heartsFor;

    bool Has(std::string_view person) const;
};

/// A boss at its time. Encounters follow each other without an end, by the days that the rules name.
struct Encounter {
    int number = 0;
    int64_t start = 0, end = 0;  ///< in milliseconds since 1970

    static Encounter Of(const RaidRules& rules, int number);
    /// The one that began last.
    static Encounter At(const RaidRules& rules, int64_t time);
    /// The number of the one that ended last.
    static int LastEnded(const RaidRules& rules, int64_t time);
};

/// What differs between the raids of clans and of the world.
struct RaidKind {
    struct Ration {
        std::string_view currency, quest;
    };
    std::string_view name;
    Ref<RaidProgress> Account::* progress;
    LeftPeriods<RaidProgress> Account::* left;
    const RaidRules& (*rules)(const MetaDataObject& definitions);
    const std::vector<std::string>& (*rotation)(const MetaDataObject& definitions);
    std::span<const Ration> rations;  ///< in the order in which they are used
    std::string_view run;             ///< names the run in requests
};
extern const RaidKind kClanRaid, kWorldRaid;

/// An encounter as a clan or a player meets it.
struct Raid {
    const RaidKind& kind;
    Encounter encounter;
    std::string clan;  ///< "" for the world's
    int starRating = 0;

    bool IsClans() const { return &kind == &kClanRaid; }
    std::string Id(std::string_view of) const;
};

const RaidBoss& BossOf(const Context& context, const Raid& raid);
int HeartsOf(const Context& context, const Raid& raid, const RaidParty& party);
/// As it was kept, or those who would fight now.
const RaidParty& PartyOf(const Context& context, const Raid& raid);
RaidParty& EditParty(const Context& context, const Raid& raid);
void ForgetParty(const Context& context, const Raid& raid);
/// A clock that was ahead leads to the same end again.
bool WasRewarded(const Context& context, const Raid& raid, const std::string& player);
/// Comes before a clan's members change: who is in its raid stays in it, and nobody else.
void KeepClansParty(const Context& context, const std::string& clan);

/// What everybody has done by a time who had fought by then. Bots do the same whoever asks,
/// and whenever: it follows from the encounter and their names. `own` are the newest of a player.
std::vector<Ref<RaidResults>> ResultsAt(const Context& context, const Raid& raid, int64_t time,
                                        RaidResults* own = nullptr);
int HeartsLost(const std::vector<Ref<RaidResults>>& results, int hearts);
/// How a raid that is over moves the score.
int ScoreChange(const Context& context, const Raid& raid);

// --- What clans hear of their raids

/// That of a clan in which no player has been yet.
int RaidScoreAt(const Context& context, const SampleClan& clan, int64_t time);
/// That of any clan, by the raids that were over then.
int RaidScoreAt(const Context& context, const Clan& clan, int64_t time);
/// Notes and tells what the raids that have ended since the last time do to the clan's score. Older ones than
/// ten are forgotten, and those before the clan's time.
void EndRaidsOf(const Context& context, const Clan& clan);
/// Counts a raid's end anew after late results, unless nobody has noted it yet or the next raid has begun.
/// The clan is told if that has changed something.
void EndRaidAgain(const Context& context, const Raid& raid);
/// Ends those that are over, and tells the clan of one that has begun.
void FollowRaids(const Context& context, const std::string& clan);
/// Tells the clan of a member's newest results.
void TellClanOfBattle(const Context& context, const Raid& raid, const RaidResults& results);
/// Tells the clan's listeners of all bots who have fought since the last time.
void TellClanOfBattles(const Context& context, const std::string& clan);

/// Some clans by the hearts that their members took in the world's raids of a season, from the best.
struct ClanHearts {
    std::string clan;
    int hearts = 0;
};
std::vector<ClanHearts> HeartsOfClans(const Context& context, int season);

/// The clan's raid that the player can take part in; none without one.
Brindlemark::Data::RaidData* ShowClanRaid(const Call& call);
/// Of a bot, against the boss of the raid that the player's clan fights: an invitation to watch. None without
/// such a raid.
const DataObject* BattleOfBestMate(const Call& call);
/// What the login tells of raids.
void AddRaids(const Call& call, PlayerData& player);

}  // namespace Backend
