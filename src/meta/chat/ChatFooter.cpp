/*
 * Fills the bar under the chat with a switch for the overlay, a place for fragment requests and a
 * button for writing. Step compares the player's request state with the one on show and rebuilds
 * that place only when they differ. BeginWriting hides the whole row and lays a text field over
 * it; EndWriting removes the field, brings the row back and either sends the text or keeps it as
 * the chat's draft. The switch keeps no state here, but reads it from Settings.
 */
#include "meta/chat/ChatFooter.h"

#include "common/Settings.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/ClanRules.h"
#include "data/Donations.h"
#include "data/Player.h"
#include "framework/Entity.h"
#include "meta/chat/ClanChat.h"
#include "meta/chat/ClanChatTab.h"
#include "meta/clans/ClanForms.h"
#include "meta/clans/ClansStateUI.h"
#include "meta/widgets/Badges.h"
#include "meta/widgets/Timers.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

using Corbeline::UICButton, Corbeline::UICSpriteFitted, Corbeline::UICTextFitted;
using enum RelativeTo;

void ChatFooter::Construct(UIComponent* parent, ClanChatStateSubMenu* tab) {
    UICanvas::Construct(parent, false, "Chat footer");
    m_tab = tab;
    // The write button below is given only this name, and through it the tab gets to BeginWriting.
    tab->SetAction("OpenMessageWriting", {this, &ChatFooter::BeginWriting});
    SetMargins({0.012, 0.008});
    m_buttons = Add<UICanvas>(this, {});
    auto* left = Add<UIHorizontalList>(m_buttons, {.height = 1 * ParentHeight, .align = {.x = 0}});
    static_cast<UIList*>(left)->SetSpacing(0.012f, ScreenShortest);
    AddOverlaySwitch(left);
    auto* group = Add<UIHorizontalList>(m_buttons, {.height = 1 * ParentHeight, .align = {.x = 1}});
    static_cast<UIList*>(group)->SetSpacing(0.015f, ScreenShortest);
    // A canvas of its own, so that its contents can be exchanged while it keeps its width and its
    // position in the list.
    m_requestPlace = Add<UICanvas>(group, {.width = 4 * OwnHeight, .height = 1 * ParentHeight});
    // Sets m_request as well, so the first Step has something to compare with.
    ShowRequest(CurrentRequest());
    auto* write = Add<UICButton>(group, {.width = 1.7 * OwnHeight, .height = 1 * ParentHeight, .margins = 0},
                                 "OpenMessageWriting");
    write->RemoveDrawHandler();
    New<UICSpriteFitted>(write, SpriteS::GetFrame("chat_message_button"));
}

void ChatFooter::Step() {
    UICanvas::Step();
    if (!m_tab) return;
    const Request now = CurrentRequest();
    // Without this the button would be destroyed and made anew in each frame, and a press could
    // never be finished.
    if (now == m_request) return;
    ShowRequest(now);
    // The new children haven't been laid out yet.
    m_requestPlace->Update();
}

// --- Asking for fragments

ChatFooter::Request ChatFooter::CurrentRequest() const {
    // Goes through m_tab unchecked, so callers need a tab; Step returns early without one.
    const Data::PlayerData& player = m_tab->Chat().Player();
    const Data::FragmentRequestDataObject* last = player.fragmentRequest;
    // A player has to wait only if there is an earlier request with time left: at 90 seconds the
    // clock is shown, at 0 or with no request the button.
    return {Data::FragmentRequestDataObject::CanRequestMythics(player),
            last && last->ReservationSeconds() > 0};
}

void ChatFooter::ShowRequest(const Request& request) {
    m_request = request;
    // The button and the clock share this place, so what was there goes first.
    m_requestPlace->DestroyChildren();
    request.hasToWait ? AddRequestTime() : AddRequestButton(request.isMythic);
}

void ChatFooter::AddRequestButton(bool isMythic) {
    auto* button = Add<UICButton>(m_requestPlace, {.margins = {0.15, 0.1, OwnHeight}}, "RequestFragments");
    isMythic ? UIButtonDrawer::DrawCustomColoredButton(button, {"d25a00", "fe8f00"})
             : UIButtonDrawer::DrawButton(button, ButtonColorScheme::Green);
    Add<UICSpriteFitted>(
        button, {.width = 1 * OwnHeight, .align = {.x = 0}, .depth = -2},
        SpriteS::GetFrame(isMythic ? "shards_icon_small_mythic" : "shards_icon_small_rare_common"));
    // Between the picture and the number.
    Add<UICTextFitted>(button, {.width = 0.62 * ParentWidth, .align = {.x = 0.66}, .depth = -2},
                       I18n::Translate(isMythic ? "clan_request_mythics" : "clan_request_fragments"),
                       ClansStateUI::ClanButtonLabelFont());
    Add<UICNotificationSingle>(button, {.offset = {0.3, 0.3, OwnHeight}}, NewNotification, 1);
}

