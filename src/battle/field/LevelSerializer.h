#pragma once

#include "base/Bytes.h"
#include "battle/field/Level.h"

/// Levels as they are stored.
class LevelSerializer {
  public:
    /// None for bytes that are no level.
    static Level* DeSerializeLevelFromBytes(ByteView bytes);
    static Bytes SerializeLevelToBytes(const Level* level);
    static GraphElement* Copy(const GraphElement* element);
};
