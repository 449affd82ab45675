#pragma once

#include "ui/materials/UIMaterial.h"

struct UILook;

/// The look of most panels: warm grey stone with cut corners, lit from the upper left, and golden titles.
class UIMaterialStone : public UIMaterial {
  public:
    TYPE_NAME(UIMaterialStone)
    UIMaterialStone();

    void PopupCloseButtonDrawHandler(UIComponent* _c) override;
    void HeaderDrawHandler(UIComponent* _c) override { DrawHeader(_c, false); }
    void FooterDrawHandler(UIComponent* _c) override { DrawFooter(_c); }
    void PopupContentDrawHandler(UIComponent* _c) override;
    void PopupScrollableContentDrawHandler(UIComponent* _c) override;
    void ContainerPopupBevelDrawHandler(UIComponent* _c) override;
    void ContainerPopupDrawHandler(UIComponent* _c) override;
    void ButtonDrawHandler(UIComponent* _c) override;
    void ButtonDisabledDrawHandler(UIComponent* _c) override;
    void ButtonHighlighDrawHandler(UIComponent* _c) override;
    void SubTabButtonActiveDrawHandler(UIComponent* _c) override;
    void SubTabButtonDrawHandler(UIComponent* _c) override;
    void SubTabButtonDisabledDrawHandler(UIComponent* _c) override;
    void SubTabsContainerBevelsDrawHandler(UIComponent* _c) override;
    void SubTabsDividerDrawHandler(UIComponent* _c) override;
    void SubTabsFooterDrawHandler(UIComponent* _c) override;
    void SubTabsContentDrawHandler(UIComponent* _c) override;

    // More draw handlers, and what they are made of.

    /// Closed ones have a lower edge.
    void DrawHeader(UIComponent* _c, bool _closed);
    /// With a dark line along its lower edge.
    void DrawClosedHeader(UIComponent* _c);
    void DrawHeaderOnlyBevel(UIComponent* _c);
    void DrawChinaShopHeader(UIComponent* _c);
    void DrawFooter(UIComponent* _c);

  private:
    UILook StoneOn(UIComponent* _c, float _depth = 0) const;
    void DrawButton(UIComponent* _c, UIColor _body, const ColorsByDirection& _bevels);
    void DrawSubTab(UIComponent* _c, UIColor _body, const ColorsByDirection& _bevels);
    /// Depends on whether it has tabs.
    UIColor HeaderColor(UIComponent* _c) const;
};

/// Pale grey buttons; everything else is left as it is.
class UIMaterialMilkGlass final : public UIMaterial {
  public:
    TYPE_NAME(UIMaterialMilkGlass)
    UIMaterialMilkGlass();

    void ButtonDrawHandler(UIComponent* _c) override;
};
