#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/Object.h"
#include "base/OrderedMap.h"

namespace Brindlemark {

/// Definitions by name, in the order in which the names first came.
template <class T>
class DefinitionTable {
  public:
    void Set(const std::string& name, T* definition) { m_definitions.Set(name, definition); }

    /// None for an unknown name.
    T* Find(std::string_view name) const {
        const Ref<T>* definition = m_definitions.Find(name);
        return definition ? definition->Get() : nullptr;
    }

    std::vector<T*> List() const {
        std::vector<T*> list;
        for (const auto& item : m_definitions)
            list.push_back(item.value);
        return list;
    }

  private:
    OrderedMap<std::string, Ref<T>> m_definitions;
};

}  // namespace Brindlemark
