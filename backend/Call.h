#pragma once

#include <string>
#include <string_view>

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
    Call(const SampleGame& sampleGame, World& itsWorld, int64_t time)
        : game(sampleGame), world(itsWorld), now(time) {}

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

    /// A generator for what this request leaves to chance.
    Random Chance() const { return Random(world.seed++); }
};

/// Answers with a record, or with none for an empty one.
using Endpoint = const DataObject* (*)(Call& call);

// The player's rank

int RankAt(const MetaDataObject& definitions, int mmr);
double GoldMultiplier(const MetaDataObject& definitions, int rank);

// What the player has

/// Takes a price; refuses when there is too little, and a price below 0.
void Pay(Call& call, std::string_view currency, int amount);
/// Adds an item to what the player has. One that is there already becomes gold.
void Give(Call& call, const GenericItemData& item, ClaimedGachaData& opened);
GenericItemData* NewItem(std::string_view category, std::string_view name, int amount);
/// Gives what is in a chest.
ClaimedGachaData* OpenChest(Call& call, const std::string& gacha, int rank);

/// A claim's answer with what the player has afterwards, and the chests that it opened.
template <class T = Brindlemark::Data::ClaimedPlayerGachaData>
T* ClaimAnswer(Call& call, std::vector<Ref<ClaimedGachaData>> opened = {}) {
    T* answer = New<T>();
    answer->player = &call.Player();
    answer->resources = &call.Resources();
    answer->claimedGachas = std::move(opened);
    return answer;
}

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
