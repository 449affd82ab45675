/*
 * Gives property names small numbers that hold for the whole program, and keeps the values that a
 * material hands to its shader under those numbers. One table, shared by all threads behind a
 * lock, turns names into numbers and back, and it only grows. Properties holds vectors and
 * textures in two lists that are searched from the front, and raises its version with each write.
 * Material joins them with a shader, reads itself from a text line by line, and packs a texture's
 * scale and offset into one vector.
 */
#include "engine/Material.h"

#include <deque>
#include <mutex>

#include "engine/Resources.h"
#include "engine/WordLines.h"

namespace Engine {

namespace {

struct NameTable {
    std::mutex lock;  // materials may be read on a worker
    // The first three must stand where PropertyId's constants 0, 1 and 2 expect them. A deque
    // doesn't move its strings when it grows at the end, so the views in numbers stay valid.
    std::deque<std::string> names{"_MainTex", "_Color", "_MainTex_ST"};
    std::unordered_map<std::string_view, int> numbers{{names[0], 0}, {names[1], 1}, {names[2], 2}};
};

NameTable& Names() {
    static NameTable table;
    return table;
}

/// Shaders read a texture's scale and offset under the texture's name with this ending.
PropertyId PlaceOf(PropertyId texture) {
    if (texture == PropertyId::MainTexture()) return PropertyId::MainPlace();
    // The text becomes a PropertyId here, which takes the lock and adds the name to the table if
    // it is new, even when a value is only asked for.
    return std::string(texture.Name()) + "_ST";
}

constexpr Vector4 kPlain{1, 1, 0, 0};

}  // namespace

PropertyId::PropertyId(std::string_view name) {
    NameTable& table = Names();
    std::scoped_lock guard(table.lock);
    const auto found = table.numbers.find(name);
    if (found != table.numbers.end()) {
        m_value = found->second;
        return;
    }
    m_value = static_cast<int>(table.names.size());
    // The key must view the stored string, not the caller's, which may be gone after this call.
    table.numbers.emplace(table.names.emplace_back(name), m_value);
}

std::string_view PropertyId::Name() const {
    NameTable& table = Names();
    std::scoped_lock guard(table.lock);
    return table.names[static_cast<size_t>(m_value)];
}

// --- Properties

void Properties::Set(PropertyId id, Vector4 value) {
    ++m_version;
    for (Value& known : m_values) {
        if (known.id == id) {
            known.value = value;
            return;
        }
    }
    m_values.push_back({id, value});
}

void Properties::SetTexture(PropertyId id, Texture* texture) {
    ++m_version;
    std::erase_if(m_textures, [&](const Picture& known) { return known.id == id; });
    if (texture) m_textures.push_back({id, texture});
}

// The pointer leads into the list, so adding another property or calling Clear() makes it invalid.
const Vector4* Properties::Find(PropertyId id) const {
    for (const Value& known : m_values) {
        if (known.id == id) return &known.value;
    }
    return nullptr;
}

float Properties::Float(PropertyId id, float fallback) const {
    const Vector4* value = Find(id);
    return value ? value->x : fallback;
}

Color Properties::GetColor(PropertyId id, Color fallback) const {
    const Vector4* value = Find(id);
    return value ? Color{value->x, value->y, value->z, value->w} : fallback;
}

Texture* Properties::GetTexture(PropertyId id) const {
    for (const Picture& known : m_textures) {
        if (known.id == id) return known.texture;
    }
    return nullptr;
}

void Properties::Clear() {
    // Counted on rather than reset, so that whoever remembers the last version sees the change.
    ++m_version;
    m_values.clear();
    m_textures.clear();
}

// --- Material

Material::Material(Shader* shader, std::string name) : Asset(std::move(name)), m_shader(shader) {}

Material* Material::Read(const AssetSource& source) {
    Material* material = New<Material>(nullptr);
    WordLines line(source.Text());
    while (line.Next()) {
        const std::string_view kind = line.Word(0, ""), name = line.Word(1, "name");
        if (kind == "shader") {
            material->SetShader(Shader::Find(name));
        } else if (kind == "texture") {
            Texture* texture = Resources::Load<Texture>(line.Word(2, "texture"));
            if (texture && line.Count() > 3 && line.Word(3, "") == "repeat") texture->SetWrap(Wrap::Repeat);
            material->m_properties.SetTexture(name, texture);
        } else if (kind == "scale") {
            material->SetTextureScale(name, {line.Number(2, "width"), line.Number(3, "height")});
        } else if (kind == "float" || kind == "color" || kind == "vector") {
            // A colour's left-out parts are 1 and a vector's 0, so three numbers make an opaque
            // colour.
            Vector4 value(line.Number(2, "value"), 0, 0, 0);
            for (int i = 1; i < 4; ++i)
                value[i] = line.Number(static_cast<size_t>(i) + 2, "value", kind == "color" ? 1 : 0);
            material->m_properties.SetVector(name, value);
        } else {
            line.Fail("\"" + std::string(kind) + "\" is no kind of property");
        }
    }
    return material;
}

void Material::Clear() {
    m_shader = nullptr;
    m_properties.Clear();
}

Vector2 Material::TextureScale(PropertyId texture) const {
    const Vector4* place = m_properties.Find(PlaceOf(texture));
    return place ? Vector2(*place) : Vector2(kPlain);
}

Vector2 Material::TextureOffset(PropertyId texture) const {
    const Vector4* place = m_properties.Find(PlaceOf(texture));
    return place ? Vector2(place->z, place->w) : Vector2(0);
}

// Scale and offset share one vector, x and y for the scale, z and w for the offset, so the half
// that isn't set is read first and written back. A scale of 2 by 3 on an untouched texture stores
// (2, 3, 0, 0).
void Material::SetTextureScale(PropertyId texture, Vector2 scale) {
    const Vector2 offset = TextureOffset(texture);
    m_properties.SetVector(PlaceOf(texture), {scale.x, scale.y, offset.x, offset.y});
}

void Material::SetTextureOffset(PropertyId texture, Vector2 offset) {
    const Vector2 scale = TextureScale(texture);
    m_properties.SetVector(PlaceOf(texture), {scale.x, scale.y, offset.x, offset.y});
}

}  // namespace Engine
