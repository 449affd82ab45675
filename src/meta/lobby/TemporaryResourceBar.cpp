#include "meta/lobby/TemporaryResourceBar.h"

#include "engine/Camera.h"
#include "framework/Main.h"
#include "meta/inventory/PlayerInventoryData.h"
#include "meta/lobby/LobbyBaseState.h"
#include "meta/lobby/ResourceBarManager.h"
#include "meta/lobby/UIMenuComponents.h"
#include "meta/widgets/FlyingResources.h"

namespace Brindlemark {

TemporaryResourceBar::TemporaryResourceBar(const IBmState& screen, Corbeline::UIRootContainer* view) {
    const auto* lobby = Main::m_currentGame->GetActiveStateOfType<LobbyBaseState>();
    UIMenuComponents* beside = lobby ? lobby->Components() : nullptr;
    if (beside && beside->m_resourceBar) {
        m_lent = beside;
        m_previousCamera = beside->ChangeResourceUICamera(view->m_camera);
    } else {
        m_own = beside = New<UIMenuComponents>(view, screen);
        beside->CreateResourceBar();
        ResourceBarManager::OnEnterScreen();
    }
    m_flyingResourcesManager = New<FlyingResourcesManager>(
        ResourceValues(screen.m_inventory, &PlayerInventoryData::GetObservableValue), beside->m_resourceBar);
}

void TemporaryResourceBar::Destroy() {
    if (m_own) m_own->DestroyNow();
    // It may have gone with its menu meanwhile.
    if (m_lent && m_lent->m_resourceBar && m_previousCamera) m_lent->ChangeResourceUICamera(m_previousCamera);
    Retire();
}

}  // namespace Brindlemark
