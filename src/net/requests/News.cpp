/*
 * Fetches news, reports the last news seen and picks the popup to show. The dates sent to the
 * server go as BSON under releaseTime.
 */
#include "data/News.h"

#include "base/Document.h"
#include "net/Requests.h"
#include "net/ServerUrls.h"

using namespace Corbeline;

namespace Brindlemark::Data {

HttpC* MessageCenterDataObject::Get(RecordCallback<MessageCenterDataObject> ok) {
    const auto read = [ok](HttpC* request) {
        auto* center = AnswerOf<MessageCenterDataObject>(request);
        // An unreadable answer becomes an empty center, so the callback gets an object either way.
        ok(center ? center : New<MessageCenterDataObject>());
    };
    return GET(EndpointURL(ServerUrls::NEWS), {ok.Target(), read});
}

HttpC* MessageCenterDataObject::GetMore(const DateTime& fromDate, const RequestCallbacks& callbacks) {
    return POST(EndpointURL(ServerUrls::NEWS_GET_MORE), WriteBson({{"releaseTime", fromDate}}), callbacks.ok,
                FailuresOf(callbacks));
}

HttpC* MessageCenterDataObject::SendLastSeenNews(const DateTime& timeStamp) {
    return POST(EndpointURL(ServerUrls::NEWS_SEEN_SET), WriteBson({{"releaseTime", timeStamp}}), {});
}

MessageDataObject* MessageCenterDataObject::GetLatestUnreadPopupMessage(
    const DateTime& lastRead, const std::vector<Ref<MessageDataObject>>& messages) {
    MessageDataObject* latest = nullptr;
    for (const Ref<MessageDataObject>& message : messages) {
        // The bar rises with each find. With lastRead at 5 and popups at 7, 9 and 9, the first 9
        // wins; if nothing is newer than 5, the result is null.
        if (message->popup && message->releaseTime > (latest ? latest->releaseTime : lastRead))
            latest = message;
    }
    return latest;
}

}  // namespace Brindlemark::Data
