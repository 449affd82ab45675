#pragma once

#include <concepts>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "base/Bytes.h"
#include "base/Maths.h"
#include "base/Random.h"

class DateTime;
struct ObjectId;

namespace Engine {
class Camera;
struct Color32;
class Mesh;
class SceneObject;
class Texture;
}  // namespace Engine

/// Helpers that every part of the game calls. Main thread only.
class ToolBox {
  public:
    // --- Numbers. Floats that differ by 0.0001 or less count as equal.
    static bool IsZero(float f);
    static bool IsLess(float a, float b);
    static bool IsGreater(float a, float b);
    static bool WithingRangeOfValue(float valueToCheck, float valueToCheckAgainst, float accepteableRange);
    static bool IsBetween(float value, float min, float max) { return min <= value && value <= max; }

    /// The upper bound wins when the bounds are crossed.
    template <class T>
    static T limitBetween(T val, std::type_identity_t<T> min, std::type_identity_t<T> max) {
        const T raised = val < min ? min : val;
        return raised > max ? max : raised;
    }
    /// Where the value lies between the bounds, from 0 to 1. Not a number when all three are equal.
    static float getPositionBetween(float val, float min, float max);

    /// Wraps the value around; `maxValue` itself becomes `minValue`.
    static float getRolledValue(std::same_as<float> auto val, float minValue, float maxValue) {
        return RollFloat(val, minValue, maxValue);
    }
    /// Wraps the value around; `maxValue` is the last one.
    static int getRolledValue(std::same_as<int> auto val, int minValue, int maxValue) {
        return RollInt(val, minValue, maxValue);
    }

    // --- Angles, in degrees unless stated.
    /// The same angle from 0 up to 360.
    static float getCappedAngle(float angle);
    /// The shorter way round.
    static float interpolateAngles(float angCur, float angNew, float pos);
    /// In radians, from the x axis.
    static float getAngleFromVector2(Vector2 vec);

    // --- Between points.
    static Vector3 interpolateVector3(Vector3 fromVector, Vector3 toVector, float pos) {
        return fromVector + (toVector - fromVector) * pos;
    }
    /// Slow at both ends.
    static Vector2 CosineInterpolate(float t, Vector2 p1, Vector2 p2);

    // --- Lines and shapes.
    /// To the endless line through l1 and l2.
    static float DistanceFromPointToLine(Vector2 p, Vector2 l1, Vector2 l2);
    static float DistanceFromPointToLine(float pointX, float pointY, Vector2 l1, Vector2 l2) {
        return DistanceFromPointToLine({pointX, pointY}, l1, l2);
    }
    /// The point of the line through A and B that is closest to P; with segmentClamp, of the part between
    /// them.
    static Vector2 GetClosetPoint(Vector2 A, Vector2 B, Vector2 P, bool segmentClamp);
    /// One long, and to the left of somebody who walks from the first point to the second.
    static Vector2 calculateNormal(Vector2 point1, Vector2 point2);

    /// Whether the endless lines cross; where they do is in lastOutDistLine1 and 2, as shares of the way from
    /// each line's first point to its second.
    static bool linesIntersect(Vector2 p11, Vector2 p12, Vector2 p21, Vector2 p22);
    /// Whether the segments cross. Touching with an end doesn't count. With getIntersectionPoint the place is
    /// in lastLineIntersectionPoint.
    static bool lineSegmentsIntersect(Vector2 p11, Vector2 p12, Vector2 p21, Vector2 p22,
                                      bool getIntersectionPoint);
    /// Whether the segments cross or touch; `pos` is set only then.
    static bool DoLinesIntersect(Vector2 l1a, Vector2 l1b, Vector2 l2a, Vector2 l2b, Vector2& pos);
    /// Whether the segment comes that close to the centre; its closest point is in outVector3.
    static bool CircleSegmentIntersect(Vector3 circlePos, float radius, Vector3 segmentP1, Vector3 segmentP2);

    static inline float lastOutDistLine1 = 0, lastOutDistLine2 = 0;
    static inline Vector2 lastLineIntersectionPoint{0};
    static inline Vector3 outVector3{0};

    /// On which side of the line from p2 to p3 the first point lies; 0 on the line.
    static float Sign(Vector2 p1, Vector2 p2, Vector2 p3);
    static bool PointInTriangle(Vector2 pt, Vector2 v1, Vector2 v2, Vector2 v3);
    /// At most 1 inside. The angle is in radians.
    static float PointInsideEllipse(Vector2 p, Vector2 eCenter, Vector2 eRad, float angle);

    // --- Curves.
    static Vector2 GetBezierPoint(float t, Vector2 p0, Vector2 p1, Vector2 p2, Vector2 p3) {
        return BezierPoint(t, p0, p1, p2, p3);
    }
    static Vector3 GetBezierPoint(float t, Vector3 p0, Vector3 p1, Vector3 p2, Vector3 p3) {
        return BezierPoint(t, p0, p1, p2, p3);
    }
    /// As long as the curve is fast there.
    static Vector2 TangentOnBezier(Vector2 p0, Vector2 p1, Vector2 p2, Vector2 p3, float t);
    /// Between the two inner points of a smooth line through all four.
    static Vector2 PointOnBezierSpline(Vector2 p0_startHandle, Vector2 p1_start, Vector2 p2_end,
                                       Vector2 p3_endHandle, float t);
    /// Of weights that make it the same point as GetBezierPoint().
    static Vector2 GetCenterOfMass(Vector2 p0, Vector2 p1, Vector2 p2, Vector2 p3, float t) {
        return BezierPoint(t, p0, p1, p2, p3);
    }
    /// Of the quadratic curve through the first three; the last one doesn't count.
    static float LengthOfBezier(Vector2 p0, Vector2 p1, Vector2 p2, Vector2 p3);

