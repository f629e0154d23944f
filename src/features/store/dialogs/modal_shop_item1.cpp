/*
 * Finds one shop item, shows it with its art, words and countdown, and takes the player through
 * buying it. `make` runs the showing steps in order and stops if no item was found. A tap goes
 * through `tryToBuy`, which checks availability and cost, perhaps by way of `ResolveML`, and then
 * `buy`, which hands over to `Checkout`. `_buyAttemptStarted` spans the attempt and keeps the
 * countdown and the availability event from closing the dialog under it. The callbacks of a
 * purchase may outlive the dialog, so they hold a `Ref` to it and test that first.
 */
#include "features/store/dialogs/modal_shop_item1.hpp"

#include "base/value/convert.hpp"
#include "common/base/dictionary_extensions.hpp"
#include "common/content/content_slot.hpp"
#include "common/format/durations.hpp"
#include "common/game/deferred.hpp"
#include "common/game/session.hpp"
#include "data/user/user.hpp"
#include "engine/ui/button.hpp"
#include "features/liveops/events/event_art.hpp"
#include "features/store/cost/resolve_ml.hpp"
#include "features/store/offers/checkout.hpp"
#include "features/store/offers/offer_view.hpp"
#include "features/store/offers/shop_data.hpp"
#include "features/store/offers/shop_item_button_machine.hpp"
#include "features/store/purchase/purchase_event_listener.hpp"
#include "features/store/sales/sale_packages.hpp"
#include "framework/core/countdown.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/context_queue.hpp"
#include "framework/screens/lobby_pause.hpp"
#include "framework/widgets/shared_progress_bar.hpp"
#include "net/pipeline/keep_reply.hpp"
#include "net/pipeline/server_time.hpp"

using OneOffer = ModalShopItem1;

const ClassInfo OneOffer::info("ModalShopItem1", &MonoModalAnimated::info, makes<OneOffer>(),
                               {field("_button", &OneOffer::_button),
                                field("_mascotAnchor", &OneOffer::_mascotAnchor),
                                field("_logo", &OneOffer::_logo),
                                field("_mascotPath", &OneOffer::_mascotPath),
                                field("_logoPath", &OneOffer::_logoPath),
                                field("_devShopItemId", &OneOffer::_devShopItemId),
                                field("_saleTimerText", &OneOffer::_saleTimerText),
                                field("_titleText", &OneOffer::_titleText),
                                field("_mascotQuip", &OneOffer::_mascotQuip),
                                field("_saleTimerParent", &OneOffer::_saleTimerParent),
                                field("_saleTimerBar", &OneOffer::_saleTimerBar),
                                field("_textName", &OneOffer::_textName),
                                field("_textDescription", &OneOffer::_textDescription),
                                field("_timerSigFig", &OneOffer::_timerSigFig),
                                field("_fallbackToSales", &OneOffer::_fallbackToSales),
                                field("_premiumMilestone", &OneOffer::_premiumMilestone),
                                field("_vovudiVevov", &OneOffer::_vovudiVevov),
                                field("_storyBook", &OneOffer::_storyBook),
                                field("_shouldCloseAfterBuy", &OneOffer::_shouldCloseAfterBuy),
                                field("_shouldCloseAfterMIR", &OneOffer::_shouldCloseAfterMIR),
                                field("_disableMIR", &OneOffer::_disableMIR)},
                               {method("tapBuyShopItem", &OneOffer::tapBuyShopItem)});

namespace {
// The lobby begins no celebration of its own until the action is called.
Action pauseMainObservers() {
    // An `Action` may be copied, so the copies share one pause through the pointer. The first call
    // ends it and later calls do nothing. If no copy is ever called, the pause ends with the last
    // of them.
    return [pause = std::make_shared<std::optional<LobbyPause>>(std::in_place)] { pause->reset(); };
}
}  // namespace

void OneOffer::Make(Step<OneOffer> initialization, const Text& prefabKey) {
    MonoModal::Make<OneOffer>(std::move(initialization), prefabKey);
}

// Showing

void OneOffer::make() {
    MonoModalAnimated::make();
    findAndDisplayShopItem();
    // Finding no item closes the dialog inside the call above; the steps below would only dress a
    // dialog that is leaving.
    if (closing()) return;
    showEventArt();
    showWords();
    startCountdown();
}

void OneOffer::findAndDisplayShopItem() {
    // An id given through `setShopItem` wins over the row's own, which is read only when none is
    // set.
    if (!_shopItemId && settings().has("shop_item"))
        _shopItemId = Convert::needInteger32(DictionaryExtensions::Get(settings(), "shop_item"));
    if (_shopItemId) {
        // An item named by id is shown without asking whether it is available. That is checked at
        // the tap, in `tryToBuy`.
        _item = std::make_shared<ShopItem>(*_shopItemId);
        return displayShopItem();
    }
    toState<StateLoading>();
    handleFoundShopItems(Helpers::ParseShopData1(settings()));
}

