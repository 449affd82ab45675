#include "meta/artifacts/ArtifactInventoryState.h"

#include <algorithm>
#include <climits>

#include "battle/units/UnitDatabase.h"
#include "common/Economy.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Artifacts.h"
#include "data/GameConfig.h"
#include "data/ItemKinds.h"
#include "data/Level.h"
#include "data/Player.h"
#include "data/Raid.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/Main.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "meta/army/ArmyEditState.h"
#include "meta/artifacts/ArtifactAttuneViewState.h"
#include "meta/artifacts/ArtifactSlots.h"
#include "meta/artifacts/SingleArtifactViewState.h"
#include "meta/clans/ClanState.h"
#include "meta/collection/ArtifactCards.h"
#include "meta/field/Lobby.h"
#include "meta/player/NotificationManager.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/widgets/Grid.h"
#include "meta/widgets/LessonPopup.h"
#include "ui/widgets/UISprite.h"

namespace Brindlemark {

using Artifacts::ArtifactInventoryItem, Artifacts::ArtifactItemMetaData;
using enum RelativeTo;
using ArtifactList = Data::LevelMeta::ArtifactList;

// --- The list

namespace {

constexpr int kPerRow = 3;

int RankOf(const ArtifactInventoryItem& item) {
    const std::string& rarity = UnitDatabase::GetArtifactItemMetaData(item.artifactId)->rarity;
    return rarity == ItemKinds::GOLD ? 2 : rarity == ItemKinds::SILVER ? 1 : 0;
}

struct Entry {
    Ref<ArtifactInventoryItem> item;
    bool isOwned;
};

std::vector<Entry> AllArtifacts(const PlayerInventoryData& inventory) {
    std::vector<Entry> all;
    for (const ArtifactItemMetaData* kind : Definitions::GetArtifacts()) {
        const Ref<ArtifactInventoryItem>* own = inventory.m_playerArtifactDictionary.Find(kind->artifactId);
        const Ref<ArtifactInventoryItem> item = own ? own->Get() : New<ArtifactInventoryItem>();
        item->artifactId = kind->artifactId;
        all.push_back({item, own != nullptr});
    }
    std::ranges::stable_sort(
        all, {}, [](const Entry& entry) { return std::pair(!entry.isOwned, RankOf(*entry.item)); });
    return all;
}

}  // namespace

void ArtifactInventoryUI::Construct(UIComponent* container, PlayerInventoryData* inventory,
                                    ItemPlaces* places) {
    UIContainerScrollableVertical::Construct(container, nullptr, "ContainerVerticalScroll");
    AddGrid(m_vertiList.Get(), kPerRow, AllArtifacts(*inventory),
            [&](UIComponent* row, const Entry& entry) {
                auto* cell = New<UIArtifactInventoryItem>(row, entry.item, places, entry.isOwned, inventory);
                Add<Corbeline::UICSpriteFitted>(
                    cell, {.width = 1.1 * ParentWidth, .height = 1.1 * ParentHeight, .depth = 2},
                    SpriteS::GetFrame("artifact_cushion"));
                m_artifactItems.emplace_back(cell);
                NotificationManager::ConsumeNotification(NotificationManager::Kind::Artifact,
                                                         entry.item->artifactId);
                return cell;
            },
            {.spacing = 0.04 * ParentWidth, .margins = {0.04, 0.033, ParentWidth}});
    AddGridEnd(m_vertiList);
    CreateTopAndBottomGradients(-40);
}

void ArtifactInventoryUI::Refresh(const ArtifactList& equipped) {
    for (const Handle<UIArtifactInventoryItem>& cell : m_artifactItems) {
        if (!cell) continue;
        cell->SetEquippedStatus(
            std::ranges::count(equipped, cell->m_item->artifactId, &ArtifactInventoryItem::artifactId) > 0);
        cell->RefreshStatus();
    }
}

UIArtifactInventoryItem* ArtifactInventoryUI::CellOf(std::string_view artifactId) const {
    for (const Handle<UIArtifactInventoryItem>& cell : m_artifactItems)
        if (cell && cell->m_item->artifactId == artifactId) return cell;
    return nullptr;
}

void ArtifactInventoryUI::ScrollToArtifactPosition(std::string_view artifactId,
                                                   Delegate<void()> scrollEndAction) {
    if (const UIArtifactInventoryItem* cell = CellOf(artifactId))
        ScrollToYPositionWhileClampingToNormalBounds(
            cell->m_TC->transform->Position().y + cell->GetActualHeight() / 2, std::move(scrollEndAction));
}

// --- The tab

void ArtifactInventoryState::Construct(ArmyEditState* editor, UIComponent* container) {
    ArmyScreen::Construct(*editor, editor);
    m_places = New<ItemPlaces>();
    m_places->m_canTake = {this, [this](const Any& item, int slot) {
                               const auto* artifact = item.As<ArtifactInventoryItem>();
                               return artifact && Economy::CheckIfArtifactIsValidForArtifactSlot(
                                                      slot, *artifact, m_playerData->rank);
                           }};
    m_places->m_fits = {this, [](const Any& item, int slot) {
                            const auto* artifact = item.As<ArtifactInventoryItem>();
                            return artifact &&
                                   GameConfig::m_artifactSlotConfig->Accepts(slot, *artifact, INT_MAX);
                        }};
    m_places->m_drop = {
        this, [this](const Any& item, int slot) { PutIntoSlot(slot, item.As<ArtifactInventoryItem>()); }};
    m_artifactInventoryUI = New<ArtifactInventoryUI>(container, m_inventory, m_places);
    m_artifactInventoryUI->m_state = this;  // hears of the cells' actions

    SetAction(UIArtifactInventoryItem::ACTION_ITEM_SELECTED,
              {this, [this](const Any& item) {
                   if (auto* artifact = item.As<ArtifactInventoryItem>())
                       ChangeToSingleArtifactView(artifact);
               }});
    SetAction(UIArmyArtifactSlot::ARTIFACT_ARMY_SLOT_PRESSED,
              {this, [this](const Any& item) {
                   if (auto* artifact = item.As<ArtifactInventoryItem>())
                       ArtifactPressedOnArmyArtifactSlot(artifact);
               }});
    EventS::SubscribeToEvent(m_stateEntity, Lobby::EVENT_SOURCE, Lobby::EVENT_ARMY_ARTIFACTS_CHANGED,
                             {this, [this](const Any& army) {
                                  if (auto* level = army.As<Data::LevelData>()) m_currentLevelData = level;
                                  ShowArmysArtifacts();
                              }});
}

void ArtifactInventoryState::Enter() {
    ArmyScreen::Enter();
    m_slots = New<ArtifactArmySpecificSlots>(
        this, UIArmyArtifactSlot::Pull(this, &ArtifactInventoryState::StartDraggingFromArtifactSlot),
        m_currentLevelData->artifacts, m_playerData->rank);
    m_places->m_slots.assign(m_slots->m_slots.begin(), m_slots->m_slots.end());
    ShowArmysArtifacts();
    Introduce();
}

/// To players who have none yet: at first, and again when raids begin, for which they are good.
void ArtifactInventoryState::Introduce() {
    using enum FtueSteps;
    FtueManager& lessons = *GameManager::m_ftueManager;
    const bool ownsSome = !m_inventory->m_playerArtifactDictionary.IsEmpty(),
               hasRaids = GameConfig::m_raidConfig &&
                          m_playerData->rank >= GameConfig::m_raidConfig->pveFeatureUnlockRank;
    const struct {
        FtueSteps step;
        bool isNeedless, isDue;
    } introductions[] = {{artifactTeaserRaidsLocked, ownsSome || hasRaids, true},
                         {artifactTeaserRaidsUnlocked, ownsSome, hasRaids}};
    for (const auto& [step, isNeedless, isDue] : introductions) {
        if (!isDue || lessons.FtueStepIsFinished(step)) continue;
        lessons.SetFtueStepFinished(m_playerData, step, true);
        if (isNeedless) continue;
        auto* popup =
            New<UILessonPopup>(this, "ftue_artifact_teaser", "tutorial_artifact_inventory", step, 0.4f);
        if (!m_playerData->team)
            popup->AddButton(I18n::Translate("ftue_join_clan_button"),
                             {popup,
                              [popup] {
                                  popup->Close();
                                  Lobby::Current()->CallAction(ClanState::ACTION_OPEN);
                              }},
                             ButtonColorScheme::Gold);
        return;
    }
}

void ArtifactInventoryState::Exit() {
    m_slots->Leave();
    ArmyScreen::Exit();
}

void ArtifactInventoryState::ShowArmysArtifacts() {
    const ArtifactList& equipped = m_currentLevelData->artifacts;
    if (m_artifactInventoryUI) m_artifactInventoryUI->Refresh(equipped);
    if (m_slots) m_slots->UpdateArtifactSlots(equipped, m_playerData->rank);
}

UIArtifactInventoryItem* ArtifactInventoryState::CellOf(std::string_view artifactId) const {
    return m_artifactInventoryUI ? m_artifactInventoryUI->CellOf(artifactId) : nullptr;
}

void ArtifactInventoryState::ArtifactsChanged() {
    if (auto* lobby = Lobby::Current()) lobby->ArtifactsChanged();
    m_editor->ArmyChanged();
}

// --- The army's slots

void ArtifactInventoryState::PutIntoSlot(int slot, ArtifactInventoryItem* item) {
    auto* change = New<ArtifactChangedEvent>();
    change->slotIndex = slot;
    change->artifactItem = item;
    EventS::SendEventImmidiately(ArtifactChangedEvent::EVENT_SOURCE, ArtifactChangedEvent::EVENT_CHANGED,
                                 change);
    m_editor->ArmyChanged();
}

/// It leaves the slot at once; where the finger lifts decides what becomes of it.
void ArtifactInventoryState::StartDraggingFromArtifactSlot(int slot, QLTouch* touch) {
    const auto* item =
        Data::LevelMeta::GetArtifactInventoryItemBasedOnSlotIndex(m_currentLevelData->artifacts, slot);
    const Ref<UIArtifactInventoryItem> cell = item ? CellOf(item->artifactId) : nullptr;
    if (!cell || m_places->m_drag) return;
    PutIntoSlot(slot, nullptr);
    cell->Lift(touch);
}

/// While chance decides about an artifact, or the player has to, that comes first.
void ArtifactInventoryState::ArtifactPressedOnArmyArtifactSlot(ArtifactInventoryItem* item) {
    State* open = m_subStateMachine->GetCurrentState();
    if (!open) return ChangeToSingleArtifactView(item);
    if (const auto* view = dynamic_cast<SingleArtifactViewState*>(open)) {
        if (view->m_inventoryItem->artifactId != item->artifactId) ChangeToSingleArtifactView(item);
    } else if (auto* attuning = dynamic_cast<ArtifactAttuneViewState*>(open)) {
        if (attuning->m_inventoryItem->artifactId == item->artifactId) return;
        if (attuning->IsDecided())
            ChangeToArtifactAttuneState(item);
        else
            attuning->ShowWaitForAttuneDecisionFloatingText();
    }
}

// --- What opens over the list

ArtifactInventoryItem* ArtifactInventoryState::Own(ArtifactInventoryItem* item) const {
    const Ref<ArtifactInventoryItem>* own = m_inventory->m_playerArtifactDictionary.Find(item->artifactId);
    return own ? own->Get() : item;
}

void ArtifactInventoryState::ChangeToSingleArtifactView(ArtifactInventoryItem* item, bool isBack) {
    TouchAreaS::CancelAllTouches();
    if (UIArtifactInventoryItem* cell = CellOf(item->artifactId)) cell->RemoveNewBadge();
    m_subStateMachine->ChangeStateImmediately(New<SingleArtifactViewState>(this, Own(item), isBack));
}

void ArtifactInventoryState::ChangeToArtifactAttuneState(ArtifactInventoryItem* item) {
    TouchAreaS::CancelAllTouches();
    m_subStateMachine->ChangeStateImmediately(New<ArtifactAttuneViewState>(this, Own(item)));
}

}  // namespace Brindlemark
