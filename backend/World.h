#pragma once

#include <string>
#include <vector>

#include "data/Events.h"
#include "data/Gacha.h"
#include "data/Match.h"
#include "data/Player.h"
#include "data/Shop.h"

namespace Backend {

using Corbeline::DataObject;

/// A ranked battle that was handed out.
class RankedMatch : public DataObject {
  public:
    RECORD(RankedMatch)
    std::string id;
    std::string opponent;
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

/// All that the backend remembers of its one player.
class World : public DataObject {
  public:
    RECORD(World)
    Ref<Brindlemark::Data::PlayerData> player;  ///< none before the first login
    std::string earlierSession;                 ///< requests may be under way when a new one begins
    int64_t day = 0;                            ///< the last one on which there was a request, since 1970
    int seed = 1;                               ///< of the next chance, so that asking again changes nothing
    Ref<RankedMatch> match;                     ///< has no result yet
    Ref<RankedMatch> finishedMatch;             ///< the last one
    std::string lastOpponent;
    int64_t manaSince = 0;  ///< when time last brought mana, in milliseconds since 1970
    Ref<Brindlemark::Data::LeftBattleDataObject> leftBattle;  ///< the player has yet to hear of it
    int paidEncounter = 0;                                    ///< of the saga, by number; 0 for none
    OrderedMap<std::string, int> purchases;                   ///< how often, by item
    OrderedMap<std::string, Ref<Brindlemark::ShopBlock>> directOffers;  ///< of today, at their first prices
    Ref<Brindlemark::ShopBlock> foundOffer;  ///< in place of an opponent; none once it was bought or declined
    int searches = 0;                        ///< for opponents, since the last such offer
    OrderedMap<std::string, Ref<StorePurchase>> storePurchases;  ///< by the id that was given out
    OrderedMap<std::string, int64_t> claimTimes;  ///< of items that come back, in milliseconds since 1970
    OrderedMap<std::string, int> seenOffers;      ///< by item, with the rotation
    Ref<Brindlemark::Data::PlayerHuntDataObject> hunt;
    std::string huntBattle;  ///< the contract that was set out for; "" for none
    Ref<Brindlemark::Data::SkirmishEventDataObject> skirmish;
    int skirmishBattle = -1;  ///< the day whose challenge has begun
    int skirmishBattleWeek = 0;
    std::string skirmishPrize;  ///< the chest that it gives
    OrderedMap<std::string, Ref<ServedFile>> files;
};

/// What the backend of that file has kept last. It may be running. Throws when the file can't be read.
World* ReadWorld(const std::string& file);

/// An answer that is given again when the same request comes again.
class GivenAnswer : public DataObject {
  public:
    RECORD(GivenAnswer)
    std::string signature;  ///< of the request
    Bytes body;
};

/// The world and its file, which is replaced as a whole after each change. What is on the disk is always what
/// clients have been told, or one answer more.
class Save {
  public:
    /// Reads the file, or begins a new world when there is none. Throws when the file can't be read, since it
    /// is somebody's progress, and when another backend goes on using it.
    explicit Save(std::string file);
    ~Save();
    Save(const Save&) = delete;

    World* GetWorld() const { return m_world.Get(); }

    bool HasChanged() const;
    /// Writes the world, together with the answer that tells of the change. Throws when that fails.
    void Keep(GivenAnswer* answer = nullptr);
    /// Takes back all that happened since the last Keep().
    void Undo();

    const GivenAnswer* FindAnswer(std::string_view signature) const;

  private:
    std::string m_file;
    int m_lock = -1;
    Ref<World> m_world;
    Bytes m_keptWorld;
    std::vector<Ref<GivenAnswer>> m_answers;  ///< the latest ones
};

}  // namespace Backend
