#include "meta/raids/RaidKind.h"

#include <ranges>

#include "base/Document.h"
#include "battle/field/BrindlemarkLevel.h"
#include "battle/field/UnitGroupNode.h"
#include "battle/units/UnitData.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroupData.h"
#include "common/Settings.h"
#include "data/Clan.h"
#include "data/Definitions.h"
#include "data/Gacha.h"
#include "data/GameConfig.h"
#include "data/Level.h"
#include "data/Player.h"
#include "data/Raid.h"
#include "data/Rations.h"
#include "data/SettingsRecords.h"
#include "framework/ServerTime.h"
#include "framework/SpriteS.h"
#include "meta/field/Lobby.h"
#include "meta/gacha/GachaState.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/player/QuestManager.h"
#include "meta/widgets/Awaited.h"
#include "meta/widgets/Badges.h"
#include "net/Requests.h"

namespace Brindlemark {

using namespace Corbeline;
using Data::PlayerData;
using Data::PlayerResources;
using Data::RaidBoard;

namespace {

constexpr RaidLooks kClanLooks = {.pictures = "",
                                  .rations = PlayerResources::RESOURCE_RAID_RATION,
                                  .soldRations = PlayerResources::RESOURCE_RAID_RATION_PREMIUM,
                                  .endsIn = "raid_ends_in",
                                  .timesUp = "raid_times_up",
                                  .notAvailable = "raid_not_available",
                                  .nextStartIn = "raid_next_start_in",
                                  .noRations = "raid_no_rations_2",
                                  .buyRations = "raid_get_premium",
                                  .scoreHeader = "raid_score_explanation_popup_header",
                                  .scoreText = "raid_score_explanation_popup_content",
                                  .scorePicture = "tutorial_star_rating"};

constexpr RaidLooks kGlobalLooks = {.pictures = "GRB_",
                                    .rations = PlayerResources::RESOURCE_ETHEREAL_RATION,
                                    .soldRations = PlayerResources::RESOURCE_ETHEREAL_RATION,
                                    .endsIn = "grb_ends_in",
                                    .timesUp = "grb_times_up",
                                    .notAvailable = "GRB_raid_not_available",
                                    .nextStartIn = "GRB_raid_next_start_in",
                                    .noRations = "grb_no_rations_2",
                                    .buyRations = "grb_get_ethereal",
                                    .scoreHeader = "global_raid_score_explanation_popup_header",
                                    .scoreText = "global_raid_score_explanation_popup_content",
                                    .scorePicture = "global_raid_tutorial_star_rating"};

/// Puts what both raids do with their own records into the words of the base. `Kind` names these records.
template <class Kind>
class KindOf : public RaidKind {
  public:
    using RaidKind::RaidKind;

    Data::RaidState* State(const PlayerData& player) const override { return player.*Kind::kState; }
    std::string& Unclaimed(PlayerData& player) const override { return player.*Kind::kUnclaimed; }

    void Load(BmState* screen, const Delegate<void()>& then) const override {
        Refresh(screen, IfThere(screen, then));
    }

    void LoadBoards(BmState* screen, const Delegate<void()>& then) const override {
        const Ref<typename Kind::State> raid = (*screen->m_playerData).*Kind::kState;
        raid ? Kind::LoadBoards(*raid, IfThere(screen, then)) : then();
    }

    void Begin(BmState* battle, const Data::EventLevelUpdateData& armies, const Delegate<void()>& then,
               const ErrorCallback& refused) const override {
        const Ref<BmState> owner = battle;
        const auto taken = [this, owner, then](HttpC* c) {
            auto* answer = AnswerOf<typename Kind::Beginning>(c);
            if (!answer) return GenericFailureCallback(c);
            PlayerData& player = *owner->m_playerData;
            const int64_t known = player.resources->epochMs;
            if (!answer->playerResources) PayRation(*player.resources);
            const bool isNews = answer->playerResources && answer->playerResources->epochMs > known;
            owner->m_inventory->TakeRewards(isNews ? answer->playerResources.Get() : nullptr);
            typename Kind::State* raid = player.*Kind::kState;
            if (answer->*Kind::kBegun && raid) Kind::Update(*raid, *(answer->*Kind::kBegun));
            if (Unclaimed(player).empty() && raid && raid->Run()) Unclaimed(player) = raid->Run()->_id.Text();
            if (!owner->IsRetired()) then();
        };
        const Data::RaidState* raid = State(*battle->m_playerData);
        const Data::RaidParticipation* own = raid ? raid->Own(battle->m_playerData->playerId) : nullptr;
        Kind::RequestBattle(RunOf(raid), own ? own->rationsUsed : 0, *battle->m_playerData->resources, armies,
                            Answered(battle, {battle, taken}, IfThere(battle, refused)));
    }

