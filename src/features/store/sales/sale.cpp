#include "features/store/sales/sale.hpp"

#include <cmath>

#include "base/text/format.hpp"
#include "base/value/convert.hpp"
#include "common/game/session.hpp"
#include "common/settings/settings.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "features/store/purchase/publishing_iap.hpp"
#include "features/store/sales/sale_packages.hpp"
#include "net/pipeline/server_time.hpp"

SalePackage::SalePackage(Map definition) : _definition(std::move(definition)) {
    _row = (*Game::Me())["sale_packages"]->getOrCreate(id());
    _row->onUpdate.add(this, &SalePackage::takeOverRow);
    change(_definition);
}

void SalePackage::change(Map definition) {
    _definition = std::move(definition);
    _theme = theme() > 0 ? TypeSelect::Select("sale_package_themes", theme()) : nullptr;
    isAvailable();
}

void SalePackage::takeOverRow(TabulonRow* row) {
    for (auto& [column, value] : row->nativeData())
        if (!value.none() && Convert::number(value) != 0.0) _definition.set(column, value);
}

int32_t SalePackage::integer(std::string_view key) const {
    return Convert::integer32(_definition[key]).value_or(0);
}

// Times

int32_t SalePackage::timeLeft() const {
    return endTime() == -1 ? -1 : endTime() - ServerTime::Now();
}
bool SalePackage::alreadyStarted() const {
    return ServerTime::Now() >= startTime();
}
bool SalePackage::ended() const {
    return endTime() != -1 && endTime() < ServerTime::Now();
}
bool SalePackage::expired() const {
    return endTime() != -1 && int64_t{endTime()} + coolDownTime() < ServerTime::Now();
}
int32_t SalePackage::coolDownTime() {
    return Helpers::settingInt("sale_cooldown_time", 0);
}

// Whether it can be had

bool SalePackage::soldOut() const {
    return maxBuys() != -1 && _row->getInt("buys") >= maxBuys();
}

TabulonML& SalePackage::visibleReq() {
    const Value& rule = _definition["visible_req"];
    if (!_visibleReq) _visibleReq = rule.none() || rule == Value("") ? TabulonML::Make(List()) : TabulonML::Make(rule);
    return *_visibleReq;
}

bool SalePackage::isAvailable() {
    bool resting = cooldown() > 0 && ServerTime::Now() <= _row->getLong("buy_time") + cooldown();
    bool available = !resting && alreadyStarted() && !ended() && visibleReq().canAfford() && !soldOut() &&
                     !SalePackages::hasFuller(*this);
    if (std::exchange(_active, available) != available) onUpdateAvailablilty(*this);
    return available;
}

void SalePackage::activateListeners() {
    if (_listeners++ > 0) return;
    _progress = visibleReq().onProgress.add(this, [this](TabulonML&) { isAvailable(); });
    visibleReq().activateEvents();
    _rowChanges = _row->onUpdate.add(this, [this](TabulonRow*) { isAvailable(); });
    _untilEnd = TickingTimer(this, 1, [this] {
        if (_active && ended()) isAvailable();
    });
}

void SalePackage::cleanListeners() {
    if (_listeners == 0 || --_listeners > 0) return;
    _progress.disconnect();
    _rowChanges.disconnect();
    _untilEnd.dispose();
    std::exchange(_visibleReq, nullptr)->dispose();
}

// Prices

TypeRowPtr SalePackage::product() const {
    return soldForMoney() ? TypeSelect::Select("iaps", costId()) : nullptr;
}

float SalePackage::price() const {
    TypeRowPtr iap = product();
    return iap ? iap->getFloat("price_usd") : 0;
}
float SalePackage::worth() const {
    return static_cast<float>(Convert::number(_definition["value"]).value_or(0));
}
float SalePackage::saved() const {
    return worth() == 0 || !soldForMoney() ? 0 : (1 - price() / worth()) * 100;
}
float SalePackage::discount() const {
    return std::floor(saved());
}
int32_t SalePackage::saveAmount() const {
    return static_cast<int32_t>(std::ceil(saved()));
}
Text SalePackage::iapPrice() const {
    return PublishingIAP::FormattedPrice(costId(), PublishingIAP::PriceType::Charged);
}
Text SalePackage::localizedValue() const {
    return PublishingIAP::LocalizedValue(costId(), worth());
}
Text SalePackage::iapValue() const {
    return PublishingIAP::LocalizedValue(costId(), std::floor(worth()) + 0.99f);
}
Text SalePackage::value() const {
    return "$" + Format::fixed(std::floor(worth()) + 0.99, 2);
}

void SalePackage::buy(std::shared_ptr<IBuySalePackageDelegate> buyer) const {
    SalePackages::buy(id(), std::move(buyer));
}
