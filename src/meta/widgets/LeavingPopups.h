#pragma once

namespace Brindlemark {

/// Popups that were closed and still fade are gone at once. A screen that opens calls this first: its lists
/// would be drawn over them, and its ground not before they are gone. What no layer takes away, such as a
/// lesson's hand, fades on.
void EndLeavingPopups();

}  // namespace Brindlemark
