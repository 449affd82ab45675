#pragma once

#include <vector>

#include "engine/Renderer.h"
#include "meta/field/SlideData.h"

class Entity;
class PrefabC;
class TransformC;
class TweenC;

namespace Engine {
class Texture;
}

namespace Brindlemark {

/// What a panel has to know of its place.
class SlideArea : public Object {
  public:
    /// The strip of panels that it hangs in. The panel's own root is made by its drawer.
    Handle<TransformC> m_parentTC, m_rootTC;
    float m_width = 0, m_height = 0;
    float m_editHeight = 0;  ///< of the army's place
    int m_rank = 0;
    bool m_flipX = false;
    /// While panels move past each other, each has orders of its own.
    int m_sortingOrderOffset = 0;
};

/// Puts a panel of the battlefield together and keeps it. This is the one for themes; the others draw the
/// camps, the saga's map and plain pictures.
class SlideDrawerNormal : public Object {
  public:
    TYPE_NAME(SlideDrawerNormal)
    void Construct(SlideDataBase* data, SlideArea* area);

    void CreateSlide();
    /// For new values in the area.
    virtual void ChangeSlideSize(bool tween);
    void DestroySlide();

    void SetSlidingDrawOrders();
    void SetBattleDrawOrders() { SetDrawOrders(0); }
    virtual void Show() { SetEnabled(true); }
    virtual void Hide() { SetEnabled(false); }

    /// The one for the data's type.
    static SlideDrawerNormal* Create(SlideDataBase* data, SlideArea* area);

  protected:
    using Mode = Engine::SpriteRenderer::Mode;
    using Part = Handle<Engine::SpriteRenderer>;
    static constexpr float kKeepAspect = -1, kDecorationHeight = 15.375f;

    virtual void CreateTransforms();
    virtual void MoveTransforms(bool tween);
    virtual void CreateParts();
    virtual void MoveAndScaleParts(bool tween);

    // --- Steps for subclasses.
    TransformC* AddTransform(const char* name, Vector3 rotation = Vector3(0), Vector2 flip = Vector2(1));
    void MoveTransform(TransformC* c, Vector3 position, bool tween);
    /// A fixed order stays the same while panels move.
    Part AddSprite(TransformC* parent, Engine::Sprite* sprite, const char* name, int order,
                   bool isFixedOrder = false);
    void AddRenderer(Engine::Renderer* renderer, int order, bool isFixed);
    /// A size of kKeepAspect follows from the other one.
    static void ScaleSprite(const Part& part, float width, float height, bool mirror = false,
                            float depth = 0);
    static void TileSprite(const Part& part, float width, float height, Vector2 tiling, bool mirror = false);
    /// Of the theme's picture, in its usual height.
    float DecorationWidth() const;
    /// Sideways from the panel's outer end.
    void PlaceDecoration(const Part& part, float width, float y, bool mirror = false);
    /// At least as far as the other battlefield, also on the widest screens.
    void ScaleRoad(const Part& road, const TransformC* place, float width);
    void CreateGround();
    void CreateEdges();
    void CreateCrack();
    void CreateDecorations(Engine::Sprite* top, Engine::Sprite* bottom);
    void CreateArmyBorders();
    void CreateOverlay();
    void ScaleGround(bool tween);
    void ScaleEdges();
    void ScaleCrack();
    void ScaleArmyBorders();
    void ScaleOverlay(bool tween);
    /// Where the mask lies that parts the two grounds.
    virtual std::pair<Vector2, Vector2> MaskScaleAndOffset(float width) const;

    /// The view's size against that of the first rank.
    float Zoom() const;
    float Side() const { return m_area->m_flipX ? -1.0f : 1.0f; }
    template <class T>
    T* DataAs() const {
        return static_cast<T*>(m_data.Get());
    }

    Link<SlideDataBase> m_data{Self()};
    Link<SlideArea> m_area{Self()};
    Handle<Entity> m_entity;
    Handle<TransformC> m_backgroundTC, m_topEdgeTC, m_bottomEdgeTC, m_leftEdgeTC, m_rightEdgeTC,
        m_topArmyBorderTC, m_bottomArmyBorderTC, m_topDecorationTC, m_bottomDecorationTC, m_overlayTC;
    Part m_topDecoration, m_bottomDecoration;
    bool m_isGroundMirrored = false;

  private:
    struct Ordered {
        Handle<Engine::Renderer> renderer;
        int order;
        bool isFixed;
    };
    void SetDrawOrders(int offset);
    void SetEnabled(bool enabled);
    void PlaceMask(bool tween);
    void ShapeOverlay(Vector3 size);

    std::vector<Ordered> m_renderers;
    Handle<PrefabC> m_ground, m_overlay;
    Ref<Engine::Material> m_groundMaterial;
    Part m_topEdge, m_bottomEdge, m_crack, m_topArmyBorder, m_bottomArmyBorder;
    Vector3 m_overlaySize{0};
};

/// Shows one picture, as wide as the panel.
class SlideDrawerSimple final : public SlideDrawerNormal {
  public:
    TYPE_NAME(SlideDrawerSimple)
    void ChangeSlideSize(bool tween) override;
    /// Keeps the panel's form.
    void ChangeSpriteTexture(Engine::Texture* texture);

  private:
    void CreateTransforms() override;
    void MoveTransforms(bool tween) override {}
    void CreateParts() override;
    void MoveAndScaleParts(bool tween) override;
    Part m_picture;
};

}  // namespace Brindlemark
