#pragma once

#include "backend/core/Call.h"

namespace Backend {

/// What the player finds instead of an opponent now and then; none mostly. It stays until it is bought or
/// declined.
Brindlemark::ShopBlock* OfferOnTheWay(Call& call);
/// What is sold once in a season can be bought again.
void RenewSeasonOffers(Call& call);

}  // namespace Backend
