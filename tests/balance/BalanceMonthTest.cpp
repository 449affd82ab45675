#include <cmath>
#include <filesystem>
#include <iomanip>
#include <iostream>
#include <map>
#include <sstream>

#include "Long.h"
#include "SensiblePlayer.h"
#include "backend/core/Call.h"
#include "battle/abilities/BattleAbility.h"
#include "battle/units/SideDependantUnitValues.h"
#include "data/Abilities.h"
#include "data/ItemKinds.h"
#include "data/Level.h"
#include "data/Metagame.h"
#include "data/Player.h"
#include "engine/Files.h"
#include "fights/Battlefield.h"
#include "framework/TransformS.h"

namespace Brindlemark {
namespace {

/// How somebody plays.
struct Habit {
    const char* name;
    int sessions, battles;    ///< sessions a day, and the battles of each
    double fastest, slowest;  ///< days that a new rank may take on average
};

void PrintTo(const Habit& habit, std::ostream* stream) {
    *stream << habit.name;
}

/// A month of somebody whose ranked battles are really fought, by the server's rules.
class BalanceMonth : public Battlefield, public testing::WithParamInterface<Habit> {
  protected:
    using Result = SensiblePlayer::Result;
    static constexpr int64_t kHour = 3'600'000, kDay = 24 * kHour;
    static constexpr int64_t kSeasonStart = 1'704'067'200'000 + 80 * 14 * kDay;

    /// A battle between armies of these levels, on average.
    struct Meeting {
        Result result;
        double own, theirs;
    };

    /// What happened at a rank.
    struct Stay {
        int won = 0, lost = 0, fought = 0;
        double days = 0;
        double own = 0, theirs = 0;  ///< levels of all battles
        double mostAbove = -100;     ///< that an opponent's level was
        int Battles() const { return won + lost; }
        double Won() const { return 100.0 * won / std::max(Battles(), 1); }
        /// How far that may easily be from the truth.
        double Luck() const { return 100 / std::sqrt(Battles()); }
        void Note(const Meeting& meeting) {
            won += meeting.result == Result::Victory;
            lost += meeting.result == Result::Defeat;
            ++fought;
            own += meeting.own;
            theirs += meeting.theirs;
            mostAbove = std::max(mostAbove, meeting.theirs - meeting.own);
        }
    };

    /// A day of somebody who began at `start`; tells the rank of each battle, and how it went.
    template <class Note>
    void PlayDay(SensiblePlayer& player, int64_t start, int day, Note note) {
        const Habit& habit = GetParam();
        for (int session = 0; session < habit.sessions; ++session) {
            player.m_now = start + day * kDay + (9 + 10 * session) * kHour;
            player.LookAfterArmy();
            for (int battle = 0; battle < habit.battles; ++battle) {
                const int rank = player.Rank();
                note(rank, Fight(player));
                player.m_now += 80'000;
                if (battle % 4 == 3) player.LookAfterArmy();
            }
            player.LookAfterArmy();
        }
    }

    static std::string FolderFor(int seed) {
        const std::string folder = Engine::Files::PersistentFolder() + "/" + std::to_string(seed);
        std::filesystem::create_directories(folder);
        return folder;
    }

