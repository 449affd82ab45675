#include "data/Events.h"

#include "data/Level.h"
#include "net/Requests.h"
#include "net/ServerUrls.h"
#include "net/UnsentResult.h"

using namespace Corbeline;

namespace Brindlemark::Data {

static const HttpTags kMatchTags = {"raid", "gacha", "resource"};

static RequestOptions EventOptions() {
    return {.tag = "resource", .queueTags = {"resource", "skirmish"}};
}

HttpC* EventListDataObject::GetFromServer(HttpCallback ok) {
    return GET(EndpointURL(ServerUrls::GET_EVENT_DATAS), std::move(ok), EventOptions());
}

HttpC* SkirmishEventDataObject::UnlockDay(int index, const RequestCallbacks& callbacks) {
    return GET(EndpointURL(ServerUrls::SKIRMISH_UNLOCK, {{"day", index}}), callbacks.ok,
               FailuresOf(callbacks, "resource", {"resource", "skirmish"}));
}

HttpC* SkirmishMatchDataObject::GetSkirmish(int day, const EventLevelUpdateData& skirmishLevelList,
                                            const RequestCallbacks& callbacks) {
    return POST(EndpointURL(ServerUrls::MATCH_SKIRMISH_OPPONENTS, {{"day", day}}), skirmishLevelList.ToBSON(),
                callbacks.ok, FailuresOf(callbacks, "resource", kMatchTags));
}

HttpC* SkirmishMatchDataObject::Complete(int day, int enemiesKilledDuringMatch,
                                         const RequestCallbacks& callbacks) {
    return UnsentResult::Keep(GET(EndpointURL(ServerUrls::MATCH_SKIRMISH_COMPLETE,
                                              {{"day", day}, {"enemiesKilled", enemiesKilledDuringMatch}}),
                                  callbacks.ok, FailuresOf(callbacks, "skirmish", {"resource", "skirmish"})));
}

HttpC* SkirmishMatchDataObject::SendResultForIndividualSkirmishBattleThatDidNotResultInWinningTheWholeEvent(
    int day, int enemiesKilledDuringMatch, HttpCallback ok) {
    return GET(EndpointURL(ServerUrls::COMPLETE_INDIVIDUAL_SKIRMISH_MATCH,
                           {{"day", day}, {"enemiesKilled", enemiesKilledDuringMatch}}),
               std::move(ok),
               {.failCallback = &FailureOutsideFights, .tag = "resource", .queueTags = kMatchTags});
}

// --- The hunt

HttpC* HuntContractDataObject::SkipCooldown(int huntId, int expectedPrice,
                                            const RequestCallbacks& callbacks) const {
    URL* url =
        EndpointURL(ServerUrls::HUNT_SKIP_COOLDOWN,
                    {{"huntId", huntId}, {"contractId", contractId}, {"currency", cooldownSkipCurrency}});
    url->AddParameter("expectedPrice", expectedPrice);
    return GET(url, callbacks.ok, FailuresOf(callbacks));
}

HttpC* HuntContractDataObject::ReRoll(int huntId, std::string_view currency,
                                      const RequestCallbacks& callbacks) const {
    return GET(EndpointURL(ServerUrls::HUNT_REROLL_CONTRACT,
                           {{"huntId", huntId}, {"contractId", contractId}, {"currency", currency}}),
               callbacks.ok, FailuresOf(callbacks));
}

HttpC* HuntBattleTriggerDataObject::SendHuntProgressesToServer(int huntId, std::string_view contractId,
                                                               int enemiesKilledDuringMatch,
                                                               const RequestCallbacks& callbacks) const {
    URL* url = EndpointURL(
        ServerUrls::HUNT_BATTLE_COMPLETE,
        {{"huntId", huntId}, {"contractId", contractId}, {"enemiesKilled", enemiesKilledDuringMatch}});
    return UnsentResult::Keep(POST(url, ToBSON(), callbacks.ok, FailuresOf(callbacks)));
}

}  // namespace Brindlemark::Data
