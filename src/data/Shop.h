#pragma once

#include "base/EnumNames.h"
#include "data/DataObject.h"

namespace Brindlemark {

class GenericItemData;

namespace Data {
class ClaimedGachaData;
class PlayerData;
class PlayerInventoryItem;
class PlayerResources;
}  // namespace Data

enum class PurchasableItemCategory {
    unknown,
    cosmetic,
    resource,
    wagon,
    dailyWagon,
    cosmeticWagon,
    cosmeticBundle,
    offerBundle,
    seasonPass,
    directShard,
    starterPack
};
ENUM_NAMES(PurchasableItemCategory, unknown, cosmetic, resource, wagon, dailyWagon, cosmeticWagon,
           cosmeticBundle, offerBundle, seasonPass, directShard, starterPack)

enum class ShopTab { offers, wagons, cosmetics, resources, seasonPass, all, none };
ENUM_NAMES(ShopTab, offers, wagons, cosmetics, resources, seasonPass, all, none)

/// An item of the shop. It is a plain value.
struct PurchasableItem {
    VALUE_RECORD
    std::string identifier;
    std::vector<Ref<Data::PlayerInventoryItem>> content;
    Nullable<std::vector<Ref<GenericItemData>>> itemContent;  ///< the same as items that are given
    int price = 0;  ///< before the discount and the rank's multiplier
    std::string shopItemType;
    std::string currency;  ///< "iap" for real money, "ad" for watching one
    bool useGoldRankMultiplier = false;
    std::vector<double> goldRankMultipliers;  ///< from rank 1
    int displayOrder = 0;
    std::string sticker;
    int discountPercent = 0;
    int extraAmount = 0;  ///< on top of the first content
    std::string backgroundGfx;
    bool giveMaxRankFragments = false;
    int unlocksAtRank = 0;
    bool useMinimumGachaRank = false;
    std::optional<int64_t> resetTime;  ///< when it can be had again, in milliseconds since 1970
    std::optional<bool> isClaimable;
    std::string iapId;  ///< in the store
    std::string uiCategory;
    bool oneTimePurchase = false;
    double offerValue = 0;
    std::string offerHeader;
    std::string offerHeaderGfx;
    std::string offerValueStickerGfx;
    bool useRewardGoldMultiplier = false;
    int purchaseLimit = 0;
    PurchasableItemCategory itemCategory = PurchasableItemCategory::unknown;  ///< read from `uiCategory`
    std::string offerValueVisualization;
    // Of offers that follow each other.
    int currentSequenceIndex = 0;
    int sequenceLength = 0;
    std::string tutorialVideoUrl;
    std::string headerColorTop;
    std::string headerColorBottom;
    int highlightedContent = 0;  ///< the place in `content`
    std::string headerBannerGfx;
};

/// A section of a shop tab.
class ShopBlock : public Corbeline::DataObject {
  public:
    RECORD(ShopBlock)
    static constexpr std::string_view NORMAL_TYPE = "normal", FIXED_OFFER = "fixedOffer",
                                      RANDOM_OFFER = "randomOffer";

    std::string identifier;
    std::vector<PurchasableItem> items;
    int displayOrder = 0;
    DateTime startTime;
    DateTime endTime;       ///< the first moment of all means never
    int gemCountIndex = 0;  ///< the price of the next refresh
    std::string offerHeader;
    std::string offerHeaderGfx;
    std::string specialOfferId;
    std::string shopBlockType;
    int skinOffersRemaining = 0;
};

/// How often an item can be bought.
class PurchaseLimitDataObject : public Corbeline::DataObject {
  public:
    RECORD(PurchaseLimitDataObject)
    int purchaseLimit = 0;
    int purchasesLeft = 0;
};

/// What it costs in gems to refresh the direct offers, by how often it was done.
class ShopRotationGemsDeductionConfig : public Corbeline::DataObject {
  public:
    RECORD(ShopRotationGemsDeductionConfig)
    std::vector<int> unitShardsGemConfig;
    std::vector<int> artifactsGemConfig;
    std::vector<int> skinsGemConfig;
};

namespace Data {

using Corbeline::DataObject;

/// All that the shop offers.
class ShopData : public DataObject {
  public:
    RECORD(ShopData)
    std::vector<Ref<ShopBlock>> offerShop;
    std::vector<Ref<ShopBlock>> wagonShop;
    std::vector<Ref<ShopBlock>> cosmeticsShop;
    std::vector<Ref<ShopBlock>> resourceShop;
    OrderedMap<std::string, Ref<PurchaseLimitDataObject>> purchases;  ///< by item
    OrderedMap<std::string, int> offerPopups;  ///< items that the player has yet to see, with their rotation
    OrderedMap<std::string, int> offerPopUpsCachedSortOrder;
    DateTime nextRefreshDate;
};

/// How the shop is shown.
class ShopConfig : public DataObject {
  public:
    RECORD(ShopConfig)
    bool offerCarouselEnabled = false;
};

/// What a player has bought with real money.
class PurchaseDataObject : public DataObject {
  public:
    RECORD(PurchaseDataObject)
    int count = 0;
    double dollarValue = 0;
};

/// What the wheel of fortune gives, and what a spin costs.
class WheelOfFortuneConfig : public DataObject {
  public:
    RECORD(WheelOfFortuneConfig)
    bool featureEnabled = false;
    std::vector<int> gemConfig;  ///< the prices of one spin after the other
    int dailyAdsLimit = 0;
    int dailyFreeSpinLimit = 0;
    // In the order of the wheel.
    std::vector<std::string> wheelGachaRewards;
    std::vector<float> wheelGachaProbabilities;
};

/// What the next spin takes.
enum class WheelOfFortuneSpinButtonState { FREE, ADS, GEMS };

/// The spins of today.
class PlayerWheelOfFortune : public DataObject {
  public:
    RECORD(PlayerWheelOfFortune)
    int freeSpins = 0;
    int watchedAd = 0;
    int usedGemIndex = 0;  ///< the place of the next price
};

/// What follows from a spin.
class WheelOfFortuneResponseDataObject : public DataObject {
  public:
    RECORD(WheelOfFortuneResponseDataObject)
    Ref<PlayerWheelOfFortune> playerWheelOfFortune;
    Ref<PlayerData> player;
    std::vector<Ref<ClaimedGachaData>> claimedGachas;
    Ref<PlayerResources> resources;
};

}  // namespace Data
}  // namespace Brindlemark

/// A product that was bought on the web.
class WebShopItems : public Corbeline::DataObject {
  public:
    RECORD(WebShopItems)
    std::string sku;
    int quantity = 1;
    float price = 0;
    std::string category;
    std::vector<Ref<Brindlemark::GenericItemData>> content;  ///< of one piece
};

/// How a purchase on the web was paid.
class WebShopTransaction : public Corbeline::DataObject {
  public:
    RECORD(WebShopTransaction)
    std::string id;
    std::string date;
    std::string mode;
    std::string currency;
    float amount = 0;
    std::string status;
    std::string platform;
    std::string currency_type;
};

/// A purchase on the web that the player has yet to see in the game.
class WebShopDataObject : public Corbeline::DataObject {
  public:
    RECORD(WebShopDataObject)
    std::vector<Ref<WebShopItems>> items;
    Ref<WebShopTransaction> transaction;
    std::string playerId;
    std::string notificationShown;
};

/// Whether the lobby shows the way to the web shop.
class WebShopConfig : public Corbeline::DataObject {
  public:
    RECORD(WebShopConfig)
    bool showWebshopButton = false;
    std::string webshopLink;
};
