#pragma once

#include <array>
#include <deque>
#include <span>
#include <vector>

#include "engine/Device.h"
#include "engine/Renderer.h"
#include "engine/ShaderCode.h"

namespace Engine {

/// Takes meshes in the order in which they lie over each other, and draws them with as few calls as give the
/// same picture.
///
/// A mesh joins an earlier draw with the same shader when nothing that was added in between touches it on the
/// screen. Values of materials travel with the vertices, and small things may also share a draw with other
/// textures.
class DrawBatches final : public DrawList {
  public:
    /// Begins anew. `toView` leads from the world to the view's -1 to 1, `toTarget` from there to the
    /// target's; `pixels` is the view's size.
    void Begin(const Camera* camera, const Matrix4& toView, const Matrix4& toTarget, Vector2 pixels);
    /// Draws all with one shader, and only what has a shader with the same value for the tag.
    void ReplaceShaders(const ShaderCode* shader, std::string_view tag);

    /// Fades all that is added from now on.
    void SetOpacity(float opacity) { m_opacity = opacity; }
    void Add(const Mesh& mesh, const Material& material, const Matrix4& toWorld,
             const Properties* own = nullptr, Texture* picture = nullptr) override;
    const Camera& For() const override { return *m_camera; }

    /// The first things that are added share no draw with later ones, so that they can be drawn apart.
    void SetApart(size_t count) {
        m_apart = count;
        m_signed = 2 * count + 64;
    }
    /// One for each of the things that are set apart, and some more, wherever they are. Those with the same
    /// signatures in the same order give the same picture, which may be shifted: see Origin().
    const std::vector<size_t>& Signatures() const { return m_signatures; }
    /// Where a flat view shows the world's origin, as -1 to 1 on the target.
    Vector2 Origin() const { return m_isFlat ? Vector2(m_toScreen[3]) : Vector2(0); }

    /// Draws what was added into the bound framebuffer. The view takes a share of it, around its middle.
    enum class Part { All, Apart, Rest };
    void Draw(Part part = Part::All, Vector2 share = Vector2(1));

    int Draws() const { return m_draws; }
    int Triangles() const { return m_triangles; }

  private:
    /// What a material and a renderer's own properties come to.
    struct Look {
        const ShaderCode* shader = nullptr;  // none shows nothing
        std::array<Texture*, ShaderCode::kMaxTextures> textures{};
        Vector4 place{1, 1, 0, 0};
        Color tint;
        std::vector<Vector4> values;
        bool isPlain = true;  // see ShaderCode::ProgramFor
    };
    struct LookKey {
        const void *material, *own;
        uint32_t materialVersion, ownVersion;
        const void *shader, *picture;
        bool operator==(const LookKey&) const = default;
    };

    /// The vertices of all shaders that take equally much.
    struct Stream {
        std::vector<float> data;
        size_t used = 0;  // floats
        DeviceObject buffer;
    };

    /// The part of the view that something may touch, in a grid.
    struct Cells {
        uint64_t columns = 0;
        int bottom = 0, top = 0;  // rows from bottom to top, both included
        bool IsEmpty() const { return columns == 0; }
        bool IsSmall() const;
    };

    struct Batch {
        const ShaderCode* shader;
        std::array<Texture*, ShaderCode::kMaxUnits> textures{};
        int textureCount = 0;
        std::vector<Vector4> values;  // only for shaders that take them once for each draw
        /// The textures differ between vertices; else they stand in the order of the shader's.
        bool texturePerVertex = false;
        bool isPlain = true;
        bool onlySmall = true;
        bool shrinks = false;
        float opacity = 1;  // of opaque shaders, which write no alpha
        std::array<uint64_t, 64> touched{};
        std::vector<uint32_t> triangles;
    };

    size_t SignatureOf(const Mesh& mesh, std::span<const float> vertices) const;
    void WriteUnits(const Batch& batch, float* to, size_t count, size_t stride) const;
    void TakeLook(const Material& material, const Properties* own, Texture* picture);
    /// None for what lies farther outside of the view than that. What is nearer counts as at its edge.
    Cells CellsOf(const Bounds& world, float outside) const;
    Batch& FindBatch(const Cells& cells, bool shrinks);
    /// Whether a mesh shows its texture at less than two thirds of its size.
    bool Shrinks(const Mesh& mesh, const Matrix4& toWorld) const;
    bool TakesTextures(Batch& batch, bool small) const;
    /// All triangles and vertices.
    void SendToDevice();

    const Camera* m_camera = nullptr;
    Matrix4 m_toView{1}, m_toScreen{1};
    bool m_isFlat = true;  // moving it moves all that it shows alike
    Vector2 m_pixels{1};
    const ShaderCode* m_replacement = nullptr;
    std::string m_replacedTag;

    float m_opacity = 1;
    Look m_look;
    LookKey m_lookKey{};
    std::deque<Stream> m_streams;  // by the vectors that their vertices carry beyond the plain ones
    std::vector<Batch> m_batches;  // the first m_batchCount of them; the others keep their memory for later
    size_t m_batchCount = 0;
    size_t m_added = 0, m_apart = 0, m_apartBatches = 0, m_signed = 0;
    std::vector<size_t> m_signatures;
    int m_triangles = 0, m_draws = 0;
    DeviceObject m_indexBuffer;
};

}  // namespace Engine
