/*
 * Builds the gallery from its battlefield and the screen over it, and holds the helpers that both
 * can use for materials and for values that change with time. A material for a sprite also learns
 * which part of the texture belongs to it. Repeat hangs a component on a renderer's object, and
 * this then writes one shader value at each update.
 */
#include "gallery/Gallery.h"

#include "engine/Resources.h"
#include "engine/Time.h"
#include "gallery/Stage.h"

using namespace Engine;

void BuildGallery() {
    Stage::BuildField();
    Stage::BuildScreen();
}

namespace Stage {

Material* NewMaterial(std::string_view shader, Texture* picture) {
    Material* material = New<Material>(Shader::Find(shader));
    material->SetMainTexture(picture);
    return material;
}

Material* NewMaterial(std::string_view shader, const Sprite& sprite) {
    Material* material = NewMaterial(shader, sprite.GetTexture());
    // A sprite may be a part of a larger sheet. One that starts at 0.25 and is 0.125 wide gives
    // the bounds 0.25 and 0.375, by which a shader can find its place within the sprite.
    const Rect part = sprite.UvRect();
    material->m_properties.SetFloat("_TextureUVBoundsMinX", part.x);
    material->m_properties.SetFloat("_TextureUVBoundsMaxX", part.x + part.width);
    material->m_properties.SetFloat("_TextureUVBoundsMinY", part.y);
    material->m_properties.SetFloat("_TextureUVBoundsMaxY", part.y + part.height);
    return material;
}

Texture* Repeating(std::string_view path) {
    Texture* texture = Resources::Load<Texture>(path);
    // Needed wherever coordinates go beyond 0 to 1, as on the boards of the screen. A texture that
    // isn't found is passed on as null.
    if (texture) texture->SetWrap(Wrap::Repeat);
    return texture;
}

namespace {

class Repeater final : public Component {
  public:
    COMPONENT(Repeater)
    PropertyId m_property = PropertyId::MainColor();
    float m_from = 0, m_to = 1, m_seconds = 1;

  private:
    void OnUpdate() override {
        // The part climbs from 0 towards 1 and then jumps back. From -1 to 1.5 in 3 seconds, the
        // value at 4.5 seconds is 0.25. The count is from the start of the time, not from the call
        // of Repeat, and m_seconds must not be 0.
        const float part = static_cast<float>(std::fmod(Time::ScaledSinceStart() / m_seconds, 1));
        Owner()->Find<Renderer>()->OwnProperties().SetFloat(m_property, Lerp(m_from, m_to, part));
    }
};

}  // namespace

void Repeat(Renderer* renderer, const char* property, float from, float to, float seconds) {
    Repeater* repeater = renderer->Owner()->Add<Repeater>();
    repeater->m_property = property;
    repeater->m_from = from;
    repeater->m_to = to;
    repeater->m_seconds = seconds;
}

}  // namespace Stage
