#pragma once

#include <optional>

#include "framework/TextMeshS.h"
#include "ui/core/UIComponent.h"
#include "ui/materials/FontData.h"

namespace Engine {
enum class TextOverflow;
}

/// The base of texts. Their font size is a share like all lengths of the interface, and a shadow is a second
/// text behind them. Without a size of its own the font's is a share of UIManager::DefaultRelativeTo.
class UITextBase : public UIComponent {
  public:
    TYPE_NAME(UITextBase)
    void Construct(UIComponent* parent, const std::string& text, const FontData& style,
                   RelativeTo fontSizeRelativeTo = UIManager::DefaultRelativeTo,
                   const std::string& tag = "Text");

    virtual void SetText(const std::string& text);
    /// Texts with colour tags have a shadow without them.
    void SetText(const std::string& text, const std::string& shadowReplacement);
    void AddText(const std::string& text) { SetText(m_text + text); }
    const std::string& Text() const { return m_text; }

    // --- Look

    void SetFontColors(const FontColors& colors);
    void SetColor(std::string_view color) { TextMeshS::SetColor(m_tmc, color); }
    void SetColor(Color color) { TextMeshS::SetColor(m_tmc, color); }
    void SetAlpha(float alpha);
    /// The offset is in font sizes. Without a colour it is black.
    void SetShadow(std::optional<Color> color, Vector2 offset = Vector2(0), float dilate = 0.375f);
    void SetShadow(std::string_view color, Vector2 offset = Vector2(0), float dilate = 0.375f);
    void DisableShadows();
    void SetOutline(std::string_view color, float width = 0.2f) {
        TextMeshS::SetOutline(m_tmc, color, width);
    }
    void DisableOutlines() { TextMeshS::SetOutline(m_tmc, {}, 0); }
    void SetGradients(std::string_view top, std::string_view bottom) {
        TextMeshS::SetGradients(m_tmc, top, bottom);
    }
    void DisableGradients() { TextMeshS::DisableGradients(m_tmc); }
    /// Over everything else.
    void SetOverlay(bool overlay);
    /// Underlined, bold: a sum of Engine::TextStyle's flags.
    void SetFontStyle(uint8_t style);
    // For later screens, such as texts that are written before one's eyes: what comes behind so many keeps
    // its place, unseen.
    void SetVisibleCharacters(int count);
    void SetVisibleWords(int count);
    void SetVisibleLines(int count);

    // --- How it is set

    void SetTextAlign(Align align);
    void SetFontSize(float size, RelativeTo relativeTo);
    /// The largest size between them at which the text fits.
    void SetMinMaxFontSize(float minSize, float maxSize);
    void SetMinMaxFontSize(float minSize, float maxSize, RelativeTo relativeTo) {
        SetFontSize((minSize + maxSize) / 2, relativeTo);
        SetMinMaxFontSize(minSize, maxSize);
    }
    void EnableAutoSizing(bool value);
    void EnableWordWrapping(bool value);
    void SetLineSpacing(float spacing, RelativeTo relativeTo);
    void SetCharacterSpacing(float spacing);
    void SetOverflowMode(Engine::TextOverflow mode);
    /// Ends in dots when it doesn't fit.
    void UseDotsOnOverflow();
    void TruncateOnOverflow();
    /// The component becomes as wide or high as its text, between these limits in screen heights.
    virtual void AdjustWidthToTextWidth(bool value);
    virtual void AdjustHeightToTextHeight(bool value);
    float m_mininumHeight = 0, m_mininumWidth = 0, m_maximumWidth = -1;

    void SetCamera(Engine::Camera* camera, bool affectChildren = false, bool uniqueCamera = true) override;
    void UpdateSize() override;

    Handle<TextMeshC> m_tmc, m_shadowTmc;  ///< the second one only with a shadow

  protected:
    void Layout() override;
    /// Texts that have to fit their box know it before they are measured.
    virtual bool FitsBox() const { return false; }
    float GetActualFontSize(float size, RelativeTo relativeTo) const;

  private:
    template <class Change>
    void ChangeBoth(Change change);
    void SetBox(float width, float height);
    Vector2 TakeSizeOfText();
    void PlaceShadow();

    std::string m_text, m_shadowReplacementText;
    Ref<Engine::FontAsset> m_font;
    float m_fontSize = 1, m_fontSizeMin = 0, m_fontSizeMax = 0;  // no limits while the last one is 0
    RelativeTo m_fontSizeRelativeTo = UIManager::DefaultRelativeTo;
    Vector2 m_shadowOffset{0};
    bool m_adjustWidthToTextWidth = false, m_adjustHeightToTextHeight = false;
};

/// As large as what it says: labels and captions.
class UIText : public UITextBase {
  public:
    TYPE_NAME(UIText)
    void Construct(UIComponent* parent, const std::string& text, const FontData& style,
                   RelativeTo fontSizeRelativeTo = UIManager::DefaultRelativeTo,
                   const std::string& tag = "Text");
};

/// Shrinks until it fits its box: buttons, counters and titles. One that nobody could read then ends in dots.
class UIFittedText : public UITextBase {
  public:
    TYPE_NAME(UIFittedText)
    void Construct(UIComponent* parent, const std::string& text, const FontData& style,
                   RelativeTo fontSizeRelativeTo = UIManager::DefaultRelativeTo,
                   const std::string& tag = "FittedText");

  protected:
    bool FitsBox() const override { return true; }
};

/// Several lines in a box. What doesn't fit at any size is cut off.
class UITextbox : public UITextBase {
  public:
    TYPE_NAME(UITextbox)
    void Construct(UIComponent* parent, const std::string& text, const FontData& style,
                   Align align = Align::TopLeft, RelativeTo fontSizeRelativeTo = UIManager::DefaultRelativeTo,
                   const std::string& tag = "Textbox");
    void UseDotsWhenWrapping(bool flag) { flag ? UseDotsOnOverflow() : TruncateOnOverflow(); }

  protected:
    bool FitsBox() const override { return true; }
};