void OneOffer::handleFoundShopItems(const std::vector<ShopItemPtr>& items) {
    // The order of the list decides: if the first of three is unavailable and the other two are
    // not, the second is shown.
    auto first = std::find_if(items.begin(), items.end(), [](auto& item) { return item->available(); });
    _item = first == items.end() ? nullptr : *first;
    displayShopItem();
}

void OneOffer::displayShopItem() {
    if (!_item) {
        // The sales dialog is opened before this one closes, and only if the prefab asks for it.
        if (_fallbackToSales) MonoModal::Make("modal_sales");
        return closeNoAnimation();
    }
    toState<StateReady>();
    if (auto* view = object().get<OfferView>()) view->show(*_item);
    _item->activateListeners();
    _item->onUpdateAvailablilty.add(this, &OneOffer::closeWhenBought);
    showDeveloperLabel();
}

void OneOffer::showDeveloperLabel() {
    if (!_devShopItemId || Game::Me()->getInt("dev_shops") != 1) return;
    _devShopItemId->object().setActive(true);
    _devShopItemId->setText((_item->type() ? "Shop item id: " : "Sale id: ") + std::to_string(_item->id()));
}

// An authored path wins, as a kind of dialog looks up its art only where the path is still empty.
// The branches exclude each other, so at most one kind applies. For a premium milestone the empty
// mascot path decides for the logo too, and an authored logo is then replaced.
void OneOffer::showEventArt() {
    if (_mascotPath.empty() && _premiumMilestone) {
        _mascotPath = EventArt::address(EventArt::GenericMascotPath, settings());
        _logoPath = EventArt::address(EventArt::GenericLogoPathPME, settings());
    } else if (_logoPath.empty() && _vovudiVevov) {
        _logoPath = EventArt::address(EventArt::GenericLogoPathVV, settings());
    } else if (_mascotPath.empty() && _storyBook) {
        _mascotPath = Convert::text(settings()["mascot"]);
    }
    EventArt::showMascot(_mascotPath, _mascotAnchor.get());
    if (_logoPath.empty() || !_logo) return;
    // The logo's object is switched on only in this callback, which is dropped if the dialog has
    // gone by then.
    Helpers::SetContent(_logo.get(), _logoPath, Helpers::SlotSize::Keep,
                        whileAlive(this, [this] { _logo->object().setActive(true); }));
}

// A sale with a theme brings its own words. For one without, the shopkeeper says what its product is.
void OneOffer::showWords() {
    TypeRowPtr theme = _item && _item->sale() ? _item->sale()->themeType() : nullptr;
    TypeRowPtr product = _item && _item->sale() ? _item->sale()->product() : nullptr;
    // Text under the key in the dialog's settings goes first, then the column of the given row.
    // With neither, the label keeps what it has.
    auto write = [&](const Ref<Label>& label, std::string_view key, const TypeRowPtr& row, std::string_view column) {
        if (label && settings().has(key))
            label->setText(StringLocalized(settings()[key].text()).value());
        else if (label && row)
            label->setText(row->getString(column));
    };
    for (TextLocalized* text : {&_textName, &_textDescription})
        if (!text->localizationsKey().empty()) text->apply({});
    write(_titleText, "sale_title", theme, "name");
    write(_mascotQuip, "mascot_quip", theme ? theme : product, "description");
}

void OneOffer::startCountdown() {
    // An end time of -1 stands for an offer without an end, which gets no countdown. The parent is
    // hidden then as well.
    bool runs = (_saleTimerBar || _saleTimerText) && _item && _item->endTime() != -1;
    if (_saleTimerParent) _saleTimerParent->setActive(runs);
    if (runs) eachSecond(this, [this] { updateTimer(); });
}

void OneOffer::updateTimer() {
    if (!object().active()) return;  // the carousel shows another page
    int32_t left = std::max(0, _item->endTime() - ServerTime::Now());
    // The time may run out during an attempt to buy. The dialog then waits, and the next tick
    // after a failed attempt closes it.
    if (left == 0 && !_buyAttemptStarted) return closeForGood();
    if (_saleTimerText)
        _saleTimerText->setText(StringLocalized("timer_ends_in", {Helpers::TimeToHuman(left, _timerSigFig)}).value());
    // At least 1, so that the division below is never by zero. An offer from 1000 to 4600 has a
    // whole of 3600; at 3700 there are 900 left and the bar stands at 0.25.
    int32_t whole = std::max(1, _item->endTime() - _item->startTime());
    if (_saleTimerBar) _saleTimerBar->setFillAmount(static_cast<float>(left) / static_cast<float>(whole));
}

