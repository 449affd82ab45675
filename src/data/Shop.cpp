#include "data/Shop.h"

#include "data/Gacha.h"
#include "data/Inventory.h"
#include "data/Members.h"
#include "data/Player.h"

namespace Brindlemark {

RECORD_MEMBERS(PurchasableItem, Corbeline::NoBase, identifier, content, itemContent, price, shopItemType,
               currency, useGoldRankMultiplier, goldRankMultipliers, displayOrder, sticker, discountPercent,
               extraAmount, backgroundGfx, giveMaxRankFragments, unlocksAtRank, useMinimumGachaRank,
               resetTime, isClaimable, iapId, uiCategory, oneTimePurchase, offerValue, offerHeader,
               offerHeaderGfx, offerValueStickerGfx, useRewardGoldMultiplier, purchaseLimit, itemCategory,
               offerValueVisualization, currentSequenceIndex, sequenceLength, tutorialVideoUrl,
               headerColorTop, headerColorBottom, highlightedContent, headerBannerGfx)
RECORD_MEMBERS(ShopBlock, Corbeline::DataObject, identifier, items, displayOrder, startTime, endTime,
               gemCountIndex, offerHeader, offerHeaderGfx, specialOfferId, shopBlockType, skinOffersRemaining)
RECORD_MEMBERS(PurchaseLimitDataObject, Corbeline::DataObject, purchaseLimit, purchasesLeft)
RECORD_MEMBERS(ShopRotationGemsDeductionConfig, Corbeline::DataObject, unitShardsGemConfig,
               artifactsGemConfig, skinsGemConfig)

}  // namespace Brindlemark

namespace Brindlemark::Data {

RECORD_MEMBERS(ShopData, DataObject, offerShop, wagonShop, cosmeticsShop, resourceShop, purchases,
               offerPopups, offerPopUpsCachedSortOrder, nextRefreshDate)
RECORD_MEMBERS(ShopConfig, DataObject, offerCarouselEnabled)
RECORD_MEMBERS(PurchaseDataObject, DataObject, count, dollarValue)
RECORD_MEMBERS(WheelOfFortuneConfig, DataObject, featureEnabled, gemConfig, dailyAdsLimit, dailyFreeSpinLimit,
               wheelGachaRewards, wheelGachaProbabilities)
RECORD_MEMBERS(PlayerWheelOfFortune, DataObject, freeSpins, watchedAd, usedGemIndex)
RECORD_MEMBERS(WheelOfFortuneResponseDataObject, DataObject, playerWheelOfFortune, player, claimedGachas,
               resources)

}  // namespace Brindlemark::Data

RECORD_MEMBERS(WebShopItems, Corbeline::DataObject, sku, quantity, price, category, content)
RECORD_MEMBERS(WebShopTransaction, Corbeline::DataObject, id, date, mode, currency, amount, status, platform,
               currency_type)
RECORD_MEMBERS(WebShopDataObject, Corbeline::DataObject, items, transaction, playerId, notificationShown)
RECORD_MEMBERS(WebShopConfig, Corbeline::DataObject, showWebshopButton, webshopLink)