/*
 * Answers what a product costs and what it saves. Where the store offers the product, its own
 * price is used; otherwise the dollar columns of the "iaps" row stand in.
 */
#include <cmath>

#include "base/text/format.hpp"
#include "common/settings/config.hpp"
#include "data/types/type_select.hpp"
#include "engine/services/money/store.hpp"
#include "features/store/purchase/publishing_iap.hpp"

namespace {
float dollars(int32_t typeId, std::string_view column) {
    TypeRowPtr row = TypeSelect::Select("iaps", typeId);
    // A missing row or column counts as 0, which the callers below test before they divide.
    return row && row->hasColumn(column) ? row->getFloat(column) : 0;
}
}  // namespace

bool PublishingIAP::IsMobileStorePlatform() {
    DistributionPlatform platform = Config::DistributionPlatform();
    return platform != DistributionPlatform::FacebookCanvas && platform != DistributionPlatform::Dev;
}

bool PublishingIAP::UsesStore() {
    return IsMobileStorePlatform() ||
           (Config::DistributionPlatform() == DistributionPlatform::Dev && StoreService::isPractice());
}

Text PublishingIAP::FormattedPrice(int32_t typeId, PriceType priceType) {
    if (Text price = offeredProduct(typeId)["priceText"].text(); !price.empty()) return price;
    TypeRowPtr row = TypeSelect::Select("iaps", typeId);
    return "$" + (row ? row->getString(priceType == PriceType::Charged ? "price_usd" : "value_usd").string() : "");
}

// Converts a dollar value by the ratio of the store's price to price_usd. With price_usd 5, a
// store price of 4.5 shown as "4.50 €" and a value of 10, it gives 4.5 / 5 * 10, "9.00 €".
Text PublishingIAP::LocalizedValue(int32_t typeId, float valueUSD) {
    Value product = offeredProduct(typeId);
    float priceUSD = dollars(typeId, "price_usd");
    if (product.none() || priceUSD == 0) return "$" + Format::fixed(valueUSD, 2);

    auto [before, behind] = getCurrencySymbols(product["priceText"].text());
    std::string amount = Format::fixed(static_cast<float>(product["price"].number()) / priceUSD * valueUSD, 2);
    // A bare currency code before the digits is left out; a symbol there is kept.
    return (before.view() == product["currency"].text() ? "" : before.string()) + amount + behind.string();
}

float PublishingIAP::LocalCurrencyPrice(int32_t typeId) {
    Value product = offeredProduct(typeId);
    return product.none() ? dollars(typeId, "price_usd") : static_cast<float>(product["price"].number());
}

int32_t PublishingIAP::DiscountPercent(int32_t typeId) {
    float value = dollars(typeId, "value_usd");
    // A price of 7.5 for a value of 10 gives 25. A price above the value gives a number below 0.
    return value == 0 ? 0 : static_cast<int32_t>(std::nearbyint((1 - dollars(typeId, "price_usd") / value) * 100));
}

std::pair<Text, Text> PublishingIAP::getCurrencySymbols(std::string_view price) {
    constexpr std::string_view digits = "0123456789";
    // Splits around the first and the last digit, so separators between them do not matter:
    // "$1,299.00" gives "$" and an empty text.
    size_t first = price.find_first_of(digits);
    if (first == std::string_view::npos) return {};
    return {price.substr(0, first), price.substr(price.find_last_of(digits) + 1)};
}
