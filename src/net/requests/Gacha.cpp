#include "data/Gacha.h"

#include "framework/EventS.h"
#include "net/Requests.h"
#include "net/ServerUrls.h"

using namespace Corbeline;

namespace Brindlemark::Data {

static HttpC* ChangeSlot(URL* url, const RequestCallbacks& callbacks) {
    return GET(url, callbacks.ok, FailuresOf(callbacks, "gacha", {"gacha", "resource"}));
}

HttpC* GachaSlotDataObject::StartTimer(const Callbacks& callbacks) const {
    return ChangeSlot(EndpointURL(ServerUrls::GACHA_TIMER_START, {{"id", id}}), callbacks);
}

HttpC* GachaSlotDataObject::SkipTimer(const Callbacks& callbacks, int gems) const {
    return ChangeSlot(EndpointURL(ServerUrls::GACHA_TIMER_SKIP, {{"id", id}, {"gems", gems}}), callbacks);
}

HttpC* GachaSlotDataObject::AdGachaReduceTimer(const Callbacks& callbacks, int timerReductionInMins) const {
    return ChangeSlot(EndpointURL(ServerUrls::AD_GACHA_TIMER_SKIP,
                                  {{"id", id}, {"timerReductionInMins", timerReductionInMins}}),
                      callbacks);
}

HttpC* GachaSlotDataObject::Claim(const Callbacks& callbacks) const {
    EventS::SendEventImmidiately(EVENT_SOURCE, CLAIMABLE_COUNT_CHANGED);
    return ChangeSlot(EndpointURL(ServerUrls::GACHA_SLOT_CLAIM, {{"id", id}}), callbacks);
}

HttpC* GachaSlotList::Get(RecordCallback<GachaSlotList> ok) {
    const auto read = [ok](HttpC* c) {
        auto* slots = FromBytes<GachaSlotList>(c->request->Body());
        ok(slots ? slots : New<GachaSlotList>());
    };
    return GET(EndpointURL(ServerUrls::GACHA_SLOT_LIST), {ok.Target(), read});
}

}  // namespace Brindlemark::Data
