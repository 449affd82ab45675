#pragma once

#include <span>
#include <string>
#include <string_view>

#include "backend/core/Call.h"

namespace Backend {

/// Players listen to their own channel, to that of their clan, and to those of their devices.
bool MayListen(Realm& realm, const Account& account, std::string_view channel);

/// What happens on the server without being asked, once a second, for each channel of a kind that somebody
/// listens to. It changes records as endpoints do, and only when something is due.
struct TimedStep {
    std::string_view channels;  ///< how their names begin
    void (*run)(const Context& context, const std::string& id);
};
extern const std::span<const TimedStep> kTimedSteps;

}  // namespace Backend
