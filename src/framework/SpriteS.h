#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/OrderedMap.h"
#include "engine/Camera.h"
#include "framework/Component.h"

class PrefabC;
class SpriteC;
class SpriteSheet;
class TransformC;

namespace Engine {
class Material;
class Shader;
}  // namespace Engine

/// A rectangle of a sheet's texture, in pixels from its top left corner.
class Frame final : public Object {
  public:
    TYPE_NAME(Frame)
    Frame(float left, float top, float frameWidth, float frameHeight, SpriteSheet* ofSheet)
        : x(left), y(top), width(frameWidth), height(frameHeight), sheet(ofSheet) {}

    float x, y, width, height;
    bool flipX = false, flipY = false;
    Ref<SpriteSheet> sheet;

    /// In texture coordinates, as the bottom left corner and the size.
    Rect GetUVRect() const;
    /// The same as left, right, bottom, top. All of it when there is no texture.
    Vector4 GetUVBounds() const;
    /// Cuts shares of the width and height off. The aligns from 0 to 1 tell which side keeps more. For frames
    /// that begin at the texture's corner.
    void CropFrame(float _cropHor, float _cropVer, float _alignX, float _alignY);
};

/// Where the named pictures of a texture lie, read from the same JSON as Engine::SpriteAtlas.
class TextureAtlas final : public Object {
  public:
    TYPE_NAME(TextureAtlas)
    /// None, with one log line, when the text is damaged.
    static TextureAtlas* FromText(std::string_view _JSON);

    /// From the texture's top left corner; none for a name that the atlas lacks.
    const Rect* Find(std::string_view _frameName) const { return m_frames.Find(_frameName); }
    /// Of all frames whose names contain the text.
    std::vector<std::string> GetFrameNames(std::string_view _contains) const;

  private:
    OrderedMap<std::string, Rect> m_frames;
};

/// A texture with a material and perhaps an atlas, and the sprites that show parts of it.
class SpriteSheet final : public Object {
  public:
    TYPE_NAME(SpriteSheet)
    SpriteSheet(Engine::Camera* camera, Engine::Material* material, TextureAtlas* atlas,
                float globalSpriteScale);

    void SetMaterial(Engine::Material* _material);

    DynamicArray<SpriteC> m_components;
    /// Sees the sprites once they are converted, unless another one is named then.
    Handle<Engine::Camera> m_camera;
    Ref<Engine::Material> m_material;
    /// 0 without a texture.
    int m_textureWidth = 0, m_textureHeight = 0;
    /// From pixels of a frame to units of the world.
    float m_globalSpriteScale;
    Ref<TextureAtlas> m_atlas;
};

/// A frame that is placed on a transform. Nobody sees it before it is converted to a mesh.
class SpriteC final : public BasicComponent {
  public:
    TYPE_NAME(SpriteC)
    SpriteC() : BasicComponent(ComponentType::Sprite) {}

    bool visible = true;
    /// As it was last marked; showing the whole entity leaves hidden what isn't.
    bool wasVisible = true;
    /// The middle, and the turn in degrees, on the transform.
    Vector3 offset{0};
    float offsetRotation = 0;
    /// Without the dimension scale.
    float width = 0, height = 0;
    float dimensionScale = 1;
    /// The size asked for, before the sheet's scale; 0 takes that of the frame.
    float wDimension = 0, hDimension = 0;
    Handle<TransformC> p_TC;
    Ref<SpriteSheet> p_spriteSheet;
    Color color;
    Ref<Frame> frame;
    /// Higher ones lie over lower ones.
    float sortValue = 0;
    /// Shares of the width and height that are cut off.
    float clipLeft = 0, clipRight = 0, clipBottom = 0, clipTop = 0;

    void Reset() override;
    void RemoveFromSystem(bool removeSharedMaterials) override;
    void OnEntityVisibility(bool visible) override;
    void OnEntityActivity(const ActivitySwitch& how) override;

  private:
    void Unlink() override;
};

/// Finds frames by name, and puts small pictures together of them: add sprites to a transform, then convert
/// them to one mesh for each sheet.
class SpriteS {
  public:
    static void Initialize();
    static void Shutdown();

    /// Without an atlas, its frames are found by nobody but those who make them.
    static SpriteSheet* AddSpriteSheet(Engine::Camera* _camera, Engine::Material* _material,
                                       TextureAtlas* _atlas, float _globalSpriteScale = 1);
    /// With all its sprites.
    static void RemoveSpriteSheet(SpriteSheet* _sheet);

    /// The first sheet whose atlas knows the name, or none.
    static SpriteSheet* GetSheet(std::string_view _frameName);
    /// A new frame, which its holder may change. For a name that no sheet knows, none or a picture that
    /// stands out.
    static Frame* GetFrame(std::string_view _frameName, bool _returnDefaultSpriteIfNotFound = true);

    static SpriteC* AddComponent(TransformC* _transformComponent, std::string_view _frameName);
    static SpriteC* AddComponent(TransformC* _transformComponent, Frame* _frame);
    static void RemoveComponent(SpriteC* _c);
    static void RemoveComponentsByEntity(const Entity* _e);
    static void RemoveComponentsByTransformComponent(const TransformC* _tc);
    static void RemoveAllComponentsFromSheet(SpriteSheet* _sheet);
    static std::vector<SpriteC*> GetSpritesByTransform(const TransformC* _tc);

    /// Sizes that were set stay when the frame changes.
    static void SetFrame(SpriteC* _sprite, Frame* _frame);
    static void SetFlip(SpriteC* _c, bool _x, bool _y);
    static void SetDimensions(SpriteC* _c, float _width, float _height);
    static void SetDimensionScale(SpriteC* _c, float _scale) { _c->dimensionScale = _scale; }
    static void SetOffset(SpriteC* _s, Vector3 _pos, float _rot);
    static void SetClip(SpriteC* _c, float _left, float _right, float _bottom, float _top);
    static void SetSortValue(SpriteC* _s, float _sortValue) { _s->sortValue = _sortValue; }
    static void SetSortValue(const TransformC* _tc, float _sortValue);
    static void SetVisibility(SpriteC* _s, bool _visible, bool _markVisibility = true);
    static void SetVisibilityByTransformComponent(TransformC* _tc, bool _visible,
                                                  bool _affectChildren = false,
                                                  bool _affectWholeHierarchy = false);
    static void SetColor(SpriteC* _sprite, Color _color) { _sprite->color = _color; }
    static void SetColorByTransformComponent(TransformC* _tc, Color _color, bool _affectChildren = false,
                                             bool _affectWholeHierarchy = false);
    static void SetAlphaByTransformComponent(TransformC* _tc, float _alpha, bool _affectChildren = false,
                                             bool _affectWholeHierarchy = false);

    /// Makes meshes under _tc of all sprites of its entity, one for each sheet, in the order of the sheets'
    /// first sprites. Without a camera, the sheet's sees it; a shader replaces that of the sheet's material.
    static std::vector<PrefabC*> ConvertSpritesToPrefabComponent(TransformC* _tc, bool _removeSprites);
    static std::vector<PrefabC*> ConvertSpritesToPrefabComponent(TransformC* _tc, Engine::Camera* _camera,
                                                                 bool _removeSprites,
                                                                 Engine::Shader* _shader = nullptr);

    /// Leaves a picture as it is: the colours of sprites are tints.
    static constexpr Color m_defaultColor{0.5f, 0.5f, 0.5f, 1};
};
