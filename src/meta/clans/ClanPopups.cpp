#include "meta/clans/ClanPopups.h"

#include "base/Text.h"
#include "common/BmState.h"
#include "content/I18n.h"
#include "engine/RichText.h"
#include "meta/clans/ClanForms.h"
#include "meta/clans/ClanState.h"
#include "meta/clans/ClansStateUI.h"
#include "meta/widgets/Awaited.h"
#include "ui/materials/UIConfig.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

using Corbeline::UICTextbox;
using enum RelativeTo;

Corbeline::RequestCallbacks Errand(BmState* screen, Corbeline::HttpCallback then,
                                   Corbeline::ErrorCallback refused) {
    return Awaited(screen, std::move(then),
                   {screen,
                    [screen, refused](const Any& code) {
                        ShowClanError(screen, code.Get<std::string>());
                        if (code.Get<std::string>() == "team_error_alreadyInClan")
                            ClanState::FindOwnClan(screen);
                        if (refused) refused(code);
                    }},
                   I18n::Translate("waiting_for_server_response"));
}

void ShowClanError(State* screen, std::string_view reason) {
    // Clans are also open in fights, which that doesn't interrupt.
    if (reason == "SESSION_ERROR") reason = "session_server_error_description";
    const std::string text = I18n::Translate(reason);
    if (text == reason) return;  // one of all features, which the player has read already
    AskClanQuestion(screen,
                    {.title = I18n::Translate("clan_error_popup_header"),
                     .text = text,
                     .button = I18n::Translate("ok"),
                     .sound = "/UIError2"},
                    {});
}

UIFramedPopup* AskClanQuestion(State* screen, const ClanQuestion& question, Delegate<void()> answered) {
    auto* popup = New<UIFramedPopup>(screen, PopupSize::NOTICE, question.title);
    popup->AddText(question.text);
    popup->AddButton(question.button,
                     {popup,
                      [popup, answered] {
                          popup->Close();
                          if (answered) answered();
                      }},
                     question.scheme);
    popup->Open(question.sound);
    return popup;
}

// --- Texts

void ClanTextPopup::Construct(State* screen, Question question, Delegate<void(const std::string&)> done) {
    UIFramedPopup::Construct(screen, PopupSize::PURCHASE_WIDE, question.title);
    m_question = std::move(question);
    m_done = std::move(done);
    if (m_question.subject)
        m_question.subject(Add<UICanvas>(AboveButtons(), {.height = 1 * Siblings}));
    else
        AddText(m_question.instruction, {.height = 1 * Siblings});
    auto* area = Add<UICanvas>(AboveButtons(), {.height = 2 * Siblings});
    m_field = New<ClanTextField>(area, ClanTextField::Style{.placeholder = m_question.placeholder,
                                                            .maxCharacters = m_question.maxCharacters,
                                                            .hasSeveralLines = true,
                                                            .align = Align::TopLeft});
    if (!m_question.portraitId.empty()) ClansStateUI::LetSpeak(m_field, m_question.portraitId);
    m_field->SetChangedAction({this, &ClanTextPopup::TextChanged});
    m_charactersLeft = Add<UICTextbox>(AboveButtons(), {.height = 0.7 * Siblings}, "",
                                       ClansStateUI::ClanStateWoodText(), Align::Center);
    m_button = AddButton(m_question.button, {this, &ClanTextPopup::Finish}, m_question.scheme);
    TextChanged();
    Open();
}

void ClanTextPopup::TextChanged() {
    const int length = Utf16Length(m_field->Text()), most = m_question.maxCharacters;
    m_charactersLeft->SetText(
        I18n::Translate("clan_tap_to_edit_characters_left", {length, most, most - length}));
    const bool isGood = !m_question.whyNot || m_question.whyNot(m_field->Text()).empty();
    UIButtonDrawer::DrawButton(m_button, isGood ? m_question.scheme : ButtonColorScheme::GrayScale);
    m_button->Update();
}

void ClanTextPopup::Finish() {
    const std::string text = m_field->Text();
    const std::string reason = m_question.whyNot ? m_question.whyNot(text) : "";
    if (!reason.empty()) return UIForegroundText::AddDefaultFloatingTextToUIElement(this, reason);
    const Delegate<void(const std::string&)> done = m_done;
    Close();
    if (done) done(text);
}

UIFramedPopup* AskWhetherToReport(State* screen, const std::string& text, const std::string& portraitId,
                                  Delegate<void()> report) {
    const std::string title = I18n::Translate("clan_report_message_popup_header");
    auto* popup = New<UIFramedPopup>(screen, PopupSize::PURCHASE_WIDE, title);
    popup->AddText(I18n::Translate("clan_report_message_confirmation_question"), {.height = 1 * Siblings});
    auto* bubble = Add<UICanvas>(popup->AboveButtons(), {.height = 2 * Siblings});
    ClansStateUI::CreateSpeechBubble(bubble, Engine::RichText::Escape(text), portraitId);
    popup->AddText(I18n::Translate("clan_report_message_serious_offense_instruction"),
                   {.height = 1.2 * Siblings});
    popup->AddButton(title,
                     {popup,
                      [popup, report] {
                          popup->Close();
                          if (report) report();
                      }},
                     ButtonColorScheme::Red);
    popup->Open();
    return popup;
}

}  // namespace Brindlemark
