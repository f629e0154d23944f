#pragma once

#include "features/store/sales/sale_packages.hpp"

class Image;
class Label;
class MLDisplay;

// A panel that shows one sale and sells it, with arrows whose work its owner does.
class SaleDisplayBase : public Component, public IBuySalePackageDelegate {
    REGISTERED_CLASS
public:
    struct SpriteOverrides {
        Text key;
        Ref<Image> image;
    };

    // The last is a JSON object with a picture for each such key; an empty one hides that image.
    void setupSale(SalePackages::SalePtr sale, Action leftButton, Action rightButton, const Text& spriteOverridePath);
    void tapBuy();
    void tapLeft();
    void tapRight();

    virtual void animateIn() {}
    virtual void animateOut(Action callback);

protected:
    void onSaleExpired() override;
    void onMaxBuys() override;
    void onSuccess(const ServerRequest& reply, const Value& args) override;
    void onFail() override {}
    void onCannotAffordZML(const TabulonMLPtr&) override {}

private:
    class Buyer;

    // Authored.
    Ref<Label> _name;
    Ref<MLDisplay> _mlDisplay;  // of what it pays
    std::vector<SpriteOverrides> _overrides;

    SalePackages::SalePtr _sale;
    Action _leftAction, _rightAction;
    std::weak_ptr<Buyer> _buyer;  // of the purchase that is under way
};

template <>
struct ConvertType<SaleDisplayBase::SpriteOverrides> : ConvertStruct<SaleDisplayBase::SpriteOverrides> {};
