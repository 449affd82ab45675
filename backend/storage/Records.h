#pragma once

#include <algorithm>
#include <iterator>
#include <string>
#include <type_traits>
#include <vector>

#include "base/Document.h"
#include "data/Commanders.h"
#include "data/Events.h"
#include "data/Gacha.h"
#include "data/Match.h"
#include "data/Player.h"
#include "data/Quests.h"
#include "data/Raid.h"
#include "data/Season.h"
#include "data/Shop.h"

namespace Backend {

using Corbeline::DataObject;

/// A record of which a small part, its entry, is always in memory: what it is searched and sorted by.
class Listed {
  public:
    virtual ~Listed() = default;
    virtual DataObject* MakeEntry() const = 0;
};

/// A ranked battle that was handed out.
class RankedMatch : public DataObject {
  public:
    RECORD(RankedMatch)
    std::string id;
    std::string opponent;
    std::string session;  ///< in which it is fought
    bool hasBegun = false;
    Ref<Brindlemark::Data::MatchResponseDataObject> result;  ///< what it brought, once it is over
    bool hasExtraGold = false;                               ///< an ad has multiplied the gold
};

/// A file that games fetch: its version rises when its content changes.
class ServedFile : public DataObject {
  public:
    RECORD(ServedFile)
    std::string md5;
    int version = 0;
};

/// A purchase for real money, with what it promised.
class StorePurchase : public DataObject {
  public:
    RECORD(StorePurchase)
    std::string productId;
    std::string transactionId;  ///< once it was paid
    Brindlemark::PurchasableItem item;
    Ref<Brindlemark::ShopBlock> block;
    std::vector<Ref<Brindlemark::Data::ClaimedGachaData>> goods;
    Brindlemark::PurchasableItem nextOffer;
};

// What a period leaves behind when the next one begins.

class LeftSeason : public DataObject {
  public:
    RECORD(LeftSeason)
    Ref<Brindlemark::Data::PlayerSeasonData> data = New<Brindlemark::Data::PlayerSeasonData>();
    int points = 0;
    int pathIndex = -1;
    std::vector<int> claimedSteps;
    OrderedMap<int, std::vector<int>> claimedLeagues;
    Ref<Brindlemark::Data::SeasonRecord> record;
    int ratingChange = 0;  ///< from the player's rating of now to that of this season
};

class LeftQuests : public DataObject {
  public:
    RECORD(LeftQuests)
    int64_t period = 0;  ///< its number, in older databases
    Brindlemark::Data::QuestProgressDataObject::Quests quests;
    int points = 0;
    std::vector<int> claimedChests;
};

/// The runes that a commander had until their time was over.
class LeftRunes : public DataObject {
  public:
    RECORD(LeftRunes)
    std::string commander;
    OrderedMap<int, Ref<AttachedRuneConfig>> runes;
};

/// What the last battle of the tutorial has brought.
class TutorialResult : public DataObject {
  public:
    RECORD(TutorialResult)
    int battle = 0;  ///< its number, from 0
    Ref<Brindlemark::Data::MatchResponseDataObject> response;
};

/// The raid that a player fights in, or has yet to claim the reward of.
class RaidProgress : public DataObject {
  public:
    RECORD(RaidProgress)
    int encounter = 0;  ///< its number
    // In milliseconds since 1970.
    int64_t start = 0;
    int64_t end = 0;
    std::string clan;  ///< "" for the world's raid
    int starRating = 0;
    Ref<Brindlemark::Data::PlayerRaidData::ResultsData> results =
        New<Brindlemark::Data::PlayerRaidData::ResultsData>();
    bool isFighting = false;  ///< a battle has begun whose result never came
    bool wasClaimed = false;
    bool hasMovedScore = false;  ///< the player's own

