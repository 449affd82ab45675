/*
 * Turns shader files into OpenGL programs. Parse reads the properties above the "---" line and the
 * code below it, then gives the values their places. VertexSource and PixelSource write GLSL
 * around the result and must agree on what passes between them. ProgramFor builds a variant when
 * first asked and keeps it until the device changes. Parsed code is kept by its text for the whole
 * run, so a shader loaded again finds its programs ready.
 */
#include <GLES3/gl3.h>

#include "base/Log.h"
#include "base/Numbers.h"
#include "engine/Device.h"
#include "engine/Files.h"
#include "engine/Graphics.h"
#include "engine/Material.h"
#include "engine/Mesh.h"
#include "engine/Resources.h"
#include "engine/ShaderCode.h"
#include "engine/WordLines.h"

namespace Engine {

namespace {

// What a graphics device must offer at least: 16 vectors for each vertex, of which 4 are taken.
constexpr int kMaxExtras = 12;
/// Far below what any device takes for a draw.
constexpr int kMaxVectors = 64;

struct ChannelName {
    std::string_view name;
    ShaderCode::Channel channel;
};
// NameOf indexes this table with the channel, so the entries must stand in the enumeration's
// order. Parse goes through it too, which fixes the order of the vertex inputs.
constexpr ChannelName kChannels[] = {
    {"channel1", ShaderCode::Channel::Channel1}, {"channel2", ShaderCode::Channel::Channel2},
    {"channel3", ShaderCode::Channel::Channel3}, {"normal", ShaderCode::Channel::Normal},
    {"tangent", ShaderCode::Channel::Tangent},
};

bool IsPartOfWord(char c) {
    return std::isalnum(static_cast<unsigned char>(c)) || c == '_';
}

// Finds whole words only: "normal" is not found in "normalize(v)", as the next character continues
// the word.
bool Mentions(std::string_view code, std::string_view word) {
    for (size_t at = code.find(word); at != std::string_view::npos; at = code.find(word, at + 1)) {
        const size_t end = at + word.size();
        if ((at == 0 || !IsPartOfWord(code[at - 1])) && (end == code.size() || !IsPartOfWord(code[end])))
            return true;
    }
    return false;
}

/// The line's second word as one of an enumeration's names, which count from 0.
template <class E>
E ReadName(const WordLines& line, std::initializer_list<std::string_view> names) {
    const std::string_view name = line.Word(1, "name");
    const auto found = std::find(names.begin(), names.end(), name);
    if (found == names.end())
        line.Fail("there is no " + std::string(line.Word(0, "")) + " \"" + std::string(name) + "\"");
    // The position becomes the value, so a list must follow its enumeration's order; for bool, the
    // first name is false and the second true. Fail must not return, or an unknown name would give
    // a value past the end.
    return static_cast<E>(found - names.begin());
}

/// Gives each value its place in the vectors of a vertex. Single numbers share them.
void Place(ShaderCode& code) {
    // A negative component marks a value that fills a whole vector. Those come first, then the
    // single numbers, four to a vector: with float a, color b, float c, b gets vector 0, a gets
    // vector 1 component 0, and c gets vector 1 component 1. Rounding up then adds (2 + 3) / 4 = 1
    // vector, 2 in all.
    int single = 0;
    for (ShaderCode::Value& value : code.values) {
        if (value.component < 0) value.vector = code.vectors++;
    }
    for (ShaderCode::Value& value : code.values) {
        if (value.component < 0) continue;
        value.vector = code.vectors + single / 4;
        value.component = single++ % 4;
    }
    code.vectors += (single + 3) / 4;
}

const char* Version() {
    return Device::IsSoftware() ? "#version 320 es" : "#version 300 es";
}

constexpr std::string_view kParts[] = {".x", ".y", ".z", ".w"};

std::string_view NameOf(ShaderCode::Channel channel) {
    return kChannels[static_cast<size_t>(channel)].name;
}

std::string Number(int number) {
    return std::to_string(number);
}

void Write(std::string& source, std::initializer_list<std::string_view> parts) {
    for (const std::string_view part : parts)
        source += part;
}

}  // namespace

void ShaderCode::ReadFile(std::string_view text, std::string& code) {
    constexpr std::string_view kDivider = "\n---\n";
    const size_t divider = text.find(kDivider);
    if (divider == std::string_view::npos)
        throw std::runtime_error("there is no line \"---\" between the properties and the code");
    WordLines line(text.substr(0, divider));
    while (line.Next()) {
        const std::string_view kind = line.Word(0, "");
        const std::string name(line.Word(1, "name"));
        if (name == "_Color") line.Fail("_Color tints everything; it is in \"color\" already");
        if (kind == "name") {
            names.push_back(name);
        } else if (kind == "use") {
            // Comparing addresses tells whether a functions file is being read. This keeps the
            // recursion one level deep, so files can't use each other in a circle.
            if (&code == &functions) line.Fail("functions can't use others");
            AssetSource used;
            constexpr std::string_view kEndings[] = {".functions"};
            if (!Resources::ReadSource("shaders/" + name, kEndings, used))
                line.Fail("there are no functions \"" + name + "\"");
            ReadFile(used.Text(), functions);
        } else if (kind == "blend") {
            blend = ReadName<Blend>(line, {"alpha", "add", "multiply", "opaque"});
        } else if (kind == "colors") {
            colors = ReadName<Colors>(line, {"mesh", "tints", "values"});
        } else if (kind == "numbers") {
            numbersRest = ReadName<bool>(line, {"change", "rest"});
        } else if (kind == "texture") {
            textures.emplace_back(name);
        } else if (kind == "float") {
            values.push_back({PropertyId(name), Vector4(line.Number(2, "value", 0), 0, 0, 0), 0, 0});
        } else if (kind == "color" || kind == "vector") {
            // Parts left out are 1 for a color and 0 for a vector: "color _Tint 0.5 0.5" gives
            // (0.5, 0.5, 1, 1).
            const float rest = kind == "color" ? 1 : 0;
            Vector4 value;
            for (int i = 0; i < 4; ++i)
                value[i] = line.Number(static_cast<size_t>(i) + 2, "value", rest);
            values.push_back({PropertyId(name), value, 0, -1});
        } else {
            line.Fail("\"" + std::string(kind) + "\" is no kind of property");
        }
    }
    code += text.substr(divider + kDivider.size());
}

std::optional<ShaderCode> ShaderCode::Parse(std::string_view text, std::string& error) {
    ShaderCode code;
    try {
        code.ReadFile(text, code.body);
    } catch (const std::exception& problem) {
        error = problem.what();
        return std::nullopt;
    }
    Place(code);
    for (const ChannelName& channel : kChannels) {
        if (Mentions(code.body, channel.name)) code.channels.push_back(channel.channel);
    }
    // With more inputs than a vertex can surely carry, the values move from the vertices to a
    // uniform array, and then hold for a whole draw.
    code.valuesPerDraw = code.Extras() > kMaxExtras;
    if (code.textures.size() > kMaxTextures || code.vectors > kMaxVectors) {
        error = "there are more properties than a shader can take";
        return std::nullopt;
    }
    return code;
}

std::string_view ShaderCode::Tag(std::string_view name) const {
    if (name != "RenderType") return {};
    return blend == Blend::Opaque ? "Opaque" : "Transparent";
}

// --- Programs

std::string ShaderCode::VertexSource() const {
    std::string source(Version());
    source += R"(
uniform highp mat4 toScreen;
layout(location = 0) in vec3 in_position;
layout(location = 1) in vec2 in_uv;
layout(location = 2) in vec4 in_color;
layout(location = 3) in vec4 in_units;
out highp vec2 uv;
out vec4 color;
flat out vec4 units;
)";
    std::string body;
    // Locations 0 to 3 are taken by the inputs above. Channels follow, then values: with
    // "channel1", "normal" and two vectors, they get 4, 5, 6 and 7. Whoever fills the vertices has
    // to keep to this order.
    int location = 4;
    const auto pass = [&](std::string_view how, std::string_view name) {
        Write(source, {"layout(location = ", Number(location++), ") in vec4 in_", name, ";\n"});
        Write(source, {how, "out vec4 ", name, ";\n"});
        Write(body, {"    ", name, " = in_", name, ";\n"});
    };
    for (const Channel channel : channels)
        pass("", NameOf(channel));
    for (int i = 0; i < vectors && !valuesPerDraw; ++i)
        pass("flat ", "values" + Number(i));
    Write(source, {"void main() {\n    uv = in_uv;\n    color = in_color;\n    units = in_units;\n", body,
                   "    gl_Position = toScreen * vec4(in_position, 1);\n}\n"});
    return source;
}

