#include "net/FailureManager.h"

#include "base/Guard.h"
#include "base/Log.h"
#include "engine/Input.h"
#include "engine/WebRequest.h"
#include "net/URL.h"

namespace Corbeline {

using Kind = FailurePopup::Kind;

FailurePopup::FailurePopup(Kind kind, FailureText text, RetryAction buttonAction)
    : m_kind(kind), m_text(std::move(text)), m_buttonAction(Self(), std::move(buttonAction)) {}

void FailurePopup::PressButton() {
    if (!IsRetired() && m_buttonAction) m_buttonAction();
}

// The handler

FailurePopup* FailureHandler::Show(Kind kind, const FailureText& text, RetryAction buttonAction) {
    if (kind != Kind::Loading) LogWarning("No screen for the popup \"" + text.title + "\"");
    return New<FailurePopup>(kind, text, std::move(buttonAction));
}

void FailureHandler::ShowMessage(RetryAction proceed, const FailureText& text) {
    ShowRetry(Kind::ConnectionFailure, text, std::move(proceed));
}

void FailureHandler::ShowServerMaintenanceMessage(RetryAction proceed) {
    ShowRetry(Kind::ServerMaintenance, {"Server maintenance", "Please try again later."}, std::move(proceed));
}

void FailureHandler::ShowRetry(Kind kind, const FailureText& text, RetryAction proceed) {
    DestroyMessage();
    m_proceedAction = std::move(proceed);
    m_message = Show(kind, text, {this, &FailureHandler::RetryActions});
}

void FailureHandler::RetryActions() {
    DestroyMessage();
    m_message = Show(Kind::Loading, {"", "", ""}, {});
    if (const RetryAction proceed = std::exchange(m_proceedAction, nullptr)) proceed();
}

void FailureHandler::ShowInformativeMessage(const std::string& title, const std::string& message,
                                            RetryAction proceed) {
    DestroyMessage();
    m_message = Show(Kind::InformativeFailure, {title, message, "Ok"}, std::move(proceed));
}

void FailureHandler::AddToMessage(const std::string& text) {
    if (!m_message || m_message->m_kind != Kind::ConnectionFailure ||
        m_message->m_text.text != FailureText().text)
        return;
    ShowMessage(std::exchange(m_proceedAction, nullptr), {.text = text});
}

void FailureHandler::ShowPlayerBannedMessage(const std::string& playerTag) {
    if (m_playerBanned) return;
    DestroyMessage();  // nothing is loading any more
    m_playerBanned = Show(Kind::PlayerBanned, {"You have been banned", playerTag, "Contact support"},
                          {this, &FailureHandler::ContactSupport});
}

void FailureHandler::DestroyMessage() {
    if (m_message) m_message->Destroy();
    m_message = nullptr;
}

void FailureHandler::Exit() {
    DestroyMessage();
    if (m_playerBanned) m_playerBanned->Destroy();
    State::Exit();
}

// The manager

void FailureManager::Shutdown() {
    m_retryActions.clear();
    if (m_handler) m_handler->Exit();
    m_handler = nullptr;
    s_isFighting = nullptr;
}

/// Has the queue wait for the request; answers whether the server is in maintenance.
bool FailureManager::Park(HttpC* request, RetryAction retryAction) {
    request->succeeded = false;
    HttpS::PauseQueue();
    HttpS::AddToRetryList(request);
    m_retryActions.push_back({request, std::move(retryAction)});
    return request->request->Status() == 503;
}

void FailureManager::ThrowServerException(HttpC* request, RetryAction retryAction, const FailureText& text) {
    // The game's own server can't write, or can't read what it has written.
    static constexpr struct {
        const char *code, *title, *text;
    } kTroubles[] = {{"STORAGE_FULL", "storage_full_title", "storage_full_text"},
                     {"STORAGE_CLOSED", "storage_closed_title", "storage_closed_text"},
                     {"STORAGE_IN_USE", "storage_in_use_title", "storage_in_use_text"},
                     {"STORAGE_DAMAGED", "storage_damaged_title", "storage_damaged_text"}};

    if (Park(request, std::move(retryAction))) {
        return m_handler->ShowServerMaintenanceMessage(&FireRetryActions);
    }
    const NullableText code = request->request->Header("play_error");
    const bool isHosted = URL::s_serverKey.empty();
    if (isHosted && code == "STORAGE_IN_USE")
        return m_handler->ShowMessage(&FireRetryActions, {"host_plays_alone_title", "host_plays_alone_text"});
    for (const auto& [trouble, title, explanation] : kTroubles) {
        if (code == trouble) return m_handler->ShowMessage(&FireRetryActions, {title, explanation});
    }
    m_handler->ShowMessage(&FireRetryActions, text);
}

void FailureManager::ThrowInformativeServerException(HttpC* request, RetryAction retryAction) {
    static constexpr struct {
        const char *code, *title, *text;
    } kExplanations[] = {{"NOT_FOUND", "Not found", "not_found_server_error_description"},
                         {"PASSCODE_ERROR", "Passcode error", "passcode_server_error_description"},
                         {"SESSION_ERROR", "Session error", "session_server_error_description"},
                         {"VALIDATION_ERROR", "Validation error", "validation_server_error_description"},
                         {"RESOURCES_ERROR", "Resource error", "resource_server_error_description"},
                         {"FATAL_ERROR", "Fatal error", "fatal_server_error_description"}};

    if (Park(request, std::move(retryAction))) {
        return m_handler->ShowServerMaintenanceMessage(&FireRetryActions);
    }
    const NullableText code = request->request->Header("play_error");
    for (const auto& [known, title, text] : kExplanations) {
        if (code == known) return m_handler->ShowInformativeMessage(title, text, &FireRetryActions);
    }
    m_handler->ShowInformativeMessage("Unknown error", "unknown_server_error_description", &FireRetryActions);
}

void FailureManager::ThrowPlayerBannedMessage(HttpC* request) {
    HttpS::StopQueue();
    m_handler->ShowPlayerBannedMessage(Split(request->request->Text(), ':').back());
}

void FailureManager::FireRetryActions() {
    for (const Retry& retry : std::exchange(m_retryActions, {})) {
        // One of the actions may have restarted the game, which drops all requests.
        if (retry.request) Guarded("retry", retry.action);
    }
    HttpS::ClearRedundantRetries();
}

/// Who was typing when the popup came means it with Enter and Escape, not the text beneath.
static void KeepTyping() {
    using Engine::ScreenKeyboard;
    static bool s_wasTyping = false;
    const bool hasJustEnded = s_wasTyping && !ScreenKeyboard::IsOpen() && ScreenKeyboard::IsDone();
    if (hasJustEnded && HttpS::QueuePaused()) ScreenKeyboard::Reopen();
    s_wasTyping = ScreenKeyboard::IsOpen();
}

void FailureManager::Update() {
    KeepTyping();
    if (HttpS::QueuePaused()) return;
    m_retryActions.clear();
    m_handler->DestroyMessage();
}

}  // namespace Corbeline
