#include "meta/widgets/LateContent.h"

#include <algorithm>

#include "framework/CameraS.h"
#include "meta/widgets/PopupFrames.h"
#include "ui/core/UILayer.h"
#include "ui/widgets/Covers.h"

namespace Brindlemark {

/// Lists have cameras of their own, and a new camera is in front of all others.
static void MoveBehind(const UIComponent& component, const Engine::Camera* shared, Engine::Camera* popup) {
    if (component.m_camera != shared) CameraS::MoveToBehindOther(component.m_camera, popup);
    for (const Ref<UIComponent>& child : component.m_childs)
        MoveBehind(*child, component.m_camera, popup);
}

void KeepBehindPopups(const UIComponent& late) {
    const UIComponent* screen = &late;
    while (screen->m_parent)
        screen = screen->m_parent;
    const std::vector<Ref<UILayer>>& layers = UIManager::m_uiLayers;
    const auto own = std::ranges::find(layers, screen);
    const auto popup = std::find_if(own == layers.end() ? own : own + 1, layers.end(), [](const auto& layer) {
        return dynamic_cast<const UIFramedPopup*>(layer.Get()) ||
               dynamic_cast<const UIWholeScreen*>(layer.Get());
    });
    if (popup != layers.end()) MoveBehind(late, screen->m_camera, (*popup)->m_camera);
}

}  // namespace Brindlemark
