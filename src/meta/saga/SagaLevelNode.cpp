#include "meta/saga/SagaLevelNode.h"

#include <cmath>
#include <numbers>

#include "base/Numbers.h"
#include "common/GameManager.h"
#include "data/Definitions.h"
#include "data/Gacha.h"
#include "data/Player.h"
#include "data/Units.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/TimerS.h"
#include "meta/battle/ModeBattles.h"
#include "meta/widgets/Effects.h"
#include "meta/widgets/Reward.h"
#include "meta/widgets/UnitPicture.h"
#include "ui/Screen.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

using enum RelativeTo;
using namespace Corbeline;

void UICSagaLevelNode::Construct(UIComponent* parent, const SagaEncounterConfig* encounter,
                                 const Data::PlayerData& player, bool isAtTop) {
    UICanvas::Construct(parent, false, "Saga node");
    m_encounter = encounter;
    m_nodeState = StateOf(*encounter, player);
    if (m_nodeState == NodeState::CURRENT) AddRing();
    m_nodeButton = Add<UICButton>(
        this, {.width = 2 * ParentHeight, .height = 2 * ParentHeight, .margins = 0, .stopsTouches = true},
        Delegate<void()>(this, &UICSagaLevelNode::Tapped));
    EntityManager::AddTagForEntity(m_nodeButton->m_entity, "Saga node " + IntText(encounter->number));
    m_nodeButton->RemoveDrawHandler();
    AddPicture(m_nodeButton, m_nodeState);
    if (m_nodeState != NodeState::COMPLETED && encounter->floatingReward)
        AddReward(*encounter->floatingReward, player, isAtTop);
}

UICSagaLevelNode::NodeState UICSagaLevelNode::StateOf(const SagaEncounterConfig& encounter,
                                                      const Data::PlayerData& player) {
    const Data::SagaProgress& progress = *player.saga;
    if (progress.sagaComplete || encounter.index < progress.index) return NodeState::COMPLETED;
    return encounter.index == progress.index ? NodeState::CURRENT : NodeState::LOCKED;
}

void UICSagaLevelNode::Tapped() {
    if (m_nodeState == NodeState::CURRENT) {
        SoundManager::PlayUISound("/UIButtonGeneral");
        GetState()->CallAction(ModeBattles::ACTION_NEXT_SAGA_BATTLE);
        return;
    }
    const bool isWon = m_nodeState == NodeState::COMPLETED;
    UIForegroundText::AddDefaultFloatingTextToUIElement(
        m_parent, I18n::Translate(isWon ? "saga_node_won" : "saga_node_locked", {m_encounter->number - 1}));
}

// --- What it looks like

UICanvas* UICSagaLevelNode::AddPicture(UIComponent* parent, NodeState state) {
    const char* look = state == NodeState::COMPLETED ? "cleared"
                       : state == NodeState::CURRENT ? "active"
                                                     : "locked";
    auto* picture = New<UICanvas>(parent);
    New<UICSpriteFitted>(
        picture, SpriteS::GetFrame(std::string("saga_node_") + (m_encounter->boss ? "boss_" : "") + look));
    if (state == NodeState::LOCKED)
        Add<UICSpriteFitted>(picture,
                             {.width = 0.4 * ParentHeight,
                              .height = 0.4 * ParentHeight,
                              .offset = {0, 0.15, ParentWidth},
                              .depth = -2},
                             SpriteS::GetFrame("lock"));
    if (state == NodeState::CURRENT)
        Add<UICTextFitted>(picture,
                           {.width = 0.6 * ParentWidth,
                            .height = 0.42 * ParentHeight,
                            .offset = {0, 0.165, ParentWidth},
                            .depth = -2},
                           IntText(m_encounter->number),
                           BMUIConfig::GetCustomFontDataWithOutlineAndShadow("eaeaa1", -0.06f));
    return picture;
}

/// It lies on the ground and turns.
void UICSagaLevelNode::AddRing() {
    constexpr float kTilt = 40, kRound = 4;
    m_ring =
        Add<UICanvas>(this, {.width = 2.2 * ParentHeight, .height = 2.2 * ParentHeight, .depth = 5}, false);
    m_ring->SetDrawHandler(&DrawRing);
    TweenC* turn = TweenS::AddTransformTween(m_ring->m_TC, TweenedProperty::Rotation, TweenStyle::Linear,
                                             Vector3(kTilt, 0, 0), Vector3(kTilt, 0, -360), kRound, 0, false);
    TweenS::SetAdditionalTweenProperties(turn, -1, false, TweenStyle::Linear);
}

void UICSagaLevelNode::DrawRing(UIComponent* c) {
    constexpr int kDashes = 7, kSteps = 12;
    constexpr float kShare = 0.6f;  // of the way from one to the next
    UIPainter painter(c);
    const float radius = c->GetActualHeight() / 2, width = 0.1f * c->GetActualHeight();
    for (int dash = 0; dash < kDashes; ++dash) {
        Points arc;
        for (int i = 0; i <= kSteps; ++i) {
            const float part = static_cast<float>(dash) + kShare * static_cast<float>(i) / kSteps;
            const float angle = part / kDashes * 2 * std::numbers::pi_v<float>;
            arc.push_back(radius * Vector2(std::sin(angle), std::cos(angle)));
        }
        const UIStroke stroke(width, GeometryGenerator::Position::Center);
        painter.Stroke(arc, kWhite, stroke);
        painter.Stroke(arc, "00000077", stroke, {.depth = 5, .offset = {0, -0.4f * width}});
    }
}

// --- The reward that floats over it