// Straight undoes the multiplication of a texture's color by alpha, and its smallest divisor of
// 0.001 avoids dividing by zero. The shader's code thus works on plain colors.
std::string ShaderCode::PixelSource(bool texturePerVertex, bool isPlain) const {
    std::string source(Version());
    source += R"(
precision highp float;
precision highp int;
precision mediump sampler2D;
in vec2 uv;
in vec4 color;
flat in vec4 units;
out vec4 screen;
vec4 Straight(vec4 c) { return vec4(c.rgb / max(c.a, 0.001), c.a); }
)";
    for (const Channel channel : channels)
        Write(source, {"in vec4 ", NameOf(channel), ";\n"});
    for (int i = 0; i < vectors && !valuesPerDraw; ++i)
        Write(source, {"flat in vec4 values", Number(i), ";\n"});
    if (valuesPerDraw) Write(source, {"uniform vec4 values[", Number(vectors), "];\n"});
    for (const Value& value : values) {
        // The plain variant has the fallbacks of single numbers as constants in its source, so it
        // only suits draws whose numbers are at their fallbacks. Whole vectors stay variable.
        if (isPlain && value.component >= 0) {
            Write(source, {"#define ", value.id.Name(), " float(", FloatText(value.fallback.x), ")\n"});
            continue;
        }
        // The code uses properties by name, and the names become macros: a number in vector 1,
        // component 2, reads as values1.z, or as values[1].z when the values hold for a draw.
        const std::string_view part = value.component < 0 ? "" : kParts[value.component];
        const std::string vector = Number(value.vector);
        Write(source, {"#define ", value.id.Name(), " values", valuesPerDraw ? "[" + vector + "]" : vector,
                       part, "\n"});
    }
    WriteTextures(source, texturePerVertex);

    // The #line directives restart the compiler's count, with source number 1 for the functions
    // and 0 for the body, so an error in the body has its line counted from below the "---". The
    // body must define Pixel(), which returns a vec4.
    Write(source, {"#line 1 1\n", functions, "\n#line 1 0\n", body,
                   "\nvoid main() {\n    vec4 c = clamp(Pixel(), 0.0, 1.0);\n    screen = "});
    // Except for Opaque, the color leaves multiplied by alpha. From (1, 0.5, 0, 0.5), Alpha and
    // Multiply write (0.5, 0.25, 0, 0.5), Add writes (0.5, 0.25, 0, 0) and Opaque (1, 0.5, 0, 1).
    switch (blend) {
        case Blend::Alpha:
        case Blend::Multiply:
            source += "vec4(c.rgb * c.a, c.a)";
            break;
        case Blend::Add:
            source += "vec4(c.rgb * c.a, 0)";
            break;
        case Blend::Opaque:
            source += "vec4(c.rgb, 1)";
            break;
    }
    return source + ";\n}\n";
}

