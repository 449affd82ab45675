#include "meta/ads/AdOfferButton.h"

#include "framework/TouchAreaS.h"
#include "meta/widgets/Timers.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/materials/UIButtonDrawer.h"

namespace Brindlemark {

using Corbeline::UICSpriteFitted, Corbeline::UICTextFitted;
using enum RelativeTo;

void UIAdOfferButton::Construct(UIComponent* parent, Delegate<void()> pressed, const std::string& text,
                                const std::string& icon, Delegate<int()> secondsLeft) {
    UICButton::Construct(parent, std::move(pressed));
    SetMargins(0);
    SetNeedsPause(NeedsPause::AfterEnds);
    m_stopsTouches = true;
    m_offer = text;
    m_icon = icon;
    m_secondsLeft = std::move(secondsLeft);
    ShowFace(m_secondsLeft() <= 0);
}

void UIAdOfferButton::CreateTouchAreas() {
    if (m_isOffered) UICButton::CreateTouchAreas();
}

void UIAdOfferButton::Step() {
    UICButton::Step();
    if (IsRetired() || !m_secondsLeft) return;
    const bool isOffered = m_secondsLeft() <= 0;
    if (isOffered != m_isOffered) ShowFace(isOffered);
}

void UIAdOfferButton::ShowFace(bool isOffered) {
    m_isOffered = isOffered;
    if (m_face) m_face->DestroyNow();
    m_face = Add<UICanvas>(this, {.margins = {0.06, 0.06, 0.14, 0.14, OwnHeight}, .depth = -2});
    if (isOffered) {
        UIButtonDrawer::DrawCustomColoredButton(this, {"d25a00", "fe8f00"}, ButtonBevelSize{0.0125f},
                                                ButtonEdgeSize{0.008f});
    } else {  // flat, since it can't be pressed
        UIButtonDrawer::DestroyOldShadowIfNeeded(this);
        constexpr ButtonBevelSize kCorners{0.0125f};
        SetDrawHandler({nullptr, [kCorners](UIComponent* c) {
                            UIButtonDrawer::AdBufferButtonDrawhandler(c, kCorners, "591700");
                        }});
    }
    const FontData white = BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow();
    Add<UICSpriteFitted>(m_face.Get(), {.width = 0.3 * ParentWidth, .align = {.x = 0.02}},
                         SpriteS::GetFrame("ad_icon"));
    if (isOffered) {
        Add<UICSpriteFitted>(m_face.Get(), {.width = 0.3 * ParentWidth, .align = {.x = 0.98}},
                             SpriteS::GetFrame(m_icon));
        if (!m_offer.empty())
            Add<UICTextFitted>(m_face.Get(), {.width = 0.34 * ParentWidth, .height = 0.9 * ParentHeight},
                               m_offer, white);
    } else {
        RemoveTouchAreas();
        auto* left = Add<Brindlemark::UICTimerText>(
            m_face.Get(), {.width = 0.64 * ParentWidth, .height = 0.8 * ParentHeight, .align = {.x = 0.98}},
            m_secondsLeft(), white);
        left->EnableWordWrapping(true);  // there is more room for two short lines than for a long one
        left->SetTimerDelegates(m_secondsLeft);
    }
    if (m_actualWidth > 0) Update();
}

}  // namespace Brindlemark
