#include "meta/camp/CampGround.h"

#include "framework/CameraS.h"
#include "framework/TransformS.h"
#include "meta/field/BackgroundScroller.h"
#include "meta/field/Lobby.h"
#include "ui/core/ScrollFollower.h"

namespace Brindlemark {

void UICampGround::Construct(UIComponent* container, Lobby* lobby) {
    UIContainer::Construct(container, nullptr, "ContainerScaleToParent");
    m_lobby = lobby;
    m_rootFollower = New<ScrollFollower>(nullptr, m_TC.Get());
}

void UICampGround::Unlink() {
    UIContainer::Unlink();
    m_lobby = nullptr;
    m_rootFollower = nullptr;
}

void UICampGround::DestroyNow(bool removeFromManager) {
    if (m_rootFollower) m_rootFollower->Destroy();
    m_rootFollower = nullptr;
    UIContainer::DestroyNow(removeFromManager);
}

void UICampGround::Layout() {
    UIContainer::Layout();
    if (m_rootFollower) m_rootFollower->ReCalculateBasePos();
}

void UICampGround::Step() {
    UIContainer::Step();
    if (IsRetired() || !m_lobby || !m_rootFollower || m_lobby->IsRetired() || !m_lobby->m_backgroundManager ||
        !m_lobby->m_backgroundManager->m_rightSlideTC)
        return;
    // How far the camera sees the ground from where it rests.
    const Vector3 ground = m_lobby->m_backgroundManager->m_rightSlideTC->transform->Position();
    const Vector3 rest = ground - Vector3(0, m_lobby->m_rightScroller->SlideYPos(), 0);
    const auto heightOf = [](Vector3 place) { return CameraS::m_mainCamera->WorldToScreen(place).y; };
    m_rootFollower->CalculateValues(heightOf(ground) - heightOf(rest));
    m_rootFollower->UpdatePosition();
}

}  // namespace Brindlemark
