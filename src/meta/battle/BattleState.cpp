/*
 * Carries one battle from the search for an opponent to the way out, as a state that Execute
 * steps. m_subState goes from LOADING, through EDITING when the army is chosen first, to PACKING,
 * COUNTDOWN, the fight and RESULTS. Server answers, packer callbacks and button actions often only
 * store data or set a flag, which the branch for the current sub-state in BattleStateUpdate picks
 * up in a later step. The menu and the ability manager serve these phases together and live from
 * Enter to Exit.
 */
#include "meta/battle/BattleState.h"

#include <typeinfo>

#include "base/VisualRandom.h"
#include "base/Walk.h"
#include "battle/artifacts/ArmyEffects.h"
#include "battle/field/BrindlemarkLevel.h"
#include "battle/field/UnitGroupGizmo.h"
#include "battle/modes/BattleWholeScreenEffects.h"
#include "battle/modes/HuntManager.h"
#include "battle/units/BrindlemarkUnitSystem.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroup.h"
#include "common/Actions.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "common/Settings.h"
#include "content/AssetPacker.h"
#include "content/SoundManager.h"
#include "data/Level.h"
#include "data/Match.h"
#include "data/Units.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/Main.h"
#include "framework/ParticleEffectManager.h"
#include "framework/RenderTextures.h"
#include "framework/TimerS.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "level/LevelSerializer.h"
#include "meta/army/ArmyPresetStrip.h"
#include "meta/army/BattleEditorState.h"
#include "meta/battle/AbilityManager.h"
#include "meta/battle/RankedMatch.h"
#include "meta/battle/UIBattleStart.h"
#include "meta/battle/UIBattleState.h"
#include "meta/collection/UnitTooltip.h"
#include "meta/field/BackgroundScroller.h"
#include "meta/field/Lobby.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/player/QuestManager.h"
#include "meta/progression/MenuRankProgressionState.h"
#include "meta/progression/RankButton.h"
#include "meta/widgets/ArtifactMiniIcon.h"
#include "meta/widgets/FlyingResources.h"
#include "meta/widgets/PlayerBanner.h"
#include "meta/widgets/ResourceBarManager.h"
#include "meta/widgets/UIMenuComponents.h"
#include "net/Requests.h"
#include "physics/ChipmunkProS.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

using System = BrindlemarkUnitSystem;
using Scroller = BackgroundScrollerRight;

// --- Before the opponent is there

void BattleState::Construct(const IBmState& shared, Lobby* lobby, TransformC* rightSlide, bool isAutoRolled) {
    // Prepares only what does not depend on the opponent; the search starts in Enter. rightSlide
    // is kept because PutOntoStrip later hangs the opponent's army under it, so that the army
    // moves along with the scrolling field.
    BmState::Construct(shared);
    m_isAutoRolled = isAutoRolled;
    m_parentBasestate = lobby;
    m_scrollParentRight = rightSlide;
    m_slowDownState = SlowDownState::NormalSpeed;
    m_playerSideValues = New<SideDependantUnitValues>();
    m_opponentSideValues = New<SideDependantUnitValues>();
    m_wholeScreenEffects = New<BattleWholeScreenEffects>();
    RegisterActions();
}

void BattleState::RegisterActions() {
    SetAction(UIBattleState::ACTION_SURRENDER, {this, [this] { Surrender(""); }});
    // Only a flag is set here. ResultsUpdate sees it in its next step and leaves the battle from
    // there, once.
    SetAction(UIBattleState::ACTION_PROCEED, {this, [this] { m_resultUIFinished = true; }});
    SetAction(UIBattleStart::ACTION_START_BATTLE_MANUALLY, {this, &BattleState::StartBattleManually});
    SetAction(UIBattleStart::ACTION_EXIT_BATTLE_BEFORE_STARTING,
              {this, &BattleState::ExitBattleBeforeStarting});
    SetAction(UICRankProgressionButton::ACTION_ENTER_RANK_OVERVIEW, {this, &BattleState::OpenRankPath});
    // The payload has to be a UnitGroupNode; with anything else As gives null and nothing is
    // removed.
    SetAction(UnitGroupGizmo::ACTION_DELETE_UNIT, {this, [this](const Any& group) {
                                                       if (auto* node = group.As<UnitGroupNode>())
                                                           RemoveGroup(node);
                                                   }});
    for (const char* action :
         {ACTION_EXIT_BATTLE_STATE, ACTION_EXIT_BATTLE_STATE_AFTER_RANKUP, Actions::ENTER_ARMY_EDIT_STATE,
          Actions::ACTION_SETTINGS, Actions::TWEEN_SETTINGS_IN, Actions::TWEEN_SETTINGS_OUT,
          Actions::ACTION_SHOW_BUTTON_SETUP, Actions::ACTION_BUTTON_SETUP_LOCK_STATE})
        PassAction(action);

    const auto subscribe = [this](const char* event, auto handler) {
        EventS::SubscribeToEvent(m_stateEntity, Scroller::EVENT_SOURCE, event, {this, handler});
    };
    // The left side is the player's army and the right side the opponent's. The handlers capture
    // this and read the level when the event arrives, which matters for m_opponentLevel: it is
    // still unset while the handlers are registered.
    subscribe(Scroller::EVENT_LANDING_JUMP_LEFT,
              [this](const Any& inertia) { LandingJump(inertia, m_currentLevel, true); });
    subscribe(Scroller::EVENT_LANDING_JUMP_RIGHT,
              [this](const Any& inertia) { LandingJump(inertia, m_opponentLevel, false); });
    EventS::SubscribeToEvent(m_stateEntity, Lobby::EVENT_SOURCE, Lobby::EVENT_LEVEL_PRESET_CHANGED,
                             {this, &BattleState::LevelPresetChanged});
}