void ShaderCode::WriteTextures(std::string& source, bool texturePerVertex) const {
    // Sample takes a texture's name in both variants. Here the name is a sampler of its own; below
    // it stands for a number in the vertex's units, which lets triangles of one draw use different
    // textures.
    if (!texturePerVertex) {
        source += "#define Sample(unit, at) Straight(texture(unit, at))\n";
        for (const PropertyId& texture : textures)
            Write(source, {"uniform sampler2D ", texture.Name(), ";\n"});
        return;
    }
    Write(source,
          {"uniform sampler2D textures[", Number(kMaxUnits), "];\nvec4 Texel(float unit, vec2 at) {\n"});
    if (Device::IsSoftware()) {
        source += "    return texture(textures[int(unit)], at);\n}\n";
    } else {
        // Only the software renderer promises to take a texture by a number that differs between triangles.
        for (int i = 0; i < kMaxUnits; ++i)
            Write(source,
                  {"    if (unit < ", Number(i), ".5) return texture(textures[", Number(i), "], at);\n"});
        // Comparing with halves tolerates inexact numbers: 2.0 fails 0.5 and 1.5 but passes 2.5,
        // so it takes texture 2. Numbers past the last unit give transparent black.
        source += "    return vec4(0);\n}\n";
    }
    source += "#define Sample(unit, at) Straight(Texel(unit, at))\n";
    // A texture takes one of the four parts of units, so kMaxTextures can't go above 4.
    for (size_t i = 0; i < textures.size(); ++i)
        Write(source, {"#define ", textures[i].Name(), " units", kParts[i], "\n"});
}

namespace {

void Compile(GLuint program, GLenum kind, const std::string& source) {
    const GLuint shader = glCreateShader(kind);
    const char* text = source.c_str();
    glShaderSource(shader, 1, &text, nullptr);
    glCompileShader(shader);
    GLint worked = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &worked);
    if (worked) glAttachShader(program, shader);
    char problem[1000] = "";
    if (!worked) glGetShaderInfoLog(shader, sizeof problem, nullptr, problem);
    // An attached shader is only marked here and goes with its program. One that failed goes at
    // once, so its log has to be read before.
    glDeleteShader(shader);
    if (!worked) throw std::runtime_error(problem);
}

}  // namespace

