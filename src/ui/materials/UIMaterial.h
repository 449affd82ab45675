#pragma once

#include "engine/Material.h"
#include "ui/core/UIManager.h"
#include "ui/draw/Colors.h"
#include "ui/draw/DebugDraw.h"
#include "ui/materials/FontData.h"

class TweenC;
class UIComponent;

/// What panels are made of: the sizes, colours and text styles of popups, headers, tabs and buttons, and the
/// draw handlers that give them their look. Components bind to the handlers:
///
///     button->SetDrawHandler({UIConfig::WoodMaterial(), &UIMaterial::ButtonDrawHandler});
///
/// This one draws nothing. A screen that needs a look of its own makes a material and changes its fields.
/// Sizes are shares of what the reading component measures by, unless they are in pixels.
class UIMaterial : public Object {
  public:
    TYPE_NAME(UIMaterial)

    // --- Text styles, in the language's fonts as they are now.

    FontData GetHeaderFontData(const FontChanges& _changes = {}) const;
    FontData GetSubHeaderFontData(const FontChanges& _changes = {}) const;
    FontData GetBodyFontData(const FontChanges& _changes = {}) const;
    FontData GetSmallFontData(const FontChanges& _changes = {}) const;
    FontData GetButtonFontData(const FontChanges& _changes = {}) const;

    // --- Tweens of a component's scale.

    virtual TweenC* DefaultTweenIn(UIComponent* _c);
    virtual TweenC* DefaultTweenOut(UIComponent* _c);
    virtual TweenC* ButtonTouchTweenIn(UIComponent* _c);
    virtual TweenC* ButtonTouchTweenOut(UIComponent* _c);
    virtual TweenC* ButtonHitTween(UIComponent* _c);

    // --- Draw handlers. Each takes away what the component showed before.

    /// Only that.
    virtual void ClearDrawHandler(UIComponent* _c);
    virtual void PopupCloseButtonDrawHandler(UIComponent* _c) {}
    virtual void HeaderDrawHandler(UIComponent* _c) {}
    virtual void FooterDrawHandler(UIComponent* _c) {}
    virtual void PopupContentDrawHandler(UIComponent* _c) {}
    virtual void PopupScrollableContentDrawHandler(UIComponent* _c) {}
    virtual void ContainerPopupBevelDrawHandler(UIComponent* _c) {}
    /// For popups: draws their title and footer.
    virtual void ContainerPopupDrawHandler(UIComponent* _c) {}
    virtual void ContentBoxDrawHandler(UIComponent* _c) {}
    virtual void ButtonDrawHandler(UIComponent* _c) {}
    virtual void ButtonDisabledDrawHandler(UIComponent* _c) {}
    virtual void ButtonHighlighDrawHandler(UIComponent* _c) {}
    virtual void MainTabButtonActiveDrawHandler(UIComponent* _c) {}
    virtual void MainTabButtonDrawHandler(UIComponent* _c) {}
    virtual void MainTabButtonDisabledDrawHandler(UIComponent* _c) {}
    virtual void MainTabsDividerDrawHandler(UIComponent* _c) {}
    virtual void SubTabButtonActiveDrawHandler(UIComponent* _c) {}
    virtual void SubTabButtonDrawHandler(UIComponent* _c) {}
    virtual void SubTabButtonDisabledDrawHandler(UIComponent* _c) {}
    virtual void SubTabsContainerBevelsDrawHandler(UIComponent* _c) {}
    virtual void SubTabsDividerDrawHandler(UIComponent* _c) {}
    virtual void SubTabsFooterDrawHandler(UIComponent* _c) {}
    virtual void SubTabsContentDrawHandler(UIComponent* _c) {}

    // --- Parts of looks, for handlers to call. Those for bevels leave what is there.

    /// Plain in the middle; each of the two gradients is that high, in pixels.
    static void DrawVerticalGradient(UIComponent* _c, UIColor _top, UIColor _mid, UIColor _bot,
                                     float _gradientHeight);
    static void DrawBevels(UIComponent* _c, const Points& _verts, const ColorsByDirection& _colors,
                           float _bevelWidth);
    /// On the left and on the right, over a share of the height.
    static void DrawSideBevels(UIComponent* _c, const ColorsByDirection& _colors, float _bevelWidth,
                               float _heightMultiplier, Engine::Material* _texture = nullptr);
    /// A cross that closes something.
    static void DrawExitIcon(UIComponent* _c, UIColor _shadowColor, UIColor _gradienBot,
                             UIColor _gradientTop) {
        DrawCross(_c, 0.225f, {_gradienBot, _gradientTop}, _shadowColor, 0.125f);
    }
    /// The thickness is a share of the shorter side, and the shadow lies a share of the height below.
    static void DrawCross(UIComponent* _c, float _thickness, const VerticalGradient& _face,
                          UIColor _shadowColor, float _shadowOffset);

    /// Of looks with a picture.
    Ref<Engine::Material> m_textureMaterial;

    float m_headerFontSize = 0.05f, m_subHeaderFontSize = 0.04f, m_bodyFontSize = 0.04f,
          m_smallFontSize = 0.025f;
    FontColors m_headerFontColors, m_subHeaderFontColors, m_bodyFontColors, m_smallFontColors,
        m_linkFontColors;
    FontColors m_disabledFontColors{"878787", "414141"};