void BattleState::Enter() {
    // The fight's clock starts from zero. FightEnded stores m_endTime on this clock and
    // IsCelebrated compares against it.
    Main::m_gameplayTimeSinceAppStart = 0;
    Lobby::AllowEntryToClanAndSettingsState = false;
    if (UIForegroundText* text = UIForegroundText::m_foregroundTextCamera) text->ClearMessage();
    System::ForgetBattle();
    SoundManager::InitBattleSoundDatas();
    CountStats();

    // Set before anything is handed to the packer, so that its completion cannot be missed.
    GameManager::m_packer->CreatePackCompleted = {this, &BattleState::BattleAssetsPacked};
    // With an army choice ahead, the player's army is not final yet; SelectedArmyForBattle packs
    // it then. Otherwise it goes in now, marked as not the last, since LoadOpponent still adds the
    // opponent's.
    if (!m_editArmyBeforeBattle) PackPlayerArmy(false);
    CallAction(Actions::ACTION_BUTTON_SETUP_LOCK_STATE, false);
    BmState::Enter();
    m_menu = CreateMenu();
    m_menu->CreateLoadingIcon();
    m_abilityManager = New<AbilityManager>(this, m_menu);
    m_abilityManager->TweenInAbilityPanel(0.35f, 0.4f);
    // Comes last because what follows from an answer needs the menu: BringInOpponent, for one,
    // takes away the loading icon created above.
    SearchOpponent();
}

UIBattleState* BattleState::CreateMenu() {
    return New<UIBattleState>(this);
}

void BattleState::PackPlayerArmy(bool isLast) {
    // Slots open with the player's rank, also where battlefields grow with something else.
    m_currentLevelData->UpdateEquippedArtifactsToInventoryArtifacts(m_inventory->m_playerArtifactDictionary,
                                                                    m_playerData->rank);
    // isLast tells the packer whether more will follow. It is true only when the opponent's army
    // has been added before, which is the case after an army choice.
    PackUnits(*m_currentLevel, *m_currentLevelData, GetPlayerRank(), m_playerData->GetSagaEncounterNumber(),
              isLast);
}

/// What the units wear and what they call has to be in the battle's texture.
void BattleState::PackUnits(BrindlemarkLevel& level, Data::LevelData& army, int rank, int encounter,
                            bool isLast) {
    // The side is told by the address of the level, so level has to be m_opponentLevel itself and
    // not a copy.
    const bool isOpponent = &level == m_opponentLevel;
    std::set<std::string> names = level.GetUnitNames(rank, encounter);
    // Runs before the names are copied into units, so that names added by the army's effects get
    // their skins packed as well.
    Artifacts::ArmyEffects(*this, isOpponent, names).ProcessArmy();
    const std::vector<std::string> units(names.begin(), names.end());
    // Opponents wear their own colours, also those whom nobody calls.
    isOpponent ? AssetPacker::ReplaceMissingSkins(army, units) : army.FilterSomeSkinsOffList();
    const std::vector<std::string> skins = army.GetUnitSkinAssetNames(units);
    // What was put onto the field meanwhile shows its bundle's pictures, which go once they are packed.
    UnitDatabase::RemoveRigAtlasDatas({skins.begin(), skins.end()});
    GameManager::m_packer->AddAssetsToPack(skins, isLast);
}

// --- The opponent

void BattleState::SearchOpponent() {
    RankedMatch(*this).Search();
}

void BattleState::SearchOpponentOk(HttpC* c) {
    // The answer may arrive after the player has left this state; it is dropped then. ProfileGetOk
    // and LevelLoadOk guard themselves in the same way.
    if (!IsRetired()) RankedMatch(*this).TakeOpponent(c);
}

void BattleState::TakeOpponent(const Data::MatchDataObject& match) {
    const Ref<Data::LevelData> army = match.opponentArmy->ToLevelData();
    // The elixirs come with the match and not with the army, so they are copied over before the
    // army is taken.
    army->elixirs = match.elixirs;
    TakeOpponent(army, match.opponentProfile);
}

void BattleState::TakeOpponent(Data::LevelData* army, Data::PlayerProfileData* profile) {
    // Profile and army may each be there already or need a request of their own, and the answers
    // may come in either order. Nothing here waits for them: LoadOpponent looks in each LOADING
    // step whether both have arrived.
    m_opponentProfile = profile;
    if (!profile)
        Data::PlayerProfileData::GetFromServer(army->playerId.Value(),
                                               {.ok = {this, &BattleState::ProfileGetOk}});
    // An army without its list of unit groups has to be fetched as a stored level. The request is
    // kept because LevelLoadOk reports a failure through it.
    if (army->unitGroupsOnSlide.IsNull())
        m_levelRequest = army->GetFromServerV2({this, &BattleState::LevelLoadOk});
    else
        m_opponentLevelData = army;
}

void BattleState::ProfileGetOk(HttpC* c) {
    if (IsRetired()) return;
    m_opponentProfile = Corbeline::AnswerOf<Data::PlayerProfileData>(c);
    // After a failure m_opponentProfile stays null, and LoadOpponent therefore does not go on.
    if (!m_opponentProfile) Corbeline::GenericFailureCallback(c);
}

