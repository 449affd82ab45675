#include "meta/news/MessageFrame.h"

#include "meta/settings/SocialLinks.h"
#include "ui/Screen.h"

namespace Brindlemark {

using namespace Corbeline;
using enum RelativeTo;

void UIMessageFrame::Construct(State* state, float share, Delegate<void()> close, bool hidesOthers) {
    UIRootContainer::Construct(state, hidesOthers, true, false, false, "UIMessageFrame");
    m_close = std::move(close);
    CreateUniqueCamera();
    SetBackAction(m_close);
    FadeWhenClosed();
    constexpr float kForm = 4.0f / 3;
    const auto screenWidth = static_cast<float>(UIManager::ScreenWidth);
    const auto screenHeight = static_cast<float>(UIManager::ScreenHeight);
    const bool isWide = screenWidth / screenHeight > 16.0f / 9;
    m_width = isWide ? share * screenHeight * kForm : 0.75f * share * screenWidth;
    m_height = m_width / kForm;

    DarkenBeneath(m_close);
    UIMenuSocialState::AddColumn(this, m_width);

    UIMaterialStone* stone = UIConfig::StoneMaterial();
    m_popup = Add<Corbeline::UIPopup>(
        this, {.width = m_width * World, .height = m_height * World, .depth = -20, .stopsTouches = true},
        stone, "ContainerPopup", UITweenDelegate(stone, &UIMaterial::DefaultTweenIn));
}

void UIMessageFrame::Open() {
    FreezeBackground();
    Update();
    TweenIn();
}

}  // namespace Brindlemark