    bool HasFought() const { return results->tries > 0; }
};

// Whether the player has done nothing in it.
bool IsIdle(const LeftSeason& season);
bool IsIdle(const LeftQuests& quests);
bool IsIdle(const Brindlemark::Data::PlayerHuntDataObject& hunt);
bool IsIdle(const Brindlemark::Data::SkirmishEventDataObject& skirmish);
/// The same for one that has nothing left to claim.
bool IsIdle(const RaidProgress& raid);

/// The last four periods of a kind that were left, by their numbers. A clock that was wrong, however often,
/// leads back into them.
template <class T>
using LeftPeriods = OrderedMap<int, Ref<T>>;

template <class T>
void Leave(LeftPeriods<T>& left, int number, const std::type_identity_t<Ref<T>>& ended) {
    constexpr int kMost = 4;
    left.Remove(number);
    left.Set(number, ended);
    if (left.Count() <= kMost) return;
    // A clock that jumps from one to the next must not push out those in which somebody has played.
    const auto newest = std::prev(left.end());
    const auto idle =
        std::find_if(left.begin(), newest, [](const auto& period) { return IsIdle(*period.value); });
    left.Remove((idle == newest ? left.begin() : idle)->key);
}
/// Answers what the one that begins had when it was left; none for a new one.
template <class T>
Ref<T> Exchange(LeftPeriods<T>& left, int last, const std::type_identity_t<Ref<T>>& ended, int next) {
    const Ref<T>* known = left.Find(next);
    const Ref<T> begun = known ? *known : nullptr;
    left.Remove(next);
    Leave(left, last, ended);
    return begun;
}

/// What is known of a player without reading the account.
class PlayerEntry : public DataObject {
  public:
    RECORD(PlayerEntry)
    std::string name, tag;  ///< in small letters
    int rating = 0;
    int season = 0;                      ///< the last one in which the player was there
    OrderedMap<int, int> seasonRatings;  ///< with which earlier ones ended, by their numbers

    // What the steps of Channels.h have found out. It may be forgotten, and is when the account changes.
    mutable int64_t m_quietUntil = 0;        ///< there is nothing to remind of before
    mutable int64_t m_lastShownBattle = -1;  ///< when the one began to which the player was invited
};

/// All that the server remembers of one player.
class Account : public DataObject, public Listed {
  public:
    TYPE_NAME(World)  // as databases have it
    RECORD_OPERATIONS(override)
    using Entry = PlayerEntry;
    DataObject* MakeEntry() const override;

    /// Ids are known to others, so only a session opens it: the last one or the one before, since requests
    /// may be under way when a new one begins.
    bool IsOpenTo(std::string_view session) const;
    /// Takes over what older databases have kept in another form.
    void BringUpToDate();

    Ref<Brindlemark::Data::PlayerData> player;
    std::string earlierSession;
    std::string loginTime;           ///< when the session began, by the game's clock; such texts sort
    int64_t changedAt = 0;           ///< when the player changed something last, in ms since 1970
    int64_t day = 0;                 ///< that of the last request, since 1970
    int countedDay = 0;              ///< the same, by those that Commons counts
    int seed = 1;                    ///< of the next chance, so that asking again changes nothing
    Ref<RankedMatch> match;          ///< has no result yet
    Ref<RankedMatch> finishedMatch;  ///< the last one
    std::string lastOpponent;
    int64_t begunAt = 0;  ///< when the player first logged in, in milliseconds since 1970
    bool wasAskedForReview = false;
    int acceptedTerms = 1;  ///< their version; 0 for none
    int64_t manaSince = 0;  ///< when time last brought mana, in milliseconds since 1970
    Ref<Brindlemark::Data::LeftBattleDataObject> leftBattle;  ///< the player has yet to hear of it
    int campChests = 0;                                       ///< that have come into the camp's slots
    int paidEncounter = 0;                                    ///< of the saga, by number; 0 for none
    OrderedMap<std::string, int> purchases;                   ///< how often, by item
    OrderedMap<std::string, Ref<Brindlemark::ShopBlock>> directOffers;  ///< of today, at their first prices
    Ref<Brindlemark::ShopBlock> foundOffer;  ///< in place of an opponent; none once it was bought or declined
    int searches = 0;                        ///< for opponents after a battle, while no such offer waited
    bool hasFought = false;                  ///< a ranked battle to its end, since the last of these searches
    OrderedMap<std::string, Ref<StorePurchase>> storePurchases;  ///< by the id that was given out
    OrderedMap<std::string, int64_t> claimTimes;  ///< of items that come back, in milliseconds since 1970
    OrderedMap<std::string, int> seenOffers;      ///< by item, with the rotation
    Ref<Brindlemark::Data::PlayerHuntDataObject> hunt;
    std::string huntBattle;  ///< the contract that was set out for; "" for none
    Ref<Brindlemark::Data::SkirmishEventDataObject> skirmish;
    int skirmishBattle = -1;  ///< the day whose challenge has begun
    int skirmishBattleWeek = 0;
    std::string skirmishPrize;  ///< the chest that it gives
    LeftPeriods<LeftSeason> leftSeasons;
    OrderedMap<std::string, LeftPeriods<LeftQuests>> leftQuestPeriods;  ///< by type
    std::vector<std::string> leftSeasonChests;  ///< of a season's quests: they open when the next one begins
    LeftPeriods<Brindlemark::Data::PlayerHuntDataObject> leftHunts;
    LeftPeriods<Brindlemark::Data::SkirmishEventDataObject> leftSkirmishes;
    std::vector<Ref<LeftRunes>> leftRunes;
    OrderedMap<int, int> seasonRatings;  ///< by season: the one at its end
    bool beganAsBeginner = false;
    Ref<TutorialResult> tutorialResult;
    OrderedMap<int, Ref<Brindlemark::Data::ClaimedGachaData>> lessonChests;  ///< that were given, by lesson
    Ref<RaidProgress> clanRaid, worldRaid;
    LeftPeriods<RaidProgress> leftClanRaids, leftWorldRaids;
    int worldRaidScore = 0;
    OrderedMap<std::string, int64_t> reminded;  ///< by channel: the last occasion that was told
    std::string socialPerson;                   ///< who has logged in to the social network; "" for nobody
    int readSupportMessages = 0;
    int battles = 0;                                ///< of which there is a result
    OrderedMap<std::string, int> toldAchievements;  ///< what the game has told of them, by name
    std::vector<std::string> pushTokens;            ///< of the player's devices, the last one at the end