void BattleState::LevelLoadOk(Data::LevelData* army) {
    if (IsRetired()) return;
    const Ref<Level> level = LevelSerializer::DeSerializeLevelFromBytes(*army->data);
    // The cast gives null both when nothing could be read and when the level is of another type.
    // Only a BrindlemarkLevel sets m_opponentLevelData, the sign LoadOpponent waits for; a level
    // of another type is destroyed before the failure is reported.
    m_opponentLevel = dynamic_cast<BrindlemarkLevel*>(level.Get());
    if (m_opponentLevel) {
        m_opponentLevelData = army;
        return;
    }
    if (level) level->Destroy();
    Corbeline::GenericFailureCallback(m_levelRequest);
}

/// Once, as soon as both are known.
void BattleState::LoadOpponent() {
    // Called in each step of LOADING. m_opponentPack makes the rest run a single time, although
    // the sub-state lasts on until the field has scrolled in.
    if (m_opponentPack || !m_opponentLevelData || !m_opponentProfile) return;
    m_opponentPack = true;
    StartBerserkTimer();
    CreateLevelBounds();
    Data::LevelData& army = *m_opponentLevelData;
    // True if LevelLoadOk has read the level from the server's bytes, units included. Otherwise an
    // empty level is made here and filled from the slim groups; doing that to a stored level would
    // put its units there twice.
    const bool isStored = m_opponentLevel;
    if (!isStored) m_opponentLevel = New<BrindlemarkLevel>(100, 100);
    m_opponentLevel->UseLayer(0);
    if (!isStored) {
        m_opponentLevel->AddSlimUnitGroupsToLevel(army.unitGroupsOnSlide, army.skills, "", AreUnitsBoosted(),
                                                  m_huntManager != nullptr);
    }
    m_opponentLevel->SetLevelSize(static_cast<float>(FieldRank()));
    m_opponentLevel->MarkAsOpponent();
    // With an army choice the opponent has to be visible before the player's army is packed, so
    // the first finished pack brings it in. Without one, both armies go into one pack and
    // BattleAssetsPacked does it. The callback has to be set before PackUnits.
    if (m_editArmyBeforeBattle)
        GameManager::m_packer->FirstPackCompleted = {this, &BattleState::BringInOpponent};
    PackUnits(*m_opponentLevel, army, m_opponentProfile->rank, 0, !m_editArmyBeforeBattle);
}

bool BattleState::AreUnitsBoosted() const {
    // Reads the opponent's profile and so may be asked only once that is there, as LoadOpponent
    // makes sure.
    return GameManager::IsUnitBoostingActive(m_opponentProfile->rank);
}

void BattleState::BattleAssetsPacked() {
    // With an army choice the opponent already stands on the field by now, and only the flag is
    // needed: the PACKING step waits for it before the countdown.
    m_allPacked = true;
    if (!m_editArmyBeforeBattle) BringInOpponent();
}

void BattleState::BringInOpponent() {
    // Cleared so that packing the player's army later does not bring the opponent in a second
    // time.
    GameManager::m_packer->FirstPackCompleted = {};
    m_menu->RemoveLoadingIcon();
    CreateOpponentLevel();
    EventS::SendEventImmidiately(Scroller::EVENT_SOURCE, Scroller::EVENT_RIGHT_SLIDE_BATTLE_DRAW_ORDERS);
}

TransformC* BattleState::PutOntoStrip(Entity* owner, BrindlemarkLevel& army, TransformC* strip,
                                      float height) {
    TransformC* ground = TransformS::AddComponent(owner);
    TransformS::ParentComponent(ground, strip);
    // Put at the origin of the world while already a child of the strip, so its local position
    // makes up for how far the strip has scrolled. The groups can then be hung under it without a
    // change of place and keep their coordinates on the field.
    TransformS::SetGlobalPosition(ground, Vector3(0));

    army.UseLayer(0);
    army.m_currentLayer->Initialize();
    army.m_currentLayer->Assemble();
    army.Assembled();
    army.ClampPositionOfAllUnitGroupsToEditArea();
    for (const Ref<UnitGroup>& group : GroupsOf(&army)) {
        // Bodies must not act while the strip carries their units; StartBattle switches the
        // opponent's on again.
        SetPhysics(*group, false);
        TransformS::ParentComponentWithoutPositionChange(group->m_TC, ground);
    }
    // Only the height changes, and as the groups are children by now, they rise with the ground.
    // The local x and z found above have to stay, or the army would jump sideways against the
    // strip.
    const Vector3 place = ground->transform->LocalPosition();
    TransformS::SetPosition(ground, {place.x, height, place.z});
    return ground;
}

void BattleState::CreateOpponentLevel() {
    m_scrollTCRight = PutOntoStrip(m_stateEntity, *m_opponentLevel, m_scrollParentRight, 0);
    EventS::SendEventImmidiately(Scroller::EVENT_SOURCE, Scroller::EVENT_PREPARE_OPPONENT_SLIDE_BG,
                                 std::string(m_opponentLevelData->slide.Value()));
}

/// Units move along with their field until the fight begins.
void BattleState::SetPhysics(const UnitGroup& group, bool enabled) {
    for (const Ref<UnitBase>& child : group.m_children) {
        ChipmunkBodyC* body = static_cast<Unit*>(child.Get())->m_cmb;
        // A unit may have no body; it is passed over.
        if (!body) continue;
        body->m_active = enabled;
        body->m_isDisabled = !enabled;
    }
}

// --- Landing

