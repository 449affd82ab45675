#include "tools/ToolComponents.h"

#include "engine/Template.h"
#include "tools/ground/Props.h"

std::span<const Maker<Engine::Component>> ToolComponents() {
    using Engine::ComponentMaker;
    static constexpr Maker<Engine::Component> kClasses[] = {
        ComponentMaker<Corbeline::AGPropSettings>(),
        ComponentMaker<Corbeline::AGPropStorage>(),
    };
    return kClasses;
}
