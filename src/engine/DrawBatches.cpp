#include "engine/DrawBatches.h"

#include <GLES3/gl3.h>

#include <bit>
#include <cstring>

#include "engine/Device.h"

namespace Engine {

namespace {

constexpr int kGrid = 64;
/// Cells up to which something counts as small.
constexpr int kSmall = 64;
/// How many draws back a mesh may join.
constexpr size_t kLookBack = 64;

/// What each vertex carries for all shaders.
struct Vertex {
    Vector3 position;
    Vector2 uv;
    Vector4 color;
    std::array<uint8_t, 4> units;
};
constexpr size_t kPlainSize = sizeof(Vertex) / sizeof(float);

/// Textures of another kind would make the software renderer build one more version of the shader.
int KindOf(const Texture* texture) {
    if (!texture) return 3;
    return std::has_single_bit(static_cast<uint32_t>(texture->Width())) |
           std::has_single_bit(static_cast<uint32_t>(texture->Height())) << 1 |
           (texture->GetWrap() == Wrap::Repeat) << 2 | static_cast<int>(texture->GetSmallerVersions()) << 3;
}

const Vector4* Find(PropertyId id, const Material& material, const Properties* own) {
    const Vector4* value = own ? own->Find(id) : nullptr;
    return value ? value : material.m_properties.Find(id);
}

template <class T>
bool Fits(const std::vector<T>& list, size_t count) {
    return list.empty() || list.size() == count;
}

void Check(const Mesh& mesh) {
    const size_t count = mesh.m_positions.size();
    bool fits = Fits(mesh.m_uvs, count) && Fits(mesh.m_colors, count) && Fits(mesh.m_normals, count) &&
                Fits(mesh.m_tangents, count) && mesh.m_triangles.size() % 3 == 0;
    for (const std::vector<Vector4>& channel : mesh.m_channels)
        fits &= Fits(channel, count);
    for (const uint32_t index : mesh.m_triangles)
        fits &= index < count;
    if (!fits) throw std::logic_error("the lists of mesh \"" + mesh.Name() + "\" don't fit together");
}

/// Writes one vector for each vertex, at the same place in all of them.
template <class Source>
void WriteVectors(float* to, size_t stride, size_t count, Source&& source) {
    for (size_t i = 0; i < count; ++i, to += stride) {
        const Vector4 value = source(i);
        std::memcpy(to, &value, sizeof value);
    }
}

void WriteChannel(float* to, size_t stride, const Mesh& mesh, ShaderCode::Channel channel) {
    const size_t count = mesh.m_positions.size();
    if (channel == ShaderCode::Channel::Normal) {
        WriteVectors(to, stride, count, [&](size_t i) {
            return mesh.m_normals.empty() ? Vector4(0) : Vector4(mesh.m_normals[i], 0);
        });
        return;
    }
    const std::vector<Vector4>& values = channel == ShaderCode::Channel::Tangent
                                             ? mesh.m_tangents
                                             : mesh.m_channels[static_cast<size_t>(channel)];
    WriteVectors(to, stride, count, [&](size_t i) { return values.empty() ? Vector4(0) : values[i]; });
}

template <class T, size_t Extent>
void AddTo(size_t& signature, std::span<T, Extent> list) {
    const std::string_view bytes(reinterpret_cast<const char*>(list.data()), list.size_bytes());
    signature = signature * 31 + std::hash<std::string_view>()(bytes);
}

}  // namespace

void DrawBatches::Begin(const Camera* camera, const Matrix4& toView, const Matrix4& toTarget,
                        Vector2 pixels) {
    m_camera = camera;
    m_toView = toView;
    m_toScreen = toTarget * toView;
    m_isFlat = Vector4(toView[0].w, toView[1].w, toView[2].w, toView[3].w) == Vector4(0, 0, 0, 1);
    m_pixels = pixels;
    m_replacement = nullptr;
    m_opacity = 1;
    m_lookKey = {};
    m_batchCount = 0;
    m_added = m_apart = m_apartBatches = m_signed = 0;
    m_signatures.clear();
    m_triangles = m_draws = 0;
    for (Stream& stream : m_streams)
        stream.used = 0;
}

void DrawBatches::ReplaceShaders(const ShaderCode* shader, std::string_view tag) {
    m_replacement = shader;
    m_replacedTag = tag;
}

void DrawBatches::Add(const Mesh& mesh, const Material& material, const Matrix4& toWorld,
                      const Properties* own, Texture* picture) {
    if (mesh.m_triangles.empty()) return;
    Check(mesh);
    TakeLook(material, own, picture);
    if (!m_look.shader) return;

    const size_t count = mesh.m_positions.size();
    const size_t extras = static_cast<size_t>(m_look.shader->Extras());
    const size_t size = kPlainSize + 4 * extras;
    if (m_streams.size() <= extras) m_streams.resize(extras + 1);
    Stream& stream = m_streams[extras];
    if (stream.data.size() < stream.used + count * size)
        stream.data.resize(std::max(stream.data.size() * 2, stream.used + count * size));
    float* const vertices = stream.data.data() + stream.used;

    Bounds bounds{Vector3(INFINITY), Vector3(-INFINITY)};
    float* to = vertices;
    for (const Vector3& position : mesh.m_positions) {
        const Vector3 world(toWorld[0] * position.x + toWorld[1] * position.y + toWorld[2] * position.z +
                            toWorld[3]);
        std::memcpy(to, &world, sizeof world);
        bounds.Add(world);
        to += size;
    }
    constexpr float kFar = 1000;
    const bool isSigned = m_signatures.size() < m_signed;
    const Cells cells = CellsOf(bounds, isSigned && !mesh.m_moves ? kFar : 0);
    if (cells.IsEmpty()) return;

    const ShaderCode::Colors colors = m_look.shader->colors;
    const bool areTints =
        mesh.m_colorsAreTints ? colors != ShaderCode::Colors::Values : colors == ShaderCode::Colors::Tints;
    const Color plainTint = m_look.shader->blend == ShaderCode::Blend::Opaque
                                ? m_look.tint
                                : m_look.tint * Color{1, 1, 1, m_opacity};
    const Color tint = areTints ? plainTint * Color{2, 2, 2, 1} : plainTint;
    to = vertices;
    for (size_t i = 0; i < count; ++i, to += size) {
        Vertex vertex;
        std::memcpy(&vertex.position, to, sizeof vertex.position);
        const Vector2 uv = mesh.m_uvs.empty() ? Vector2(0) : mesh.m_uvs[i];
        vertex.uv = uv * Vector2(m_look.place) + Vector2(m_look.place.z, m_look.place.w);
        const Color color = mesh.m_colors.empty() ? plainTint : mesh.m_colors[i] * tint;
        vertex.color = {color.r, color.g, color.b, color.a};
        vertex.units = {0, 1, 2, 3};
        std::memcpy(to, &vertex, sizeof vertex);
    }
    size_t place = kPlainSize;
    for (const ShaderCode::Channel channel : m_look.shader->channels) {
        WriteChannel(vertices + place, size, mesh, channel);
        place += 4;
    }
    for (size_t i = 0; place < size; ++i, place += 4)
        WriteVectors(vertices + place, size, count, [&](size_t) { return m_look.values[i]; });

    if (isSigned) m_signatures.push_back(SignatureOf(mesh, {vertices, count * size}));
    if (m_added++ == m_apart) m_apartBatches = m_batchCount;
    // What is kept as a picture reaches beyond the view.
    if (isSigned && m_added > m_apart && CellsOf(bounds, 0).IsEmpty()) return;
    Batch& batch = FindBatch(cells, Shrinks(mesh, toWorld));
    if (batch.texturePerVertex) WriteUnits(batch, vertices, count, size);

    const uint32_t first = static_cast<uint32_t>(stream.used / size);
    for (const uint32_t index : mesh.m_triangles)
        batch.triangles.push_back(first + index);
    m_triangles += static_cast<int>(mesh.m_triangles.size() / 3);
    stream.used += count * size;
}

void DrawBatches::WriteUnits(const Batch& batch, float* to, size_t count, size_t stride) const {
    std::array<uint8_t, 4> units{};
    for (size_t i = 0; i < m_look.shader->textures.size(); ++i) {
        const auto found = std::find(batch.textures.begin(), batch.textures.end(), m_look.textures[i]);
        units[i] = static_cast<uint8_t>(found - batch.textures.begin());
    }
    to += offsetof(Vertex, units) / sizeof(float);
    for (size_t i = 0; i < count; ++i, to += stride)
        std::memcpy(to, &units, sizeof units);
}

size_t DrawBatches::SignatureOf(const Mesh& mesh, std::span<const float> vertices) const {
    std::array<uint64_t, ShaderCode::kMaxTextures> pictures{};
    for (size_t i = 0; i < m_look.shader->textures.size(); ++i)
        pictures[i] = m_look.textures[i] ? m_look.textures[i]->Version() : 0;
    size_t signature = std::hash<const void*>()(m_look.shader);
    Matrix4 toScreen = m_toScreen;
    toScreen[3] -= Vector4(Origin(), 0, 0);
    AddTo(signature, std::span(&toScreen, 1));
    AddTo(signature, std::span(&m_pixels, 1));
    AddTo(signature, std::span(&m_opacity, 1));
    AddTo(signature, vertices);
    AddTo(signature, std::span(mesh.m_triangles));
    AddTo(signature, std::span(m_look.values));
    AddTo(signature, std::span(pictures));
    return signature;
}

void DrawBatches::TakeLook(const Material& material, const Properties* own, Texture* picture) {
    const Shader* shader = material.GetShader();
    if (own && own->IsEmpty()) own = nullptr;
    const LookKey key{&material, own,    material.m_properties.Version(), own ? own->Version() : 0,
                      shader,    picture};
    if (key == m_lookKey) return;
    m_lookKey = key;
    m_look.shader = shader ? shader->Code() : nullptr;
    if (m_look.shader && m_replacement) {
        const bool replaced = m_look.shader->Tag(m_replacedTag) == m_replacement->Tag(m_replacedTag);
        m_look.shader = replaced ? m_replacement : nullptr;
    }
    if (!m_look.shader) return;

    for (size_t i = 0; i < m_look.shader->textures.size(); ++i) {
        const PropertyId id = m_look.shader->textures[i];
        Texture* texture = own ? own->GetTexture(id) : nullptr;
        if (!texture && id == PropertyId::MainTexture()) texture = picture;
        if (!texture) texture = material.m_properties.GetTexture(id);
        m_look.textures[i] = texture;
        // What was destroyed shows nothing, unlike what was never set.
        if (texture && texture->IsRetired()) {
            m_look.shader = nullptr;
            return;
        }
    }
    const Vector4* place = Find(PropertyId::MainPlace(), material, own);
    m_look.place = place ? *place : Vector4(1, 1, 0, 0);
    const Vector4* tint = Find(PropertyId::MainColor(), material, own);
    m_look.tint = tint ? Color{tint->x, tint->y, tint->z, tint->w} : kWhite;
    m_look.isPlain = true;
    m_look.values.assign(static_cast<size_t>(m_look.shader->vectors), Vector4(0));
    for (const ShaderCode::Value& value : m_look.shader->values) {
        const Vector4* found = Find(value.id, material, own);
        const Vector4& now = found ? *found : value.fallback;
        Vector4& to = m_look.values[static_cast<size_t>(value.vector)];
        if (value.component < 0) {
            to = now;
        } else {
            to[value.component] = now.x;
            m_look.isPlain &= now.x == value.fallback.x;
        }
    }
}

DrawBatches::Cells DrawBatches::CellsOf(const Bounds& world, float outside) const {
    const Vector3 size = world.Size();
    const Vector4 start = m_toView * Vector4(world.min, 1);
    const Vector4 x = m_toView[0] * size.x, y = m_toView[1] * size.y, z = m_toView[2] * size.z;
    Vector2 low(INFINITY), high(-INFINITY);
    for (const Vector4& point : {start, start + x, start + y, start + x + y, start + z, start + x + z,
                                 start + y + z, start + x + y + z}) {
        if (point.w <= 0) {  // partly behind the camera: it may reach anywhere
            low = Vector2(-1);
            high = Vector2(1);
            break;
        }
        const Vector2 seen = Vector2(point) / point.w;
        low = glm::min(low, seen);
        high = glm::max(high, seen);
    }
    // Written so that what isn't a number is outside.
    const float edge = 1 + outside;
    if (!(low.x <= edge && low.y <= edge && high.x >= -edge && high.y >= -edge)) return {};
    const auto cell = [](float place) {
        return static_cast<int>(std::clamp((place + 1) * 0.5f * kGrid, 0.0f, kGrid - 1.0f));
    };
    const int left = cell(low.x), right = cell(high.x);
    Cells cells;
    cells.columns = (~uint64_t{0} >> (kGrid - 1 - (right - left))) << left;
    cells.bottom = cell(low.y);
    cells.top = cell(high.y);
    return cells;
}

bool DrawBatches::Cells::IsSmall() const {
    return std::popcount(columns) * (top - bottom + 1) <= kSmall;
}

bool DrawBatches::Shrinks(const Mesh& mesh, const Matrix4& toWorld) const {
    const Texture* texture = m_look.shader->textures.empty() ? nullptr : m_look.textures[0];
    if (!texture || texture->GetSmallerVersions() == SmallerVersions::None || mesh.m_uvs.empty())
        return false;
    // The first triangle speaks for all.
    Vector2 seen[3], shown[3];
    for (size_t i = 0; i < 3; ++i) {
        const uint32_t corner = mesh.m_triangles[i];
        const Vector4 point = m_toView * (toWorld * Vector4(mesh.m_positions[corner], 1));
        seen[i] = Vector2(point) / point.w * 0.5f * m_pixels;
        shown[i] = mesh.m_uvs[corner] * Vector2(m_look.place) * Vector2(texture->Width(), texture->Height());
    }
    const auto area = [](const Vector2(&p)[3]) {
        const Vector2 a = p[1] - p[0], b = p[2] - p[0];
        return std::abs(a.x * b.y - a.y * b.x);
    };
    return area(shown) > 1.5f * 1.5f * area(seen);
}

DrawBatches::Batch& DrawBatches::FindBatch(const Cells& cells, bool shrinks) {
    const bool small = cells.IsSmall();
    const float opacity = m_look.shader->blend == ShaderCode::Blend::Opaque ? m_opacity : 1;
    Batch* found = nullptr;
    for (size_t back = 1; back <= std::min(m_batchCount - m_apartBatches, kLookBack); ++back) {
        Batch& batch = m_batches[m_batchCount - back];
        if (batch.shader == m_look.shader && batch.shrinks == shrinks && batch.opacity == opacity &&
            (!batch.shader->valuesPerDraw || batch.values == m_look.values) && TakesTextures(batch, small)) {
            found = &batch;
            break;
        }
        bool touches = false;
        for (int row = cells.bottom; row <= cells.top && !touches; ++row)
            touches = batch.touched[static_cast<size_t>(row)] & cells.columns;
        if (touches) break;
    }
    if (!found) {
        if (m_batchCount == m_batches.size()) m_batches.emplace_back();
        found = &m_batches[m_batchCount++];
        found->shader = m_look.shader;
        found->textures = {};
        found->textureCount = static_cast<int>(m_look.shader->textures.size());
        std::copy_n(m_look.textures.begin(), found->textureCount, found->textures.begin());
        if (found->shader->valuesPerDraw) found->values = m_look.values;
        found->texturePerVertex = false;
        found->isPlain = true;
        found->onlySmall = true;
        found->shrinks = shrinks;
        found->opacity = opacity;
        found->touched = {};
        found->triangles.clear();
    }
    found->onlySmall &= small;
    found->isPlain &= m_look.isPlain;
    for (int row = cells.bottom; row <= cells.top; ++row)
        found->touched[static_cast<size_t>(row)] |= cells.columns;
    return *found;
}

bool DrawBatches::TakesTextures(Batch& batch, bool small) const {
    const auto begin = m_look.textures.begin(),
               end = begin + static_cast<ptrdiff_t>(m_look.shader->textures.size());
    if (!batch.texturePerVertex && std::equal(begin, end, batch.textures.begin())) return true;
    // To choose among textures costs the software renderer a seventh of the time for each pixel.
    if (!small || !batch.onlySmall) return false;
    std::array<Texture*, ShaderCode::kMaxUnits> textures = batch.textures;
    int count = batch.textureCount;
    for (auto texture = begin; texture != end; ++texture) {
        const auto known = textures.begin() + count;
        if (std::find(textures.begin(), known, *texture) != known) continue;
        if (count == ShaderCode::kMaxUnits) return false;
        textures[static_cast<size_t>(count++)] = *texture;
    }
    for (int i = 1; i < count; ++i) {
        if (KindOf(textures[static_cast<size_t>(i)]) != KindOf(textures[0])) return false;
    }
    batch.textures = textures;
    batch.textureCount = count;
    batch.texturePerVertex = true;
    return true;
}

// --- Drawing

namespace {

void SetBlend(ShaderCode::Blend blend, float opacity) {
    if (blend == ShaderCode::Blend::Opaque && opacity == 1) {
        glDisable(GL_BLEND);
        return;
    }
    glEnable(GL_BLEND);
    if (blend == ShaderCode::Blend::Opaque) {
        glBlendColor(0, 0, 0, opacity);
        glBlendFunc(GL_CONSTANT_ALPHA, GL_ONE_MINUS_CONSTANT_ALPHA);
        return;
    }
    glBlendFunc(blend == ShaderCode::Blend::Multiply ? GL_DST_COLOR : GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
}

void Describe(size_t extras) {
    const GLsizei stride = static_cast<GLsizei>(sizeof(Vertex) + extras * sizeof(Vector4));
    const auto at = [](size_t offset) { return reinterpret_cast<const void*>(offset); };
    glVertexAttribPointer(0, 3, GL_FLOAT, GL_FALSE, stride, at(offsetof(Vertex, position)));
    glVertexAttribPointer(1, 2, GL_FLOAT, GL_FALSE, stride, at(offsetof(Vertex, uv)));
    glVertexAttribPointer(2, 4, GL_FLOAT, GL_FALSE, stride, at(offsetof(Vertex, color)));
    glVertexAttribPointer(3, 4, GL_UNSIGNED_BYTE, GL_FALSE, stride, at(offsetof(Vertex, units)));
    for (GLuint i = 0; i < 4 + extras; ++i) {
        glEnableVertexAttribArray(i);
        if (i >= 4)
            glVertexAttribPointer(i, 4, GL_FLOAT, GL_FALSE, stride, at(sizeof(Vertex) + (i - 4) * 16));
    }
    for (GLuint i = static_cast<GLuint>(4 + extras); i < 16; ++i)
        glDisableVertexAttribArray(i);
}

}  // namespace

void DrawBatches::Draw(Part part, Vector2 share) {
    // What is to be drawn apart may not have come at all.
    const size_t apart = m_added > m_apart ? m_apartBatches : m_batchCount;
    const size_t from = part == Part::Rest ? apart : 0, to = part == Part::Apart ? apart : m_batchCount;
    if (from == to) return;
    SendToDevice();
    std::vector<Texture*> pictures;
    for (const Batch& batch : std::span(m_batches).subspan(from, to - from))
        for (Texture* picture : std::span(batch.textures).first(static_cast<size_t>(batch.textureCount)))
            if (picture && !picture->IsOnDevice()) pictures.push_back(picture);
    Texture::DecodeTogether(std::move(pictures));

    Matrix4 toShare(1);
    toShare[0][0] = share.x;
    toShare[1][1] = share.y;
    const Matrix4 toScreen = toShare * m_toScreen;
    size_t place = 0, described = SIZE_MAX;
    for (size_t i = 0; i < m_batchCount; ++i) {
        const Batch& batch = m_batches[i];
        const size_t first = place;
        place += batch.triangles.size();
        if (i < from || i >= to) continue;
        const ShaderCode::Program& program = batch.shader->ProgramFor(batch.texturePerVertex, batch.isPlain);
        if (program.toScreen < 0) continue;
        const size_t extras = static_cast<size_t>(batch.shader->Extras());
        if (extras != described) {
            glBindBuffer(GL_ARRAY_BUFFER, m_streams[extras].buffer.Id());
            Describe(extras);
            described = extras;
        }
        // Where each vertex has its own texture, all units are filled, so that none differs in kind.
        const int units = batch.texturePerVertex ? ShaderCode::kMaxUnits : batch.textureCount;
        for (int unit = 0; unit < units; ++unit)
            Device::BindTexture(unit,
                                batch.textures[static_cast<size_t>(unit < batch.textureCount ? unit : 0)],
                                batch.shrinks);
        glUseProgram(program.id);
        glUniformMatrix4fv(program.toScreen, 1, GL_FALSE, &toScreen[0][0]);
        if (program.values >= 0)
            glUniform4fv(program.values, static_cast<GLsizei>(batch.values.size()), &batch.values[0].x);
        SetBlend(batch.shader->blend, batch.opacity);
        glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(batch.triangles.size()), GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>(first * 4));
        ++m_draws;
    }
}

void DrawBatches::SendToDevice() {
    const auto bind = [](DeviceObject& buffer, GLenum kind) {
        glBindBuffer(kind, buffer.Id() ? buffer.Id() : buffer.Make(DeviceObject::Kind::Buffer));
    };
    size_t indices = 0;
    for (size_t i = 0; i < m_batchCount; ++i)
        indices += m_batches[i].triangles.size();
    bind(m_indexBuffer, GL_ELEMENT_ARRAY_BUFFER);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(indices * 4), nullptr, GL_STREAM_DRAW);
    size_t place = 0;
    for (size_t i = 0; i < m_batchCount; ++i) {
        const std::vector<uint32_t>& triangles = m_batches[i].triangles;
        glBufferSubData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLintptr>(place * 4),
                        static_cast<GLsizeiptr>(triangles.size() * 4), triangles.data());
        place += triangles.size();
    }
    for (Stream& stream : m_streams) {
        if (stream.used == 0) continue;
        bind(stream.buffer, GL_ARRAY_BUFFER);
        glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(stream.used * sizeof(float)),
                     stream.data.data(), GL_STREAM_DRAW);
    }
}

}  // namespace Engine