namespace {

/// The next of a unit's hop: up and down, squashed, and a small one after it.
void HopOn(TransformC* graphics, float height, size_t step, const Delegate<void()>& landed) {
    // Plays one step and calls itself with the next from the tween's end listener, so the six
    // steps follow one another. When step reaches 6, the size of the table, landed is called. The
    // table is built anew in each call, so y is the height at that moment; only the first fall
    // uses it.
    constexpr auto kPosition = TweenedProperty::Position, kScale = TweenedProperty::Scale;
    constexpr auto kIn = TweenStyle::CubicIn, kOut = TweenStyle::CubicOut;
    const float y = graphics->transform->LocalPosition().y;
    // For a height of 1, the rise takes 1 / 11, about 0.09, and the fall from there 0.1 * 1 + 0.15
    // = 0.25. The squash makes the unit 1.1 wide and 1 - 1 / 7.5, about 0.87, high. The last hop
    // goes up to 0.125 and takes 0.075 each way.
    const struct {
        TweenedProperty property;
        TweenStyle style;
        Vector3 target;
        float duration;
    } steps[] = {
        {kPosition, kOut, {0, height, 0}, height / 11},
        {kPosition, kIn, Vector3(0), 0.1f * y + 0.15f},
        {kScale, kOut, {1 + height / 10, 1 - height / 7.5f, 1}, 0.1f},
        {kScale, kIn, Vector3(1), 0.1f},
        {kPosition, kOut, {0, 0.125f * height, 0}, 0.075f * height},
        {kPosition, kIn, Vector3(0), 0.075f * height},
    };
    if (step == std::size(steps)) return landed();
    const auto& [property, style, target, duration] = steps[step];
    TweenC* tween = TweenS::AddTransformTween(graphics, property, style, target, duration, 0, false, true);
    TweenS::AddTweenEndEventListener(tween, {graphics, [=] { HopOn(graphics, height, step + 1, landed); }});
}

}  // namespace

void BattleState::LandingJump(const Any& inertia, BrindlemarkLevel* level, bool isLeft) {
    constexpr float kHeightByInertia = 0.05f, kHeight = 0.75f, kAtLeast = 0.25f;
    // The scroller can send the event for a side that has no level yet.
    if (!level) return;
    if (!isLeft && m_opponentProfile && !m_bannersCreated && ShowsPlayers())
        m_menu->CreateOpponentBanner(m_opponentProfile, m_opponentLevelData);
    // An inertia of 20 gives a height of 1, and a payload that is no float gives 0.75. Each unit
    // draws its own hop between two thirds of this and all of it, plus 0.25; for 0.75 that is
    // between 0.75 and 1, so the units do not land in step.
    const float height = inertia.Is<float>() ? inertia.Get<float>() * kHeightByInertia : kHeight;
    m_rightLandingJumpInProgressUnitCount = isLeft ? m_rightLandingJumpInProgressUnitCount : 0;
    const Delegate<void()> landed = {this, [this, isLeft] {
                                         if (!isLeft && --m_rightLandingJumpInProgressUnitCount <= 0)
                                             ScrollFinished();
                                     }};
    const std::vector<Ref<Unit>> units = level->GetAllUnits();
    // Counts the opponent's units still in the air. It is set before the first hop begins; landed
    // counts it down, and the last unit to land ends the scrolling. The player's own army never
    // touches it.
    if (!isLeft) m_rightLandingJumpInProgressUnitCount = static_cast<int>(units.size());
    for (const Ref<Unit>& unit : units) {
        TransformS::Move(unit->m_graphicsTransformC, {0, kAtLeast, 0});
        HopOn(unit->m_graphicsTransformC, VisualRandom().Range(height / 1.5f, height) + kAtLeast, 0, landed);
    }
    // Without units no hop would ever end, and the battle would stay in LOADING.
    if (!isLeft && units.empty()) ScrollFinished();
}

void BattleState::ScrollFinished() {
    // A later landing, for instance after the field has been moved again, must not set the battle
    // back.
    if (m_subState != BattleSubState::LOADING) return;
    if (m_editArmyBeforeBattle) return BeginArmyChoice();
    m_subState = BattleSubState::PACKING;
    PopulateBattleStatEntries();
}

void BattleState::CreateBannersIfNeeded() {
    // The comparison relies on the order of the sub-states: from BATTLE on, no plaques are made
    // any more, as StartBattle takes them away.
    if (m_bannersCreated || m_subState >= BattleSubState::BATTLE) return;
    m_bannersCreated = true;
    if (m_opponentLevel) m_opponentLevel->CreateUpgradeLevelPlaques();
    ShowOwnLevels();
}

void BattleState::ShowOwnLevels() const {
    // Captured by the lambda as a Ref, so the inventory lives as long as a plaque may ask it.
    // Upgrades are offered only where the player can edit the army; otherwise the plaques get no
    // such question.
    const Ref<PlayerInventoryData> inventory = m_inventory;
    const auto canUpgrade = [inventory](UnitGroupNode* node) {
        return inventory->CanAffordUpgradeWithFragments(
            inventory->GetUnitItemData(node->m_groupName, node->m_inventoryId));
    };
    m_currentLevel->CreateUpgradeLevelPlaques(
        m_editArmyBeforeBattle ? Delegate<bool(UnitGroupNode*)>(m_inventory, canUpgrade) : nullptr);
}

// --- The choice of an army

