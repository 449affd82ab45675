#pragma once

#include "ui/core/Keyboard.h"
#include "ui/widgets/Blocks.h"
#include "ui/widgets/Lists.h"
#include "ui/widgets/ScrollableCanvas.h"

class UIButton;

namespace Corbeline {

class UICButton;
class UICTextbox;
class UICTextFitted;

// --- Containers. They fill their parent, unless something else is said.

class UIContainer : public UICanvas, public IContainer {
  public:
    TYPE_NAME(UIContainer)
    void Construct(UIComponent* container, UIMaterial* material = nullptr, const std::string& tag = {});
};

/// As high as what it holds, one below the other.
class UIContainerScaleToContentHeight : public UIVerticalList, public IContainer {
  public:
    TYPE_NAME(UIContainerScaleToContentHeight)
    void Construct(UIComponent* container, UIMaterial* material = nullptr, const std::string& tag = {});
};

/// Pages from left to right. The owner counts them in m_itemCount.
class UIContainerPagedHorizontal : public UIScrollableSnappingCanvas, public IScrollableContainer {
  public:
    TYPE_NAME(UIContainerPagedHorizontal)
    void Construct(UIComponent* container, UIMaterial* material = nullptr, const std::string& tag = {});
};

class UIContainerScrollableVertical : public UIScrollableCanvas, public IScrollableContainer {
  public:
    TYPE_NAME(UIContainerScrollableVertical)
    void Construct(UIComponent* container, UIMaterial* material = nullptr, const std::string& tag = {});

    /// The material's.
    void SetMarginsAndSpacing();
    /// Shadows that stay at the window's edges.
    void CreateTopAndBottomGradients(float zDepth) {
        CreateTopGradient(zDepth);
        CreateBottomGradient(zDepth);
    }
    void CreateTopGradient(float zDepth);
    void CreateBottomGradient(float zDepth);
    /// For lists in which something was added or moved: places the children, but doesn't lay them out.
    void UpdateChildPlacementAndOwnScaleNothingElse();

    Ref<UIVerticalList> m_vertiList;
};

class UIContainerScrollableHorizontal : public UIScrollableCanvas, public IScrollableContainer {
  public:
    TYPE_NAME(UIContainerScrollableHorizontal)
    void Construct(UIComponent* container, UIMaterial* material = nullptr, const std::string& tag = {});

    Ref<UIHorizontalList> m_horizontalList;
};

// --- Blocks. They have the material's margins.

class UIBlock : public UICanvas, public IBlock {
  public:
    TYPE_NAME(UIBlock)
    void Construct(UIComponent* container, UIMaterial* material = nullptr, const std::string& tag = {});
};

class UIBlockScaleToContentHeight : public UIVerticalList, public IBlock {
  public:
    TYPE_NAME(UIBlockScaleToContentHeight)
    void Construct(UIComponent* container, UIMaterial* material = nullptr, const std::string& tag = {});
};

class UIBlockText : public UIBlockScaleToContentHeight {
  public:
    TYPE_NAME(UIBlockText)
    void Construct(UIComponent* container, const std::string& text);
    void SetText(const std::string& text);
    void AddText(const std::string& text);

    Ref<UICTextbox> m_text;
};

/// A button with a text that is typed anew when it is tapped.
class UIBlockStringInput : public UIBlockScaleToContentHeight {
  public:
    TYPE_NAME(UIBlockStringInput)
    void Construct(UIComponent* container, Keyboard::TextCallback inputChangedCallback,
                   const std::string& defaultFieldText, std::string textInputLabel);
    void OpenTextInput();
    void UpdateTextField(const std::string& text);

    Ref<UIButton> m_textField;
    Dropped<Keyboard::TextCallback> d_inputChangedCallback{Self()};

  private:
    std::string m_textInputLabel;
};

/// Up to two buttons at the lower right end of a popup. The first one stands on the right.
class UIFooter : public UIBlock, public IFooter {
  public:
    TYPE_NAME(UIFooter)
    void Construct(UIComponent* container);
    void Construct(UIComponent* container, const std::string& proceedLabel, Delegate<void()> proceedAction,
                   const std::string& label2 = {}, Delegate<void()> hitAction2 = {});
    /// The buttons call actions of the state.
    void Construct(UIComponent* container, const std::string& proceedLabel, const char* proceedAction,
                   const std::string& label2 = {}, const char* proceedAction2 = "");

    void EnableButtons() override;
    void DisableButtons() override;

    Ref<UIFixedWidthHList> m_buttonList;

  private:
    void AddButton(UICButton* button, const std::string& label);
};

/// A title, and a button that closes what is beneath it if wanted.
class UIHeaderTitle : public UIBlock, public IHeader {
  public:
    TYPE_NAME(UIHeaderTitle)
    void Construct(UIComponent* container, const std::string& text, bool hasCloseButton = false,
                   Delegate<void()> closeButtonAction = {}, float overrideFontSize = 0, float margin = 0);

    UIComponent* Tabs() override { return nullptr; }
    class TabsControl* TabsControl() override { return nullptr; }
    UIComponent* Divider() override { return nullptr; }
    bool IsTitle() const override { return true; }

    Ref<UICanvas> m_canvas;
    Ref<UICTextFitted> m_text;
    Ref<UICButton> m_exitButton;
};

}  // namespace Corbeline
