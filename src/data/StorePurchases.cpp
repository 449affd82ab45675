/*
 * Lists the members of two records: a purchase for real money, and the answer that pairs it with
 * its goods.
 */
#include "data/StorePurchases.h"

#include "data/Gacha.h"
#include "data/Members.h"
#include "data/Player.h"

namespace Corbeline {

RECORD_MEMBERS(IAPPurchase, DataObject, id, playerId, productId, shopItemId, price, currencyCode, timeStamp,
               transactionId, state, lastUpdate, receiptData, shopBlockId, platform, shop)
RECORD_MEMBERS(FinishedPurchase, DataObject, claimData, iap)

}  // namespace Corbeline
