#include "data/News.h"

#include "data/Members.h"
#include "framework/ServerTime.h"

namespace Brindlemark::Data {

RECORD_MEMBERS(ImageDataObject, DataObject, id, name, uri, width, height, loadingBackgroundColorHex, maxWidth,
               alignment, linkUri)
RECORD_MEMBERS(LinkDataObject, DataObject, uri, text)
RECORD_MEMBERS(MessageBlockDataObject, DataObject, text, header, image, link)
RECORD_MEMBERS(MessageDataObject, DataObject, id, releaseTime, live, sticky, popup, bannerImage, bannerText,
               content, link)
RECORD_MEMBERS(MessageCenterDataObject, DataObject, messages)
RECORD_MEMBERS(OlderMessages, DataObject, data)

}  // namespace Brindlemark::Data

RECORD_MEMBERS(LobbyDataObject, Corbeline::DataObject, live, sticky, endTime, bannerImage, bannerText,
               sequenceNo, section, redirectionLink)

int LobbyDataObject::SecondsLeftEventStart() const {
    return Corbeline::ServerTime::SecondsLeft(endTime);
}