    void Finish(BmState* battle, Data::RaidBattleResultMessage& result, const Delegate<void()>& then,
                const ErrorCallback& refused) const override {
        const Ref<BmState> owner = battle;
        const auto taken = [owner, then](HttpC* c) {
            const auto* answer = AnswerOf<typename Kind::End>(c);
            if (!answer) return GenericFailureCallback(c);
            Kind::Update(*owner->m_playerData, *answer);
            if (!owner->IsRetired()) then();
        };
        result.teamRaidId = RunOf(State(*battle->m_playerData));
        Kind::SendResult(result, Answered(battle, {battle, taken}, IfThere(battle, refused)));
    }

    void Claim(BmState* screen, Brindlemark::Claim claim) const override {
        const Ref<PlayerInventoryData> inventory = screen->m_inventory;
        const auto won = [this, inventory](HttpC* c) -> Data::ClaimedPlayerGachaData* {
            auto* answer = AnswerOf<typename Kind::Claimed>(c);
            if (!answer) return nullptr;
            const Data::RaidState* raid = State(*inventory->m_playerData);
            const int stars = raid ? RewardStars(*raid) : 0;
            Take(*inventory->m_playerData, answer->newRaidData);
            inventory->m_questManager->SetUpdatedQuestDatas(answer->quests, true);
            if (!answer->claimReward) return New<Data::ClaimedPlayerGachaData>();
            if (answer->claimReward->player)
                Kind::TakeScore(*inventory->m_playerData, *answer->claimReward->player);
            for (Data::ClaimedGachaData* chest : answer->claimReward->claimedGachas) {
                // The raid's own chests give the same, but have looks of their own.
                const std::string own = std::string(looks.pictures) + chest->gachaId;
                if (Definitions::GetGacha(own)) chest->gachaId = own;
                chest->gachaRankIcon = Picture("raid_rating_icon");
                chest->gachaRank = stars;
            }
            return answer->claimReward;
        };
        claim.won = {screen, won};
        const RequestCallbacks reveal = ClaimReveal(screen, std::move(claim));
        const auto ask = [this, inventory, reveal] {
            const PlayerData& player = *inventory->m_playerData;
            Kind::RequestClaim(player, RunOf(State(player)), reveal);
        };
        // The reward is that of the last places.
        Refresh(screen, {screen, ask});
    }

  private:
    /// Calls back in any case.
    void Refresh(BmState* screen, const Delegate<void()>& then) const {
        const auto taken = [this, player = screen->m_playerData, then](HttpC* c) {
            const Ref<typename Kind::State> raid = AnswerOf<typename Kind::State>(c);
            if (raid && !raid->MayReplace(Unclaimed(*player))) return then();
            Take(*player, raid);
            raid ? Kind::LoadBoards(*raid, then) : then();
        };
        Kind::RequestRaid({.ok = {screen, taken}, .error = {screen, then}});
    }

    static std::string RunOf(const Data::RaidState* raid) {
        return raid && raid->Run() ? raid->Run()->_id.Text() : "";
    }

    static Delegate<void()> IfThere(BmState* screen, const Delegate<void()>& then) {
        return {screen, [owner = Ref(screen), then] {
                    if (!owner->IsRetired()) then();
                }};
    }
    static ErrorCallback IfThere(BmState* screen, const ErrorCallback& refused) {
        const auto tell = [owner = Ref(screen), refused](const Any& code) {
            if (refused && !owner->IsRetired()) refused(code);
        };
        return {screen, tell};
    }