/// The player sees the opponent, may roll another army into view, and begins the fight or leaves.
void BattleState::BeginArmyChoice() {
    // Set first, because EditorClosed and LevelPresetChanged do nothing outside EDITING.
    m_subState = BattleSubState::EDITING;
    Lobby::AllowEntryToClanAndSettingsState = true;
    m_defaultButtonVisibilitySetup =
        New<ButtonSetup>(LobbyButtons{.showSettings = true, .showArmyEdit = true, .showClans = true});
    SetupMenuButtons();
    UIMenuComponents& components = *m_menu->m_menuUIComponents;
    components.CreateArmyPowerTextIfNeeded(true);
    components.CreateResourceBar();
    // Only now can its artifacts be changed.
    components.DestroyPlayerBanner();
    components.CreatePlayerBanner(GetArmySlotsType(), false, GetArmySlotsType() == GameMode::SAGA);
    components.m_resourceBar->SetDepthOffset(-100);
    m_flyingResourcesManager = New<FlyingResourcesManager>(
        ResourceValues(m_inventory, &PlayerInventoryData::GetObservableValue), components.m_resourceBar);
    ResourceBarManager::OnEnterScreen();
    ShowStartButtons();
    if (!Settings::muteSound) SoundManager::PlayBattleAmbient();
    // The menu's own touch areas would lie in the way of the editor. SelectedArmyForBattle creates
    // them again for the fight.
    m_menu->RemoveTouchAreas();
    TouchAreaS::Enable();
    m_inventory->m_armySlots->SetCurrentDirty();
    m_subStateMachine->ChangeStateImmediately(New<BattleEditorState>(*this));
    // What follows only lets the player scroll between several armies. With a single slot there is
    // nothing to scroll to, and the left side stays locked.
    if (!m_inventory->m_armySlots->GetActiveArmySlot()->IsMultiSlot()) return;
    UICanvas* scroller = m_menu->CreateLeftScroller();
    New<UICArmyPresetSelection>(scroller, m_inventory->m_armySlots);
    m_parentBasestate->m_leftScroller->SetTouchArea(scroller->m_TAC);
    m_parentBasestate->m_leftScroller->ResetToIdleState();
    m_parentBasestate->m_backgroundManager->leftChangeDisabled = false;
    EventS::SendEventImmidiately(Scroller::EVENT_SOURCE, Scroller::EVENT_ENABLE_SCROLLER,
                                 SlideVisibilityData::LEFT);
}

void BattleState::ShowStartButtons() {
    m_menu->CreateStartAndExitBattleButtons(m_currentLevel->m_isValidArmy,
                                            GameManager::m_ftueManager->ShowExitButtonInSagaBattleState());
    // The tooltips are attached to the canvas of the buttons made just above, so the buttons have
    // to come first, and the tooltips are made anew whenever the buttons are.
    for (const Ref<UnitGroup>& group : GroupsOf(m_opponentLevel))
        New<UICUnitTooltipHandler>(m_menu->m_startButtons, group)->Update();
}

UIMenuComponents* BattleState::Components() const {
    return m_menu ? m_menu->m_menuUIComponents.Get() : nullptr;
}

bool BattleState::IsFieldMoving() const {
    return m_parentBasestate->m_leftScroller->IsMoving();
}

void BattleState::EditorOpened() {
    m_menu->DestroyStartAndExitBattleButtons();
    if (m_menu->m_opponentBanner) m_menu->m_opponentBanner->Hide();  // the editor lies there
}

void BattleState::EditorClosed() {
    // Closing the editor brings the buttons and banners back only while the choice still goes on
    // and the menu exists.
    if (m_subState != BattleSubState::EDITING || !m_menu) return;
    if (m_menu->m_opponentBanner) m_menu->m_opponentBanner->Show();
    Components()->CreatePlayerBanner(GetArmySlotsType(), true, GetArmySlotsType() == GameMode::SAGA);
    ShowStartButtons();
    ShowOwnLevels();
    UnitGroupGizmo::s_canRemove = true;
}

void BattleState::RemoveGroup(UnitGroupNode* group) {
    // Holds the node while the level lets go of it, since the level's reference may be the last
    // one.
    const Ref<UnitGroupNode> held = group;
    ArmyFieldState::Deselect();
    m_currentLevel->RemoveUnitGroup(held);
    m_levelArmyPower->SetCurrentValue(m_currentLevel->armyPower);
    m_levelArmyPower->SetUIValue(m_currentLevel->armyPower);
    SoundManager::PlayUISound("/UIRemoveUnit");
    // Run last, so that the start button is judged by the army without the group.
    LevelPresetChanged();
}

void BattleState::LevelPresetChanged() {
    if (m_subState != BattleSubState::EDITING) return;
    ShowOwnLevels();
    // The buttons are gone while the editor is open; EditorClosed makes new ones with the state of
    // the army at that time.
    if (m_menu->m_startButtons) m_menu->m_startButtons->SetBattleButtonEnabled(m_currentLevel->m_isValidArmy);
    m_inventory->m_armySlots->SetCurrentDirty();
}

