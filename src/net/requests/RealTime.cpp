/*
 * Requests a messaging token, exhibition battles and friendly matches. The token and the
 * exhibition battles are parsed by ReadAnswer before the caller sees them, while a friendly match
 * hands over the raw request. The friendly match is also the one that queues, under the bundle
 * manager's tags.
 */
#include "data/RealTime.h"

#include "net/RequestBundleManager.h"
#include "net/Requests.h"
#include "net/ServerUrls.h"

using namespace Corbeline;

namespace Brindlemark::Data {

HttpC* MessagingToken::GetMessagingToken(RecordCallback<MessagingToken> okCallback) {
    // Takes no callback for failure or error, so the caller hears from this method just through
    // okCallback.
    return GET(EndpointURL(ServerUrls::MESSAGING_TOKEN), ReadAnswer(std::move(okCallback)));
}

}  // namespace Brindlemark::Data

namespace Brindlemark {

HttpC* ExhibitionBattleDataObject::GetExhibitionBattle(std::string_view left, std::string_view right,
                                                       Callback ok, ErrorCallback error) {
    // The caller's second callback is set for errors, not for failures; the two are separate
    // options. The other exhibition requests do the same.
    return GET(EndpointURL(ServerUrls::EXHIBITION_BATTLE, {{"left", left}, {"right", right}}),
               ReadAnswer(std::move(ok)), {.errorCallback = std::move(error)});
}

HttpC* ExhibitionBattleDataObject::GetExhibitionBattleWithArmySlots(std::string_view left, int leftSlot,
                                                                    std::string_view right, int rightSlot,
                                                                    Callback ok, ErrorCallback error) {
    // Slots go beside the player they belong to, so left and leftSlot must be swapped together if
    // the sides are.
    return GET(
        EndpointURL(ServerUrls::EXHIBITION_BATTLE_WITH_SLOTS,
                    {{"left", left}, {"leftSlot", leftSlot}, {"right", right}, {"rightSlot", rightSlot}}),
        ReadAnswer(std::move(ok)), {.errorCallback = std::move(error)});
}

HttpC* ExhibitionRaidBattleDataObject::GetExhibitionRaidBattle(std::string_view playerId,
                                                               std::string_view raidArmySlot,
                                                               std::string_view encounterId, Callback ok,
                                                               ErrorCallback error) {
    // The slot is text here, whereas the battle between two players takes its slots as numbers.
    return GET(EndpointURL(ServerUrls::EXHIBITION_RAID, {{"playerId", playerId},
                                                         {"raidArmySlot", raidArmySlot},
                                                         {"raidEncounterId", encounterId}}),
               ReadAnswer(std::move(ok)), {.errorCallback = std::move(error)});
}

HttpC* FriendlyMatchServerRequests::RequestAFriendlyMatchFromServer(std::string_view opponentId,
                                                                    const RequestCallbacks& callbacks) {
    // Follows the same queueing rule as the hunt search and passes on the caller's failure
    // callbacks.
    return GET(EndpointURL(ServerUrls::FRIENDLY_MATCH, {{"opponentId", opponentId}}), callbacks.ok,
               FailuresOf(callbacks, RequestBundleManager::kTag, RequestBundleManager::kQueueTags));
}

}  // namespace Brindlemark