    float m_containerMargin = 0.02f, m_containerSpacing = 0.02f;
    float m_scrollableContainerMargin = 0.01f, m_scrollableContainerSpacing = 0.01f;

    float m_popupHeaderHeight = 0.08f;
    float m_popupCloseButtonSize = 0.0425f;
    /// Of its shadow.
    UIColor m_popupCloseButtonColor = "#200008";
    float m_popupContentTopMargin = 0.02f, m_popupContentBottomMargin = 0.065f;
    float m_popupFooterHeight = 0.04f;
    float m_popupFooterHorizontalButtonSpacing = 0.02f;
    UIColor m_popupBodyColor = "#825326";
    UIColor m_popupHeaderColor = "#88592b";
    /// Of headers with tabs.
    UIColor m_popupTabbedHeaderColor = "#88592b";
    UIColor m_popupFooterColor = "#88592b";
    ColorsByDirection m_popupBevelColors;

    float m_blockMarginTop = 0.02f, m_blockMarginBottom = 0.02f, m_blockMarginLeft = 0.04f,
          m_blockMarginRight = 0.04f;

    // Tabs of the main navigation, at the bottom or at a side of the screen.
    float m_tabsMainFontSize = 0.04f;
    FontColors m_tabsMainActiveFontColors, m_tabsMainInactiveFontColors;
    UIColor m_tabsMainActiveBody = "#805023", m_tabsMainActiveBodyTop = "#a7621c",
            m_tabsMainActiveBodyBot = "#8d4c16";
    UIColor m_tabsMainInactiveBody = "#624021", m_tabsMainInactiveBodyTop = "#7a4e25",
            m_tabsMainInactiveBodyBot = "#624021";
    ColorsByDirection m_tabsMainActiveBevelColors, m_tabsMainInactiveBevelColors, m_tabsMainDividerColors;
    float m_tabsMainBottomDividerHeight = 0.005f;
    float m_tabsMainBottomHeight = 0.12f;
    cpBB m_tabsMainBottomMargins{0.005f, 0.035f, 0.005f, 0.035f};
    float m_tabsMainSideDividerWidth = 0.005f;
    cpBB m_tabsMainSideMargins{0.005f, 0.02f, 0.005f, 0.02f};
    cpBB m_tabsMainSideContentMargins{0, 0, 0, 0.065f};
    /// Wider beside a notch.
    static float TabsMainSideWidth() { return UIManager::HasNotch() ? 0.2f : 0.12f; }

    // Tabs in the header of a popup.
    float m_tabsHeaderFontSize = 0.04f;
    FontColors m_tabsHeaderActiveFontColors, m_tabsHeaderInactiveFontColors;
    float m_tabsHeaderHeight = 0.075f;
    float m_tabsHeaderDividerHeight = 0.025f;
    /// Counted in heights of the active tab.
    float m_tabsInactiveTabHeightMultiplier = 0.8f;
    cpBB m_tabsHeaderTabMargins{0.01f, 0.0075f, 0.01f, 0.0125f};
    UIColor m_tabsHeaderActiveBody = "#465353", m_tabsHeaderInactiveBody = "#2f3737";
    ColorsByDirection m_tabsHeaderContainerBevelColors, m_tabsHeaderActiveBevelColors,
        m_tabsHeaderInactiveBevelColors;
    UIColor m_tabsHeaderContentGradientCenter = "#606a78", m_tabsHeaderContentGradientTop = "#4a5361",
            m_tabsHeaderContentGradientBottom = "#4a5361";

    float m_buttonFontSize = 0.05f;
    FontColors m_buttonFontColors;
    float m_buttonWidth = 0.2f, m_buttonHeight = 0.08f;
    UIColor m_buttonBody = "#825326", m_buttonDisabledBody = "#825326", m_buttonHighlightBody = "#825326";
    ColorsByDirection m_buttonBevelColors, m_buttonDisabledBevelColors, m_buttonHighlightBevelColors;
    /// Of a button that is held down.
    float m_buttonTouchInScale = 0.9f;

    // Pixels of the screen as it was when the material was made.
    float m_defaultBevelWidth = UIManager::ScreenAverageSize() * 0.01f;
    float m_smallBevelWidth = UIManager::ScreenAverageSize() * 0.005f;
    float m_roundedRectRadiusDefault = UIManager::ScreenAverageSize() * 0.02f;
    float m_roundedRectRadiusSmall = UIManager::ScreenAverageSize() * 0.01f;

  protected:
    /// The part of a texture that lies on a component. It is repeated over the screen, so that it goes on
    /// from one panel to the next.
    static Rect TextureOn(UIComponent* _c, Vector2 _scale = Vector2(1), bool _updatePosition = false);

    /// What is drawn along with a popup, if it is there.
    struct PopupParts {
        UIComponent* title = nullptr;
        UIComponent* footer = nullptr;
        /// What the popup holds scrolls.
        bool isScrollable = false;
        bool titleDrawsItself = false;
    };
    /// Takes the looks of their own away from the popup, its header and its footer. A popup that isn't
    /// complete stays as it is.
    static PopupParts TakeOverPopup(UIComponent* _c);
};