const ShaderCode::Program& ShaderCode::ProgramFor(bool texturePerVertex, bool isPlain) const {
    // Program ids belong to the device that made them. On a new device they are only forgotten,
    // since deleting them there could hit other programs.
    if (m_device != Device::Number()) {
        m_device = Device::Number();
        m_programs = {};
    }
    isPlain &= numbersRest;  // others would take up memory for nothing
    Program& program = m_programs[texturePerVertex * 2u + isPlain];
    if (program.id) return program;

    // A program that fails to build stays empty and draws nothing, so that the error comes once.
    program.id = glCreateProgram();
    try {
        Compile(program.id, GL_VERTEX_SHADER, VertexSource());
        Compile(program.id, GL_FRAGMENT_SHADER, PixelSource(texturePerVertex, isPlain));
        glLinkProgram(program.id);
        GLint worked = 0;
        glGetProgramiv(program.id, GL_LINK_STATUS, &worked);
        char text[1000] = "";
        if (!worked) glGetProgramInfoLog(program.id, sizeof text, nullptr, text);
        if (!worked) throw std::runtime_error(text);
    } catch (const std::exception& problem) {
        LogError("shader \"" + (names.empty() ? "" : names[0]) + "\": " + problem.what());
        return program;
    }
    program.toScreen = glGetUniformLocation(program.id, "toScreen");
    program.values = glGetUniformLocation(program.id, "values");
    // The glUniform calls below go to the program in use, so this one becomes current and stays
    // so. The sampler units are set once and last as long as the program.
    glUseProgram(program.id);
    constexpr GLint kUnits[kMaxUnits] = {0, 1, 2, 3, 4, 5, 6, 7};
    if (texturePerVertex) {
        glUniform1iv(glGetUniformLocation(program.id, "textures"), kMaxUnits, kUnits);
    } else {
        for (size_t i = 0; i < textures.size(); ++i)
            glUniform1i(glGetUniformLocation(program.id, std::string(textures[i].Name()).c_str()), kUnits[i]);
    }
    return program;
}

// --- Shader

namespace {

/// Shaders come and go with the loaded resources; their programs, which take long to build, stay.
const ShaderCode* KeepCode(std::string_view text, ShaderCode code) {
    // For a text seen before, emplace keeps the earlier entry with the programs it has built.
    // Entries of a map don't move and none is removed, so the pointer holds for the rest of the
    // run.
    static std::map<std::string, ShaderCode, std::less<>> all;
    return &all.emplace(text, std::move(code)).first->second;
}

/// The files of all shaders by each of their names.
const std::map<std::string, std::string, std::less<>>& FilesByName() {
    static const auto files = [] {
        std::map<std::string, std::string, std::less<>> found;
        for (const std::string& file : Files::List(Files::ShippedFolder() + "/shaders")) {
            const std::string path = "shaders/" + file.substr(0, file.rfind('.'));
            AssetSource source;
            if (!Resources::ReadSource(path, Shader::kEndings, source)) continue;
            std::string error;
            const std::optional<ShaderCode> code = ShaderCode::Parse(source.Text(), error);
            if (!code) LogError("shader \"" + path + "\": " + error);
            if (!code) continue;
            // When two files claim the same name, the first one listed keeps it.
            for (const std::string& name : code->names)
                found.emplace(name, path);
        }
        return found;
    }();
    return files;
}

}  // namespace

Shader* Shader::Read(const AssetSource& source) {
    std::string error;
    std::optional<ShaderCode> code = ShaderCode::Parse(source.Text(), error);
    if (code) return New<Shader>(KeepCode(source.Text(), *std::move(code)));
    LogError("shader \"" + source.path + "\": " + error);
    return nullptr;
}

Shader* Shader::Find(std::string_view name) {
    // A name that no file claims is tried as a resource path.
    const auto found = FilesByName().find(name);
    return Resources::Load<Shader>(found == FilesByName().end() ? name : found->second);
}

void Shader::WarmUp() {
    if (!Graphics::IsOpen() || !Graphics::isWatched) return;
    // A device may leave part of the work to the first draw.
    const Ref<RenderTexture> target = New<RenderTexture>(8, 8);
    const Ref<RenderTexture> before = Graphics::Target();
    Graphics::SetTarget(target);
    const Mesh* mesh = Mesh::Quad(8, 8);
    for (const auto& [name, file] : FilesByName()) {
        Shader* shader = Resources::Load<Shader>(file);
        if (!shader || !shader->Code()) continue;
        Material* material = New<Material>(shader);
        Graphics::DrawNow(*mesh, *material, Matrix4(1));
        // Numbers away from their fallbacks, say 1.25 for 0.25, rule out the plain program, so the
        // second draw calls for the other variant.
        for (const ShaderCode::Value& value : shader->Code()->values)
            if (value.component >= 0) material->m_properties.SetFloat(value.id, value.fallback.x + 1);
        Graphics::DrawNow(*mesh, *material, Matrix4(1));
    }
    Graphics::SetTarget(before);
}

}  // namespace Engine
