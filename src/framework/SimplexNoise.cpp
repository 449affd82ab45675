#include "framework/SimplexNoise.h"

#include <array>
#include <cstdint>

#include <glm/geometric.hpp>
#include <glm/vec3.hpp>

namespace {

using Corner = std::array<int, 3>;

/// From the middle of a cube to the middles of its edges.
constexpr Corner kGradients[] = {{1, 1, 0},  {-1, 1, 0},  {1, -1, 0}, {-1, -1, 0}, {1, 0, 1},  {-1, 0, 1},
                                 {1, 0, -1}, {-1, 0, -1}, {0, 1, 1},  {0, -1, 1},  {0, 1, -1}, {0, -1, -1}};

/// All bytes, shuffled.
constexpr uint8_t kPermutation[256] = {
    151, 160, 137, 91,  90,  15,  131, 13,  201, 95,  96,  53,  194, 233, 7,   225, 140, 36,  103, 30,
    69,  142, 8,   99,  37,  240, 21,  10,  23,  190, 6,   148, 247, 120, 234, 75,  0,   26,  197, 62,
    94,  252, 219, 203, 117, 35,  11,  32,  57,  177, 33,  88,  237, 149, 56,  87,  174, 20,  125, 136,
    171, 168, 68,  175, 74,  165, 71,  134, 139, 48,  27,  166, 77,  146, 158, 231, 83,  111, 229, 122,
    60,  211, 133, 230, 220, 105, 92,  41,  55,  46,  245, 40,  244, 102, 143, 54,  65,  25,  63,  161,
    1,   216, 80,  73,  209, 76,  132, 187, 208, 89,  18,  169, 200, 196, 135, 130, 116, 188, 159, 86,
    164, 100, 109, 198, 173, 186, 3,   64,  52,  217, 226, 250, 124, 123, 5,   202, 38,  147, 118, 126,
    255, 82,  85,  212, 207, 206, 59,  227, 47,  16,  58,  17,  182, 189, 28,  42,  223, 183, 170, 213,
    119, 248, 152, 2,   44,  154, 163, 70,  221, 153, 101, 155, 167, 43,  172, 9,   129, 22,  39,  253,
    19,  98,  108, 110, 79,  113, 224, 232, 178, 185, 112, 104, 218, 246, 97,  228, 251, 34,  242, 193,
    238, 210, 144, 12,  191, 179, 162, 241, 81,  51,  145, 235, 249, 14,  239, 107, 49,  192, 214, 31,
    181, 199, 106, 157, 184, 84,  204, 176, 115, 121, 50,  45,  127, 4,   150, 254, 138, 236, 205, 93,
    222, 114, 67,  29,  24,  72,  243, 141, 128, 195, 78,  66,  215, 61,  156, 180};

/// The next whole number below; whole numbers up to 0 go one down as well.
int FastFloor(double value) {
    return value > 0 ? static_cast<int>(value) : static_cast<int>(value) - 1;
}

/// The share of one corner, which fades out with the distance from it.
double Share(const Corner& place, glm::dvec3 fromCorner) {
    const double nearness = 0.6 - glm::dot(fromCorner, fromCorner);
    if (nearness < 0) return 0;
    int hash = 0;
    for (const int part : {place[2], place[1], place[0]})
        hash = kPermutation[(part + hash) & 255];
    const Corner& gradient = kGradients[hash % 12];
    const double slope = glm::dot(glm::dvec3(gradient[0], gradient[1], gradient[2]), fromCorner);
    return nearness * nearness * nearness * nearness * slope;
}

}  // namespace

double SimplexNoise::noise(double x, double y, double z) {
    // Space is filled with tetrahedra, six to a skewed cube.
    const double skew = (x + y + z) / 3;
    const Corner cube = {FastFloor(x + skew), FastFloor(y + skew), FastFloor(z + skew)};
    const double unskew = (cube[0] + cube[1] + cube[2]) / 6.0;
    const glm::dvec3 inCube(x - (cube[0] - unskew), y - (cube[1] - unskew), z - (cube[2] - unskew));

    // From the cube's first corner to its last, the way goes along the longest offset first.
    const int xRank = (inCube.x >= inCube.y) + (inCube.x >= inCube.z);
    const int yRank = (inCube.y > inCube.x) + (inCube.y >= inCube.z);
    const int zRank = 3 - xRank - yRank;
    double sum = 0;
    for (int corner = 0; corner < 4; ++corner) {
        const Corner step = {xRank + corner > 2, yRank + corner > 2, zRank + corner > 2};
        const glm::dvec3 fromCorner = inCube - glm::dvec3(step[0], step[1], step[2]) + corner / 6.0;
        sum += Share({cube[0] + step[0], cube[1] + step[1], cube[2] + step[2]}, fromCorner);
    }
    return 32 * sum;
}
