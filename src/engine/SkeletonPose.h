#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "base/Maths.h"
#include "base/Object.h"

// Posing skeletons, as plain data. All numbers that an animation can change lie in one list of floats: the
// bones' x, then their y, turns and scales, then the slots' colours. Animations are sampled once, when they
// are read, so that posing only blends two rows of numbers.

namespace Engine {

struct SkeletonModel {
    struct Bone {
        std::string name;
        int parent;  ///< before its children; -1 for the root
    };
    struct Slot {
        std::string name;
        int bone;
        int picture;  ///< in the setup pose, an index into `pictures`; -1 shows nothing
    };
    /// A place for a picture, which skins fill.
    struct Picture {
        int slot;
        std::string name;
    };

    std::vector<Bone> bones;
    std::vector<Slot> slots;  ///< in the order of drawing, from the back to the front
    std::vector<Picture> pictures;
    std::vector<float> setup;

    enum Component { X, Y, Turn, ScaleX, ScaleY };
    static constexpr int kComponents = 5;
    size_t ValueOf(int bone, Component component) const {
        return static_cast<size_t>(component) * bones.size() + static_cast<size_t>(bone);
    }
    size_t ColorOf(int slot) const { return kComponents * bones.size() + static_cast<size_t>(slot) * 4; }
};

class SkeletonMotion final : public Object {
  public:
    TYPE_NAME(SkeletonMotion)
    static constexpr float kSamplesPerSecond = 60;

    struct PictureKey {
        float time;
        int slot, picture;
    };
    struct OrderKey {
        float time;
        std::vector<int> slots;  ///< from the back to the front
    };
    struct Event {
        float time;
        std::string name;
    };

    std::string m_name;
    float m_length = 0;
    int m_samples = 1;
    std::vector<uint32_t> m_values;  ///< which numbers it changes
    std::vector<float> m_rows;       ///< one row of them for each sample
    std::vector<PictureKey> m_pictures;
    std::vector<OrderKey> m_orders;
    std::vector<Event> m_events;
};

struct SkeletonPose {
    /// x' = a x + b y + x, y' = c x + d y + y
    struct Place {
        float a = 1, b = 0, c = 0, d = 1, x = 0, y = 0;
        Vector2 Of(Vector2 point) const {
            return {a * point.x + b * point.y + x, c * point.x + d * point.y + y};
        }
    };

    std::vector<float> values;
    std::vector<int> pictures;                ///< for each slot
    const std::vector<int>* order = nullptr;  ///< none: the model's own
    std::vector<Place> bones;

    void Reset(const SkeletonModel& model);
    /// Lays the animation over the pose; what it doesn't move stays.
    void Apply(const SkeletonMotion& motion, float time);
    /// Goes back towards other values, by a share from 0 to 1; turns take the shorter way.
    void BlendBack(const SkeletonModel& model, const std::vector<float>& from, float share);
    void PlaceBones(const SkeletonModel& model, bool flipX, bool flipY);
};

}  // namespace Engine
