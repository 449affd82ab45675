#pragma once

#include "base/Held.h"
#include "ui/core/UIComponent.h"

class UIMaterial;

// The vocabulary of popups and screens: containers hold blocks and other containers, and a popup has a
// header, a content container and a footer. Their classes derive from a component and from one of these.
// An element that is made in another one stands under its anchor and has its material, unless it gets one.

namespace Corbeline {

class TabsControl;

/// What all elements have.
class IBlocksUIElement {
  public:
    /// How it looks. Shared with others.
    Ref<UIMaterial> m_material;
    /// The component under which what is added to the element is placed: often the element itself.
    Handle<UIComponent> m_uiAnchor;

    // For Construct() of elements; a parent that is no element is its own anchor.

    static UIComponent* AnchorOf(UIComponent* parent);
    /// The given one, else the parent's or the default one.
    static UIMaterial* MaterialOf(const UIComponent* parent, UIMaterial* given = nullptr);

  protected:
    virtual ~IBlocksUIElement() = default;
};

class IBlock : public virtual IBlocksUIElement {};
class IContainer : public virtual IBlocksUIElement {};
class IScrollableContainer : public IContainer {};

class IFooter : public virtual IBlocksUIElement {
  public:
    virtual void EnableButtons() = 0;
    virtual void DisableButtons() = 0;
};

class IHeader : public virtual IBlocksUIElement {
  public:
    // None on a header without tabs.
    virtual UIComponent* Tabs() = 0;
    virtual class TabsControl* TabsControl() = 0;
    virtual UIComponent* Divider() = 0;
    /// Popups draw the shape of a title along with their own.
    virtual bool IsTitle() const { return false; }
    /// Set by titles that draw their wood themselves.
    bool m_drawWithSeparateDrawhandler = false;
};

/// What draw handlers ask of a tab.
class ITab {
  public:
    /// It is the selected one.
    bool m_active = false;

  protected:
    ~ITab() = default;
};

/// Holds an element by what it can do, as the component that it is.
template <class Interface>
class Element : public Held<Interface> {
  public:
    Element() = default;
    Element(std::nullptr_t) {}
    template <std::derived_from<UIComponent> T>
    Element(T* element) : Held<Interface>(element) {}

    UIComponent* Component() const { return static_cast<UIComponent*>(this->Holder()); }
    operator UIComponent*() const { return Component(); }
};

class IPopup {
  public:
    Dropped<Element<IHeader>> m_header;
    Dropped<Element<IContainer>> m_content;
    Dropped<Element<IFooter>> m_footer;

  protected:
    explicit IPopup(LinkOwner popup) : m_header(popup), m_content(popup), m_footer(popup) {}
    ~IPopup() = default;
};

}  // namespace Corbeline
