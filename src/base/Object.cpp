#include "base/Object.h"

#include <algorithm>
#include <atomic>
#include <map>
#include <mutex>
#include <stdexcept>
#include <unordered_set>

#include "base/Log.h"

namespace {

#ifdef VARNHOLD_TRACK_OBJECTS

struct Tracker {
    std::mutex lock;
    std::unordered_set<const Object*> alive;
};

Tracker& TheTracker() {
    static Tracker* tracker = new Tracker;  // outlives static objects
    return *tracker;
}

void Track(const Object* object) {
    std::scoped_lock guard(TheTracker().lock);
    TheTracker().alive.insert(object);
}

void Untrack(const Object* object) {
    std::scoped_lock guard(TheTracker().lock);
    TheTracker().alive.erase(object);
}

#else

void Track(const Object*) {}
void Untrack(const Object*) {}

#endif

struct FrameLists {
    std::vector<Object*> unheld;
    std::vector<Ref<Object>> toUnlink;
};

// Both are leaked on purpose: static objects may still release references after a thread's locals are gone.
thread_local FrameLists* t_lists = nullptr;

FrameLists& Lists() {
    if (!t_lists) t_lists = new FrameLists;
    return *t_lists;
}

struct HandleTable {
    std::mutex lock;
    std::vector<uint32_t> free;
    uint32_t used = 1;
};

HandleTable& Handles() {
    static HandleTable* table = new HandleTable;
    return *table;
}

}  // namespace

uint32_t ObjectLifetime::TakeSlot(Object* object) {
    HandleTable& table = Handles();
    std::scoped_lock guard(table.lock);
    uint32_t index;
    if (table.free.empty()) {
        index = table.used++;
        if (index >> kChunkBits >= kMaxChunks) throw std::length_error("too many handles");
        HandleSlot*& chunk = s_chunks[index >> kChunkBits];
        if (!chunk) chunk = new HandleSlot[kChunkSize];
    } else {
        index = table.free.back();
        table.free.pop_back();
    }
    Slot(index).object = object;
    return index;
}

void ObjectLifetime::GiveSlotBack(uint32_t index) {
    HandleTable& table = Handles();
    std::scoped_lock guard(table.lock);
    HandleSlot& slot = Slot(index);
    slot.object = nullptr;
    ++slot.generation;
    table.free.push_back(index);
}

Object::Object() {
    Track(this);
}

Object::Object(const Object& other) : Object() {
    if (other.m_lastLink)
        Log(LogLevel::Error, "a copy of this doesn't drop its links: " + std::string(other.TypeName()));
}

Object::~Object() {
    if (m_handleSlot) ObjectLifetime::GiveSlotBack(m_handleSlot);
    Untrack(this);
}

void Object::Retire() {
    if (m_retired) return;
    m_retired = true;
    DropHandles();
    ObjectLifetime::QueueUnlink(this);
}

void Object::Revive() {
    m_retired = false;
}

void Object::DropHandles() {
    if (m_handleSlot) ObjectLifetime::GiveSlotBack(std::exchange(m_handleSlot, 0));
}

void ObjectLifetime::ListAsUnheld(Object* object) {
    if (object->m_listedAsUnheld) return;
    object->m_listedAsUnheld = true;
    Lists().unheld.push_back(object);
}

void ObjectLifetime::QueueUnlink(Object* object) {
    if (object->m_unlinkQueued) return;
    object->m_unlinkQueued = true;
    Lists().toUnlink.push_back(object);
}

uint64_t ObjectLifetime::HandleOf(Object* object) {
    if (object->m_retired) return 0;
    if (!object->m_handleSlot) object->m_handleSlot = TakeSlot(object);
    return uint64_t{Slot(object->m_handleSlot).generation} << 32 | object->m_handleSlot;
}

void EndFrame() {
    FrameLists& lists = Lists();
    while (!lists.toUnlink.empty() || !lists.unheld.empty()) {
        while (!lists.toUnlink.empty()) {
            Ref<Object> object = std::move(lists.toUnlink.back());
            lists.toUnlink.pop_back();
            object->m_unlinkQueued = false;
            // A pooled object may have begun a new life within the frame; its links are those of that life.
            if (!object->m_retired) continue;
            object->Unlink();
            for (uint16_t place = object->m_lastLink; place > 0;) {
                const uintptr_t address = reinterpret_cast<uintptr_t>(object.Get()) + place * sizeof(void*);
                auto* link = reinterpret_cast<LinkedMember*>(address);
                place = link->m_before;
                link->Drop();
            }
        }
        while (!lists.unheld.empty()) {
            Object* object = lists.unheld.back();
            lists.unheld.pop_back();
            object->m_listedAsUnheld = false;
            if (object->m_references == 0) delete object;
        }
    }
}

void EndThread() {
    EndFrame();
    delete std::exchange(t_lists, nullptr);
}

void LetGoOfHeldObjects() {
    std::erase_if(Lists().unheld, [](Object* object) {
        if (object->m_references == 0) return false;
        object->m_listedAsUnheld = false;
        return true;
    });
}

std::vector<std::pair<std::string, int>> LiveObjects() {
    std::map<std::string, int> counts;
#ifdef VARNHOLD_TRACK_OBJECTS
    std::scoped_lock guard(TheTracker().lock);
    for (const Object* object : TheTracker().alive)
        ++counts[std::string(object->TypeName())];
#endif
    return {counts.begin(), counts.end()};
}

void ThrowNone(const char* what) {
    throw std::logic_error(std::string("read through an empty ") + what);
}
