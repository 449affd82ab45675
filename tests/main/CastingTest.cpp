#include "base/Numbers.h"
#include "battle/abilities/BuffManager.h"
#include "battle/abilities/JumpEffects.h"
#include "common/GameManager.h"
#include "data/Abilities.h"
#include "engine/Input.h"
#include "framework/CameraS.h"
#include "main/MainRoad.h"
#include "meta/battle/AbilityButton.h"
#include "meta/battle/AbilityManager.h"
#include "meta/battle/UIBattleState.h"
#include "meta/settings/SettingsState.h"
#include "ui/widgets/UIHoldToConfirmButton.h"

namespace Brindlemark {
namespace {

/// The player casts in a ranked battle.
class Casting : public MainRoad {
  protected:
    void Begin(const char* spell = "FireBall") {
        m_battle = BeginBattle();
        WaitFor(m_battle, BattleSubState::BATTLE);
        const auto& buttons = m_battle->m_abilityManager->m_abilityButtons;
        ASSERT_EQ(buttons.size(), 2u);
        m_spell = buttons[1];
        EXPECT_EQ(m_spell->m_abilityMetricData->abilityId, spell);
        m_player.WaitUntil([this] { return m_spell->m_readyToUse; }, spell);
    }
    /// Where most enemies are near.
    static Vector2 Crowd() {
        Vector3 sum(0);
        float count = 0;
        ForEachEnemy([&](Unit* unit) {
            sum += unit->m_TC->transform->Position();
            ++count;
        });
        Vector3 best(0);
        float nearest = 1e9f;
        ForEachEnemy([&](Unit* unit) {
            const float distance = glm::distance(unit->m_TC->transform->Position(), sum / count);
            if (distance >= nearest) return;
            nearest = distance;
            best = unit->m_TC->transform->Position();
        });
        return CameraS::m_mainCamera->WorldToScreen(best);
    }
    static int Burning() {
        int burning = 0;
        ForEachEnemy([&](Unit* unit) { burning += unit->m_buffManager->HasBuff("Burning"); });
        return burning;
    }
    /// The finger stays there.
    void DragTo(Vector2 place) {
        const Vector2 start = PixelOf(m_spell);
        Engine::Input::FingerDown(0, start);
        for (int i = 1; i <= 10; ++i) {
            m_player.Wait(1 / 60.0);
            Engine::Input::FingerMove(0, glm::mix(start, place, static_cast<float>(i) / 10));
        }
        m_player.Wait(0.5);
    }
    void LetGo(Vector2 place) {
        Engine::Input::FingerUp(0, place);
        m_player.Wait(0.1);
    }
    int Mana() const { return m_battle->m_abilityManager->GetPlayerCurrentMana(); }

