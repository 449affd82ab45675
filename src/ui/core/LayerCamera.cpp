/*
 * Creates a camera and tries to move it behind that of a layer listed after the component's own,
 * until one such move succeeds, then gives it to the component.
 */
#include "ui/core/LayerCamera.h"

#include "framework/CameraS.h"
#include "ui/core/UILayer.h"

void GiveOwnCamera(UIComponent* component, const std::string& name) {
    Engine::Camera* camera = CameraS::AddCamera(name, true, Engine::Camera::Clear::DepthOnly);
    bool isAbove = false;
    for (const UILayer* layer : UIManager::m_uiLayers) {
        if (isAbove && layer->m_uniqueCamera && CameraS::MoveToBehindOther(camera, layer->m_camera)) break;
        // Set after the test, so that the component's own layer does not count as above itself.
        isAbove |= layer == component->GetRoot();
    }
    component->SetCamera(camera, true, true);
}
