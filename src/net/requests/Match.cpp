/*
 * Sends the requests around a match: searching for an opponent, telling the server that a ranked
 * match begins, and handing in the result. Searches that bring just a success callback go through
 * Search and queue under the bundle manager's tags, while results use ResultOptions and wait for
 * everything. Ranked, random and saga results also pass through UnsentResult::Keep. Saga calls
 * name their encounter by region, chapter and index, which EncounterURL puts into the address.
 */
#include "data/Match.h"

#include "data/Saga.h"
#include "net/RequestBundleManager.h"
#include "net/Requests.h"
#include "net/ServerUrls.h"
#include "net/UnsentResult.h"

using namespace Corbeline;

namespace Brindlemark::Data {

// Takes no failure callbacks. A caller that has them builds its options with FailuresOf, as
// GetHuntMatchmaking does with the same tags.
static HttpC* Search(URL* url, HttpCallback ok) {
    return GET(url, std::move(ok),
               {.tag = RequestBundleManager::kTag, .queueTags = RequestBundleManager::kQueueTags});
}

/// Results wait for all other requests.
static RequestOptions ResultOptions() {
    return {.tag = RequestBundleManager::kTag, .queueTags = {"All"}};
}

HttpC* MatchStartDataObject::GetRankedMatchmaking(HttpCallback ok, bool mayOffer) const {
    URL* url = EndpointURL(ServerUrls::MATCH_RANKED, {{"autoRoll", m_autoRolling}});
    // The clan and the refusal of offers are sent just when they apply. With no clan and mayOffer
    // true, the address carries autoRoll alone.
    if (!currentClientClan.empty()) url->AddParameter("currentClientClan", currentClientClan);
    if (!mayOffer) url->AddParameter("rollOffer", false);
    return Search(url, std::move(ok));
}

HttpC* MatchStartDataObject::GetHuntMatchmaking(const RequestCallbacks& callbacks,
                                                std::string_view contractId, int huntId, bool autoRolling) {
    // The flag is called autoSpin here but autoRoll in the ranked search, so the two keys are not
    // interchangeable.
    return GET(EndpointURL(ServerUrls::MATCH_HUNT,
                           {{"contractId", contractId}, {"huntId", huntId}, {"autoSpin", autoRolling}}),
               callbacks.ok,
               FailuresOf(callbacks, RequestBundleManager::kTag, RequestBundleManager::kQueueTags));
}

HttpC* MatchStartDataObject::GetFtueMatchmaking(HttpCallback ok, int intArmyIndex, int rank) {
    return Search(EndpointURL(ServerUrls::MATCH_FTUE, {{"index", intArmyIndex}, {"rank", rank}}),
                  std::move(ok));
}

void MatchStartDataObject::TellBegin() const {
    // Reads match->id, so match must be set. The empty error callback lets an error pass without
    // interrupting the battle, while a failure goes to FailureBeforeResult.
    GET(EndpointURL(ServerUrls::MATCH_RANKED_BEGIN, {{"id", match->id.Value()}}), {},
        {.failCallback = &FailureBeforeResult, .errorCallback = +[] {}});
}

HttpC* MatchStartDataObject::SendToServer(HttpCallback ok) const {
    // The ranked flag picks the endpoint, and the whole match is the body in both cases.
    return UnsentResult::Keep(
        POST(EndpointURL(ranked ? ServerUrls::MATCH_RANKED_CLAIMABLE : ServerUrls::MATCH_RANDOM),
             match->ToBSON(), std::move(ok), ResultOptions()));
}

HttpC* MatchStartDataObject::SendToServerFtue(HttpCallback ok, int intArmyIndex, int rank) {
    // Index and rank stand in for the match here: there is no body, and the request is not given
    // to UnsentResult.
    return GET(EndpointURL(ServerUrls::MATCH_FTUE_COMPLETE, {{"index", intArmyIndex}, {"rank", rank}}),
               std::move(ok), ResultOptions());
}

HttpC* MatchStartDataObject::AdResultRewardMultiply(const RequestCallbacks& callbacks) const {
    // Queues like a result, behind everything else, but reports failures to the caller's
    // callbacks.
    return POST(EndpointURL(ServerUrls::AD_RESULT_REWARD), match->ToBSON(), callbacks.ok,
                FailuresOf(callbacks, RequestBundleManager::kTag, {"All"}));
}

// --- The saga

static URL* EncounterURL(std::string_view endpoint, const SagaPosition& position) {
    return EndpointURL(
        endpoint, {{"region", position.region}, {"chapter", position.chapter}, {"index", position.index}});
}

HttpC* SagaMatchStartDataObject::GetSagaMatchmaking(HttpCallback ok, const SagaPosition& position) {
    return Search(EncounterURL(ServerUrls::MATCH_SAGA, position), std::move(ok));
}

HttpC* SagaMatchStartDataObject::StartSagaBattle(HttpCallback ok, const SagaPosition& position,
                                                 const Payment& payment) {
    URL* url = EncounterURL(ServerUrls::MATCH_SAGA_START_BATTLE, position);
    // The four payment values are sent even when zero or false.
    url->AddParameter("energyUsed", payment.energy);
    url->AddParameter("ads", payment.ads);
    url->AddParameter("useGems", payment.useGems);
    url->AddParameter("usedGemIndex", payment.usedGemIndex);
    return Search(url, std::move(ok));
}

HttpC* SagaMatchStartDataObject::SendToServerSaga(HttpCallback ok, const SagaPosition& position,
                                                  std::string_view result, int enemiesKilledDuringMatch) {
    URL* url = EncounterURL(ServerUrls::COMPLETE_MATCH_SAGA, position);
    url->AddParameter("matchResult", result);
    url->AddParameter("enemiesKilled", enemiesKilledDuringMatch);
    // Unlike the ranked result, this one travels entirely in the address, yet it is kept in the
    // same way.
    return UnsentResult::Keep(GET(url, std::move(ok), ResultOptions()));
}

}  // namespace Brindlemark::Data
