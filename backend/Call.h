#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "backend/SampleGame.h"
#include "backend/World.h"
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
struct Refusal {
    std::string code;
    std::string text;
};

[[noreturn]] void Refuse(std::string_view code);
/// Goes on only when the request makes sense.
inline void Demand(bool fulfilled, std::string_view code = "VALIDATION_ERROR") {
    if (!fulfilled) Refuse(code);
}

/// A request, or one operation of a bundle, and what its endpoint works on.
class Call {
  public:
    Call(const SampleGame& sampleGame, World& itsWorld, int64_t time, std::vector<Bytes>& messages)
        : game(sampleGame), world(itsWorld), now(time), m_messages(&messages) {}

    const SampleGame& game;
    World& world;
    const int64_t now;   ///< milliseconds since 1970
    Document arguments;  ///< as text when they come from an address
    Bytes body;
    std::string serverAddress;  ///< "127.0.0.1:PORT", as the game called it
    std::string configHash;     ///< of the definitions that games get at this time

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

    /// Refuses whoever has not logged in.
    PlayerData& Player() const;
    PlayerResources& Resources() const { return *Player().resources; }
    const MetaDataObject& Definitions() const { return *game.definitions; }

    /// Tells the player's game at once, over its live connection. It hears of it when the request has
    /// succeeded and the world is on the disk. Messages may get lost, so they have new totals and no changes.
    void Tell(const DataObject& message) { m_messages->push_back(message.ToBSON()); }

    /// A generator for what this request leaves to chance.
    Random Chance() const { return Random(world.seed++); }

  private:
    std::vector<Bytes>* m_messages;
};

/// Where the player's game listens to what it is told.
std::string ChannelOf(const PlayerData& player);

/// An answer whose fields no record has.
class FreeAnswer : public DataObject {
  public:
    RECORD(FreeAnswer)
    Document content;
};

/// Answers with a record, or with none for an empty one.
using Endpoint = const DataObject* (*)(Call& call);

// The player's rank

int RankAt(const MetaDataObject& definitions, int mmr);
double GoldMultiplier(const MetaDataObject& definitions, int rank);
int GoldAtRank(const MetaDataObject& definitions, int amount, int rank);
int FragmentMultiplier(const MetaDataObject& definitions, int rank, std::string_view rarity);

// Armies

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
