#pragma once

#include <atomic>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

// Lifetimes. Everything that has behaviour or is shared derives from Object. Members, lists and callbacks
// hold Ref<T>; arguments and locals are plain T*. An object that nobody holds lives until the end of the
// frame, so a plain pointer is good for as long as the code that took it runs.

class ObjectLifetime;
class LinkedMember;
class LinkOwner;
void EndFrame();
void LetGoOfHeldObjects();

class Object {
  public:
    Object();
    Object(const Object&);
    Object& operator=(const Object&) { return *this; }
    virtual ~Object();

    /// The class's name as data and logs know it; classes state it with TYPE_NAME.
    virtual std::string_view TypeName() const { return "Object"; }

    /// True once Retire() ran: the object still exists, but its life in the game has ended.
    bool IsRetired() const { return m_retired; }

  protected:
    /// Ends the object's life in the game: handles to it read as none at once, and Unlink() runs when the
    /// frame ends, since the object's own code may still be running. A second call does nothing.
    void Retire();

    /// Begins a new life, for pooled objects that are handed out again.
    void Revive();

    /// Makes every handle taken so far read as none.
    void DropHandles();

    /// Drops callbacks, payloads and links back to owners, so that cycles come apart. Members of the type
    /// Link are dropped after it by themselves.
    virtual void Unlink() {}

    /// What such a member is made with.
    LinkOwner Self();

  private:
    friend class ObjectLifetime;
    friend class LinkedMember;
    friend void EndFrame();
    friend void LetGoOfHeldObjects();

    uint32_t m_references = 0;
    uint32_t m_handleSlot = 0;
    bool m_retired : 1 = false;
    bool m_unlinkQueued : 1 = false;
    bool m_listedAsUnheld : 1 = false;
    uint16_t m_lastLink = 0;  ///< how far on it lies, in pointers' sizes: small, since all objects have it
};

/// States a class's name for data, logs and lookups by name.
#define TYPE_NAME(name)                                  \
    static constexpr std::string_view kTypeName = #name; \
    std::string_view TypeName() const override {         \
        return kTypeName;                                \
    }

/// What Ref, Handle and the frame need of an object's counters.
class ObjectLifetime {
    /// Where a handle leads. Atomic, since a thread may look at a slot that its object left and that another
    /// thread uses by now.
    struct HandleSlot {
        std::atomic<Object*> object = nullptr;
        std::atomic<uint32_t> generation = 1;
    };
    // Slots never move, so that reading one needs no lock while another thread adds more.
    static constexpr uint32_t kChunkBits = 12, kChunkSize = 1u << kChunkBits, kMaxChunks = 1u << 14;
    static inline HandleSlot* s_chunks[kMaxChunks];
    static HandleSlot& Slot(uint32_t index) {
        return s_chunks[index >> kChunkBits][index & (kChunkSize - 1)];
    }

  public:
    static void Hold(Object* object) {
        if (object) ++object->m_references;
    }
    static void Release(Object* object) {
        if (object && --object->m_references == 0) ListAsUnheld(object);
    }
    static uint32_t References(const Object* object) { return object->m_references; }

    /// Puts an object on this thread's list of those that EndFrame() looks at.
    static void ListAsUnheld(Object* object);

    /// The object's slot and generation; makes a slot on first use.
    static uint64_t HandleOf(Object* object);
    static Object* Resolve(uint64_t handle) {
        const HandleSlot& slot = Slot(static_cast<uint32_t>(handle));
        const bool isSame = slot.generation.load(std::memory_order_relaxed) == handle >> 32;
        return isSame ? slot.object.load(std::memory_order_relaxed) : nullptr;
    }

  private:
    friend class Object;
    friend void EndFrame();
    static void QueueUnlink(Object* object);
    static uint32_t TakeSlot(Object* object);
    static void GiveSlotBack(uint32_t index);
};

/// Unlinks what retired and frees what nobody holds, on this thread. The game's frame, a worker's task and
/// a test all end with this call.
void EndFrame();

/// The last frame of a thread that ends before the program does.
void EndThread();

/// Takes the objects that somebody holds off this thread's list, so that its next EndFrame() doesn't touch
/// what another thread has by then. ThreadPool calls it before it hands a task over.
void LetGoOfHeldObjects();

/// The objects alive on all threads, by class name; filled only in builds that check for leaks.
std::vector<std::pair<std::string, int>> LiveObjects();

/// Counts the objects of a class in every build, for statistics:
///
///     class Mesh : public Asset, public LiveCount<Mesh> ...
///     int meshes = Mesh::Living();
template <class T>
class LiveCount {
  public:
    static int Living() { return s_living.load(std::memory_order_relaxed); }

  protected:
    LiveCount() { s_living.fetch_add(1, std::memory_order_relaxed); }
    LiveCount(const LiveCount&) : LiveCount() {}
    LiveCount& operator=(const LiveCount&) { return *this; }
    ~LiveCount() { s_living.fetch_sub(1, std::memory_order_relaxed); }

  private:
    static inline std::atomic<int> s_living = 0;
};

