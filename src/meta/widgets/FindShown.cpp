#include "meta/widgets/FindShown.h"

#include "ui/core/UIComponent.h"

namespace Brindlemark {

UIComponent* FindShown(const std::function<bool(UIComponent*)>& fits) {
    const std::vector<Ref<UIComponent>>& roots = UIManager::m_uiComponents;
    for (size_t i = roots.size(); i-- > 0;)
        if (UIComponent* found = FindShownOn(roots[i], fits)) return found;
    return nullptr;
}

UIComponent* FindShownOn(UIComponent* component, const std::function<bool(UIComponent*)>& fits) {
    if (component->m_hidden || component->IsRetired()) return nullptr;
    if (fits(component)) return component;
    for (const Ref<UIComponent>& child : component->m_childs)
        if (UIComponent* found = FindShownOn(child, fits)) return found;
    return nullptr;
}

}  // namespace Brindlemark
