#pragma once

#include <atomic>
#include <optional>
#include <vector>

#include "base/Bytes.h"
#include "engine/Texture.h"

struct GifSettings {
    int width = 0, height = 0;
    int colors = 256;
    int hundredths = 10;  ///< that each picture is shown
    int repeats = 0;      ///< 0 is for ever
};

/// How far a worker is, and whether it shall go on.
struct GifProgress {
    std::atomic<int> done = 0;
    std::atomic<bool> isStopped = false;
};

/// An animated GIF of pictures whose rows begin at the bottom; none when it was stopped or there is no
/// memory.
std::optional<Bytes> EncodeGif(std::vector<std::vector<Engine::Color32>> pictures,
                               const GifSettings& settings, GifProgress& progress);
