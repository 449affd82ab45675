#pragma once

#include <optional>

#include "base/Delegate.h"
#include "ui/draw/GGData.h"

class PrefabC;
class UIComponent;

namespace Engine {
class Material;
}

/// How wide a band along an outline is, in pixels, and where it lies.
struct UIStroke {
    UIStroke(float strokeWidth, GeometryGenerator::Position side = GeometryGenerator::Position::Inside)
        : width(strokeWidth), position(side) {}
    float width;
    GeometryGenerator::Position position;
};

/// What can be said about a shape beside its form and colours.
struct UILook {
    /// Away from the viewer; less than 0 lies in front.
    float depth = 0;
    Vector2 offset{0};
    /// Shows the colours alone when there is none.
    Engine::Material* material = nullptr;
    /// The part of the material's texture that lies on the shape.
    std::optional<Rect> uv;
};

/// Draws a component's look, for draw handlers:
///
///     void Plate::Draw(UIComponent* c) {
///         UIPainter painter(c);
///         const Points outline = painter.CutRect(8);
///         painter.Fill(outline, "46534e");
///         painter.Stroke(outline, kBevels, 4, {.depth = -0.1f});
///     }
///
/// Each call shows a mesh of its own on the component. Edges are smooth, and whole pixels where they are
/// level or upright, so that neighbours meet without a seam.
class UIPainter {
  public:
    /// Takes away what the component showed before.
    explicit UIPainter(UIComponent* c);
    /// Leaves it.
    static UIPainter Over(UIComponent* c) { return UIPainter(c, true); }

    /// What these show is the component's; none when there is nothing to show.
    PrefabC* Fill(const Points& outline, const UIPaint& paint = kWhite, const UILook& look = {});
    /// Closed outlines get a closed band.
    PrefabC* Stroke(const Points& path, const UIPaint& paint, UIStroke stroke, const UILook& look = {});
    PrefabC* Show(Engine::Mesh* mesh, const UILook& look = {});

    // Outlines of the component's size, also where that is too small for the corners.
    Points Rect() const;
    Points RoundedRect(float radius, int segments) const;
    /// With straight corners, as the game's panels have them.
    Points CutRect(float radius) const { return RoundedRect(radius, 2); }
    /// The same with square corners at the bottom or the top; open ones have no edge there.
    Points FlatBottomRect(float radius, bool closed = false) const;
    Points FlatTopRect(float radius, bool closed = false) const;

    UIComponent* const m_component;

  private:
    UIPainter(UIComponent* c, bool) : m_component(c) {}
    float Fitting(float radius) const;
};

/// Backgrounds that many screens share, for SetDrawHandler().
class UIDrawHandlers {
  public:
    /// The whole component in one colour or gradient.
    static Delegate<void(UIComponent*)> Filled(const UIPaint& paint);
    static void DarkBackgroundDrawhandler(UIComponent* c);
    static void LighterDarkBackgroundDrawhandler(UIComponent* c);
    static void BlackBackgroundDrawhandler(UIComponent* c);
    static void RoundedListItemDrawHandler(UIComponent* c);
    static void ThickOutlineDrawHandler(UIComponent* c);
};
