#pragma once

#include "data/Callbacks.h"
#include "meta/widgets/PopupFrames.h"

namespace Brindlemark {

class BmState;
class ClanTextField;

/// Callbacks for what players do in clans. They are those of Awaited(), and a refusal opens a popup that says
/// why:
///
///     Data::TeamDataObject::Kick(id, reason, Errand(this, {this, &ProfileState::MembersChanged}));
///
/// `refused` is called then, too, with the server's code.
Corbeline::RequestCallbacks Errand(BmState* screen, Corbeline::HttpCallback then = {},
                                   Corbeline::ErrorCallback refused = {});

/// Says why something can't be done: the key of a text. Codes that have none were explained before, or end
/// with a new login.
void ShowClanError(State* screen, std::string_view reason);

/// A text that can be answered with one button.
struct ClanQuestion {
    std::string title, text, button;
    ButtonColorScheme scheme = ButtonColorScheme::Green;
    const char* sound = "/UIButtonGeneral";
};
/// `answered` is called by the button, once the popup is closed.
UIFramedPopup* AskClanQuestion(State* screen, const ClanQuestion& question, Delegate<void()> answered);

/// Has players type a text of one or more lines.
class ClanTextPopup : public UIFramedPopup {
  public:
    TYPE_NAME(ClanTextPopup)
    struct Question {
        std::string title, instruction, placeholder, button;
        int maxCharacters = 180;
        /// The key of the text that says why a text won't do; "" for one that will. None takes all.
        Delegate<std::string(const std::string& text)> whyNot = {};
        ButtonColorScheme scheme = ButtonColorScheme::Green;
        /// Shows what it is about, in place of the instruction.
        Delegate<void(UIComponent* area)> subject = {};
        /// Of whoever says it: the text stands in a speech bubble then.
        std::string portraitId = {};
    };
    /// `done` gets the text, once the popup is closed.
    void Construct(State* screen, Question question, Delegate<void(const std::string& text)> done);

  private:
    void TextChanged();
    void Finish();

    Dropped<Question> m_question{Self()};
    Dropped<Delegate<void(const std::string&)>> m_done{Self()};
    Handle<ClanTextField> m_field;
    Handle<UITextBase> m_charactersLeft;
    Handle<Corbeline::UICButton> m_button;
};

/// Asks whether to report what somebody has written.
UIFramedPopup* AskWhetherToReport(State* screen, const std::string& text, const std::string& portraitId,
                                  Delegate<void()> report);

}  // namespace Brindlemark
