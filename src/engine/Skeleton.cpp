/*
 * Moves the animations of a skeleton through time and turns what they show into a mesh. Update
 * advances the tracks, marks the pose as old and then calls the listeners. Whoever next asks for
 * bones, bounds or a draw makes Pose work it out from the tracks, and Shown builds corners and
 * colours from that pose. m_posed and m_meshed say whether these two results still hold, and
 * m_shown keeps the flips, colour and skin that they were made with. A change of animation has to
 * go through BeginBlend before the track is replaced, since the blend starts from the old pose.
 */
#include "engine/Skeleton.h"

#include <algorithm>
#include <cmath>

#include "engine/SkeletonPose.h"
#include "engine/Template.h"
#include "engine/Time.h"

namespace Engine {

// --- Tracks

SkeletonTrack::SkeletonTrack(SkeletonMotion* motion, bool loop) : m_motion(motion), m_loop(loop) {}

const std::string& SkeletonTrack::AnimationName() const {
    return m_motion->m_name;
}

float SkeletonTrack::Length() const {
    return m_motion->m_length;
}

// A loop wraps with floor, so that negative times land inside too: with length 2, 5 gives 1 and
// -0.5 gives 1.5. Others hold their first or last moment. A length of 0 must not reach the
// division.
float SkeletonTrack::AnimationTime() const {
    const float length = Length();
    if (!m_loop || length <= 0) return std::clamp(m_time, 0.0f, length);
    return m_time - std::floor(m_time / length) * length;
}

// Going back lowers the count of rounds, so that Advance tells of those ends again. Going forward
// leaves it, and the next Advance finds the end passed.
void SkeletonTrack::SetTime(float seconds) {
    m_time = seconds;
    m_rounds = std::min(m_rounds, RoundsAt(seconds));
}

// Without a loop the answer is 0 or 1. A loop of length 2 has 2 rounds at 5.
int64_t SkeletonTrack::RoundsAt(float time) const {
    const float length = Length();
    if (!m_loop || length <= 0) return time >= length;
    return static_cast<int64_t>(std::floor(time / length));
}

void SkeletonTrack::ForgetRounds() {
    constexpr float kLong = 3600;  // no battle lasts as long, so each has the same times to the last bit
    if (m_time < kLong) return;
    // Takes off all rounds but one: with length 2, time 3601 and 1800 rounds, 3601 - 1799 * 2
    // leaves 3. One round stays because IsComplete compares the time with the length; the max
    // keeps rounding from pushing it below.
    m_time = std::max(m_time - static_cast<float>(m_rounds - 1) * Length(), Length());
    m_rounds = 1;
}

// --- Making

SkeletonAnimation::SkeletonAnimation() = default;
// Defined here because the header only declares SkeletonPose, which the unique_ptr must know in
// full to delete.
SkeletonAnimation::~SkeletonAnimation() = default;

SkeletonAnimation::SkeletonAnimation(const SkeletonAnimation& other)
    : Renderer(other),
      m_initialSkin(other.m_initialSkin),
      m_initialAnimation(other.m_initialAnimation),
      m_loop(other.m_loop),
      m_updatesItself(other.m_updatesItself),
      m_timeScale(other.m_timeScale),
      m_flipX(other.m_flipX),
      m_flipY(other.m_flipY),
      m_color(other.m_color),
      m_data(other.m_data),
      m_skin(other.m_skin) {
    // The copy gets tracks of its own, so that it moves on by itself from the same times.
    // Listeners and a running blend are not taken over; pose and mesh are made at the first look.
    for (const Track& track : other.m_tracks) {
        Track& copy = m_tracks.emplace_back();
        if (track.current) copy.current = New<SkeletonTrack>(*track.current);
        for (const Ref<SkeletonTrack>& waiting : track.waiting)
            copy.waiting.push_back(New<SkeletonTrack>(*waiting));
    }
}

SkeletonAnimation* SkeletonAnimation::Create(SkeletonData* data, std::string name) {
    SkeletonAnimation* animation = SceneObject::Create(std::move(name))->Add<SkeletonAnimation>();
    animation->SetData(data);
    return animation;
}

void SkeletonAnimation::SetData(SkeletonData* data) {
    m_data = data;
    Initialize();
}

void SkeletonAnimation::Initialize() {
    m_onComplete.Clear();
    m_onEvent.Clear();
    // Without tracks, the Play below finds nothing to blend from, so no pose of a former skeleton
    // gets into the new one.
    m_tracks.clear();
    m_skin = nullptr;
    m_pose = nullptr;
    m_posed = false;
    m_blendLeft = 0;
    if (!Alive(m_data)) return;

    // The first skin stays if SetSkin doesn't find the initial name.
    if (!m_data->Skins().empty()) m_skin = m_data->Skins().front();
    SetSkin(m_initialSkin);
    if (!m_material && m_data->Atlas()) m_material = m_data->Atlas()->GetMaterial();
    Play(0, m_initialAnimation, m_loop);
}

void SkeletonAnimation::SetSkin(std::string_view name) {
    if (!Alive(m_data)) return;
    if (SkeletonSkin* skin = m_data->FindSkin(name)) m_skin = skin;
}

void SkeletonAnimation::Unlink() {
    m_onComplete.Clear();
    m_onEvent.Clear();
    Renderer::Unlink();
}

void SkeletonAnimation::ReadFields(const TemplateFields& fields) {
    Renderer::ReadFields(fields);
    fields.Read("skeleton", m_data);
    fields.Read("skin", m_initialSkin);
    fields.Read("animation", m_initialAnimation);
    fields.Read("loop", m_loop);
    fields.Read("color", m_color);
    fields.Read("flipX", m_flipX);
    fields.Read("timeScale", m_timeScale);
    // Comes last, since it starts from the fields read above.
    Initialize();
}

// --- Playing

SkeletonAnimation::Track& SkeletonAnimation::TrackAt(int track) {
    // Negative tracks count as 0. Growing may move the tracks in memory, so a reference from an
    // earlier call must not be kept across this one.
    const size_t index = static_cast<size_t>(std::max(track, 0));
    if (index >= m_tracks.size()) m_tracks.resize(index + 1);
    return m_tracks[index];
}

SkeletonTrack* SkeletonAnimation::Play(int track, std::string_view animation, bool loop) {
    SkeletonMotion* motion = Alive(m_data) ? m_data->FindMotion(animation) : nullptr;
    if (!motion) return nullptr;
    Track& played = TrackAt(track);
    // A track still at 0 counts as not seen, and nothing is blended from it. The blend has to
    // begin before `current` is replaced, because it takes the pose from the tracks as they are.
    const bool wasSeen = played.current && played.current->Time() > 0;
    if (wasSeen) BeginBlend();
    played.waiting.clear();
    played.current = New<SkeletonTrack>(motion, loop);
    m_posed = false;
    return played.current;
}

SkeletonTrack* SkeletonAnimation::Queue(int track, std::string_view animation, bool loop) {
    if (!Current(track)) return Play(track, animation, loop);
    SkeletonMotion* motion = Alive(m_data) ? m_data->FindMotion(animation) : nullptr;
    if (!motion) return nullptr;
    return TrackAt(track).waiting.emplace_back(New<SkeletonTrack>(motion, loop));
}

SkeletonTrack* SkeletonAnimation::Current(int track) const {
    // A negative track becomes a huge index and finds nothing.
    const size_t index = static_cast<size_t>(track);
    return index < m_tracks.size() ? m_tracks[index].current.Get() : nullptr;
}

/// Keeps the pose that shows now; the next animation comes out of it.
void SkeletonAnimation::BeginBlend() {
    // The kept values include a blend still under way, so a change in its middle goes on from what
    // shows. The callers have checked that m_data is alive.
    if (m_data->BlendTime() <= 0) return;
    m_blendFrom = Pose().values;
    m_blendLeft = m_data->BlendTime();
}

void SkeletonAnimation::Update(float seconds) {
    if (!Alive(m_data)) return;
    const float step = seconds * m_timeScale;
    // This asks for `seconds` and not `step`: a figure held by m_timeScale 0 keeps its blend,
    // while Update(0) ends it.
    m_blendLeft = seconds == 0 ? 0 : std::max(m_blendLeft - step, 0.0f);
    m_posed = false;

    // Listeners are called after the loop, since they may call Play or SetData and so change the
    // tracks it walks through. The Ref in each entry keeps the track, and with it the motion that
    // owns the event's name.
    std::vector<Happening> happenings;
    for (Track& track : m_tracks) {
        if (track.current) Advance(track, step, happenings);
    }
    for (const Happening& happening : happenings) {
        // A listener may have retired this component; the remaining ones are then not called.
        if (IsRetired()) return;
        if (happening.event)
            m_onEvent(happening.track, *happening.event);
        else
            m_onComplete(happening.track);
    }
}

void SkeletonAnimation::Advance(Track& track, float seconds, std::vector<Happening>& happenings) {
    // Holds the old track past its replacement below, where its time is still read.
    Ref<SkeletonTrack> current = track.current;
    const float before = current->m_time;
    current->m_time += seconds * current->m_timeScale;

    // An event happens when the time leaves its place, so that one at 0 isn't missed.
    const float length = current->Length();
    // `from` and `to` count how often the event's place was left before and after the step. With
    // length 2, an event at 0.5 and a step from 1.9 to 2.6 they are 1 and 2, so it happens once; a
    // step from 0 to 5 gives 0 and 3. The max leaves out rounds before time 0.
    for (const SkeletonMotion::Event& event : current->m_motion->m_events) {
        const bool repeats = current->m_loop && length > 0;
        const float from = repeats ? std::ceil((before - event.time) / length) : before > event.time;
        const float to =
            repeats ? std::ceil((current->m_time - event.time) / length) : current->m_time > event.time;
        for (float round = std::max(from, 0.0f); round < to; ++round)
            happenings.push_back({current, &event.name});
    }

    // A step that passes several ends tells of one.
    const int64_t rounds = current->RoundsAt(current->m_time);
    const bool ended = rounds > current->m_rounds;
    current->m_rounds = rounds;
    if (!ended) return;
    happenings.push_back({current, nullptr});
    if (track.waiting.empty()) return current->ForgetRounds();
    BeginBlend();
    track.current = track.waiting.front();
    track.waiting.erase(track.waiting.begin());
    // The time beyond the end goes to the next animation: at 1.05 with length 1, it starts at
    // 0.05.
    track.current->m_time = current->m_time - static_cast<float>(rounds) * length;
}

void SkeletonAnimation::OnUpdate() {
    if (m_updatesItself) Update(Time::Delta());
}

// --- Showing

namespace {

const SkeletonSkin::Part* FindPart(const SkeletonSkin* skin, int picture) {
    const size_t index = static_cast<size_t>(picture);  // -1 lies beyond any end
    const bool present = skin && index < skin->m_parts.size() && skin->m_parts[index].present;
    return present ? &skin->m_parts[index] : nullptr;
}

}  // namespace

const SkeletonPose& SkeletonAnimation::Pose() const {
    // The flips are public fields that change without notice, so they are compared at each look.
    if (m_posed && m_shown.flipX == m_flipX && m_shown.flipY == m_flipY) return *m_pose;
    const SkeletonModel& model = m_data->Model();
    if (!m_pose) m_pose = std::make_unique<SkeletonPose>();
    m_pose->Reset(model);
    for (const Track& track : m_tracks) {
        if (track.current) m_pose->Apply(*track.current->m_motion, track.current->AnimationTime());
    }
    if (m_blendLeft > 0) {
        // Falls from 1 to 0, eased at both ends: with half the time left the kept pose weighs 0.5,
        // with a quarter about 0.16. BeginBlend needs a positive blend time, so the divisor isn't
        // 0 here.
        const float share = m_blendLeft / m_data->BlendTime();
        m_pose->BlendBack(model, m_blendFrom, share * share * (3 - 2 * share));
    }
    m_pose->PlaceBones(model, m_flipX, m_flipY);
    m_shown.flipX = m_flipX;
    m_shown.flipY = m_flipY;
    m_posed = true;
    m_meshed = false;
    return *m_pose;
}

Vector2 SkeletonAnimation::BonePosition(int index) const {
    if (!Alive(m_data) || static_cast<size_t>(index) >= m_data->Model().bones.size()) return Vector2(0);
    const SkeletonPose::Place& bone = Pose().bones[static_cast<size_t>(index)];
    return {bone.x, bone.y};
}

Vector2 SkeletonAnimation::BoneLocalPosition(int index) const {
    if (!Alive(m_data) || static_cast<size_t>(index) >= m_data->Model().bones.size()) return Vector2(0);
    const SkeletonModel& model = m_data->Model();
    const std::vector<float>& values = Pose().values;
    return {values[model.ValueOf(index, SkeletonModel::X)], values[model.ValueOf(index, SkeletonModel::Y)]};
}

const Mesh& SkeletonAnimation::Shown() const {
    // Has to come first, since a new pose clears m_meshed.
    const SkeletonPose& pose = Pose();
    const Look look{m_flipX, m_flipY, m_color, m_skin};
    if (m_meshed && m_shown == look) return *m_mesh;
    m_shown = look;
    m_meshed = true;

    if (!m_mesh) m_mesh = New<Mesh>("Skeleton");
    Mesh& mesh = *m_mesh;
    mesh.m_positions.clear();
    mesh.m_uvs.clear();
    mesh.m_colors.clear();
    const SkeletonModel& model = m_data->Model();
    const SkeletonSkin* common = m_data->FindSkin("default");
    for (size_t i = 0; i < model.slots.size(); ++i) {
        const size_t slot = pose.order ? static_cast<size_t>((*pose.order)[i]) : i;
        const SkeletonSkin::Part* part = FindPart(m_skin, pose.pictures[slot]);
        if (!part) part = FindPart(common, pose.pictures[slot]);
        if (!part) continue;

        const SkeletonPose::Place& bone = pose.bones[static_cast<size_t>(model.slots[slot].bone)];
        const float* tint = &pose.values[model.ColorOf(static_cast<int>(slot))];
        const Color color = m_color * Color{tint[0], tint[1], tint[2], tint[3]};
        for (int corner = 0; corner < 4; ++corner) {
            mesh.m_positions.emplace_back(bone.Of(part->corners[corner]), 0);
            mesh.m_uvs.push_back(part->uvs[corner]);
            mesh.m_colors.push_back(color);
        }
    }
    const uint32_t corners = static_cast<uint32_t>(mesh.m_positions.size());
    // Each picture has the same six indices at the same place in any mesh, so the old ones are
    // kept and only the difference is cut or added. From 2 pictures to 3, `first` starts at 12 / 6
    // * 4 = 8.
    mesh.m_triangles.resize(std::min<size_t>(mesh.m_triangles.size(), corners / 4 * 6));
    for (uint32_t first = static_cast<uint32_t>(mesh.m_triangles.size() / 6 * 4); first < corners;
         first += 4) {
        for (const uint32_t corner : {0, 1, 2, 0, 2, 3})
            mesh.m_triangles.push_back(first + corner);
    }
    mesh.RecalculateBounds();
    return mesh;
}

Bounds SkeletonAnimation::WorldBounds() const {
    const Vector3 center = Owner()->Position();
    Bounds bounds{center, center};
    if (!Alive(m_data)) return bounds;
    const Bounds& local = Shown().LocalBounds();
    const Matrix4& toWorld = Owner()->ToWorld();
    const auto corner = [&](float x, float y) { return Vector3(toWorld * Vector4(x, y, 0, 1)); };
    // In a turned object any of the four corners may be the outermost, so all are added to a box
    // that starts as a point.
    bounds = {corner(local.min.x, local.min.y), corner(local.min.x, local.min.y)};
    bounds.Add(corner(local.min.x, local.max.y));
    bounds.Add(corner(local.max.x, local.min.y));
    bounds.Add(corner(local.max.x, local.max.y));
    return bounds;
}

void SkeletonAnimation::Draw(DrawList& list) {
    if (!Alive(m_data) || !Alive(m_material)) return;
    const Mesh& mesh = Shown();
    if (mesh.m_positions.empty()) return;
    const SkeletonAtlas* atlas = m_data->Atlas();
    // Shared materials have no picture of their own; one that the game gave to this renderer wins.
    Texture* picture = m_properties.GetTexture("_MainTex") || !atlas ? nullptr : atlas->GetTexture();
    list.Add(mesh, *m_material, Owner()->ToWorld(), &m_properties, picture);
}

}  // namespace Engine
