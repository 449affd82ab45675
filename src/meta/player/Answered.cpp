#include "meta/player/Answered.h"

#include "base/Document.h"
#include "engine/WebRequest.h"
#include "framework/HttpS.h"
#include "meta/player/PlayerInventoryData.h"
#include "net/FailureManager.h"
#include "net/Requests.h"

using namespace Corbeline;

namespace Brindlemark {

namespace {

bool IsReadable(const HttpC* answer) {
    const Bytes& body = answer->request->Body();
    return body.empty() || ReadBson(body);
}

/// Some errors only end with a new login. Of a new season the player has read already. Answers whether it is
/// one of them.
bool LogInAgain(const Any& error) {
    const std::string code = error.Get<std::string>();
    if (code == "SEASON_CHANGED") {
        ErrorHandler::Restart();
    } else if (code == "RESOURCE_COUNTER_ERROR") {
        FailureManager::m_handler->ShowInformativeMessage(
            "transaction_failed_header", "transaction_failed_description", &ErrorHandler::Restart);
    } else {
        return false;
    }
    return true;
}

}  // namespace

RequestCallbacks Answered(BmState* screen, HttpCallback taken, ErrorCallback refused) {
    const Ref<PlayerInventoryData> inventory = screen->m_inventory;
    const auto ok = [=](HttpC* answer) {
        IsReadable(answer) ? taken(answer) : GenericFailureCallback(answer);
    };
    const auto error = [=](const Any& code) {
        if (LogInAgain(code)) return;
        if (inventory) inventory->ResourcesSync();
        if (refused) refused(code);
    };
    // Who can't tell whether the server has done it asks again: the same request is done only once.
    return {.ok = {screen, ok}, .error = {screen, error}, .unreadable = &GenericFailureCallback};
}

}  // namespace Brindlemark
