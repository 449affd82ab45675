#include "backend/endpoints/Boards.h"

#include <algorithm>
#include <functional>

#include "backend/bots/Opponents.h"
#include "backend/clans/Clans.h"
#include "backend/endpoints/Routes.h"
#include "backend/endpoints/Season.h"
#include "backend/raids/Raids.h"
#include "base/Crypto.h"
#include "base/Text.h"
#include "data/Leaderboards.h"
#include "data/Raid.h"
#include "data/Season.h"

namespace Data = Brindlemark::Data;

namespace Backend {

/// The ratings that bots have gained in their clans, by name.
static OrderedMap<std::string, int> GainedRatings(const Context& context) {
    OrderedMap<std::string, int> gained;
    for (const auto& [id, clan] : context.realm.List<Clan>())
        for (const auto& [person, rating] : clan->ratingsGained)
            gained.Set(person, rating);
    return gained;
}

static std::vector<Ranked> OpponentsNow(const Context& context) {
    std::vector<Ranked> people;
    for (const Ref<Opponent>& opponent : context.game.opponents)
        people.push_back({opponent->name, opponent->mmr});
    const OrderedMap<std::string, int> gained = GainedRatings(context);
    for (Ranked& person : people)
        if (const int* more = gained.Find(person.person)) person.mmr += *more;
    return people;
}

/// A bot's public tag.
static std::string TagOf(std::string_view person) {
    return Md5Hex(AsBytes(person)).substr(0, 6);
}

std::vector<Ranked> SearchPeople(const Context& context, const std::function<bool(const Person&)>& fits) {
    std::vector<Ranked> people = OpponentsNow(context);
    std::erase_if(people, [&](const Ranked& each) {
        const std::string name = ToLower(each.person), tag = TagOf(each.person);
        return !fits({each.person, name, tag, each.mmr});
    });
    for (const auto& [id, player] : context.realm.List<Account>()) {
        const int mmr = RatingNow(context, *player);
        if (fits({id, player->name, player->tag, mmr})) people.push_back({std::string(id), mmr});
    }
    std::ranges::stable_sort(people, std::greater(), &Ranked::mmr);
    return people;
}

std::vector<Ranked> Ranking(const Context& context) {
    std::vector<Ranked> people = OpponentsNow(context);
    for (const auto& [id, player] : context.realm.List<Account>())
        people.push_back({std::string(id), RatingNow(context, *player)});
    std::ranges::stable_sort(people, std::greater(), &Ranked::mmr);
    return people;
}

int LeaderboardPosition(const Context& context, int mmr) {
    int above = context.realm.PlayersAbove(
        mmr, [&context](int last, int season) { return RatingNow(context, last, season); });
    for (const Ref<Opponent>& opponent : context.game.opponents)
        above += opponent->mmr > mmr;
    for (const auto& [person, more] : GainedRatings(context)) {
        const int before = FindOpponent(context.game, person)->mmr;
        above += (before + more > mmr) - (before > mmr);
    }
    return above + 1;
}

int LeaderboardPosition(const Call& call) {
    return LeaderboardPosition(call,
                               RatingNow(call, call.Player().mmr, call.Player().seasonData->currentSeason));
}

const char* EraOf(const Context& context, int season) {
    // Only the running era has a name of its own.
    constexpr const char* kEras[] = {"current_era_name", "last_era_name", "era_before_last_name"};
    const auto era = [](int of) { return (of - 1) / Data::SeasonConfigDataObject::SEASONS_IN_AN_ERA; };
    return kEras[std::clamp<int>(era(SeasonAt(context.now)) - era(season), 0, std::size(kEras) - 1)];
}

std::vector<Ranked> RankingOf(const Call& call, int season) {
    const int current = SeasonAt(call.now);
    if (season == current) return Ranking(call);
    std::vector<Ranked> people = OpponentsNow(call);
    for (Ranked& person : people) {
        constexpr int kSpread = 60;
        if (season == current - 1) break;  // players have just seen how it ended
        person.mmr = std::max(RatingOf(call, nullptr, person.person) +
                                  Random(SeedOf(person.person) + season).Range(-kSpread, kSpread),
                              call.game.newPlayer->mmr);
    }
    for (const auto& [id, player] : call.realm.List<Account>()) {
        const int* rating = player->seasonRatings.Find(season);
        // Who hasn't come back since still has the one from then.
        if (!rating && player->season == season) rating = &player->rating;
        if (rating) people.push_back({std::string(id), *rating});
    }
    std::ranges::stable_sort(people, std::greater(), &Ranked::mmr);
    return people;
}

namespace {

constexpr size_t kRows = 100;

int SeasonOf(const Call& call) {
    const int current = SeasonAt(call.now);
    const int season = call.Text("seasonNumber").empty() ? current : call.Int("seasonNumber");
    Demand(season > 0 && season <= current && season > current - kSeasonsOnBoards);
    return season;
}

DateTime EndOf(int season) {
    return DateTime::FromUnixMilliseconds(SeasonStart(season + 1));
}

const DataObject* ShowPlayers(Call& call) {
    auto* board = New<Brindlemark::PlayerLeaderboardEntries>();
    board->seasonNumber = SeasonOf(call);
    board->eraName = EraOf(call, board->seasonNumber);
    board->seasonEndTime = EndOf(board->seasonNumber);
    const std::vector<Ranked> people = RankingOf(call, board->seasonNumber);
    for (const Ranked& player : people) {
        constexpr size_t kWithRewards = 5;
        if (board->players.size() == kRows) break;
        board->players.emplace_back(FindProfile(call, player.person));
        board->leaderboardMmr.Set(player.person, player.mmr);
        // More than five when the last of them have the same rating.
        if (player.mmr >= people[std::min(kWithRewards, people.size()) - 1].mmr)
            board->top5players.push_back(player.person);
    }
    return board;
}

/// Clans by their scores, the best first. Who has none doesn't stand there.
std::vector<std::pair<int, const Clan*>> Placed(const Call& call,
                                                const std::function<int(const Clan&)>& score) {
    std::vector<std::pair<int, const Clan*>> clans;
    for (const Clan* clan : AllClans(call))
        if (const int own = score(*clan); own > 0) clans.emplace_back(own, clan);
    std::ranges::stable_sort(clans, std::greater(), [](const auto& clan) { return clan.first; });
    clans.resize(std::min(clans.size(), kRows));
    return clans;
}

/// Whether it is older than the end of that season. Its id tells: other dates go back with a clock.
bool WasThere(const Call& call, const Clan& clan, int season) {
    if (season == SeasonAt(call.now) || std::ranges::count(call.game.clans, clan.Id(), &SampleClan::id) > 0)
        return true;
    const int64_t seconds = ParseHex(clan.Id().substr(0, 8)).value_or(0);
    return seconds * 1000 < SeasonStart(season + 1);
}

/// By their members' ratings, as far as they were there already.
const DataObject* ShowClans(Call& call) {
    auto* board = New<Brindlemark::ClanLeaderboardEntries>();
    board->seasonNumber = SeasonOf(call);
    board->eraName = EraOf(call, board->seasonNumber);
    board->seasonEndTime = EndOf(board->seasonNumber);
    OrderedMap<std::string, int> ratings;
    for (const Ranked& player : RankingOf(call, board->seasonNumber))
        ratings.Set(player.person, player.mmr);
    const auto sum = [&](const Clan& clan) {
        if (!WasThere(call, clan, board->seasonNumber)) return 0;
        // A clock that was ahead may have ended the one that runs.
        const bool isOver = board->seasonNumber < SeasonAt(call.now);
        if (const int* atItsEnd = isOver ? clan.ratings.Find(board->seasonNumber) : nullptr) return *atItsEnd;
        int all = 0;
        for (const Ref<Member>& member : clan.members) {
            const int* rating = member->joinDate < board->seasonEndTime ? ratings.Find(member->id) : nullptr;
            all += rating ? *rating : 0;
        }
        return all;
    };
    for (const auto& [rating, clan] : Placed(call, sum)) {
        board->clans.emplace_back(ShowClan(call, *clan));
        board->leaderboardMmr.Set(clan->Id(), rating);
    }
    return board;
}

/// Clans by the score of their raids. New ones have none until they win.
const DataObject* ShowRaids(Call& call) {
    auto* board = New<Data::RaidLeaderboard>();
    board->seasonNumber = SeasonOf(call);
    board->eraName = EraOf(call, board->seasonNumber);
    board->seasonEndTime = EndOf(board->seasonNumber);
    const int64_t end = std::min(SeasonStart(board->seasonNumber + 1) - 1, call.now);
    const auto atItsEnd = [&](const Clan& clan) { return RaidScoreAt(call, clan, end); };
    for (const auto& [score, clan] : Placed(call, atItsEnd)) {
        auto* entry = New<Data::RaidLeaderboardEntry>();
        entry->_id = ObjectId::Parse(clan->Id()).value();
        entry->raidScore = score;
        board->entries.emplace_back(entry);
        board->clans.emplace_back(ShowClan(call, *clan));
    }
    return board;
}

const DataObject* ShowSeasons(Call& call) {
    using Metas = Brindlemark::LeaderboardMetas;
    const int current = SeasonAt(call.now);
    auto* metas = New<Metas>();
    metas->firstPlayerLeaderboardSeason = metas->firstTeamLeaderboardSeason =
        metas->firstRaidLeaderboardSeason = std::max(current - kSeasonsOnBoards + 1, 1);
    for (int season = metas->firstTeamLeaderboardSeason; season <= current; ++season) {
        auto* meta = New<Metas::Meta>();
        meta->seasonNumber = season;
        meta->eraName = EraOf(call, season);
        meta->seasonEndTime = EndOf(season);
        metas->teamMetas.emplace_back(meta);
    }
    return metas;
}

/// The boards of the world's raids: games call them eras, but each is of one season.
const DataObject* ShowEras(Call& call) {
    using Metas = Brindlemark::GrbClanLeaderboardMetas;
    auto* metas = New<Metas>();
    const int current = SeasonAt(call.now);
    for (int season = current; season > std::max(current - kSeasonsOnBoards, 0); --season) {
        auto* meta = New<Metas::Meta>();
        // Games fill in what stands in braces.
        meta->eraName = "{" + std::string(EraOf(call, season)) + "} - {season} " +
                        std::to_string((season - 1) % Data::SeasonConfigDataObject::SEASONS_IN_AN_ERA + 1);
        meta->eraNameUnique = std::to_string(season);
        metas->grbClanLeaderboardMeta.emplace_back(meta);
    }
    return metas;
}

const DataObject* ShowEra(Call& call) {
    const int season = call.Int("eraNameUnique"), current = SeasonAt(call.now);
    Demand(season > 0 && season <= current && season > current - kSeasonsOnBoards);
    auto* board = New<Brindlemark::GrbClanLeaderboardData>();
    board->eraName = EraOf(call, season);
    for (const ClanHearts& best : HeartsOfClans(call, season)) {
        if (board->entries.size() == kRows) break;
        auto* entry = New<Brindlemark::GrbClanLeaderboardEntry>();
        entry->teamId = best.clan;
        entry->heartsClaimed = best.hearts;
        board->entries.emplace_back(entry);
        board->clans.emplace_back(ShowClan(call, *FindClan(call, best.clan)));
    }
    return board;
}

constexpr Route kBoardEndpoints[] = {
    {"/v1/leaderboard/metas", &InClans<ShowSeasons>},
    {"/v1/leaderboard/player", &InClans<ShowPlayers>},
    {"/v1/leaderboard/team", &InClans<ShowClans>},
    {"/v1/leaderboard/raid", &InClans<ShowRaids>},
    {"/v1/leaderboard/player/current", &InClans<ShowPlayers>},
    {"/v1/leaderboard/team/current", &InClans<ShowClans>},
    {"/v1/leaderboard/raid/current", &InClans<ShowRaids>},
    {"/v1/leaderboard/grbClansMetas", &InClans<ShowEras>},
    {"/v1/leaderboard/grbClans", &InClans<ShowEra>},
};

}  // namespace

const std::span<const Route> kBoardRoutes = kBoardEndpoints;

}  // namespace Backend