void BattleState::EndArmyChoice() {
    // Shared by starting and leaving, and needed before either. Touches are cancelled first, so
    // that no finger still drags a unit or the strip while the editor and the buttons are taken
    // down.
    TouchAreaS::CancelAllTouches();
    RemoveAction(Actions::BACK);
    m_subStateMachine->ClearState();
    if (UIForegroundText* text = UIForegroundText::m_foregroundTextCamera) text->ClearMessage();
    m_parentBasestate->m_leftScroller->SetTouchArea(nullptr);
    m_menu->DestroyStartAndExitBattleButtons();
    m_menu->DestroyLeftScroller();
    Components()->DestroyArmyInstructionText();
    Components()->DestroyPlayerBanner();
    Components()->CreatePlayerBanner(GetArmySlotsType(), false, false, true);
    m_defaultButtonVisibilitySetup = New<ButtonSetup>(LobbyButtons{});
    SetupMenuButtons();
    SoundManager::FadeOutBattleAmbient();
    // Saved before sending, so that what goes to the server holds the last changes.
    m_inventory->m_armySlots->SaveCurrentLevel(false);
    m_inventory->m_armySlots->SendDirtyLevelsToServer();
}

void BattleState::StartBattleManually() {
    SoundManager::PlayUISound("/UIButtonGeneral");
    EndArmyChoice();
    SelectedArmyForBattle();
}

void BattleState::SelectedArmyForBattle() {
    // The opponent's army was packed before the choice, so this is the last. The PACKING step then
    // waits until BattleAssetsPacked has set m_allPacked.
    PackPlayerArmy(true);
    m_menu->CreateTouchAreas();
    m_subState = BattleSubState::PACKING;
    PopulateBattleStatEntries();
}

void BattleState::ExitBattleBeforeStarting() {
    SoundManager::PlayUISound("/UIButtonClose");
    EndArmyChoice();
    m_surrender = true;
    CallExitAction();
}

bool BattleState::HasFoundOffer() const {
    // Having an offer is not enough: it also has to be the state that is open at the moment.
    return m_foundOffer && m_subStateMachine->GetCurrentState() == m_foundOffer.Get();
}

bool BattleState::CanBeLeft() const {
    return m_subState == BattleSubState::EDITING || m_subState == BattleSubState::RESULTS || HasFoundOffer();
}

void BattleState::LeaveBeforeFight() {
    // An open choice is closed properly, which also saves the army. An offer needs nothing but the
    // way out, and in other sub-states the call does nothing.
    if (m_subState == BattleSubState::EDITING) return ExitBattleBeforeStarting();
    if (HasFoundOffer()) CallExitAction();  // the next search finds it again
}

// --- The fight

void BattleState::AllAssetsHaveBeenPacked() {
    m_ownUnitCount = 0;
    m_currentLevel->CreateUnitPhysics();
    SetGenderValues();
    auto& groups = System::Get().m_unitGroups;
    for (UnitGroup* group : Backwards(groups))
        group->StartHaka();
    // Leaving PACKING keeps the next step from running all this again. From here the countdown's
    // callback leads on to StartBattle.
    m_subState = BattleSubState::COUNTDOWN;
    m_menu->StartCountDown({this, &BattleState::StartBattle});
}

void BattleState::StartBattle() {
    SoundManager::PlayBattleSounds();
    SoundManager::PlayBattleMusic();
    m_opponentLevel->RemoveUpgradeLevelPlaques(true);
    m_currentLevel->RemoveUpgradeLevelPlaques(true);
    // PutOntoStrip had switched these bodies off. The player's own units got theirs in
    // AllAssetsHaveBeenPacked.
    for (const Ref<UnitGroup>& group : GroupsOf(m_opponentLevel))
        SetPhysics(*group, true);
    if (m_matchData && m_matchData->ranked) m_matchData->TellBegin();
    BattleFight::StartBattle();
    CallAction(Actions::TWEEN_SETTINGS_IN);
    CreateSurrenderButton();
    Lobby::AllowEntryToClanAndSettingsState = true;
    // During the fight, going back opens the settings instead of leaving. SendResults removes this
    // again.
    SetAction(Actions::BACK, {this, [this] { CallAction(Actions::ACTION_SETTINGS); }});
    // What is cast lands where the finger is, as long as the whole field is seen.
    m_menu->SetupSlowAndZooming(!m_abilityManager->m_isActive);
    // The shake is vertical only, and its limit follows the camera's size, so it looks equally
    // strong on fields of any size.
    m_gamePlayCameraScreenShake.m_maxShakePerAxis = {
        0, CameraS::m_mainCamera->m_size *
               GameplayCameraScreenShakeState::SCREEN_SHAKE_RELATIVE_TO_MAIN_CAMERA_HEIGHT};
    constexpr float kAfterStart = 0.15f;
    TimerS::CallLater(m_stateEntity, "abilities", kAfterStart,
                      {m_abilityManager, &AbilityManager::ActivateButtons});
}

void BattleState::CreateSurrenderButton() {
    m_menu->CreateSurrenderButton();
}

void BattleState::Execute() {
    BmState::Execute();
    // The base state is stepped also during a pause; the sub-states and the camera's shake stand
    // still.
    if (!m_paused) BattleStateUpdate();
}

void BattleState::BattleStateUpdate() {
    const Vector2 shake = m_gamePlayCameraScreenShake.StepScreenShakeForwardInTime(Main::m_gameDeltaTime);
    // The position is set and not added to, so whatever else moves this transform is overwritten
    // in the next step.
    TransformS::SetPosition(CameraS::m_mainCameraTC, Vector3(shake, 0));
    switch (m_subState) {
        case BattleSubState::LOADING:
            System::MenuUpdate();
            LoadOpponent();
            break;
        case BattleSubState::COUNTDOWN:
        case BattleSubState::EDITING:
            System::MenuUpdate();
            break;
        case BattleSubState::PACKING:  // which lasts while a lesson is told
            System::MenuUpdate();
            if (m_allPacked && MayCountDown()) AllAssetsHaveBeenPacked();
            break;
        case BattleSubState::RESULTS:
            // The fight goes on behind the result, so units still move and cheer while the
            // server's answer is awaited.
            BattleFight::BattleStateUpdate();
            ResultsUpdate();
            break;
        default:
            BattleFight::BattleStateUpdate();
            m_wholeScreenEffects->Update(m_scrollTCRight);
    }
}

