#pragma once

namespace Brindlemark {

/// What the shop sells now.
class ShopDataManager {
  public:
    /// Whether the server has told it.
    static bool IsShopDataAvailable() { return true; }
};

}  // namespace Brindlemark