    Meeting Fight(SensiblePlayer& player) {
        const Document match = player.FindOpponent();
        const Ref<Data::LevelData> other =
            Corbeline::DataObject::FromBytes<Data::LevelData>(WriteBson(match["opponentArmy"]));
        m_rank = player.Rank();
        NewBattle();
        m_battle->m_currentLevelData->artifacts = player.m_artifacts;
        m_battle->m_opponentLevelData = other;
        const Ref<Data::LevelMeta> placed =
            Backend::BuildArmy(*m_game->definitions, player.m_rows, 1, "field_pineforest");
        for (size_t i = 0; i < player.m_army.size(); ++i) {
            const UnitGroupLevelInfo& place = *(*placed->unitGroupsOnSlide)[i];
            const SensiblePlayer::Squad& squad = player.m_army[i];
            AddGroup(squad.group, squad.level, {place.positionX, place.positionY}, Side::Left, squad.tomes);
        }
        TakeUp(Side::Left);
        double levels = 0;
        for (const Ref<UnitGroupLevelInfo>& group : other->unitGroupsOnSlide) {
            std::vector<std::string> tomes;
            for (const Ref<Data::UnitSkill>& skill : other->skills)
                if (skill->unitId == group->inventoryId) tomes.push_back(skill->skillId);
            AddGroup(group->unitType, group->unitLevel, {group->positionX, group->positionY}, Side::Right,
                     tomes);
            levels += group->unitLevel;
        }
        TakeUp(Side::Right);
        Start();
        const int enemies = m_battle->m_enemyUnitCount;
        const int mana = FightWithSpells(player.Mana());
        const BattleFight::EndResult end = m_battle->GetEndResult();
        const Result result = end == BattleFight::EndResult::Victory  ? Result::Victory
                              : end == BattleFight::EndResult::Defeat ? Result::Defeat
                                                                      : Result::Draw;
        const Meeting meeting = {result, player.Level(),
                                 levels / static_cast<double>(other->unitGroupsOnSlide->size())};
        player.Report(match, result, enemies - std::max(m_battle->m_enemyUnitCount, 0), mana);
        return meeting;
    }

    /// Three spells where most enemies stand, as far as the mana lasts. Answers how much they took.
    int FightWithSpells(int mana) {
        constexpr int kSpells = 3, kFirst = 300, kPause = 200, kLongest = 5 * 60 * 60;
        const int spells = m_casts && m_rank < ItemKinds::LOCK_ABILITIES_RANK ? kSpells : 0;
        int used = 0;
        std::vector<Ref<BattleAbility>> running;
        for (int tick = 0; tick < kLongest && !m_battle->m_ended; ++tick) {
            const int next = (tick - kFirst) / kPause, price = next / 2 + 1;  // each costs more the next time
            if (tick >= kFirst && (tick - kFirst) % kPause == 0 && next < spells && used + price <= mana) {
                used += price;
                running.push_back(Cast(next % 2 == 0 ? "FireBall" : "SpawnSkeletons"));
            }
            for (const Ref<BattleAbility>& ability : running)
                ability->Update();
            Tick();
        }
        for (const Ref<BattleAbility>& ability : running)
            ability->Destroy();
        return used;
    }

    BattleAbility* Cast(const std::string& type) const {
        std::vector<Vector3> enemies;
        const auto& units = BrindlemarkUnitSystem::Get().m_singleUnits;
        for (const Unit* unit : units) {
            if (unit->m_enemy && !unit->m_dead) enemies.push_back(unit->m_TC->transform->Position());
        }
        const auto crowd = [&enemies](const Vector3& place) {
            return std::ranges::count_if(
                enemies, [&](const Vector3& other) { return glm::distance(place, other) < 3; });
        };
        Data::BattleAbilityDataObject data;
        data.abilityType = type;
        data.abilityAbilityId =
            type == "FireBall" ? "BattleAbilityFireballCast" : "BattleAbilitySpawnSkeletons";
        data.targetingSize = type == "FireBall" ? 4 : 3;
        BattleAbility* ability =
            BattleAbility::Make(data, m_rank, TransformS::AddComponent(m_battle->m_stateEntity));
        ability->ShowCircle(enemies.empty() ? Vector3(0) : *std::ranges::max_element(enemies, {}, crowd),
                            data.targetingSize);
        ability->TakeEffect();
        return ability;
    }

