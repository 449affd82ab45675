/*
 * Handles a unit group in edit mode: its physics body, its touches, and the plaque with badge,
 * level number and upgrade arrow. CreateEditPhysics measures the members and builds the body;
 * EditModeUpdate then treats the body's place as the leading one, keeps it inside one half of the
 * field and copies it to the graph element. The plaque is placed in screen coordinates, so it has
 * to be worked out again from the camera as things move. Its parts are kept in handles that are
 * set to null on removal, and the other methods test these before they touch a part.
 */
#include <algorithm>
#include <cmath>

#include "base/VisualRandom.h"
#include "battle/field/BrindlemarkLevel.h"
#include "battle/field/UnitGroupNode.h"
#include "battle/units/BrindlemarkUnitSystem.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitGroup.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "editor/EditorState.h"
#include "editor/GizmoManager.h"
#include "engine/Camera.h"
#include "engine/TextRenderer.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/PrefabS.h"
#include "framework/SpriteS.h"
#include "framework/TextMeshS.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "ui/core/UIManager.h"
#include "ui/materials/BMUIConfig.h"

namespace Brindlemark {

using namespace ChipmunkProWrapper;

namespace {

constexpr float kTouchRadius = 3;
/// The armies keep this far from the middle of the field.
constexpr float kMiddleGap = 1;
/// How far a group may be outside before it is put back.
constexpr float kTolerance = 0.5f;
constexpr float kEliteScale = 1.7f;

bool IsRotated(const GraphElement* element) {
    const auto* node = dynamic_cast<const UnitGroupNode*>(element);
    return node && node->m_rotated;
}

/// Round groups get a circle, others an octagon that is a little uneven, so that groups slide off each other.
ucpShape EditShape(float width, float height) {
    const ucpShapeSettings settings{
        .categories = 1, .mask = 1, .mass = 1, .collisionType = ::CollisionType::Any};
    // Sides that differ by less than 1 count as round. The circle takes the larger one: 4 by 4.5
    // gives a radius of 2.25.
    if (std::abs(width - height) < 1) return ucpCircleShape(std::max(width, height) / 2, settings);
    // Pulls a corner of the box inwards by 5 to 20 percent on each axis. For 6 by 4, the corner
    // (3, 2) lands between 2.4 and 2.85 in x and between 1.6 and 1.9 in y.
    const auto corner = [&](float x, float y) {
        const float inX = VisualRandom().Range(0.8f, 0.95f), inY = VisualRandom().Range(0.8f, 0.95f);
        return Vector2(x * width / 2 * inX, y * height / 2 * inY);
    };
    // The points go round the box in one direction. The middles of the sides keep the full size
    // and the corners at least 0.8 of it, so the outline stays convex.
    return ucpPolyShape({corner(-1, 1),
                         {0, height / 2},
                         corner(1, 1),
                         {width / 2, 0},
                         corner(1, -1),
                         {0, -height / 2},
                         corner(-1, -1),
                         {-width / 2, 0}},
                        settings);
}

/// The word for a level in the names of badges.
std::string Tier(int level, bool isElite, std::string_view size) {
    const std::string ending(size);
    if (level > 149) return "ultra" + ending;
    if (level > 99) return "master" + ending;
    if (level > 49) return "gold" + ending;
    if (level > 19) return "silver" + ending;
    // Levels 10 to 19 have a bronze badge of their own, except for elites. The 2 goes after the
    // size, so level 15 gives "bronze_small2".
    return "bronze" + ending + (level < 10 || isElite ? "" : "2");
}

std::string BadgePrefix(bool isElite) {
    return isElite ? "unit_lvl_elite_" : "unit_lvl_";
}

}  // namespace

// --- Body and place

Vector2 UnitGroup::UnitExtents() const {
    // Half the size of one member. A circle uses its width for both axes.
    const float x = m_unit->colliderSizeWidth / 2;
    const float y = m_unit->colliderShape == "circle" ? x : m_unit->colliderSizeHeight / 2;
    return IsRotated(m_graphElement) ? Vector2(y, x) : Vector2(x, y);
}

void UnitGroup::CreateEditPhysics() {
    if (m_editCmb) ChipmunkProS::RemoveBody(m_editCmb);
    m_xMax = m_yMax = -999999;
    m_xMin = m_yMin = 999999;
    for (const Ref<UnitBase>& child : m_children) {
        const Vector3 place = child->m_TC->transform->LocalPosition();
        m_xMin = std::min(m_xMin, place.x);
        m_xMax = std::max(m_xMax, place.x);
        m_yMin = std::min(m_yMin, place.y);
        m_yMax = std::max(m_yMax, place.y);
    }
    // Without children the huge start values would remain, so the box shrinks to the origin and
    // then gets the extents of one unit.
    if (m_children.empty()) m_xMin = m_xMax = m_yMin = m_yMax = 0;
    // So far the box spans only the centres of the members. Centres at x -2 and 2 with an extent
    // of 0.5 give -2.5 to 2.5. EditModeUpdate reads these bounds later.
    const Vector2 extents = UnitExtents();
    m_xMin -= extents.x;
    m_xMax += extents.x;
    m_yMin -= extents.y;
    m_yMax += extents.y;

    const float uneven = VisualRandom().Range(-0.01f, 0.01f);
    const std::vector<ucpShape> shapes{EditShape(m_xMax - m_xMin + uneven, m_yMax - m_yMin + uneven)};
    const bool movable = m_graphElement && m_graphElement->m_isMoveable;
    m_editCmb = movable ? ChipmunkProS::AddDynamicBody(m_TC, shapes, m_unitC.Get())
                        : ChipmunkProS::AddStaticBody(m_TC, shapes, m_unitC.Get());
    if (!movable) return;
    // With an infinite moment, other groups can push the body but not turn it.
    ucpBodySetMoment(m_editCmb->body, std::numeric_limits<float>::infinity());
    ucpBodySetLinearDamp(m_editCmb->body, Vector2(0.05f));
}

UnitGroup::LevelBounds2D UnitGroup::GetEditBoundSize() const {
    LevelBounds2D bounds;
    for (const Ref<UnitBase>& child : m_children) {
        const Vector3 place = child->m_TC->transform->LocalPosition();
        bounds.xMin = std::min(bounds.xMin, place.x);
        bounds.xMax = std::max(bounds.xMax, place.x);
        bounds.yMin = std::min(bounds.yMin, place.y);
        bounds.yMax = std::max(bounds.yMax, place.y);
    }
    const Vector2 extents = UnitExtents();
    return {bounds.yMin - extents.y, bounds.yMax + extents.y, bounds.xMin - extents.x,
            bounds.xMax + extents.x};
}

// The 1s are the category and mask that EditShape sets, so both places must agree. With 0 the body
// passes through others.
void UnitGroup::SetCollision(bool value) {
    if (m_editCmb) ChipmunkProS::SetBodyShapeFilter(m_editCmb, value ? 1 : 0, value ? 1 : 0);
}

void UnitGroup::EditModeUpdate() {
    if (m_editing) {
        if (const auto* level = dynamic_cast<BrindlemarkLevel*>(m_level.Get())) {
            m_editW = level->m_editWidth;
            m_editH = level->m_editHeight;
        }
        if (m_editCmb) {
            if (!m_graphElement || !m_graphElement->m_TC) return;
            // Physics may have moved the body since the last update, so its place is read first
            // and the graph element follows.
            const Vector2 was = ucpBodyGetPos(m_editCmb->body);
            Vector2 place = was;
            // The allowed part lies left of the middle, so its x values are negative: a width of
            // 20 gives -21 to -1.
            const float top = m_editH / 2, right = -kMiddleGap, left = right - m_editW;
            // A small overlap is left alone, but a correction goes right to the edge. With top 10
            // and m_yMax 2, y 8.4 stays and y 8.6 becomes 8.
            if (place.y + m_yMax > top + kTolerance) {
                place.y = top - m_yMax;
            } else if (place.y + m_yMin < -top - kTolerance) {
                place.y = -top - m_yMin;
            }
            if (place.x + m_xMax > right + kTolerance) {
                place.x = right - m_xMax;
            } else if (place.x + m_xMin < left - kTolerance) {
                place.x = left - m_xMin;
            }
            if (place != was) ucpBodySetPos(m_editCmb->body, place);
            m_graphElement->m_position = Vector3(place, 0);
            TransformS::SetGlobalPosition(m_graphElement->m_TC, m_graphElement->m_position);
            PlacePlaque();
        }
        UpdateUpgradeAlphaTween();
    }
    UpdateUpgradePlaque();
}

void UnitGroup::SetPosition(Vector3 pos) {
    if (m_graphElement) {
        m_graphElement->m_position = pos;
        if (m_graphElement->m_TC) TransformS::SetGlobalPosition(m_graphElement->m_TC, pos);
    }
    if (m_editing) {
        // The body has to move too, or the next EditModeUpdate would put the graph element back at
        // the body's old place.
        if (m_editCmb) ucpBodySetPos(m_editCmb->body, pos);
        TransformS::SetGlobalPosition(m_TC, pos);
    }
    PlacePlaque();
}

// --- Touches

void UnitGroup::EnableTouches() {
    if (m_graphElement && !m_graphElement->m_TAC) CreateGraphElementTouchArea(kTouchRadius);
}

void UnitGroup::DisableTouches() {
    if (!m_graphElement || !m_graphElement->m_TAC) return;
    TouchAreaS::RemoveArea(m_graphElement->m_TAC);
    // The null lets EnableTouches make a new area and stops PlacePlaque.
    m_graphElement->m_TAC = nullptr;
}

void UnitGroup::SelectionTouchHandler(TouchAreaC* /*area*/, TouchAreaPhase phase, bool touchIsSecondary,
                                      const TouchList& touches) {
    if (touches.size() != 1 || !m_editing || !m_graphElement) return;
    // On the way from one battle to the next nothing would take the selection back before the fight.
    if (!Main::m_currentGame->GetActiveStateOfType<Corbeline::EditorState>()) return;
    // This comes before the phase is checked, so a single touch is cancelled in its later phases
    // too, even when it changes no selection.
    TouchAreaS::CancelAllTouches(touches.front());
    const bool selected = m_graphElement->m_selected;
    // Only the start of a primary touch toggles the selection. m_preventDeselection works in one
    // direction: a selected group stays selected, but an unselected one can still be added.
    if (phase != TouchAreaPhase::Began || touchIsSecondary || (m_preventDeselection && selected)) return;
    if (selected) {
        Corbeline::GizmoManager::RemoveFromSelection(m_graphElement);
    } else {
        Corbeline::GizmoManager::AddToSelection(m_graphElement);
    }
    Corbeline::GizmoManager::Update();
}

// --- The plaque

std::string UnitGroup::GetBadgeGraphicsNameByLevel(int level, bool isElite) {
    return BadgePrefix(isElite) + Tier(level, isElite, "");
}

// A boost hides both tier and elite. Otherwise an elite group at level 60 gives
// "unit_lvl_elite_gold_small".
std::string UnitGroup::GetSmallBadgeGraphicsNameByLevel(int level, bool isBoosted, bool isElite) {
    return isBoosted ? "unit_lvl_boost" : BadgePrefix(isElite) + Tier(level, isElite, "_small");
}

// Moves the origin from the corner of the screen to its middle: on a screen of 1000 by 600, the
// point (500, 300) becomes (0, 0). Without a camera the result is (0, 0) as well.
Vector2 UnitGroup::PlaqueOnScreen() const {
    if (!CameraS::m_mainCamera) return Vector2(0);
    return Vector2(CameraS::m_mainCamera->WorldToScreen(m_TC->transform->Position() + m_offset)) -
           Vector2(UIManager::ScreenWidth, UIManager::ScreenHeight) / 2.0f;
}

/// Groups that nobody can touch have no plaque that moves.
void UnitGroup::PlacePlaque() {
    if (m_spriteTC && m_graphElement && m_graphElement->m_TAC)
        TransformS::SetGlobalPosition(m_spriteTC, Vector3(PlaqueOnScreen(), UPGRADE_PLAQUE_Z_OFFSET));
}

// Takes the largest x and the largest y separately, perhaps from different members, and neither
// below 0. Members at (-2, 1) and (3, -1), sized 2 by 2 with a bar offset of 1, give (4.25, 3,
// -1).
Vector3 UnitGroup::CalculatePlaqueOffset() const {
    Vector2 corner(0);
    for (const Ref<UnitBase>& child : m_children)
        corner = glm::max(corner, Vector2(child->m_TC->transform->LocalPosition()));
    Vector2 size(m_unit->colliderSizeWidth, m_unit->colliderSizeHeight);
    if (IsRotated(m_graphElement)) std::swap(size.x, size.y);
    const float height = m_unit->hitpointsBarVerticalOffset;
    return {corner.x + size.x / 2 + 0.25f, corner.y + size.y / 2 + height, -height};
}

void UnitGroup::CreateSpriteTC() {
    m_spriteTC = TransformS::AddComponent(m_entity, Vector3(0));
    m_spriteTC->transform->SetName("SpriteTC");
    TransformS::ParentComponent(m_spriteTC, m_TC);
}

bool UnitGroup::ShowUpgradeArrows() const {
    return m_showUpgradeArrows && GameManager::m_ftueManager->CanUpgradeUnit();
}

void UnitGroup::CreateUpgradePlaque(bool showUpgradeArrows, bool tweenIn, bool boostingForceDisabled) {
    if (m_data->HasTag("grb") || m_unit->boss) return;  // its armour is shown there
    m_showUpgradeArrows = showUpgradeArrows;
    if (!m_spriteTC) CreateSpriteTC();
    // What an earlier call built goes first, as a scale tween still running would overwrite the
    // scales set below. m_spriteTC itself is reused.
    DestroyUpgradeIconPrefabs();
    RemoveUpgradeIconTweens();
    TransformS::SetScale(m_spriteTC, Vector3(1));
    m_offset = CalculatePlaqueOffset();
    TransformS::SetGlobalPosition(m_spriteTC, Vector3(PlaqueOnScreen(), UPGRADE_PLAQUE_Z_OFFSET));

    const bool isElite = m_data->HasTag("elite"), isBoosted = IsBoosted() && !boostingForceDisabled;
    // The badge follows m_upgradeLevel, but the number on it comes from LevelUsedForUnitInfo.
    SpriteC* badge = SpriteS::AddComponent(
        m_spriteTC, SpriteS::GetFrame(GetSmallBadgeGraphicsNameByLevel(m_upgradeLevel, isBoosted, isElite)));
    const float frameHeight = badge->frame->height, height = badge->height;
    m_upgradeIconPrefabC = SpriteS::ConvertSpritesToPrefabComponent(m_spriteTC, true).front();
    // UpdateUpgradePlaque adds the depth to this stored position, so that it doesn't pile up from
    // update to update.
    m_plaqueOrigLocalPos = m_upgradeIconPrefabC->p_object->LocalPosition();
    AddLevelNumber(height, isBoosted, isElite);
    if (ShowUpgradeArrows()) AddUpgradeArrow(height);

    // Makes the badge frame 5.05 percent of the screen height. A screen of 1000 and a frame of 101
    // give a scale of 0.5, or 0.85 for an elite group.
    const float size =
        static_cast<float>(UIManager::ScreenHeight) * 0.0505f / frameHeight * (isElite ? kEliteScale : 1);
    if (tweenIn || (isBoosted && m_boostedLevelJustChanged)) {
        TransformS::SetScale(m_spriteTC, Vector3(0, 0, 1));
        m_upgradeIconScaleTween =
            TweenS::AddTransformTween(m_spriteTC, TweenedProperty::Scale, TweenStyle::ElasticOut,
                                      Vector3(size, size, 1), 0.9f, 0, true);
    } else {
        TransformS::SetScale(m_spriteTC, Vector3(size, size, 1));
    }
}

void UnitGroup::AddLevelNumber(float badgeHeight, bool isBoosted, bool isElite) {
    const int level = LevelUsedForUnitInfo();
    const FontData font = BMUIConfig::GetUnitLevelFontData(level, isBoosted);
    const FontColors& colors = font.colors;
    // An elite number fills less of its badge, yet with kEliteScale and an equal frame it is still
    // larger on the screen: 0.5775 * 1.7 is about 0.98, against 0.77.
    const float height = badgeHeight * (isElite ? 0.5775f : 0.77f);
    const auto add = [&](Vector2 offset, std::string_view color) {
        TextMeshC* text =
            TextMeshS::AddComponent(m_spriteTC, Vector3(offset * height, 0), font.font, height,
                                    Align::Capline, SpriteS::GetSheet("unit_lvl_boost")->m_camera);
        TextMeshS::SetRectTransformSize(text, badgeHeight * 1.5f, height);
        TextMeshS::SetText(text, std::to_string(level));
        TextMeshS::SetColor(text, color);
        return text;
    };
    auto& [shadow, number] = m_levelTexts;
    if (!colors.shadow.empty()) {
        shadow = add(colors.shadowDirection, colors.shadow);
        TextMeshS::SetDilation(shadow, colors.shadowDilation);
    }
    number = add(Vector2(0), colors.color);
    if (colors.HasGradient()) TextMeshS::SetGradients(number, colors.gradientTop, colors.gradientBottom);
    if (!colors.outline.empty()) TextMeshS::SetOutline(number, colors.outline, colors.outlineWidth);
    PlaceLevelTexts(0);
}

// Smaller depths lie in front, so the number at depth - 0.02 covers the shadow at depth - 0.01. A
// missing shadow still uses up its step, which keeps the number's depth the same.
void UnitGroup::PlaceLevelTexts(float depth) {
    for (const Handle<TextMeshC>& text : m_levelTexts) {
        depth -= 0.01f;
        if (text) text->m_go->SetLocalPosition({Vector2(text->m_go->LocalPosition()), depth});
    }
}

void UnitGroup::RemoveLevelTexts() {
    for (Handle<TextMeshC>& text : m_levelTexts) {
        if (text) TextMeshS::RemoveComponent(text);
        text = nullptr;
    }
}

/// Points out that the group can be upgraded. All arrows beat together.
void UnitGroup::AddUpgradeArrow(float badgeHeight) {
    m_arrowSpriteTC = TransformS::AddComponent(m_entity, Vector3(0));
    m_arrowSpriteTC->transform->SetName("ArrowTC");
    TransformS::ParentComponent(m_arrowSpriteTC, m_spriteTC);
    const SpriteC* arrow = SpriteS::AddComponent(m_arrowSpriteTC, "upgrade_available_arrow");
    TransformS::SetPosition(m_arrowSpriteTC, {0, badgeHeight * 0.25f + arrow->height * 0.5f, 0.01f});
    m_upgradeArrowPrefabC = SpriteS::ConvertSpritesToPrefabComponent(m_arrowSpriteTC, true).front();
    // Waits for the next whole second of the shared tween timer. At 12.3 the arrow starts after
    // 0.7, in step with arrows made at other times.
    const float untilNextBeat = 1 - std::fmod(TweenS::m_generalTweenTimer, 1.0f);
    m_arrowTween = TweenS::AddTransformTween(m_arrowSpriteTC, TweenedProperty::Scale, TweenStyle::Linear,
                                             Vector3(1.45f, 1.45f, 1), 0.5f, untilNextBeat, false);
    TweenS::SetAdditionalTweenProperties(m_arrowTween, -1, true, TweenStyle::CubicOut);
}

void UnitGroup::UpdateUpgradePlaque() {
    if (!m_TC || !m_upgradeIconPrefabC) return;
    const Vector2 place = PlaqueOnScreen();
    if (m_spriteTC) TransformS::SetGlobalPosition(m_spriteTC, Vector3(place, UPGRADE_PLAQUE_Z_OFFSET));
    // Plaques further down the screen lie over those behind them.
    m_upgradeIconPrefabC->p_object->SetLocalPosition(m_plaqueOrigLocalPos + Vector3(0, 0, place.y));
    PlaceLevelTexts(place.y);
    if (!m_upgradeArrowPrefabC) return;
    Vector3 arrow = m_upgradeArrowPrefabC->p_object->LocalPosition();
    // The depth is replaced and not added to, with the same gap of 0.01 as in AddUpgradeArrow.
    arrow.z = place.y + 0.01f;
    m_upgradeArrowPrefabC->p_object->SetLocalPosition(arrow);
}

void UnitGroup::RemoveUpgradeIcon(bool tweenOut) {
    RemoveUpgradeIconTweens();
    if (!tweenOut || !m_spriteTC) {
        RemovePlaque();
        return;
    }
    // The tween only yields a number that falls from 1 to 0 in a quarter of a second.
    // UpdateUpgradeAlphaTween applies it while the group is being edited, and RemovePlaque runs at
    // the end.
    m_upgradeIconAlphaTween =
        TweenS::AddTween(m_spriteTC->p_entity, TweenStyle::Linear, 1.0f, 0.0f, 0.25f, 0);
    TweenS::AddTweenEndEventListener(m_upgradeIconAlphaTween, {this, &UnitGroup::RemovePlaque});
}

void UnitGroup::UpdateUpgradeAlphaTween() {
    if (!m_upgradeIconAlphaTween) return;
    // The prefabs get the default colour with the new alpha. The texts get only the alpha, so the
    // colours from AddLevelNumber stay.
    Color color = SpriteS::m_defaultColor;
    color.a = m_upgradeIconAlphaTween->currentValue.x;
    for (PrefabC* part : {m_upgradeIconPrefabC.Get(), m_upgradeArrowPrefabC.Get()})
        if (part) PrefabS::SetVertexColors(part, color);
    for (const Handle<TextMeshC>& text : m_levelTexts)
        if (text) TextMeshS::SetAlpha(text, color.a);
}

// Tweens go first because they act on the transforms, which go last. The arrow's transform is a
// child of the plaque's and is removed before it.
void UnitGroup::RemovePlaque() {
    RemoveUpgradeIconTweens();
    DestroyUpgradeIconPrefabs();
    for (Handle<TransformC>* part : {&m_arrowSpriteTC, &m_spriteTC}) {
        if (*part) TransformS::RemoveComponent(*part);
        *part = nullptr;
    }
}

void UnitGroup::RemoveUpgradeIconTweens() {
    // The loop holds pointers to the handles, so the null reaches the members themselves and a
    // second call finds nothing to remove.
    for (Handle<TweenC>* tween : {&m_upgradeIconScaleTween, &m_upgradeIconAlphaTween, &m_arrowTween}) {
        if (*tween) TweenS::RemoveComponent(*tween);
        *tween = nullptr;
    }
}

// Leaves the transforms in place, which lets CreateUpgradePlaque fill m_spriteTC again. Until then
// UpdateUpgradePlaque returns early, as the badge's handle is null.
void UnitGroup::DestroyUpgradeIconPrefabs() {
    for (Handle<PrefabC>* part : {&m_upgradeIconPrefabC, &m_upgradeArrowPrefabC}) {
        if (*part) PrefabS::RemoveComponent(*part);
        *part = nullptr;
    }
    RemoveLevelTexts();
}

}  // namespace Brindlemark
