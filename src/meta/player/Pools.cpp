#include "common/BmState.h"
#include "common/Economy.h"
#include "data/GameConfig.h"
#include "framework/EventS.h"
#include "framework/HttpS.h"
#include "framework/Main.h"
#include "framework/ServerTime.h"
#include "meta/player/PlayerInventoryData.h"
#include "net/Requests.h"

// What gathers in the camp, and how it is claimed.

namespace Brindlemark {

using Data::PlayerData;
using Data::PlayerResources;

namespace {

/// Whole ticks since a time in milliseconds.
int64_t TicksSince(int64_t lastClaim, int64_t secondsPerTick) {
    return secondsPerTick > 0 ? (Corbeline::ServerTime::Epoch() - lastClaim) / (secondsPerTick * 1000) : 0;
}

}  // namespace

int PlayerInventoryData::GetCurrentGold() const {
    const Data::PlayerData& player = *m_playerData;
    const double multiplier = Economy::GetGoldMultiplierForRank(player.rank);
    const auto times = [&](int64_t amount) {
        return static_cast<int64_t>(static_cast<double>(amount) * multiplier);
    };
    const int64_t accrued = times(TicksSince(player.lastGoldPileClaim, Economy::GetGoldTickRate()));
    const int64_t full = std::min<int64_t>(accrued + player.goldPile, Economy::GetMaxGoldPile(player.rank));
    const int64_t allowed = times(player.goldPoolLeft) + player.goldPile;
    return static_cast<int>(std::max<int64_t>(std::min(full, allowed), 0));
}

int PlayerInventoryData::GetCurrentBonusRP() const {
    const Data::PlayerData& player = *m_playerData;
    const int64_t pool =
        TicksSince(player.lastBRPoolClaim, Economy::GetBrpTickRate()) + player.bonusRankPointsPool;
    return static_cast<int>(std::clamp<int64_t>(pool, 0, std::max(Economy::GetMaxRPPile(), 0)));
}

int PlayerInventoryData::GetCurrentAutoRollPoolAmount() const {
    const int64_t lastClaim = m_playerData->lastAutoRollClaim;
    if (lastClaim == 0) return Economy::GetInitialAutoRollPile();
    return static_cast<int>(std::min<int64_t>(Economy::GetMaxAutoRollPile(),
                                              TicksSince(lastClaim, Economy::GetAutoRollTickRate())));
}

int PlayerInventoryData::GetCurrentAutoRollClaimableAmount() const {
    const int room = Economy::GetMaxAutoRollResourceAmount() - m_autoRolls->GetCurrentValue();
    return room <= 0 ? 0 : std::min(GetCurrentAutoRollPoolAmount(), room);
}

void PlayerInventoryData::ResetLastGoldClaimed() {
    m_playerData->lastGoldPileClaim = Corbeline::ServerTime::Epoch();
    m_playerData->goldPile = 0;
}

void PlayerInventoryData::ResetLastRPClaimed() {
    m_playerData->lastBRPoolClaim = Corbeline::ServerTime::Epoch();
    m_playerData->bonusRankPointsPool = 0;
}

void PlayerInventoryData::ResetLastAutoRollsClaimed() {
    const int64_t kept = GetCurrentAutoRollPoolAmount() - GetCurrentAutoRollClaimableAmount();
    m_playerData->lastAutoRollClaim =
        Corbeline::ServerTime::Epoch() - kept * Economy::GetAutoRollTickRate() * 1000;
}

// --- Claims

void PlayerInventoryData::Claimed(HttpC* c, Copy copy, bool PoolClaims::* flag) {
    this->*flag = false;
    const auto* answer = Corbeline::AnswerOf<PlayerData>(c);
    if (!answer || !answer->resources) return;
    copy(*m_playerData, *answer);
    if (auto* screens = Main::m_currentGame->GetActiveStateOfType<SharesPlayerData>())
        screens->SetPlayerData(m_playerData);
    else
        ResourcesSync();
}

static void CopyGold(PlayerData& own, const PlayerData& answer) {
    own.goldPoolLeft = answer.goldPoolLeft;
    own.lastGoldPileClaim = answer.lastGoldPileClaim;
    own.goldPile = answer.goldPile;
    own.resources->coins = answer.resources->coins;
}

void PlayerInventoryData::ClaimGold(int amount) {
    AddToResources(PlayerResources::RESOURCE_GOLD, amount);
    PlayerData::SendGoldPileClaim(
        amount, {.ok = {this, [this](HttpC* c) {
                            Claimed(c, &CopyGold, &PoolClaims::m_goldClaimInProgress);
                            EventS::SendEventImmidiately(GOLD_WAGON_EVENT_SOURCE,
                                                         GOLD_WAGON_STATE_CHANGED_EVENT, std::string());
                        }}});
}

void PlayerInventoryData::ClaimAdGold(int amount) {
    const Copy copy = [](PlayerData& own, const PlayerData& answer) {
        CopyGold(own, answer);
        own.playerAdPlacement = answer.playerAdPlacement;
    };
    AddToResources(PlayerResources::RESOURCE_GOLD, amount);
    PlayerData::SendAdGoldClaim(amount, {.ok = {this, [this, copy](HttpC* c) {
                                                    Claimed(c, copy, &PoolClaims::m_goldClaimInProgress);
                                                    EventS::SendEventImmidiately(
                                                        GOLD_WAGON_EVENT_SOURCE,
                                                        GOLD_WAGON_STATE_CHANGED_EVENT, std::string());
                                                }}});
}

void PlayerInventoryData::ClaimBonusRP(int amount) {
    const Copy copy = [](PlayerData& own, const PlayerData& answer) {
        own.bonusRankPointsPool = answer.bonusRankPointsPool;
        own.lastBRPoolClaim = answer.lastBRPoolClaim;
        own.resources->bonusRP = answer.resources->bonusRP;
    };
    m_bonusRpClaimInProgress = true;
    AddToResources(PlayerResources::RESOURCE_BONUSRP, amount);
    PlayerData::SendBRPClaim(
        amount,
        {.ok = {this, [this, copy](HttpC* c) { Claimed(c, copy, &PoolClaims::m_bonusRpClaimInProgress); }}});
}

void PlayerInventoryData::ClaimAutoRoll(int amount) {
    const Copy copy = [](PlayerData& own, const PlayerData& answer) {
        own.lastAutoRollClaim = answer.lastAutoRollClaim;
        own.resources->autoRolls = answer.resources->autoRolls;
    };
    AddToResources(PlayerResources::RESOURCE_AUTOROLLS, amount);
    PlayerData::SendAutoRollClaim(
        {.ok = {this, [this, copy](HttpC* c) { Claimed(c, copy, &PoolClaims::m_autorollClaimInProgress); }}});
}

}  // namespace Brindlemark
