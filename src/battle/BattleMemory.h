#pragma once

#include <memory>
#include <utility>
#include <vector>

namespace Brindlemark {

/// What is remembered for one battle, such as how the ground shakes or which foes are spoken for. Whoever has
/// something to remember states a struct for it, beside the class that needs it:
///
///     struct ReservedToads { std::vector<Ref<Unit>> units; };
///     BattleMemory::Of<ReservedToads>().units.push_back(unit);
///
/// It is made at its first use, and gone with the battle: the next one finds it as new. Armies that are
/// arranged between battles have one, too.
class BattleMemory {
  public:
    template <class T>
    static T& Of() {
        static const size_t place = s_kinds++;
        if (s_all.size() <= place) s_all.resize(place + 1);
        if (!s_all[place]) s_all[place] = std::make_shared<T>();
        return *static_cast<T*>(s_all[place].get());
    }
    /// Called by BrindlemarkUnitSystem::ForgetBattle() alone.
    static void Clear() { const auto gone = std::exchange(s_all, {}); }

  private:
    static inline size_t s_kinds = 0;
    static inline std::vector<std::shared_ptr<void>> s_all;
};

}  // namespace Brindlemark
