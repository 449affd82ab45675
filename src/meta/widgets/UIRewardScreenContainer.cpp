#include "meta/widgets/UIRewardScreenContainer.h"

#include "framework/Entity.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "ui/draw/UIPainter.h"
#include "ui/widgets/Lists.h"
#include "ui/widgets/UISprite.h"

namespace Brindlemark {

using enum RelativeTo;

/// A night sky, from which gold and light stand out more warmly than from black.
static Color Night(UIColor color, float alpha) {
    color.a = alpha;
    return color;
}

void UIRewardScreenContainer::Construct(State* state, float rippedGachaBgAlphaValue) {
    UIRootContainer::Construct(state, false, false);
    m_rippedGachaBackgroundAlphaValue = rippedGachaBgAlphaValue;
    SetDrawHandler({this, [this](UIComponent* c) {
                        UIPainter painter(c);
                        painter.Fill(painter.Rect(), Night("060a1e", m_currentAlphaValue));
                    }});
    m_touchCanvas = New<UICanvas>(this, true, "Reward screen");
    m_touchCanvas->SetHitAction({this, &UIRewardScreenContainer::Tapped});
}

/// Nobody taps what lies behind it.
void UIRewardScreenContainer::Layout() {
    UIRootContainer::Layout();
    if (m_touchCanvas && m_touchCanvas->m_TAC) m_touchCanvas->m_TAC->m_letTouchesThrough = false;
}

void UIRewardScreenContainer::CreateContentContainer(bool addTopEdge, bool addBottomEdge, float height,
                                                     float vertAlign) {
    m_contentList = Add<UIFixedHeightVList>(
        this, {.width = 1 * ParentWidth, .height = height * ScreenShortest, .align = {.y = vertAlign}});
    m_contentList->SetDrawHandler({this, [this](UIComponent* c) { DrawGround(c); }});
    if (addTopEdge) AddEdge(true);
    m_uiAnchor = Add<UICanvas>(m_contentList, {.height = 1 * Siblings});
    AddEnd(false);
    AddEnd(true);
    if (addBottomEdge) AddEdge(false);
}

void UIRewardScreenContainer::DrawGround(UIComponent* c) {
    UIPainter painter(c);
    painter.Fill(painter.Rect(), VerticalGradient{Night("0e1436", m_rippedGachaBackgroundAlphaValue),
                                                  Night("2a3c86", m_rippedGachaBackgroundAlphaValue)});
}

/// Without the row of pixels that another picture may shine into.
void UIRewardScreenContainer::AddEdge(bool isTop) {
    Frame* const frame = SpriteS::GetFrame("ripped_side");
    frame->flipY = !isTop;
    frame->height -= 1;
    frame->y += 1;
    auto* edge = New<UIFittedSprite>(m_contentList, frame);
    if (m_rippedGachaBackgroundAlphaValue == 0) edge->SetFilter(kClear);
}

/// These are seen while the band slides.
void UIRewardScreenContainer::AddEnd(bool isRight) {
    const double side = isRight ? 1 : -1;
    auto* canvas = Add<UICanvas>(m_uiAnchor, {.margins = {side, -side, 0, 0, ScreenWidth}, .depth = 0});
    Frame* const frame = SpriteS::GetFrame("ripped_end");
    frame->flipX = isRight;
    frame->width -= 1;
    auto* end = Add<UIFittedSprite>(canvas, {.align = {.x = isRight ? 0.0f : 1.0f}}, frame);
    if (m_rippedGachaBackgroundAlphaValue == 0) end->SetFilter(kClear);
}

void UIRewardScreenContainer::Fade(float from, float to, float duration) {
    const auto show = [this](float alpha) {
        m_currentAlphaValue = alpha;
        Draw();
    };
    TweenC* tween =
        TweenS::AddFloatTween(m_entity, TweenStyle::ExpoInOut, from, to, duration, 0, {this, show});
    TweenS::SetRemoveComponentAtFinish(tween, true);
}

void UIRewardScreenContainer::Slide(Vector3 from, Vector3 to, TweenStyle style, float duration,
                                    Delegate<void()> listener) {
    m_slideEnd = to;
    m_slideListener = std::move(listener);
    TransformS::SetPosition(m_contentList->m_TC, from);
    m_slide = TweenS::AddTransformTween(m_contentList->m_TC, TweenedProperty::Position, style, from, to,
                                        duration, 0, false);
    TweenS::AddTweenEndEventListener(m_slide, {this, &UIRewardScreenContainer::EndSlide});
}

void UIRewardScreenContainer::EndSlide() {
    TweenS::RemoveComponent(m_slide, false);
    TransformS::SetPosition(m_contentList->m_TC, m_slideEnd);
    if (const auto listener = std::exchange(m_slideListener, nullptr)) listener();
}

void UIRewardScreenContainer::TweenIn(Delegate<void()> tweenEndListener) {
    const Vector3 place = m_contentList->m_TC->transform->LocalPosition();
    Fade(0, m_backgroundAlpha, 0.2f);
    Slide(place + Vector3(1.5f * static_cast<float>(UIManager::ScreenWidth), 0, 0), place,
          TweenStyle::ExpoOut, 0.175f, std::move(tweenEndListener));
}

void UIRewardScreenContainer::TweenOut(Delegate<void()> tweenEndListener) {
    const Vector3 place = m_contentList->m_TC->transform->LocalPosition();
    Fade(m_backgroundAlpha, 0, 0.25f);
    Slide(place, place - Vector3(2.0f * static_cast<float>(UIManager::ScreenWidth), 0, 0), TweenStyle::ExpoIn,
          0.25f, std::move(tweenEndListener));
}

void UIRewardScreenContainer::Tapped() {
    if (m_slide) return EndSlide();
    if (m_screenHitListener) m_screenHitListener();
}

}  // namespace Brindlemark
