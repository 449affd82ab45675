#pragma once

#include <cstdint>
#include <stdexcept>
#include <vector>

#include "base/Object.h"

namespace Brindlemark {

/// A place in a LinkedListTwoHeaded. Once removed it still names its old neighbours.
template <class T>
class LinkedListTwoHeadedNode final : public Object {
  public:
    TYPE_NAME(LinkedListTwoHeadedNode)
    explicit LinkedListTwoHeadedNode(T* element = nullptr) : data(element) {}

    Ref<T> data;
    /// Towards the head.
    Ref<LinkedListTwoHeadedNode> previous;
    Ref<LinkedListTwoHeadedNode> next;
};

/// A list that gives out its nodes, so that a kept one is removed without a search.
template <class T>
class LinkedListTwoHeaded final : public Object {
  public:
    TYPE_NAME(LinkedListTwoHeaded)
    using Node = LinkedListTwoHeadedNode<T>;

    LinkedListTwoHeaded() = default;
    LinkedListTwoHeaded(const LinkedListTwoHeaded&) = delete;
    ~LinkedListTwoHeaded() override {
        // Neighbours hold each other.
        while (Ref<Node> node = m_firstNode) {
            m_firstNode = node->next;
            node->previous = node->next = nullptr;
        }
    }

    int Count() const { return m_count; }
    Node* FirstNode() const { return m_firstNode; }
    Node* LastNode() const { return m_lastNode; }

    Node* InsertFirst(T* data) { return Insert(data, nullptr, m_firstNode); }
    Node* Add(T* data) { return Insert(data, m_lastNode, nullptr); }

    // Without effect on an empty list.
    void RemoveFirst() { Remove(m_firstNode); }
    void RemoveLast() { Remove(m_lastNode); }

    /// The node must be one of this list.
    void Remove(Node* node) {
        if (!node) return;
        const Ref<Node> kept = node;
        LinkBehind(node->previous) = node->next;
        LinkBefore(node->next) = node->previous;
        --m_count;
    }

    /// The node nearest to the tail for which the test answers true, or none.
    template <class Predicate>
        requires std::is_invocable_r_v<bool, Predicate&, Node*>
    Node* Find(Predicate predicate) const {
        for (Node* node = m_lastNode; node; node = node->previous) {
            if (predicate(node)) return node;
        }
        return nullptr;
    }
    Node* Find(const T* data) const {
        return Find([data](Node* node) { return node->data.Get() == data; });
    }

  private:
    Node* Insert(T* data, Node* previous, Node* next) {
        Node* node = New<Node>(data);
        node->previous = previous;
        node->next = next;
        LinkBehind(previous) = node;
        LinkBefore(next) = node;
        ++m_count;
        return node;
    }
    /// The links that lead on from a node and back to it; the list's own at its ends.
    Ref<Node>& LinkBehind(Node* node) { return node ? node->next : m_firstNode; }
    Ref<Node>& LinkBefore(Node* node) { return node ? node->previous : m_lastNode; }

    int m_count = 0;
    Ref<Node> m_firstNode, m_lastNode;
};

/// The last element, taken off a list that is not empty.
struct ListExtension {
    template <class T>
    static T Pop(std::vector<T>& list) {
        T last = std::move(list.back());
        list.pop_back();
        return last;
    }
};

namespace Collections {

struct IntegetHashTableEntry {
    int32_t key = -1;  ///< -1 marks an empty slot
    uint32_t value = 0;
};

/// Values under 16-bit keys in a fixed number of slots. A key that is added twice has two of them.
class IntegerHashTable {
  public:
    explicit IntegerHashTable(int allocatedEntryAmount)
        : tableContent(static_cast<size_t>(allocatedEntryAmount)) {}

    /// The slot where a key's search begins; it goes on to the next one, and from the last to the first.
    static int HashIntegerToPositiveInt(uint16_t value, int tableLenght) {
        return (value * 253 >> 2) % tableLenght;
    }

    /// Throws when no slot is empty.
    void AddValue(uint16_t key, uint32_t value) {
        IntegetHashTableEntry* slot = Find(key, kEmpty);
        if (!slot) throw std::length_error("hash table is full");
        *slot = {key, value};
    }

    /// Frees the key's first slot, if it has one.
    void RemoveKey(uint16_t key) {
        if (IntegetHashTableEntry* slot = Find(key, key)) *slot = {};
    }

    std::vector<IntegetHashTableEntry> tableContent;

  private:
    static constexpr int32_t kEmpty = IntegetHashTableEntry().key;

    /// The first slot that holds `wanted`, on the way of `key`.
    IntegetHashTableEntry* Find(uint16_t key, int32_t wanted) {
        const int length = static_cast<int>(tableContent.size());
        const int start = HashIntegerToPositiveInt(key, length);
        for (int i = 0; i < length; ++i) {
            IntegetHashTableEntry& slot = tableContent[static_cast<size_t>((start + i) % length)];
            if (slot.key == wanted) return &slot;
        }
        return nullptr;
    }
};

}  // namespace Collections
}  // namespace Brindlemark
