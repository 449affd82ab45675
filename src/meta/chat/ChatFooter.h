#pragma once

#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

class ClanChatStateSubMenu;
class ClanTextField;

/// What players can do in their clan's chat: write, ask for fragments, and have the chat shown over the game.
class ChatFooter final : public UICanvas {
  public:
    TYPE_NAME(ChatFooter)
    void Construct(UIComponent* parent, ClanChatStateSubMenu* tab);
    void Step() override;

  private:
    // The button to ask with, or the time until then.
    struct Request {
        bool isMythic = false, hasToWait = false;
        bool operator==(const Request&) const = default;
    };
    Request CurrentRequest() const;
    void ShowRequest(const Request& request);
    void AddRequestButton(bool isMythic);
    void AddRequestTime();

    void AddOverlaySwitch(UIComponent* group);
    void ShowOverlaySwitch();

    void BeginWriting();
    void EndWriting(bool isSent);

    Handle<ClanChatStateSubMenu> m_tab;  ///< none while all this fades out
    Request m_request;
    Handle<UICanvas> m_buttons, m_requestPlace, m_rail, m_knob, m_writing;
    Handle<UITextBase> m_switchLabel;
    Handle<ClanTextField> m_field;
};

}  // namespace Brindlemark
