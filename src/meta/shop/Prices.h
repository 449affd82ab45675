#pragma once

#include <string>
#include <string_view>

enum class NeedsPause;

namespace Brindlemark {

/// Prices as players read them: the amount with the currency's picture behind it.
class PriceTextUtil {
  public:
    /// "Free" for 0. A currency without a picture shows the amount alone.
    static std::string GetPriceText(int price, std::string_view currency);
    /// The picture between letters; "" for none.
    static std::string SpriteOf(std::string_view currency);
    /// Of a button on which such a text stands, or one of those in its place, such as "No, thanks!".
    static NeedsPause PauseFor(std::string_view price);
    /// What the store says a product costs, or that it can't be had now.
    static std::string GetStorePriceText(const std::string& localizedPrice, double amount,
                                         std::string_view isoCurrency);
};

}  // namespace Brindlemark
