/*
 * Aims the main camera so that it shows the boxes around its targets. Each UpdateFraming has every
 * target's box follow it, merges the boxes, eases m_mainCameraFrame towards the result and derives
 * the camera's position, distance, lean and shake from it. Primary targets set the center and the
 * velocity; secondary ones are drawn towards that center. InitializeFraming has to come first, and
 * the screen size has to be known by then.
 */
#include "framework/CameraFraming.h"

#include <algorithm>
#include <cmath>

#include <glm/geometric.hpp>

#include "base/VisualRandom.h"
#include "framework/CameraS.h"
#include "framework/ComponentPool.h"
#include "framework/Main.h"
#include "framework/TransformS.h"

namespace {

// The shake settings live beside the pool, so ShutdownFraming drops them together with the
// targets.
struct FramingState : ComponentPool<CameraTargetC> {
    float shakeTime = 0;  // seconds that are left
    float shakeAmount = 0;
    int shakeTickInterval = 1;
    Vector3 shakeOffset{0};
};
std::unique_ptr<FramingState> g_framing;

FramingState& Framing() {
    if (!g_framing) ThrowNone("camera framing");
    return *g_framing;
}

/// The working targets, for what all of them have a say in.
template <class Call>
void ForActiveTargets(Call call) {
    const DynamicArray<CameraTargetC>& targets = Framing().pool;
    for (int i = 0; i < targets.Count(); ++i) {
        if (targets.At(i)->m_active) call(*targets.At(i));
    }
}

// Compares the squared length, so vectors shorter than 0.00001 count as zero.
bool IsZero(Vector2 vector) {
    return glm::dot(vector, vector) < 1e-10f;
}

/// Decides how far a secondary target is drawn towards the middle of the primary ones. Answers whether it is
/// in the picture.
bool UpdateSecondaryTarget(CameraTargetC& target, Vector2 center) {
    const Vector3 frame = target.frameTC->transform->Position();
    const float distance = glm::distance(center, Vector2(frame));
    // One step per logic frame takes the pull from 0 to 1 in a second. A pull of 1 puts the box
    // wholly on the primary center, 0 leaves it at its own place.
    const float radius = target.activeRadius, step = 1 / static_cast<float>(Main::m_logicFPS);
    float& pull = target.secondaryTargetTransMult;
    if (distance > radius) {
        pull += step;
    } else {
        // Runs from 0 at three quarters of the radius to 1 at its edge: with radius 8 and distance
        // 7 it is (7 - 6) / 2 = 0.5.
        const float share = (distance - 0.75f * radius) / (0.25f * radius);
        // The pull falls by at least one step, and further at once if the share is lower: from 0.9
        // with a share of 0.5 it goes straight to 0.5.
        pull = std::min(pull - step, std::clamp(share, 0.0f, 1.0f));
    }
    pull = std::clamp(pull, 0.0f, 1.0f);
    // The clamp yields exactly 1, so the comparison holds. Such a target adds no box; its frame is
    // put on the target, so that no stored distance shows up as sudden motion when it comes back.
    if (pull == 1) {
        const Vector3 place = target.targetTC->transform->Position();
        TransformS::SetGlobalPosition(target.frameTC, place);
        target.lastFrameTCPos = target.lastTargetTCPos = place;
        return false;
    }
    const cpBB& limits = CameraFraming::m_cameraTargetLimits;
    return frame.x >= limits.l && frame.x <= limits.r && frame.y >= limits.b && frame.y <= limits.t;
}

/// Has the box's place follow the target, with some slack.
void FollowTarget(const CameraTargetC& target) {
    const Vector3 place = target.targetTC->transform->Position();
    const Vector2 slack = target.frameSlopRadiusMinMax;
    if (IsZero(slack)) return TransformS::SetPosition(target.frameTC, place);
    const Vector3 behind = target.frameTC->transform->Position() - place;
    const float distance = glm::length(Vector2(behind));
    // Inside the inner radius the box rests, so small movements of the target don't move the
    // camera.
    if (distance <= slack.x) return;
    // With slack from 1 to 3 and a distance of 2, the share is 0.5 and the box moves 0.5 closer.
    // From 3 on the share is 1, and the box is brought back to the inner radius.
    const float share = std::clamp((distance - slack.x) / (slack.y - slack.x), 0.0f, 1.0f);
    TransformS::Move(target.frameTC, behind * (-(distance - slack.x) * share / distance));
}

// Limits the size and keeps the sign: -5 with a limit of 2 becomes -2.
float PeekWithin(float peek, float most) {
    return std::abs(peek) > std::abs(most) ? std::copysign(most, peek) : peek;
}

/// The target's box, from how it and its target have moved since the last frame.
cpBB BoxOf(CameraTargetC& target, Vector2 center, Vector3 moved) {
    const Vector2 step(moved);
    Vector2 place = Vector2(target.frameTC->transform->Position()) + target.offset;
    // A zero center is also what GetPrimaryTargetsCenter returns without active primary targets,
    // when there is nothing to be drawn towards.
    if (!CameraS::isPrimaryTarget(&target) && !IsZero(center))
        place += (center - Vector2(target.frameTC->transform->Position())) * target.secondaryTargetTransMult;
    cpBB box = CameraS::TransformBB(target.targetFrame, place, 1);

    const Vector2 grown = target.frameGrowVelocityMultiplier * step;
    // Grows only the sides that the box moves towards, so more is seen ahead and nothing is lost
    // behind.
    box = CameraS::ExpandBBToDirection(box, grown.x, grown.y);
    Vector2 ahead = target.framePosVelocityMultiplier * step;
    if (target.framePeekShiftMultiplier > 0) {
        const Vector2 targetStep(target.targetTC->transform->Position() - target.lastTargetTCPos);
        // The peek adds up over the frames and doesn't fade, so the box stays ahead when the
        // target stops. Turning back first has to use it up.
        const Vector2 peek = target.framePeek + targetStep * target.framePeekShiftMultiplier;
        target.framePeek = {PeekWithin(peek.x, target.framePeekShiftMax.x),
                            PeekWithin(peek.y, target.framePeekShiftMax.y)};
        ahead += target.framePeek;
    }
    box = CameraS::TransformBB(box, ahead, 1);
    if (target.frameScaleVelocityMultiplier > 0)
        box = CameraS::ScaleBB(box, 1 + glm::length(moved) * target.frameScaleVelocityMultiplier);
    // Comes last, so that neither growth, shift nor scale takes the box past the world bounds.
    return CameraS::ClampBB(box, target.frameWorldBounds);
}

/// What the targets of a frame come to.
struct Merged {
    cpBB box;
    bool hasBox = false;
    Vector3 moved{0};
    float primaryTargets = 0;
};

void Merge(Merged& merged, CameraTargetC& target, Vector2 center) {
    const bool isPrimary = CameraS::isPrimaryTarget(&target);
    if (!isPrimary && !UpdateSecondaryTarget(target, center)) return;
    // Tested only after UpdateSecondaryTarget, so the pull of an inactive secondary target goes on
    // changing.
    if (!target.m_active) return;
    FollowTarget(target);
    const Vector3 place = target.frameTC->transform->Position();
    // Measured after FollowTarget, so this is the motion of the box and not of the target.
    // Movement within the slack counts as none.
    const Vector3 moved = place - target.lastFrameTCPos;
    const cpBB box = BoxOf(target, center, moved);
    // GetPrimaryTargetsCenter reads this in the next pass, so the center is one pass behind the
    // boxes.
    target.translatedCenter = box.getCenter();
    target.lastFrameTCPos = place;
    // Has to come after BoxOf, which needs the former place to find the target's step.
    target.lastTargetTCPos = target.targetTC->transform->Position();

    // The first box is taken as it is; merging it with the default box could stretch the result.
    merged.box = merged.hasBox ? ChipmunkProWrapper::ucpBBMerge(merged.box, box) : box;
    merged.hasBox = true;
    if (!isPrimary) return;
    merged.moved += moved;
    ++merged.primaryTargets;
}

/// Backs the camera off until the whole frame fits.
void PlaceCamera(Vector2 halfSize) {
    const float halfView = CameraS::m_mainCamera->m_fieldOfView / 2 * kDegreesToRadians;
    const float aspect =
        static_cast<float>(CameraS::m_screenWidth) / static_cast<float>(CameraS::m_screenHeight);
    // Height and width each ask for a distance, and the larger one wins. At a field of view of 90
    // degrees tan(halfView) is 1, so a half height of 5 asks for 5.
    const float distance =
        std::max(halfSize.y / std::tan(halfView), halfSize.x / std::tan(aspect * halfView));
    // The camera stands on the negative side. With a distance of 5, no offset and the initial zoom
    // of 1, z is -(1 + 1) * 5 = -10.
    const float z = CameraS::m_mainCameraZoomOffset - (1 + CameraS::m_zoomMultipler) * distance;
    CameraS::m_mainCamera->Owner()->SetLocalPosition({0, 0, z});
}

/// Leans the camera with the targets' motion.
void TurnCamera(float speed) {
    Vector3& rotation = CameraS::m_mainCameraRotation;
    const Vector3 offset = CameraS::m_mainCameraRotationOffset;
    const Vector2 lean = CameraS::GetCameraVelocityAngleChange();
    if (IsZero(lean)) {
        rotation += (offset - rotation) * speed;
        return TransformS::SetRotation(CameraS::m_mainCameraRotateTC, rotation);
    }
    const Vector2 limits = CameraS::GetCameraAngleLimit();
    const Vector3 velocity = CameraS::m_combinedTargetsVelocity;
    // Sideways motion turns about y, upward motion about x. With a lean of 2, a velocity of 3 and
    // a limit of 5, the 6 is cut to 5. The limits mustn't be negative, since clamp needs its lower
    // bound first.
    const Vector3 aim(std::clamp(-lean.x * velocity.y, -limits.x, limits.x),
                      std::clamp(lean.y * velocity.x, -limits.y, limits.y), 0);
    rotation += (aim - rotation) * speed;
    TransformS::SetRotation(CameraS::m_mainCameraRotateTC, rotation + offset);
}

void ShakeCamera() {
    FramingState& all = Framing();
    if (all.shakeTime <= 0) return;
    // A new offset is drawn on every shakeTickInterval-th tick, and the ticks between weaken the
    // amount by a fifth each. An interval of 3 leaves 0.64 of it for the next draw; an interval of
    // 1 never weakens it.
    if (Main::m_gameTicks % all.shakeTickInterval == 0) {
        const float amount = all.shakeAmount;
        Random& random = VisualRandom();
        all.shakeOffset.x = random.Range(-amount, amount);
        all.shakeOffset.y = random.Range(-amount, amount);
        // Only negative, so the shake moves the camera back and never closer.
        all.shakeOffset.z = random.Range(-amount, 0.0f);
    } else {
        all.shakeAmount *= 0.8f;
    }
    Engine::SceneObject* camera = CameraS::m_mainCamera->Owner();
    // PlaceCamera has set the position anew in this update, so the offsets don't add up over the
    // frames.
    camera->SetLocalPosition(camera->LocalPosition() + all.shakeOffset);
    all.shakeTime -= Main::m_gameDeltaTime;
}

}  // namespace

