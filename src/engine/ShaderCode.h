#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Material.h"

namespace Engine {

/// What a shader's file says, and its programs on the graphics device. For the drawing code.
///
/// The values of a material travel with the vertices, so that things with different values can share a draw.
/// The few shaders that have more than a vertex can carry take them once for each draw.
class ShaderCode {
  public:
    enum class Blend : uint8_t { Alpha, Add, Multiply, Opaque };
    /// What a mesh's colours mean to it; see Mesh::m_colorsAreTints.
    enum class Colors : uint8_t { AsTheMeshSays, Tints, Values };
    /// More that a vertex can carry to a shader, beside its place, texture coordinates and colour.
    enum class Channel : uint8_t { Channel1, Channel2, Channel3, Normal, Tangent };

    /// A number, or a vector or colour, and where it stands among the vectors that travel with each vertex.
    struct Value {
        PropertyId id;
        Vector4 fallback;
        int vector, component;  // component -1 takes the whole vector
    };

    static constexpr int kMaxTextures = 4;  // of one shader
    static constexpr int kMaxUnits = 8;     // of one draw

    /// Reads a file; with an error in its text, answers none and says in `error` what is wrong.
    static std::optional<ShaderCode> Parse(std::string_view text, std::string& error);

    std::vector<std::string> names;
    Blend blend = Blend::Alpha;
    Colors colors = Colors::AsTheMeshSays;
    std::vector<Value> values;
    bool numbersRest = false;  // mostly as they are listed
    std::vector<PropertyId> textures;
    std::vector<Channel> channels;
    int vectors = 0;  // taken by the values
    bool valuesPerDraw = false;
    std::string functions;  // of the files that this one uses
    std::string body;

    /// The vectors of a vertex beyond its place, texture coordinates and colour.
    int Extras() const { return static_cast<int>(channels.size()) + (valuesPerDraw ? 0 : vectors); }
    /// "RenderType" is the only tag: "Opaque" or "Transparent".
    std::string_view Tag(std::string_view name) const;

    /// A program on the device. It may take another texture for each vertex. Things whose numbers are all as
    /// the shader lists them have a plain one, which leaves out what then does nothing, if they mostly are.
    struct Program {
        uint32_t id = 0;
        int toScreen = -1;
        int values = -1;  // of valuesPerDraw
    };
    const Program& ProgramFor(bool texturePerVertex, bool isPlain) const;

  private:
    void ReadFile(std::string_view text, std::string& code);
    std::string VertexSource() const;
    std::string PixelSource(bool texturePerVertex, bool isPlain) const;
    void WriteTextures(std::string& source, bool texturePerVertex) const;

    mutable std::array<Program, 4> m_programs;
    mutable uint32_t m_device = 0;  // that the programs were made on
};

}  // namespace Engine
