#pragma once

#include "data/Callbacks.h"
#include "data/DataObject.h"

namespace Brindlemark::Data {

using Corbeline::DataObject;

/// A picture on the web.
class ImageDataObject : public DataObject {
  public:
    RECORD(ImageDataObject)
    std::string id;
    std::string name;
    std::string uri;
    int width = 0;
    int height = 0;
    std::string loadingBackgroundColorHex;
    std::optional<float> maxWidth;
    std::optional<float> alignment;
    std::string linkUri;
};

/// A link with its text.
class LinkDataObject : public DataObject {
  public:
    RECORD(LinkDataObject)
    std::string uri;
    std::string text;
};

/// A part of a message: one of these.
class MessageBlockDataObject : public DataObject {
  public:
    RECORD(MessageBlockDataObject)
    NullableText text;
    NullableText header;
    Ref<ImageDataObject> image;
    Ref<LinkDataObject> link;
};

/// News for all players.
class MessageDataObject : public DataObject {
  public:
    RECORD(MessageDataObject)
    std::string id;
    DateTime releaseTime;
    bool live = false;
    bool sticky = false;  ///< stays at the top
    bool popup = false;   ///< may be shown in the lobby
    Ref<ImageDataObject> bannerImage;
    std::string bannerText;
    std::vector<Ref<MessageBlockDataObject>> content;
    Ref<LinkDataObject> link;
};

/// The latest news.
class MessageCenterDataObject : public DataObject {
  public:
    RECORD(MessageCenterDataObject)
    std::vector<Ref<MessageDataObject>> messages;

    /// An answer that can't be read brings none.
    static HttpC* Get(Corbeline::RecordCallback<MessageCenterDataObject> ok);
    /// Those that came out before that time.
    static HttpC* GetMore(const DateTime& fromDate, const Corbeline::RequestCallbacks& callbacks);
    /// What came out up to then is no news any more.
    static HttpC* SendLastSeenNews(const DateTime& timeStamp);
    /// The newest that may open by itself; none when there is none since then.
    static MessageDataObject* GetLatestUnreadPopupMessage(
        const DateTime& lastRead, const std::vector<Ref<MessageDataObject>>& messages);
};

/// The answer to MessageCenterDataObject::GetMore.
class OlderMessages : public DataObject {
  public:
    RECORD(OlderMessages)
    std::vector<Ref<MessageDataObject>> data;
};

}  // namespace Brindlemark::Data

/// A banner in the lobby that counts down to the end of an event or offer.
class LobbyDataObject : public Corbeline::DataObject {
  public:
    RECORD(LobbyDataObject)
    bool live = false;
    bool sticky = false;
    DateTime endTime;
    Ref<Brindlemark::Data::ImageDataObject> bannerImage;
    std::string bannerText;
    std::string sequenceNo;
    std::string section;  ///< "1" or "2"
    std::string redirectionLink;

    /// Seconds until the end, although its name says otherwise.
    int SecondsLeftEventStart() const;
};
