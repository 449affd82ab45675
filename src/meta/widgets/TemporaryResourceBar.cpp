#include "meta/widgets/TemporaryResourceBar.h"

#include "engine/Camera.h"
#include "framework/Main.h"
#include "meta/field/Lobby.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/widgets/FlyingResources.h"
#include "meta/widgets/ResourceBarManager.h"
#include "meta/widgets/UIMenuComponents.h"

namespace Brindlemark {

void TemporaryResourceBar::Construct(const IBmState& screen, Corbeline::UIRootContainer* view,
                                     bool hidesLobby) {
    UIComponent::Construct(view);
    const auto* lobby = Lobby::Current();
    UIMenuComponents* beside = lobby ? lobby->Components() : nullptr;
    if (beside && beside->m_resourceBar && (!hidesLobby || beside->m_resourceBar->ShowsAll())) {
        m_lent = beside;
        m_previousCamera = beside->ChangeResourceUICamera(m_camera);
    } else {
        beside = New<UIMenuComponents>(view, screen);
        beside->CreateResourceBar();
        ResourceBarManager::OnEnterScreen();
    }
    m_flyingResourcesManager = New<FlyingResourcesManager>(
        ResourceValues(screen.m_inventory, &PlayerInventoryData::GetObservableValue), beside->m_resourceBar);
}

void TemporaryResourceBar::DestroyNow(bool removeFromManager) {
    // It may have gone with its menu meanwhile, or on to a screen that opened while this one faded.
    if (m_lent && m_lent->m_resourceBar && m_lent->m_resourceBar->m_camera == m_camera)
        m_lent->ChangeResourceUICamera(m_previousCamera ? m_previousCamera : m_lent->m_camera);
    UIComponent::DestroyNow(removeFromManager);
}

}  // namespace Brindlemark
