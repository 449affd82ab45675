#pragma once

#include <memory>
#include <utility>
#include <vector>

enum class Lifetime { Battle, Lobby, Player };

/// What is remembered for as long as something lasts, and begins anew with the next one: a battle, the lobby,
/// or the account that plays. Whoever has something to remember states it beside the class that needs it, as
/// a static:
///
///     static inline LobbyMemory::Value<int> s_lastTab;
///
/// or, where a function needs it alone, as a struct:
///
///     struct ReservedToads { std::vector<Ref<Unit>> units; };
///     BattleMemory::Of<ReservedToads>().units.push_back(unit);
///
/// Nobody has to list it anywhere: all that is remembered for one of them is emptied as a whole.
template <Lifetime kLifetime>
class Memory {
  public:
    template <class T>
    static T& Of() {
        static Value<T> value;
        return *value;
    }

    static void Clear() { const auto gone = std::exchange(s_all, {}); }

    /// Reads and is set as a T. Each time anew it is what it was declared with.
    template <class T>
    class Value {
      public:
        Value() = default;
        Value(T first) : m_first(std::move(first)) {}
        Value(const Value&) = delete;
        Value& operator=(const Value&) = delete;

        T& operator*() const {
            if (s_all.size() <= m_place) s_all.resize(m_place + 1);
            std::shared_ptr<void>& place = s_all[m_place];
            if (!place) place = std::make_shared<T>(m_first);
            return *static_cast<T*>(place.get());
        }
        T* operator->() const { return &**this; }
        operator T&() const { return **this; }
        T& operator=(T value) { return **this = std::move(value); }

      private:
        T m_first{};
        size_t m_place = s_places++;
    };

  private:
    static inline size_t s_places = 0;
    static inline std::vector<std::shared_ptr<void>> s_all;
};

/// With the armies that are arranged before it. BrindlemarkUnitSystem::ForgetBattle() ends it.
using BattleMemory = Memory<Lifetime::Battle>;
/// From one login to the next, whoever plays. LobbyBaseState::Construct() begins it.
using LobbyMemory = Memory<Lifetime::Lobby>;
/// As long as the same account plays. Game::SetPlayerData() ends it.
using PlayerMemory = Memory<Lifetime::Player>;