    bool m_casts = true;
};

// A rank takes some 35 battles, whoever plays: it must neither fly by for the one nor stand still for the
// other.
INSTANTIATE_TEST_SUITE_P(Players, BalanceMonth,
                         testing::Values(Habit{"HalfAnHourADay", 2, 10, 2, 4},
                                         Habit{"FiveMinutesADay", 1, 3, 5, 12}),
                         [](const auto& info) { return std::string(info.param.name); });

TEST_P(BalanceMonth, IsNeitherTooHardNorTooEasy) {
    const Habit& habit = GetParam();
    const int days = WholeOrShort(30, 1), seeds = WholeOrShort(3, 1);
    std::map<int, Stay> stays;
    double climbed = 0, ranks = 0;  // days from rank 3 to the last new one, and the ranks between
    std::ostringstream table;
    table << std::fixed << std::setprecision(1);
    for (int seed = 0; seed < seeds; ++seed) {
        const int64_t start = kSeasonStart + seed * 14 * kDay + seed * 977;
        SensiblePlayer player(*m_game, start, FolderFor(seed));
        int defeats = 0, mostDefeats = 0, highest = 0, first = 0, last = 0;
        table << "seed\tday\trank\tlevel\ttomes\twon\tlost\tgold\tgems\tpasses\n";
        for (int day = 0; day < days; ++day) {
            Stay today;
            PlayDay(player, start, day, [&](int rank, const Meeting& meeting) {
                Stay& stay = stays[rank];
                stay.days += 1.0 / (habit.sessions * habit.battles);
                stay.Note(meeting);
                today.Note(meeting);
                defeats = meeting.result == Result::Defeat ? defeats + 1 : 0;
                mostDefeats = std::max(mostDefeats, defeats);
            });
            if (player.Rank() > highest) {
                highest = player.Rank();
                last = day;
                if (highest <= 3) first = day;
            }
            table << seed << '\t' << day + 1 << '\t' << player.Rank() << '\t' << player.Level() << '\t'
                  << player.Tomes() << '\t' << today.won << '\t' << today.lost << '\t' << player.Coins()
                  << '\t' << player.Gems() << '\t' << player.m_passes << '\n';
        }
        table << "most defeats running: " << mostDefeats << '\n';
        EXPECT_LE(mostDefeats, 8);
        climbed += last - first;
        ranks += std::max(highest - 3, 0);
    }
    if (ranks > 0 && days > 1) {  // the first ones come on the first day
        EXPECT_GE(climbed / ranks, habit.fastest);
        EXPECT_LE(climbed / ranks, habit.slowest);
    }
    table << "rank\tbattles\twon %\tdays\tlevel\topponents'\tmost above\n";
    for (const auto& [rank, stay] : stays) {
        const double won = stay.Won(), luck = stay.Luck();
        const double own = stay.own / stay.fought, theirs = stay.theirs / stay.fought;
        EXPECT_NEAR(own, theirs, 2) << "at rank " << rank;
        EXPECT_LE(stay.mostAbove, 5) << "at rank " << rank;
        if (rank >= 3) {
            EXPECT_GE(won, 45 - luck) << "at rank " << rank;
            EXPECT_LE(won, 60 + luck) << "at rank " << rank;
        } else {
            EXPECT_GT(won, 50) << "beginners are to win, at rank " << rank;
        }
        table << rank << '\t' << stay.Battles() << '\t' << won << '\t' << stay.days / seeds << '\t' << own
              << '\t' << theirs << '\t' << stay.mostAbove << '\n';
    }
    std::cout << table.str();
}

/// Whoever mostly loses as soon as the game becomes serious won't come back.
TEST_P(BalanceMonth, BeginsWithoutAWall) {
    const Habit& habit = GetParam();
    if (WholeOrShort(false, true)) GTEST_SKIP() << "it takes many players to tell";
    const int players = 40, days = 45 / (habit.sessions * habit.battles);
    std::map<std::pair<bool, int>, Stay> stays;
    Stay serious;  // with spells and without
    for (int seed = 0; seed < players; ++seed) {
        const int64_t start = kSeasonStart + seed * kDay + seed * 977;
        SensiblePlayer player(*m_game, start, FolderFor(seed));
        m_casts = seed % 2 == 0;
        for (int day = 0; day < days; ++day) {
            PlayDay(player, start, day, [&](int rank, const Meeting& meeting) {
                stays[{m_casts, rank}].Note(meeting);
                if (rank == 3) serious.Note(meeting);
            });
        }
    }
    std::cout << "spells\trank\tbattles\twon %\n";
    for (const auto& [kind, stay] : stays) {
        const auto& [casts, rank] = kind;
        std::cout << casts << '\t' << rank << '\t' << stay.Battles() << '\t' << std::lround(stay.Won())
                  << '\n';
    }
    EXPECT_GE(serious.Won(), 50 - serious.Luck());
    EXPECT_LE(serious.Won(), 55 + serious.Luck());
}

}  // namespace
}  // namespace Brindlemark
