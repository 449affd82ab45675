#pragma once

#include "meta/player/Answered.h"

namespace Brindlemark {

/// Callbacks for a request that its screen can't go on without:
///
///     Data::PlayerData::SellTomes(id, amount, Awaited(this, {this, &TomesState::Sold}));
///
/// A shield lies over the screen until the answer is there, so that nothing is asked twice; failures can
/// still be answered. The shield goes with the screen, too. What the answer says about the player's resources
/// is taken over in any case, and `then` is called when the screen is still there.
///
/// When the server refuses, the player has read why. What was spent comes back, and `refused` takes back the
/// rest. It gets the server's error code.
///
/// After a moment the shield shows that it waits: by a wheel alone, or in a frame with that text.
Corbeline::RequestCallbacks Awaited(BmState* screen, Corbeline::HttpCallback then = {},
                                    Corbeline::ErrorCallback refused = {}, const std::string& text = {});

}  // namespace Brindlemark
