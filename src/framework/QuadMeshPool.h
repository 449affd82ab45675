#pragma once

#include "base/Maths.h"
#include "base/Object.h"

namespace Engine {
class Mesh;
}

namespace Framework::Core::Systems {

struct Rectangle {
    Vector2 center{0};
    /// From the middle to the sides.
    Vector2 size{0};
};

/// Quads for code that needs many for a short time.
class QuadMeshPool {
  public:
    static void Initialize();
    static void Shutdown();

    /// The quad that was returned last, or a new one. Corners go from the bottom left clockwise.
    static Engine::Mesh* GetQuadMesh(Vector2 _meshSize, Rectangle _uvRect, Color _vertexColor);
    static void ReturnMesh(Engine::Mesh* _mesh);
};

}  // namespace Framework::Core::Systems
