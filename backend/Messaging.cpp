#include "backend/Messaging.h"

#include <google/protobuf/io/coded_stream.h>
#include <google/protobuf/io/zero_copy_stream_impl_lite.h>
#include <google/protobuf/wire_format_lite.h>

#include <string>

using google::protobuf::internal::WireFormatLite;
using google::protobuf::io::CodedInputStream;
using google::protobuf::io::CodedOutputStream;
using google::protobuf::io::StringOutputStream;

namespace Backend {

namespace {

constexpr uint32_t kConnect = 0, kRefresh = 10;
constexpr uint32_t kTokenSeconds = 86400;

struct Command {
    uint32_t id = 0;
    uint32_t method = kConnect;
};

Command ReadCommand(CodedInputStream& input, int length) {
    Command command;
    const CodedInputStream::Limit limit = input.PushLimit(length);
    while (const uint32_t tag = input.ReadTag()) {
        const int field = WireFormatLite::GetTagFieldNumber(tag);
        uint32_t* number = field == 1 ? &command.id : field == 2 ? &command.method : nullptr;
        if (number && WireFormatLite::GetTagWireType(tag) == WireFormatLite::WIRETYPE_VARINT) {
            if (!input.ReadVarint32(number)) break;
        } else if (!WireFormatLite::SkipField(&input, tag)) {
            break;
        }
    }
    input.PopLimit(limit);
    return command;
}

/// Lets `write` write a message and returns it.
template <class Write>
std::string Message(Write write) {
    std::string bytes;
    {
        StringOutputStream stream(&bytes);
        CodedOutputStream output(&stream);
        write(output);
    }
    return bytes;
}

std::string ResultOf(const Command& command) {
    if (command.method != kConnect && command.method != kRefresh) return {};
    return Message([](CodedOutputStream& output) {
        WireFormatLite::WriteString(1, "player", &output);
        WireFormatLite::WriteBool(3, true, &output);
        WireFormatLite::WriteUInt32(4, kTokenSeconds, &output);
    });
}

}  // namespace

Bytes AnswerFrame(ByteView frame) {
    CodedInputStream input(frame.data(), static_cast<int>(frame.size()));
    std::string answers;
    uint32_t length = 0;
    while (input.ReadVarint32(&length) && length <= frame.size()) {
        const Command command = ReadCommand(input, static_cast<int>(length));
        const std::string reply = Message([&command](CodedOutputStream& output) {
            WireFormatLite::WriteUInt32(1, command.id, &output);
            WireFormatLite::WriteBytes(3, ResultOf(command), &output);
        });
        answers += Message([&reply](CodedOutputStream& output) {
            output.WriteVarint32(static_cast<uint32_t>(reply.size()));
            output.WriteString(reply);
        });
    }
    const ByteView bytes = AsBytes(answers);
    return {bytes.begin(), bytes.end()};
}

}  // namespace Backend