void CameraTargetC::Reset() {
    BasicComponent::Reset();
    // Assigns a fresh value to the CameraTargetFrame part alone, which returns its settings to
    // their defaults.
    CameraTargetFrame::operator=({});
}

void CameraTargetC::RemoveFromSystem(bool) {
    CameraS::RemoveTargetComponent(this);
}

void CameraFraming::InitializeFraming() {
    g_framing = std::make_unique<FramingState>();
    const Vector2 half = Vector2(CameraS::m_screenWidth, CameraS::m_screenHeight) * 0.5f;
    // Until targets give a box, the frame is the size of the screen around the origin: 1280 by 720
    // gives -640 to 640 and -360 to 360.
    m_mainCameraFrame = {-half.x, -half.y, half.x, half.y};
    m_mainCameraPosition = m_mainCameraRotation = Vector3(0);
    m_zoomMultipler = 1;
}

void CameraFraming::ShutdownFraming() {
    g_framing.reset();
}

// --- Targets

CameraTargetC* CameraFraming::AddTargetComponent(TransformC* _tc, float _width, float _height,
                                                 Vector2 _offset) {
    CameraTargetC* target = Framing().pool.AddItem();
    target->targetTC = _tc;
    // The box has a transform of its own under the camera's root, so that it can lag behind the
    // target.
    target->frameTC = TransformS::AddComponent(CameraS::cameraRootEntity, _tc->transform->Position());
    target->frameTC->forceRotation = target->frameTC->forceScale = true;
    target->offset = _offset;
    SetTargetBB(target, _width, _height);
    // Needs both targetTC and frameTC, so it can't move further up.
    ResetFramePosition(target);
    EntityManager::AddComponentToEntity(_tc->p_entity, target);
    return target;
}

