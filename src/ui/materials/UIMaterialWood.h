#pragma once

#include "ui/materials/UIMaterial.h"

class UIPainter;

/// How the wood lies on a plate.
struct WoodGrain {
    Vector2 uvScale{1};
    /// For buttons that move: the grain is that of the place where they are now.
    bool updateUVPosition = false;
    /// The bevels show no grain.
    bool solidBevels = false;
};

/// Wooden panels. The grain runs over the screen, so it goes on from one panel to the next.
class UIMaterialWood : public UIMaterial {
  public:
    TYPE_NAME(UIMaterialWood)
    UIMaterialWood();

    void PopupCloseButtonDrawHandler(UIComponent* _c) override;
    void HeaderDrawHandler(UIComponent* _c) override { DrawHeader(_c, true); }
    void FooterDrawHandler(UIComponent* _c) override { DrawFooter(_c, true); }
    void PopupContentDrawHandler(UIComponent* _c) override;
    void PopupScrollableContentDrawHandler(UIComponent* _c) override;
    void ContainerPopupDrawHandler(UIComponent* _c) override;
    void ContentBoxDrawHandler(UIComponent* _c) override;
    void ButtonDrawHandler(UIComponent* _c) override;
    void MainTabButtonActiveDrawHandler(UIComponent* _c) override;
    void MainTabButtonDrawHandler(UIComponent* _c) override;
    void MainTabButtonDisabledDrawHandler(UIComponent* _c) override;
    void MainTabsDividerDrawHandler(UIComponent* _c) override;
    void SubTabButtonActiveDrawHandler(UIComponent* _c) override;
    void SubTabButtonDrawHandler(UIComponent* _c) override;

    // More draw handlers, and what they are made of.

    void GreenButtonDrawHandler(UIComponent* _c);
    void GreyButtonDrawHandler(UIComponent* _c);
    void DrawButton(UIComponent* _c, UIColor _bodyColor, const ColorsByDirection& _bevelColors,
                    const WoodGrain& _grain);

    /// Closed ones have an edge towards the content.
    void DrawHeader(UIComponent* _c, bool _closed);
    void DrawHeaderWithBottomBewel(UIComponent* _c) { DrawHeader(_c, true); }
    void DrawHeaderNOBottomBewel(UIComponent* _c) { DrawHeader(_c, false); }
    void DrawFooter(UIComponent* _c, bool _closed);
    void DrawFooterWithTopBewel(UIComponent* _c) { DrawFooter(_c, true); }
    void DrawFooterNOTopBewel(UIComponent* _c) { DrawFooter(_c, false); }
    void DrawBottomSideBewelAndOnlyBewel(UIComponent* _c);
    /// For wood in a frame of stone.
    void PopupScrollableContentWithOuterStoneDrawHandler(UIComponent* _c);

    ColorsByDirection m_popupBevelColorsWithStoneSides{"#5c6559", "#a57150", "#a57150", "#a57150",
                                                       "#313934", "#583521", "#583521", "#583521"};
    UIColor m_greenButtonBody = "#66991d";
    ColorsByDirection m_greenButtonBevelColors;

  private:
    static Rect GrainOf(UIComponent* _c, const WoodGrain& _grain = {});
    /// An outline in wood with bevels that lie that far in front.
    void DrawPlate(UIPainter& _painter, const Points& _outline, const UIPaint& _body,
                   const ColorsByDirection& _bevels, float _bevelDepth = -0.1f, const WoodGrain& _grain = {});
    void DrawScrollableContent(UIComponent* _c, const ColorsByDirection& _sides);
};

/// Wood with violet edges around its buttons.
class UIMaterialWoodGRB final : public UIMaterialWood {
  public:
    TYPE_NAME(UIMaterialWoodGRB)
    UIMaterialWoodGRB() {
        m_buttonBevelColors = {"#7156cf", "#d9aff2", "#a67fff", "#7156cf",
                               "#5321a5", "#35126f", "#35126f", "#5321a5"};
    }
};
