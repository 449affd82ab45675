#include "backend/endpoints/Tutorial.h"

#include <algorithm>

#include "backend/bots/Opponents.h"
#include "backend/endpoints/Battles.h"
#include "backend/endpoints/Boards.h"
#include "backend/endpoints/Chests.h"
#include "backend/endpoints/Items.h"
#include "backend/endpoints/Quests.h"
#include "backend/endpoints/Routes.h"
#include "backend/endpoints/Season.h"
#include "data/Level.h"
#include "data/Match.h"
#include "data/Quests.h"
#include "data/RealTime.h"

using namespace Brindlemark::Data;

namespace Backend {

namespace {

constexpr int kGemsLesson = 32;

/// The lessons that there are, from one number to another.
struct {
    int first, last;
} constexpr kLessons[] = {{0, 33},  {35, 42}, {50, 55}, {60, 61},   {65, 68},
                          {70, 70}, {80, 80}, {90, 98}, {200, 207}, {300, 320}};

// --- Battles

/// The number of the battle that a request is about. Games count anew from the first rank on.
int BattleNumber(const Call& call) {
    constexpr int kBeforeFirstRank = 4;
    return call.Int("index") + (call.Int("rank") > 0 ? kBeforeFirstRank : 0);
}

/// The battle that a request is about; refuses all but the player's next one.
const TutorialBattle& NextBattle(const Call& call) {
    const std::vector<int>& known = call.Player().ftueList;
    const std::vector<Ref<TutorialBattle>>& battles = call.game.tutorial->battles;
    const auto next = std::ranges::find_if(battles, [&known](const Ref<TutorialBattle>& battle) {
        return std::ranges::count(known, battle->lesson) == 0;
    });
    Demand(next != battles.end() && next - battles.begin() == BattleNumber(call));
    return **next;
}

/// The one after which units are trained.
bool IsLost(const TutorialBattle& battle) {
    return !battle.train.empty();
}

/// How many battles have been won in a row with that one.
int VictoriesInARow(const Call& call, int number) {
    const std::vector<Ref<TutorialBattle>>& battles = call.game.tutorial->battles;
    int victories = 0;
    while (victories <= number && !IsLost(*battles[static_cast<size_t>(number - victories)]))
        ++victories;
    return victories;
}

const DataObject* FindTutorialMatch(Call& call) {
    const TutorialBattle& battle = NextBattle(call);
    const PlayerData& player = call.Player();
    MatchDataObject* match = New<MatchDataObject>();
    match->opponentArmy = BuildArmy(call.Definitions(), battle.army, battle.unitLevel, battle.slide);
    DressAsRivals(call.Definitions(), *match->opponentArmy);
    match->position = LeaderboardPosition(call);
    match->playerRating = player.mmr;
    match->playerRank = player.rank;
    match->playerRP = player.rankPoints;
    // The game gives them a face and a name.
    match->opponentProfile = New<PlayerProfileData>();
    match->opponentProfile->playerId = "tutorial";
    match->opponentProfile->rank = player.rank;

    MatchStartDataObject* answer = New<MatchStartDataObject>();
    answer->match = match;
    return answer;
}

/// The game doesn't say who has won: what follows is always the same.
const DataObject* FinishTutorialMatch(Call& call) {
    const int number = BattleNumber(call);
    Ref<TutorialResult>& last = call.account.tutorialResult;
    // A game that asks again has missed the answer: nothing is gained twice.
    if (!last || last->battle != number) {
        const TutorialBattle& battle = NextBattle(call);
        last = New<TutorialResult>();
        last->battle = number;
        last->response = New<MatchResponseDataObject>();
        last->response->result = "win";
        last->response->battleGoldGain = battle.gold;
        last->response->seasonXpGain = battle.seasonPoints;
        last->response->bonusXpGain = TakeBonusPoints(call);
        call.Resources().coins += battle.gold;
        ChangeRating(call, std::max(battle.rating - call.Player().mmr, 0));
        AddSeasonPoints(call, battle.seasonPoints + last->response->bonusXpGain);
        AddKeys(call, battle.keys);
        if (!IsLost(battle)) {
            const LevelMeta* fallen =
                BuildArmy(call.Definitions(), battle.army, battle.unitLevel, battle.slide);
            CountKills(call, UnitsIn(call.Definitions(), *fallen));
            CountForQuests(call, QuestDataObject::QUEST_WIN_PVP_MATCH);
            CountVictoriesInARow(call, VictoriesInARow(call, number));
        }
        NoteLesson(call, battle.lesson);
    }
    MatchResponseDataObject* response = last->response->DeepCopy<MatchResponseDataObject>();
    FillResponse(call, *response);
    return response;
}

/// The great battle that new players only watch.
const DataObject* ShowFirstBattle(Call& call) {
    constexpr int kLargestField = 15;
    const auto level = [&call](const ArmyRows& rows) {
        PremadeLevelData* premade = New<PremadeLevelData>();
        premade->level = BuildArmy(call.Definitions(), rows, 1, "field_pineforest");
        premade->region = kLargestField;
        return premade;
    };
    FirstMatchMeta* battle = New<FirstMatchMeta>();
    battle->levelA = level(call.game.tutorial->showLeft);
    battle->levelB = level(call.game.tutorial->showRight);
    DressAsRivals(call.Definitions(), *battle->levelB->level);
    return battle;
}

// --- Lessons

bool IsLesson(int lesson) {
    return std::ranges::any_of(
        kLessons, [lesson](const auto& some) { return some.first <= lesson && lesson <= some.last; });
}

const DataObject* FinishLesson(Call& call) {
    const int lesson = call.Int("value");
    Demand(IsLesson(lesson));
    return Backend::EndLesson(call, lesson);
}

constexpr Route kTutorialEndpoints[] = {
    {"/v1/match/show", &ShowFirstBattle},
    {"/v2/match/tutorial", &FindTutorialMatch},
    {"/v3/match/completeTutorial", &FinishTutorialMatch},
    {"/v2/player/ftue", &FinishLesson},
};

}  // namespace

void NoteLesson(Call& call, int lesson) {
    std::vector<int>& lessons = call.Player().ftueList;
    if (IsLesson(lesson) && std::ranges::count(lessons, lesson) == 0) lessons.push_back(lesson);
}

const DataObject* EndLesson(Call& call, int lesson) {
    Account& account = call.account;
    const bool isNew = std::ranges::count(call.Player().ftueList, lesson) == 0;
    // Who is this far has logged in as somebody who knows the game.
    const bool isTooLate = lesson == kGemsLesson && call.Player().mmr >= call.game.newPlayer->mmr;
    NoteLesson(call, lesson);
    const std::string* chest = call.game.tutorial->chests.Find(lesson);
    if (chest && isNew && !isTooLate)
        account.lessonChests.Set(lesson, OpenChest(call, *chest, call.Player().rank));
    // Shown again to a game that missed the answer.
    const Ref<ClaimedGachaData>* given = account.lessonChests.Find(lesson);
    return given ? ClaimAnswer(call, {*given}) : nullptr;
}

const std::span<const Route> kTutorialRoutes = kTutorialEndpoints;

}  // namespace Backend
