/*
 * Fetches the metagame data, saves the raw answer, and hands the parsed object with the caller's
 * checksum to the callback.
 */
#include "data/Metagame.h"

#include "net/Requests.h"
#include "net/ServerUrls.h"

using namespace Corbeline;

namespace Brindlemark::Data {

HttpC* MetaDataObject::GetFromServer(RecordCallback<MetaDataObject> okCallback, const std::string& checkSum) {
    const auto keep = [okCallback, checkSum](HttpC* c) {
        // Saving comes before parsing, so it happens even when the callback gets null.
        Save(c->request->Body());
        auto* meta = FromBytes<MetaDataObject>(c->request->Body());
        if (meta) meta->checkSum = checkSum;
        okCallback(meta);
    };
    return GET(EndpointURL(ServerUrls::METAGAME), {okCallback.Target(), keep});
}

}  // namespace Brindlemark::Data
