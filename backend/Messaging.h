#pragma once

#include "base/Bytes.h"

namespace Backend {

/// The answers to a frame of the real-time channel. There is nobody to hear from, so it only keeps the game's
/// connection content: it takes every token and channel.
Bytes AnswerFrame(ByteView frame);

}  // namespace Backend
