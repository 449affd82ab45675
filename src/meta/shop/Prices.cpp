#include "meta/shop/Prices.h"

#include <algorithm>
#include <iterator>

#include "base/Numbers.h"
#include "base/Text.h"
#include "content/I18n.h"
#include "framework/TouchAreaS.h"
#include "ui/materials/BMUIConfig.h"

namespace Brindlemark {

namespace {

struct CurrencySprite {
    std::string_view currency, space, sprite;
};
constexpr CurrencySprite kSprites[] = {
    {"coins", "0.25", "resource_gold"},           {"eternite", "0.4", "resource_eternite"},
    {"gems", "0.3", "resource_diamond"},          {"autoRolls", "0.25", "resource_autoroll"},
    {"red", "0.25", "resource_fragment_red"},     {"blue", "0.25", "resource_fragment_blue"},
    {"green", "0.25", "resource_fragment_green"}, {"prismatic", "0.25", "resource_fragment_prismatic"}};

}  // namespace

std::string PriceTextUtil::SpriteOf(std::string_view currency) {
    const auto look = std::ranges::find(kSprites, currency, &CurrencySprite::currency);
    if (look == std::end(kSprites)) return "";
    return FormatText(
        R"(<space={0}em><voffset=-0.125em><size=100%><sprite name="{1}"><voffset=0.0em><size=100%>)",
        std::vector<std::string>{std::string(look->space), std::string(look->sprite)});
}

std::string PriceTextUtil::GetPriceText(int price, std::string_view currency) {
    return price == 0 ? I18n::Translate("FREE") : IntText(price) + SpriteOf(currency);
}

/// Only what costs something has an amount.
NeedsPause PriceTextUtil::PauseFor(std::string_view price) {
    if (price.find(SpriteOf("gems")) != std::string_view::npos) return NeedsPause::Always;
    return price.find_first_of("0123456789") == std::string_view::npos ? NeedsPause::Never
                                                                       : NeedsPause::AfterEnds;
}

std::string PriceTextUtil::GetStorePriceText(const std::string& localizedPrice, double amount,
                                             std::string_view isoCurrency) {
    if (localizedPrice.empty()) return I18n::Translate("iap_no_price_found_error_label");
    // Fonts lack the signs of these two.
    if (isoCurrency == "RUB") return FloatText(amount) + " RUB";
    return ReplaceAll(localizedPrice, "\u20a9", "\uffe6");
}

}  // namespace Brindlemark
