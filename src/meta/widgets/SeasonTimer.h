#pragma once

#include "ui/widgets/FrameworkComponents.h"

class UIFixedWidthHList;

namespace Brindlemark {

class UICTimerText;

/// "Season 3"
std::string SeasonName();
/// How long the season still lasts, or that it has ended.
UICTimerText* AddSeasonTimer(UIComponent* parent, const UIPlace& place, const FontData& font,
                             const std::string& prefix = {}, int units = 2);
/// The same behind a text and a clock. More may be added to the row.
UIFixedWidthHList* AddSeasonRow(UIComponent* parent, const std::string& text);
/// Above the era's picture: which season of which era it is, and how long it lasts.
void AddSeasonLine(UIComponent* banner);

/// Explains how long the season still lasts.
void ShowSeasonTimer(UIComponent* explained);
/// Explains what happens to seasonal powers when the era ends.
void ShowEraTimer(UIComponent* explained);

}  // namespace Brindlemark