    /// Nothing new leaves the old raid in its place, with nothing to claim.
    void Take(PlayerData& player, typename Kind::State* raid) const {
        Unclaimed(player) = raid ? raid->activeRaid : "";
        if (!raid) return;
        if (Rules()) raid->CutModifiers(*Rules());
        if (const typename Kind::State* known = player.*Kind::kState) Kind::KeepBoards(*known, *raid);
        player.*Kind::kState = raid;
    }
};

struct ClanRaid {
    using State = Data::RaidData;
    using Beginning = Data::RaidBattleRequestResult;
    using End = Data::RaidBattleResultResponse;
    using Claimed = Data::RaidClaimData;
    static constexpr auto kState = &PlayerData::raidData;
    static constexpr auto kUnclaimed = &PlayerData::activeRaid;
    static constexpr auto kBegun = &Beginning::raidData;

    static RequestCallbacks Holding(const RequestCallbacks& callbacks) {
        Lobby* lobby = Lobby::Current();
        return lobby ? lobby->HoldingClanChat(callbacks) : callbacks;
    }

    static void RequestRaid(const RequestCallbacks& callbacks) { State::CurrentRaid(Holding(callbacks)); }
    static void LoadBoards(State&, const Delegate<void()>& then) { then(); }
    static void KeepBoards(const State&, const State&) {}
    static void RequestBattle(const std::string& run, int rationsUsed, PlayerResources& own,
                              const Data::EventLevelUpdateData& armies, const RequestCallbacks& callbacks) {
        const bool isPremium = own.GetCurrencyAmount(PlayerResources::RESOURCE_RAID_RATION) < 1;
        Beginning::BeginBattle(run, rationsUsed, isPremium, armies, Holding(callbacks));
    }
    static void SendResult(const Data::RaidBattleResultMessage& result, const RequestCallbacks& callbacks) {
        result.SendToClanRaid(Holding(callbacks));
    }
    static void RequestClaim(const PlayerData&, const std::string& run, const RequestCallbacks& callbacks) {
        Claimed::ClaimRaid(run, callbacks);
    }

    /// The clan's chat tells it.
    static void TakeScore(PlayerData&, const PlayerData&) {}

    static void Update(State& raid, const State& newer) {
        if (raid.teamRaid && newer.teamRaid) raid.teamRaid->UpdateData(*newer.teamRaid);
    }
    static void Update(PlayerData& player, const End& answer) {
        const State* raid = player.raidData;
        if (raid && raid->teamRaid && answer.teamRaidUpdate)
            raid->teamRaid->UpdateData(*answer.teamRaidUpdate);
    }
};

struct GlobalRaid {
    using State = Data::GlobalRaidData;
    using Beginning = Data::GlobalRaidBattleRequestResult;
    using End = Data::GlobalRaidBattleResultResponse;
    using Claimed = Data::GlobalRaidClaimData;
    static constexpr auto kState = &PlayerData::globalRaidData;
    static constexpr auto kUnclaimed = &PlayerData::activeGRBRaid;
    static constexpr auto kBegun = &Beginning::globalRaidData;

    static void RequestRaid(const RequestCallbacks& callbacks) { State::CurrentRaid(callbacks); }
    static void LoadBoards(State& raid, const Delegate<void()>& then) { raid.FetchLeaderboards(then); }
    /// Until the new ones come, which is later than the rest.
    static void KeepBoards(const State& known, const State& newer) {
        if (!known.playerRaid || !newer.playerRaid || known.playerRaid->_id != newer.playerRaid->_id) return;
        newer.playerRaid->participants = known.playerRaid->participants;
        newer.playerRaid->topTries = known.playerRaid->topTries;
    }
    static void RequestBattle(const std::string& run, int rationsUsed, PlayerResources&,
                              const Data::EventLevelUpdateData& armies, const RequestCallbacks& callbacks) {
        Beginning::BeginBattle(run, rationsUsed, armies, callbacks);
    }
    static void SendResult(const Data::RaidBattleResultMessage& result, const RequestCallbacks& callbacks) {
        result.SendToGlobalRaid(callbacks);
    }
    static void RequestClaim(const PlayerData& player, const std::string& run,
                             const RequestCallbacks& callbacks) {
        const State* raid = player.globalRaidData;
        const auto rewards =
            raid ? raid->RewardsOf(player.playerId) : std::array<Data::GlobalRaidReward, 2>();
        Claimed::ClaimRaid(run, rewards, callbacks);
    }

