#include "data/Gacha.h"

#include "framework/EventS.h"
#include "net/Requests.h"
#include "net/ServerUrls.h"

using namespace Corbeline;

namespace Brindlemark::Data {

static HttpC* ChangeSlot(URL* url, HttpCallback ok) {
    return GET(url, std::move(ok), {.tag = "gacha", .queueTags = {"gacha", "resource"}});
}

HttpC* GachaSlotDataObject::StartTimer(HttpCallback ok) const {
    return ChangeSlot(EndpointURL(ServerUrls::GACHA_TIMER_START, {{"id", id}}), std::move(ok));
}

HttpC* GachaSlotDataObject::SkipTimer(HttpCallback ok, int gems) const {
    return ChangeSlot(EndpointURL(ServerUrls::GACHA_TIMER_SKIP, {{"id", id}, {"gems", gems}}), std::move(ok));
}

HttpC* GachaSlotDataObject::AdGachaReduceTimer(HttpCallback ok, int timerReductionInMins) const {
    return ChangeSlot(EndpointURL(ServerUrls::AD_GACHA_TIMER_SKIP,
                                  {{"id", id}, {"timerReductionInMins", timerReductionInMins}}),
                      std::move(ok));
}

HttpC* GachaSlotDataObject::Claim(HttpCallback ok) const {
    EventS::SendEventImmidiately(EVENT_SOURCE, CLAIMABLE_COUNT_CHANGED);
    return ChangeSlot(EndpointURL(ServerUrls::GACHA_SLOT_CLAIM, {{"id", id}}), std::move(ok));
}

HttpC* GachaSlotList::Get(RecordCallback<GachaSlotList> ok) {
    const auto read = [ok](HttpC* c) {
        auto* slots = FromBytes<GachaSlotList>(c->request->Body());
        ok(slots ? slots : New<GachaSlotList>());
    };
    return GET(EndpointURL(ServerUrls::GACHA_SLOT_LIST), {ok.Target(), read});
}

}  // namespace Brindlemark::Data
