#include "base/Crypto.h"
#include "battle/artifacts/ArmyEffects.h"
#include "battle/field/BrindlemarkLevel.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroup.h"
#include "common/Economy.h"
#include "common/Settings.h"
#include "data/Artifacts.h"
#include "data/Cosmetics.h"
#include "data/Saga.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/Main.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "level/LevelManager.h"
#include "meta/army/ArmyFieldState.h"
#include "meta/army/UpgradeMarks.h"
#include "meta/events/MenuEventsState.h"
#include "meta/field/BackgroundScroller.h"
#include "meta/lobby/LobbyBaseState.h"
#include "meta/lobby/LobbyHomeState.h"
#include "meta/player/ModeLocks.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/progression/PreviousSeason.h"
#include "native/ChipmunkProWrapper.h"
#include "ui/materials/BMUIConfig.h"

// The army that the lobby shows, and the left strip with its field.

namespace Brindlemark {

using Scroller = BackgroundScrollerRight;

int LobbyBaseState::ArmyRank() const {
    const bool isSaga = m_inventory && m_inventory->m_armySlots->m_currentArmySlotsType == GameMode::SAGA;
    if (!isSaga) return m_playerData->rank;
    return m_playerData->saga ? m_playerData->saga->region : 1;
}

void LobbyBaseState::CreateArmy() {
    int slot = ArmySlotLevelData::GetIndexByVersion(GameMode::PVP, m_playerData->activeArmy);
    const bool isThere =
        slot >= 0 && slot < static_cast<int>(m_levels.size()) && m_levels[static_cast<size_t>(slot)];
    if (!isThere) slot = 0;
    if (!m_levels.front()) m_levels.front() = Data::LevelData::CreateEmptyLevelData();
    Settings::currentLevelIndex = static_cast<int16_t>(slot);
    m_currentLevelData = m_levels[static_cast<size_t>(slot)];

    PutUpLevel(ArmyRank());
    m_inventory =
        New<PlayerInventoryData>(m_playerData, m_currentLevel,
                                 ArmySlotLevelManager::Start{.pvpLevels = m_levels,
                                                             .eventLevels = m_eventLevels,
                                                             .pvpIndex = slot,
                                                             .pveIndex = Settings::currentPVELevelIndex,
                                                             .activeArmy = m_playerData->activeArmy});
    HoldBackSeasonRewards();
    UpdateArtifacts();
    m_inventory->SyncUnitNodeLevels(*m_currentLevel, true);
    m_levelArmyPower = New<ObservableValue>(m_currentLevel->armyPower);
    m_maxArmyPower = New<ObservableValue>(Economy::MaxArmyCost(*m_playerData));
    m_maxSagaArmyPower = New<ObservableValue>(Economy::SagaMaxArmyCost(*m_playerData));
}

/// What the last season has brought flies to the resource bar once the player has seen it.
void LobbyBaseState::HoldBackSeasonRewards() const {
    using Data::PlayerResources;
    if (!m_playerData->previousSeasonRewards || HasSeenPreviousSeason()) return;
    const Ref<PlayerResources> change =
        PlayerResources::GetResourcesBeforePreviousSeasonRewards(*m_playerData);
    for (const auto& [key, look] : BMUIConfig::ResourceUIDatas()) {
        if (ObservableValue* value = m_inventory->GetObservableValue(key))
            value->SetUIValue(value->GetCurrentValue() + change->GetCurrencyAmount(key));
    }
}

/// What units wear in the army stays loaded as long as it is shown.
static void HoldPictures(const Data::LevelData* data, bool hold) {
    if (!data) return;
    for (const UnitGroupData* group : UnitDatabase::GetUnitGroups())
        data->KeepPictureLoaded(group->unitName, hold);
}

void LobbyBaseState::PutUpLevel(int rank, bool assemble) {
    ArmyFieldState::Deselect();  // a finger may hold a group of the last one
    HoldPictures(m_heldLevelData, false);
    SideDependantUnitValues::Shutdown();  // what artifacts gave the army before
    if (m_currentLevelData->unitGroupsOnSlide.IsNull() && !m_currentLevelData->data.IsNull() &&
        LevelManager::LoadLevel(*m_currentLevelData->data, assemble))
        m_currentLevel = dynamic_cast<BrindlemarkLevel*>(LevelManager::m_currentLevel.Get());
    else
        m_currentLevel =
            BrindlemarkLevel::LoadLevel(m_currentLevelData->unitGroupsOnSlide, m_currentLevelData->skills,
                                        m_playerData->name, static_cast<float>(rank), assemble, false);
    m_currentLevel->SetLevelSize(static_cast<float>(rank));
    m_currentLevel->UpdateArmyCost();
    m_heldLevelData = m_currentLevelData;
    HoldPictures(m_currentLevelData, true);
}

/// The army has those that the player still has, and shows what they do. So do its commander's talents.
void LobbyBaseState::UpdateArtifacts() {
    using Artifacts::ArmyEffects;
    m_currentLevelData->UpdateEquippedArtifactsToInventoryArtifacts(m_inventory->m_playerArtifactDictionary,
                                                                    m_playerData->rank);
    ArmyEffects::ApplyAnyDynamicArtifactMainEffectsToEditorArmy(m_currentLevelData->artifacts);
    if (HasCommanders()) ArmyEffects::ApplyAnyDynamicTalentToEditorArmy(*m_playerData, GetArmySlotsType());
    EventS::SendEventImmidiately(EVENT_SOURCE, EVENT_ARMY_ARTIFACTS_CHANGED, m_currentLevelData.Get());
}

void LobbyBaseState::ArtifactSlotChangedOnArmy(const ArtifactChangedEvent& change) {
    const Artifacts::ArtifactInventoryItem* item = change.artifactItem;
    if (item && !Economy::CheckIfArtifactIsValidForArtifactSlot(change.slotIndex, *item, m_playerData->rank))
        return;
    Artifacts::ArmyEffects::RemoveAnyDynamicArtifactMainEffectsToEditorArmy(m_currentLevelData->artifacts);
    m_currentLevelData->SetArtifactSlotContent(change.slotIndex, item);
    UpdateArtifacts();
}

void LobbyBaseState::ArtifactsChanged() {
    Artifacts::ArmyEffects::RemoveAnyDynamicArtifactMainEffectsToEditorArmy(m_currentLevelData->artifacts);
    UpdateArtifacts();
}

void LobbyBaseState::LoadLevel(Data::LevelData* levelData) {
    m_currentLevelData = levelData ? levelData : Data::LevelData::CreateEmptyLevelData();
    PutUpLevel(ArmyRank());
    UpdateArtifacts();
    SetupCamera(BrindlemarkLevel::LayerWidthByRank(static_cast<float>(ArmyRank())));
    m_inventory->m_armySlots->m_currentLevel = m_currentLevel;
    m_inventory->SyncUnitNodeLevels(*m_currentLevel, true);
    m_levelArmyPower->SetCurrentValue(m_currentLevel->armyPower);
    m_levelArmyPower->SetUIValue(m_currentLevel->armyPower);
    ParentArmyToScroller();
}

void LobbyBaseState::ShowArmyOf(Data::LevelData* army, int rank) {
    ArmySlotLevelManager& armies = *m_inventory->m_armySlots;
    armies.SaveCurrentLevel(false);
    armies.m_currentLevel = nullptr;  // what stands there now isn't the player's to be saved
    m_currentLevelData = army;
    PutUpLevel(rank, false);
}

void LobbyBaseState::ShowOwnArmy() {
    LoadLevel(m_inventory->m_armySlots->GetCurrentLevel());
    FitBattlefields();
    ChangeLeftSlide();
}

void LobbyBaseState::SetArmyParent(TransformC* parent) {
    for (const Ref<UnitGroup>& group : m_currentLevel->GetAllUnitGroups()) {
        if (parent)
            TransformS::ParentComponentWithoutPositionChange(group->m_TC, parent);
        else if (group->m_TC->parent)
            TransformS::UnparentComponent(group->m_TC, true);
    }
}

/// It moves along with its battlefield.
void LobbyBaseState::ParentArmyToScroller() {
    if (!m_presetScrollerTc) {
        m_presetScrollerTc = TransformS::AddComponent(m_stateEntity);
        TransformS::ParentComponent(m_presetScrollerTc, m_backgroundManager->m_leftSlideTC);
    }
    TransformS::SetGlobalPosition(m_presetScrollerTc, Vector3(0));
    SetArmyParent(m_presetScrollerTc);
    const Vector3 place = m_presetScrollerTc->transform->LocalPosition();
    TransformS::SetPosition(
        m_presetScrollerTc,
        {place.x, m_backgroundManager->GetPresetArmyLocalPositionY(m_backgroundManager->CurrentArmyIndex()),
         place.z});
}

void LobbyBaseState::LeftSideScrollStarted() {
    ChipmunkProWrapper::ucpSpaceSetSleepTimeThreshold(0);  // who stands still sleeps at once, and rides along
    ParentArmyToScroller();
    m_isScrolling = true;
    EventS::SendEvent(EVENT_SOURCE, EVENT_PRESET_SCROLL_STARTED);
}

void LobbyBaseState::LeftSideScrollEnded() {
    constexpr float kSleepTime = 0.5f;
    if (!std::exchange(m_isScrolling, false)) return;
    ChipmunkProWrapper::ucpSpaceSetSleepTimeThreshold(kSleepTime);
    SetArmyParent(nullptr);
    EventS::SendEvent(EVENT_SOURCE, EVENT_PRESET_SCROLL_ENDED);
}

/// The first time that players see an army of events, it is like their ranked one.
static void FillNewArmy(ArmySlotLevelManager& armies, int mostPower) {
    const GameMode type = armies.m_currentArmySlotsType;
    Data::LevelData* army = armies.GetCurrentLevel();
    if (type == GameMode::NONE || !army || !army->id.IsNull()) return;
    armies.CopyRankedArmy(type, mostPower);
    army->id = NewGuid();  // from now on it is as the player has it, also without anybody
}

/// The player has rolled another army into view.
void LobbyBaseState::ChangeLevel(int index) {
    ArmySlotLevelManager& armies = *m_inventory->m_armySlots;
    armies.SaveCurrentLevel(false);
    armies.ChangeArmySlotIndex(index);
    FillNewArmy(armies, GetArmySensitiveMaxPower()->GetCurrentValue());
    LoadLevel(armies.GetCurrentLevel());
    EventS::SendEventImmidiately(Scroller::EVENT_SOURCE, Scroller::EVENT_BATTLE_DRAW_ORDERS);
    StateDataUpdated();
    EventS::SendEventImmidiately(EVENT_SOURCE, EVENT_LEVEL_PRESET_CHANGED);
    if (auto* home = Main::m_currentGame->GetActiveStateOfType<LobbyHomeState>()) PointAtUpgrades(home);
}

void LobbyBaseState::UpdateZoomLevelsOnArmyChange() {
    constexpr float kDuration = 0.2f;
    const int rank = ArmyRank();
    m_isFastZoomChangeInProgress = true;
    m_currentLevel->SetLevelSize(static_cast<float>(rank));
    TweenCamera(BrindlemarkLevel::LayerWidthByRank(static_cast<float>(rank)),
                {this,
                 [this] {
                     m_isFastZoomChangeInProgress = false;
                     AllowEntryToClanAndSettingsState = true;
                 }},
                TweenStyle::CubicOut, kDuration);
    m_backgroundManager->ChangeSize(rank);
}

void LobbyBaseState::ChangeToDifferentArmyslots(GameMode type) {
    ArmySlotLevelManager& armies = *m_inventory->m_armySlots;
    const GameMode oldType = armies.m_currentArmySlotsType, oldMultiType = armies.m_currentMultiSlotsType;
    if (oldType == type) {
        if (type == GameMode::NONE) ChangeLeftSlide();
        return;
    }
    TouchAreaS::CancelAllTouches();
    armies.ChangeActiveArmySlotType(type);
    FillNewArmy(armies, GetArmySensitiveMaxPower()->GetCurrentValue());
    if (oldType == GameMode::SAGA || type == GameMode::SAGA) UpdateZoomLevelsOnArmyChange();
    const bool isMulti = armies.GetActiveArmySlot()->IsMultiSlot();
    if (oldMultiType != type && isMulti) {
        m_backgroundManager->LeftSideArmiesChanged();
        m_leftScroller->m_ySlideIndex = m_backgroundManager->VisualArmySlotIndex();
    }
    LoadLevel(armies.GetCurrentLevel());
    ChangeLeftSlide();
    EventS::SendEventImmidiately(Scroller::EVENT_SOURCE, Scroller::EVENT_BATTLE_DRAW_ORDERS);
    StateDataUpdated();
    if (UIComponent* edit = ArmyButton()) edit->Update();  // it has the mode's colours
    if (auto* field = Main::m_currentGame->GetActiveStateOfType<ArmyFieldState>()) field->CreateEditBounds();
    EventS::SendEventImmidiately(EVENT_SOURCE, EVENT_LEVEL_PRESET_CHANGED);
    SetArmyParent(nullptr);
    EventS::SendEventImmidiately(Scroller::EVENT_SOURCE,
                                 isMulti ? Scroller::EVENT_ENABLE_SCROLLER : Scroller::EVENT_DISABLE_SCROLLER,
                                 SlideVisibilityData::LEFT);
}

/// An army brings its field along. Where there is none, the field is that of the camp beside it.
void LobbyBaseState::ChangeLeftSlide() {
    std::string slide(m_currentLevelData->slide);
    if (m_inventory->m_armySlots->m_currentArmySlotsType == GameMode::NONE)
        slide = ModeRow::Of(m_shownCamp).camp == Camps::EVENTS ? SlideDataManager::DEFAULT_EVENT_SLIDE_NAME
                                                               : SlideDataManager::DEFAULT_RAID_SLIDE_NAME;
    EventS::SendEventImmidiately(Scroller::EVENT_SOURCE, Scroller::EVENT_CHANGE_LEFT_SLIDE, slide);
}

void LobbyBaseState::CreateBackground() {
    m_backgroundManager = New<BackgroundManager>(m_inventory->m_armySlots, m_playerData->rank);
    m_leftScroller = New<BackgroundScrollerLeft>(m_backgroundManager);
    m_rightScroller = New<BackgroundScrollerRight>(m_backgroundManager);
    m_backgroundManager->m_rightScroller = m_rightScroller;
}

}  // namespace Brindlemark
