#pragma once

#include "base/Bytes.h"
#include "base/Delegate.h"
#include "battle/field/Level.h"

namespace Brindlemark::Data {
class LevelMeta;
}

/// The player's level, which is on the field.
class LevelManager {
  public:
    static uint32_t GetUniqueId() { return ++m_uniqueID; }
    /// Replaces the level when the bytes can be read; else nothing changes, and the answer is false.
    static bool LoadLevel(ByteView bytes, bool assemble);
    static void AssembleCurrentLevel();
    static void ClearCurrentLevel(bool isReset);
    /// Assembles it anew, from its first layer.
    static void ResetCurrentLevel();
    static Level* NewLevel(Level* level);
    static void DestroyCurrentLevel();
    /// Once per frame, after the physics.
    static void Update();
    static void Shutdown() { DestroyCurrentLevel(); }

    // 0 without a level.
    static int CurrentLayerWidth() { return HasLayer() ? m_currentLevel->m_currentLayer->m_layerWidth : 0; }
    static int CurrentLayerHeight() { return HasLayer() ? m_currentLevel->m_currentLayer->m_layerHeight : 0; }

    static inline Ref<Level> m_currentLevel;
    static inline uint32_t m_uniqueID = 0;

    /// Copies the graphics of both armies' units into one texture, so that their battle can begin at once. It
    /// takes some frames.
    static void PackUnits(const Brindlemark::Data::LevelMeta& player, const Brindlemark::Data::LevelMeta& opponent,
                          const Delegate<void()>& done);

  private:
    static bool HasLayer() { return m_currentLevel && m_currentLevel->m_currentLayer; }
};