// Who has bought something is left in peace, but for a Daily Gift that he has not been shown yet: it goes with its day.
void OneOffer::close() {
    bool giftWaits = User::getDailyRewardListener() && User::dailyRewardReset();
    // Must come before the base class closes the dialog, so that the queue is already stilled when
    // the dialog goes.
    if (_purchaseMade && !giftWaits && Context::Get<ContextQueue>()) ContextQueue::disablePops();
    MonoModalAnimated::close();
}

// Elsewhere, or by a tap before he left and came back. Of a sale that goes for another reason he is told.
void OneOffer::closeWhenBought() {
    // During an attempt this does nothing, because `onBuySuccess` decides about closing. An
    // inactive dialog stays as well.
    if (_item->bought() && !_buyAttemptStarted && object().active()) close();
}

void OneOffer::closeForGood() {
    if (closing()) return;
    close();
    ModalMessage::Make(SalePackages::SaleExpiredLocalized());
}

// Buying

void OneOffer::tapBuyShopItem() {
    tryToBuy(_item, *_button);
}

void OneOffer::tryToBuy(const ShopItemPtr& item, Button& button) {
    if (_buyAttemptStarted) return;
    // Brings the availability up to date before it is read on the next line.
    if (item) item->checkAvailable();
    if (!item || !item->available()) return closeForGood();
    // Set before the cost is looked at, so that neither a second tap nor the countdown interferes
    // while `ResolveML` has its dialog open.
    _buyAttemptStarted = true;
    _pressed = &button;
    if (!item->cost() || item->cost()->canAfford()) return buy(*item);

    Action declined = whileAlive(this, [this] { readyToBuy(); });
    Action bought = whileAlive(this, [this, item] { buy(*item); });
    // Without a dialog nobody is sure to call back, and the button would stay blocked. `declined`
    // only resets state, so running it twice does no harm.
    if (!ResolveML(item->cost(), bought, declined, {}, {}, item->payout()).openedDialog()) declined();
}

// What he has paid for is shown also when this dialog has gone.
void OneOffer::buy(ShopItem& item) {
    setBuying(true);
    Action unpause = pauseMainObservers();
    // Runs once the reward has been dealt with, shown or not. The lobby's pause has to end even if
    // the dialog is gone, so that comes before the test of `self`.
    Action taken = [self = Ref(this), unpause] {
        unpause();
        if (self && self->_shouldCloseAfterMIR) self->close();
    };
    // The size of the payout and the product are copied now, because the callback must not rely on
    // `item` still being there.
    auto bought = [self = Ref(this), taken, silent = _disableMIR, offered = item.payout()->tokens().size(),
                   product = item.iap()](const TabulonMLPtr& reward, const ServerRequest& reply) {
        // Read before `onBuySuccess`, which may itself close the dialog; afterwards a player who
        // left could not be told from one who stayed.
        bool hasLeft = !self || self->closing();
        if (self) self->onBuySuccess();
        if (hasLeft && product && reward->tokens().empty()) PurchaseEventListener::Received(reply, *product);
        bool isSubstitute = reward->tokens().size() > offered;  // for a pass whose season was over, say
        // More tokens than offered are shown even when the received items are switched off: with 1
        // offered and 2 given the dialog appears, with 1 given it is skipped.
        if (silent && !isSubstitute) return taken();
        // A moment later, when nobody would ask any more whether he is free for it.
        auto handOver = [=, kept = keepReply(reply)] {
            auto show = [=] {
                if (self) self->setBuying(false);  // below what he has bought
                Checkout::handOver(reward, *kept, taken, self && self->_shouldCloseAfterMIR ? self : nullptr);
            };
            Game::DelayedCallback(show, 0.25);
        };
        // Either `PutOff` takes the action over or it runs here, but not both.
        if (!ServerRequest::PutOff(handOver)) handOver();
    };
    Checkout::buy(item, type(), bought, [self = Ref(this), unpause] {
        unpause();
        if (self) self->readyToBuy();
    });
}

void OneOffer::onBuySuccess() {
    _purchaseMade = true;
    // A listener of `onSuccessfulBuy` may destroy the dialog, so members are touched again only
    // after the test of `self`.
    Ref self(this);
    onSuccessfulBuy();
    // With `_shouldCloseAfterMIR` the button stays busy and `taken` closes the dialog later, when
    // the reward has been received.
    if (!self || _shouldCloseAfterMIR) return;
    _item->checkAvailable();
    readyToBuy();  // also what closes, so that it leaves in its colours
    if (_shouldCloseAfterBuy || !_item->available()) close();
}

void OneOffer::readyToBuy() {
    // Cleared on success, failure and refusal alike. If a way out missed this, `tryToBuy` would
    // ignore further taps.
    _buyAttemptStarted = false;
    setBuying(false);
}

void OneOffer::setBuying(bool buying) {
    // `_pressed` is set by `tryToBuy` alone, so this must not be called before a tap has got that
    // far.
    _pressed->setResting(buying);
    if (auto* price = _pressed->object().get<ShopItemButtonMachine>()) price->setBuying(buying);
}
