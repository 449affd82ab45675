#include "data/RealTime.h"

#include "net/Requests.h"
#include "net/ServerUrls.h"

using namespace Corbeline;

namespace Brindlemark::Data {

HttpC* MessagingToken::GetMessagingToken(RecordCallback<MessagingToken> okCallback) {
    return GET(EndpointURL(ServerUrls::MESSAGING_TOKEN), ReadAnswer(std::move(okCallback)));
}

}  // namespace Brindlemark::Data