void CameraFraming::SetTargetBB(CameraTargetC* _ct, float _width, float _height) {
    _ct->targetFrame = {-_width / 2, -_height / 2, _width / 2, _height / 2};
}

void CameraFraming::ResetFramePosition(CameraTargetC* _ct) {
    const Vector3 place = _ct->targetTC->transform->Position();
    TransformS::SetGlobalPosition(_ct->frameTC, place);
    _ct->lastFrameTCPos = _ct->lastTargetTCPos = place;
    // A secondary target begins wholly on the primary center and is let out step by step once it
    // is within its radius.
    _ct->secondaryTargetTransMult = 1;
    // Zero means that no box has been worked out yet; GetPrimaryTargetsCenter then uses the
    // frame's place.
    _ct->translatedCenter = Vector2(0);
}

void CameraFraming::RemoveTargetComponent(CameraTargetC* _c) {
    if (!_c || !_c->p_entity) return;
    // The frame's transform belongs to the camera's root entity, so it wouldn't go with the
    // target's entity.
    TransformS::RemoveComponent(_c->frameTC);
    Framing().Remove(_c);
}

void CameraFraming::RemoveAllTargetComponents() {
    // Walks an array made from the pool, because each removal changes the pool itself.
    for (CameraTargetC* target : Framing().pool.ToArray())
        RemoveTargetComponent(target);
}