    BattleState* m_battle = nullptr;
    UICAbilityButton* m_spell = nullptr;
};
INSTANTIATE_TEST_SUITE_P(WideScreen, Casting, kWide);

TEST_P(Casting, BurnsWhomTheFingerChooses) {
    Begin();
    m_player.Wait(2);
    const int mana = Mana(), stored = Self().resources->mana;
    EXPECT_EQ(mana, stored);
    DragTo(Crowd());
    EXPECT_LT(Main::m_timeScale, 0.2f) << "the battle waits";
    TakePictureNow("casting_aim");
    Engine::Input::FingerMove(0, Crowd() - Vector2(600, 0));
    m_player.Wait(0.1);
    LetGo(Crowd());
    TakePictureNow("casting_fire");
    EXPECT_EQ(Mana(), mana - 1);
    EXPECT_GT(Burning(), 0);
    EXPECT_FALSE(m_spell->m_readyToUse);
    m_player.Wait(0.5);
    EXPECT_EQ(Main::m_timeScale, 1);
    LookAtResult(m_battle);
    EXPECT_EQ(Self().resources->mana, stored - 1 + 4) << "the battle has brought some";
}

TEST_P(Casting, TakesTheManaThatHasComeBackInTheLobby) {
    WaitForHome();
    const int mana = std::exchange(Self().resources->mana, 0);
    ASSERT_GT(mana, 0);
    Begin();
    EXPECT_EQ(Mana(), mana);
    EXPECT_TRUE(m_spell->ApplyAbility());
    EXPECT_EQ(m_battle->m_abilityManager->UsedMana(), 1);
}

TEST_P(Casting, MayBeForHigherRanksOrForSoManyTimes) {
    Begin();
    AbilityManager* manager = m_battle->m_abilityManager;
    const auto add = [&](int rank, int uses) {
        auto* data = New<Data::BattleAbilityDataObject>();
        data->abilityType = "RighteousFerver";
        data->iconName = "modifier_icon_EnhancedMelee";
        data->coolDown = 0.1f;
        data->startsReady = data->hasUseCount = true;
        data->unlockRank = rank;
        data->useCount = uses;
        auto* button = New<UICAbilityButton>(m_spell->m_parent, manager, data);
        button->Update();
        button->StartActivateAbility();
        manager->m_abilityButtons.emplace_back(button);
        return button;
    };
    UICAbilityButton *locked = add(99, 9), *once = add(0, 1);
    m_player.Wait(0.5);
    TakePictureNow("casting_locked");
    EXPECT_FALSE(locked->ApplyAbility());
    EXPECT_TRUE(once->ApplyAbility());
    m_player.Wait(0.5);
    EXPECT_FALSE(once->ApplyAbility());

    const int mana = Mana();
    for (int touches = 0; touches < 9; ++touches)
        manager->IncManaTouches();
    EXPECT_EQ(Mana(), mana + 20);
}

TEST_P(Casting, WaitsWhileTheSettingsAreOpen) {
    Begin();
    DragTo(Crowd());
    const Vector2 place = Crowd();
    Engine::Input::FingerMove(0, place);
    m_player.Wait(0.1);
    LetGo(place);
    const auto secondsLeft = [this] { return ParseInt32(m_player.TextOf(m_spell)).value_or(0); };
    const int before = secondsLeft();
    EXPECT_GT(before, 3);
    m_player.Tap("ACTION_SETTINGS");
    m_player.WaitForState<SettingsState>();
    m_player.Wait(5);
    m_player.Press(Engine::Key::Escape);
    m_player.WaitUntilGone("Music");
    EXPECT_GE(secondsLeft(), before - 2);
}

TEST_P(Casting, KeepsLeapersInTheAirWhileTheBattleIsPaused) {
    Begin();
    Ref<Unit> leaper;
    ForEachEnemy([&](Unit* unit) { leaper = unit; });
    const auto place = [&] { return Vector2(leaper->m_TC->transform->Position()); };
    JumpingEffect::StartJump(leaper, place() - Vector2(5, 0), 0, 50, 0.5f);
    m_player.Wait(0.1);
    BattleFight::Pause(m_battle, true);
    const Vector2 before = place();
    m_player.Wait(1);
    EXPECT_LT(glm::distance(place(), before), 0.5f);
    BattleFight::Pause(m_battle, false);
    m_player.Wait(0.3);
    EXPECT_GT(glm::distance(place(), before), 1);
}

TEST_P(Casting, SendsArchersWhoCanBeCalledBack) {
    WaitForHome();
    GameManager::m_abTestGroup = AbTestGroups::Commands;
    Begin("CommandRanged");
    const auto countSent = [] {
        int count = 0;
        ForEachUnit(false, [&](Unit* unit) {
            if (!unit->m_movementMemory || !unit->m_targetingMemory) return;
            EXPECT_TRUE(unit->m_isRangedUnit) << unit->m_data->name;
            ++count;
        });
        return count;
    };
    DragTo(Crowd());
    LetGo(Crowd());
    EXPECT_GT(countSent(), 0);
    m_player.Wait(0.3);
    TakePictureNow("casting_command");
    m_player.Tap("Cancel CommandRanged");
    EXPECT_EQ(countSent(), 0);
    m_player.Wait(0.5);
    EXPECT_FALSE(m_player.Sees("Cancel CommandRanged"));
    TakePictureNow("casting_command_called_back");
}

TEST_P(Casting, SpendsNothingWhenItIsCalledOff) {
    Begin();
    const int mana = Mana();
    const Vector2 home = PixelOf(m_spell);

    // Back on the button
    DragTo(Crowd());
    Engine::Input::FingerMove(0, home);
    m_player.Wait(0.1);
    LetGo(home);
    m_player.Wait(1);
    EXPECT_EQ(Main::m_timeScale, 1);

    // A tap that slips off its edge
    const Vector2 edge = home + Vector2(0, m_spell->GetActualHeight() / 2);
    Engine::Input::FingerDown(0, edge - Vector2(0, 5));
    m_player.Wait(0.1);
    Engine::Input::FingerMove(0, edge + Vector2(0, 25));
    m_player.Wait(0.1);
    LetGo(edge + Vector2(0, 25));
    EXPECT_TRUE(m_spell->m_readyToUse);
    m_player.Wait(1);

    // Another finger presses another button
    DragTo(Crowd());
    const Vector2 other = PixelOf(m_battle->m_menu->m_surrenderButton);
    Engine::Input::FingerDown(1, other);
    m_player.Wait(0.1);
    Engine::Input::FingerUp(1, other);
    LetGo(Crowd());

    EXPECT_EQ(Mana(), mana);
    EXPECT_EQ(Burning(), 0);
    m_player.Wait(1);
    EXPECT_TRUE(m_spell->m_readyToUse);

    // The battle ends
    DragTo(Crowd());
    DefeatOpponent();
    WaitFor(m_battle, BattleSubState::RESULTS);
    m_player.Wait(0.3);
    LetGo(home);
    const int stored = Self().resources->mana;
    LookAtResult(m_battle);
    EXPECT_EQ(Self().resources->mana, stored);
    EXPECT_EQ(Main::m_timeScale, 1);
}

}  // namespace
}  // namespace Brindlemark
