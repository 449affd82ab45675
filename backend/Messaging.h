#pragma once

#include <string>

#include "base/Bytes.h"

namespace Backend {

// The real-time channels. Each frame is one of the connection's messages.

/// What those who listen to a channel are to hear.
struct Message {
    std::string channel, text;
};

/// The answers to a frame from the game. It may have every token and channel.
Bytes AnswerFrame(ByteView frame);

Bytes PushFrame(const Message& message);

}  // namespace Backend
