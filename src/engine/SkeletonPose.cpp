/*
 * Turns sampled animations into bone transforms, working on flat arrays of floats. Reset loads the
 * setup pose, Apply lays a motion over it, BlendBack can then pull the numbers towards another
 * set, and PlaceBones computes the transforms from the result. Reset comes first, because it sizes
 * the arrays that the others index.
 */
#include "engine/SkeletonPose.h"

#include <algorithm>
#include <cmath>

namespace Engine {

void SkeletonPose::Reset(const SkeletonModel& model) {
    values = model.setup;
    pictures.resize(model.slots.size());
    for (size_t i = 0; i < pictures.size(); ++i)
        pictures[i] = model.slots[i].picture;
    order = nullptr;
}

void SkeletonPose::Apply(const SkeletonMotion& motion, float time) {
    const size_t width = motion.m_values.size();
    // With a length of 2 and 121 samples, time 0.505 gives 30.3, so rows 30 and 31 mix with a
    // share of 0.3. Past the end, the clamps hold the last row.
    const float at =
        motion.m_length > 0 ? time / motion.m_length * static_cast<float>(motion.m_samples - 1) : 0;
    const int first = std::clamp(static_cast<int>(at), 0, std::max(motion.m_samples - 2, 0));
    const float share = std::clamp(at - static_cast<float>(first), 0.0f, 1.0f);
    const float* a = motion.m_rows.data() + static_cast<size_t>(first) * width;
    const float* b = motion.m_samples > 1 ? a + width : a;
    for (size_t i = 0; i < width; ++i)
        values[motion.m_values[i]] = a[i] + (b[i] - a[i]) * share;

    for (const SkeletonMotion::PictureKey& key : motion.m_pictures) {
        if (key.time <= time) pictures[static_cast<size_t>(key.slot)] = key.picture;
    }
    for (const SkeletonMotion::OrderKey& key : motion.m_orders) {
        // Points into the motion, which must therefore outlive this pose or its next Reset. The
        // last match wins, so keys need to be sorted by time.
        if (key.time <= time) order = &key.slots;
    }
}

void SkeletonPose::BlendBack(const SkeletonModel& model, const std::vector<float>& from, float share) {
    const size_t turns = model.ValueOf(0, SkeletonModel::Turn), turnsEnd = turns + model.bones.size();
    for (size_t i = 0; i < values.size(); ++i) {
        float difference = from[i] - values[i];
        // Drops whole turns: from 350 to a present 10 the difference is 340, which becomes -20, so
        // half a share gives 0 and not 180.
        if (i >= turns && i < turnsEnd) difference -= std::nearbyint(difference / 360) * 360;
        values[i] += difference * share;
    }
}

void SkeletonPose::PlaceBones(const SkeletonModel& model, bool flipX, bool flipY) {
    const size_t count = model.bones.size();
    bones.resize(count);
    const float* x = values.data();
    // These offsets must match the order of SkeletonModel::Component.
    const float *y = x + count, *turn = y + count, *scaleX = turn + count, *scaleY = scaleX + count;
    const Place root{flipX ? -1.0f : 1.0f, 0, 0, flipY ? -1.0f : 1.0f, 0, 0};
    for (size_t i = 0; i < count; ++i) {
        const int parent = model.bones[i].parent;
        // The parent's place is already computed, since parents come before their children.
        const Place& up = parent < 0 ? root : bones[static_cast<size_t>(parent)];
        const float angle = turn[i] * kDegreesToRadians, cosine = std::cos(angle), sine = std::sin(angle);
        const float a = cosine * scaleX[i], b = -sine * scaleY[i], c = sine * scaleX[i],
                    d = cosine * scaleY[i];
        bones[i] = {up.a * a + up.b * c,
                    up.a * b + up.b * d,
                    up.c * a + up.d * c,
                    up.c * b + up.d * d,
                    up.a * x[i] + up.b * y[i] + up.x,
                    up.c * x[i] + up.d * y[i] + up.y};
    }
}

}  // namespace Engine
