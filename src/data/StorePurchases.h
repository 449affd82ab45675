#pragma once

#include "data/DataObject.h"

namespace Brindlemark::Data {
class ClaimedPlayerGachaData;
}

namespace Corbeline {

/// A purchase for real money, from when the server has opened it until it has granted the goods.
class IAPPurchase : public DataObject {
  public:
    RECORD(IAPPurchase)
    std::string id;  ///< the server's; the store puts it into the receipt
    std::string playerId;
    std::string productId;  ///< in the store
    std::string shopItemId;
    double price = 0;
    std::string currencyCode;
    DateTime timeStamp;
    std::string transactionId;  ///< the store's
    std::string state;
    DateTime lastUpdate;
    std::string receiptData;
    std::string shopBlockId;
    std::string platform;
    std::string shop;
};

/// What the server answers once it has checked the receipt.
class FinishedPurchase : public DataObject {
  public:
    RECORD(FinishedPurchase)
    Ref<Brindlemark::Data::ClaimedPlayerGachaData> claimData;
    Ref<IAPPurchase> iap;
};

}  // namespace Corbeline
