#pragma once

#include "meta/widgets/PopupFrames.h"

namespace Brindlemark {

class BmState;
enum class FtueSteps;

/// Explains something that is new to the player, in front of everything else.
class UILessonPopup final : public UIFramedPopup {
  public:
    TYPE_NAME(UILessonPopup)
    /// All but the picture are keys of texts. There may be no picture.
    struct Words {
        std::string header, text, picture, button = "ftue_popup_button_ok";
    };
    /// Calls back when the player has closed it. It can wait for an animation; until it shows, nothing can be
    /// touched.
    void Construct(State* state, const Words& words, Delegate<void()> understood, float seconds = 0);
    /// Closing it finishes the step. The texts are called NAME_header and NAME_content.
    void Construct(BmState* state, const std::string& name, const std::string& picture, FtueSteps step,
                   float seconds = 0);
};

}  // namespace Brindlemark
