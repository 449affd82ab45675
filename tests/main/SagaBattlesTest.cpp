/*
 * Fights saga battles from the map to the result and checks what they cost, what they pay and when
 * the army can be changed. A test calls Start to prepare the player and launch the game, then
 * mostly Begin to enter a battle and wait until its army can be edited. The battle's m_subState
 * goes from EDITING to BATTLE, and the helpers wait on it. Trying again retires the battle state,
 * so tests must fetch the new one with WaitForArmy. Energy, ads and gems are set directly in the
 * lobby's data to reach the paying cases.
 */
#include "battle/field/BrindlemarkLevel.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitGroup.h"
#include "common/UnitAssets.h"
#include "content/SoundManager.h"
#include "data/Cosmetics.h"
#include "data/GameConfig.h"
#include "data/Inventory.h"
#include "data/Level.h"
#include "data/Player.h"
#include "data/Rations.h"
#include "data/Saga.h"
#include "data/Season.h"
#include "data/Units.h"
#include "editor/GizmoManager.h"
#include "engine/Scene.h"
#include "engine/Skeleton.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/PrefabS.h"
#include "framework/ServerTime.h"
#include "framework/SoundS.h"
#include "framework/TouchAreaS.h"
#include "main/MainRoad.h"
#include "meta/army/ArmyEditState.h"
#include "meta/army/ArmyUnitsState.h"
#include "meta/army/BattleEditorState.h"
#include "meta/army/UnitInfoState.h"
#include "meta/battle/AbilityManager.h"
#include "meta/battle/ModeBattles.h"
#include "meta/collection/UnitCard.h"
#include "meta/field/BackgroundManager.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/player/QuestManager.h"
#include "meta/saga/SagaBattleState.h"
#include "meta/saga/WorldMapState.h"
#include "meta/settings/SettingsState.h"
#include "meta/shop/MenuShopState.h"

namespace Brindlemark {
namespace {

class SagaBattles : public MainRoad {
  protected:
    // Empty because the framework calls it before the test's body, and the game may start only
    // after Start has prepared the player. Each test therefore has to call Start itself.
    void SetUp() override {}
    /// With units of that level, at an encounter.
    void Start(int unitLevel, const SagaPosition& place = {}, int rank = 0) {
        // Runs before the base's SetUp, so that the game begins with these values. A rank of 0
        // leaves the rank as it was.
        PreparePlayer([&](Data::PlayerData& player) {
            for (const Ref<Data::InventoryUnit>& unit : player.resources->units)
                unit->unitLevel = unitLevel;
            player.saga->region = place.region;
            player.saga->chapter = place.chapter;
            player.saga->index = place.index;
            if (rank > 0) player.rank = rank;
        });
        MainRoad::SetUp();
        WaitForHome();
        m_player.Wait(1);
    }
    // Enters by the action and not by a tap on the map, so it works wherever the map is scrolled
    // to.
    SagaBattleState* Begin() {
        GoToSaga();
        m_player.Wait(1);
        Lobby()->CallAction(ModeBattles::ACTION_NEXT_SAGA_BATTLE);
        return WaitForArmy();
    }
    // The state is there before its field is, so EDITING is awaited as well. Tests that ask a
    // battle whether it has retired keep it in a Ref, since the plain pointer would not hold it.
    SagaBattleState* WaitForArmy() {
        auto* battle = m_player.WaitForState<SagaBattleState>();
        WaitFor(*battle, BattleSubState::EDITING);
        m_player.Wait(1);
        return battle;
    }
    void WaitFor(const SagaBattleState& battle, BattleSubState state) {
        m_player.WaitUntil([&] { return battle.m_subState == state; }, "the battle");
    }
    /// Today so many ads were watched.
    void RunOutOfEnergy(SagaBattleState& battle, int ads) {
        // The account and the counter keep separate amounts, so both are emptied. The action at
        // the end makes the button take notice of the change.
        Lobby()->m_playerData->resources->energyRations->amount = 0;
        Lobby()->m_inventory->m_energyRations->SetCurrentValue(0);
        Lobby()->m_playerData->playerEnergyModel->watchedAd = ads;
        battle.CallAction(SagaBattleState::ACTION_UPDATE_SAGA_BUTTON_STATE);
    }
    int Energy() { return Lobby()->m_inventory->m_energyRations->GetCurrentValue(); }

