#include "meta/home/Clouds.h"

#include "ui/Screen.h"

namespace Brindlemark {

using enum RelativeTo;

void UICloudFader::Construct(State* state, Delegate<void()> change) {
    constexpr double kWidth = 0.95, kBeyond = 0.12;  // of the screen
    Cover::Construct(state, "Clouds");
    m_change = std::move(change);
    const auto add = [this](const char* picture, double side) {
        auto* cloud = Add<UICanvas>(this, {.width = kWidth * ScreenWidth,
                                           .height = 1.05 * ScreenHeight,
                                           .align = {.x = side},
                                           .offset = {(2 * side - 1) * kBeyond, 0, ScreenWidth},
                                           .depth = -100});
        New<Corbeline::UICBundledFittedTexture>(cloud, picture, "", true);
        return cloud;
    };
    m_left = add("cloud_background_left", 0);
    m_right = add("cloud_background_right", 1);
    Update();
    for (UICanvas* cloud : {m_left.Get(), m_right.Get()})
        cloud->StandAway({(cloud == m_left ? -1 : 1) * cloud->GetActualWidth(), 0});
    Move(true, {this, [this] {
                    MakeChange();
                    if (!IsRetired()) Move(false, {this, [this] { DestroyNow(); }});
                }});
}

void UICloudFader::Move(bool in, const Delegate<void()>& then) {
    constexpr float kSeconds = 1;
    const float away = in ? 0 : m_left->GetActualWidth();
    m_right->Slide({.to = {away, 0}, .seconds = kSeconds});
    m_left->Slide({.to = {-away, 0}, .seconds = kSeconds, .then = then});
}

}  // namespace Brindlemark
