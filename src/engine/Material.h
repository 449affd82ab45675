#pragma once

#include <string_view>
#include <vector>

#include "base/Maths.h"
#include "engine/Asset.h"
#include "engine/Texture.h"

namespace Engine {

struct AssetSource;
class ShaderCode;

/// A property's name as a number, for code that sets it every frame.
class PropertyId {
  public:
    PropertyId(std::string_view name);
    PropertyId(const char* name) : PropertyId(std::string_view(name)) {}
    PropertyId(const std::string& name) : PropertyId(std::string_view(name)) {}
    int Value() const { return m_value; }
    std::string_view Name() const;
    bool operator==(const PropertyId&) const = default;

    /// "_MainTex", "_Color" and the place of the main texture on the mesh, which every material has.
    static constexpr PropertyId MainTexture() { return PropertyId(0); }
    static constexpr PropertyId MainColor() { return PropertyId(1); }
    static constexpr PropertyId MainPlace() { return PropertyId(2); }

  private:
    constexpr explicit PropertyId(int value) : m_value(value) {}
    int m_value;
};

/// How a mesh is coloured. Each has a source under assets/shaders/, whose form assets/README.md shows.
class Shader final : public Asset {
  public:
    TYPE_NAME(Shader)
    static constexpr std::string_view kEndings[] = {".shader"};
    static Shader* Read(const AssetSource& source);

    /// By one of the names that its source lists. None, with one log line, when there is no such shader.
    static Shader* Find(std::string_view name);
    /// Builds all shaders now, so that the first use doesn't stutter.
    static void WarmUp();

    explicit Shader(const ShaderCode* code) : m_code(code) {}
    /// For the drawing code; none after Destroy().
    const ShaderCode* Code() const { return m_code; }

  protected:
    void Clear() override { m_code = nullptr; }

  private:
    const ShaderCode* m_code;
};

/// Values that a shader reads, by name. Unset ones have the shader's default.
class Properties {
  public:
    void SetFloat(PropertyId id, float value) { Set(id, Vector4(value, 0, 0, 0)); }
    void SetColor(PropertyId id, Color value) { Set(id, Vector4(value.r, value.g, value.b, value.a)); }
    void SetVector(PropertyId id, Vector4 value) { Set(id, value); }
    /// No texture takes the set one away.
    void SetTexture(PropertyId id, Texture* texture);

    float Float(PropertyId id, float fallback = 0) const;
    Color GetColor(PropertyId id, Color fallback = kWhite) const;
    const Vector4* Find(PropertyId id) const;
    Texture* GetTexture(PropertyId id) const;
    bool IsEmpty() const { return m_values.empty() && m_textures.empty(); }
    void Clear();
    /// Changes with every change of a value.
    uint32_t Version() const { return m_version; }

  private:
    void Set(PropertyId id, Vector4 value);

    struct Value {
        PropertyId id;
        Vector4 value;
    };
    struct Picture {
        PropertyId id;
        Ref<Texture> texture;
    };
    std::vector<Value> m_values;
    std::vector<Picture> m_textures;
    uint32_t m_version = 0;
};

/// A shader with its values. "_MainTex" is the main texture, and "_Color" tints whatever the shader does.
class Material final : public Asset, public LiveCount<Material> {
  public:
    TYPE_NAME(Material)
    static constexpr std::string_view kEndings[] = {".material"};
    static Material* Read(const AssetSource& source);

    explicit Material(Shader* shader, std::string name = {});
    /// A copy of the same name.
    Material(const Material& other) = default;

    Shader* GetShader() const { return m_shader; }
    void SetShader(Shader* shader) { m_shader = shader; }

    Texture* MainTexture() const { return m_properties.GetTexture(PropertyId::MainTexture()); }
    void SetMainTexture(Texture* texture) { m_properties.SetTexture(PropertyId::MainTexture(), texture); }
    Color MainColor() const { return m_properties.GetColor(PropertyId::MainColor()); }
    void SetMainColor(Color color) { m_properties.SetColor(PropertyId::MainColor(), color); }

    /// How a texture lies on the mesh: coordinates are multiplied by the scale, then moved by the offset.
    void SetTextureOffset(PropertyId texture, Vector2 offset);
    void SetTextureScale(PropertyId texture, Vector2 scale);
    Vector2 TextureOffset(PropertyId texture) const;
    Vector2 TextureScale(PropertyId texture) const;

    Properties m_properties;

  protected:
    void Clear() override;

  private:
    Ref<Shader> m_shader;
};

}  // namespace Engine