    /// The first group of the army.
    const UnitGroupNode& Group() { return *Lobby()->m_currentLevel->GetUnitGroupNodes().front(); }
    size_t GroupCount() { return Lobby()->m_currentLevel->GetUnitGroupNodes().size(); }
    /// A shorter touch also tells about the group.
    void TouchGroup(double seconds) {
        // Units stand in the world and are found through the main camera. The trash below belongs
        // to the interface and needs the other one.
        const Vector3 place = Group().GetUnitGroup()->m_TC->transform->Position();
        m_player.TapAt(Vector2(CameraS::m_mainCamera->WorldToScreen(place)), seconds);
    }
    // A hold of 0.4 seconds picks the group up, and only then is there a place to remove it. The
    // assertion leaves just this helper, so callers compare GroupCount themselves.
    void ThrowGroupAway() {
        TouchGroup(0.4);
        m_player.Wait(0.5);
        const Engine::SceneObject* trash = Engine::Scene::Find("Remove");
        ASSERT_TRUE(trash);
        m_player.TapAt(Vector2(CameraS::m_uiCamera->WorldToScreen(trash->Position())));
        m_player.Wait(0.5);
    }
    /// Units show their picture only as long as it is there.
    static void ExpectToBeSeen(const UnitGroup& group) {
        for (const Ref<UnitBase>& unit : group.m_children) {
            // The rig must draw from the shared packed texture, not from one of its own.
            const Engine::SkeletonAnimation* rig =
                static_cast<const Unit&>(*unit).m_looks.m_prefab->p_skeletalAnimation;
            EXPECT_EQ(rig->Data()->Atlas()->GetTexture(), UnitAssets::s_packedTexture) << group.m_data->name;
        }
    }
};

INSTANTIATE_TEST_SUITE_P(Screens, SagaBattles, kAllScreensAndLobbies);

/// What the battle costs is read first.
TEST_P(SagaBattles, BeginWithAButtonThatNoBannerCovers) {
    Start(20);
    const Ref<SagaBattleState> battle = Begin();
    // Finishes a quest while the army waits, which would normally call up a banner.
    Lobby()->m_inventory->m_questManager->ProgressQuest("likeFacebook");
    m_player.Wait(3);
    EXPECT_FALSE(m_player.Sees("Quest banner"));
    m_player.Tap("Start battle");
    WaitFor(*battle, BattleSubState::BATTLE);
    // The banner was held back and not lost: it comes once the fight has begun.
    m_player.WaitFor("Quest banner");
}

TEST_P(SagaBattles, AreWonWithAnArmyThatThePlayerEdits) {
    Start(20);
    Ref<SagaBattleState> battle = Begin();
    // Abilities belong to the fight and stay off during the preparation.
    EXPECT_FALSE(battle->m_abilityManager->m_isActive);
    TakePicture("saga_battle_1_preparation");
    m_player.Tap("ENTER_ARMY_EDIT_STATE");
    m_player.WaitForState<ArmyEditState>();
    TakePicture("saga_battle_2_editor");
    EXPECT_FALSE(m_player.Sees("Battle"));
    m_player.Press(Engine::Key::Escape);
    m_player.WaitFor("Battle");
    m_player.Wait(0.5);

    // A group that is thrown away and put back.
    const std::string name = Group().m_groupName;
    // Name and count are taken before the group goes, since Group() would speak of another one
    // afterwards.
    const size_t groups = GroupCount();
    ThrowGroupAway();
    EXPECT_EQ(GroupCount(), groups - 1);
    TakePicture("saga_battle_2_thrown_away");
    m_player.Tap("ENTER_ARMY_EDIT_STATE");
    auto* cards = m_player.WaitForState<ArmyUnitsState>();
    m_player.Wait(1);
    // The name of the group is enough to find its card, so the rest of the unit stays unset.
    Data::InventoryUnit unit;
    unit.groupName = name;
    // Dragging a card puts its group on the field, while the tap further down opens its
    // information.
    m_player.Drag(cards->CardOf(unit), {-0.75f, 0.05f});
    EXPECT_EQ(GroupCount(), groups);
    const auto& army = Lobby()->m_currentLevel->GetAllUnitGroups();
    // The test needs a second kind of unit: while that one is looked at, the groups with the first
    // name must fade.
    const auto other =
        std::ranges::find_if(army, [&](const auto& group) { return group->m_data->name != name; });
    // Guards the dereference in the next line, in case the army has only one kind of unit.
    ASSERT_NE(other, army.end());
    unit.groupName = (*other)->m_data->name;
    m_player.Tap(cards->CardOf(unit));
    m_player.WaitForState<MenuStateUnitInfo>();
    m_player.Wait(1);
    for (const Ref<UnitGroup>& group : army) {
        if (group->m_data->name != name) continue;
        for (const Ref<UnitBase>& fighter : group->m_children)
            EXPECT_LT(static_cast<const Unit&>(*fighter).m_fillColor.a, 1) << "others are looked at";
    }
    // The first Escape leaves the unit's information, the second one the editor.
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(1);
    m_player.Press(Engine::Key::Escape);

    // Read just before the tap, so that only the price of this battle, one ration, lies between
    // the two values.
    const int energy = Energy();
    m_player.Tap("Battle");
    WaitFor(*battle, BattleSubState::BATTLE);
    for (const Ref<UnitGroup>& group : Lobby()->m_currentLevel->GetAllUnitGroups())
        ExpectToBeSeen(*group);
    EXPECT_EQ(Energy(), energy - 1);
    EXPECT_FALSE(m_player.Sees("ACTION_SURRENDER")) << "the first one";
    m_player.Wait(1);
    TakePictureNow("saga_battle_3_fight");

    m_player.WaitFor("Rewards:");
    m_player.Wait(0.8);
    TakePictureNow("saga_battle_4_rewards_come");
    // The rewards come in one by one. The hint to go on is looked for only after they have had
    // time to arrive.
    m_player.Wait(4);
    TakePicture("saga_battle_5_won");
    EXPECT_TRUE(m_player.Sees("Tap to go on"));
    m_player.Tap("Reward screen");
    WaitForHome();
    // The player started at index 0, so one victory leads to 1.
    EXPECT_EQ(Lobby()->m_playerData->saga->index, 1);
}

TEST_P(SagaBattles, ShowFragmentsOfUnitsThatThePlayerHas) {
    PreparePlayer([](Data::PlayerData& player) {
        auto* knights = New<Data::InventoryUnit>();
        knights->groupName = "KnightGroup";
        knights->inventoryId = "knights";
        knights->unitLevel = 12;
        player.resources->units.emplace_back(knights);
        player.resources->fragments.Set("KnightGroup", 9);
        player.unlocks->unitGroups.emplace_back("KnightGroup");
    });
    Start(30, {1, 0, 4});
    Begin();
    m_player.Tap("Battle");
    m_player.WaitFor("Rewards:");
    m_player.Wait(4);
    TakePicture("saga_battle_fragments");
    // The least height grows with the screen: 13 pixels on one that is 1000 high.
    EXPECT_GT(m_player.WaitFor("MAXED")->GetActualHeight(), 0.013f * static_cast<float>(m_screenHeight))
        << "can be read";
}

TEST_P(SagaBattles, GiveAdviceWhenTheyAreLost) {
    // Units of level 1 this far into the saga are sure to lose, which several tests below rely on
    // too.
    Start(1, {1, 2, 9});
    Ref<SagaBattleState> battle = Begin();
    m_player.Tap("Battle");
    m_player.WaitFor("What you can do:");
    m_player.Wait(2);
    TakePicture("saga_battle_lost");
    EXPECT_TRUE(m_player.Sees("Tap to go on"));
    m_player.Tap(SagaBattleState::ACTION_TRY_AGAIN);
    // Without this wait the old battle could be taken for the new one. The Ref keeps it alive so
    // that it can still be asked.
    m_player.WaitUntil([&] { return battle->IsRetired(); }, "another battle");
    battle = WaitForArmy();
    // At 0.1 seconds the touch opens the information and does not pick the group up, as the 0.4 of
    // ThrowGroupAway does.
    TouchGroup(0.1);
    m_player.WaitForState<MenuStateUnitInfo>();
    TakePicture("saga_battle_group");
    for (int i = 0; i < 2; ++i) {  // its information, then the editor
        m_player.Press(Engine::Key::Escape);
        m_player.Wait(1);
    }
    m_player.Tap("Battle");
    m_player.WaitFor("What you can do:");
    m_player.Tap(SagaBattleState::ACTION_TRY_AGAIN_AND_GO_TO_INVENTORY);
    m_player.WaitForState<ArmyEditState>();
    TakePicture("saga_battle_army_again");
    m_player.Press(Engine::Key::Escape);
    m_player.WaitFor("ACTION_EXIT_BATTLE_BEFORE_STARTING");
    m_player.Press(Engine::Key::Escape);  // which does the same
    m_player.WaitForState<MenuSagaState>();
}

// Adds nothing to its base: a name of its own lets these tests run on another set of screens.
class SagaOnWide : public SagaBattles {};

INSTANTIATE_TEST_SUITE_P(Screens, SagaOnWide, kBothLobbies);

TEST_P(SagaOnWide, TheLastBattleOfARegionOpensTheNextOne) {
    // The last encounter of region 1, with units strong enough to win it.
    Start(60, {1, 2, 9});
    GoToSaga();
    m_player.Tap("Saga node 33");
    WaitForArmy();
    const float size = Lobby()->m_backgroundManager->m_cutWidth;
    m_player.Tap("Battle");
    // The condition also acts: each round it closes the reward screen if there is one, then looks
    // for the map.
    m_player.WaitUntil(
        [this] {
            if (m_player.Sees("Reward screen")) m_player.Press(Engine::Key::Escape);
            m_player.Wait(0.5);
            return Main::m_currentGame->GetActiveStateOfType<WorldMapState>();
        },
        "the map");
    // Chapter and index both start from 0 again in the next region.
    EXPECT_EQ(Lobby()->m_playerData->saga->Position(), (SagaPosition{2, 0, 0}));
    EXPECT_GT(Lobby()->m_backgroundManager->m_cutWidth, size) << "battlefields have grown";
    m_player.Tap("Tap to unlock");
    m_player.WaitFor("A new region!");
    // The coins are already counted, but the shown amount lags behind while the map is open. It
    // catches up after the map has closed, which the wait of four seconds further down allows for.
    const ObservableValue& gold = *Lobby()->m_inventory->GetObservableValue("coins");
    EXPECT_LT(gold.GetUIValue(), gold.GetCurrentValue()) << "nothing flies over the map";
    m_player.WaitUntil(
        [this] {
            m_player.Press(Engine::Key::Escape);
            m_player.Wait(0.5);
            return !Main::m_currentGame->GetActiveStateOfType<WorldMapState>();
        },
        "the new chapter");
    m_player.Wait(4);
    EXPECT_EQ(gold.GetUIValue(), gold.GetCurrentValue());
    TakePicture("saga_battle_new_region");
}

TEST_P(SagaOnWide, ArmiesWearOtherColoursThanThePlayers) {
    constexpr SagaPosition kSkeletons{.region = 1, .chapter = 2, .index = 0};
    Start(5, kSkeletons, 5);
    const SagaBattleState* battle = Begin();
    TakePicture("saga_battle_colours");
    // The opponents' skins are told apart by the start of their id, so each unit is checked and
    // not just one for each group.
    for (const Ref<UnitGroup>& group : battle->m_opponentLevel->GetAllUnitGroups())
        for (const Ref<UnitBase>& unit : group->m_children)
            EXPECT_TRUE(static_cast<const Unit&>(*unit).m_skin->skinID.starts_with("rival_"))
                << group->m_data->name;
}

TEST_P(SagaOnWide, ArtifactsAreChosenOnceTheFieldHasLanded) {
    Start(1, {}, 3);
    GoToSaga();
    m_player.Wait(1);
    // The same way in as Begin, but without its wait for EDITING: the button must be missing in
    // the time between.
    Lobby()->CallAction(ModeBattles::ACTION_NEXT_SAGA_BATTLE);
    m_player.WaitForState<SagaBattleState>();
    EXPECT_FALSE(m_player.Sees("Artifacts of the army"));
    WaitForArmy();
    m_player.Tap("Artifacts of the army");
    m_player.WaitForState<ArmyEditState>();
}

TEST_P(SagaOnWide, ArmiesCantBeTouchedOnTheWayToTheNextBattle) {
    Start(1, {1, 2, 9});
    Ref<SagaBattleState> battle = Begin();
    m_player.Tap("Battle");
    m_player.WaitFor("What you can do:");
    m_player.Wait(1);
    // Called directly, so that the touch follows at once and falls into the change from one battle
    // to the next.
    battle->CallAction(SagaBattleState::ACTION_TRY_AGAIN);
    TouchGroup(0.03);
    // Shows that the old battle had really given way, without which the empty selection would
    // prove nothing.
    ASSERT_TRUE(battle->IsRetired());
    EXPECT_TRUE(Corbeline::GizmoManager::GetSelection().empty()) << "its ring would stay in the fight";
    WaitForArmy();
}

TEST_P(SagaOnWide, WithoutEnergyAnAdIsWatchedAndThenGemsArePaid) {
    Start(1, {1, 2, 9});
    Ref<SagaBattleState> battle = Begin();
    RunOutOfEnergy(*battle, 0);
    // Kept from before the pause, as the tap beside the button is measured from here.
    const Vector2 button = PixelOf(m_player.WaitFor("Battle"));
    m_player.Wait(1);
    ASSERT_TRUE(m_player.CanTouch("Battle"));
    TouchAreaS::AwaitPause(true);  // as after chests
    // Misses the button by 9 percent of the height, 90 pixels on a screen 1000 high.
    m_player.TapAt(button + Vector2(0, 0.09f * static_cast<float>(m_screenHeight)));
    EXPECT_FALSE(m_player.CanTouch("Battle")) << "who taps on there begins no ad";
    m_player.Tap("Battle");
    // Closes the ad before its end, so it must not pay for the battle.
    m_player.Tap("Close");
    m_player.Wait(1);
    EXPECT_EQ(battle->m_subState, BattleSubState::EDITING) << "nobody has watched it";
    m_player.Tap("Battle");
    Lobby()->m_inventory->m_energyRations->SetCurrentValue(1);  // some comes while the ad runs
    WatchAd();
    WaitFor(*battle, BattleSubState::BATTLE);
    m_player.WaitFor("What you can do:");
    EXPECT_EQ(Energy(), 20) << "and none of it was taken";

    m_player.Tap(SagaBattleState::ACTION_TRY_AGAIN);
    // Energy is emptied again below, and that has to happen to the new battle's button, not the
    // old one's.
    m_player.WaitUntil([&] { return battle->IsRetired(); }, "another battle");
    battle = WaitForArmy();
    // With the day's ads used up, gems are the only way left to pay.
    RunOutOfEnergy(*battle, GameConfig::m_journeyAdsAndGemsConfig->dailyAdsLimit);
    // Both are read before the tap, since GemPrice rises with the purchase and would no longer
    // tell what was paid.
    const int price = battle->GemPrice(), gems = Lobby()->m_inventory->m_gems->GetCurrentValue();
    TakePicture("saga_battle_for_gems");
    m_player.Tap("Battle");
    WaitFor(*battle, BattleSubState::BATTLE);
    EXPECT_EQ(Lobby()->m_inventory->m_gems->GetCurrentValue(), gems - price);
    EXPECT_GT(battle->GemPrice(), price) << "the next one costs more";
}

TEST_P(SagaOnWide, NoneBeginsByAnAdThatOutlastsTheLobby) {
    Start(1, {1, 2, 9});
    RunOutOfEnergy(*Begin(), 0);
    m_player.Tap("Battle");
    // Lets the ad run for a while before the game starts again beneath it. Its end must not open a
    // battle in the new lobby.
    m_player.Wait(5.5);
    StartAnew();
    EXPECT_FALSE(TheGame().GetActiveStateOfType<SagaBattleState>());
}

TEST_P(SagaOnWide, TheButtonNamesThePriceOfNow) {
    Start(1, {1, 2, 9});
    const Ref<SagaBattleState> battle = Begin();
    RunOutOfEnergy(*battle, GameConfig::m_journeyAdsAndGemsConfig->dailyAdsLimit);
    // Looks for the price among the texts on the screen, and asks for both anew at each call, so
    // it can serve as a condition to wait on.
    const auto isForGems = [&] {
        return std::ranges::count(m_player.Texts(), std::to_string(battle->GemPrice())) > 0;
    };
    EXPECT_TRUE(isForGems());
    // A reference to the player's own Ref, so the assignment below replaces the rations in the
    // account.
    Ref<Data::SagaEnergyRations>& energy = Lobby()->m_playerData->resources->energyRations;
    energy = New<Data::SagaEnergyRations>();  // has long been filling up
    m_player.WaitUntil([&] { return !isForGems(); }, "the new price");
    EXPECT_GT(Energy(), 0);

    // With a new day the ads and the prices begin anew.
    const Ref<Data::SagaEnergyDataObject> yesterday = Lobby()->m_playerData->playerEnergyModel;
    // 24 hours of 3600 seconds, in milliseconds.
    constexpr int64_t kDay = 86'400'000;
    // Moves the clock by a whole day, so the date changes at whatever hour the test runs.
    Corbeline::ServerTime::Sync(Corbeline::ServerTime::Epoch() + kDay);
    // A new day brings a new object. The Ref keeps yesterday's alive, so the two can be told apart
    // by identity.
    m_player.WaitUntil([&] { return Lobby()->m_playerData->playerEnergyModel != yesterday; }, "a new day");
    EXPECT_EQ(Lobby()->m_playerData->playerEnergyModel->watchedAd, 0);
}

TEST_P(SagaOnWide, WhoLeavesKeepsTheChangedArmy) {
    Start(1, {1, 2, 9});
    Begin();
    const size_t groups = GroupCount();
    ThrowGroupAway();
    m_player.Tap("ACTION_EXIT_BATTLE_BEFORE_STARTING");
    m_player.WaitForState<MenuSagaState>();
    m_player.Wait(1);
    GoToCamp();
    m_player.Wait(1);
    // Leaves the saga altogether and comes back, so the smaller army must have outlived its
    // battle.
    GoToStart();
    GoToSaga();
    m_player.Wait(1);
    EXPECT_EQ(GroupCount(), groups - 1);
}

TEST_P(SagaOnWide, WhoCantPayMayStillChangeTheArmy) {
    Start(1, {1, 2, 9});
    SagaBattleState* battle = Begin();
    RunOutOfEnergy(*battle, GameConfig::m_journeyAdsAndGemsConfig->dailyAdsLimit);
    // No energy, no ads left and no gems: the tap can only lead to the shop's offer.
    Lobby()->m_inventory->m_gems->SetCurrentValue(0);
    m_player.Tap("Battle");
    m_player.WaitFor("ACTION_GO_TO_SHOP");
    m_player.Wait(0.5);
    // Looks for a part of the sentence, because the time that follows it changes from run to run.
    EXPECT_TRUE(std::ranges::any_of(m_player.Texts(), [](const std::string& text) {
        return text.find("Provisions also come in by themselves. 2 more in ") != std::string::npos;
    }));
    TakePicture("popup_saga_no_provisions");
    m_player.Press(Engine::Key::Escape);
    m_player.WaitUntilGone("ACTION_GO_TO_SHOP");
    m_player.Wait(0.5);
    // Declining the offer leads back to the army, and the same tap then brings the offer up again.
    EXPECT_TRUE(Main::m_currentGame->GetActiveStateOfType<BattleEditorState>());
    m_player.Tap("Battle");
    m_player.Tap("ACTION_GO_TO_SHOP");
    m_player.WaitForState<ShopSubMenuState>();
    m_player.Wait(2);
}

/// Over the army that waits blows a wind.
TEST_P(SagaOnWide, AreSilentForThoseWhoWantIt) {
    Start(1);
    Begin();
    // The wind is found by what it does: of the sounds that play now, it is the one that falls
    // silent when the ambience stops. Those that are silent already are dropped first, or they
    // would be mistaken for it.
    std::vector<SoundC*> sounds = EntityManager::GetComponentsByEntity<SoundC>(Lobby()->m_stateEntity);
    const auto isSilent = [](const SoundC* sound) { return !sound->eventInstance->IsPlaying(); };
    std::erase_if(sounds, isSilent);
    SoundManager::StopBattleAmbient();
    const auto found = std::ranges::find_if(sounds, isSilent);
    // Stops here if nothing fell silent, as the iterator is read in the next line.
    ASSERT_NE(found, sounds.end());
    const Handle<SoundC> wind = *found;
    SoundManager::PlayBattleAmbient();
    // Goes through the settings as a player would and tells whether the wind still blows
    // afterwards.
    const auto change = [&](const char* action) {
        Lobby()->CallAction("ACTION_SETTINGS");
        m_player.Tap(action);
        m_player.Press(Engine::Key::Escape);
        m_player.Wait(0.5);
        return wind->eventInstance->IsPlaying();
    };
    EXPECT_FALSE(change(SettingsState::ACTION_SFX_OFF));
    EXPECT_TRUE(change(SettingsState::ACTION_SFX_ON));
}

TEST_P(SagaOnWide, ArmiesThatAreKnownAlreadyWait) {
    Start(1);
    auto* known = New<Data::PremadeLevelData>();
    known->index = 0;
    // Copied in depth, so the known opponent shares nothing with the player's own level that the
    // game goes on using.
    known->level = Lobby()->m_currentLevelData->DeepCopy<Data::LevelMeta>();
    Lobby()->m_playerData->saga->sagaLevels = {known};
    // Counted before the battle begins, so nothing it does to the level can bend the number that
    // is expected.
    const size_t groups = known->level->unitGroupsOnSlide->size();
    EXPECT_EQ(Begin()->m_opponentLevelData->unitGroupsOnSlide->size(), groups);
}

TEST_P(SagaOnWide, NoneBeginsAfterTheSeason) {
    Start(1);
    // Five seconds ago by the server's clock, not the device's. It is set after the start, so the
    // season runs out while the game is open.
    GameConfig::m_seasonConfig->endTime =
        DateTime::FromUnixMilliseconds(Corbeline::ServerTime::Epoch() - 5000);
    GoToSaga();
    m_player.Tap("Saga node 1");
    // The tap on a node brings the news of the season in place of a battle.
    m_player.WaitFor("A new season!");
    m_player.Wait(1);
}

}  // namespace
}  // namespace Brindlemark
