#pragma once

#include <string>

#include "ui/draw/Colors.h"

class UIComponent;
class UIFixedWidthHList;

namespace Engine {
class Material;
}

namespace Brindlemark {

/// Which end of a strip its drawing shows; the other one is mirrored.
enum class DrawnEnd { Left, Right };

/// Fills a component with the picture NAME_middle between two of NAME_end, and answers their list.
UIFixedWidthHList* AddPictureStrip(UIComponent* parent, const std::string& name, DrawnEnd drawnEnd,
                                   Engine::Material* sharedMaterial = nullptr, UIColor tint = kWhite);

}  // namespace Brindlemark
