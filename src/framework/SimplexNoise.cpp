#include "framework/SimplexNoise.h"

#include <array>
#include <cmath>
#include <cstdint>
#include <numeric>

namespace {

/// From the middle of a cube to the middles of its edges, in three and four dimensions.
constexpr int kGradients3[][3] = {{1, 1, 0},  {-1, 1, 0},  {1, -1, 0}, {-1, -1, 0}, {1, 0, 1},  {-1, 0, 1},
                                  {1, 0, -1}, {-1, 0, -1}, {0, 1, 1},  {0, -1, 1},  {0, 1, -1}, {0, -1, -1}};
constexpr int kGradients4[][4] = {
    {0, 1, 1, 1},   {0, 1, 1, -1},   {0, 1, -1, 1},  {0, 1, -1, -1},  {0, -1, 1, 1},  {0, -1, 1, -1},
    {0, -1, -1, 1}, {0, -1, -1, -1}, {1, 0, 1, 1},   {1, 0, 1, -1},   {1, 0, -1, 1},  {1, 0, -1, -1},
    {-1, 0, 1, 1},  {-1, 0, 1, -1},  {-1, 0, -1, 1}, {-1, 0, -1, -1}, {1, 1, 0, 1},   {1, 1, 0, -1},
    {1, -1, 0, 1},  {1, -1, 0, -1},  {-1, 1, 0, 1},  {-1, 1, 0, -1},  {-1, -1, 0, 1}, {-1, -1, 0, -1},
    {1, 1, 1, 0},   {1, 1, -1, 0},   {1, -1, 1, 0},  {1, -1, -1, 0},  {-1, 1, 1, 0},  {-1, 1, -1, 0},
    {-1, -1, 1, 0}, {-1, -1, -1, 0},
};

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
template <size_t N, size_t COUNT, size_t SIZE>
double Share(const std::array<int, N>& corner, const std::array<double, N>& way, double reach,
             const int (&gradients)[COUNT][SIZE]) {
    const double nearness = reach - std::inner_product(way.begin(), way.end(), way.begin(), 0.0);
    if (nearness < 0) return 0;
    int hash = 0;
    for (size_t i = N; i-- > 0;)
        hash = kPermutation[(corner[i] + hash) & 255];
    const double slope =
        std::inner_product(way.begin(), way.end(), gradients[static_cast<size_t>(hash) % COUNT], 0.0);
    return nearness * nearness * nearness * nearness * slope;
}

/// Space is filled with simplices, many to a skewed cube: triangles, tetrahedra.
template <size_t N, size_t COUNT, size_t SIZE>
double Noise(const std::array<double, N>& place, double reach, const int (&gradients)[COUNT][SIZE]) {
    const double root = std::sqrt(N + 1.0), skewing = (root - 1) / N, unskewing = skewing / root;
    const double skew = skewing * std::accumulate(place.begin(), place.end(), 0.0);
    std::array<int, N> cube;
    for (size_t i = 0; i < N; ++i)
        cube[i] = FastFloor(place[i] + skew);
    const double unskew = unskewing * std::accumulate(cube.begin(), cube.end(), 0);
    std::array<double, N> inCube;
    for (size_t i = 0; i < N; ++i)
        inCube[i] = place[i] - (cube[i] - unskew);

    // From the cube's first corner to its last, the way goes along the longest offset first.
    std::array<size_t, N> rank{};
    for (size_t i = 0; i < N; ++i) {
        for (size_t j = i + 1; j < N; ++j)
            ++rank[inCube[i] >= inCube[j] ? i : j];
    }
    double sum = 0;
    for (size_t step = 0; step <= N; ++step) {
        std::array<int, N> corner = cube;
        std::array<double, N> way = inCube;
        for (size_t i = 0; i < N; ++i) {
            const bool isTaken = rank[i] + step >= N;
            corner[i] += isTaken;
            way[i] += static_cast<double>(step) * unskewing - isTaken;
        }
        sum += Share(corner, way, reach, gradients);
    }
    return sum;
}

}  // namespace

double SimplexNoise::noise(double x, double y) {
    return 70 * Noise<2>({x, y}, 0.5, kGradients3);
}

double SimplexNoise::noise(double x, double y, double z) {
    return 32 * Noise<3>({x, y, z}, 0.6, kGradients3);
}

double SimplexNoise::noise(double x, double y, double z, double w) {
    return 27 * Noise<4>({x, y, z, w}, 0.6, kGradients4);
}