Vector2 CameraFraming::GetPrimaryTargetsCenter() {
    Vector2 sum(0);
    float count = 0;
    ForActiveTargets([&](const CameraTargetC& target) {
        if (!isPrimaryTarget(&target)) return;
        const bool hasCenter = !IsZero(target.translatedCenter);
        sum += hasCenter ? target.translatedCenter : Vector2(target.frameTC->transform->Position());
        ++count;
    });
    return count > 0 ? sum / count : sum;
}

float CameraFraming::GetCameraInterpolationSpeed() {
    float fastest = 0;
    ForActiveTargets(
        [&](const CameraTargetC& target) { fastest = std::max(fastest, target.interpolateSpeed); });
    // Without a positive speed the answer is 1, which takes the frame to its goal in one update.
    return fastest > 0 ? fastest : 1;
}

Vector2 CameraFraming::GetCameraVelocityAngleChange() {
    Vector2 most(0);
    ForActiveTargets([&](const CameraTargetC& target) { most = glm::max(most, target.velAngleChangeMult); });
    return most;
}

Vector2 CameraFraming::GetCameraAngleLimit() {
    // The start value holds when no target is active. Otherwise the strictest limit wins, for each
    // axis by itself.
    Vector2 least(999);
    ForActiveTargets([&](const CameraTargetC& target) { least = glm::min(least, target.angleLimits); });
    return least;
}

cpBB CameraFraming::CalculateMergedTargetBB() {
    // Worked out once before the loop, since Merge changes the centers it is made from; all
    // targets of a pass thus see the same one.
    const Vector2 center = GetPrimaryTargetsCenter();
    Merged merged;
    const DynamicArray<CameraTargetC>& targets = Framing().pool;
    for (int i = 0; i < targets.Count(); ++i)
        Guarded("camera target", [&] { Merge(merged, *targets.At(i), center); });
    // The average over the primary targets. Without any, the divisor of 1 gives a velocity of zero
    // instead of a division by zero.
    m_combinedTargetsVelocity = merged.moved / std::max(merged.primaryTargets, 1.0f);
    return merged.box;
}

// --- The camera

void CameraFraming::SnapMainCameraFrame() {
    const cpBB merged = CalculateMergedTargetBB();
    // Without a box the frame and rotation stay, but a running shake ends in either case.
    if (!merged.isNull()) {
        m_mainCameraFrame = merged;
        m_mainCameraRotation = Vector3(0);
    }
    Framing().shakeTime = 0;
}

