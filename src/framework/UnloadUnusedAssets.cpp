#include "framework/UnloadUnusedAssets.h"

#include <malloc.h>

#include "engine/Resources.h"

void UnloadUnusedAssets::Unload(Delegate<void()> _callback) {
    m_callbacks.Add(std::move(_callback));
    // Skeletons hold atlases, which hold materials, which hold textures: each is unused only once its holder
    // is gone.
    m_roundsLeft = 4;
}

void UnloadUnusedAssets::OnUpdate() {
    if (m_roundsLeft == 0) return;
    Engine::Resources::UnloadUnused();
    if (--m_roundsLeft > 0) return;
    malloc_trim(0);  // else the program keeps what large battles have taken
    isDone = true;
    std::exchange(m_callbacks, {})();
}
