#include "battle/field/LevelClasses.h"

#include "battle/field/SpawnerGroupNode.h"

IAssemblage* MakeAssemblage(std::string_view className, GraphElement* element) {
    if (className == "Brindlemark.SpawnerAssemblage") return New<Brindlemark::SpawnerAssemblage>(element);
    return nullptr;
}
