#include "meta/widgets/TemporaryResourceBar.h"

#include "engine/Camera.h"
#include "framework/Main.h"
#include "meta/field/Lobby.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/widgets/FlyingResources.h"
#include "meta/widgets/ResourceBarManager.h"
#include "meta/widgets/UIMenuComponents.h"

namespace Brindlemark {

TemporaryResourceBar::TemporaryResourceBar(const IBmState& screen, Corbeline::UIRootContainer* view,
                                           bool hidesLobby) {
    const auto* lobby = Lobby::Current();
    UIMenuComponents* beside = lobby ? lobby->Components() : nullptr;
    if (beside && beside->m_resourceBar && (!hidesLobby || beside->m_resourceBar->ShowsAll())) {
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
