#include "meta/camp/CampButton.h"

#include <cmath>

#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "framework/SpriteS.h"
#include "framework/TouchAreaS.h"
#include "meta/field/BackgroundScroller.h"
#include "meta/field/Lobby.h"

namespace Brindlemark {

void UICampButton::Construct(UIComponent* parent, Delegate<void()> pressed) {
    UICButton::Construct(parent, std::move(pressed));
    RemoveDrawHandler();
    SetMargins(0);
}

void UICampButton::TouchHandler(TouchAreaC* area, TouchAreaPhase phase, bool isSecondary,
                                const std::vector<Ref<QLTouch>>& touches) {
    if (!touches.empty() && !isSecondary) {
        const QLTouch& touch = *touches.front();
        const float way = std::abs(touch.m_currentPosition.y - touch.m_startPosition.y);
        PreventHit(way > BackgroundScrollerRight::kSlip * static_cast<float>(UIManager::ScreenHeight), true);
    }
    UICButton::TouchHandler(area, phase, isSecondary, touches);
}

UICanvas* UICampButton::AddBuildingPlace(const Lobby& lobby) {
    using enum RelativeTo;
    const double size = lobby.GetValueBetweenRelativeToCurrentZoom(1, 0.725f);
    auto* place = Add<UICanvas>(
        this,
        {.width = size * ParentWidth, .height = 0.82 * size * ParentHeight, .align = {.y = 1}, .depth = -3});
    m_touchTweeningComponent = place;
    return place;
}

void UICampButton::AddBoard(UIComponent* bar) {
    using enum RelativeTo;
    Add<Corbeline::UICSprite>(bar,
                              {.width = 1.17 * ParentWidth,
                               .height = 1.85 * ParentHeight,
                               .offset = {0, 0.11, ParentHeight},
                               .depth = 1},
                              SpriteS::GetFrame("gacha_banner_sign"));
}

std::string UICampButton::ScreenName() {
    return GameManager::m_ftueManager->RunFtueBattleState() ? "ftue_screen" : "pvp_screen";
}

}  // namespace Brindlemark
