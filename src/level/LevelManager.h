#pragma once

#include "base/Bytes.h"
#include "level/Level.h"

/// The level that is on the field.
class LevelManager {
  public:
    /// For a new element of the current level.
    static uint32_t GetUniqueId() { return ++m_uniqueID; }

    /// Replaces the current level by a stored one. When the bytes are no level, all stays as it is and the
    /// answer is false.
    static bool LoadLevel(ByteView bytes, bool assemble);
    static Level* NewLevel(int width, int height);
    static Level* NewLevel(Level* level);
    static void DestroyCurrentLevel();

    static void AssembleCurrentLevel();
    static void ClearCurrentLevel(bool isReset);
    /// Assembles it anew, with its first layer.
    static void ResetCurrentLevel();

    /// Once per frame, after the physics.
    static void Update();

    /// Width and height of the current layer; 0 without one.
    static Vector2 FieldSize();

    static inline Ref<Level> m_currentLevel;
    /// The highest id that an element has.
    static inline uint32_t m_uniqueID = 0;
};
