#pragma once

#include <span>

#include "base/Factory.h"
#include "engine/SceneObject.h"

class Entity;

namespace Brindlemark {

/// Shows the game's name over its land, behind all else of the interface, for as long as the entity lives.
void AddTitlePicture(Entity* entity);

/// For Engine::AddComponentClasses.
std::span<const Maker<Engine::Component>> TitleComponents();

}  // namespace Brindlemark
