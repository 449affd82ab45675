/*
 * Keeps networked units in a component pool, gives them numbers and carries their state from a
 * server to its clients as snapshots. On the server, RecordSnapshot() collects an entry from the
 * units, and GetSnapshot() packs the newest as a difference from one that the client has
 * acknowledged. On the client, the manager's ApplySnapshot() fills the gaps from its own copy of
 * that base and hands the entries to the units, which queue them and interpolate in
 * UpdateSnapshots(). Both sides share the static list of kept snapshots. UnitS::Initialize() must
 * run before a unit is made.
 */
#include "editor/NetworkedUnits.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "base/Guard.h"
#include "data/Members.h"
#include "framework/ComponentPool.h"
#include "framework/Main.h"
#include "level/LevelClasses.h"
#include "level/LevelManager.h"

namespace Corbeline {

// --- A unit

void UnitC::Reset() {
    BasicComponent::Reset();
    m_unit = nullptr;
}

void UnitC::RemoveFromSystem(bool) {
    UnitS::RemoveUnit(this);
}

void UnitC::Unlink() {
    m_unit = nullptr;
}

void Unit::Initialize(GraphElement* element) {
    Assemblage::Initialize(element);
    // AddUnit() attaches the component to m_entity, so the entity has to be there by now.
    UnitS::AddUnit(m_entity, this);
}

void Unit::Destroy() {
    UnitS::RemoveUnit(m_unitC);
    Assemblage::Destroy();
}

void Unit::UpdateSnapshots() {
    m_interpolation = 0;
    if (m_snapshots.size() <= 2) return;
    // Three or more are queued here, so two are left after the drop. With ticks 10, 13 and 16 and
    // a render tick of 14, the 10 goes and the result is (14 - 13) / 3, about 0.33.
    if (Main::m_realtimeRenderTick >= static_cast<float>(m_snapshotTicks[1])) {
        m_snapshots.pop_front();
        m_snapshotTicks.pop_front();
    }
    const auto first = static_cast<float>(m_snapshotTicks[0]),
               second = static_cast<float>(m_snapshotTicks[1]);
    // Two snapshots of the same tick would divide by zero; the fraction then stays 0.
    if (second > first)
        m_interpolation = std::max(0.0f, (Main::m_realtimeRenderTick - first) / (second - first));
}

void Unit::ApplySnapshotData(const Entry& entry, int tick) {
    // Both queues grow and shrink together, as an entry and its tick share an index.
    m_snapshots.push_back(entry);
    m_snapshotTicks.push_back(tick);
}

// --- All units

static std::unique_ptr<ComponentPool<UnitC>> g_units;

void UnitS::Initialize() {
    g_units = std::make_unique<ComponentPool<UnitC>>();
    m_currentServerId = 0;
}

void UnitS::Shutdown() {
    g_units.reset();
    Realtime::ServerSnapshotManager::Clear();
}

void UnitS::AddUnit(Entity* entity, Unit* unit) {
    if (!g_units) ThrowNone("system of networked units");
    UnitC* component = g_units->pool.AddItem();
    component->m_unit = unit;
    component->m_active = component->m_wasActive = true;
    unit->m_unitC = component;
    // The number is provisional for a unit that comes from a server; AddUnitFromServer()
    // overwrites it.
    unit->m_serverId = m_currentServerId++;
    EntityManager::AddComponentToEntity(entity, component);
}

void UnitS::RemoveUnit(UnitC* component) {
    // After Shutdown() the pool is gone, and units destroyed later pass through here without
    // effect.
    if (g_units) g_units->Remove(component);
}

// Answers a list of its own with Refs, so callers may make or remove units while they walk it.
std::vector<Ref<Unit>> UnitS::Units() {
    std::vector<Ref<Unit>> units;
    for (int i = 0; g_units && i < g_units->pool.Count(); ++i)
        units.push_back(g_units->pool.At(i)->m_unit);
    return units;
}

template <class Step>
static void ForEachUnit(const char* name, Step step) {
    for (const Ref<Unit>& unit : UnitS::Units()) {
        // The list was taken beforehand, so a unit may have been retired by the step of an earlier
        // one.
        if (!unit->IsRetired()) Guarded(unit, name, [&] { step(*unit); });
    }
}

void UnitS::Update() {
    ForEachUnit("Update", [](Unit& unit) {
        // The active flag counts for this step alone; pausing, continuing and storing reach
        // inactive units too.
        if (unit.m_unitC->m_active) unit.Update();
    });
}

void UnitS::PauseUnitLogic() {
    ForEachUnit("PauseUnitBehaviour", [](Unit& unit) { unit.PauseUnitBehaviour(); });
}

void UnitS::ContinueUnitLogic() {
    ForEachUnit("ContinueUnitBehaviour", [](Unit& unit) { unit.ContinueUnitBehaviour(); });
}

void UnitS::StoreUnitData() {
    ForEachUnit("StoreUnitData", [](Unit& unit) { unit.StoreUnitData(); });
}

Unit* UnitS::GetUnitByServerId(uint32_t id) {
    for (const Ref<Unit>& unit : Units()) {
        if (unit->m_serverId == id) return unit;
    }
    return nullptr;
}

DataObject* UnitS::GetInputAckObject(uint32_t id) {
    const Unit* unit = GetUnitByServerId(id);
    return unit ? unit->GetInputAckObject() : nullptr;
}

Unit* UnitS::CreateUnitByType(std::string_view unitClass) {
    if (!HasAssemblageClass(unitClass) || !LevelManager::m_currentLevel) return nullptr;
    auto* node = New<GraphNode>(GraphNodeType::Normal, std::string(unitClass), "Node", Vector3(0));
    LevelManager::m_currentLevel->m_currentLayer->AddElement(node);
    node->Assemble();
    for (const Ref<IAssemblage>& assembled : node->m_assembledClasses) {
        if (auto* unit = dynamic_cast<Unit*>(assembled.Get())) return unit;
    }
    // The class exists but made no networked unit, so the node that was put on the layer for it
    // has to go again.
    node->Dispose();
    return nullptr;
}

void UnitS::AddUnitFromServer(uint32_t id, const Unit::Entry& entry, int tick) {
    Unit* unit = CreateUnitByType(entry[0].AsText());
    if (!unit) return;
    // Making the unit drew a local number. With the counter at 5 the unit took 5 and left 6; this
    // puts back 5, so server units use up no local ids.
    --m_currentServerId;  // it has the server's
    unit->m_serverId = id;
    unit->ApplySnapshotData(entry, tick);
}

}  // namespace Corbeline

