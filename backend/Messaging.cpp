#include "backend/Messaging.h"

#include <google/protobuf/util/delimited_message_util.h>

#include <sstream>

#include "RealtimeMessages.pb.h"

using namespace Centrifugo::Messages;
using google::protobuf::io::ArrayInputStream;
using google::protobuf::util::ParseDelimitedFromZeroCopyStream;
using google::protobuf::util::SerializeDelimitedToOstream;

namespace Backend {

Bytes AnswerFrame(ByteView frame) {
    constexpr uint32_t kTokenSeconds = 86400;
    ArrayInputStream commands(frame.data(), static_cast<int>(frame.size()));
    std::ostringstream answers;
    for (Command command; ParseDelimitedFromZeroCopyStream(&command, &commands, nullptr); command.Clear()) {
        Reply reply;
        reply.set_id(command.id());
        if (command.method() == MethodType::Connect || command.method() == MethodType::Refresh) {
            TokenResult result;
            result.set_ttl(kTokenSeconds);
            reply.set_result(result.SerializeAsString());
        }
        SerializeDelimitedToOstream(reply, &answers);
    }
    const std::string bytes = answers.str();
    return {bytes.begin(), bytes.end()};
}

}  // namespace Backend
