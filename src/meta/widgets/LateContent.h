#pragma once

class UIComponent;

namespace Brindlemark {

/// For what comes to a screen late, such as a list that the server had to send: popups and whole
/// screens that have opened over it meanwhile stay in front. Called once it is laid out.
void KeepBehindPopups(const UIComponent& late);

}  // namespace Brindlemark