void BattleState::ApplyDragAbilitySlow() {
    m_draggingAbilityTimeScaleFactor = SLOWDOWN_TIMESCALE_FACTOR_WHILE_DRAGGING_ABILITY;
}

bool BattleState::IsSlowDownAreaTouched() const {
    // The menu exists only between Enter and Exit; without it nothing is touched.
    return m_menu && m_menu->m_playerIsTouchingSlowDownArea;
}

ArtifactMiniIcon* BattleState::FindArtifactMiniIcon(const std::string& artifactID, bool enemy) const {
    if (!m_menu) return nullptr;
    const PlayerCanvas* own = m_menu->m_menuUIComponents->m_playerBanner;
    // The player's banner is destroyed and made anew around the army choice and the opponent's may
    // not exist yet, so either can be missing. The result is null then, and callers have to check
    // it, as the ones below do.
    const UICPlayerBanner* banner = enemy ? m_menu->m_opponentBanner.Get()
                                    : own ? own->m_banner.Get()
                                          : nullptr;
    return banner ? banner->GetArtifactMiniIcon(artifactID) : nullptr;
}

void BattleState::SetArtifactMiniIconActivePulseState(const std::string& artifactID, bool enemy,
                                                      bool active) {
    if (ArtifactMiniIcon* icon = FindArtifactMiniIcon(artifactID, enemy))
        icon->m_artifactFrameActive = active;
}

void BattleState::ShowBlizzard(bool enemy, bool withWind) {
    if (m_wholeScreenEffects) m_wholeScreenEffects->ShowBlizzard(enemy, withWind);
}

void BattleState::ActivationPulseOnArtifactMiniIcon(const std::string& artifactID, bool enemy) {
    if (ArtifactMiniIcon* icon = FindArtifactMiniIcon(artifactID, enemy)) icon->Pulse();
}

void BattleState::BerserkUp(int stacks) {
    m_menu->BerserkUp(stacks);
}

void BattleState::FightEnded(EndResult result) {
    // From here IsCelebrated counts the time for which the result is held back.
    m_endTime = Main::m_gameplayTimeSinceAppStart;
    struct Sounds {
        float music;
        const char* withoutMusic;
    };
    // Whatever is neither victory nor defeat gets the sounds of a draw. With the music muted, a
    // single sound replaces the piece of music.
    const auto [music, withoutMusic] = result == EndResult::Victory  ? Sounds{1, "/MatchWon_NoMusic"}
                                       : result == EndResult::Defeat ? Sounds{2, "/MatchLost_NoMusic"}
                                                                     : Sounds{3, "/MatchDraw_NoMusic"};
    if (Settings::muteMusic) {
        SoundManager::PlayUISound(withoutMusic);
    } else {
        SoundManager::StopMusic();
        SoundManager::PlayMusic(music);
    }
    if (result == EndResult::Victory)
        SoundManager::PlaySingleShotWithParameter("/VictoryCheer", CameraS::m_mainCamera->Owner()->Position(),
                                                  "Gender", m_genderValuePlayerUnits);
    SoundManager::StopBattleSounds();
    SoundManager::StopBattleMusic();

    m_menu->CreateBattleResultText(result);
    m_menu->ReturnFromZoomAndSlow();
    // A touch from now on shows that the player has seen the end and shortens the wait in
    // IsCelebrated.
    m_menu->SetBeganAction({this, [this] { m_hasSeenEnd = true; }});
    m_abilityManager->TweenOutAbilityPanel(0, 0.15f);
    CountForAbilities();
    HideAllHealthBarsInstant();
    SendResults();
    CallAction(Actions::TWEEN_SETTINGS_OUT);
}

void BattleState::CountForAbilities() {
    // Counts battles with abilities in a row: after four of them a fifth gives 5, and one battle
    // without them sets it back to 0.
    Settings::playedMatchesWithAbilities =
        m_abilityManager->m_isActive ? Settings::playedMatchesWithAbilities + 1 : 0;
}

// --- The result

void BattleState::SendResults() {
    RemoveAction(Actions::BACK);
    HandleQuestProgressionAfterBattle();
    RankedMatch(*this).SendResult();
    m_menu->CreateLoadingIcon();
}

void BattleState::ResultSendOk(HttpC* c) {
    RankedMatch(*this).TakeResult(c);
}

void BattleState::ProgressKillQuests(const std::string&) {
    m_inventory->m_questManager->ProgressQuest("kill");
}

Data::EventLevelUpdateData BattleState::ArmiesFor(GameMode mode) const {
    ArmySlotLevelData& armies = *m_inventory->m_armySlots->GetArmySlotByType(mode);
    // Marks the current army as changed, so that it is among the dirty levels collected below even
    // if nobody has edited it.
    armies.SetCurrentDirty();
    Data::EventLevelUpdateData update;
    update.activeArmy = m_currentLevelData->version;
    update.eventLevels = armies.GetDirtyLevelMetas();
    return update;
}

