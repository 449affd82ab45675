#pragma once

#include "engine/Material.h"
#include "engine/Mesh.h"
#include "engine/SceneObject.h"
#include "engine/Sprite.h"

namespace Engine {

/// Takes the meshes that one renderer shows to one camera, in the order in which they are added.
class DrawList {
  public:
    /// The mesh may be changed or dropped right after the call. `own` wins over the material's properties,
    /// and so does `picture` over its main texture.
    virtual void Add(const Mesh& mesh, const Material& material, const Matrix4& toWorld,
                     const Properties* own = nullptr, Texture* picture = nullptr) = 0;
    /// The camera that looks.
    virtual const Camera& For() const = 0;

  protected:
    ~DrawList() = default;
};

/// Whatever shows up in pictures. A camera draws renderers by sorting order, then from far to near along its
/// forward axis, then in the order in which their objects were made, then in the order in which they were
/// made.
class Renderer : public Component {
  public:
    int m_sortingOrder = 0;

    /// The material shared with others that use it.
    Material* SharedMaterial() const { return m_material; }
    void SetSharedMaterial(Material* material) {
        m_material = material;
        m_materialIsOwn = false;
    }

    /// A material of this renderer's own: the first call copies the shared one and adds " (Instance)" to its
    /// name. Who destroys a renderer also destroys materials whose names contain "Instance" or "Clone".
    Material* OwnMaterial();

    /// Values of this renderer alone, over those of the material.
    Properties& OwnProperties() { return m_properties; }

    /// The box around all that is shown, in the world.
    virtual Bounds WorldBounds() const = 0;

    virtual void Draw(DrawList& list) = 0;

    uint64_t CreationOrder() const { return m_creationOrder; }
    /// Those that cameras look at, in any order.
    static const std::vector<Renderer*>& Working();

  protected:
    Renderer();
    Renderer(const Renderer& other);
    void OnEnabled() override;   // joins those that cameras look at
    void OnDisabled() override;  // leaves them
    /// The sorting order and the material; subclasses call it and read their own.
    void ReadFields(const TemplateFields& fields) override;

    Ref<Material> m_material;
    Properties m_properties;

  private:
    uint64_t m_creationOrder;
    size_t m_workingIndex = 0;
    bool m_materialIsOwn = false;
};

/// Shows a mesh.
class MeshRenderer final : public Renderer {
  public:
    COMPONENT(MeshRenderer)
    MeshRenderer() = default;
    MeshRenderer(const MeshRenderer& other) : Renderer(other), m_mesh(other.m_mesh) {}

    /// The one that was set; a copied renderer shares it with the original.
    Mesh* GetMesh() const { return m_mesh; }
    void SetMesh(Mesh* mesh) {
        m_mesh = mesh;
        m_meshIsOwn = true;
    }
    /// A mesh of this renderer's own, to change or destroy: a copied renderer first copies the shared one.
    Mesh* OwnMesh();

    Bounds WorldBounds() const override;
    void Draw(DrawList& list) override;

  private:
    void ReadFields(const TemplateFields& fields) override;
    Ref<Mesh> m_mesh;
    bool m_meshIsOwn = false;
};

/// Shows a sprite at its size in the world.
class SpriteRenderer final : public Renderer {
  public:
    COMPONENT(SpriteRenderer)
    /// Sliced stretches the middle, tiled repeats it.
    enum class Mode { Simple, Sliced, Tiled };

    Ref<Sprite> m_sprite;
    Color m_color = kWhite;
    bool m_flipX = false, m_flipY = false;
    Mode m_mode = Mode::Simple;
    /// Sliced and tiled only: the size to fill, and the borders that keep theirs (left, bottom, right, top,
    /// in pixels).
    Vector2 m_size{1, 1};
    Vector4 m_borders{0};

    Bounds WorldBounds() const override;
    void Draw(DrawList& list) override;

  private:
    void OnCreated() override;
    void ReadFields(const TemplateFields& fields) override;
    /// The corner nearest to the bottom left, and the size, before flipping.
    Rect Area() const;

    Ref<Mesh> m_mesh;
};

}  // namespace Engine
