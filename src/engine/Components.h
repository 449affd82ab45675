#pragma once

#include <span>

#include "base/Factory.h"
#include "engine/SceneObject.h"

namespace Engine {

/// The engine's classes of components that object templates may name.
std::span<const Maker<Component>> EngineComponents();

}  // namespace Engine
