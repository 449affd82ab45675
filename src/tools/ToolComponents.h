#pragma once

#include <span>

#include "base/Factory.h"
#include "engine/SceneObject.h"

/// What the scenes of ./play --scene NAME are made of. For Engine::AddComponentClasses.
std::span<const Maker<Engine::Component>> ToolComponents();
