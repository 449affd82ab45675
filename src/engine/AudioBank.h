#pragma once

#include <functional>
#include <limits>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Bytes.h"
#include "base/Maths.h"
#include "base/OrderedMap.h"
#include "engine/Audio.h"

// What bank files say, for the mixer. assets/README.md describes their text.

namespace Engine {

/// Follows a parameter in straight lines from point to point, and stays level beyond the ends.
struct SoundCurve {
    std::string parameter;
    std::vector<Vector2> points;
    float At(float value) const;
};

struct SoundShape {
    float volume = 1;
    float lowestPitch = 1, highestPitch = 1;  ///< one between them is picked for each start
    std::vector<SoundCurve> volumeCurves, pitchCurves;
};

struct SoundLayer {
    struct Range {
        std::string parameter;
        float from = 0, to = 0;
    };
    SoundShape shape;
    std::vector<Ref<Sound>> sounds;
    std::vector<Range> ranges;  ///< it plays while all parameters are within theirs
    bool loop = false;
    bool rises = false;  ///< begins unheard
    bool inTurn = false;
    size_t next = 0;
};

class SoundEvent final : public Object {
  public:
    TYPE_NAME(SoundEvent)
    bool HasLoop() const;
    /// Drops the layers that have no sound; answers whether any is left.
    bool KeepAudibleLayers();

    std::string m_bus = "bus:/";
    SoundShape m_shape;
    std::vector<SoundLayer> m_layers;
    bool m_hasPlace = false;
    float m_minimumDistance = 0, m_maximumDistance = std::numeric_limits<float>::max();
    int m_maximumInstances = 0;  ///< 0 is any number
    float m_secondsApart = 0;
    double m_lastStart = -std::numeric_limits<double>::infinity();
    float m_fadeSeconds = 0.3f;
    bool m_unloaded = false;
};

class SoundBank final : public Object {
  public:
    TYPE_NAME(SoundBank)
    std::string m_path;
    OrderedMap<std::string, Ref<SoundEvent>> m_events;
};

/// Gives one file of a bank, wherever the bank lies; none when it has no such file.
using BankFiles = std::function<std::optional<Bytes>(const std::string& name)>;

/// Reads a bank's text and the sounds that it names. None, with one log line, when the text is missing or has
/// a fault; a sound that can't be read is logged and left out.
SoundBank* ReadBank(const std::string& path, const BankFiles& files);

/// The bank in a folder, or in a bundle that was made of one.
SoundBank* OpenBank(const std::string& path);

}  // namespace Engine
