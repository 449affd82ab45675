/*
 * Shows a frame with explanations beside a component and closes it by touch, back action, time or
 * the loss of that component. A caller constructs a tooltip, fills its content list and then calls
 * Open, which lays it out and starts its timer. Static handles shared by all tooltips let a new
 * one replace the last and remember the touch that closed it.
 */
#include "meta/widgets/Tooltips.h"

#include "base/Text.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "engine/Platform.h"
#include "framework/Entity.h"
#include "framework/TimerS.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/UISlicedAndMirroredFrame.h"

namespace Brindlemark {

using Corbeline::UICTextbox;
using enum RelativeTo;

void UICToolTipCustomizable::Construct(UIComponent* explained, const TooltipForm& form) {
    if (s_open) s_open->DestroyNow();
    s_open = this;
    UILayer::Construct(explained->GetState(), false, false, false, false, "Tooltip");
    m_explained = explained;
    m_form = form;
    // Where a popup has all touches, the tooltip has to be on the popup's camera to get its own.
    if (Engine::Camera* camera = TouchAreaS::GetTouchCameraFilter()) {
        SetCamera(camera, true, false);
    } else {
        ShowOverEverything();
    }
    m_contentList = Add<UIVerticalList>(this, {.width = form.width, .margins = form.margins});
    m_contentList->Place({.stopsTouches = true});
    m_contentList->SetHitAction({this, &UICToolTipCustomizable::Destroy});
    m_frame = New<UISlicedAndMirroredFrame>(m_contentList, SpriteS::GetFrame("tooltip_background"));
    SetBackAction({this, &UICToolTipCustomizable::Destroy});
    if (!form.outlivesTouches) CloseOnTouchElsewhere(explained);
    FadeWhenClosed();
}

void UICToolTipCustomizable::AddHeader(const std::string& text, UIColor color, UILength height) {
    FontData font = BMUIConfig::GetToolTipHeaderFontData("ffffff");
    auto* header = Add<UICTextbox>(m_contentList, {.width = 1 * ParentWidth, .height = height, .depth = -2},
                                   text, font, Align::Center);
    // The font follows the given height and the line doesn't wrap. In AddText the box grows with
    // its text instead.
    header->SetMinMaxFontSize(0, 1);
    header->SetFontSize(0.85f, OwnHeight);
    header->EnableWordWrapping(false);
    header->SetColor(color);
}

UICTextbox* UICToolTipCustomizable::AddText(const std::string& text, Align align) {
    // Korean has few places to break a line, so longer texts reach both sides.
    constexpr int kLong = 35;
    // Only centred text is changed: 35 UTF-16 units stay centred, 36 are justified.
    if (align == Align::Center && I18n::GetLocale() == "ko-KR" && Utf16Length(text) > kLong)
        align = Align::Justified;
    auto* box = Add<UICTextbox>(m_contentList, {.width = 1 * ParentWidth, .depth = -2}, text,
                                BMUIConfig::GetToolTipContentFontData("ffffff"), align);
    box->AdjustHeightToTextHeight(true);
    return box;
}

static bool CanBeTouched(const UIComponent* c) {
    return c && c->m_TAC && c->m_TAC->m_active;
}

void UICToolTipCustomizable::Open() {
    // The touch that closes a tooltip may also hit the component it explained, which then asks for
    // a new one. That one is dropped here, so the touch only closes.
    if (s_closedBy && m_explained == s_closedOn) return DestroyNow();
    // Noted now so that Step can close the tooltip when a button stops being touchable, but not
    // for things that never were.
    m_explainsButton = CanBeTouched(m_explained.Get());
    Update();
    m_contentList->ScaleTo({.from = 0.8f, .seconds = 0.35f, .style = TweenStyle::ElasticOut});
    StayFor(m_form.seconds.value_or(10));
    SoundManager::PlayUISound("/Tooltip");
}

void UICToolTipCustomizable::StayFor(float seconds) {
    // Replaces the running timer, so the time counts from this call. Below 0 none is set.
    if (m_timer) TimerS::RemoveComponent(m_timer);
    if (seconds >= 0)
        m_timer =
            TimerS::CallLater(m_entity, "close", seconds, {this, [this] {
                                                               FadeWhenClosed(0.5f);  // nobody is in a hurry
                                                               Destroy();
                                                           }});
}

void UICToolTipCustomizable::Destroy() {
    // Step may ask again in each frame while the tooltip fades, so only the first call counts.
    if (std::exchange(m_isClosing, true)) return;
    // Stored for the check in Open. Closing without a new touch, as the timer can, leaves the old
    // entries.
    if (const TouchList begun = TouchAreaS::GetBegunTouches(); !begun.empty()) {
        s_closedBy = begun.front();
        s_closedOn = m_explained;
    }
    UILayer::Destroy();
}

void UICToolTipCustomizable::Step() {
    const bool isExplainedSeen = m_explained && !m_explained->IsRetired() && !m_explained->m_hidden;
    // Under a popup that has opened since, its time and its fading stand still, but it lies over everything.
    if (!isExplainedSeen || m_disabled) return DestroyNow();
    if (m_explainsButton && !CanBeTouched(m_explained.Get())) Destroy();  // it slides away
    UILayer::Step();
}

void UICToolTipCustomizable::Layout() {
    UILayer::Layout();
    if (m_frame) m_frame->Update();  // the list has taken the size of its texts by now
    if (m_explained && !m_explained->IsRetired()) PlaceBeside();
}

/// At what it explains, as that is seen on the screen, whatever camera shows it.
void UICToolTipCustomizable::PlaceBeside() {
    constexpr float kGap = 0.015f;  // of the screen's height
    const UIComponent& explained = *m_explained;
    const Vector2 screen(UIManager::ScreenWidth, UIManager::ScreenHeight);
    const Vector3 inWorld = explained.m_TC->transform->Position();
    const Vector2 onScreen(explained.m_camera->WorldToScreen(inWorld));
    const Vector2 thing = onScreen - screen / 2.0f;
    // Pixels per unit of the explained component's camera, measured by projecting a point 1 unit
    // higher.
    const float zoom = explained.m_camera->WorldToScreen(inWorld + Vector3(0, 1, 0)).y - onScreen.y;
    const Vector2 size(m_contentList->m_actualWidth, m_contentList->m_actualHeight);
    const float gap = kGap * screen.y;
    Vector2 place;
    if (const UIOffset& offset = m_form.offset; offset.isGiven) {
        place = thing + zoom * Vector2(offset.x.ratio * explained.GetRelativeSize(offset.x.relativeTo),
                                       offset.y.ratio * explained.GetRelativeSize(offset.y.relativeTo));
    } else {
        // Distance between the two middles. On a screen 1000 high the gap is 15, so a component of
        // 100 and a tooltip of 200 are 165 apart.
        const float away = (zoom * explained.m_actualHeight + size.y) / 2 + gap;
        // The highest place where the tooltip still fits above, 220 in that example. If it is
        // negative, things in the lower half get the tooltip above them and others below.
        const float top = screen.y / 2 - away - size.y / 2 - gap;
        // Where neither side has room, the larger one covers least.
        const bool isAbove = thing.y <= top || (thing.y < -top && thing.y < 0);
        place = thing + Vector2(0, isAbove ? away : -away);
    }
    const Rect safe = Engine::Platform::Info().safeArea;
    // How far the middle may move each way. With a safe area from 100 to 2000 on a screen 2000
    // wide, a gap of 15 and a tooltip of 600, x stays within -585 and 685. A tooltip too large for
    // the area gets room 0 and is centred.
    const Vector2 room = glm::max((Vector2(safe.width, screen.y) - size) / 2.0f - gap, Vector2(0)),
                  middle((safe.x + safe.width / 2) - screen.x / 2, 0);
    place = glm::clamp(place, middle - room, middle + room);
    TransformS::SetPosition(m_contentList->m_TC, {place, -200});
}

// --- Texts

float UICToolTip::TimeToRead(const std::vector<Paragraph>& paragraphs) {
    int letters = 0;
    for (const Paragraph& paragraph : paragraphs)
        letters += Utf16Length(paragraph.header) + Utf16Length(paragraph.content);
    // 100 UTF-16 units give 6.5 s.
    return 0.5f + 0.06f * static_cast<float>(letters);
}

void UICToolTip::Construct(UIComponent* explained, const std::vector<Paragraph>& paragraphs, TooltipForm form,
                           Align align) {
    // Has to come before the base call, which stores the form. A time from the caller is kept,
    // even a negative one.
    if (!form.seconds) form.seconds = TimeToRead(paragraphs);
    UICToolTipCustomizable::Construct(explained, form);
    m_contentList->SetSpacing(0.01f, ScreenAverage);
    for (const Paragraph& paragraph : paragraphs) {
        if (!paragraph.header.empty())
            AddHeader(paragraph.header, paragraph.headerColor, Between(0.06, 0.075) * ScreenShortest);
        AddText(paragraph.content, align)->SetColor(paragraph.contentColor);
    }
}

// --- Signs that explain

void UIInfoButton::Construct(UIComponent* parent, const UICToolTip::Paragraph& text) {
    UICButton::Construct(parent);
    SetMargins(0);
    RemoveDrawHandler();
    SetIcon("shop_wooden_info_button");
    // The lambda keeps a copy of the text, because the button outlives the parameter.
    SetHitAction({this, [this, text] { New<UICToolTip>(this, std::vector{text})->Open(); }});
}

}  // namespace Brindlemark
