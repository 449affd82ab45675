#pragma once

#include <span>
#include <string_view>

#include "backend/Call.h"

namespace Brindlemark::Data {
class MessageDataObject;
struct QuestPeriod;
}  // namespace Brindlemark::Data

class LobbyDataObject;

namespace Backend {

/// What answers under a path. Paths that are known but mean nothing here have no handler and an empty answer.
struct Route {
    std::string_view path;
    Endpoint endpoint;
};

// Each family of endpoints has a file and a table of its own.
extern const std::span<const Route> kAccountRoutes, kCampRoutes, kUnitRoutes, kChestRoutes, kBattleRoutes,
    kExhibitionRoutes, kSagaRoutes, kSeasonRoutes, kQuestRoutes, kShopRoutes, kAdRoutes, kArtifactRoutes,
    kCommanderRoutes, kEventRoutes, kLiveRoutes, kNewsRoutes, kTutorialRoutes, kClanRoutes, kClanChatRoutes,
    kBoardRoutes, kRaidRoutes, kSocialRoutes, kSupportRoutes;

/// None for an unknown path.
const Route* FindRoute(std::string_view path);
/// Runs an endpoint, and notes the lesson that the player has ended with the request.
const DataObject* RunEndpoint(const Route& route, Call& call);
void NoteLesson(Call& call, int lesson);
/// Notes it and gives what it brings, once; the answer has that, and is none for most lessons.
const DataObject* EndLesson(Call& call, int lesson);

/// What happens on the server without being asked, once a second, for each channel of a kind that somebody
/// listens to. It changes records as endpoints do, and only when something is due.
struct LifeStep {
    std::string_view channels;  ///< how their names begin
    void (*live)(const Scene& scene, const std::string& id);
};
extern const std::span<const LifeStep> kLife;
/// Invites a player to battles of others that are shown now.
void ShowBattles(const Scene& scene, const std::string& player);

/// Channels are the player's own, and those of what the player belongs to.
bool MayListen(Realm& realm, const World& world, std::string_view channel);

/// Since when the camp's gold pile grows that is full now; none when it isn't.
std::optional<int64_t> FullGoldPile(const Scene& scene, const World& world);
/// How long the slot's chest takes to open.
int64_t OpeningTime(const Scene& scene, const Brindlemark::Data::GachaSlotDataObject& slot);
/// When the last chest got ready that waits to be opened; none when none does.
std::optional<int64_t> ReadyChest(const Scene& scene, const World& world);

// Seasons follow each other without an end. Each has a number of its own.

inline constexpr int64_t kSeasonMs = 14 * kDayMs;
int SeasonAt(int64_t time);
int64_t SeasonStart(int season);

/// What the time since the player's last request has changed.
void CatchUp(Call& call);

/// Ends the player's old season when a new one has begun. What was won in it and not claimed is given then.
void BeginSeason(Call& call);
/// Adds points on the season's path.
void AddSeasonPoints(Call& call, int points);
/// Opens the season pass, and with it the rewards of the steps that were claimed without it.
void OpenSeasonPass(Call& call, std::vector<Ref<ClaimedGachaData>>& opened);

/// What the player finds instead of an opponent now and then; none mostly. It stays until it is bought or
/// declined.
Brindlemark::ShopBlock* OfferOnTheWay(Call& call);
/// What is sold once in a season can be bought again.
void RenewSeasonOffers(Call& call);

/// The latest news for the player, the newest first, and what stays at the top.
std::vector<Ref<Brindlemark::Data::MessageDataObject>> LatestNews(Call& call);
/// Of the second lobby's home screen.
std::vector<Ref<LobbyDataObject>> LobbyBanners(const Call& call);

/// Questions with their answers, and what the support has written, as a part of a page for browsers.
std::string SupportPage(const SampleGame& game, std::string_view locale);

// Quests

/// Of the day, week or season that runs at that time. Events and the shop's goods begin anew with them.
int64_t EndOf(const Brindlemark::Data::QuestPeriod& period, int64_t time);
/// Begins those of the day, the week and the season when the last ones have ended.
void BeginQuestPeriods(Call& call);
/// Counts what the player did, by what quests say in `logic`.
void CountForQuests(Call& call, std::string_view logic, int amount = 1);
void CountForAchievement(Call& call, std::string_view name, int amount = 1);
/// Counts a battle and the enemies that died in it, for which there is only the game's word.
void CountKills(Call& call, int enemies);

// Ads

enum class AdPlace { Camp, Chest, Victory };
/// Counts an ad that was watched; refuses one too many in a day or too soon.
void CountAd(Call& call, AdPlace place);

/// Adds the mana that has come back since the last time.
void RefillMana(Call& call);

/// Gives the chest slot that is next in line keys from a battle.
void AddKeys(Call& call, int keys);
Ref<Brindlemark::Data::GachaSlotDataObject> NewChestSlot(Call& call, int number);

/// Replaces armies by version, and adds new ones. Refuses those with units that the player doesn't have.
void KeepArmies(const Call& call, std::vector<Ref<Brindlemark::Data::LevelMeta>>& kept,
                const std::vector<Ref<Brindlemark::Data::LevelMeta>>& changed);

/// Runes hold for some hours.
void DropExpiredRunes(Call& call);
/// Those that were dropped last: the clock was wrong.
void BringRunesBack(Call& call);

/// A ranked battle that has begun and whose result never came counts as surrendered.
void EndLeftBattle(Call& call);

/// Those that a victory adds to the season's path.
int TakeBonusPoints(Call& call);
/// What the player has after a battle.
void FillResponse(const Call& call, Brindlemark::Data::MatchResponseDataObject& response);

/// Changes the rating, and with it rank and unlocked units. Nobody falls below a checkpoint again.
void ChangeRating(Call& call, int change);
/// 1 for the best player there is.
int LeaderboardPosition(const Scene& scene, int mmr);
int LeaderboardPosition(const Call& call);

}  // namespace Backend
