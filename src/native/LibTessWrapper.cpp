/*
 * Fills outlines with triangles by means of the GLU tessellator. The points of all outlines are
 * numbered in one sequence and handed over by number, and the callbacks turn those numbers into
 * the vertices, sources and triangles of the result. All state of a run lives in a Work on the
 * stack, which GLU passes back to each callback.
 */
#include "native/LibTessWrapper.h"

#include <GL/glu.h>

#include "base/Log.h"

namespace {

using Callback = void (*)();

/// What the tessellator's callbacks work on. They name a point by its number, stored in a pointer.
struct Work {
    // Crossings make this grow during the run, which may move its contents; numbers stay valid
    // where pointers wouldn't.
    std::vector<Vector3> points;  // of the outlines, then those where edges cross
    size_t outlinePoints = 0;
    std::vector<int> vertexOf;  // a point's vertex in the result, or -1
    Tessellation result;
    bool failed = false;

    int NearestSource(Vector3 point) const {
        const auto nearer = [&](Vector3 a, Vector3 b) {
            return glm::dot(a - point, a - point) < glm::dot(b - point, b - point);
        };
        // Leaves out the crossings, which have no number that the caller knows. Of equally near
        // points the first wins.
        const auto end = points.begin() + static_cast<ptrdiff_t>(outlinePoints);
        return static_cast<int>(std::min_element(points.begin(), end, nearer) - points.begin());
    }
};

void* ToPointer(size_t point) {
    return reinterpret_cast<void*>(point);
}

void AddCorner(void* data, void* user) {
    Work& work = *static_cast<Work*>(user);
    const size_t point = reinterpret_cast<size_t>(data);
    // A point becomes a vertex at its first use and is shared afterwards, so unused points don't
    // reach the result.
    if (work.vertexOf[point] < 0) {
        work.vertexOf[point] = static_cast<int>(work.result.vertices.size());
        work.result.vertices.push_back(work.points[point]);
        work.result.sources.push_back(point < work.outlinePoints ? static_cast<int>(point)
                                                                 : work.NearestSource(work.points[point]));
    }
    work.result.triangles.push_back(work.vertexOf[point]);
}

void AddCrossing(GLdouble position[3], void* [4], GLfloat[4], void** data, void* user) {
    Work& work = *static_cast<Work*>(user);
    *data = ToPointer(work.points.size());
    // The number given to GLU above is the size before this, and vertexOf must grow in step with
    // the points.
    work.points.emplace_back(position[0], position[1], position[2]);
    work.vertexOf.push_back(-1);
}

void Fail(GLenum, void* user) {
    static_cast<Work*>(user)->failed = true;
}

/// Asking for it makes the tessellator give single triangles instead of strips and fans.
void IgnoreEdge(GLboolean, void*) {}

bool HasFinitePlace(Vector3 point) {
    return std::isfinite(point.x) && std::isfinite(point.y) && std::isfinite(point.z);
}

}  // namespace

namespace LibTessWrapper {

Tessellation tessTesselate(const std::vector<std::vector<Vector3>>& outlines) {
    Work work;
    for (const std::vector<Vector3>& outline : outlines)
        work.points.insert(work.points.end(), outline.begin(), outline.end());
    // Checked before the tessellator exists, so there is nothing to delete on this way out.
    if (!std::all_of(work.points.begin(), work.points.end(), HasFinitePlace)) {
        LogError("An outline with a point that is not finite can't be filled.");
        return {};
    }
    work.outlinePoints = work.points.size();
    work.vertexOf.assign(work.points.size(), -1);

    GLUtesselator* tessellator = gluNewTess();
    gluTessProperty(tessellator, GLU_TESS_WINDING_RULE, GLU_TESS_WINDING_ODD);
    gluTessCallback(tessellator, GLU_TESS_VERTEX_DATA, reinterpret_cast<Callback>(AddCorner));
    gluTessCallback(tessellator, GLU_TESS_COMBINE_DATA, reinterpret_cast<Callback>(AddCrossing));
    // With single triangles alone, each three calls of AddCorner make one triangle and no callback
    // for the start of a shape is needed.
    gluTessCallback(tessellator, GLU_TESS_EDGE_FLAG_DATA, reinterpret_cast<Callback>(IgnoreEdge));
    gluTessCallback(tessellator, GLU_TESS_ERROR_DATA, reinterpret_cast<Callback>(Fail));

    gluTessBeginPolygon(tessellator, &work);
    size_t point = 0;
    for (const std::vector<Vector3>& outline : outlines) {
        gluTessBeginContour(tessellator);
        for (Vector3 corner : outline) {
            GLdouble position[] = {corner.x, corner.y, corner.z};  // copied by the call
            // Counts on across outlines in the order in which the points were gathered: after a
            // square with 0 to 3, the next outline starts at 4.
            gluTessVertex(tessellator, position, ToPointer(point++));
        }
        gluTessEndContour(tessellator);
    }
    gluTessEndPolygon(tessellator);
    gluDeleteTess(tessellator);

    if (work.failed) LogError("An outline can't be filled.");
    // A failure may come after some triangles were made, so the partial result is dropped.
    return work.failed ? Tessellation() : std::move(work.result);
}

}  // namespace LibTessWrapper
