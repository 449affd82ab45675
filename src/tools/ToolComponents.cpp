#include "tools/ToolComponents.h"

std::span<const Maker<Engine::Component>> ToolComponents() {
    return {};
}
