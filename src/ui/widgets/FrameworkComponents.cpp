#include "ui/widgets/FrameworkComponents.h"

#include "base/Numbers.h"
#include "common/State.h"
#include "content/AssetBundleManager.h"
#include "content/Pages.h"
#include "content/ResourceManager.h"
#include "engine/RichText.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "ui/materials/UIConfig.h"
#include "ui/widgets/UIForegroundText.h"

namespace Corbeline {

using enum RelativeTo;

// --- Texts and pictures

void UICTextbox::AdjustWidthToTextWidth(bool value) {
    UITextbox::AdjustWidthToTextWidth(value);
    if (value) EnableAutoSizing(false);
}

void UICTextbox::AdjustHeightToTextHeight(bool value) {
    UITextbox::AdjustHeightToTextHeight(value);
    if (value) EnableAutoSizing(false);
}

void UICLink::Construct(UIComponent* parent, const std::string& title, std::string url) {
    UICTextbox::Construct(
        parent, title,
        UIConfig::GetButtonFontData(nullptr, {.colors = UIConfig::DefaultMaterial()->m_linkFontColors}));
    m_url = std::move(url);
    SetTouchable();
    SetHitAction({this, [this] { Corbeline::OpenAddress(m_url); }});
    SetFontStyle(Engine::TextStyle::Underline);
    AdjustHeightToTextHeight(true);
}

void UICSprite::Construct(UIComponent* parent, Frame* frame, std::string_view iconColor) {
    UISprite::Construct(parent, frame, "Icon component");
    if (!iconColor.empty()) SetFilter(iconColor);
}

void UICSpriteFitted::Construct(UIComponent* parent, Frame* frame, std::string_view iconColor) {
    UIFittedSprite::Construct(parent, frame, "Icon component");
    if (!iconColor.empty()) SetFilter(iconColor);
}

void UICBundledFittedTexture::Construct(UIComponent* parent, const std::string& assetName,
                                        std::string_view color, bool ignoreFitted) {
    UIFittedTexture::Construct(parent, nullptr, nullptr, ignoreFitted);
    SetTextureUsingAssetName(assetName);
    if (!color.empty()) SetFilter(color);
}

void UICBundledFittedTexture::SetTextureUsingAssetName(const std::string& assetName) {
    const std::string file = assetName + ".png";
    auto* texture = AssetBundleManager::GetResource<Engine::Texture>(file);
    m_bundle = BundleReference::ToBundleOf(file);
    m_usingDefaultTexture = !texture;
    SetTexture(texture ? texture : ResourceManager::GetTexture("_unknown_Texture2D"));
}

void UICBundledFittedTexture::DestroyNow(bool removeFromManager) {
    m_bundle = {};
    UIFittedTexture::DestroyNow(removeFromManager);
}

BundleReferencedTexture::BundleReferencedTexture(const std::string& assetName) {
    const std::string file = assetName + ".png";
    m_texture = AssetBundleManager::GetResource<Engine::Texture>(file);
    m_bundle = BundleReference::ToBundleOf(file);
    if (!m_texture) m_texture = ResourceManager::GetTexture("_unknown_Texture2D");
}

void BundleReferencedTexture::ReleaseBundleReference() {
    m_bundle = {};
}

// --- Buttons

void UICButton::Construct(UIComponent* parent, UIMaterial* uiMaterial) {
    UICanvas::Construct(parent, true, "Button");
    m_uiMaterial = uiMaterial ? uiMaterial : UIConfig::StoneMaterial();
    SetDrawHandler({m_uiMaterial, &UIMaterial::ButtonDrawHandler});
    SetMargins(UIManager::DefaultMargin);
    m_contentList = New<UIFixedHeightVList>(this);
    m_touchTweeningComponent = this;
}

void UICButton::Construct(UIComponent* parent, Delegate<void()> hitAction, UIMaterial* uiMaterial) {
    UICButton::Construct(parent, uiMaterial);
    SetHitAction(std::move(hitAction));
}

void UICButton::Construct(UIComponent* parent, const char* stateAction, UIMaterial* uiMaterial,
                          const Any& params) {
    UICButton::Construct(parent, uiMaterial);
    if (stateAction) SetHitStateActionCall(stateAction, params);
}

void UICButton::Destroy() {
    m_isTweened = false;
    UICanvas::Destroy();
}

/// It wouldn't grow back meanwhile.
UIComponent* UICButton::Disable(bool affectChildren) {
    UIComponent* disabled = UICanvas::Disable(affectChildren);
    if (disabled) TweenS::RemoveComponent(m_touchTween, true);
    return disabled;
}

void UICButton::SetText(const std::string& text, const FontData& fontData) {
    if (text.empty()) return RemoveText();
    if (m_textCanvas) {
        m_textCanvas->DestroyChildren();
    } else {
        m_textCanvas = New<UICanvas>(m_contentList);
        TransformS::SetScale(m_textCanvas->m_TC, 1);
    }
    m_textCanvas->SetHeight(fontData.size, UIManager::DefaultRelativeTo);
    m_text = New<UICTextFitted>(m_textCanvas, text, fontData);
}

void UICButton::ChangeText(const std::string& text) {
    if (m_text) m_text->SetText(text);
}

void UICButton::RemoveText() {
    if (m_textCanvas) m_textCanvas->Destroy();
    m_textCanvas = nullptr;
    m_text = nullptr;
}

void UICButton::SetTextColors(const FontColors& colors) {
    if (m_text) m_text->SetFontColors(colors);
}

void UICButton::SetIcon(const std::string& iconFrame, std::string_view iconColor, bool fitted) {
    if (m_iconCanvas) {
        m_iconCanvas->DestroyChildren();
    } else {
        m_iconCanvas = Add<UICanvas>(m_contentList, {.height = 2 * Siblings});
    }
    Frame* frame = SpriteS::GetFrame(iconFrame);
    if (fitted) {
        m_icon = New<UICSpriteFitted>(m_iconCanvas, frame, iconColor);
    } else {
        m_icon = New<UICSprite>(m_iconCanvas, frame, iconColor);
    }
}

void UICButton::RemoveIcon() {
    if (m_iconCanvas) m_iconCanvas->Destroy();
    m_iconCanvas = nullptr;
    m_icon = nullptr;
}

// --- Touches

void UICButton::SetNeedsPause(NeedsPause when) {
    m_needsPause = when;
    if (m_TAC) TouchAreaS::SetNeedsPause(m_TAC, when);
}

void UICButton::CreateTouchAreas() {
    UICanvas::CreateTouchAreas();
    m_TAC->m_needsPause = m_needsPause;
}

void UICButton::OnTouchBegan(QLTouch* touch) {
    m_comesTooSoon = touch->m_pressesNothing;
    m_isValidTouch = !m_comesTooSoon;
    UICanvas::OnTouchBegan(touch);
}

void UICButton::OnTouchRelease(QLTouch* touch, bool inside) {
    if (m_comesTooSoon && inside && !touch->m_dragged)
        Brindlemark::UIForegroundText::AddDefaultFloatingTextToUIElementCenter(this, "Processing request",
                                                                               {0, 0.13f}, true);
    UICanvas::OnTouchRelease(touch, inside);
}

void UICButton::Highlight(bool value) {
    if (value == m_highlight || (value && !m_isValidTouch)) return;
    UICanvas::Highlight(value);
    if (m_hit) return;
    Play(value ? &UIMaterial::ButtonTouchTweenIn : &UIMaterial::ButtonTouchTweenOut, value);
    SetButtonHeldDown(value);
}

void UICButton::Hit(QLTouch* hittingTouch) {
    Play(&UIMaterial::ButtonHitTween, false);
    SetButtonHeldDown(false);
    UICanvas::Hit(hittingTouch);
}

void UICButton::PreventHit(bool value, bool affectChildren) {
    UICanvas::PreventHit(value, affectChildren);
    if (!value) return;
    m_isValidTouch = false;
    if (!m_TAC) return;
    Play(&UIMaterial::ButtonTouchTweenOut, false);
    SetButtonHeldDown(false);
}

void UICButton::SetTouchAreaSizeMultipler(float sizeMultipler) {
    m_touchAreaSizeBaseMultiplier = m_touchAreaSizeMultipler = sizeMultipler;
}

void UICButton::Play(Tween tween, bool isPress) {
    UIComponent* moved = m_touchTweeningComponent;
    if (!moved || !m_isTweened) return;
    if (m_touchTween) TweenS::RemoveComponent(m_touchTween);
    m_touchTween = (m_uiMaterial->*tween)(moved);
    if (!m_touchTween) return;
    m_touchTween->removeComponentAtFinish = true;
    if (moved == this) KeepTouchArea(isPress ? m_uiMaterial->m_buttonTouchInScale : 1);
}

/// A button that shrinks under the finger is not lost by it.
void UICButton::KeepTouchArea(float scale) {
    const float multiplier = m_touchAreaSizeBaseMultiplier / (scale > 0 ? scale : 1);
    if (Approximately(multiplier, m_touchAreaSizeMultipler)) return;
    m_touchAreaSizeMultipler = multiplier;
    UpdateCollider();
}

void UICButton::SetHoldActions(Delegate<void()> start, Delegate<void()> release) {
    d_actionHoldStart = std::move(start);
    d_actionHoldRelease = std::move(release);
}

void UICButton::SetHoldStateActionCalls(std::string start, std::string release, Any objectData) {
    m_stateActionHoldStart = std::move(start);
    m_stateActionHoldRelease = std::move(release);
    SetObjectData(std::move(objectData));
}

void UICButton::SetButtonHeldDown(bool isHeldDown) {
    if (std::exchange(m_isHeldDown, isHeldDown) == isHeldDown) return;
    if (isHeldDown) {
        CallHold(m_stateActionHoldStart, d_actionHoldStart);
    } else {
        CallHold(m_stateActionHoldRelease, d_actionHoldRelease);
    }
}

void UICButton::CallHold(const std::string& stateAction, const Delegate<void()>& action) {
    State* state = GetState();
    if (!state) return;
    if (!stateAction.empty()) state->CallAction(stateAction, m_objectData);
    if (action) Delegate<void()>{action}();
}

void UICOnOffButton::Construct(UIComponent* parent, Side on, Side off, bool isOn, UIMaterial* uiMaterial) {
    UICButton::Construct(parent, uiMaterial);
    m_on = std::move(on);
    m_off = std::move(off);
    m_isOn = isOn;
    SetHitAction({this, [this] {
                      m_isOn = !m_isOn;
                      ShowSide();
                      Update();
                  }});
    ShowSide();
}

/// The state hears of a press before the button changes.
void UICOnOffButton::ShowSide() {
    const Side& side = m_isOn ? m_on : m_off;
    SetText(side.text, side.fontData);
    SetDrawHandler(side.look);
    SetHitStateActionCall((m_isOn ? m_off : m_on).hitAction);
}

}  // namespace Corbeline