    static void TakeScore(PlayerData& player, const PlayerData& newer) {
        player.globalRaidScore = newer.globalRaidScore;
    }

    /// The answer knows the player's own battles, but no boards.
    static void Update(State& raid, const State& newer) {
        if (raid.playerRaid && newer.playerRaid && raid.playerRaid->_id == newer.playerRaid->_id)
            raid.playerRaid->results = newer.playerRaid->results;
        if (raid.raidEncounter && newer.raidEncounter)
            raid.raidEncounter->bossLifeDamage = newer.raidEncounter->bossLifeDamage;
    }
    static void Update(PlayerData& player, const End& answer) {
        using Run = Data::PlayerRaidData;
        player.grbTopClan = answer.grbClanLeaderboard;
        const State* raid = player.globalRaidData;
        if (!raid || !raid->HasCompleteData()) return;
        raid->raidEncounter->bossLifeDamage = answer.bossLifeDamage;
        if (!answer.playerRaidUpdate) return;
        answer.playerRaidUpdate->participants = Run::LeaderboardOf(answer.topDamagesLeaderboard);
        answer.playerRaidUpdate->topTries = Run::LeaderboardOf(answer.topTriesLeaderboard);
        raid->playerRaid->UpdateData(*answer.playerRaidUpdate);
    }
};

class ClanRaidKind final : public KindOf<ClanRaid> {
  public:
    ClanRaidKind() : KindOf(GameMode::PVE, kClanLooks) {}
    const Data::RaidRules* Rules() const override { return GameConfig::m_raidConfig; }
    std::string Owner(const PlayerData& player) const override {
        return player.team ? player.team->teamId : "";
    }
    int Score(const PlayerData& player) const override {
        return player.teamData ? player.teamData->raidScore : 0;
    }
    int Rations(PlayerResources& own) const override { return own.GetTotalRationAmount(); }
    int SecondsToNextRation() const override {
        const Data::RationsConfig* rules = GameConfig::m_raidRationsConfig;
        return rules ? rules->GetNewRationsInSeconds() : 0;
    }
    void PayRation(PlayerResources& own) const override {
        const bool hasOrdinary = own.GetCurrencyAmount(PlayerResources::RESOURCE_RAID_RATION) > 0;
        own.IncrementCurrency(hasOrdinary ? PlayerResources::RESOURCE_RAID_RATION
                                          : PlayerResources::RESOURCE_RAID_RATION_PREMIUM,
                              -1);
    }
    std::span<const RaidBoard> Boards() const override {
        static constexpr RaidBoard kBoards[] = {RaidBoard::Damage};
        return kBoards;
    }
};

class GlobalRaidKind final : public KindOf<GlobalRaid> {
  public:
    GlobalRaidKind() : KindOf(GameMode::GRB, kGlobalLooks) {}
    const Data::RaidRules* Rules() const override { return GameConfig::m_globalRaidConfig; }
    std::string Owner(const PlayerData& player) const override { return player.playerId; }
    int Score(const PlayerData& player) const override { return player.globalRaidScore; }
    int Rations(PlayerResources& own) const override {
        return own.GetCurrencyAmount(PlayerResources::RESOURCE_ETHEREAL_RATION);
    }
    int SecondsToNextRation() const override {
        const Data::RationsConfig* rules = GameConfig::m_etherealRationsConfig;
        return rules ? rules->GetNewRationsInSeconds() : 0;
    }
    void PayRation(PlayerResources& own) const override {
        if (Rations(own) > 0) own.IncrementCurrency(PlayerResources::RESOURCE_ETHEREAL_RATION, -1);
    }
    std::span<const RaidBoard> Boards() const override {
        static constexpr RaidBoard kBoards[] = {RaidBoard::Damage, RaidBoard::Tries};
        return kBoards;
    }
};

}  // namespace

const RaidKind& RaidKind::Of(GameMode mode) {
    static const ClanRaidKind clan;
    static const GlobalRaidKind global;
    if (mode == GameMode::GRB) return global;
    return clan;
}

std::string RaidKind::Picture(std::string_view name) const {
    const std::string own = std::string(looks.pictures) + std::string(name);
    return SpriteS::GetFrame(own, false) ? own : std::string(name);
}

std::vector<const Data::RaidRewardTier*> RaidKind::Won(const PlayerData& player) const {
    const Data::RaidState* raid = State(player);
    if (!raid) return {};
    std::vector<const Data::RaidRewardTier*> tiers;
    for (const RaidBoard board : Boards())
        tiers.push_back(&raid->Tiers()[static_cast<size_t>(raid->GetRewardTier(player.playerId, board)) - 1]);
    const bool hasNoPlace = std::ranges::count(tiers, &raid->Tiers().back()) == std::ssize(tiers);
    if (hasNoPlace) tiers.resize(1);
    return tiers;
}

Data::LevelMeta* RaidKind::ArmyOf(const Data::RaidState& raid, int rank, Side side) const {
    auto* army = New<Data::LevelMeta>();
    std::vector<Ref<UnitGroupLevelInfo>>& groups = army->unitGroupsOnSlide.Edit();
    if (!raid.raidLevel) return army;
    army->slide = raid.raidLevel->slide;
    army->skins = raid.raidLevel->skins;
    const auto& all = raid.raidLevel->unitGroupsOnSlide;
    for (size_t i = all.size(); i-- > 0;) {
        if (!all[i] || !all[i]->levelInfo || all[i]->starRating > raid.StarRating()) continue;
        const UnitGroupLevelInfo& place = *all[i]->levelInfo;
        const UnitGroupData* group = UnitDatabase::GetUnitGroup(place.unitType);
        if (!group || group->ignoreLevelSaving != (side == Side::Player)) continue;
        UnitGroupLevelInfo* added = New<UnitGroupLevelInfo>(place);
        added->positionX *= BrindlemarkLevel::LayerWidthByRank(static_cast<float>(rank));
        added->positionY *= BrindlemarkLevel::LayerHeightByRank(static_cast<float>(rank));
        added->unitLevel = Rules() ? Data::AtStars(Rules()->unitLevels, raid.StarRating(), 1) : 1;
        added->spawnStarRating = all[i]->starRating;
        groups.emplace_back(added);
    }
    return army;
}

void RaidKind::PutUpHelpers(BrindlemarkLevel& army, const Data::RaidState& raid, int rank) const {
    constexpr int kLevel = 120;  // they are of use to the strongest armies, too
    army.RemoveAllGameModeSpecificUnitsFromArmy();
    const Ref<Data::LevelMeta> helpers = ArmyOf(raid, rank, Side::Player);
    int number = 0;
    for (const Ref<UnitGroupLevelInfo>& group : helpers->unitGroupsOnSlide.Edit())
        army.AddUnitGroup(UnitDatabase::GetUnitGroup(group->unitType), kLevel,
                          {group->positionX, group->positionY, 0}, UnitGroupNode::kExtraUnit,
                          "EXTRA_" + std::to_string(number++));
}

// --- What was seen

static const Settings::Setting<std::string>& SeenOf(const RaidKind& kind) {
    return kind.mode == GameMode::GRB ? Settings::lastSeenGlobalRaidStatus : Settings::lastSeenPvERaidStatus;
}

Ref<RaidKind::Seen> RaidKind::GetSeen() const {
    const Ref<Seen> seen = DataObject::FromJSON<Seen>(SeenOf(*this).Get());
    return seen ? seen : Ref<Seen>(New<Seen>());
}

void RaidKind::SetSeen(const Seen& seen) const {
    SeenOf(*this) = seen.ToJSON();
}

static NullableText IdOf(const Data::RaidState& raid) {
    return raid.Run() ? NullableText(raid.Run()->_id.Text()) : NullableText();
}

bool RaidKind::HasSeen(NullableText Seen::* what, const Data::RaidState& raid) const {
    return (*GetSeen()).*what == IdOf(raid);
}

bool RaidKind::See(NullableText Seen::* what, const Data::RaidState& raid) const {
    if (HasSeen(what, raid)) return false;
    const Ref<Seen> seen = GetSeen();
    (*seen).*what = IdOf(raid);
    SetSeen(*seen);
    return true;
}

static bool KnowsRaids(const RaidKind& kind, const PlayerData& player) {
    return kind.Rules() && player.rank >= kind.Rules()->pveFeatureUnlockRank;
}

/// Who can't take part has no news of it.
static bool HasRaids(const RaidKind& kind, const PlayerData& player) {
    return KnowsRaids(kind, player) && !kind.Owner(player).empty();
}

/// Only those that come in by themselves: what was bought is no news.
static int GivenRations(const RaidKind& kind, const PlayerData& player) {
    return player.resources->GetCurrencyAmount(kind.looks.rations);
}

/// The world's board comes from the server as it is.
int64_t RaidKind::TotalDamage(const Data::RaidParticipation& results) const {
    return mode == GameMode::GRB ? results.damage : results.GetTotalDamage();
}

int RaidKind::NewRations(const PlayerData& player) const {
    if (!HasRaids(*this, player)) return 0;
    return std::max(GivenRations(*this, player) - GetSeen()->m_rationCount, 0);
}

static bool HasEnded(const Data::RaidState& raid) {
    return raid.ResultsReady() <= Corbeline::ServerTime::UtcNow();
}

int RaidKind::RewardStars(const Data::RaidState& raid) const {
    return Rules() && HasEnded(raid) ? raid.RewardStars(*Rules()) : raid.StarRating();
}

NotificationPackage RaidKind::News(PlayerData& player) const {
    NotificationPackage news{.news = NewRations(player)};
    const Data::RaidState* raid = State(player);
    // Who has left the clan may still have the chest of its last raid to open.
    const bool hasPart = KnowsRaids(*this, player) && !(Owner(player).empty() && Unclaimed(player).empty());
    if (!raid || !raid->Run() || !hasPart) return news;
    if (!HasSeen(&Seen::m_raidID, *raid))
        ++news.news;
    else if (GetSeen()->m_raidEnded != HasEnded(*raid))
        ++news.rewards;
    return news;
}

void RaidKind::SeeNews(const PlayerData& player) const {
    const Ref<Seen> seen = GetSeen();
    const std::string before = seen->ToJSON();
    seen->m_rationCount = GivenRations(*this, player);
    if (const Data::RaidState* raid = State(player); raid && raid->Run()) {
        seen->m_raidID = IdOf(*raid);
        seen->m_raidEnded = HasEnded(*raid);
    }
    if (seen->ToJSON() != before) SetSeen(*seen);
}

// --- The boss

const UnitData* BossOf(const Data::RaidState& raid) {
    if (!raid.raidLevel) return nullptr;
    const auto& groups = raid.raidLevel->unitGroupsOnSlide;
    for (size_t i = groups.size(); i-- > 0;) {
        const UnitGroupData* group = groups[i] && groups[i]->levelInfo
                                         ? UnitDatabase::GetUnitGroup(groups[i]->levelInfo->unitType)
                                         : nullptr;
        const UnitData* unit = group ? UnitDatabase::GetUnit(group->unitName) : nullptr;
        if (unit && unit->boss) return unit;
    }
    return nullptr;
}

std::vector<AttackPhase> PhasesOf(const UnitData* boss) {
    std::vector<AttackPhase> phases;
    if (!boss) return phases;
    for (const std::string& name : boss->abilities | std::views::reverse) {
        const Data::AbilityDataObject* ability = UnitDatabase::GetAbilityData(name);
        if (!ability || name == "Immune" || ability->triggers == "noTrigger") continue;
        const auto value = [ability](std::string_view key) {
            const std::string* text = ability->values.Find(key);
            return text ? *text : "";
        };
        if (!ParseBool(value("activatePhaseAttack")).value_or(false)) continue;
        phases.push_back({name, ParseFloat(value("phaseHealthPercentage")).value_or(0),
                          value("powerStoneIcon"), ParseInt32(value("phase")).value_or(0)});
    }
    std::ranges::stable_sort(phases, std::greater(), &AttackPhase::heartShare);
    return phases;
}

int PhaseAt(const std::vector<AttackPhase>& phases, float heartShare) {
    int current = 0;
    for (const AttackPhase& phase : phases) {
        if (phase.heartShare >= heartShare) current = phase.phase;
    }
    return current;
}

}  // namespace Brindlemark
