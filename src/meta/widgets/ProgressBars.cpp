#include "meta/widgets/ProgressBars.h"

#include <algorithm>
#include <cmath>

#include "base/Numbers.h"
#include "content/ResourceManager.h"
#include "engine/Mesh.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"

namespace Brindlemark {

using Corbeline::UICSprite, Corbeline::UICSpriteFitted;
using Corbeline::UICTextbox, Corbeline::UICTextFitted;
using enum RelativeTo;

namespace {

/// The left, middle or right third of a picture.
Frame* ThirdOf(const std::string& sprite, int index) {
    Frame* frame = SpriteS::GetFrame(sprite);
    frame->width /= 3;
    frame->x += static_cast<float>(index) * frame->width;
    return frame;
}

/// Fills a component with the three, whose ends keep their form.
struct Thirds {
    Thirds(UIComponent* parent, const std::string& sprite) {
        const auto add = [&](int index) { return New<UICSprite>(parent, ThirdOf(sprite, index)); };
        left = add(0);
        middle = add(1);
        right = add(2);
        for (UICSprite* end : {left, right})
            end->Place({.width = end->m_frame->width / end->m_frame->height * OwnHeight,
                        .align = {.x = end == left ? 0.0f : 1.0f},
                        .ignoreParentMargins = true});
        const float cap = left->m_frame->width / left->m_frame->height;
        parent->SetMargins({cap, 0, OwnHeight});
    }
    UICSprite *left, *middle, *right;
};

}  // namespace

// --- Of two pictures

void UICSpriteProgressBar::Construct(UIComponent* parent, int currentValue, int maxValue,
                                     const std::string& backgroundSprite, const std::string& fillSprite) {
    UIComponent::Construct(parent);
    m_currentValue = currentValue;
    m_maxValue = maxValue;
    Thirds(this, backgroundSprite);

    const Ref<Frame> outer = SpriteS::GetFrame(backgroundSprite), inner = SpriteS::GetFrame(fillSprite);
    auto* area =
        Add<UIComponent>(this, {.margins = {(outer->width - inner->width) / outer->height / 2,
                                            (outer->height - inner->height) / outer->height / 2, OwnHeight},
                                .ignoreParentMargins = true});
    m_fill = Add<UIComponent>(area, {.align = {.x = 0}});
    const Thirds fill(m_fill, fillSprite);
    m_fillLeft = fill.left;
    m_fillMiddle = fill.middle;
    m_fillRight = fill.right;
    m_fillLeftFrame = ThirdOf(fillSprite, 0);
    m_fillRightFrame = ThirdOf(fillSprite, 2);
}

void UICSpriteProgressBar::CreateText(const FontData& fontData, float fontSize) {
    if (m_text) m_text->Destroy();
    m_text = Add<UICTextbox>(this, {.height = fontSize * ParentHeight, .align = {.x = 0.5f}, .depth = -5}, "",
                             fontData, Align::Center);
    UpdateText();
}

void UICSpriteProgressBar::UpdateText() {
    if (m_text) m_text->SetText(IntText(m_currentValue) + "/" + IntText(m_maxValue));
}

float UICSpriteProgressBar::Share() const {
    return m_maxValue > 0
               ? std::clamp(static_cast<float>(m_currentValue) / static_cast<float>(m_maxValue), 0.0f, 1.0f)
               : 0;
}

void UICSpriteProgressBar::Layout() {
    UIComponent::Layout();
    if (!m_tween) UpdateFill(Share());
}

/// A fill that is narrower than its ends shows only their outer parts.
void UICSpriteProgressBar::UpdateFill(float fraction) {
    m_fill->SetWidth(std::clamp(fraction, 0.0f, 1.0f), ParentWidth);
    m_fill->Update();
    const Frame &left = *m_fillLeftFrame, &right = *m_fillRightFrame;
    const float width =
        m_fill->GetActualWidth() / m_fill->GetActualHeight() * left.height;  // in the picture's pixels
    const bool hasMiddle = width >= left.width + right.width;
    const float leftWidth = hasMiddle ? left.width : width / 2,
                rightWidth = hasMiddle ? right.width : width / 2;
    m_fillLeft->m_frame->width = leftWidth;
    m_fillRight->m_frame->width = rightWidth;
    m_fillRight->m_frame->x = right.x + right.width - rightWidth;
    m_fillLeft->SetWidth(leftWidth / left.height, OwnHeight);
    m_fillRight->SetWidth(rightWidth / right.height, OwnHeight);
    m_fill->SetMargins({leftWidth / left.height, rightWidth / right.height, 0, 0, OwnHeight});
    m_fill->Update();
    width > 0 ? m_fill->Show() : static_cast<void>(m_fill->Hide());
    hasMiddle ? m_fillMiddle->Show() : static_cast<void>(m_fillMiddle->Hide());
}

bool UICSpriteProgressBar::IsTweening() const {
    return m_tween;
}

void UICSpriteProgressBar::IncreaseTo(int newValue) {
    newValue = std::clamp(newValue, 0, m_maxValue);
    if (newValue == m_currentValue) return;
    m_currentValue = newValue;
    UpdateText();
    const float from = std::clamp(m_fill->m_width, 0.0f, 1.0f), to = Share();
    if (from == to) return;
    TweenS::RemoveComponent(m_tween);
    m_tween = TweenS::AddFloatTween(m_entity, TweenStyle::Linear, from, to,
                                    std::clamp((to - from) * 0.15f, 0.05f, 0.15f), 0,
                                    {this, &UICSpriteProgressBar::UpdateFill});
    TweenS::AddTweenEndEventListener(m_tween, {this, &UICSpriteProgressBar::OnTweenEnd});
}

void UICSpriteProgressBar::OnTweenEnd() {
    TweenS::RemoveComponent(std::exchange(m_tween, nullptr));
}

// --- The light on a full bar

void UICProgressFullEffect::Construct(UIComponent* bar, Engine::Material* material, float duration,
                                      float loopDelay) {
    UICanvas::Construct(bar);
    m_material = material;
    m_duration = duration;
    m_loopDelay = loopDelay;
}

void UICProgressFullEffect::DestroyNow(bool removeFromManager) {
    if (m_material) m_material->m_properties.SetFloat("_Flash", 0);
    UICanvas::DestroyNow(removeFromManager);
}

void UICProgressFullEffect::Step() {
    // By share of a run: how wide the light is, and how strong.
    struct Key {
        float time, width, strength;
    };
    static constexpr Key kKeys[] = {{0, 0.01f, 0},        {0.3f, 0.25f, 0.4f},  {0.4f, 0.25f, 0.4f},
                                    {0.55f, 0.35f, 0.5f}, {0.75f, 0.25f, 0.3f}, {1, 0.01f, 0}};
    UICanvas::Step();
    m_time = std::fmod(m_time + Main::m_gameDeltaTime, m_duration + m_loopDelay);
    const float run = std::min(m_time / m_duration, 1.0f);
    const Key* next =
        std::find_if(kKeys + 1, std::end(kKeys) - 1, [run](const Key& key) { return key.time >= run; });
    const Key& last = next[-1];
    const float share = (run - last.time) / (next->time - last.time);
    const float place = Easing::easeInOutCubic(std::clamp((run - 0.25f) / 0.55f, 0.0f, 1.0f), 0, 1, 1);
    Engine::Properties& light = m_material->m_properties;
    light.SetFloat("_Flash", 1);
    light.SetFloat("_FlashStart", place);
    light.SetFloat("_FlashStartEdgeBias", 0.75f * place - 0.5f);
    light.SetFloat("_FlashEnd", place - std::lerp(last.width, next->width, share));
    light.SetFloat("_FlashStartAlpha", std::lerp(last.strength, next->strength, share));
}

// --- The flash

void UICProgressFlashEffect::Construct(UIComponent* bar, Engine::Material* material) {
    UICanvas::Construct(bar);
    m_material = material;
}

void UICProgressFlashEffect::StartEffect(float duration, const Delegate<void()>& then) {
    TweenS::RemoveAllTweensFromEntity(m_entity);
    TweenC* flash = TweenS::AddFloatTween(m_entity, TweenStyle::Linear, 0, 1, duration, 0,
                                          {this, &UICProgressFlashEffect::ShowFlash});
    TweenS::SetRemoveComponentAtFinish(flash, true);
    if (then) TweenS::AddTweenEndEventListener(flash, {then.Target(), then});
}

void UICProgressFlashEffect::ShowFlash(float time) {
    const float reach = std::sqrt(time), strength = 6 * time * time * (1 - time);
    for (const auto& [name, value] : {std::pair("_Flash", time < 1 ? 1.0f : 0.0f),
                                      {"_FlashStart", 0.5f + 0.6f * reach},
                                      {"_FlashEnd", 0.5f - 0.6f * reach},
                                      {"_FlashStartEdgeBias", reach},
                                      {"_FlashEndEdgeBias", -reach},
                                      {"_FlashStartAlpha", strength},
                                      {"_FlashEndAlpha", strength},
                                      {"_FlashGlow", 20 * strength}})
        m_material->m_properties.SetFloat(name, value);
}

// --- The dial

void UICWinRateMeter::Construct(UIComponent* parent, int winRatePercentage) {
    UICanvas::Construct(parent);
    auto* base = New<UICSpriteFitted>(this, SpriteS::GetFrame("winrate_base"));
    m_percentage = Add<UICTextFitted>(
        base, {.height = 0.4 * ParentHeight, .align = {.y = 0}, .offset = {0, -1.1, OwnHeight}}, "",
        BMUIConfig::GetBannerRankFontData());
    // It turns around the middle of the dial's lower edge.
    m_pointerHolder = Add<UICanvas>(base, {.width = 0.8 * ParentWidth,
                                           .height = 1 * OwnWidth,
                                           .align = {.y = 0},
                                           .offset = {0, -0.5, OwnHeight},
                                           .depth = -2});
    Add<UICSpriteFitted>(m_pointerHolder.Get(), {.height = 0.5 * ParentHeight, .align = {.y = 1}},
                         SpriteS::GetFrame("winrate_pointer"));
    m_winRatePercentage = winRatePercentage;
    ShowRate(static_cast<float>(winRatePercentage));
}

void UICWinRateMeter::SetWinRatePercentage(int percentage) {
    constexpr float kSwing = 1.5f;
    TweenS::RemoveComponent(m_swing);
    const auto from = static_cast<float>(std::exchange(m_winRatePercentage, percentage));
    m_swing = TweenS::AddFloatTween(m_entity, TweenStyle::CubicInOut, from, static_cast<float>(percentage),
                                    kSwing, 0, {this, &UICWinRateMeter::ShowRate});
    TweenS::SetRemoveComponentAtFinish(m_swing, true);
}

void UICWinRateMeter::ShowRate(float percentage) {
    const float shown = std::nearbyint(percentage);
    m_percentage->SetText(IntText(static_cast<int>(shown)) + "<size=75%>%</size>");
    TransformS::SetRotation(&*m_pointerHolder->m_TC, {0, 0, 90 - 1.8f * shown});
}

// --- Of two amounts

void UISimpleProgressBarChunk::Construct(UIComponent* parent, bool touchable, const std::string& tag,
                                         Engine::Camera* camera) {
    UIComponent::Construct(parent, touchable, tag, camera);
    m_barMaterial =
        New<Engine::Material>(*ResourceManager::GetMaterial(BM_RESOURCE::TwoColorProgressBar_Material));
    SetDrawHandler({this, &UISimpleProgressBarChunk::DrawBar});
}

void UISimpleProgressBarChunk::DrawBar(UIComponent* c) {
    UIPainter(c).Show(GeometryGenerator::GeneratePlaneMesh({c->m_actualWidth, c->m_actualHeight}),
                      {.depth = 0.1f, .material = m_barMaterial});
    m_barMaterial->m_properties.SetFloat("_WidthToHeightRatio", c->m_actualWidth / c->m_actualHeight);
}

void UISimpleProgressBarChunk::SetProgressbarProperties(float current, float secondary) {
    m_barMaterial->m_properties.SetFloat("_FillAmount", current);
    m_barMaterial->m_properties.SetFloat("_FillAmount1", current);
    m_barMaterial->m_properties.SetFloat("_FillAmount2", secondary);
    m_isFull = current >= 1;
    UpdateShine();
}

void UISimpleProgressBarChunk::SetEdges(float width, float rounding) {
    m_barMaterial->m_properties.SetFloat("_EdgeWidth", width);
    m_barMaterial->m_properties.SetFloat("_Rounding", rounding);
}

void UISimpleProgressBarChunk::ShineWhenFull() {
    m_shinesWhenFull = true;
    UpdateShine();
}

void UISimpleProgressBarChunk::SetLight(float from, float to, float strength, UIColor color) {
    Engine::Properties& light = m_barMaterial->m_properties;
    light.SetColor("_FlashColor", color);
    for (const auto& [name, value] : {std::pair("_Flash", 1.0f),
                                      {"_FlashStart", to},
                                      {"_FlashEnd", from},
                                      {"_FlashStartAlpha", strength}})
        light.SetFloat(name, value);
}

void UISimpleProgressBarChunk::UpdateShine() {
    const bool shines = m_shinesWhenFull && m_isFull;
    if (shines && !m_shine) m_shine = New<UICProgressFullEffect>(this, m_barMaterial);
    if (!shines && m_shine) m_shine->DestroyNow();
}

void UISimpleProgressBarChunk::SetProgressbarProperties(float current, float secondary,
                                                        const ProgressBarColors& colors,
                                                        const ProgressBarColors& secondaryColors) {
    const auto setColors = [this](const std::string& part, const ProgressBarColors& its) {
        m_barMaterial->m_properties.SetColor("_TopColor" + part, its.m_fillTop);
        m_barMaterial->m_properties.SetColor("_BottomColor" + part, its.m_fillBottom);
        m_barMaterial->m_properties.SetColor("_EdgeColor" + part, its.m_fillEdge);
    };
    setColors("Fill1", colors);
    setColors("Fill2", secondaryColors);
    setColors("BG", {"#000000", "#232323", "#191919"});
    m_barMaterial->m_properties.SetFloat("_EdgeWidth", 0.1f);
    m_barMaterial->m_properties.SetFloat("_DrawBackground", 1);
    SetProgressbarProperties(current, secondary);
}

}  // namespace Brindlemark
