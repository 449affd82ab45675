#include "engine/Camera.h"
#include "engine/Material.h"
#include "engine/Mesh.h"
#include "engine/Resources.h"
#include "engine/SceneObject.h"
#include "framework/Entity.h"
#include "framework/PrefabS.h"
#include "framework/TransformS.h"
#include "ui/draw/DebugDraw.h"

using Engine::Camera;
using Engine::Mesh;

namespace {

constexpr const char* kName = "DebugDraw";

/// Lines that belong together are one mesh.
class Lines {
  public:
    void Add(Vector3 from, Vector3 to) {
        const Vector2 along(to - from);
        if (along == Vector2(0)) return;
        const Vector3 aside(glm::normalize(Vector2(-along.y, along.x)) * DebugDraw::m_lineWidth / 2.0f, 0);
        const uint32_t first = static_cast<uint32_t>(m_mesh->m_positions.size());
        for (const Vector3 corner : {from - aside, from + aside, to + aside, to - aside})
            m_mesh->m_positions.push_back(corner);
        for (const uint32_t corner : {0, 1, 2, 0, 2, 3})
            m_mesh->m_triangles.push_back(first + corner);
    }

    void Show(const Camera* camera, TransformC* tc) {
        if (m_mesh->m_triangles.empty()) return;
        m_mesh->m_colors.assign(m_mesh->m_positions.size(), DebugDraw::defaultColor);
        PrefabS::AddMeshComponent(tc, Vector3(0), m_mesh,
                                  Engine::Resources::Load<Engine::Material>("Framework/SolidMat"), camera)
            ->m_name = kName;
    }

  private:
    Ref<Mesh> m_mesh = New<Mesh>(kName);
};

void AddCircle(Lines& lines, Vector3 center, float radius, bool hasMarker, int segments, bool isDashed) {
    const Points circle = DebugDraw::GetCircle(radius, segments, Vector2(center), true);
    for (size_t i = 1; i < circle.size(); ++i) {
        if (!isDashed || i % 2 == 1) lines.Add({circle[i - 1], center.z}, {circle[i], center.z});
    }
    if (hasMarker) lines.Add(center, center + Vector3(0, radius, 0));
}

bool IsLine(const PrefabC& component, const Camera* camera) {
    return component.m_name == kName && component.p_object &&
           component.p_object->Layer() == camera->Owner()->Layer();
}

}  // namespace

void DebugDraw::CreateLine(const Camera* _camera, TransformC* _tc, Vector3 _start, Vector3 _end) {
    CreatePath(_camera, _tc, {_start, _end}, false);
}

void DebugDraw::CreatePath(const Camera* _camera, TransformC* _tc, const std::vector<Vector3>& _path,
                           bool _close) {
    Lines lines;
    for (size_t i = 1; i < _path.size(); ++i)
        lines.Add(_path[i - 1], _path[i]);
    if (_close && _path.size() > 2) lines.Add(_path.back(), _path.front());
    lines.Show(_camera, _tc);
}

void DebugDraw::DrawVectorArray(const Camera* _camera, TransformC* _tc, const Points& _points) {
    std::vector<Vector3> path;
    for (const Vector2 point : _points)
        path.emplace_back(point, 0);
    CreatePath(_camera, _tc, path, false);
}

void DebugDraw::CreateMesh(const Camera* _camera, TransformC* _tc, const Mesh* _mesh) {
    Lines lines;
    for (size_t i = 0; i + 2 < _mesh->m_triangles.size(); i += 3) {
        for (size_t side = 0; side < 3; ++side)
            lines.Add(_mesh->m_positions.at(_mesh->m_triangles[i + side]),
                      _mesh->m_positions.at(_mesh->m_triangles[i + (side + 1) % 3]));
    }
    lines.Show(_camera, _tc);
}

void DebugDraw::CreateDashedLine(const Camera* _camera, TransformC* _tc, Vector3 _start, Vector3 _end) {
    const float dash = 5 * m_lineWidth, period = 1.5f * dash;
    const float length = glm::distance(Vector2(_start), Vector2(_end));
    const auto placeAt = [&](float way) { return _start + (_end - _start) * std::min(way / length, 1.0f); };
    Lines lines;
    for (float way = 0; way < length; way += period)
        lines.Add(placeAt(way), placeAt(way + dash));
    lines.Show(_camera, _tc);
}

void DebugDraw::CreateBox(const Camera* _camera, TransformC* _tc, Vector3 _pos, float _width, float _height,
                          bool _createAngleMarker) {
    Lines lines;
    const Points corners = GetRect(_width, _height, Vector2(_pos), true);
    for (size_t i = 1; i < corners.size(); ++i)
        lines.Add({corners[i - 1], _pos.z}, {corners[i], _pos.z});
    if (_createAngleMarker) {
        lines.Add(_pos, _pos + Vector3(_width / 4, 0, 0));
        lines.Add(_pos, _pos + Vector3(0, _height / 4, 0));
    }
    lines.Show(_camera, _tc);
}

void DebugDraw::CreateCircle(const Camera* _camera, TransformC* _tc, Vector3 _pos, float _radius,
                             bool _createAngleMarker, int _segments) {
    Lines lines;
    AddCircle(lines, _pos, _radius, _createAngleMarker, _segments, false);
    lines.Show(_camera, _tc);
}

void DebugDraw::CreateDashedCircle(const Camera* _camera, TransformC* _tc, Vector3 _pos, float _radius,
                                   bool _createAngleMarker, int _segments) {
    Lines lines;
    AddCircle(lines, _pos, _radius, _createAngleMarker, _segments, true);
    lines.Show(_camera, _tc);
}

void DebugDraw::Clear(const Camera* _camera) {
    for (IComponent* component : EntityManager::GetComponentsByType(ComponentType::Prefab)) {
        PrefabC* lines = static_cast<PrefabC*>(component);
        if (IsLine(*lines, _camera)) PrefabS::RemoveComponent(lines);
    }
}

void DebugDraw::Clear(const Camera* _camera, TransformC* _tc) {
    for (PrefabC* lines : EntityManager::GetComponentsByEntity<PrefabC>(_tc->p_entity)) {
        if (IsLine(*lines, _camera)) PrefabS::RemoveComponent(lines);
    }
}
