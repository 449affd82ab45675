#include "SensiblePlayer.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "backend/bots/Opponents.h"
#include "backend/core/Call.h"
#include "base/AtClamped.h"
#include "base/Crypto.h"
#include "data/HashGenerator.h"
#include "data/ItemKinds.h"
#include "data/Level.h"
#include "data/Metagame.h"
#include "data/Player.h"
#include "data/Season.h"
#include "data/Units.h"
#include "engine/Files.h"

namespace Brindlemark {

using namespace Data;

namespace {

constexpr const char* kKey = "the game's";
/// Gold that is kept while an artifact is missing.
constexpr int kArtifactPrice = 900;
constexpr int kNewSquads = 4;  // at a time, beyond those that the army needs

bool HasRole(const UnitGroupDataObject& group, std::string_view role) {
    return !group.roles.empty() && group.roles.front() == role;
}

double Average(const std::vector<SensiblePlayer::Squad>& army, auto value) {
    double sum = 0;
    for (const SensiblePlayer::Squad& squad : army)
        sum += static_cast<double>(value(squad));
    return army.empty() ? 0 : sum / static_cast<double>(army.size());
}

}  // namespace

SensiblePlayer::SensiblePlayer(Backend::SampleGame& game, int64_t now, const std::string& folder,
                               size_t mostSquads)
    : m_now(now), m_game(game), m_mostSquads(mostSquads), m_service(&game, folder, {}, kKey) {
    Refresh();
    ChooseArmy();
}

// --- The server

Document SensiblePlayer::Ask(const std::string& path, const Document& body) {
    const std::string target =
        path + (path.find('?') == path.npos ? "?" : "&") + "ts=" + std::to_string(m_asked++);
    Bytes bytes = body.IsNull() ? Bytes() : WriteBson(body);
    const std::string signature = Corbeline::HashGenerator::GenerateHash(target, bytes);
    const Backend::Answer answer = m_service.Handle(
        {body.IsNull() ? "GET" : "POST", target, "127.0.0.1:1", signature, m_session, std::move(bytes), kKey},
        m_now);
    m_error = answer.playError;
    return ReadBson(answer.body).value_or(Document());
}

bool SensiblePlayer::Try(const std::string& path) {
    Ask(path);
    return m_error.empty();
}

bool SensiblePlayer::Change(Document operation) {
    Ask("/v1/resource/bundle", {{"operations", Document::Array{std::move(operation)}}});
    return m_error.empty();
}

void SensiblePlayer::Refresh() {
    m_self = Ask("/v2/auth/login", {{"playerId", ""}, {"name", "Ada"}, {"locale", "en-US"}});
    m_session = m_self["sessionId"].AsText();
}

Document SensiblePlayer::FindOpponent() {
    Refresh();
    return Ask("/v6/match/ranked?autoRoll=false&rollOffer=false")["match"];
}

void SensiblePlayer::Report(const Document& match, Result result, int enemiesKilled, int usedMana) {
    const std::string id = match["id"].AsText();
    Ask("/v7/match/ranked", {{"id", id},
                             {"playerValue", Sha256Hex(id + (result != Result::Defeat ? "1" : "0"))},
                             {"opponentValue", Sha256Hex(id + (result != Result::Victory ? "1" : "0"))},
                             {"enemiesKilled", enemiesKilled},
                             {"usedMana", usedMana}});
    Refresh();
}

// --- What there is to take

void SensiblePlayer::LookAfterArmy() {
    Claim();
    SpendGems();
    ChooseArmy();
    while (Recruit()) {
    }
    CarryArtifacts();
    do {
        while (TrainWeakest()) {
        }
    } while (BuyFragments());
    for (int i = 0; i < kNewSquads && TrainNewSquad(); ++i) {
    }
    LearnTomes();
    while (ImproveArtifacts()) {
    }
}

void SensiblePlayer::Claim() {
    const Document quests = Ask("/v1/quest/getAllWithMeta");
    for (const auto& [list, claim] : {std::pair("dailyQuests", "claimDailyQuest"),
                                      {"weeklyQuests", "claimWeeklyQuest"},
                                      {"seasonalQuests", "claimSeasonalQuest"}}) {
        for (const Document& quest : quests[list].AsArray())
            Try(std::string("/v1/quest/") + claim + "?id=" + quest["quest"].AsText());
    }
    for (const char* chest : {"claimDailyQuestChest", "claimWeeklyQuestChest", "claimSeasonalQuestChest"}) {
        for (const char* index : {"0", "1", "2"})
            Try(std::string("/v1/inventory/") + chest + "?index=" + index);
    }
    for (const char* achievement : {"Slayer", "Siegemaster", "Streakster", "ForceOfNature"}) {
        for (const char* tier : {"0", "1", "2"})
            Try(std::string("/v1/inventory/claimQuest?name=") + achievement + "&tier=" + tier);
    }
    Refresh();
    for (int step = 0; step <= m_self["seasonPathIndex"].AsInt32() + 1; ++step)
        Try("/v1/inventory/claimSeasonReward?rewardIndex=" + std::to_string(step));
    for (const auto& step : m_game.definitions->progressionThresholds) {
        if (step->mmr <= m_self["topRewardMmr"].AsInt32())
            Try("/v1/inventory/claimRankReward?mmr=" + std::to_string(step->mmr));
    }
    for (const char* free :
         {"/v2/inventory/claimGold?amount=1000000", "/v2/inventory/claimBRP?amount=1000",
          "/v1/inventory/claimAutoRoll", "/v1/shop/openDailyGacha?shop=wagons&productId=dailyWoodenChest",
          "/v1/shop/openDailyGacha?shop=resources&productId=dailyGems", "/v4/shop/purchase?itemId=freeGems"})
        Try(free);
    for (const char* deed : {"claim", "start"}) {
        const Document slots = Ask("/v1/slot/all");
        for (const Document& slot : slots["data"].AsArray())
            Try(std::string("/v1/slot/") + deed + "?id=" + slot["id"].AsText());
    }
    Refresh();
}

/// The season pass comes first, once there are enough for it.
void SensiblePlayer::SpendGems() {
    m_passes += Buy("season_pass");
    Refresh();
}

// --- The army

int SensiblePlayer::Fragments(const std::string& group) const {
    return m_self["resources"]["fragments"][group].AsInt32();
}

int SensiblePlayer::Squads(const std::string& group) const {
    return static_cast<int>(std::ranges::count(m_army, group, &Squad::group));
}

int SensiblePlayer::Price(const std::string& group, int level) const {
    const MetaDataObject& rules = *m_game.definitions;
    return rules.unitUpgradeCostConfig->GetUpgradeCoinCost(Backend::UnitGroup(rules, group).rarity, level);
}

int SensiblePlayer::PriceInFragments(const std::string& group, int level) const {
    const MetaDataObject& rules = *m_game.definitions;
    return rules.unitUpgradeCostConfig->GetUpgradeFragmentCost(Backend::UnitGroup(rules, group).rarity,
                                                               level);
}

double SensiblePlayer::Level() const {
    return Average(m_army, [](const Squad& squad) { return squad.level; });
}

double SensiblePlayer::Tomes() const {
    return Average(m_army, [](const Squad& squad) { return squad.tomes.size(); });
}

/// The best trained ones, about as many in front as behind them, and what still fits.
void SensiblePlayer::ChooseArmy() {
    const MetaDataObject& rules = *m_game.definitions;
    const auto groupOf = [&](const Squad& squad) -> const UnitGroupDataObject& {
        return Backend::UnitGroup(rules, squad.group);
    };
    const auto heals = [&](const Squad& squad) { return HasRole(groupOf(squad), "support"); };
    std::vector<Squad> all;
    for (const Document& unit : m_self["resources"]["units"].AsArray()) {
        Squad squad{
            unit["inventoryId"].AsText(), unit["groupName"].AsText(), unit["unitLevel"].AsInt32(), {}};
        for (const auto& [slot, skill] : unit["attachedSkills"].AsFields())
            squad.tomes.push_back(skill["tomeId"].AsText());
        all.push_back(squad);
    }
    std::ranges::stable_sort(all, std::greater(), &Squad::level);

    m_mostPower = AtClamped(rules.rankConfigs, Rank())->armyPower;
    m_power = 0;
    m_army.clear();
    int inFront = 0;
    const auto add = [&](const Squad& squad, bool isBalanced) {
        const int cost = groupOf(squad).Cost();
        const bool fights = !HasRole(groupOf(squad), "damageRanged");
        const int there = fights ? inFront : m_power - inFront;
        if (m_army.size() == m_mostSquads || m_power + cost > m_mostPower ||
            std::ranges::count(m_army, squad.id, &Squad::id) > 0)
            return;
        if (isBalanced && there + cost > std::lround(m_mostPower * (fights ? 0.7 : 0.45))) return;
        if (isBalanced && heals(squad) && std::ranges::any_of(m_army, heals)) return;
        m_army.push_back(squad);
        m_power += cost;
        if (fights) inFront += cost;
    };
    for (const bool isBalanced : {true, false}) {
        for (const Squad& squad : all)
            add(squad, isBalanced);
    }

    std::vector<std::string> names;
    for (const Squad& squad : m_army)
        names.push_back(squad.group);
    m_rows = Backend::LineUp(rules, names);
    const Ref<LevelMeta> placed = Backend::BuildArmy(rules, m_rows, 1, "field_pineforest");
    for (size_t i = 0; i < m_army.size(); ++i) {
        UnitGroupLevelInfo& group = *placed->unitGroupsOnSlide.Edit()[i];
        const auto squad = std::ranges::find(m_army.begin() + static_cast<std::ptrdiff_t>(i), m_army.end(),
                                             group.unitType, &Squad::group);
        std::iter_swap(m_army.begin() + static_cast<std::ptrdiff_t>(i), squad);
        group.inventoryId = m_army[i].id;
        group.unitLevel = m_army[i].level;
    }
    const Document army = ReadBson(placed->ToBSON()).value();
    Document saved = m_self["levels"][0];
    saved.Set("unitGroupsOnSlide", army["unitGroupsOnSlide"]);
    saved.Set("armyPower", army["armyPower"]);
    Ask("/v1/level/save", {{"levels", Document::Array{saved}}});
}

/// One more squad while there is room: of what there are many fragments of, and few squads.
bool SensiblePlayer::Recruit() {
    if (m_army.size() >= m_mostSquads) return false;
    std::string best;
    double most = 0;
    for (const Document& name : m_self["unlocks"]["unitGroups"].AsArray()) {
        const std::string group = name.AsText();
        const UnitGroupDataObject& kind = Backend::UnitGroup(*m_game.definitions, group);
        if (kind.Cost() > m_mostPower - m_power || Fragments(group) < 1 || Coins() < Price(group, 1) ||
            (HasRole(kind, "support") && Squads(group) > 0))
            continue;
        const double use = Fragments(group) * std::pow(kind.Cost(), 1.5) / (1 + Squads(group));
        if (use > most) {
            most = use;
            best = group;
        }
    }
    if (best.empty() || !Change({{"operation", "/v1/unit/deploy"},
                                 {"id", "squad" + std::to_string(m_recruited++)},
                                 {"groupName", best}}))
        return false;
    Refresh();
    ChooseArmy();
    return true;
}

bool SensiblePlayer::TrainWeakest() {
    const auto openSlots =
        std::ranges::count_if(m_game.definitions->artifactSlotConfig->artifactSlots,
                              [&](const auto& slot) { return Rank() >= slot->unlockRank; });
    const int kept = std::ssize(m_artifacts) < openSlots ? kArtifactPrice : 0;
    const Squad* weakest = nullptr;
    for (const Squad& squad : m_army) {
        if (squad.level < m_game.definitions->unitUpgradeCostConfig->maxLevel &&
            Coins() - kept >= Price(squad.group, squad.level + 1) &&
            Fragments(squad.group) >= PriceInFragments(squad.group, squad.level + 1) &&
            (!weakest || squad.level < weakest->level))
            weakest = &squad;
    }
    if (!weakest ||
        !Change({{"operation", "/v1/unit/upgrade"}, {"id", weakest->id}, {"newLevel", weakest->level + 1}}))
        return false;
    Refresh();
    ChooseArmy();
    return true;
}

/// Where so many fragments lie about that a new squad gets further than the army's weakest.
bool SensiblePlayer::TrainNewSquad() {
    const int weakest = std::ranges::min(m_army, {}, &Squad::level).level;
    std::string best;
    int highest = weakest;
    for (const Document& name : m_self["unlocks"]["unitGroups"].AsArray()) {
        const std::string group = name.AsText();
        const UnitGroupDataObject& kind = Backend::UnitGroup(*m_game.definitions, group);
        const bool isForBeginners = std::ranges::count(kind.tags, "beginners") > 0;
        if (HasRole(kind, "support") || isForBeginners || Squads(group) * kind.Cost() >= 6) continue;
        int level = 0, coins = Coins(), fragments = Fragments(group);
        while (level < m_game.definitions->unitUpgradeCostConfig->maxLevel) {
            coins -= Price(group, level + 1);
            fragments -= PriceInFragments(group, level + 1);
            if (coins < 0 || fragments < 0) break;
            ++level;
        }
        if (level > highest) {
            highest = level;
            best = group;
        }
    }
    const std::string id = "squad" + std::to_string(m_recruited++);
    if (best.empty() || !Change({{"operation", "/v1/unit/deploy"}, {"id", id}, {"groupName", best}}))
        return false;
    for (int level = 2; level <= highest; ++level)
        Change({{"operation", "/v1/unit/upgrade"}, {"id", id}, {"newLevel", level}});
    Refresh();
    ChooseArmy();
    return true;
}

/// Those of the day's offers that the army needs, with gold that is left over.
bool SensiblePlayer::BuyFragments() {
    const Document shop = Ask("/v1/shop");
    for (const Document& block : shop["wagonShop"].AsArray()) {
        if (block["identifier"].AsText() != "directShardOffers") continue;
        for (const Document& item : block["items"].AsArray()) {
            if (Squads(item["content"][0]["name"].AsText()) == 0 ||
                Coins() < kArtifactPrice + item["price"].AsInt32() || !Buy(item["identifier"].AsText()))
                continue;
            Refresh();
            return true;
        }
    }
    return false;
}

void SensiblePlayer::LearnTomes() {
    const std::vector<int>& ranks = m_game.definitions->unitUpgradeCostConfig->skillSlotUnlockLevel;
    for (const Squad& squad : m_army) {
        for (size_t slot = squad.tomes.size(); slot < ranks.size() && squad.level >= ranks[slot]; ++slot) {
            for (const auto& [tome, amount] : m_self["resources"]["tomes"].AsFields()) {
                if (amount.AsInt32() > 0 && Change({{"operation", "/v1/inventory/tome/use"},
                                                    {"unitId", squad.id},
                                                    {"slotIdx", static_cast<int>(slot)},
                                                    {"tomeId", tome}}))
                    break;
            }
            Refresh();
        }
    }
    ChooseArmy();
}

// --- Artifacts

/// One in each slot that is open, bought if need be.
void SensiblePlayer::CarryArtifacts() {
    const MetaDataObject& rules = *m_game.definitions;
    const auto isOwned = [](const Document& artifact) {
        return artifact["amount"].AsInt32() + artifact["level"].AsInt32() + artifact["tier"].AsInt32() > 0;
    };
    const auto carry = [&] {
        m_artifacts.clear();
        for (const auto& slot : rules.artifactSlotConfig->artifactSlots) {
            if (Rank() < slot->unlockRank) continue;
            for (const Document& artifact : m_self["resources"]["artifacts"].AsArray()) {
                const std::string id = artifact["artifactId"].AsText();
                const auto kind =
                    std::ranges::find(rules.artifacts, id, &Artifacts::ArtifactItemMetaData::artifactId);
                if (!isOwned(artifact) ||
                    std::ranges::count(slot->compatibleRarities, (*kind)->rarity) == 0 ||
                    std::ranges::count(m_artifacts, id, &Artifacts::ArtifactInventoryItem::artifactId) > 0)
                    continue;
                auto* carried =
                    Corbeline::DataObject::FromBytes<Artifacts::ArtifactInventoryItem>(WriteBson(artifact));
                carried->slot = static_cast<int>(&slot - rules.artifactSlotConfig->artifactSlots.data());
                m_artifacts.emplace_back(carried);
                break;
            }
        }
    };
    carry();
    const Document shop = Ask("/v1/shop");
    for (const Document& block : shop["wagonShop"].AsArray()) {
        if (block["identifier"].AsText() != "directArtifactOffers") continue;
        for (const Document& item : block["items"].AsArray()) {
            const std::string id = item["content"][0]["name"].AsText();
            const auto& owned = m_self["resources"]["artifacts"].AsArray();
            const bool isNew = std::ranges::none_of(owned, [&](const Document& artifact) {
                return artifact["artifactId"].AsText() == id && isOwned(artifact);
            });
            const size_t before = m_artifacts.size();
            if (!isNew || item["currency"].AsText() != "coins" || item["price"].AsInt32() > Coins() ||
                before >= rules.artifactSlotConfig->artifactSlots.size() ||
                Rank() < rules.artifactSlotConfig->artifactSlots[before]->unlockRank)
                continue;
            Buy(item["identifier"].AsText());
            Refresh();
            carry();
        }
    }
}

/// With what there is, and with gold that no unit needs.
bool SensiblePlayer::ImproveArtifacts() {
    bool isBetter = false;
    for (const Document& artifact : m_self["resources"]["artifacts"].AsArray()) {
        const std::string id = artifact["artifactId"].AsText();
        isBetter |= Try("/v1/artifact/levelup?artifactId=" + id +
                        "&level=" + std::to_string(artifact["level"].AsInt32() + 1)) ||
                    Try("/v1/artifact/tierupWithPrismatic?artifactId=" + id +
                        "&tier=" + std::to_string(artifact["tier"].AsInt32() + 1));
    }
    if (!isBetter && Coins() >= 2 * kArtifactPrice && !m_artifacts.empty()) {
        const auto weakest = std::ranges::min_element(
            m_artifacts, {}, [](const auto& artifact) { return std::pair(artifact->tier, artifact->level); });
        const std::string id = (*weakest)->artifactId;
        const auto kind = std::ranges::find(m_game.definitions->artifacts, id,
                                            &Artifacts::ArtifactItemMetaData::artifactId);
        std::string copy = "artifact" + id;
        copy[8] = static_cast<char>(std::toupper(copy[8]));
        isBetter =
            Buy((*weakest)->level < ItemKinds::MAX_ARTIFACT_LEVEL_PER_TIER ? (*kind)->levelColor + "Fragments"
                                                                           : copy);
    }
    Refresh();
    CarryArtifacts();
    return isBetter;
}

}  // namespace Brindlemark
