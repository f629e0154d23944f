#include "base/text/format.hpp"
#include "common/format/durations.hpp"
#include "engine/draw/image.hpp"
#include "features/store/tiles/chicklet_progression_shop_item.hpp"
#include "framework/core/countdown.hpp"
#include "fx/text/polishing_text_tween.hpp"
#include "net/pipeline/server_time.hpp"

// An offer of a stock-up dialog that may have a daily limit. When that is reached it stays, sold out, and tells when
// there will be more.
class ChickletShopStockupPowerup : public ChickletShopItem1 {
    REGISTERED_CLASS

    void setupChicklet() override {
        ChickletShopItem1::setupChicklet();
        if (_item->getInt("login_reward_group") == 0 || !_item->reqMl()) return;
        _hideOnUnavailable = false;
        _limitText->setText(StringLocalized("shop_item_daily_limit").value().string() + " ",
                            "/" + Format::grouped(_item->reqMl()->targetHuman()));
        eachSecond(this, [this] { onTick(); });
    }

    void onTick() {
        TabulonRowPtr refill = refillOf(*_item);
        int32_t left = refill ? refill->getInt("next_claim_time") - ServerTime::Now() : 0;
        _timerText->setText(left > 0 ? Text(Helpers::TimeToHuman(left)) : StringLocalized("timer_soon").value());
        for (Object* shown : {&_timerText->object(), _timerLabel.get()})
            shown->setActive(_item->reqMl()->progress() != 0);
        _limitText->setValue(_item->reqMl()->progressHuman(), PolishingTextTween::AnimationMode::Never);
    }

    void updateItemDisplay() override {
        ChickletShopItem1::updateItemDisplay();
        if (_hideOnUnavailable) return;
        _priceArea->setActive(_item->available());
        _soldArea->setActive(!_item->available());
        _payoutImage->setAlpha(_item->available() ? 1 : _soldAlpha);
    }

    Ref<Object> _priceArea, _soldArea, _timerLabel;
    Ref<Label> _timerText;
    Ref<Image> _payoutImage;
    float _soldAlpha = 0.5f;
};

using LimitedTile = ChickletShopStockupPowerup;
const ClassInfo LimitedTile::info(
    "ChickletShopStockupPowerup", &ChickletShopItem1::info, makes<LimitedTile>(),
    {field("_priceArea", &LimitedTile::_priceArea), field("_soldArea", &LimitedTile::_soldArea),
     field("_timerLabel", &LimitedTile::_timerLabel), field("_timerText", &LimitedTile::_timerText),
     field("_payoutImage", &LimitedTile::_payoutImage), field("_soldAlpha", &LimitedTile::_soldAlpha)});
