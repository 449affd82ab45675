#pragma once

#include <algorithm>
#include <numeric>
#include <utility>
#include <vector>

#include "base/Numbers.h"
#include "base/Object.h"

/// What a DynamicArray hands out and takes back. An item given back is retired: handles to it read as none,
/// and its Unlink() drops callbacks and references when the frame ends.
class IPoolable : public Object {
  public:
    /// The slot that holds the item; written once, by the pool.
    int m_index = -1;

    /// Brings the item back to its starting state; runs each time the pool hands it out.
    virtual void Reset() {}
    /// Lets go of what the item owns; runs when the item is given back.
    virtual void Destroy() {}

  protected:
    template <class T>
    friend class DynamicArray;
    void BeginUse() { Revive(); }
    void EndUse() { Retire(); }
};

/// The slots of a pool: the live ones in the order in which they were taken, and a stack of free ones. One
/// that is given back leaves a gap, which closes when the order is read next: thousands may go in one frame.
class SlotList {
  public:
    explicit SlotList(int length) : m_positions(static_cast<size_t>(length)) { Clear(); }

    int Length() const { return static_cast<int>(m_positions.size()); }
    /// Of live slots.
    int Count() const { return m_aliveCount; }
    bool IsFull() const { return m_freeIndices.empty(); }

    /// The live slot at a position.
    int At(int position) const {
        if (m_hasGaps) CloseGaps();
        return m_aliveIndices[static_cast<size_t>(position)];
    }

    /// Makes every slot free.
    void Clear() {
        m_aliveIndices.clear();
        m_aliveCount = 0;
        m_hasGaps = false;
        std::fill(m_positions.begin(), m_positions.end(), kFree);
        m_freeIndices.resize(m_positions.size());
        std::iota(m_freeIndices.begin(), m_freeIndices.end(), 0);
    }

    int Take() {
        if (m_aliveIndices.size() >= 2 * m_positions.size()) CloseGaps();
        const int slot = m_freeIndices.back();
        m_freeIndices.pop_back();
        m_positions[static_cast<size_t>(slot)] = static_cast<int>(m_aliveIndices.size());
        m_aliveIndices.push_back(slot);
        ++m_aliveCount;
        return slot;
    }

    /// Answers false, with nothing changed, for a slot that is not live.
    bool GiveBack(int slot) {
        if (slot < 0 || slot >= Length() || m_positions[static_cast<size_t>(slot)] == kFree) return false;
        const size_t position =
            static_cast<size_t>(std::exchange(m_positions[static_cast<size_t>(slot)], kFree));
        m_aliveIndices[position] = kFree;
        m_firstGap = m_hasGaps ? std::min(m_firstGap, position) : position;
        m_hasGaps = true;
        --m_aliveCount;
        m_freeIndices.push_back(slot);
        return true;
    }

    /// New slots go under those that are free already, which are taken first.
    void Grow(int newLength) {
        std::vector<int> added(static_cast<size_t>(newLength - Length()));
        std::iota(added.begin(), added.end(), Length());
        m_freeIndices.insert(m_freeIndices.begin(), added.begin(), added.end());
        m_positions.resize(static_cast<size_t>(newLength), kFree);
    }

  private:
    void CloseGaps() const {
        if (!m_hasGaps) return;
        size_t end = m_firstGap;
        for (size_t i = end; i < m_aliveIndices.size(); ++i) {
            const int slot = m_aliveIndices[i];
            if (slot == kFree) continue;
            m_positions[static_cast<size_t>(slot)] = static_cast<int>(end);
            m_aliveIndices[end++] = slot;
        }
        m_aliveIndices.resize(end);
        m_hasGaps = false;
    }

    static constexpr int kFree = -1;

    std::vector<int> m_freeIndices;
    mutable std::vector<int> m_aliveIndices;
    mutable std::vector<int> m_positions;  // of each slot among the live ones
    mutable size_t m_firstGap = 0;
    mutable bool m_hasGaps = false;
    int m_aliveCount = 0;
};

