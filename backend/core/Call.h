#pragma once

#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "backend/core/Messaging.h"
#include "backend/core/SampleGame.h"
#include "backend/storage/Realm.h"
#include "base/Document.h"
#include "base/Numbers.h"
#include "base/Random.h"
#include "data/Gacha.h"
#include "data/Metagame.h"

namespace Backend {

using Brindlemark::GenericItemData;
using Brindlemark::Data::ClaimedGachaData;
using Brindlemark::Data::MetaDataObject;
using Brindlemark::Data::PlayerData;
using Brindlemark::Data::PlayerResources;

inline constexpr int64_t kMinuteMs = 60'000, kDayMs = 24 * 60 * kMinuteMs;
inline constexpr int kToleranceMs = 2000;  ///< the game's clock may be a little ahead

/// An error that the game shows to its player or handles itself. Nothing of what the request did stays.
struct Refusal : std::runtime_error {
    explicit Refusal(std::string_view itsCode, std::string itsText = {})
        : runtime_error(std::string(itsCode)), code(itsCode), text(std::move(itsText)) {}
    const std::string code, text;
};

[[noreturn]] void Refuse(std::string_view code);
/// Goes on only when the request makes sense.
inline void Demand(bool fulfilled, std::string_view code = "VALIDATION_ERROR") {
    if (!fulfilled) Refuse(code);
}

/// What all rules of the server work with: the definitions, all that is remembered, and the time.
class Context {
  public:
    Context(const SampleGame& sampleGame, Realm& allRecords, Messaging& liveConnections, int64_t time,
            std::vector<Message>& told)
        : game(sampleGame), realm(allRecords), connections(liveConnections), now(time), m_told(&told) {}
    /// The same at another time.
    Context(const Context& context, int64_t time)
        : game(context.game),
          realm(context.realm),
          connections(context.connections),
          now(time),
          m_told(context.m_told) {}

    const SampleGame& game;
    Realm& realm;
    Messaging& connections;  ///< who listens to what
    const int64_t now;       ///< milliseconds since 1970

    const MetaDataObject& Definitions() const { return *game.definitions; }

    // Games hear at once, over their live connection, when all that happened is on the disk. Messages may get
    // lost, so they have new totals and no changes.

    /// A text to all who listen to the channel. For one of them it may be the last one.
    void Publish(const std::string& channel, std::string text, std::string lastFor = {}) const {
        m_told->push_back({channel, std::move(text), std::move(lastFor)});
    }
    /// A record to one player.
    void Tell(const PlayerData& player, const DataObject& message) const;

  private:
    std::vector<Message>* m_told;
};

/// What a request says.
struct CallDetails {
    Document arguments;  ///< as text when they come from an address
    ByteView body;
    std::string sessionId;
    std::string serverAddress;  ///< "127.0.0.1:PORT", as the game called it
    std::string configHash;     ///< of the definitions that games get at this time
    bool isOwnGames = false;    ///< the game that asks has started the server for itself
};

/// A request, or one operation of a bundle, and what its endpoint works on.
class Call : public Context, public CallDetails {
  public:
    Call(const Context& context, Account& itsAccount) : Context(context), account(itsAccount) {}
    /// The same request, for another player.
    Call(const Call& other, Account& itsAccount) : Context(other), CallDetails(other), account(itsAccount) {}

    Account& account;  ///< of the player who asks

    // Missing arguments are "", 0 and false.
    std::string Text(std::string_view name) const;
    int Int(std::string_view name) const;
    bool Flag(std::string_view name) const;

    /// The body as a record; refuses what can't be read.
    template <class T>
    T& Body() const {
        T* record = DataObject::FromBytes<T>(body);
        Demand(record != nullptr);
        return *record;
    }

    /// The same for a body in JSON.
    Document JsonBody() const;

    /// Refuses whoever has not logged in.
    PlayerData& Player() const;
    PlayerResources& Resources() const { return *Player().resources; }

    /// Tells the player who asks.
    void Tell(const DataObject& message) const { Context::Tell(Player(), message); }

    /// A generator for what this request leaves to chance.
    Random Chance() const { return Random(account.seed++); }
};

/// Where the player's game listens to what it is told.
std::string ChannelOf(const PlayerData& player);

/// An answer whose fields no record has.
class FreeAnswer : public DataObject {
  public:
    RECORD(FreeAnswer)
    Document content;
    bool isJson = false;  ///< as outside services answer, in whose place some endpoints stand
};
const DataObject* AnswerJson(Document content);
/// The whole record: games never send some members back, so these are not written by themselves.
Bytes Encode(const DataObject& record);

/// Answers with a record, or with none for an empty one.
using Endpoint = const DataObject* (*)(Call& call);

// Definitions

/// The record with that name, or none: Find(call.Definitions().tomes, &TomeDataObject::tomeId, id).
template <class T>
T* Find(const std::vector<Ref<T>>& records, std::string T::* name, std::string_view wanted) {
    for (const Ref<T>& record : records) {
        if ((*record).*name == wanted) return record.Get();
    }
    return nullptr;
}
/// The same; refuses an unknown one.
template <class T>
T& Get(const std::vector<Ref<T>>& records, std::string T::* name, std::string_view wanted) {
    T* record = Find(records, name, wanted);
    Demand(record != nullptr, "NOT_FOUND");
    return *record;
}
GenericItemData* NewItem(std::string_view category, std::string_view name, int amount);

// The player's rank

int RankAt(const MetaDataObject& definitions, int mmr);
/// The highest rating that a league speaks of; 0 without leagues.
int LastStepOfLeagues(const MetaDataObject& definitions);
double GoldMultiplier(const MetaDataObject& definitions, int rank);
int GoldAtRank(const MetaDataObject& definitions, int amount, int rank);
int FragmentMultiplier(const MetaDataObject& definitions, int rank, std::string_view rarity);

// Armies

/// The versions of those for ranked battles, by slot.
inline constexpr std::string_view kRankedArmies[] = {"0.0.1", "slot_1", "slot_2"};

/// Puts the groups in rows onto the left half of the battlefield.
Brindlemark::Data::LevelMeta* BuildArmy(const MetaDataObject& definitions, const ArmyRows& rows,
                                        int unitLevel, const std::string& slide);
/// The definition of that name, or none.
const Brindlemark::Data::UnitGroupDataObject* FindUnitGroup(const MetaDataObject& definitions,
                                                            std::string_view name);
/// The same; refuses an unknown one.
const Brindlemark::Data::UnitGroupDataObject& UnitGroup(const MetaDataObject& definitions,
                                                        std::string_view name);

}  // namespace Backend
