#include "meta/artifacts/ArtifactSlots.h"

#include "base/Numbers.h"
#include "content/I18n.h"
#include "data/Artifacts.h"
#include "data/GameConfig.h"
#include "data/ItemKinds.h"
#include "data/Level.h"
#include "framework/Entity.h"
#include "meta/collection/ArtifactCards.h"
#include "meta/widgets/HideableUIElement.h"
#include "meta/widgets/ItemPicture.h"
#include "ui/materials/BMUIConfig.h"

namespace Brindlemark {

using Corbeline::UICSpriteFitted, Corbeline::UICTextFitted;
using enum RelativeTo;
using Artifacts::ArtifactInventoryItem;

void UIArmyArtifactSlot::Construct(UIComponent* parent, int index, Pull pull) {
    constexpr std::string_view kRarities[] = {ItemKinds::BRONZE, ItemKinds::SILVER, ItemKinds::GOLD};
    ItemSlot::Construct(parent, ArtifactFrameOf(kRarities[std::clamp(index, 0, 2)]));
    m_index = index;
    m_pull = std::move(pull);
    SetHitStateActionCall(ARTIFACT_ARMY_SLOT_PRESSED);
    EntityManager::AddTagForEntity(m_entity, "Artifact slot " + IntText(index + 1));
}

void UIArmyArtifactSlot::Clear() {
    Empty();
    for (Handle<UIComponent>* part : {&m_badge, &m_lock, &m_lockText})
        if (*part) (*part)->DestroyNow();
}

void UIArmyArtifactSlot::FillWithAnArtifact(ArtifactInventoryItem* item) {
    const auto* before = m_objectData.As<ArtifactInventoryItem>();
    const bool isNew = !before || before->artifactId != item->artifactId;
    Clear();
    SetObjectData(item);
    auto* icon = Add<UIArtifactInventoryItemIcon>(
        this, {.width = 0.8 * ParentHeight, .height = 0.8 * ParentHeight, .depth = -2}, item->artifactId);
    m_badge = Add<UIArtifactTierAndLevelBadge>(this,
                                               {.width = 0.3 * ParentHeight,
                                                .height = 0.3 * ParentHeight,
                                                .align = {.y = 1},
                                                .offset = {0.38, 0, ParentHeight},
                                                .depth = -4},
                                               item->tier, item->level);
    const bool isShown = m_actualWidth > 0;
    if (isShown) {
        icon->Update();
        m_badge->Update();
    }
    Fill(icon, isNew && isShown);
    m_touchTweeningComponent = icon;
}

void UIArmyArtifactSlot::SetEmpty() {
    Clear();
    SetObjectData({});
}

void UIArmyArtifactSlot::SetLocked(int unlockRank) {
    SetEmpty();
    m_lock = Add<UICSpriteFitted>(
        this,
        {.height = 0.3 * ParentHeight, .align = {.y = 1}, .offset = {0.38, 0, ParentHeight}, .depth = -4},
        SpriteS::GetFrame("lock"));
    FontData font = BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow();
    font.colors.color = "b4c8c0";
    m_lockText = Add<UICTextFitted>(
        this, {.width = 0.62 * ParentHeight, .height = 0.5 * ParentHeight, .depth = -4},
        I18n::Translate("rank_requirement_rank_only", {"<br>" + IntText(unlockRank)}), font);
    if (m_actualWidth > 0) Update();
}

/// There is nothing to scroll here, so any way will do.
void UIArmyArtifactSlot::TouchHandler(TouchAreaC* area, TouchAreaPhase phase, bool isSecondary,
                                      const std::vector<Ref<QLTouch>>& touches) {
    constexpr float kDrags = 0.04f;
    ItemSlot::TouchHandler(area, phase, isSecondary, touches);
    if (touches.empty() || IsRetired()) return;
    if (phase == TouchAreaPhase::Began) m_isDetecting = !m_objectData.IsNone();
    const QLTouch& touch = *touches.front();
    if (!m_isDetecting || glm::distance(touch.m_startPosition, touch.m_currentPosition) <
                              kDrags * static_cast<float>(UIManager::ScreenHeight))
        return;
    m_isDetecting = false;
    if (m_pull) m_pull(m_index, touches.front());
}

// --- The row

void ArtifactArmySpecificSlots::Construct(State* state, const UIArmyArtifactSlot::Pull& pull,
                                          const Carried& artifacts, int playerRank) {
    UIRootContainer::Construct(state, false, false, true, true, "armyArtifactListingContainer");
    auto* half = Add<UICanvas>(this, {.width = 0.5 * ScreenWidth, .align = {.x = 0}});
    auto* row = Add<UICanvas>(half, {.width = 3.4 * OwnHeight,
                                     .height = Between(0.15, 0.17) * ScreenHeight,
                                     .align = {.y = 1},
                                     .offset = {0, Between(-0.055, -0.02), ScreenHeight}});
    for (int i = 0; i < 3; ++i)
        m_slots.emplace_back(Add<UIArmyArtifactSlot>(row,
                                                     {.width = 1 * ParentHeight,
                                                      .height = 1 * ParentHeight,
                                                      .offset = {1.15 * (i - 1), 0, ParentHeight},
                                                      .stopsTouches = true},
                                                     i, pull));
    UpdateArtifactSlots(artifacts, playerRank);  // none of them is new
    Update();
    m_slider = New<HideableUIElement>(this, Vector2(0, 0.3f), ScreenHeight);
    m_slider->HideUI(false);
    m_slider->ShowUI(true);
}

void ArtifactArmySpecificSlots::Leave() {
    DisableTouchAreas();
    m_slider->HideUI(true, true);
}

void ArtifactArmySpecificSlots::UpdateArtifactSlots(const Carried& artifacts, int playerRank) {
    const auto& settings = GameConfig::m_artifactSlotConfig->artifactSlots;
    for (int i = 0; i < static_cast<int>(m_slots.size()); ++i) {
        UIArmyArtifactSlot* slot = m_slots[static_cast<size_t>(i)];
        if (!slot) continue;
        const int unlockRank = i < std::ssize(settings) ? settings[static_cast<size_t>(i)]->unlockRank : 0;
        auto* item = Data::LevelMeta::GetArtifactInventoryItemBasedOnSlotIndex(artifacts, i);
        if (playerRank < unlockRank)
            slot->SetLocked(unlockRank);
        else if (item)
            slot->FillWithAnArtifact(item);
        else
            slot->SetEmpty();
    }
}

}  // namespace Brindlemark
