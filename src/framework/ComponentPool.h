#pragma once

#include "base/Guard.h"
#include "framework/Entity.h"
#include "framework/Pool.h"

/// A system's components. Those removed while the system walks them are detached at once and go back to the
/// pool after the pass.
template <class T>
struct ComponentPool {
    DynamicArray<T> pool{100};
    bool m_updatingComponents = false;
    std::vector<Ref<T>> removeList;

    /// Detaches the component and gives it back; nothing for one that is on no entity any more.
    void Remove(T* component) {
        if (!component || !component->p_entity) return;
        EntityManager::RemoveComponentFromEntity(component);
        GiveBack(component);
    }

    /// Gives a component that is on no entity back to the pool, now or after the pass.
    void GiveBack(T* component) {
        if (m_updatingComponents) {
            removeList.push_back(component);
        } else {
            pool.RemoveItem(component);
        }
    }

    /// Runs `walk` over the pool; removals wait until it is over.
    template <class Walk>
    void Pass(Walk walk) {
        {
            ScopedValue<bool> updating(m_updatingComponents, true);
            walk(pool);
        }
        if (m_updatingComponents) return;  // within an outer pass
        while (!removeList.empty()) {
            Ref<T> last = std::move(removeList.back());
            removeList.pop_back();
            pool.RemoveItem(last);
        }
    }
};