/// Thrown when code reads through a Ref, Handle or Delegate that holds nothing.
[[noreturn]] void ThrowNone(const char* what);

/// A counted reference that keeps its object alive. T may be incomplete where a Ref is only kept.
template <class T>
class Ref {
  public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) : m_object(const_cast<std::remove_const_t<T>*>(object)) { ObjectLifetime::Hold(m_object); }
    Ref(const Ref& other) : m_object(other.m_object) { ObjectLifetime::Hold(m_object); }
    Ref(Ref&& other) noexcept : m_object(std::exchange(other.m_object, nullptr)) {}
    template <std::convertible_to<T*> U>
    Ref(const U& object) : Ref(static_cast<T*>(object)) {}
    ~Ref() { ObjectLifetime::Release(m_object); }

    Ref& operator=(const Ref& other) {
        Ref(other).Swap(*this);
        return *this;
    }
    Ref& operator=(Ref&& other) noexcept {
        Ref(std::move(other)).Swap(*this);
        return *this;
    }

    T* Get() const { return static_cast<T*>(m_object); }
    operator T*() const { return Get(); }
    T* operator->() const {
        if (!m_object) ThrowNone("reference");
        return Get();
    }
    T& operator*() const { return *operator->(); }
    explicit operator bool() const { return m_object != nullptr; }

  private:
    void Swap(Ref& other) { std::swap(m_object, other.m_object); }

    // The base pointer lets classes keep references to types that they only declare.
    Object* m_object = nullptr;
};

template <class T>
struct std::hash<Ref<T>> {
    size_t operator()(const Ref<T>& ref) const { return std::hash<const void*>()(ref.Get()); }
};

/// A link to a pooled item or engine object that reads as none once the item was given back or destroyed.
template <class T>
class Handle {
  public:
    Handle() = default;
    Handle(std::nullptr_t) {}
    Handle(T* object) : m_id(object ? ObjectLifetime::HandleOf(object) : 0) {}
    template <std::convertible_to<T*> U>
    Handle(const U& object) : Handle(static_cast<T*>(object)) {}

    T* Get() const { return m_id ? static_cast<T*>(ObjectLifetime::Resolve(m_id)) : nullptr; }
    operator T*() const { return Get(); }
    T* operator->() const {
        T* object = Get();
        if (!object) ThrowNone("handle");
        return object;
    }
    T& operator*() const { return *operator->(); }
    explicit operator bool() const { return Get() != nullptr; }

  private:
    uint64_t m_id = 0;
};

/// Whom a Link belongs to. Only the object itself can say so: no Link gets into another one's list.
class LinkOwner {
    friend class Object;
    friend class LinkedMember;
    explicit LinkOwner(Object& object) : m_object(object) {}
    Object& m_object;
};
inline LinkOwner Object::Self() {
    return LinkOwner(*this);
}

/// What an object knows of its members that it drops by itself.
class LinkedMember {
  protected:
    explicit LinkedMember(LinkOwner owner) : m_owner(&owner.m_object), m_before(m_owner->m_lastLink) {
        const auto place = reinterpret_cast<uintptr_t>(this) - reinterpret_cast<uintptr_t>(m_owner);
        if (place / sizeof(void*) > UINT16_MAX) throw std::length_error("too large an object for links");
        m_owner->m_lastLink = static_cast<uint16_t>(place / sizeof(void*));
    }
    // A copy belongs to nobody: it is a local, or lies in a closure.
    LinkedMember(const LinkedMember&) {}
    LinkedMember& operator=(const LinkedMember&) { return *this; }
    ~LinkedMember() {
        if (m_owner) m_owner->m_lastLink = m_before;  // the last one made goes first
    }

  private:
    friend void EndFrame();
    virtual void Drop() = 0;
    Object* m_owner = nullptr;
    uint16_t m_before = 0;
};

/// A member that is dropped when its object unlinks, without a line in Unlink():
///
///     Link<Lobby> m_lobby{Self()};  // is used like a Ref<Lobby>
///     Dropped<Delegate<void()>> m_onClose{Self()};
///     CampState(Lobby* lobby) : m_lobby(Self(), lobby) {}
template <class T>
class Dropped : public T, private LinkedMember {
  public:
    template <class... Args>
    explicit Dropped(LinkOwner owner, Args&&... args) : T(std::forward<Args>(args)...), LinkedMember(owner) {}
    using T::operator=;

  private:
    void Drop() override { T::operator=(T()); }
};
template <class T>
using Link = Dropped<Ref<T>>;

/// Makes an object. Classes with a Construct(...) are made empty and then constructed, so that operations
/// which subclasses replace already run in their own version.
template <class T, class... Args>
T* New(Args&&... args) {
    if constexpr (requires(T& object) { object.Construct(std::forward<Args>(args)...); }) {
        T* object = new T();
        ObjectLifetime::ListAsUnheld(object);
        object->Construct(std::forward<Args>(args)...);
        return object;
    } else {
        T* object = new T(std::forward<Args>(args)...);
        ObjectLifetime::ListAsUnheld(object);
        return object;
    }
}