/// A pool that makes its items itself, grows in steps and never shrinks. Systems walk the live items by
/// position and read the count anew at each step, since called code may take and give back items:
///
///     for (int i = 0; i < pool.Count(); ++i) Step(pool.At(i));
template <class T>
class DynamicArray {
  public:
    /// `resizeMinIncrementAndSize` is the first size and the least growth; `resizeIncreaseAmount` the share
    /// of the length by which the pool grows.
    explicit DynamicArray(int resizeMinIncrementAndSize, float resizeIncreaseAmount = 0.5f)
        : m_slots(0),
          m_resizeMinIncrementAndSize(std::max(resizeMinIncrementAndSize, 1)),
          m_resizeIncreaseAmount(resizeIncreaseAmount) {
        IncreaseLength(m_resizeMinIncrementAndSize);
    }

    int Count() const { return m_slots.Count(); }
    int Length() const { return m_slots.Length(); }
    /// The live item at a position of the order in which they were taken.
    T* At(int position) const { return m_array[m_slots.At(position)]; }
    /// The item of a slot, live or not.
    T* InSlot(int slot) const { return m_array.at(static_cast<size_t>(slot)); }

    /// A reset item, which is live from now on.
    T* AddItem() {
        T* item = AllocateNew();
        item->Reset();
        return item;
    }

    /// A live item in the state in which it was given back.
    T* AllocateNew() {
        if (m_slots.IsFull()) {
            const int growth = RoundToInt32(m_resizeIncreaseAmount * static_cast<float>(Length()));
            IncreaseLength(Length() + std::max(growth, m_resizeMinIncrementAndSize));
        }
        T* item = m_array[m_slots.Take()];
        item->BeginUse();
        return item;
    }

    /// Giving back an item that is not live only runs its Destroy().
    void RemoveItem(T* item) {
        item->Destroy();
        if (m_slots.GiveBack(item->m_index)) item->EndUse();
    }

    /// Makes room for that many more live items.
    void AddSafetyThreshold(int amount) {
        if (Length() < Count() + amount) IncreaseLength(Count() + amount);
    }

    void IncreaseLength(int newLength) {
        for (int i = Length(); i < newLength; ++i) {
            m_array.push_back(New<T>());
            m_array.back()->m_index = i;
        }
        m_slots.Grow(newLength);
    }

    /// Gives every item back without running its Destroy().
    void Destroy() {
        while (Count() > 0) {
            T* item = At(Count() - 1);
            m_slots.GiveBack(item->m_index);
            item->EndUse();
        }
    }

    std::vector<T*> ToArray() const {
        std::vector<T*> items;
        for (int i = 0; i < Count(); ++i)
            items.push_back(At(i));
        return items;
    }

  private:
    std::vector<Ref<T>> m_array;
    SlotList m_slots;
    int m_resizeMinIncrementAndSize;
    float m_resizeIncreaseAmount;
};

/// A fixed number of slots for items that the caller makes.
template <class T>
class GenericArray {
  public:
    explicit GenericArray(int arrayLength)
        : m_array(static_cast<size_t>(arrayLength)), m_slots(arrayLength) {}

    int Count() const { return m_slots.Count(); }
    T& At(int position) { return m_array[m_slots.At(position)]; }
    T& InSlot(int slot) { return m_array.at(static_cast<size_t>(slot)); }

    /// The slot that now holds the item; -1 when all are taken.
    int AddItem(T item = {}) {
        if (m_slots.IsFull()) return -1;
        const int slot = m_slots.Take();
        m_array[slot] = std::move(item);
        return slot;
    }

    /// What is stored in the slot stays there.
    void RemoveItem(int slot) { m_slots.GiveBack(slot); }
    void Clear() { m_slots.Clear(); }

  private:
    std::vector<T> m_array;
    SlotList m_slots;
};
