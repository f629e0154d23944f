#pragma once

#include "common/localization/text_localized.hpp"
#include "features/store/offers/shop_item.hpp"
#include "framework/lists/mono_chicklet.hpp"

class Button;
class MonoModal;
class PolishingTextTween;

// One offer in a list, shown by the OfferView beside it. It runs its own purchase: it first helps the player to a
// currency that he lacks, and at the end shows him what he has got, also when its dialog has closed meanwhile.
class ChickletShopItem1 : public MonoChicklet {
    REGISTERED_CLASS
public:
    // The source is the row in "prefabs" of the dialog that shows it.
    void initShopItem(ShopItemPtr item, TypeRowPtr templateTypeSource = {});
    void setTemplateTypeSource(TypeRowPtr row) { _templateTypeSource = std::move(row); }
    const ShopItemPtr& item() const { return _item; }
    void setClosesNext(const Ref<MonoModal>& dialog) { _closesNext = dialog; }  // its own, after a purchase

    void tapDescription();
    void tapBuy();
    Event<> onBuy;          // a purchase begins
    Event<> onBuyComplete;  // the player has taken what he has bought

protected:
    class StateIdle;
    class StateLoading;
    class StateLocked;

    void onDestroyed() override;
    virtual void setupChicklet();
    virtual void updateItemDisplay();
    void determineState();  // not while a purchase is under way
    bool locked() const;

    // Authored.
    Ref<Button> _buttonBuy;
    Ref<PolishingTextTween> _limitText;
    bool _hideOnUnavailable = true;

    ShopItemPtr _item;

private:
    void followAvailability();
    void handleItemReqProgress();
    void tryBuy();
    void setModalVisibility(bool visible);
    void handleResolveSuccess();
    MonoModal* dialog() const;

    // Authored.
    TextLocalized _limitTextLocalized;  // {0} of {1}
    bool _disableMIR = false;

    TypeRowPtr _templateTypeSource;
    Ref<MonoModal> _closesNext;
    bool _resolving = false;
};
