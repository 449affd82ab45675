#pragma once

#include <string>

#include "ui/draw/Colors.h"

class UIComponent;
class UIFixedWidthHList;

namespace Engine {
class Material;
}

namespace Brindlemark {

/// Fills a component with the picture NAME_middle between two of NAME_end, the left one mirrored, and answers
/// their list.
UIFixedWidthHList* AddPictureStrip(UIComponent* parent, const std::string& name,
                                   Engine::Material* sharedMaterial = nullptr, UIColor tint = kWhite);

}  // namespace Brindlemark
