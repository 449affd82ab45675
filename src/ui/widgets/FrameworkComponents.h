#pragma once

#include "content/BundleReference.h"
#include "ui/materials/UIMaterial.h"
#include "ui/widgets/Lists.h"
#include "ui/widgets/UISprite.h"
#include "ui/widgets/UITextbox.h"

class UIFixedHeightVList;
enum class NeedsPause;

namespace Corbeline {

// --- Texts and pictures as screens use them

class UICText : public UIText {
  public:
    TYPE_NAME(UICText)
    void Construct(UIComponent* parent, const std::string& text, const FontData& fontData) {
        UIText::Construct(parent, text, fontData);
    }
};

class UICTextFitted : public UIFittedText {
  public:
    TYPE_NAME(UICTextFitted)
    void Construct(UIComponent* parent, const std::string& text, const FontData& fontData) {
        UIFittedText::Construct(parent, text, fontData);
    }
};

/// One that follows its text in height or width keeps its font size.
class UICTextbox : public UITextbox {
  public:
    TYPE_NAME(UICTextbox)
    void Construct(UIComponent* parent, const std::string& text, const FontData& fontData,
                   Align align = Align::TopLeft) {
        UITextbox::Construct(parent, text, fontData, align);
    }
    void AdjustWidthToTextWidth(bool value) override;
    void AdjustHeightToTextHeight(bool value) override;
};

/// Opens an address when it is tapped.
class UICLink final : public UICTextbox {
  public:
    TYPE_NAME(UICLink)
    void Construct(UIComponent* parent, const std::string& title, std::string url);

  private:
    std::string m_url;
};

/// An icon. The colour is one of which white shows it as it is; none leaves it alone.
class UICSprite : public UISprite {
  public:
    TYPE_NAME(UICSprite)
    void Construct(UIComponent* parent, Frame* frame, std::string_view iconColor = {});
};

class UICSpriteFitted : public UIFittedSprite {
  public:
    TYPE_NAME(UICSpriteFitted)
    void Construct(UIComponent* parent, Frame* frame, std::string_view iconColor = {});
};

/// A picture from the bundles by its name. One that no bundle has is shown as such.
class UICBundledFittedTexture : public UIFittedTexture {
  public:
    TYPE_NAME(UICBundledFittedTexture)
    void Construct(UIComponent* parent, const std::string& assetName, std::string_view color = {},
                   bool ignoreFitted = false);
    void SetTextureUsingAssetName(const std::string& assetName);
    void DestroyNow(bool removeFromManager = true) override;

    /// There is no such picture. Screens may show something else.
    bool m_usingDefaultTexture = false;

  private:
    BundleReference m_bundle;
};

/// The same for screens that draw it into meshes of their own. The picture stays loaded until it is released.
class BundleReferencedTexture final : public Object {
  public:
    TYPE_NAME(BundleReferencedTexture)
    explicit BundleReferencedTexture(const std::string& assetName);
    void ReleaseBundleReference();

    Ref<Engine::Texture> m_texture;

  private:
    BundleReference m_bundle;
};

// --- Buttons

/// Grows and shrinks under the finger, with an icon above its label.
///
///     auto* button = Add<UICButton>(this, {.width = 0.2 * ParentWidth}, "ACTION_CLOSE");
///     button->SetText(Translate("Close"), UIConfig::GetButtonFontData());
class UICButton : public UICanvas {
  public:
    TYPE_NAME(UICButton)
    /// The stone one unless a material is given.
    void Construct(UIComponent* parent, UIMaterial* uiMaterial = nullptr);
    void Construct(UIComponent* parent, Delegate<void()> hitAction, UIMaterial* uiMaterial = nullptr);
    /// Calls the state's action with those data, if there is one.
    void Construct(UIComponent* parent, const char* stateAction, UIMaterial* uiMaterial = nullptr,
                   const Any& params = {});

    /// An empty text takes the label away.
    void SetText(const std::string& text, const FontData& fontData);
    void ChangeText(const std::string& text);
    void RemoveText();
    void SetTextColors(const FontColors& colors);
    virtual void SetIcon(const std::string& iconFrame, std::string_view iconColor = {}, bool fitted = true);
    void RemoveIcon();
    UISpriteBase* GetIcon() const { return m_icon; }

    /// Called while a finger holds the button, and when it no longer does.
    void SetHoldActions(Delegate<void()> start, Delegate<void()> release);
    void SetHoldStateActionCalls(std::string start, std::string release, Any objectData);
    bool IsHeldDown() const { return m_isHeldDown; }

    /// Whoever taps on through what was there before doesn't press it: see TouchAreaS::SetNeedsPause().
    void SetNeedsPause(NeedsPause when);

    void CreateTouchAreas() override;
    void SetTouchAreaSizeMultipler(float sizeMultipler) override;
    void PreventHit(bool value, bool affectChildren) override;
    void Highlight(bool value) override;
    void Hit(QLTouch* hittingTouch) override;
    void OnTouchBegan(QLTouch* touch) override;
    void OnTouchRelease(QLTouch* touch, bool inside) override;
    void Destroy() override;
    UIComponent* Disable(bool affectChildren = true) override;

    Ref<UIMaterial> m_uiMaterial;
    Link<UITextBase> m_text{Self()};
    Link<UISpriteBase> m_icon{Self()};
    /// Holds both, from top to bottom in the order in which they came.
    Link<UIFixedHeightVList> m_contentList{Self()};
    /// What moves under the finger: the button itself, a part of it, or nothing.
    Handle<UIComponent> m_touchTweeningComponent;

  private:
    using Tween = TweenC* (UIMaterial::*)(UIComponent*);
    void Play(Tween tween, bool isPress);
    void KeepTouchArea(float scale);
    void SetButtonHeldDown(bool isHeldDown);
    void CallHold(const std::string& stateAction, const Delegate<void()>& action);

    Link<UICanvas> m_textCanvas{Self()}, m_iconCanvas{Self()};
    float m_touchAreaSizeBaseMultiplier = 1;
    NeedsPause m_needsPause{};
    /// Until a drag has taken the touch away.
    bool m_isValidTouch = true;
    /// Without the pause that it needs, which the player reads.
    bool m_comesTooSoon = false;
    bool m_isHeldDown = false, m_isTweened = true;
    std::string m_stateActionHoldStart, m_stateActionHoldRelease;
    Dropped<Delegate<void()>> d_actionHoldStart{Self()}, d_actionHoldRelease{Self()};
    Handle<TweenC> m_touchTween;
};

/// A button with two sides, which each press changes.
class UICOnOffButton final : public UICButton {
  public:
    TYPE_NAME(UICOnOffButton)
    struct Side {
        std::string text;
        FontData fontData;
        UIDrawDelegate look;
        std::string hitAction;  ///< called when the button changes to this side
    };
    void Construct(UIComponent* parent, Side on, Side off, bool isOn, UIMaterial* uiMaterial = nullptr);

  private:
    void ShowSide();
    Dropped<Side> m_on{Self()}, m_off{Self()};
    bool m_isOn = false;
};

}  // namespace Corbeline