namespace Corbeline::Realtime {

RECORD_MEMBERS(NetworkDataObject, VersionedDataObject, type, data, error)
RECORD_MEMBERS(ChatMessage, DataObject, sender, text)
RECORD_MEMBERS(ServerSnapshot, DataObject, snapshotNumber, since, clientObjectId, snapshotGameTicks, data)

std::string ChatMessage::ToString() const {
    return FormatText("[ChatMessage] sender: {0}, message: {1}", {sender, text});
}

// --- A snapshot

/// Floats that have moved by less than can be seen count as unchanged. Whole numbers are always sent.
static bool IsUnchanged(const Document& a, const Document& b) {
    // A missing value on either side counts as changed, so the current one stays in the
    // difference.
    if (a.IsNull() || b.IsNull()) return false;
    if (a.Kind() == ValueKind::Int32 || a.Kind() == ValueKind::Int64) return false;
    if (a.Kind() != ValueKind::Double || b.Kind() != ValueKind::Double) return a == b;
    constexpr double kShare = 0.000001,
                     kLeast = 8 * static_cast<double>(std::numeric_limits<float>::denorm_min());
    const double x = a.AsDouble(), y = b.AsDouble();
    // The tolerance grows with the size: near 1000 it is about 0.001, so 1000 and 1000.0005 count
    // as equal. The tiny lower bound is for two zeros, where the comparison 0 < 0 would call them
    // changed.
    return std::abs(y - x) < std::max(std::max(std::abs(x), std::abs(y)) * kShare, kLeast);
}

ServerSnapshot* ServerSnapshot::Take(int number) {
    auto* snapshot = New<ServerSnapshot>();
    snapshot->snapshotNumber = number;
    snapshot->snapshotGameTicks = Main::m_gameTicks;
    for (const Ref<Unit>& unit : UnitS::Units()) {
        // A unit whose entry is null is missing from the snapshot, and a client that applies it
        // takes the unit for gone and removes it.
        if (const Document entry = unit->GetSnapshotData(); !entry.IsNull())
            snapshot->data.Set(static_cast<int>(unit->m_serverId), entry);
    }
    return snapshot;
}

ServerSnapshot* ServerSnapshot::Since(const ServerSnapshot& other) const {
    auto* difference = New<ServerSnapshot>(*this);
    difference->since = other.snapshotNumber;
    for (auto& [id, entry] : difference->data) {
        const Document* before = other.data.Find(id);
        // A unit that the base doesn't have keeps its full entry, as the client has nothing to
        // fill gaps from.
        if (!before) continue;
        Document::Array values = entry.AsArray();
        // Starts at 1 because entry 0 is the class name, which AddUnitFromServer() needs. A former
        // [name, 5.0, 1.0] and a present [name, 5.0, 2.0] give [name, null, 2.0].
        for (size_t i = 1; i < values.size(); ++i) {
            if (IsUnchanged(values[i], (*before)[static_cast<int>(i)])) values[i] = nullptr;
        }
        entry = values;
    }
    return difference;
}

ServerSnapshot* ServerSnapshot::CompletedWith(const ServerSnapshot& other) const {
    auto* whole = New<ServerSnapshot>(*this);
    // Marked as whole, since its gaps are filled below and it refers to no other snapshot from
    // then on.
    whole->since = -1;
    for (auto& [id, entry] : whole->data) {
        const Document* before = other.data.Find(id);
        Document::Array values = entry.AsArray();
        for (size_t i = 1; before && i < values.size(); ++i) {
            if (values[i].IsNull()) values[i] = (*before)[static_cast<int>(i)];
        }
        entry = values;
    }
    return whole;
}

void ServerSnapshot::ApplySnapshot() const {
    // Starts with every entry and loses those that find their unit; what is left has to be made.
    // With 1, 2 and 3 in the snapshot and units 2 and 4 here, 2 is updated, 4 removed, and 1 and 3
    // are added.
    OrderedMap<int, Document> left = data;
    for (const Ref<Unit>& unit : UnitS::Units()) {
        const int id = static_cast<int>(unit->m_serverId);
        if (const Document* entry = left.Find(id)) {
            unit->ApplySnapshotData(*entry, snapshotGameTicks);
            left.Remove(id);
        } else if (unit->m_graphElement) {
            unit->m_graphElement->Dispose();
        } else {
            unit->Destroy();
        }
    }
    for (const auto& [id, entry] : left)
        UnitS::AddUnitFromServer(static_cast<uint32_t>(id), entry, snapshotGameTicks);
}

// --- The newest ones

void ServerSnapshotManager::Keep(ServerSnapshot* snapshot) {
    m_snapshots.emplace_back(snapshot);
    // The 33rd pushes out the oldest. A client that acknowledged one so old gets a whole snapshot
    // again.
    if (m_snapshots.size() > LENGTH) m_snapshots.pop_front();
}

const ServerSnapshot* ServerSnapshotManager::Find(int number) {
    const auto found =
        std::ranges::find(m_snapshots, number, [](const auto& s) { return s->snapshotNumber; });
    return found == m_snapshots.end() ? nullptr : found->Get();
}

void ServerSnapshotManager::RecordSnapshot() {
    // Numbers start at 0 and rise by one, which leaves -1 free to mean none.
    Keep(ServerSnapshot::Take(m_snapshots.empty() ? 0 : m_snapshots.back()->snapshotNumber + 1));
}

ServerSnapshot* ServerSnapshotManager::GetSnapshotDelta(int ackSnapshot) {
    if (m_snapshots.empty()) return nullptr;
    const ServerSnapshot* known = Find(ackSnapshot);
    // Answers a new object for a known base, but the kept snapshot itself otherwise, so the caller
    // must not change it.
    return known ? m_snapshots.back()->Since(*known) : m_snapshots.back().Get();
}

NetworkDataObject* ServerSnapshotManager::GetSnapshot(int ackSnapshot, int64_t clientObjectId) {
    auto* answer = New<NetworkDataObject>();
    answer->type = ServerSnapshot::kTypeName;
    if (const ServerSnapshot* newest = GetSnapshotDelta(ackSnapshot)) {
        // Copied because the newest may be the kept one, and the client's id must not end up in
        // what other clients get.
        auto* snapshot = New<ServerSnapshot>(*newest);
        snapshot->clientObjectId = clientObjectId;
        answer->data = snapshot->ToBSON();
    }
    return answer;
}

int ServerSnapshotManager::ApplySnapshot(const ServerSnapshot& snapshot) {
    const int newest = m_snapshots.empty() ? -1 : m_snapshots.back()->snapshotNumber;
    const ServerSnapshot* base = snapshot.since < 0 ? nullptr : Find(snapshot.since);
    // Repeating the newest number tells the server which base the client really has, so the next
    // difference can build on it.
    if (snapshot.snapshotNumber <= newest || (snapshot.since >= 0 && !base)) return newest;
    // Tested before Keep(), so it holds for the second snapshot accepted since the list was empty.
    // Tick 100 sets the clock to 100 and the render time to 94, which leaves room to interpolate
    // between snapshots that have arrived.
    if (m_snapshots.size() == 1) {
        constexpr int kTicksBehind = 6;
        Main::m_gameTicks = snapshot.snapshotGameTicks;
        Main::m_realtimeRenderTick = static_cast<float>(snapshot.snapshotGameTicks - kTicksBehind);
    }
    // The completed copy is made before Keep() can drop the base from the list. Keeping it whole
    // lets later differences refer to it without the older ones.
    Keep(base ? snapshot.CompletedWith(*base) : New<ServerSnapshot>(snapshot));
    m_snapshots.back()->ApplySnapshot();
    return snapshot.snapshotNumber;
}

}  // namespace Corbeline::Realtime
