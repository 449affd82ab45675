#pragma once

class UIComponent;

namespace Brindlemark {

/// For what comes to a screen late, such as a list that the server had to send: popups that have opened over
/// the screen meanwhile stay in front of it. Called once it is laid out.
void KeepBehindPopups(const UIComponent& late);

}  // namespace Brindlemark