void CameraFraming::SnapMainCameraPos(Vector2 _position) {
    m_mainCameraPosition = Vector3(_position, 0);
    TransformS::SetGlobalPosition(CameraS::m_mainCameraRotateTC, m_mainCameraPosition);
    TransformS::SetPosition(CameraS::m_mainCameraTC, Vector3(0));
    // Moves the frame along but keeps its size, so that the next update eases on from here and not
    // from the former place.
    m_mainCameraFrame = CenterBB(_position, m_mainCameraFrame);
    m_mainCameraRotation = Vector3(0);
}

void CameraFraming::ShakeMainCamera(float _amount, float _duration, int _tickInterval) {
    Framing().shakeAmount = _amount;
    Framing().shakeTime = _duration;
    // Used as a divisor in ShakeCamera, so it must not be 0.
    Framing().shakeTickInterval = _tickInterval;
}

void CameraFraming::UpdateFraming() {
    const cpBB merged = CalculateMergedTargetBB();
    // Without a box the whole update is left out: the camera stands still, and the time of a shake
    // doesn't run down.
    if (merged.isNull()) return;
    const float speed = GetCameraInterpolationSpeed();
    m_mainCameraFrame = InterpolateBBs(m_mainCameraFrame, merged, speed);
    m_mainCameraPosition = Vector3(m_mainCameraFrame.getCenter(), 0) + m_mainCameraPositionOffset;
    TransformS::SetPosition(CameraS::m_mainCameraRotateTC, m_mainCameraPosition);
    // The order matters from here on: PlaceCamera sets the local position to which ShakeCamera
    // adds its offset.
    PlaceCamera(m_mainCameraFrame.getDimensions() * 0.5f);
    TurnCamera(speed);
    ShakeCamera();
}

// --- Boxes

cpBB CameraFraming::TransformBB(const cpBB& _bb, Vector2 _pos, float _scale) {
    // Scales about the box's own origin and then moves it: -1 to 1 at scale 2 and position 10
    // becomes 8 to 12.
    return {_pos.x + _bb.l * _scale, _pos.y + _bb.b * _scale, _pos.x + _bb.r * _scale,
            _pos.y + _bb.t * _scale};
}

cpBB CameraFraming::CenterBB(Vector2 _pos, const cpBB& _bb) {
    const Vector2 half = _bb.getDimensions() * 0.5f;
    return {_pos.x - half.x, _pos.y - half.y, _pos.x + half.x, _pos.y + half.y};
}

cpBB CameraFraming::ExpandBBToDirection(const cpBB& _bb, float _x, float _y) {
    // An _x of 3 moves only the right side by 3, an _x of -3 only the left one.
    return {_bb.l + std::min(_x, 0.0f), _bb.b + std::min(_y, 0.0f), _bb.r + std::max(_x, 0.0f),
            _bb.t + std::max(_y, 0.0f)};
}

cpBB CameraFraming::ScaleBB(const cpBB& _bb, float _scale) {
    // The center stays in place: 0 to 4 at scale 1.5 becomes -1 to 5.
    const Vector2 half = _bb.getDimensions() * (0.5f * _scale), center = _bb.getCenter();
    return {center.x - half.x, center.y - half.y, center.x + half.x, center.y + half.y};
}

cpBB CameraFraming::ClampBB(const cpBB& _bb, const cpBB& _clamp) {
    // Keeps what both boxes share: -5 to 5 within 0 to 8 becomes 0 to 5.
    return {std::max(_bb.l, _clamp.l), std::max(_bb.b, _clamp.b), std::min(_bb.r, _clamp.r),
            std::min(_bb.t, _clamp.t)};
}

cpBB CameraFraming::InterpolateBBs(const cpBB& _from, const cpBB& _to, float _delta) {
    // Each side eases by itself, so place and size change together. With a _delta of 0.25, a side
    // on its way from 0 to 8 gets to 2.
    return {Lerp(_from.l, _to.l, _delta), Lerp(_from.b, _to.b, _delta), Lerp(_from.r, _to.r, _delta),
            Lerp(_from.t, _to.t, _delta)};
}
