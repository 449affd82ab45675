#pragma once

#include "base/Delegate.h"
#include "ui/draw/Colors.h"

class UIComponent;

namespace Corbeline {
class UICButton;
}

namespace Brindlemark {

enum class ButtonColorScheme {
    Green = 0,
    Gray = 1,
    DarkGray = 2,
    Red = 3,
    Gold = 4,
    LightBlue = 5,
    Turqoise = 6,
    Orange = 7,
    Toffee = 8,
    White = 9,
    GrayScale = 10,
    Custom = 99,
};

/// How far a button's corners are cut, in shares of the screen's shorter side.
struct ButtonBevelSize {
    float share;
    static const ButtonBevelSize Small, Medium, Large;
};
inline constexpr ButtonBevelSize ButtonBevelSize::Small{0.007f}, ButtonBevelSize::Medium{0.014f},
    ButtonBevelSize::Large{0.0175f};

/// How wide its lit edge is, in the same measure.
struct ButtonEdgeSize {
    float share;
    static const ButtonEdgeSize Small, Medium, Large;
};
inline constexpr ButtonEdgeSize ButtonEdgeSize::Small{0.0045f}, ButtonEdgeSize::Medium{0.0075f},
    ButtonEdgeSize::Large{0.009f};

/// The face runs from the bottom's colour to the top's. Edges that aren't given are lit from the upper left.
struct ButtonColors {
    ButtonColors(UIColor topColor, UIColor bottomColor);
    ButtonColors(UIColor topColor, UIColor bottomColor, ColorsByDirection edgeColors)
        : top(topColor), bottom(bottomColor), edges(std::move(edgeColors)) {}

    UIColor top, bottom;
    ColorsByDirection edges;
};

/// The look of the game's buttons. Green is for what a screen is there for, Gray for all else, and GrayScale
/// for what can't be done now.
class UIButtonDrawer {
  public:
    /// Has each layout draw the component so, from the next one on. Another call takes the place of the
    /// first.
    static void DrawButton(UIComponent* c, ButtonColorScheme scheme,
                           ButtonBevelSize bevel = ButtonBevelSize::Medium,
                           ButtonEdgeSize edge = ButtonEdgeSize::Medium, bool drawBackgroundShadow = true) {
        DrawCustomColoredButton(c, ColorsOf(scheme), bevel, edge, drawBackgroundShadow);
    }
    static void DrawCustomColoredButton(UIComponent* c, const ButtonColors& colors,
                                        ButtonBevelSize bevel = ButtonBevelSize::Medium,
                                        ButtonEdgeSize edge = ButtonEdgeSize::Medium,
                                        bool drawBackgroundShadow = true);
    /// A cross that closes something, easy to hit. It is grey with some of the dye.
    static Corbeline::UICButton* CreateExitButton(UIComponent* parent, Delegate<void()> hitAction,
                                                  UIColor dyeColor = kWhite);
    /// Makes another component look so.
    static void SetExitButtonDrawhandler(UIComponent* c, UIColor dyeColor);

    // For draw handlers of others.

    static void ButtonDrawhandler(UIComponent* c, ButtonEdgeSize edge, ButtonBevelSize bevel,
                                  const ButtonColors& colors);
    /// Dims the button beneath it.
    static void DarkenerButtonDrawhandler(UIComponent* c, ButtonBevelSize bevel) {
        AdBufferButtonDrawhandler(c, bevel, "00000055");
    }
    /// A plate of one colour.
    static void AdBufferButtonDrawhandler(UIComponent* c, ButtonBevelSize bevel, UIColor color);

    /// Custom ones are green until they get their colours.
    static const ButtonColors& ColorsOf(ButtonColorScheme scheme);
    /// The bevels of a face that runs from one colour to another, lit from an angle like -45, the upper left.
    static ColorsByDirection CreateColorsByDirection(UIColor top, UIColor bottom,
                                                     UIColor light = DirectionalLightColor(),
                                                     float angle = -45);
    static UIColor DirectionalLightColor() { return "#ffffe6"; }
    static void DestroyOldShadowIfNeeded(UIComponent* c);
};

}  // namespace Brindlemark
