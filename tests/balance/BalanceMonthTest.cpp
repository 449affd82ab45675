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
#include "data/Inventory.h"
#include "data/ItemKinds.h"
#include "data/Level.h"
#include "data/Metagame.h"
#include "data/Player.h"
#include "data/Tomes.h"
#include "data/Units.h"
#include "engine/Files.h"
#include "fights/Battlefield.h"
#include "framework/TransformS.h"
#include "support/KeptAccount.h"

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

/// Players whose ranked battles are really fought, by the server's rules.
class RankedBattles : public Battlefield {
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
    void PlayDay(SensiblePlayer& player, const Habit& habit, int64_t start, int day, Note note) {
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

/// A month of somebody.
class BalanceMonth : public RankedBattles, public testing::WithParamInterface<Habit> {};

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
            PlayDay(player, habit, start, day, [&](int rank, const Meeting& meeting) {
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
            PlayDay(player, habit, start, day, [&](int rank, const Meeting& meeting) {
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

/// Each of them for two weeks, by how many groups they have at most.
using BalanceArmies = RankedBattles;

/// Or the smallest army would be the best one, in a game about great ones.
TEST_F(BalanceArmies, FewGroupsClimbNoFasterThanAWholeArmy) {
    if (WholeOrShort(false, true)) GTEST_SKIP() << "it takes weeks to tell";
    constexpr size_t kWhole = SIZE_MAX;
    constexpr double kLuck = 1.15;  // ratings of four players
    constexpr int kDays = 14, kSeeds = 4;
    const Habit habit = {"HalfAnHourADay", 2, 10, 0, 0};
    m_casts = false;
    int number = 0;
    std::map<size_t, double> ratings;  // at the end, on average
    std::cout << "groups\tseed\tday\twon\trank\trating\tlevel\n";
    for (const size_t groups : {size_t{2}, size_t{7}, kWhole}) {
        for (int seed = 0; seed < kSeeds; ++seed) {
            const int64_t start = kSeasonStart + seed * kDay + seed * 977;
            SensiblePlayer player(*m_game, start, FolderFor(number++), groups);
            for (int day = 0; day < kDays; ++day) {
                Stay today;
                PlayDay(player, habit, start, day, [&](int, const Meeting& meeting) { today.Note(meeting); });
                std::cout << std::ssize(player.m_army) << '\t' << seed << '\t' << day + 1 << '\t' << today.won
                          << '\t' << player.Rank() << '\t' << player.Rating() << '\t' << player.Level()
                          << std::endl;
            }
            ratings[groups] += static_cast<double>(player.Rating()) / kSeeds;
        }
    }
    for (const auto& [groups, rating] : ratings)
        EXPECT_LE(rating, kLuck * ratings[kWhole]) << groups << " groups";
}

/// Somebody who has all that there is, with another army for each number.
class BalanceLeagues : public RankedBattles, public testing::WithParamInterface<int> {
  protected:
    /// In an order of its own for each army: players take the first that fit.
    template <class Item>
    std::vector<Ref<Item>> Shuffled(std::vector<Ref<Item>> items, std::string Item::* name) const {
        std::ranges::sort(items, {}, [&](const Ref<Item>& item) {
            return Backend::SeedOf((*item).*name + std::to_string(GetParam()));
        });
        return items;
    }
    void GiveEverything(Data::PlayerData& player) const {
        const Data::MetaDataObject& rules = *m_game->definitions;
        Data::PlayerResources& own = *player.resources;
        own.units.clear();
        for (const auto& group : Shuffled(rules.groups, &Data::UnitGroupDataObject::name)) {
            if (!group->isLive || std::ranges::count(group->tags, "beginners") > 0) continue;
            auto* unit = New<Data::InventoryUnit>();
            unit->groupName = unit->inventoryId = group->name;
            unit->unitLevel = rules.unitUpgradeCostConfig->maxLevel;
            own.units.emplace_back(unit);
        }
        for (const Ref<Data::TomeDataObject>& tome : rules.tomes)
            if (tome->rarity == ItemKinds::GOLD) own.tomes.Set(tome->tomeId, 99);
        own.artifacts.clear();
        for (const auto& kind : Shuffled(rules.artifacts, &Artifacts::ArtifactItemMetaData::artifactId)) {
            auto* artifact = New<Artifacts::ArtifactInventoryItem>();
            artifact->artifactId = kind->artifactId;
            artifact->tier = ItemKinds::MAX_ARTIFACT_TIER_AMOUNT;
            artifact->level = ItemKinds::MAX_ARTIFACT_LEVEL_PER_TIER;
            artifact->attunements = New<Artifacts::ArtifactAttunementValues>();
            artifact->attunements->tier = artifact->tier;
            artifact->attunements->rolls = {8000, 8000, 8000};
            own.artifacts.emplace_back(artifact);
        }
    }
};
INSTANTIATE_TEST_SUITE_P(Armies, BalanceLeagues, testing::Range(0, WholeOrShort(4, 1)));

TEST_P(BalanceLeagues, HaveAMatchForWhoHasEverything) {
    if (WholeOrShort(false, true)) GTEST_SKIP() << "it takes many battles to tell";
    const int64_t start = kSeasonStart + (1 + GetParam()) * kDay;
    const std::string folder = FolderFor(GetParam());
    SensiblePlayer(*m_game, start - kHour, folder);  // a new player, whom the server knows from then on
    {
        const Backend::KeptAccount account(folder);
        Data::PlayerData& player = *account->player;
        player.wins = player.losses = 1000;
        player.mmr = player.topRewardMmr =
            m_game->definitions->seasonData->leagueConfig->leagues.front()->mmr;
        player.rank = Backend::RankAt(*m_game->definitions, player.mmr);
        GiveEverything(player);
    }
    SensiblePlayer player(*m_game, start, folder);
    player.LookAfterArmy();
    // Until the rating is where it belongs.
    for (int battle = 0; battle < 100; ++battle)
        Fight(player);
    std::cout << "from " << player.Rating();
    Stay stay;
    int highest = 0;
    for (int battle = 0; battle < 200; ++battle) {
        stay.Note(Fight(player));
        highest = std::max(highest, player.Rating());
    }
    std::cout << " to " << player.Rating() << ", at most " << highest << ", with " << stay.Won() << " % won"
              << std::endl;
    EXPECT_GE(highest, m_game->definitions->seasonData->leagueConfig->leagues.back()->mmr)
        << "nobody gets what the last league gives";
    EXPECT_GT(stay.Won(), 55 - stay.Luck());
    EXPECT_LT(stay.Won(), 75 + stay.Luck());
}

}  // namespace
}  // namespace Brindlemark