void ChatFooter::AddRequestTime() {
    // The lambda holds the player and not the footer or the tab. It looks up the request on each
    // call, because that may have been replaced or be gone, which counts as 0 seconds.
    const Ref<Data::PlayerData> player = &m_tab->Chat().Player();
    const auto left = [player] {
        const Data::FragmentRequestDataObject* last = player->fragmentRequest;
        return last ? last->ReservationSeconds() : 0;
    };
    // Looks like the request button but asks for nothing: a hit only floats a text that explains
    // the wait.
    auto* button = Add<UICButton>(m_requestPlace, {.margins = {0.15, 0.1, OwnHeight}});
    button->SetHitAction({button, [button] {
                              UIForegroundText::AddDefaultFloatingTextToUIElement(
                                  button, "clan_fragment_request_cooldown");
                          }});
    UIButtonDrawer::DrawButton(button, ButtonColorScheme::GrayScale);
    Add<UIAnimatedClock>(button, {.width = 1 * OwnHeight, .align = {.x = 0}, .depth = -2});
    // The same function gives the first value and the later ones. Once it reaches 0, Step sees
    // that there is no more waiting and puts the request button here.
    Add<UICTimerText>(button, {.width = 0.7 * ParentWidth, .align = {.x = 1}, .depth = -2}, left(),
                      ClansStateUI::ClanButtonLabelFont())
        ->SetTimerDelegates({this, left});
}

// --- The chat over the game

void ChatFooter::AddOverlaySwitch(UIComponent* group) {
    m_rail = Add<UICanvas>(
        group, {.width = 1.7 * OwnHeight, .height = 0.62 * ParentHeight, .align = {.x = 0}}, true);
    EntityManager::AddTagForEntity(m_rail->m_entity, "Chat overlay");
    m_rail->SetHitAction({this, [this] {
                              // The setting is turned first, because ShowOverlaySwitch draws
                              // whatever it finds there. The Update afterwards is for the knob,
                              // whose alignment has changed.
                              Settings::showClanChatOverlay = !Settings::showClanChatOverlay.Get();
                              SoundManager::PlayUISound("/UIButtonSmall");
                              ShowOverlaySwitch();
                              m_rail->Update();
                          }});
    m_knob = Add<UICanvas>(m_rail, {.width = 0.5 * ParentWidth, .height = 0.74 * ParentHeight, .depth = -2});
    m_switchLabel = Add<UICTextFitted>(
        group, {.width = 0.74 * ParentWidth, .height = 0.55 * ParentHeight, .align = {.x = 1}, .depth = -2},
        "", ClansStateUI::ClanStateBaseText());
    m_switchLabel->SetTextAlign(Align::Left);
    // Has to come last, as it writes to the rail, the knob and the label, which also has no text
    // until then.
    ShowOverlaySwitch();
}

void ChatFooter::ShowOverlaySwitch() {
    const bool isOn = Settings::showClanChatOverlay;
    m_rail->SetDrawHandler(DrawPlate(isOn ? ClanPlate::ChatToggleOn : ClanPlate::ChatToggleOff));
    m_knob->SetDrawHandler(DrawPlate(isOn ? ClanPlate::ChatToggleKnobOn : ClanPlate::ChatToggleKnobOff));
    // On is to the left and off to the right.
    m_knob->SetHorizontalAlign(isOn ? 0.15f : 0.85f);  // the rail frames it, for it has the paper's colour
    m_switchLabel->SetText(I18n::Translate(isOn ? "clan_chat_footer_show_overlay_label_ON"
                                                : "clan_chat_footer_show_overlay_label_OFF"));
}

// --- Writing

/// In place of the other buttons.
void ChatFooter::BeginWriting() {
    // A second call while the field is open would lay another one over it and lose hold of the
    // first.
    if (m_writing) return;
    m_buttons->Hide();
    m_writing = Add<UICanvas>(this, {.depth = -10, .stopsTouches = true});
    m_writing->SetDrawHandler(DrawPlate(ClanPlate::SearchInput));
    m_field = Add<ClanTextField>(
        m_writing, {.width = 0.86 * ParentWidth, .margins = 0.006, .align = {.x = 0}, .depth = -2},
        ClanTextField::Style{.maxCharacters = Data::ClanLimits::kLongestMessage, .hasSeveralLines = true},
        m_tab->Chat().m_draft);
    // It has no hit action: its touch ends the field's typing with true, and the sending itself is
    // done in EndWriting.
    auto* send = Add<UICButton>(m_writing,
                                {.width = 0.13 * ParentWidth, .margins = 0, .align = {.x = 1}, .depth = -2});
    EntityManager::AddTagForEntity(send->m_entity, "Send message");
    send->RemoveDrawHandler();
    New<UICSpriteFitted>(send, SpriteS::GetFrame("chat_message_button"));
    // A touch ends the typing before it has pressed anything.
    send->SetBeganAction({this, [this] {
                              if (m_field) m_field->EndTyping(true);
                          }});
    // The field gets its size before typing begins, and its done action too, so that no end of
    // typing goes unheard.
    m_writing->Update();
    m_field->SetDoneAction({this, &ChatFooter::EndWriting});
    m_field->BeginTyping();
}

/// Who sends nothing keeps what they had begun.
void ChatFooter::EndWriting(bool isSent) {
    // Copied before the field is destroyed together with m_writing, which it is a part of.
    const std::string text = m_field->Text();
    // m_writing isn't reset by hand: BeginWriting counts on the handle being empty once its canvas
    // is destroyed.
    m_writing->DestroyNow();
    m_buttons->Show();
    if (isSent)
        m_tab->Send(text);
    else
        m_tab->Chat().m_draft = text;
}

}  // namespace Brindlemark
