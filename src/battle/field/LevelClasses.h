#pragma once

#include <string_view>

class GraphElement;
class IAssemblage;

/// What stands on the field for elements of that class; none for an unknown one.
IAssemblage* MakeAssemblage(std::string_view className, GraphElement* element);
