#include "features/liveops/previews/event_booster.hpp"

#include "common/base/conversions.hpp"
#include "common/content/content_slot.hpp"
#include "common/format/durations.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/types/type_select.hpp"
#include "engine/text/label.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "features/store/offers/shop_item.hpp"
#include "features/store/shop/open_shop.hpp"
#include "framework/core/countdown.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "net/pipeline/server_time.hpp"

namespace {
constexpr int32_t boosterItem = 125;  // of the shop
}

void BoosterClock::start(std::function<void(int32_t)> show) {
    LiveOperation* sale = LiveOps::FindItemByContentId(Helpers::ToInt32(Helpers::NamingService("shop_booster_event")));
    if (!sale) return;
    _row = sale->schedulerDataRow();
    _show = std::move(show);
    _updates = _row->onUpdate.add(this, [this](TabulonRow*) { restart(); });
    restart();
}

void BoosterClock::restart() {
    endTime = _row->getInt("booster_end");
    _timer.dispose();
    _timer = eachSecond(this, [this] { _show(endTime - ServerTime::Now()); });
}

void BoosterClock::dispose() {
    _updates.disconnect();
    _timer.dispose();
}

bool BoosterClock::eventOver() const {
    int32_t end = _row ? _row->getInt("end_time") : 0;
    return end != 0 && ServerTime::Now() >= end;
}

const ClassInfo SharedEventBoosterDisplay::info("SharedEventBoosterDisplay", &MonoStateMachine::info,
                                                makes<SharedEventBoosterDisplay>(),
                                                {field("_timeText", &SharedEventBoosterDisplay::_timeText),
                                                 field("_image", &SharedEventBoosterDisplay::_image),
                                                 field("_imageState", &SharedEventBoosterDisplay::_imageState)},
                                                {method("tapMoreBoosts", &SharedEventBoosterDisplay::tapMoreBoosts),
                                                 method("tapDescription", &SharedEventBoosterDisplay::tapDescription)},
                                                {function("Make", &SharedEventBoosterDisplay::Make)});

SharedEventBoosterDisplay* SharedEventBoosterDisplay::Make() {
    return Helpers::Create<SharedEventBoosterDisplay>("shared/sharedEventBoosterDisplay");
}

void SharedEventBoosterDisplay::onStarted() {
    // After its label has taken the template's own word.
    nextFrame([this] { _clock.start(whileAlive(this, [this](int32_t secondsLeft) { show(secondsLeft); })); });
}
void SharedEventBoosterDisplay::onDestroyed() {
    MonoStateMachine::onDestroyed();
    _clock.dispose();
}

void SharedEventBoosterDisplay::show(int32_t secondsLeft) {
    if (secondsLeft < 0) {
        bool sold = _clock.eventOver() || std::make_shared<ShopItem>(boosterItem)->available();
        if (!sold) return object().setActive(false);
        _timeText->setText(StringLocalized("buy").value());
        _imageState->toState<StateOff>();
        return;
    }
    _imageState->toState<StateOn>();
    _timeText->setText(Helpers::TimeToHuman(secondsLeft));
}

void SharedEventBoosterDisplay::tapMoreBoosts() {
    if (_clock.eventOver())
        ModalMessage::Make(StringLocalized("boost_event_over"));
    else
        Helpers::ShowSale(boosterItem);
}
void SharedEventBoosterDisplay::tapDescription() {
    ModalMessage::Make(StringLocalized("event_booster_desc"));
}

const ClassInfo SharedEventBoosterPromotion::info("SharedEventBoosterPromotion", &Component::info,
                                                  makes<SharedEventBoosterPromotion>(),
                                                  {field("_timeText", &SharedEventBoosterPromotion::_timeText),
                                                   field("_image", &SharedEventBoosterPromotion::_image)},
                                                  {}, {function("Make", &SharedEventBoosterPromotion::Make)});

SharedEventBoosterPromotion* SharedEventBoosterPromotion::Make() {
    return Helpers::Create<SharedEventBoosterPromotion>("shared/sharedEventBoosterPromotion");
}

void SharedEventBoosterPromotion::onStarted() {
    if (TypeRowPtr item = TypeSelect::Select("shop_items", boosterItem))
        Helpers::SetContent(_image.get(), item->getString("flat"));
    _clock.start(whileAlive(this, [this](int32_t secondsLeft) {
        _timeText->setText(secondsLeft < 0 ? std::string("-") : Helpers::TimeToHuman(secondsLeft));
    }));
}

const ClassInfo SharedSweetTreatsPromotion::info("SharedSweetTreatsPromotion", &Component::info,
                                                 makes<SharedSweetTreatsPromotion>(), {}, {},
                                                 {function("Make", &SharedSweetTreatsPromotion::Make)});

SharedSweetTreatsPromotion* SharedSweetTreatsPromotion::Make() {
    return Helpers::Create<SharedSweetTreatsPromotion>("shared/sharedSweetTreatsPromotion");
}

void SharedSweetTreatsPromotion::onStarted() {
    if (Object* layer = CanvasManager::GetLayer(CanvasManager::Layer::UI)) object().setParent(layer);
}
