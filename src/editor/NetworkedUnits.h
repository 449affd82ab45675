#pragma once

#include <deque>
#include <memory>
#include <optional>
#include <string>

#include "base/Document.h"
#include "data/DataObject.h"
#include "editor/Assemblage.h"
#include "framework/Component.h"

// Units that mirror those of a server. The server records numbered snapshots of all its units and sends each
// client what has changed since the last one that the client has acknowledged. The client goes from one
// snapshot to the next a little behind the server's time, makes the units that it doesn't know and removes
// those that are gone. The game has no such units yet.

namespace Corbeline {

class Unit;

/// Stands for a networked unit on its entity.
class UnitC final : public BasicComponent {
  public:
    TYPE_NAME(UnitC)
    UnitC() : BasicComponent(ComponentType::Unit) {}
    void Reset() override;
    void RemoveFromSystem(bool removeSharedMaterials) override;

    Ref<Unit> m_unit;

  private:
    void Unlink() override;
};

/// A networked unit. Its class stands in a table for AddAssemblageClasses and says what a snapshot has of it.
class Unit : public Assemblage {
  public:
    /// Of a list: the class's name, then the unit's values. One that hasn't changed may be null on the way.
    using Entry = Document;

    using Assemblage::Construct;
    void Construct(GraphElement* element) { Unit::Initialize(element); }
    void Initialize(GraphElement* element) override;
    void Destroy() override;

    /// Once per frame.
    virtual void Update() { UpdateSnapshots(); }
    /// Drops what lies behind the time that is shown, and finds how far it is between the next two.
    virtual void UpdateSnapshots();
    /// What a snapshot has of it now. A null leaves it out.
    virtual Entry GetSnapshotData() const { return Document::Array{TypeName()}; }
    virtual void ApplySnapshotData(const Entry& entry, int tick);

    virtual void PauseUnitBehaviour() {}
    virtual void ContinueUnitBehaviour() {}
    virtual void StoreUnitData() {}
    /// What the server tells the unit's player of the input that it has taken in.
    virtual DataObject* GetInputAckObject() const { return nullptr; }
    virtual void ApplyInputAckData(DataObject* data) {}

    Handle<UnitC> m_unitC;
    uint32_t m_serverId = 0;
    int m_clientConnectionId = -1;
    /// The oldest first, with the tick of each.
    std::deque<Entry> m_snapshots;
    std::deque<int> m_snapshotTicks;
    /// From the first to the second; beyond 1 while the next one is late.
    float m_interpolation = 0;
};

/// All networked units.
class UnitS {
  public:
    static void Initialize();
    static void Shutdown();

    static void AddUnit(Entity* entity, Unit* unit);
    static void RemoveUnit(UnitC* component);

    static void Update();
    static void PauseUnitLogic();
    static void ContinueUnitLogic();
    static void StoreUnitData();

    static std::vector<Ref<Unit>> Units();
    /// None for an unknown id.
    static Unit* GetUnitByServerId(uint32_t id);
    static DataObject* GetInputAckObject(uint32_t id);

    /// Puts a unit of that class onto the current level. None for a class that is no networked unit.
    static Unit* CreateUnitByType(std::string_view unitClass);
    static void AddUnitFromServer(uint32_t id, const Unit::Entry& entry, int tick);

    /// For the next unit that is made here.
    static inline uint32_t m_currentServerId = 0;
};

}  // namespace Corbeline

namespace Corbeline::Realtime {

/// An answer of the server's, as bytes.
class NetworkDataObject : public VersionedDataObject {
  public:
    RECORD(NetworkDataObject)
    std::string type;
    Nullable<Bytes> data;
    std::string error;
};

class ChatMessage : public DataObject {
  public:
    RECORD(ChatMessage)
    std::string ToString() const;
    std::string sender, text;
};

/// All units at one tick, by their ids.
class ServerSnapshot : public DataObject {
  public:
    RECORD(ServerSnapshot)
    /// As they are now.
    static ServerSnapshot* Take(int number);

    /// With nulls for values that are as in the other one.
    ServerSnapshot* Since(const ServerSnapshot& other) const;
    /// The whole one again; none when an entry doesn't fit.
    ServerSnapshot* CompletedWith(const ServerSnapshot& other) const;
    /// Gives the units here what it says, adds those that are missing and removes the others.
    void ApplySnapshot() const;

    int snapshotNumber = -1;
    int since = -1;  ///< the number of the one that nulls refer to; -1 for a whole one
    int64_t clientObjectId = 0;
    int snapshotGameTicks = 0;
    OrderedMap<int, Document> data;
};

/// Keeps the newest snapshots: on the server those that it has taken, on a client those that have arrived.
class ServerSnapshotManager {
  public:
    static constexpr int LENGTH = 32;

    static void RecordSnapshot();
    /// What a client gets that has acknowledged that one, or any other number for none. None before the first
    /// snapshot.
    static ServerSnapshot* GetSnapshotDelta(int ackSnapshot);
    /// The same as it travels.
    static NetworkDataObject* GetSnapshot(int ackSnapshot, int64_t clientObjectId);
    /// Late ones count for nothing, and neither do those whose base is gone. Answers the number to
    /// acknowledge.
    static int ApplySnapshot(const ServerSnapshot& snapshot);
    static void Clear() { m_snapshots.clear(); }

  private:
    static const ServerSnapshot* Find(int number);
    static void Keep(ServerSnapshot* snapshot);

    static inline std::deque<Ref<ServerSnapshot>> m_snapshots;  ///< the oldest first
};

}  // namespace Corbeline::Realtime
