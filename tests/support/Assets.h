#pragma once

#include "base/Object.h"
#include "engine/Resources.h"

/// Frees the assets that nobody uses. Some hold others, which are unused only then.
inline void FreeUnusedAssets() {
    Engine::Resources::UnloadAhead();
    for (int i = 0; i < 5; ++i) {
        EndFrame();
        Engine::Resources::UnloadUnused();
    }
    EndFrame();
}
