#include "backend/storage/Records.h"

#include <algorithm>

#include "base/Crypto.h"
#include "base/Text.h"
#include "data/Members.h"

namespace Backend {

RECORD_MEMBERS(RankedMatch, DataObject, id, opponent, hasBegun, result, hasExtraGold)
RECORD_MEMBERS(ServedFile, DataObject, md5, version)
RECORD_MEMBERS(StorePurchase, DataObject, productId, transactionId, item, block, goods, nextOffer)
RECORD_MEMBERS(Account, DataObject, player, earlierSession, otherDevices, changedAt, day, countedDay, seed,
               match, finishedMatch, lastOpponent, begunAt, wasAskedForReview, acceptedTerms, manaSince,
               leftBattle, campChests, paidEncounter, purchases, directOffers, foundOffer, searches,
               hasFought, storePurchases, claimTimes, seenOffers, hunt, huntBattle, skirmish, skirmishBattle,
               skirmishBattleWeek, skirmishPrize, leftSeasons, leftSeason, leftQuests, leftHunt, leftSkirmish,
               leftRunes, beganAsBeginner, tutorialResult, lessonChests, seasonRatings, clanRaid, worldRaid,
               leftClanRaid, leftWorldRaid, worldRaidScore, reminded, socialPerson, readSupportMessages,
               battles, toldAchievements, pushTokens)
RECORD_MEMBERS(TutorialResult, DataObject, battle, response)
RECORD_MEMBERS(LeftSeason, DataObject, data, points, pathIndex, claimedSteps, claimedLeagues, record,
               ratingChange)
RECORD_MEMBERS(LeftQuests, DataObject, period, quests, points, claimedChests)
RECORD_MEMBERS(LeftRunes, DataObject, commander, runes)
RECORD_MEMBERS(PlayerEntry, DataObject, name, tag, rating, season, seasonRatings)
RECORD_MEMBERS(Commons, DataObject, files, lastPlayer, day, days, copies, copyDay, hasLost)
RECORD_MEMBERS(LostAccount, DataObject, copy, unread)
RECORD_MEMBERS(RaidProgress, DataObject, encounter, start, end, clan, starRating, results, isFighting,
               wasClaimed, hasMovedScore)
RECORD_MEMBERS(PushDevice, DataObject, player)
RECORD_MEMBERS(SocialLogin, DataObject, person, permissions)
RECORD_MEMBERS(SocialLink, DataObject, player)
RECORD_MEMBERS(SupportCase, DataObject, details, steps)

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

bool Account::LetsIn(std::string_view session) const {
    return IsOpenTo(session) || std::ranges::count(otherDevices, session) > 0;
}

void Account::BeginSession(const std::string& shown) {
    constexpr size_t kMostDevices = 5;
    const std::string last = std::exchange(player->sessionId, NewSession(player->playerId));
    // The one that the game has shown stays good, since it may never hear of the new one.
    earlierSession = LetsIn(shown) ? shown : last;
    std::erase(otherDevices, shown);
    if (last != earlierSession) otherDevices.push_back(last);
    if (otherDevices.size() > kMostDevices) otherDevices.erase(otherDevices.begin());
}

std::string NewSession(std::string_view playerId) {
    return std::string(playerId) + "." + NewGuid();
}

std::string PlayerOf(std::string_view session) {
    return std::string(session.substr(0, std::min(session.rfind('.'), session.size())));
}

}  // namespace Backend
