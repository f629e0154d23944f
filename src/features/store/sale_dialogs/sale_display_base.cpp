#include "features/store/sale_dialogs/sale_display_base.hpp"

#include "base/value/json.hpp"
#include "common/content/content_slot.hpp"
#include "common/rules/payouts.hpp"
#include "display/rules/ml_display.hpp"
#include "features/store/offers/checkout.hpp"
#include "framework/dialogs/modal_message.hpp"

using SalePanel = SaleDisplayBase;

template <>
const std::vector<Field> ConvertStruct<SalePanel::SpriteOverrides>::fields{
    field("key", &SalePanel::SpriteOverrides::key), field("image", &SalePanel::SpriteOverrides::image)};

const ClassInfo SalePanel::info("SaleDisplayBase", &Component::info, makes<SalePanel>(),
                                {field("_name", &SalePanel::_name), field("_mlDisplay", &SalePanel::_mlDisplay),
                                 field("_overrides", &SalePanel::_overrides)},
                                {method("tapBuy", &SalePanel::tapBuy), method("tapLeft", &SalePanel::tapLeft),
                                 method("tapRight", &SalePanel::tapRight)});

// A purchase can outlast the panel. What it has brought is shown even then.
class SalePanel::Buyer : public IBuySalePackageDelegate {
public:
    explicit Buyer(SalePanel& panel) : _panel(&panel) {}

    void onSuccess(const ServerRequest& reply, const Value& args) override {
        _panel ? _panel->onSuccess(reply, args) : Checkout::handOver(Helpers::ServerRequestPayout(reply), reply);
    }
    void onSaleExpired() override { tell(&SalePanel::onSaleExpired); }
    void onMaxBuys() override { tell(&SalePanel::onMaxBuys); }
    void onFail() override { tell(&SalePanel::onFail); }
    void onCannotAffordZML(const TabulonMLPtr& cost) override {
        if (_panel) _panel->onCannotAffordZML(cost);
    }

private:
    void tell(void (SalePanel::*news)()) const {
        if (_panel) (_panel.get()->*news)();
    }

    Ref<SalePanel> _panel;
};

void SalePanel::setupSale(SalePackages::SalePtr sale, Action leftButton, Action rightButton,
                          const Text& spriteOverridePath) {
    _sale = std::move(sale);
    _leftAction = std::move(leftButton);
    _rightAction = std::move(rightButton);
    _name->setText(_sale->hasTheme() ? _sale->themeType()->getString("name") : Text());
    if (_mlDisplay) _mlDisplay->show(_sale->payout());

    Value pictures = Json::read(spriteOverridePath);
    for (const auto& [key, image] : _overrides) {
        if (!image || !pictures.ifMap() || !pictures.ifMap()->has(key)) continue;
        image->object().setActive(!pictures[key].text().empty());
        if (image->object().activeSelf()) Helpers::SetContent(image.get(), pictures[key]);
    }
}

void SalePanel::tapBuy() {
    if (!_sale || !_buyer.expired()) return;
    auto buyer = std::make_shared<Buyer>(*this);
    _buyer = buyer;
    SalePackages::buy(_sale->id(), buyer);
}

// They may set the panel up anew, and with it themselves.
void SalePanel::tapLeft() {
    if (Action action = _leftAction) action();
}
void SalePanel::tapRight() {
    if (Action action = _rightAction) action();
}

void SalePanel::animateOut(Action callback) {
    if (callback) callback();
}

void SalePanel::onSaleExpired() {
    ModalMessage::Make(SalePackages::SaleExpiredLocalized());
}
void SalePanel::onMaxBuys() {
    ModalMessage::Make(SalePackages::SaleMaxmiumLocalized());
}
void SalePanel::onSuccess(const ServerRequest& reply, const Value&) {
    Checkout::handOver(Helpers::ServerRequestPayout(reply), reply);
}
