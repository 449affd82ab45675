/*
 * Translates between the connection's binary frames and the Protobuf messages of the Centrifugo
 * protocol. AnswerFrame replies to the commands that a game sends, and PushFrame wraps a text for
 * a channel without being asked. Both write replies with their length in front, so that one frame
 * can hold several.
 */
#include "backend/Messaging.h"

#include <google/protobuf/util/delimited_message_util.h>

#include <sstream>

#include "RealtimeMessages.pb.h"

using namespace Centrifugo::Messages;
using google::protobuf::io::ArrayInputStream;
using google::protobuf::util::ParseDelimitedFromZeroCopyStream;
using google::protobuf::util::SerializeDelimitedToOstream;

namespace Backend {

static Bytes ToBytes(const std::ostringstream& stream) {
    const std::string bytes = stream.str();
    return {bytes.begin(), bytes.end()};
}

Bytes PushFrame(const Message& message) {
    Publication publication;
    publication.set_data(message.text);
    Push push;
    push.set_type(PushType::PublicationPush);
    push.set_channel(message.channel);
    // Each layer goes into the next one as bytes: publication, push, reply. The reply gets no id,
    // because it answers no command.
    push.set_data(publication.SerializeAsString());
    Reply reply;
    reply.set_result(push.SerializeAsString());
    std::ostringstream frame;
    SerializeDelimitedToOstream(reply, &frame);
    return ToBytes(frame);
}

Bytes AnswerFrame(ByteView frame) {
    constexpr uint32_t kTokenSeconds = 86400;
    ArrayInputStream commands(frame.data(), static_cast<int>(frame.size()));
    std::ostringstream answers;
    // Parsing adds to what the message holds, hence the Clear between commands. The end of the
    // frame and unreadable bytes both stop the loop, and the answers until then are still sent.
    for (Command command; ParseDelimitedFromZeroCopyStream(&command, &commands, nullptr); command.Clear()) {
        Reply reply;
        // The id tells the game which command is answered. Methods other than the two below get a
        // reply with nothing else.
        reply.set_id(command.id());
        if (command.method() == MethodType::Connect || command.method() == MethodType::Refresh) {
            TokenResult result;
            result.set_ttl(kTokenSeconds);
            reply.set_result(result.SerializeAsString());
        }
        SerializeDelimitedToOstream(reply, &answers);
    }
    return ToBytes(answers);
}

}  // namespace Backend
