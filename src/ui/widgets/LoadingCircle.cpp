#include "ui/widgets/LoadingCircle.h"

#include "framework/TransformS.h"

namespace Brindlemark {

void UILoadingCircle::Construct(UIComponent* parent) {
    UICSpriteFitted::Construct(parent, SpriteS::GetFrame("loading_circle"), "ffffff");
    SetDepthOffset(-5);
    SetOpacity(0);
}

void UILoadingCircle::Step() {
    constexpr float kFaster = 0.65f, kFastest = 10;
    UICSpriteFitted::Step();
    if (m_speed < kFastest) {
        m_speed = std::min(m_speed + kFaster, kFastest);
        const float share = m_speed / kFastest;
        SetOpacity(share * share);
    }
    TransformS::Rotate(m_TC, {0, 0, -m_speed});
}

}  // namespace Brindlemark
