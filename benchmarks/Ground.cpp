#include "benchmarks/Ratio.h"
#include "benchmarks/RunningFramework.h"
#include "native/LibTessWrapper.h"
#include "physics/ChipmunkProS.h"
#include "tools/AutoGeometryManager.h"
#include "tools/ground/Outlines.h"

using namespace Corbeline;
using namespace ChipmunkProWrapper;

namespace {

constexpr int kWidth = 51, kHeight = 29, kDabs = 60;

/// There and back over the field, with hills and caves on the way.
Vector2 PlaceOf(int dab) {
    return {static_cast<float>(dab % 30) * 1.5f - 22, static_cast<float>(dab % 7) - 3};
}

/// A stroke with its tiles built anew after each dab, as an editor's frames do it.
void PaintStroke(AutoGeometryLayer& layer, const Brush& brush, AGDrawMode mode) {
    for (int dab = 0; dab < kDabs; ++dab) {
        layer.PaintWithBrush(brush, PlaceOf(dab), mode, true);
        layer.Update();
    }
    EntityManager::Update();
    Engine::Scene::DestroyMarked();
    EndFrame();
}

/// What the libraries do for the same tiles: find their outlines, fill them, make segments of them.
class Libraries {
  public:
    Libraries() : m_body(ucpAddStaticBody(-1)) {
        m_cache.SetMarchProperties(false, 0.1f);
        m_cache.SetTileOffset({-4.5f, -5.5f});  // as on a field of this size
    }

    void Stroke(const Brush& brush, AGDrawMode mode) {
        for (int dab = 0; dab < kDabs; ++dab) {
            const std::optional<cpBB> changed =
                Paint(m_mask, brush, PlaceOf(dab) + Vector2(kWidth, kHeight) * 0.5f, mode, true);
            if (!changed) continue;
            m_cache.MarkDirtyRect(*changed);
            m_cache.EnsureRect(*changed);
            for (const CachedTile* tile : m_cache.TakeDirtyTiles())
                Build(*tile);
        }
    }

  private:
    void Build(const CachedTile& tile) {
        std::vector<std::vector<Vector3>> outlines;
        std::vector<ucpShapeId> shapes;
        for (const AutoGeometryWrapper::Polyline& line : tile.polylines) {
            std::vector<Vector3>& outline = outlines.emplace_back();
            for (size_t i = 0; i < line.vertices.size(); ++i) {
                outline.emplace_back(line.vertices[i], 0);
                if (i == 0) continue;
                shapes.push_back(ucpSegmentShapeNew(m_body, line.vertices[i - 1], line.vertices[i], 0.5f, 2));
                ucpSpaceAddShape(shapes.back());
            }
        }
        LibTessWrapper::tessTesselate(outlines);
        for (const ucpShapeId shape : shapes)
            ucpRemoveShape(shape);
    }

    Mask m_mask{kWidth, kHeight};
    AutoGeometryWrapper::BasicTileCache m_cache{
        m_mask.bytes, kWidth, {0.5f, 0.5f, kWidth - 0.5f, kHeight - 0.5f}, 10, 5};
    ucpBodyId m_body;
};

/// Each stroke takes away what the one before it has added.
AGDrawMode Next(AGDrawMode& mode) {
    return mode = mode == AGDrawMode::ADD ? AGDrawMode::SUB : AGDrawMode::ADD;
}

const bool g_strokes = CompareTimes("ground_stroke", [] {
    StartFramework();
    ChipmunkProS::Initialize();
    const Ref<AutoGeometryLayer> layer =
        New<AutoGeometryLayer>(New<AutoGeometryElement>(), Mask(kWidth, kHeight));
    const auto libraries = std::make_shared<Libraries>();
    const Brush brush(6, false, 0.9f, 0.5f);
    return Contest{
        .measured = [=, mode = AGDrawMode::SUB]() mutable { PaintStroke(*layer, brush, Next(mode)); },
        .baseline = [=, mode = AGDrawMode::SUB]() mutable { libraries->Stroke(brush, Next(mode)); }};
});

}  // namespace
