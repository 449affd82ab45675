#pragma once

#include "meta/widgets/PopupFrames.h"

namespace Brindlemark {

/// Asks before something is lost:
///
///     New<UIItemQuestion>(this, UIItemQuestion::Question{
///         .title = "remove_rune_dialog_header", .text = "rune_remove_popup_explanation",
///         .yes = "confirm_rune_remove", .lost = rune->uiAssetName}, Delegate<void()>(this, &Runes::Remove));
class UIItemQuestion final : public UIFramedPopup {
  public:
    TYPE_NAME(UIItemQuestion)
    struct Question {
        const char *title, *text, *yes;  ///< keys
        // Pictures from the bundles.
        std::string lost;
        std::string replacement = {};  ///< strikes the other; none when nothing takes its place
    };
    void Construct(State* screen, const Question& question, Delegate<void()> confirmed);

  private:
    void AddPictures(const Question& question);
};

}  // namespace Brindlemark
