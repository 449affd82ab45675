#include "meta/player/Answered.h"

#include "base/Document.h"
#include "engine/WebRequest.h"
#include "framework/HttpS.h"
#include "framework/Main.h"
#include "meta/player/PlayerInventoryData.h"
#include "net/Requests.h"
#include "ui/widgets/Popups.h"

using namespace Corbeline;

namespace Brindlemark {

namespace {

bool IsReadable(const HttpC* answer) {
    const Bytes& body = answer->request->Body();
    return body.empty() || ReadBson(body);
}

/// The game and its server don't agree on what the player has.
void TellThatItRestarts() {
    static Handle<UIPopupInformativeFailure> s_message;
    if (s_message) return;
    const auto restart = +[] {
        s_message->Destroy();
        ErrorHandler::Restart();
    };
    s_message =
        New<UIPopupInformativeFailure>("transaction_failed_header", "transaction_failed_description",
                                       Main::m_currentGame->m_stateMachine->GetCurrentState(), restart);
    s_message->HoldBack();
}

}  // namespace

RequestCallbacks Answered(BmState* screen, HttpCallback taken, ErrorCallback refused) {
    const Ref<PlayerInventoryData> inventory = screen->m_inventory;
    const auto ok = [=](HttpC* answer) {
        IsReadable(answer) ? taken(answer) : GenericFailureCallback(answer);
    };
    const auto error = [=](const Any& code) {
        if (code.Get<std::string>() == "RESOURCE_COUNTER_ERROR") return TellThatItRestarts();
        if (inventory) inventory->ResourcesSync();
        if (refused) refused(code);
    };
    // Who can't tell whether the server has done it asks again: the same request is done only once.
    return {.ok = {screen, ok}, .error = {screen, error}, .unreadable = &GenericFailureCallback};
}

}  // namespace Brindlemark
