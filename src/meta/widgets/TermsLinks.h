#pragma once

#include "ui/core/UIComponent.h"

namespace Brindlemark {

/// Two links side by side, to the terms of service and to what becomes of players' data.
void AddTermsLinks(UIComponent* parent, const UIPlace& place);

}  // namespace Brindlemark
