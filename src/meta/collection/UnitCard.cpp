#include "meta/collection/UnitCard.h"

#include "battle/units/UnitGroupData.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "data/Cosmetics.h"
#include "data/Inventory.h"
#include "data/Level.h"
#include "meta/collection/UnitEditor.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/widgets/ArmyPowerMeter.h"
#include "meta/widgets/Badges.h"
#include "meta/widgets/FragmentBar.h"
#include "meta/widgets/UILevelIndicator.h"
#include "ui/widgets/WhenSeen.h"

namespace Brindlemark {

using Corbeline::UICSpriteFitted;
using enum RelativeTo;

void UICUnit::Construct(UIComponent* parent, const UnitGroupData* group, const Data::SkinDataObject* skin,
                        PlayerInventoryData* inventory, UnitEditor* editor, UIComponent* area) {
    UICanvas::Construct(parent, true, "Unit UI");
    m_group = group;
    m_skin = skin;
    m_inventory = inventory;
    m_editor = editor;
    m_area = area;
    New<UIWhenSeen>(this, Delegate<void()>(this, &UICUnit::Build));
}

UICDraggableUnit* UICUnit::Card() {
    if (!m_card) {
        Build();
        UpdateChildren();
    }
    return m_card;
}

/// The unit that a finger drags over the cards is neither on the field nor free.
Data::InventoryUnit* UICUnit::NextUnit() const {
    Data::InventoryUnit* best = m_inventory->GetHighestLevelUnitInInventory(m_group->name);
    return best && m_card && best == m_card->Dragged()
               ? m_inventory->GetHighestLevelUnitInInventory(m_group->name, true)
               : best;
}

UICUnit::Shown UICUnit::Look() {
    using News = NotificationManager;
    const Data::InventoryUnit* best = NextUnit();
    const Data::InventoryUnit* dragged = m_card ? m_card->Dragged() : nullptr;
    const bool isInTheAir =
        dragged && !m_inventory->IsGroupInBattlefield(m_group->name, dragged->inventoryId);
    return {.isUnlocked = m_inventory->IsUnitUnlockedAndShardsOwned(*m_group),
            .canRise = best ? m_inventory->CanAffordUpgradeWithFragments(best)
                            : GameManager::m_ftueManager->CanDeployUnit() &&
                                  m_inventory->HaveSpaceForNewUnit(m_group->name) &&
                                  m_inventory->CanAffordToDeployWithFragments(m_group->name),
            .isNew = News::IsNew(News::Kind::UnitGroup, m_group->name) ||
                     News::GetSkinNotificationsByUnit(m_group->name) > 0,
            .free = m_inventory->AvailableUnits(m_group->name) - isInTheAir,
            .level = best ? best->unitLevel : -1};
}

void UICUnit::Build() {
    DestroyChildren();
    m_shown = Look();
    m_podium = Add<UICUnitPodiumLayout>(this, {.width = 0.85 * ParentWidth, .depth = -30}, m_group->rarity,
                                        m_shown.isUnlocked ? m_shown.free : 0);
    m_background = AddBackground();
    m_card = New<UICDraggableUnit>(m_podium->m_unitCanvas.Get(), m_group, m_skin,
                                   m_shown.isUnlocked ? m_editor.Get() : nullptr, m_area.Get());
    m_card->m_unit = NextUnit();
    if (!m_shown.isUnlocked) {
        ShowAs(m_background, PictureLook::Grey);
        ShowAs(m_card->m_picture, PictureLook::LockedUnit);
    }
    Add<ArmyPowerIconList>(m_podium->m_costCanvas.Get(), {.align = {.x = 0}}, m_group->cost,
                           ArmyPowerIconType::FILL, m_shown.isUnlocked);
    m_levelCanvas = Add<UICanvas>(this, {.width = 0.76 * ParentWidth,
                                         .height = 0.35 * ParentWidth,
                                         .align = {1, 1},
                                         .offset = {0.18 * ParentHeight, -0.1 * ParentHeight},
                                         .depth = -40});
    ShowLevel();
    for (UIComponent* touched : {static_cast<UIComponent*>(this), static_cast<UIComponent*>(m_card.Get())})
        touched->SetHitStateActionCall(ACTION_UNIT_INFO_OPEN, const_cast<UnitGroupData*>(m_group.Get()));
}

/// Themed groups have one of their own, with a sign that explains the theme.
UISpriteBase* UICUnit::AddBackground() {
    const UIPlace place{.width = 1 * ParentWidth, .depth = 5};
    if (!m_shown.isUnlocked && m_shown.canRise)
        return Add<UICSpriteFitted>(m_podium, place, SpriteS::GetFrame("unit_group_background_deploy"));
    if (UIUnitSetIcon* sign = UIUnitSetIcon::CreateForUnit(m_podium, m_group->name))
        sign->Place({.width = 0.325 * ParentWidth,
                     .align = {0, 1},
                     .offset = {-0.1, -0.182, ParentWidth},
                     .depth = -20});
    Frame* themed = m_group->unitSet.empty()
                        ? nullptr
                        : SpriteS::GetFrame("unit_group_background_" + m_group->unitSet, false);
    return Add<UICSpriteFitted>(m_podium, place,
                                themed ? themed : SpriteS::GetFrame("unit_group_background"));
}

void UICUnit::ShowLevel() {
    m_levelCanvas->DestroyChildren();
    if (m_shown.isNew) {
        auto* badge = Add<UICNotificationMulti>(
            m_levelCanvas,
            {.width = 0.8 * ParentHeight, .height = 0.8 * ParentHeight, .align = {0.5, 0.5}, .depth = -6},
            NewNotification);
        badge->ListenToUnitGroup(NotificationManager::Kind::UnitGroup, m_group->name);
        badge->ListenToUnitGroup(NotificationManager::Kind::Skin, m_group->name);
        badge->Blink(0.3f, 1);
        return;
    }
    if (m_shown.level < 0) {
        if (m_shown.canRise)
            Add<UICSpriteFitted>(m_levelCanvas.Get(), {.depth = -2},
                                 SpriteS::GetFrame("upgrade_deploy_button_plus"));
        return;
    }
    auto* badge = New<UILevelIndicator>(m_levelCanvas.Get(), m_shown.level);
    if (m_shown.canRise)
        Add<UIUpgradeArrow>(badge, {.width = 0.75 * ParentHeight,
                                    .height = 0.75 * ParentHeight,
                                    .align = {0.5, 0},
                                    .offset = {0, 0.9, OwnWidth},
                                    .depth = 2});
}

void UICUnit::Tint(UIColor color) {
    if (m_background) m_background->SetFilter(color);
}

void UICUnit::Refresh() {
    // Also for a card that has yet to be seen.
    if (m_editor) m_skin = m_editor->m_currentLevelData->GetSelectedSkinForUnit(m_group->unitName);
    if (!m_card) return;
    const Shown shown = Look();
    m_card->m_unit = NextUnit();
    m_card->ChangeSkin(m_skin);
    if (shown == m_shown) return;
    const bool isNew = shown.isUnlocked != m_shown.isUnlocked;
    m_shown = shown;
    if (isNew) {
        Build();
        return UpdateChildren();
    }
    // The picture stays, since a finger may have its copy.
    m_podium->SetSlabs(shown.free);
    m_podium->Update();
    ShowLevel();
    m_levelCanvas->Update();
}

}  // namespace Brindlemark
