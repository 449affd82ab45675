#pragma once

#include "ui/widgets/UISprite.h"
#include "ui/widgets/UITextbox.h"

/// A button with an icon and a label beside each other, or one above the other, in the default material's
/// sizes. They stand in the order in which they were given.
class UIButton : public UICanvas {
  public:
    TYPE_NAME(UIButton)
    void Construct(UIComponent* parent, float width,
                   RelativeTo widthRelativeTo = UIManager::DefaultRelativeTo, bool vertical = false,
                   const std::string& tag = "UIButton");

    /// A fitted label shares the button with the icon; others are as wide as their text.
    void SetText(const std::string& text, bool fitted = true, const FontData* fontData = nullptr);
    void ChangeText(const std::string& text);
    void RemoveText();
    void SetIcon(Frame* frame, float size, std::string_view color = {});
    void SetIcon(std::string_view frameName, float size, std::string_view color = {}) {
        SetIcon(SpriteS::GetFrame(frameName), size, color);
    }
    void RemoveIcon();

    void UpdateChildren() override;

    Link<UITextBase> m_text{Self()};
    Link<UISpriteBase> m_icon{Self()};

  private:
    void AlignContents();
    void GiveTextTheRest();

    bool m_vertical = false, m_textFirst = true, m_fitTextToButton = false;
};
