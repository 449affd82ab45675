#include "meta/camp/CampGround.h"

#include "framework/CameraS.h"
#include "framework/TransformS.h"
#include "meta/field/BackgroundScroller.h"
#include "meta/field/Lobby.h"
#include "meta/widgets/UnitPicture.h"
#include "ui/core/ScrollFollower.h"

namespace Brindlemark {

using enum RelativeTo;

void UICampGround::Construct(UIComponent* container, Lobby* lobby) {
    UIContainer::Construct(container, nullptr, "ContainerScaleToParent");
    m_lobby = lobby;
    m_rootFollower = New<ScrollFollower>(nullptr, m_TC.Get());
}

void UICampGround::DestroyNow(bool removeFromManager) {
    if (m_rootFollower) m_rootFollower->Destroy();
    m_rootFollower = nullptr;
    UIContainer::DestroyNow(removeFromManager);
}

void UICampGround::AddFeast() {
    constexpr struct {
        const char* group;
        double x, y;
        bool looksLeft;
    } kGuests[] = {{"SwordsmanGroup", 0.06, 0.12, false},
                   {"ArcherGroup", 0.24, 0.01, false},
                   {"CrossbowmanGroup", 0.76, 0.01, true},
                   {"ShieldbearerGroup", 0.96, 0.12, true}};
    auto* place = Add<UICanvas>(this, {.width = 0.72 * ParentWidth,
                                       .height = 0.625 * OwnWidth,
                                       .align = {0, 0.48},
                                       .offset = {-0.86, 0, ParentWidth},
                                       .depth = 5});
    New<Corbeline::UICBundledFittedTexture>(place, "event_campfire");
    for (const auto& guest : kGuests) {
        const Data::SkinDataObject* skin = DefaultSkinOf(guest.group);
        if (!skin) continue;
        auto* spot = Add<UICanvas>(place, {.width = 0.24 * ParentWidth,
                                           .height = 0.34 * ParentWidth,
                                           .align = {guest.x, guest.y},
                                           .depth = guest.y > 0.1 ? -1.0f : -2.0f});
        New<UIUnitPicture>(spot, skin)->flipX = guest.looksLeft;
    }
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
