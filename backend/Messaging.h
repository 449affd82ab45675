#pragma once

#include <string_view>

#include "base/Bytes.h"

namespace Backend {

// The real-time channels. Each frame is one of the connection's messages.

/// The answers to a frame from the game. It may have every token and channel.
Bytes AnswerFrame(ByteView frame);

/// Tells a record to those who listen to the channel.
Bytes PushFrame(const std::string& channel, ByteView record);

}  // namespace Backend
