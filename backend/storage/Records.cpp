#include "backend/storage/Records.h"

#include <algorithm>

#include "base/Crypto.h"
#include "base/Text.h"
#include "data/Members.h"

namespace Backend {

RECORD_MEMBERS(RankedMatch, DataObject, id, opponent, session, hasBegun, result, hasExtraGold)
RECORD_MEMBERS(ServedFile, DataObject, md5, version)
RECORD_MEMBERS(StorePurchase, DataObject, productId, transactionId, item, block, goods, nextOffer)
RECORD_MEMBERS(Account, DataObject, player, earlierSession, loginTime, changedAt, day, countedDay, seed,
               match, finishedMatch, lastOpponent, begunAt, wasAskedForReview, acceptedTerms, manaSince,
               leftBattle, campChests, paidEncounter, purchases, directOffers, foundOffer, searches,
               hasFought, storePurchases, claimTimes, seenOffers, hunt, huntBattle, skirmish, skirmishBattle,
               skirmishBattleWeek, skirmishPrize, leftSeasons, leftQuestPeriods, leftSeasonChests, leftHunts,
               leftSkirmishes, leftRunes, beganAsBeginner, tutorialResult, lessonChests, seasonRatings,
               clanRaid, worldRaid, leftClanRaids, leftWorldRaids, worldRaidScore, reminded, socialPerson,
               readSupportMessages, battles, toldAchievements, pushTokens, otherDevices, leftSeason,
               leftQuests, leftHunt, leftSkirmish, leftClanRaid, leftWorldRaid)
RECORD_MEMBERS(DeviceLogin, Corbeline::NoBase, shown, given)
RECORD_MEMBERS(Logins, DataObject, last)
RECORD_MEMBERS(TutorialResult, DataObject, battle, response)
RECORD_MEMBERS(LeftSeason, DataObject, data, points, pathIndex, claimedSteps, claimedLeagues, record,
               ratingChange)
RECORD_MEMBERS(LeftQuests, DataObject, period, quests, points, claimedChests)
RECORD_MEMBERS(LeftRunes, DataObject, commander, runes)
RECORD_MEMBERS(PlayerEntry, DataObject, name, tag, rating, season, seasonRatings)
RECORD_MEMBERS(Commons, DataObject, files, ownPlayer, lastPlayer, day, days, copies, copyDay, hasLostKey,
               sessionKey)
RECORD_MEMBERS(LostAccount, DataObject, copy, unread, isOld)
RECORD_MEMBERS(RaidProgress, DataObject, encounter, start, end, clan, starRating, results, isFighting,
               wasClaimed, hasMovedScore)
RECORD_MEMBERS(PushDevice, DataObject, player)
RECORD_MEMBERS(SocialLogin, DataObject, person, permissions)
RECORD_MEMBERS(SocialLink, DataObject, player)
RECORD_MEMBERS(SupportCase, DataObject, details, steps)

bool IsIdle(const LeftSeason& season) {
    return season.points == 0 && !season.data->seasonPass;
}

bool IsIdle(const LeftQuests& left) {
    return std::ranges::all_of(left.quests, [](const auto& quest) { return quest->currentAmount == 0; });
}

bool IsIdle(const Brindlemark::Data::PlayerHuntDataObject& hunt) {
    return hunt.town == 0 && hunt.townProgress == 0 &&
           std::ranges::all_of(hunt.contracts, [](const auto& contract) { return contract->amount == 0; });
}

bool IsIdle(const Brindlemark::Data::SkirmishEventDataObject& skirmish) {
    return skirmish.completedChallenges.empty() && skirmish.unlockedChallenges.empty();
}

bool IsIdle(const RaidProgress& raid) {
    return raid.wasClaimed;
}

DataObject* Account::MakeEntry() const {
    PlayerEntry* entry = New<PlayerEntry>();
    if (!player) return entry;
    entry->name = ToLower(player->name);
    entry->tag = ToLower(player->tag);
    entry->rating = player->mmr;
    entry->season = player->seasonData ? player->seasonData->currentSeason : 0;
    entry->seasonRatings = seasonRatings;
    return entry;
}

bool Account::IsOpenTo(std::string_view session) const {
    return !session.empty() && (session == player->sessionId || session == earlierSession);
}

void Account::BringUpToDate() {
    const auto takeOver = [](auto& left, auto& only, int64_t number) {
        if (only) Leave(left, static_cast<int>(number), std::exchange(only, nullptr));
    };
    takeOver(leftSeasons, leftSeason, leftSeason ? leftSeason->data->currentSeason : 0);
    takeOver(leftHunts, leftHunt, leftHunt ? leftHunt->huntId : 0);
    takeOver(leftSkirmishes, leftSkirmish, leftSkirmish ? leftSkirmish->identifier : 0);
    takeOver(leftClanRaids, leftClanRaid, leftClanRaid ? leftClanRaid->encounter : 0);
    takeOver(leftWorldRaids, leftWorldRaid, leftWorldRaid ? leftWorldRaid->encounter : 0);
    for (auto& [type, quests] : leftQuests)
        takeOver(leftQuestPeriods[type], quests, quests ? quests->period : 0);
    leftQuests.Clear();
}

// --- Logins

Logins* Logins::Of(const Account& account) {
    Logins* logins = New<Logins>();
    std::vector<std::string> sessions = account.otherDevices;
    sessions.insert(sessions.end(), {account.earlierSession, account.player->sessionId});
    for (const std::string& session : sessions)
        if (!session.empty()) logins->last.push_back({"", session});
    return logins;
}

bool Logins::Know(std::string_view session) const {
    return !session.empty() && std::ranges::any_of(last, [&](const DeviceLogin& login) {
        return session == login.shown || session == login.given;
    });
}

static constexpr size_t kSignatureSize = 16;

static std::string Sign(const std::string& session, std::string_view key) {
    return session + HexText(DeriveKey(key, AsBytes(session), 1, kSignatureSize));
}

std::string NewSession(std::string_view playerId, std::string_view key) {
    return Sign(std::string(playerId) + "." + NewGuid(), key);
}

bool WasGiven(std::string_view session, std::string_view playerId, std::string_view key) {
    const size_t signature = 2 * kSignatureSize;
    return !key.empty() && session.size() > signature && PlayerOf(session) == playerId &&
           IsSameSecret(session, Sign(std::string(session.substr(0, session.size() - signature)), key));
}

std::string PlayerOf(std::string_view session) {
    return std::string(session.substr(0, std::min(session.rfind('.'), session.size())));
}

Account* LostAccount::Copy() const {
    Account* const copied = copy.IsNull() ? nullptr : FromBytes<Account>(WriteBson(copy));
    Account* const read = FromBytes<Account>(unread);
    return !copied || (read && read->changedAt >= copied->changedAt) ? read : copied;
}

}  // namespace Backend
