#include "data/Events.h"

#include "data/Level.h"
#include "net/Requests.h"
#include "net/ServerUrls.h"

using namespace Corbeline;

namespace Brindlemark::Data {

static const HttpTags kMatchTags = {"raid", "gacha", "resource"};

static RequestOptions EventOptions() {
    return {.tag = "resource", .queueTags = {"resource", "skirmish"}};
}

HttpC* EventListDataObject::GetFromServer(HttpCallback ok) {
    return GET(EndpointURL(ServerUrls::GET_EVENT_DATAS), std::move(ok), EventOptions());
}

HttpC* SkirmishEventDataObject::UnlockDay(int index, HttpCallback ok) {
    return GET(EndpointURL(ServerUrls::SKIRMISH_UNLOCK, {{"day", index}}), std::move(ok), EventOptions());
}

HttpC* SkirmishMatchDataObject::GetSkirmish(int day, const EventLevelUpdateData& skirmishLevelList,
                                            HttpCallback ok) {
    return POST(EndpointURL(ServerUrls::MATCH_SKIRMISH_OPPONENTS, {{"day", day}}), skirmishLevelList.ToBSON(),
                std::move(ok), {.tag = "resource", .queueTags = kMatchTags});
}

HttpC* SkirmishMatchDataObject::Complete(int day, int enemiesKilledDuringMatch, HttpCallback ok) {
    return GET(EndpointURL(ServerUrls::MATCH_SKIRMISH_COMPLETE,
                           {{"day", day}, {"enemiesKilled", enemiesKilledDuringMatch}}),
               std::move(ok), {.tag = "skirmish", .queueTags = {"resource", "skirmish"}});
}

HttpC* SkirmishMatchDataObject::SendResultForIndividualSkirmishBattleThatDidNotResultInWinningTheWholeEvent(
    int day, int enemiesKilledDuringMatch, HttpCallback ok) {
    return GET(EndpointURL(ServerUrls::COMPLETE_INDIVIDUAL_SKIRMISH_MATCH,
                           {{"day", day}, {"enemiesKilled", enemiesKilledDuringMatch}}),
               std::move(ok), {.tag = "resource", .queueTags = kMatchTags});
}

}  // namespace Brindlemark::Data
