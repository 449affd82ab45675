#pragma once

#include <string_view>
#include <vector>

#include "base/Maths.h"
#include "engine/Asset.h"
#include "engine/Texture.h"

namespace Engine {

struct AssetSource;

/// A part of a texture with its size in the world.
class Sprite final : public Asset {
  public:
    TYPE_NAME(Sprite)
    /// A whole picture by its path, or one of an atlas by path and name: "UI/ui_atlas#icon". None, with one
    /// log line, when it is missing.
    static Sprite* Load(std::string_view path);

    /// The rectangle is in pixels from the texture's bottom left corner; the pivot in shares of its size.
    Sprite(Texture* texture, Rect rect, std::string name, Vector2 pivot = {0.5f, 0.5f},
           float pixelsPerUnit = 100);

    Texture* GetTexture() const { return m_texture; }
    Rect PixelRect() const { return m_rect; }
    Vector2 Pivot() const { return m_pivot; }
    float PixelsPerUnit() const { return m_pixelsPerUnit; }
    /// In world units.
    Vector2 Size() const { return Vector2(m_rect.width, m_rect.height) / m_pixelsPerUnit; }
    /// The part of the texture in texture coordinates.
    Rect UvRect() const;

  protected:
    void Clear() override;

  private:
    Ref<Texture> m_texture;
    Rect m_rect;
    Vector2 m_pivot;
    float m_pixelsPerUnit;
};

/// Named sprites in a fixed order, read from an atlas's JSON and the picture of the same name:
///
///     {"frames": [{"filename": "icon.png", "frame": {"x": 0, "y": 0, "w": 64, "h": 64}}]}
///
/// "x" and "y" count from the picture's top left corner. A frame may have a "pivot" {"x", "y"} in shares of
/// its size from the bottom left, and the atlas "pixelsPerUnit". Sprites are named without the ending.
class SpriteAtlas final : public Asset {
  public:
    TYPE_NAME(SpriteAtlas)
    static constexpr std::string_view kEndings[] = {".json"};
    static SpriteAtlas* Read(const AssetSource& source);
    /// For a picture that is loaded already. None, with a log line, when the text is damaged.
    static SpriteAtlas* FromText(std::string_view json, Texture* picture);

    /// The first sprite of that name, or none.
    Sprite* Find(std::string_view name) const;

    std::vector<Ref<Sprite>> m_sprites;
    /// Where texts look for sprites that this atlas lacks.
    std::vector<Ref<SpriteAtlas>> m_fallbacks;

  protected:
    void Clear() override;

  private:
    static SpriteAtlas* ReadFrames(std::string_view json, Texture* picture);
};

}  // namespace Engine