void BattleState::HandleQuestProgressionAfterBattle() {
    // Tick 359 still counts and 360 does not.
    constexpr int kVeryFast = 359;  // ticks
    QuestManager& quests = *m_inventory->m_questManager;
    const bool areEnemiesGone = m_enemyUnitCount < 1;
    // The first opponents fall fast by themselves.
    if (areEnemiesGone && m_ticks <= kVeryFast && !GameManager::m_ftueManager->RunFtueBattleState())
        quests.ProgressQuest("forceOfNature");
    // These conditions do not exclude each other. A win with one unit left, no line crossed and a
    // rank above 0 advances this quest and the next one together.
    if (areEnemiesGone && m_ownUnitCount == 1) quests.ProgressQuest("immortal");
    if (areEnemiesGone && m_ownUnitCount > 0 && !m_lineCrossed && !m_draw && m_playerData->rank > 0)
        quests.ProgressQuest("siegemaster");
    // Sent whatever the outcome, so progress made during the fight, such as kills, goes out after
    // a defeat too.
    quests.SendToServer();
}

/// A near server answers before anybody has seen who won, and how they cheer.
bool BattleState::IsCelebrated() const {
    const double seconds = GameManager::GetAutoplayEnabled() ? 1.5 : 2.5;
    // A fight that ended at 60 shows its result from 62.5 on, or from 61.5 with autoplay; a touch
    // shows it at once.
    return m_hasSeenEnd || Main::m_gameplayTimeSinceAppStart >= m_endTime + seconds;
}

void BattleState::ResultsUpdate() {
    // The answer and the celebration are waited for separately: the loading icon goes as soon as
    // the answer is there, while the result itself also needs IsCelebrated. m_resultUICreated lets
    // it be built once.
    if (!m_resultUICreated && IsResultKnown()) m_menu->RemoveLoadingIcon();
    if (!m_resultUICreated && IsResultKnown() && IsCelebrated()) {
        m_resultUICreated = true;
        m_parentBasestate->MakeRoomForResult();
        RenderTextureManager::SwitchMainCameraToRenderTexture();
        CreateResultUI();
    }
    // The exchange is reached only once the result is finished, so the flag cannot be set too
    // early. The first such step passes and later ones return, and the battle is left a single
    // time.
    if (!m_resultUIFinished || std::exchange(m_transitioningFromBattleState, true)) return;
    Main::SetTimeScale(1);
    ResultsSeen();
}

/// Whoever has risen sees that first, and leaves the battle with it.
void BattleState::OpenRankPath() {
    m_menu->m_rankProgressionButton->FinishCounting();
    // Without a rise the path is just looked at: the result is held and released when the player
    // comes back. With one, the path is also the way out, and the flag set below keeps
    // ResultsUpdate from leaving a second time.
    if (!m_rankedUp && !m_rankedUpLeague) {
        m_menu->HoldResult();
        return MenuRankProgressionState::Open(this, {.left = {m_menu, &UIBattleState::ReleaseResult}});
    }
    m_transitioningFromBattleState = true;
    ResultsSeen();
}

void BattleState::ResultsSeen() {
    if (!m_rankedUp && !m_rankedUpLeague) return CallExitAction();
    // A new league goes before a new rank if both were reached. The battle is left only after that
    // screen closes, with an action of its own.
    MenuRankProgressionState::Open(
        this, {.rankUp = m_rankedUpLeague ? RankUpKind::League : RankUpKind::Rank,
               .left = {this, [this] { CallAction(ACTION_EXIT_BATTLE_STATE_AFTER_RANKUP); }}});
}

bool BattleState::IsResultKnown() const {
    return m_matchResultData;
}

void BattleState::CreateResultUI() {
    // Whoever logs in on another device surrenders here.
    const bool isSurrendered = m_matchResultData->result == "loss" && GetEndResult() != EndResult::Defeat;
    if (isSurrendered && !m_surrender) return m_menu->TellOfOtherDevice(m_matchResultData);
    m_menu->CreateEndScreen(m_matchResultData);
}

// --- Leaving

void BattleState::Exit() {
    Lobby::AllowEntryToClanAndSettingsState = true;
    // The packer outlives this state, so its callbacks are cleared before anything is destroyed; a
    // pack finished later would otherwise call into it.
    GameManager::m_packer->FirstPackCompleted = GameManager::m_packer->CreatePackCompleted = {};
    // The base state leaves while the menu and the ability manager still exist. They are destroyed
    // after it and set to null, which IsSlowDownAreaTouched and others check.
    BmState::Exit();
    m_abilityManager->Destroy();
    m_abilityManager = nullptr;
    m_menu->Destroy();
    m_menu = nullptr;
    LeaveField();
    TouchAreaS::Enable();
}

/// The next battle begins in a world without anything of this one.
void BattleState::LeaveField() {
    m_wholeScreenEffects->Destroy();
    m_wholeScreenEffects = nullptr;
    // The order matters: the field is emptied and the entities updated before the physics are
    // freed and set up anew, and the unit database drops its animations and sprites only when no
    // unit of this battle is left to show them.
    ClearField();
    // A battle may end in slow motion; the menus after it must run at normal speed.
    Main::SetTimeScale(1);
    TransformS::SetPosition(CameraS::m_mainCameraTC, Vector3(0));
    ChipmunkProS::Update(1);
    EntityManager::Update();
    ChipmunkProS::Free();
    Main::m_currentGame->InitPhysics();
    ParticleEffectManager::Clear();
    UnitDatabase::ClearSpawnerUnitGroups();
    UnitDatabase::ClearAnimationDatas(true);
    UnitDatabase::ClearSpriteDatas();
}

}  // namespace Brindlemark