void UICSagaLevelNode::AddReward(const GenericItemData& reward, const Data::PlayerData& player,
                                 bool isAtTop) {
    m_reward = Add<UICanvas>(this, {.width = 1.85 * ParentHeight,
                                    .height = 1.85 * ParentHeight,
                                    .offset = {isAtTop ? 2.1 : 0, isAtTop ? 0.1 : 1.5, ParentHeight},
                                    .depth = -4});
    auto* card = New<UICSpriteFitted>(m_reward, SpriteS::GetFrame("rank_progression_reward_background"));
    if (reward.category == ItemKinds::UNIT && reward.amount <= 1 &&
        !GameManager::IsUnitUnlocked(player, reward.name))
        return AddUnlockedUnit(card, reward.name);
    const Ref<Data::GachaConfigDataObject> chest =
        Definitions::GetGeneratedGachaConfig(reward.category, reward.name, reward.amount);
    Add<UICReward>(card, {.width = 0.9 * ParentWidth, .offset = {0, 0.25, ParentHeight}, .depth = -2}, chest,
                   RewardSource());
}

void UICSagaLevelNode::AddUnlockedUnit(UIComponent* card, const std::string& unitGroup) {
    const auto* group = Definitions::GetUnitGroup(unitGroup);
    if (!group) return;
    auto* podium = Add<UICUnitPodiumLayout>(card,
                                            {.width = 0.8 * ParentWidth,
                                             .height = 2 * OwnWidth,
                                             .align = {.y = 0},
                                             .offset = {0, 0.3, ParentHeight},
                                             .depth = -2},
                                            group->rarity, 1);
    New<UIUnitPicture>(podium->m_unitCanvas, unitGroup);
    Add<UICTextFitted>(card,
                       {.width = 1.4 * ParentWidth,
                        .height = 0.35 * ParentHeight,
                        .align = {.y = 0},
                        .offset = {0, 0.15, ParentHeight},
                        .depth = -5},
                       I18n::Translate("Unlock!"), BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
}

/// Rewards bob up and down, one after the other along the path.
void UICSagaLevelNode::Step() {
    constexpr double kRound = 2, kLateness = 0.09;
    constexpr float kRise = 0.175f;
    UICanvas::Step();
    if (!m_reward || IsRetired()) return;
    const double time = Main::m_gameTimeSinceAppStarted - kLateness * m_encounter->index;
    const float up = 0.5f - 0.5f * static_cast<float>(std::cos(time / kRound * 2 * std::numbers::pi));
    Vector3 place = m_reward->m_TC->transform->LocalPosition();
    place.y = m_reward->m_actualOffset.y + kRise * up * m_reward->GetActualHeight();
    TransformS::SetPosition(m_reward->m_TC, place);
}

// --- News

/// Jumps up like something soft.
void UICSagaLevelNode::Pop(UIComponent* part, float delay) {
    part->ScaleTo({.from = 0, .seconds = 0.6f, .after = delay, .style = TweenStyle::ElasticOut});
    TimerS::CallLater(part->m_entity, "pop", delay,
                      {part, [] { SoundManager::PlayUISound("/UIMapNodeAppear"); }});
}

void UICSagaLevelNode::Appear(float delay) {
    TransformS::SetScale(m_TC, 0);
    TimerS::CallLater(m_entity, "appear", delay, {this, &UICSagaLevelNode::Leap});
}

/// Out of nothing, towards the viewer.
void UICSagaLevelNode::Leap() {
    constexpr float kSeconds = 0.6f, kHeight = 1.5f, kNearer = 20;
    const Vector3 place = m_TC->transform->LocalPosition();
    TweenS::AddTransformTween(m_TC, TweenedProperty::Scale, TweenStyle::ElasticOut, Vector3(0, 0, 1),
                              Vector3(1), kSeconds, 0, true);
    TweenS::AddTransformTween(m_TC, TweenedProperty::Position, TweenStyle::ExpoOut, place,
                              place + Vector3(0, kHeight * GetActualHeight(), -kNearer), kSeconds, 0, true);
    if (m_reward) m_reward->Hide();
    TimerS::CallLater(m_entity, "land", kSeconds, {this, [this, place] { Land(place); }});
}

/// It is squashed, and its reward comes out.
void UICSagaLevelNode::Land(Vector3 place) {
    constexpr float kFall = 0.35f, kStretch = 0.6f;
    SoundManager::PlayUISound("/UIMapNodeAppear");
    TweenS::AddTransformTween(m_TC, TweenedProperty::Position, TweenStyle::ElasticOut,
                              m_TC->transform->LocalPosition(), place, kFall, 0, true);
    TweenS::AddTransformTween(m_TC, TweenedProperty::Scale, TweenStyle::ElasticOut, Vector3(1.25f, 0.75f, 1),
                              Vector3(1), kStretch, 0, true);
    if (!m_reward) return;
    m_reward->Show();
    m_reward->ScaleTo({.from = 0, .seconds = 0.4f, .style = TweenStyle::ElasticOut});
}

void UICSagaLevelNode::ChangeFrom(NodeState before, float delay) {
    constexpr float kShrink = 0.15f;
    auto* old = Add<UICanvas>(this, {.width = 2 * ParentHeight, .height = 2 * ParentHeight, .depth = -3});
    AddPicture(old, before);
    old->Update();
    old->ScaleTo({.to = 0, .seconds = kShrink, .after = delay, .then = {old, [old] { old->DestroyNow(); }}});
    Pop(m_nodeButton, delay + kShrink);
    if (!m_ring) return;
    m_ring->Hide();  // until the lock has gone
    const auto grow = [ring = m_ring] {
        ring->Show();
        ring->ScaleTo({.from = 0.7f, .seconds = 1, .style = TweenStyle::ElasticOut});
    };
    TimerS::CallLater(m_entity, "ring", delay + kShrink, {m_ring, grow});
}

}  // namespace Brindlemark
