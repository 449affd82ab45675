#pragma once

#include <gtest/gtest.h>

#include <set>

#include "backend/core/SampleGame.h"
#include "battle/abilities/BattleAbility.h"
#include "battle/field/BrindlemarkLevel.h"
#include "battle/modes/BattleFight.h"
#include "battle/units/BrindlemarkUnitSystem.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitGroup.h"
#include "support/Framework.h"

namespace Brindlemark {

namespace Data {
class LevelMeta;
}

/// Battles between groups of the sample game, without the lobby and the battle's own screen:
///
///     AddGroup("spearmen", 3, {-6, 0}, Side::Left);
///     AddGroup("archers", 3, {-9, 2}, Side::Right);  // mirrored
///     Start();
///     EXPECT_EQ(FightToTheEnd(), BattleFight::EndResult::Victory);
class Battlefield : public ScreenTest {
  protected:
    enum class Side { Left, Right };

    /// A battle whose armies are there.
    class Battle final : public BattleFight {
      public:
        TYPE_NAME(Test.Battle)
        void Construct(int rank);
        int GetPlayerRank() const override { return m_rank; }
        void Begin();
        void Leave();

      private:
        int m_rank = 0;
    };

    void SetUp() override;
    void TearDown() override;

    /// More definitions beside those of the sample game, as the members of a JSON object.
    static void Define(const std::string& members);
    /// "NAMEUnit", alone in its "NAMEGroup": it stands where it is put and does nothing, unless its members
    /// say otherwise.
    static void DefineFigure(const std::string& name, const std::string& members = "");

    /// After the last one, if any. On stored levels their ground is there; read them anew for each battle.
    void NewBattle(ByteView level = {}, ByteView opponentLevel = {});
    void LeaveBattle();
    /// An army without units on the field of a rank, with a round rock.
    static Bytes LevelWithRock(int rank, Vector2 place, float size);
    UnitGroup* AddGroup(const std::string& name, int level, Vector2 place, Side side,
                        const std::vector<std::string>& tomes = {});
    /// So much further away from the middle than its rows tell.
    void AddArmy(const Backend::ArmyRows& rows, int level, Side side, float back = 0);
    void AddArmy(const Data::LevelMeta& army, Side side, float back = 0);
    /// Gives the army artifacts of a high tier, and no commander. They wait for TakeUp().
    Data::LevelData* GiveArtifacts(Side side, const std::vector<std::string>& artifacts);
    /// A commander who has upgraded these leads the army. It comes after its artifacts, and waits for
    /// TakeUp().
    void GiveTalents(Side side, const std::vector<std::string>& talents);
    /// What the army carries and its commander take effect on those who stand there. Answers whom they may
    /// call.
    std::set<std::string> TakeUp(Side side);
    void Start() { m_battle->Begin(); }
    /// What the player casts, at the place if it needs one.
    void Cast(const std::string& type, Vector3 place = Vector3(0));
    void Tick(int ticks = 1) { Step(ticks); }
    /// InProgress when it takes longer than five minutes.
    BattleFight::EndResult FightToTheEnd();
    /// Notes from now on whom those on the field strike, shoot or burn. Whoever comes later isn't watched.
    void WatchBlows();
    /// Of all that decides how the battle goes on.
    uint64_t Digest() const;

    static std::vector<Unit*> UnitsOf(const UnitGroup* group);
    static int Living(const UnitGroup* group);

    struct Blow {
        Unit *by, *on;
    };
    std::vector<Blow> m_blows;  ///< since WatchBlows() or since the test emptied it

    Ref<Battle> m_battle;
    Ref<Backend::SampleGame> m_game;
    int m_rank = 3;  ///< tells how large the field is; to be set before SetUp()

    void DuringStates() override;

  private:
    std::vector<Ref<BattleAbility>> m_casts;
};

/// Two groups of spearmen that haven't met yet.
class Skirmish : public Battlefield {
  protected:
    void SetUp() override {
        Battlefield::SetUp();
        m_own = UnitsOf(AddGroup("SpearmanGroup", 1, {-6, 0}, Side::Left));
        m_enemies = UnitsOf(AddGroup("SpearmanGroup", 1, {-6, 0}, Side::Right));
        Start();
        Tick();
    }
    void TearDown() override {
        m_own.clear();
        m_enemies.clear();
        Battlefield::TearDown();
    }

    std::vector<Unit*> m_own, m_enemies;
};

}  // namespace Brindlemark
