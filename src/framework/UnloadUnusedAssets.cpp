#include "framework/UnloadUnusedAssets.h"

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
    isDone = true;
    std::exchange(m_callbacks, {})();
}
