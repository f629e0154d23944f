/*
 * Shows one offer out of a list and sells it. Make runs init, which keeps the callback and chooses
 * the data, and then make, which picks an item and either shows it or closes at once. Where the
 * list goes on is kept in the device's settings, for each player and operation. However the dialog
 * ends, close passes the callback on once, unless closeNoCallback has dropped it.
 */
#include "features/store/popups/modal_limited_time_offer.hpp"

#include "base/value/contents.hpp"
#include "base/value/convert.hpp"
#include "common/base/conversions.hpp"
#include "common/content/content_slot.hpp"
#include "common/game/deferred.hpp"
#include "common/game/session.hpp"
#include "common/templates/templates.hpp"
#include "data/user/user.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/files/settings.hpp"
#include "features/liveops/core/live_operation.hpp"
#include "features/store/offers/checkout.hpp"
#include "features/store/offers/offer_view.hpp"
#include "features/store/offers/shop_item_button_machine.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/context_observers.hpp"

namespace {
const DialogSample limitedOfferSample("limited offer",
                                      [] { ModalLimitedTimeOffer::Make({{"shop_items", List{7, 2}}}, {}, nullptr); });
}  // namespace

const ClassInfo ModalLimitedTimeOffer::info("ModalLimitedTimeOffer", &RollCallModal::info,
                                            makes<ModalLimitedTimeOffer>(),
                                            {field("shopItemButton", &ModalLimitedTimeOffer::shopItemButton),
                                             field("mascotAnchor", &ModalLimitedTimeOffer::mascotAnchor),
                                             field("payoutState", &ModalLimitedTimeOffer::payoutState),
                                             field("ornament1", &ModalLimitedTimeOffer::ornament1)},
                                            {method("closeNoCallback", &ModalLimitedTimeOffer::closeNoCallback)},
                                            {function("Make", &ModalLimitedTimeOffer::Make)});

const ClassInfo ModalLTO::info("ModalLTO", &MonoModalAnimated::info, makes<ModalLTO>());

ModalLimitedTimeOffer* ModalLimitedTimeOffer::Make(Map data, RollCallDone done, Object* anchor) {
    auto* offer = Helpers::Create<ModalLimitedTimeOffer>("modal/ModalLimitedTimeOffer");
    if (!offer) {
        // Without a dialog nobody else would call this, and the roll call would stand still.
        if (done.call) done.call();
        return nullptr;
    }
    // Must precede make, which reads the chosen data and may already close and need the callback.
    offer->init(data, std::move(done.call), anchor);
    offer->make();
    return offer;
}

void ModalLimitedTimeOffer::init(const Map& data, Action done, Object*) {
    callback = std::move(done);
    setLayer(CanvasManager::Layer::Modal);
    chooseData(data);
}

void ModalLimitedTimeOffer::chooseData(const Map& data) {
    // Anything boxed that is not a LiveOperation gives null here, and the data passed in is used
    // instead.
    if (auto* boxed = data["liveOp"].as<Ref<Tracked>>()) op = dynamic_cast<LiveOperation*>(boxed->get());
    const Map* display = op ? op->data()["display_content"].ifMap() : nullptr;
    // First choice is the operation's display_content, then its whole data, then what the caller
    // gave.
    dataDict = display ? *display : op ? op->data() : data;
    if (display && display->has("flip_left")) ornament1->setScale({-ornament1->scale().x, ornament1->scale().y});
}

void ModalLimitedTimeOffer::make() {
    RollCallModal::make();
    item = nextOffer();
    if (item) return showOffer();
    // This close hands the callback on; the next call takes the empty dialog away without its
    // animation.
    close();
    closeNoAnimation();
}

ShopItemPtr ModalLimitedTimeOffer::nextOffer() const {
    Value listed = dataDict["shop_items"];
    // The last match wins: the operation's shop_items goes before its double_prompt_offer, and
    // both go before the list in dataDict.
    for (const char* key : {"double_prompt_offer", "shop_items"})
        if (op && op->data().has(key)) listed = op->data()[key];
    List ids = listIn(listed);

    // Another player on this device begins with the first.
    std::string key = (op ? "opShopItemIndex_" + std::to_string(op->id())
                          : "itemIndex_" + Convert::text(dataDict["row_id"]).string()) +
                      "/" + Game::Me()->id().string();
    // The stored place may equal the size or exceed a list that has become shorter. With three
    // ids, a stored 5 becomes 3, which the remainder below turns into 0, the first.
    auto first = static_cast<size_t>(std::clamp<int64_t>(Settings::current().integer(key), 0, std::ssize(ids)));
    for (size_t i = 0; i < ids.size(); ++i) {
        // Goes once round the list: from 2 of three ids it tries 2, 0 and 1. An empty list does
        // not enter the loop, so there is no division by zero.
        size_t place = (first + i) % ids.size();
        auto offer = std::make_shared<ShopItem>(Helpers::ToInt32(ids[place]));
        if (!offer->available()) continue;
        // The next opening begins behind this offer. Skipped ones do not move the place, and when
        // none is available it stays as it was.
        Settings::current().set(key, static_cast<int64_t>(place + 1));
        return offer;
    }
    return nullptr;
}

void ModalLimitedTimeOffer::showOffer() {
    object().get<OfferView>()->show(*item);
    shopItemButton->onBuy.add(this, &ModalLimitedTimeOffer::tapBuy);

    size_t things = item->payout()->tokens().size();
    if (things < 8)
        payoutState->toState<StateTrays>();
    else
        payoutState->toState<StateGrid>();
    // Read after the change of state above, since the trays and the grid have objects of their
    // own.
    Object& prizes = *payoutState->activeStateObject();
    prizes.getBelow<MLDisplay>()->show(item->payout());
    if (things < 3) prizes.setScale(prizes.scale() * 1.5f);  // so few would look lost

    Value mascot = op && !op->getMascot().empty() ? Value(op->getMascot()) : dataDict["mascot"];
    if (!mascot.none()) Helpers::SetContent(mascotAnchor.get(), mascot);
}

void ModalLimitedTimeOffer::tapBuy() {
    // Stays set after a success, so the offer cannot be bought again while the dialog is on its
    // way out. A failure clears it.
    if (std::exchange(buying, true)) return;
    shopItemButton->setBuying(true);
    // Holds a Ref instead of `this`, because the reply may come when the dialog has gone, and the
    // payout must still be handed over.
    auto bought = [self = Ref<ModalLimitedTimeOffer>(this)](const TabulonMLPtr& payout, const ServerRequest& reply) {
        if (self) self->shopItemButton->setBuying(false);  // it leaves in its colours
        Checkout::handOver(
            payout, reply, [self] { Game::WaitOneFrame([self] { self ? self->close() : void(); }); }, self);
    };
    Action failed = whileAlive(this, [this] {
        shopItemButton->setBuying(false);
        buying = false;
    });
    Checkout::buy(*item, {}, bought, failed, {{"offerPlacement", "rollcallPop"}});
}

void ModalLimitedTimeOffer::close() {
    // Emptied as it is taken, so a second close does not set the roll call going twice.
    if (Action next = std::exchange(callback, {})) ContextObservers::whenIdle(std::move(next));
    RollCallModal::close();
}

void ModalLimitedTimeOffer::closeNoCallback() {
    // Has to be dropped before close, which would pass it on.
    callback = {};
    close();
}
