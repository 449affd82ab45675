#pragma once

#include "meta/widgets/PopupFrames.h"

namespace Brindlemark {

class BmState;

/// Shows players the season pass, and leads to the shop, which sells it.
class UISeasonPassOfferState final : public UIFramedPopup {
  public:
    TYPE_NAME(UISeasonPassOfferState)
    void Construct(BmState* screen, Delegate<void()> goToShop);
};

/// A button that explains the season pass, in the lower right corner.
void AddSeasonPassInfo(UIComponent* place);
/// Leads to where the shop sells it.
void ShowSeasonPassInShop();
/// Only to those who lack it and know the game by now.
void OfferSeasonPass(BmState* screen, const Delegate<void()>& goToShop = &ShowSeasonPassInShop);
/// The same now and then, as often as the rules say.
void OfferSeasonPassByChance(BmState* screen);

}  // namespace Brindlemark
