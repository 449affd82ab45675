#pragma once

#include <optional>
#include <source_location>
#include <vector>

#include "native/Contacts.h"
#include "native/Library.h"
#include "native/ShapeIndex.h"

// What the parts of the binding share: a record beside each of the library's objects.

namespace Native {

/// Records in slots that are used again, named by ids that are not.
template <class Record>
class RecordTable {
  public:
    using Id = ucpId<Record>;

    Id Add(Record record) {
        if (m_free.empty()) {
            m_free.push_back(static_cast<uint32_t>(m_records.size()));
            m_records.emplace_back();
            m_serials.push_back(0);
        }
        const uint32_t slot = m_free.back();
        m_free.pop_back();
        m_records[slot] = std::move(record);
        m_serials[slot] = ++s_lastSerial;
        ++m_count;
        return IdOf(slot);
    }
    void Remove(uint32_t slot) {
        m_records[slot] = {};
        m_serials[slot] = 0;
        m_free.push_back(slot);
        --m_count;
    }

    /// None when the record was removed.
    Record* Find(Id id) {
        const bool exists = id && id.slot < m_serials.size() && m_serials[id.slot] == id.serial;
        return exists ? &m_records[id.slot] : nullptr;
    }
    Record& operator[](uint32_t slot) { return m_records[slot]; }
    Id IdOf(uint32_t slot) const { return {slot, m_serials[slot]}; }
    int Count() const { return m_count; }

    /// Calls `visit` with each slot in use.
    template <class Visitor>
    void Visit(Visitor visit) const {
        for (uint32_t slot = 0; slot < m_serials.size(); ++slot) {
            if (m_serials[slot]) visit(slot);
        }
    }

  private:
    static inline uint32_t s_lastSerial = 0;  // goes on, so that ids of an earlier world name nothing here

    std::vector<Record> m_records;
    std::vector<uint32_t> m_serials;
    std::vector<uint32_t> m_free;
    int m_count = 0;
};

struct BodyRecord {
    Chipmunk::cpBody* body = nullptr;
    int componentIndex = -1;
    std::vector<uint32_t> shapes;

    // Of the body as a dynamic one: the library forgets them while it is of another type.
    float mass = 1;
    float moment = 1;

    std::optional<Vector2> gravity;  // none: the space's
    Vector2 linearDamp{1};
    float angularDamp = 1;
    float scale = 1;

    // The dampings for one step, and the length of the step that they were computed for.
    double stepLength = 0;
    Chipmunk::cpVect linearStepDamp{1, 1};
    double angularStepDamp = 1;
};

struct ShapeRecord {
    Chipmunk::cpShape* shape = nullptr;
    uint32_t body = 0;
    int place = -1;  // in the index, once it was added to the space
    int collisionType = 0;
    bool isSensor = false;
    ucpShapeFilter lastFilter;  // in the last step; none if the shape has changed in other ways since then

    // The geometry at scale 1: a circle's centre, a segment's ends or a polygon's corners.
    std::vector<Vector2> points;
    float radius = 0;
};

struct ConstraintRecord {
    Chipmunk::cpConstraint* constraint = nullptr;
    bool isAdded = false;
};

struct World {
    Chipmunk::cpSpace* space = nullptr;
    RecordTable<BodyRecord> bodies;
    RecordTable<ShapeRecord> shapes;
    RecordTable<ConstraintRecord> constraints;
    ShapeIndex index;
    Contacts contacts;

    // Shapes that the library doesn't hold as it should yet. Sensors stay out of its space: it needn't know
    // about contacts that push nothing.
    std::vector<uint32_t> unsettledShapes;
};
inline World g_world;

using Caller = std::source_location;  // names the function of the binding that the game called

/// Logs what is wrong with a call, once for each function and fault.
void Complain(const char* fault, Caller caller = Caller::current());

/// The record, or none after a complaint.
BodyRecord* Find(ucpBodyId body, Caller caller = Caller::current());
ShapeRecord* Find(ucpShapeId shape, Caller caller = Caller::current());
ConstraintRecord* Find(ucpConstraintId constraint, Caller caller = Caller::current());

bool HasSpace(Caller caller = Caller::current());

// Whether values can be computed with; else they complain.
bool IsFinite(std::initializer_list<float> values, Caller caller = Caller::current());
inline bool IsFinite(Vector2 value, Caller caller = Caller::current()) {
    return IsFinite({value.x, value.y}, caller);
}
/// For places and lengths: whether the library can still tell neighbouring points apart there.
bool IsInReach(std::initializer_list<float> values, Caller caller = Caller::current());
inline bool IsInReach(Vector2 value, Caller caller = Caller::current()) {
    return IsInReach({value.x, value.y}, caller);
}
bool IsNotNegative(float value, Caller caller = Caller::current());
bool IsCollisionType(int type, Caller caller = Caller::current());

/// Gives the library the shape's geometry at its body's scale.
void ApplyGeometry(ShapeRecord& shape);
/// Writes the shape's place and size into the index, as the library has them.
void UpdateEntry(const ShapeRecord& shape);
/// Puts the shape into the library's space or takes it out, as it should be.
void SettleShape(uint32_t shape);
void DestroyShape(uint32_t shape);
void DestroyConstraint(uint32_t constraint);
/// Keeps constraints from the library that it can't solve, since neither of their bodies can move.
void SettleConstraints();

}  // namespace Native
