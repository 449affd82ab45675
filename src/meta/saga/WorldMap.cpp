#include "meta/saga/WorldMap.h"

#include <cmath>
#include <numbers>

#include "base/Numbers.h"
#include "content/ResourceManager.h"
#include "data/GameConfig.h"
#include "data/Player.h"
#include "data/Saga.h"
#include "engine/Camera.h"
#include "framework/Main.h"
#include "framework/TimerS.h"
#include "meta/saga/WorldMapNode.h"
#include "ui/Screen.h"
#include "ui/widgets/UIRig.h"

namespace Brindlemark {

using enum RelativeTo;
using Corbeline::UICBundledFittedTexture;

// --- The map

void UIWorldMapAnimation::Construct(UIComponent* parent, const Data::PlayerData* player, bool isRegionNew) {
    UICanvas::Construct(parent, false, "World map");
    Add<UICanvas>(this, {.width = 3 * ParentWidth, .height = 3 * ParentHeight, .depth = 20})
        ->SetDrawHandler(&DrawSea);
    m_rig =
        Add<UIRig>(this, {.depth = 10}, ResourceManager::GetObjectTemplate(BM_RESOURCE::WorldMap_Template),
                   "sea", "", true, 0.0f);
    m_rig->SetAnimationForTrack(1, "Waves", true);  // the regions' own ones have the first track
    const int lastLand =
        std::max(GameConfig::m_sagaConfig.m_sagaEndConfig->sagaEndRegion, player->saga->region);
    for (int region = 1; region <= std::min(lastLand, kRegions); ++region)
        m_lands.emplace_back(Add<UICBundledFittedTexture>(
            this, {.width = 0.165 * ParentWidth, .height = 0.12 * ParentWidth, .depth = 5},
            "worldmap_land_" + IntText(region)));
    for (int region = 1; region <= kRegions; ++region)
        m_nodes.emplace_back(Add<UIWorldMapLocationNode>(
            this, {.width = 0.016 * ParentWidth, .height = 1 * OwnWidth, .depth = -3}, region, player,
            isRegionNew));
}

/// Beyond the map's right edge the world ends.
void UIWorldMapAnimation::DrawSea(UIComponent* c) {
    constexpr float kEdge = 0.48f, kFade = 0.07f;  // of the map, from its middle
    const UIColor sea = "#21384a", space = "#0e171f";
    UIPainter painter(c);
    const float map = c->GetActualWidth() / 3, half = c->GetActualWidth() / 2;
    const auto fill = [&](float from, float to, const UIPaint& paint) {
        painter.Fill({{from, -half}, {from, half}, {to, half}, {to, -half}, {from, -half}}, paint);
    };
    const float edge = kEdge * map, end = (kEdge + kFade) * map;
    fill(-half, edge, sea);
    fill(edge, end, HorizontalGradient{sea, space});
    fill(end, half, space);
}

UIWorldMapLocationNode* UIWorldMapAnimation::NodeOf(int region) const {
    return m_nodes[static_cast<size_t>(std::clamp(region, 1, kRegions)) - 1];
}

void UIWorldMapAnimation::ArrangeContents() {
    FollowBones();
    UICanvas::ArrangeContents();
}

void UIWorldMapAnimation::Step() {
    UICanvas::Step();
    if (m_movesFor <= 0 || IsRetired()) return;
    m_movesFor -= Main::m_dt;
    FollowBones();
}

void UIWorldMapAnimation::FollowBones() {
    const auto place = [this](UIComponent* c, const std::string& bone) {
        TransformS::SetPosition(c->m_TC, {m_rig->PlaceOf(bone), c->m_TC->transform->LocalPosition().z});
    };
    for (size_t i = 0; i < m_nodes.size(); ++i) {
        const std::string bone = IntText(static_cast<int>(i) + 1, 2);
        if (i < m_lands.size()) place(m_lands[i], bone);
        place(m_nodes[i], bone);
    }
}

void UIWorldMapAnimation::Welcome(int region) {
    m_rig->PlayOneTimeAnimation(IntText(region, 2) + "_active");
}

void UIWorldMapAnimation::EnableTooltips(bool enabled) {
    for (const Handle<UIWorldMapLocationNode>& node : m_nodes)
        node->m_hasTooltip = enabled;
}

void UIWorldMapAnimation::Stir(int region) {
    constexpr float kRises = 2.5f;
    m_movesFor = kRises;
    m_rig->PlayOneTimeAnimation(IntText(region, 2) + "_activate", IntText(region, 2) + "_active", true);
    m_lands[static_cast<size_t>(std::clamp(region, 1, kRegions)) - 1]->ScaleTo(
        {.from = 0.9f, .seconds = 1.2f, .style = TweenStyle::ElasticOut});
}

// --- The window

void UIWorldMapHolder::Construct(UIComponent* parent, const Data::PlayerData* player,
                                 Delegate<void()> enteredNewRegion) {
    constexpr float kFastestDrag = 0.166f;  // in heights of the screen, for each frame
    UIScrollableCanvas::Construct(parent, "World map window");
    m_region = std::max(player->saga->region, 1);
    m_enteredNewRegion = std::move(enteredNewRegion);
    const float zoom = 1 / (0.275f * Between(0.75, 0.95, 1));
    SetZoom(zoom);
    m_maxScrollInertialX = m_maxScrollInertialY =
        kFastestDrag * static_cast<float>(UIManager::ScreenHeight) / zoom;
    m_scrollFallOff = 0.925f;

    m_worldMapAnimation = Add<UIWorldMapAnimation>(this, {.width = 1 * ParentWidth, .height = 1 * OwnWidth},
                                                   player, static_cast<bool>(m_enteredNewRegion));
    m_worldMapAnimation->SetRogue();
    // How far the window may go: not up to the painting's edges.
    Add<UICanvas>(
        this,
        {.width = 0.86 * ParentWidth, .height = 0.8 * ParentWidth, .offset = {0.01, -0.01, ParentWidth}});
}

void UIWorldMapHolder::Layout() {
    UIScrollableCanvas::Layout();
    if (m_enteredNewRegion && !std::exchange(m_isUnlocking, true)) return UnlockRegion();
    if (m_isUnlocking) return;
    SetScrollPositionToChild(m_worldMapAnimation->NodeOf(m_region));
    if (!std::exchange(m_isWelcome, true)) m_worldMapAnimation->Welcome(m_region);
}

/// It rocks, more and more, and comes a little nearer and goes.
void UIWorldMapHolder::Step() {
    constexpr float kGrowth = 0.003f, kBreath = 0.0035f, kSwayX = 3, kSwayY = 2;
    UIScrollableCanvas::Step();
    if (IsRetired() || !m_camera) return;
    m_afloat += (1 - m_afloat) * kGrowth;
    m_time += Main::m_gameDeltaTime;
    const auto swing = [this](double seconds) {
        return m_afloat * static_cast<float>(std::cos(m_time / seconds * 2 * std::numbers::pi));
    };
    Engine::SceneObject* camera = m_camera->Owner();
    camera->SetLocalPosition(camera->LocalPosition() + Vector3(kSwayX * swing(22.5), kSwayY * swing(17), 0));
    m_camera->m_size *= 1 + kBreath * swing(20);
}

// --- A new region

void UIWorldMapHolder::After(float seconds, Delegate<void()> step) {
    TimerS::CallLater(m_entity, "new region", seconds, std::move(step));
}

/// How much of the way is behind the window: it sets off gently and is fastest after two fifths of the time.
static float Flown(float time) {
    constexpr float kSteepness = 4, kFirst = -0.6f, kLast = 0.9f;
    const auto rise = [](float x) { return 1 / (1 + std::exp(-kSteepness * x)); };
    const float first = rise(kFirst), last = rise(kLast);
    return (rise(glm::mix(kFirst, kLast, time)) - first) / (last - first);
}

void UIWorldMapHolder::UnlockRegion() {
    constexpr float kSpeed = 65, kShortestFlight = 3, kStart = 0.95f;
    const Ref<UIWorldMapLocationNode> node = m_worldMapAnimation->NodeOf(m_region);
    const Ref<UIWorldMapLocationNode> before = m_worldMapAnimation->NodeOf(m_region - 1);
    const Vector2 from = WindowPositionFor(before), to = WindowPositionFor(node);
    const float flight = std::max(glm::length(to - from) / kSpeed, kShortestFlight);
    FreezeScroll();
    m_worldMapAnimation->EnableTooltips(false);
    SetScrollPositionToChild(before);
    TweenC* move = TweenS::AddFloatTween(
        m_entity, TweenStyle::Linear, 0, 1, flight, kStart,
        {this, [this, from, to](float time) { SetWindowPosition(glm::mix(from, to, Flown(time))); }});
    TweenS::SetRemoveComponentAtFinish(move, true);

    if (before != node) After(0.25f, {before, [before] { before->ChangeTo(RegionState::Completed); }});
    After(1.25f * flight - 2, {node, &UIWorldMapLocationNode::BreakLock});
    After(1.25f * flight, {node, [this, node] {
                               node->ChangeTo(RegionState::TapToUnlock);
                               node->m_entered = {this, &UIWorldMapHolder::EnterRegion};
                           }});
    After(1.5f * flight, {this, [this, node] {
                              UnfreezeScroll();
                              SetScrollPositionToChild(node);
                          }});
    constexpr float kLooksAround = 3.6f;
    After(1.5f * flight + kLooksAround, {this, [this] {
                                             if (!m_isEntering) m_worldMapAnimation->EnableTooltips(true);
                                         }});
}

void UIWorldMapHolder::EnterRegion() {
    constexpr float kUntilSeen = 1.15f;
    SoundManager::PlayUISound("/UIWorldMapRegionUnlocked");
    m_worldMapAnimation->Stir(m_region);
    m_isEntering = true;
    m_worldMapAnimation->EnableTooltips(false);  // they would lie over the celebration
    After(kUntilSeen, {this, [this] {
                           m_isEntering = false;
                           m_worldMapAnimation->EnableTooltips(true);
                           std::exchange(m_enteredNewRegion, nullptr)();
                       }});
}

}  // namespace Brindlemark