    // --- Meshes and the scene.
    /// Sorts both by the keys, from low to high; equal ones keep their order.
    static std::vector<int>& sortTable(std::vector<int>& table, std::vector<float>& keys);
    /// The same for triangles of three corners, each with one key.
    static std::vector<uint32_t>& sortTriangles(std::vector<uint32_t>& triangles, std::vector<float>& keys);
    /// The deepest triangles first.
    static void sortMeshOnZAxis(Engine::Mesh* mesh);
    static Engine::Mesh* DuplicateMesh(const Engine::Mesh* mesh);
    static void calculateMeshTangents(Engine::Mesh* mesh, bool calculateNormals);
    static float getDistanceToCamera(Vector3 pos, const Engine::Camera* cam, bool useZ);
    /// The object itself or the first one below it, depth first; or none.
    static Engine::SceneObject* SearchHierarchyForBone(Engine::SceneObject* current, std::string_view name);
    /// Adds all that are marked as static below the object, depth first.
    static std::vector<Engine::SceneObject*> GetAllChildrenTaggedStatic(
        const Engine::SceneObject* go, std::vector<Engine::SceneObject*> children = {});

    /// Draws once less often than there are elements, from the generator that battles seed.
    template <class Array>
    static Array& shuffleArray(Array& array) {
        for (int i = static_cast<int>(array.size()); i > 1; --i)
            std::swap(array[static_cast<size_t>(SharedRandom().Range(0, i))],
                      array[static_cast<size_t>(i - 1)]);
        return array;
    }

    // --- Colours.
    /// A dark one.
    static Color GetRandomColor();
    /// "FF8000", without alpha.
    static std::string ColorToHex(Engine::Color32 color);
    /// From such text; what follows its six digits is left out. Throws when it is too short or no number.
    static Color HexToColor(std::string_view hex);
    static Vector4 ColorToVect4(Color col) { return {col.r, col.g, col.b, col.a}; }
    static Color Vect4ToColor(Vector4 vect) { return {vect.x, vect.y, vect.z, vect.w}; }

    // Samples are every 1 / sampleRatio pixels. The randomFactor, from 0 to 1, is how far they stray from
    // that; draws come from the generator that battles seed.
    static Color GetAverageColorFromTexture(const Engine::Texture* tex, float sampleRatio, float randomFactor,
                                            bool ignoreTransparent);
    static std::vector<Color> SampleColorsFromTexture(const Engine::Texture* tex, float sampleRatio,
                                                      float randomFactor, bool ignoreTransparent);
    static std::vector<Color> SampleColorsFromArray(const std::vector<Color>& colorsArray, float sampleRatio,
                                                    float randomFactor, bool ignoreTransparent);
    /// Clear for no colours.
    static Color AverageColorOfColorArray(const std::vector<Color>& colors);

    /// Without shares of the width and height. An align of 0 cuts them off at the right and top, 1 at the
    /// left and bottom.
    static Engine::Texture* CropTexture(const Engine::Texture* origTexture, Vector2 cropAmount,
                                        Vector2 align);
    /// Without a share at each side.
    static Engine::Texture* CropTexture(const Engine::Texture* origTexture, float cropLeft, float cropRight,
                                        float cropTop, float cropBottom);

    // --- Text. There is more in base/Text.h, base/Numbers.h and base/Crypto.h.
    /// "new byte[] { 1, 2 }", or "Null" for none.
    static std::string PrintBytes(const Bytes* byteArray);
    /// Turns UTF-16 units around.
    static std::string ReverseString(std::string_view str);
    /// Keeps ASCII letters and digits, "_" and "."; what is left can name a file.
    static std::string RemoveSpecialCharacters(std::string_view str);
    /// Puts "|" for each comma between double quotes, and takes the quotes away.
    static std::string replaceCommasInsideBracketsAndRemoveBrackets(std::string_view line);
    static std::string Base64Encode(ByteView bytes);
    static std::string SHA256Sum(ByteView toEncrypt);
    static std::string SHA256Sum(std::string_view strToEncrypt);
    /// 24 lower-case hexadecimal digits.
    static std::string AsString(const ObjectId& oid);
    /// When the id was made.
    static DateTime GetDateTime(const ObjectId& oid);

    // --- Time and counting.
    /// The two largest units that are needed: "1d 1h", "59m59s" without space, "45s".
    static std::string GetTimerStringFromSeconds(int seconds, bool space);
    /// As a stopwatch shows them: "01:05.500", or "05.250" within a minute. Hours are dropped.
    static std::string getTimeStringFromSeconds(double seconds);
    /// "1st", "2nd", "3rd", "4th" ...
    static std::string AddOrdinal(int num);
    /// All digits of the time down to a tenth of a millisecond.
    static std::string GetTimestamp(const DateTime& value);

    // --- Platform.
    /// Has the platform ask for a rating. Always true.
    static bool RequestForReview();
    static void RequestManuallyFullReviewAndroid();

  private:
    static float RollFloat(float val, float minValue, float maxValue);
    static int RollInt(int val, int minValue, int maxValue);
};
