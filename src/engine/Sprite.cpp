/*
 * Makes sprites, which are rectangles of a texture in pixels from its bottom left corner. A path
 * without '#' gives a new sprite over the whole texture; with '#', the part before it names an
 * atlas and the part behind it one of the atlas's sprites. Both ways to read an atlas end in
 * ReadFrames, which throws when the text or a frame is damaged.
 */
#include "engine/Sprite.h"

#include "base/Document.h"
#include "base/Log.h"
#include "engine/Resources.h"

namespace Engine {

Sprite* Sprite::Load(std::string_view path) {
    const size_t mark = path.find('#');
    if (mark == std::string_view::npos) {
        Texture* picture = Resources::Load<Texture>(path);
        if (!picture) return nullptr;
        const Rect whole{0, 0, static_cast<float>(picture->Width()), static_cast<float>(picture->Height())};
        return New<Sprite>(picture, whole, picture->Name());
    }
    const SpriteAtlas* atlas = Resources::Load<SpriteAtlas>(path.substr(0, mark));
    Sprite* sprite = atlas ? atlas->Find(path.substr(mark + 1)) : nullptr;
    // Only a name that the atlas lacks is reported here; an atlas that didn't load adds no line of
    // its own.
    if (atlas && !sprite) Resources::Report(kTypeName, path, "is missing");
    return sprite;
}

Sprite::Sprite(Texture* texture, Rect rect, std::string name, Vector2 pivot, float pixelsPerUnit)
    : Asset(std::move(name)),
      m_texture(texture),
      m_rect(rect),
      m_pivot(pivot),
      m_pixelsPerUnit(pixelsPerUnit) {}

void Sprite::Clear() {
    m_texture = nullptr;
    m_rect = {};
}

Rect Sprite::UvRect() const {
    // Without a living texture there is no size to divide by. With one 256 pixels wide, a sprite
    // at x 128 and 64 wide gives x 0.5 and width 0.25.
    const Texture* texture = Alive(m_texture);
    if (!texture) return {};
    const float width = static_cast<float>(texture->Width()), height = static_cast<float>(texture->Height());
    return {m_rect.x / width, m_rect.y / height, m_rect.width / width, m_rect.height / height};
}

// --- SpriteAtlas

SpriteAtlas* SpriteAtlas::Read(const AssetSource& source) {
    // The path has no ending, so the same one finds the picture beside the JSON.
    Texture* picture = Resources::Load<Texture>(source.path);
    return picture ? ReadFrames(source.Text(), picture) : nullptr;
}

SpriteAtlas* SpriteAtlas::FromText(std::string_view json, Texture* picture) {
    return Resources::ReadOrReport(kTypeName, picture->Name(), [&] { return ReadFrames(json, picture); });
}

SpriteAtlas* SpriteAtlas::ReadFrames(std::string_view text, Texture* picture) {
    const std::optional<Document> json = ReadJson(text);
    if (!json || (*json)["frames"].Kind() != ValueKind::Array || (*json)["pixelsPerUnit"].AsDouble(100) <= 0)
        throw std::runtime_error("no list of frames");
    const float width = static_cast<float>(picture->Width()), height = static_cast<float>(picture->Height());
    const float pixelsPerUnit = static_cast<float>((*json)["pixelsPerUnit"].AsDouble(100));
    SpriteAtlas* atlas = New<SpriteAtlas>();
    for (const Document& frame : (*json)["frames"].AsArray()) {
        const std::string& file = frame["filename"].AsText();
        const auto number = [&](std::string_view side) {
            // A missing side becomes NAN, which fails every comparison in isSound, so the frame is
            // refused.
            return static_cast<float>(frame["frame"][side].AsDouble(NAN));
        };
        // The file counts y from the top, a Rect from the bottom: in a picture 256 high, a frame
        // at y 0 with h 64 gets y 192.
        const Rect rect{number("x"), height - number("y") - number("h"), number("w"), number("h")};
        const bool isSound = rect.width > 0 && rect.height > 0 && rect.x >= 0 && rect.y >= 0 &&
                             rect.x + rect.width <= width && number("y") >= 0;
        if (file.empty() || !isSound)
            throw std::runtime_error("frame \"" + file + "\" doesn't lie in the picture");
        const Vector2 pivot(frame["pivot"]["x"].AsDouble(0.5), frame["pivot"]["y"].AsDouble(0.5));
        // Only the last ending goes: "a.b.png" becomes "a.b", and a name without a dot stays
        // whole.
        atlas->m_sprites.emplace_back(
            New<Sprite>(picture, rect, file.substr(0, file.rfind('.')), pivot, pixelsPerUnit));
    }
    return atlas;
}

// The atlas made its sprites and destroys them with itself; its fallbacks are merely let go.
void SpriteAtlas::Clear() {
    for (const Ref<Sprite>& sprite : m_sprites)
        sprite->Destroy();
    m_sprites.clear();
    m_fallbacks.clear();
}

Sprite* SpriteAtlas::Find(std::string_view name) const {
    for (const Ref<Sprite>& sprite : m_sprites) {
        if (sprite->Name() == name) return sprite;
    }
    return nullptr;
}

}  // namespace Engine
