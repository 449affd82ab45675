/*
 * Gives out the share of players in each league from a cache that is refilled when it is too old,
 * and sends the claims of season rewards. The cache is shared by all callers, as the shares and
 * their time are static.
 */
#include "data/Season.h"

#include "base/Document.h"
#include "framework/HttpS.h"
#include "framework/ServerTime.h"
#include "net/Requests.h"
#include "net/ServerUrls.h"

using namespace Corbeline;

namespace Brindlemark {

void LeagueInfos::Get(Delegate<void(const Shares&)> known) {
    constexpr double kFresh = 15 * 60;
    const double now = ServerTime::EpochSecondsAsDouble();
    // A time of 0 means nothing was loaded yet. With s_time at 1000, the cache serves up to 1900
    // and a request goes out at 1901. The absolute value also refetches when the clock has jumped
    // far back.
    if (s_time > 0 && std::abs(now - s_time) <= kFresh) return known(s_shares);
    const HttpCallback ok = {known.Target(), [known](HttpC* c) {
                                 const std::optional<Document> answer = ReadBson(c->request->Body());
                                 // An unreadable answer leaves the cache untouched, and known is
                                 // not called.
                                 if (!answer) return;
                                 s_shares.Clear();
                                 for (const auto& [league, info] : answer->AsFields())
                                     s_shares[league] = static_cast<float>(info["topPercentage"].AsDouble());
                                 // The age counts from the arrival of the answer, not from the
                                 // request.
                                 s_time = ServerTime::EpochSecondsAsDouble();
                                 known(s_shares);
                             }};
    // Headers do without them.
    const ErrorCallback refused = {known.Target(), [] {}};
    GET(EndpointURL(ServerUrls::LEAGUE_INFOS), ok, {.errorCallback = refused});
}

}  // namespace Brindlemark

namespace Brindlemark::Data {

HttpC* ClaimSeasonRewardDataObject::Send(int rewardIndex, const RequestCallbacks& callbacks) {
    // No tag is given, so season claims are not queued with the other resource claims.
    return GET(EndpointURL(ServerUrls::CLAIM_SEASON_PATH_REWARD, {{"rewardIndex", rewardIndex}}),
               callbacks.ok, FailuresOf(callbacks));
}

HttpC* ClaimPreviousSeasonRewardsDataObject::GetFromServer(const RequestCallbacks& callbacks) {
    return GET(EndpointURL(ServerUrls::CLAIM_PREVIOUS_SEASON_REWARDS), callbacks.ok, FailuresOf(callbacks));
}

}  // namespace Brindlemark::Data