    // Only in older databases, which remember one period of each kind.
    std::vector<std::string> otherDevices;  ///< their sessions
    Ref<LeftSeason> leftSeason;
    OrderedMap<std::string, Ref<LeftQuests>> leftQuests;  ///< by type
    Ref<Brindlemark::Data::PlayerHuntDataObject> leftHunt;
    Ref<Brindlemark::Data::SkirmishEventDataObject> leftSkirmish;
    Ref<RaidProgress> leftClanRaid, leftWorldRaid;
};

struct DeviceLogin {
    VALUE_RECORD
    std::string shown, given;
};

/// Sessions that older games have given to a player without a signature, by the player's id.
class Logins : public DataObject {
  public:
    RECORD(Logins)
    static Logins* Of(const Account& account);
    bool Know(std::string_view session) const;

    std::vector<DeviceLogin> last;
};

/// Somebody who has logged in to the social network, by the token that proves it.
class SocialLogin : public DataObject, public Listed {
  public:
    RECORD(SocialLogin)
    using Entry = SocialLogin;
    DataObject* MakeEntry() const override { return DeepCopy<SocialLogin>(); }

    std::string person;
    std::vector<std::string> permissions;
};

/// The player to whom a person of the social network belongs, by the person's id.
class SocialLink : public DataObject {
  public:
    RECORD(SocialLink)
    std::string player;
};

/// What those who help know of a player who asked last, by the player's id.
class SupportCase : public DataObject {
  public:
    RECORD(SupportCase)
    OrderedMap<std::string, std::string> details;
    std::vector<std::string> steps;  ///< the last ones in the game
};

/// Somebody's device, by the token with which it hears push messages.
class PushDevice : public DataObject, public Listed {
  public:
    RECORD(PushDevice)
    using Entry = PushDevice;
    DataObject* MakeEntry() const override { return DeepCopy<PushDevice>(); }

    std::string player;
};

/// A session tells whose it is. Who has the key also sees whether it was ever given.
std::string NewSession(std::string_view playerId, std::string_view key);
std::string PlayerOf(std::string_view session);
bool WasGiven(std::string_view session, std::string_view playerId, std::string_view key);

/// What belongs to no player.
class Commons : public DataObject {
  public:
    RECORD(Commons)
    OrderedMap<std::string, Ref<ServedFile>> files;
    std::string ownPlayer;    ///< who logged in last with the game that the folder is of
    std::string lastPlayer;   ///< the same from older games, which also noted friends
    int64_t day = 0;          ///< the last one on which somebody played, since 1970
    int days = 0;             ///< how many of them there were: clocks can jump, this can't
    int copies = 0;           ///< one for each day on which the server ran
    int64_t copyDay = 0;      ///< that of the last one
    bool hasLostKey = false;  ///< players may be missing, and the key that would tell who was here
    std::string sessionKey;   ///< signs them; copies have it, too
};

/// Stands in the place of a player's account that can't be read any more.
class LostAccount : public DataObject, public Listed {
  public:
    TYPE_NAME(LostWorld)  // as databases have it
    RECORD_OPERATIONS(override)
    using Entry = LostAccount;
    DataObject* MakeEntry() const override { return New<LostAccount>(); }  // only whose it is

    /// The last that this game understands; none without any.
    Account* Copy() const;

    Document copy;       ///< an account of another game mustn't make the whole record unreadable
    Bytes unread;        ///< the account as it was, when this game doesn't understand it but another may
    bool isOld = false;  ///< that comes out of a copy, too: the player may have gone on since then
};

}  // namespace Backend
