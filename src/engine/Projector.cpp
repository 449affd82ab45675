/*
 * Draws a picture onto meshes by cutting their triangles to the box that the picture fills.
 * Enabled projectors are in a shared list, which ThrowOnto walks for each mesh, passing over those
 * that the camera's or the renderer's layer rules out. Throw then moves the triangles into the
 * box's space, cuts them there and adds what is left to the draw list.
 */
#include "engine/Projector.h"

#include "engine/Camera.h"
#include "engine/Template.h"

namespace Engine {

namespace {

// The list doesn't own its entries: OnDisabled has to take out what OnEnabled put in, or ThrowOnto
// would follow a dangling pointer.
std::vector<Projector*>& WorkingProjectors() {
    static std::vector<Projector*> projectors;
    return projectors;
}

/// Cuts a convex shape down to the part where one coordinate is at least 0, or at most 1.
void Cut(std::vector<Vector3>& shape, int axis, bool above) {
    const auto inside = [&](const Vector3& point) { return above ? 1 - point[axis] : point[axis]; };
    std::vector<Vector3> kept;
    for (size_t i = 0; i < shape.size(); ++i) {
        const Vector3& from = shape[i];
        const Vector3& to = shape[(i + 1) % shape.size()];
        const float start = inside(from), end = inside(to);
        if (start >= 0) kept.push_back(from);
        // An edge that changes sides gets a new corner on the border. From x = -1 to x = 3 with
        // the lower limit, the share is -1 / (-1 - 3) = 0.25, which is x = 0. A corner exactly on
        // the border gives a product of 0 and isn't added twice.
        if (start * end < 0) kept.push_back(glm::mix(from, to, start / (start - end)));
    }
    shape = std::move(kept);
}

}  // namespace

void Projector::OnEnabled() {
    WorkingProjectors().push_back(this);
}

void Projector::OnDisabled() {
    std::erase(WorkingProjectors(), this);
}

void Projector::ReadFields(const TemplateFields& fields) {
    fields.Read("material", m_material);
    fields.Read("size", m_size);
    fields.Read("near", m_near);
    fields.Read("far", m_far);
}

void Projector::ThrowOnto(const Mesh& mesh, const Renderer& renderer, DrawList& list) {
    for (const Projector* projector : WorkingProjectors()) {
        if (!(list.For().m_layers >> projector->Owner()->Layer() & 1)) continue;
        if (projector->m_ignoredLayers >> renderer.Owner()->Layer() & 1) continue;
        projector->Throw(mesh, renderer.Owner()->ToWorld(), list);
    }
}

void Projector::Throw(const Mesh& mesh, const Matrix4& toWorld, DrawList& list) const {
    const Material* material = Alive(m_material);
    // A box without volume has no inverse, which toBox needs below.
    if (!material || m_size <= 0 || m_far <= m_near) return;

    // The picture's box is the one from 0 to 1, so that x and y there are texture coordinates.
    const Quaternion rotation = Owner()->Rotation();
    Matrix4 fromBox = glm::mat4_cast(rotation);
    fromBox[0] *= m_size * 2;
    fromBox[1] *= m_size * 2;
    fromBox[2] *= m_far - m_near;
    fromBox[3] = Vector4(Owner()->Position() + rotation * Vector3(-m_size, -m_size, m_near), 1);
    const Matrix4 toBox = glm::inverse(fromBox) * toWorld;

    Mesh part;
    std::vector<Vector3> shape;
    for (size_t i = 0; i + 2 < mesh.m_triangles.size(); i += 3) {
        shape.clear();
        for (size_t corner = i; corner < i + 3; ++corner)
            shape.emplace_back(toBox * Vector4(mesh.m_positions[mesh.m_triangles[corner]], 1));
        // Sides 0 and 1 cut x at 0 and at 1, sides 2 and 3 cut y, sides 4 and 5 cut z.
        for (int side = 0; side < 6 && !shape.empty(); ++side)
            Cut(shape, side / 2, side % 2);
        const uint32_t first = static_cast<uint32_t>(part.m_positions.size());
        for (const Vector3& point : shape) {
            part.m_positions.push_back(point);
            part.m_uvs.emplace_back(point);
        }
        // The cut shape stays convex, so a fan from its first corner fills it: four corners give 0
        // 1 2 and 0 2 3. Fewer than three give nothing.
        for (uint32_t corner = 2; corner < shape.size(); ++corner)
            part.m_triangles.insert(part.m_triangles.end(), {first, first + corner - 1, first + corner});
    }
    // The corners are still in the box's space, so fromBox serves as the transform to the world.
    list.Add(part, *material, fromBox);
}

}  // namespace Engine
