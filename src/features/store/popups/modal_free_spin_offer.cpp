/*
 * Sells a pack of golden spins in a dialog, beside a free spin for a film and a way to the shop.
 * Make picks the product from a setting, stores the caller's two actions and then calls setUp,
 * which fills the view. A purchase runs through PublishingIAP with a Buyer that keeps a Ref to the
 * dialog and tests it before each use. The two actions are the shared state: whoever calls one
 * empties it first, so that closing later does not repeat it.
 */
#include "features/store/popups/modal_free_spin_offer.hpp"

#include "base/value/convert.hpp"
#include "common/format/numbers.hpp"
#include "common/game/session.hpp"
#include "common/rules/payouts.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/logging.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/live/row_set.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "features/store/offers/checkout.hpp"
#include "features/store/purchase/publishing_iap.hpp"
#include "features/store/shop/open_shop.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "services/ads/ad_player.hpp"

// The purchase comes to its end also when the dialog has gone.
class ModalFreeSpinOffer::Buyer : public IIAPDelegate {
public:
    explicit Buyer(ModalFreeSpinOffer& offer) : _offer(&offer) {}

private:
    // A refusal or a failed server call answers the caller with notWatch at once, although the
    // dialog stays open. The reasons that go through goOn alone leave the caller waiting until the
    // dialog closes.
    void onRefused() override { giveUp(); }
    void onServerFailed(const ServerRequest&) override { giveUp(); }
    void onTranscationAlreadyInProgress() override { goOn("purchase_on_its_way"); }
    // When the player has cancelled, ExplanationOf gives an empty text, and goOn then shows no
    // message.
    void onTransactionFailed(const Text& reason) override { goOn(ExplanationOf(reason)); }

    void onServerSuccess(const ServerRequest& reply, const Value&) override {
        enableButton();
        Helpers::BigDataLog(Helpers::Log_type::Spins, "spin_bought_popUp");
        Checkout::handOver(
            Helpers::ServerRequestPayout(reply), reply, [offer = _offer] { offer ? offer->tapClose() : void(); },
            _offer);
    }

    void enableButton() {
        if (_offer) _offer->buttonPurchase->setInteractable(true);
    }
    void goOn(const Text& explanation) {
        enableButton();
        if (!explanation.empty()) ModalMessage::Make(StringLocalized(explanation));
    }
    void giveUp() {
        goOn("purchase_failed");
        // The exchange empties notWatch before it is called, so the close that follows later finds
        // nothing left to answer.
        if (_offer && _offer->notWatch) std::exchange(_offer->notWatch, {})();
    }

    Ref<ModalFreeSpinOffer> _offer;
};

namespace {
const DialogSample freeSpinSample("free spin offer", [] { ModalFreeSpinOffer::Make({}, {}); });

int32_t goldenSpinsLeft() {
    return (*Game::Me())["currencies"]->getOrCreate(int32_t{Constants::Currencies::GoldenSpinId})->getInt("amount");
}
}  // namespace

const ClassInfo ModalFreeSpinOffer::info(
    "ModalFreeSpinOffer", &MonoModalAnimated::info, makes<ModalFreeSpinOffer>(),
    {field("packAmount", &ModalFreeSpinOffer::packAmount), field("packCost", &ModalFreeSpinOffer::packCost),
     field("savePercent", &ModalFreeSpinOffer::savePercent), field("adBox", &ModalFreeSpinOffer::adBox),
     field("adPlacementId", &ModalFreeSpinOffer::adPlacementId),
     field("buttonPurchase", &ModalFreeSpinOffer::buttonPurchase)},
    {method("tapClose", &ModalFreeSpinOffer::tapClose), method("tapPurchase", &ModalFreeSpinOffer::tapPurchase),
     method("tapMoreOffers", &ModalFreeSpinOffer::tapMoreOffers),
     method("onAdViewed", &ModalFreeSpinOffer::onAdViewed)});

ModalFreeSpinOffer* ModalFreeSpinOffer::Make(Action notWatch, Action rewardWatch) {
    TypeRowPtr product = TypeSelect::Select("iaps", Helpers::settingInt("low_spins_iap", 0));
    if (!product) Log::error("the setting \"low_spins_iap\" names no product");
    auto* offer = product ? Helpers::Create<ModalFreeSpinOffer>("modal/modalFreeSpinOffer") : nullptr;
    // With no product or no dialog the caller is answered before Make returns, so it must be ready
    // for notWatch by then.
    if (!offer) {
        if (notWatch) notWatch();
        return nullptr;
    }
    offer->iap = product;
    offer->notWatch = std::move(notWatch);
    offer->rewardWatch = std::move(rewardWatch);
    // Comes last, because setUp reads the price and the payout from iap.
    offer->setUp();
    return offer;
}

void ModalFreeSpinOffer::setUp() {
    constexpr int32_t goldenSpins = 29;
    setLayer(CanvasManager::Layer::Modal);
    make();
    item = std::make_shared<ShopItem>(goldenSpins);
    adBox->setActive(AdPlayer::IsReady() && AdPlayer::IsAdPlacementAvaliable(adPlacementId));
    packCost->setText(item->price());
    packAmount->setText("x" + Convert::text(iap->getZML("payout")->target()).string());
    int32_t saved = PublishingIAP::DiscountPercent(iap->id());
    savePercent->setText(Helpers::Percent(std::to_string(saved)));
    // The badge's whole parent is hidden when nothing is saved, as with a product that has no
    // value_usd.
    savePercent->object().parent()->setActive(saved > 0);
    // He may have bought some in the shop, or here before he left and came back.
    MonoModal::OnModalClose->add(this, [this, had = goldenSpinsLeft()](MonoModal& closed) {
        // The amount is compared with the one at opening: had 0, now 5, closes; an unchanged
        // amount does not. Waiting a frame keeps this close out of the other dialog's close event.
        if (&closed != this && goldenSpinsLeft() > had) nextFrame([this] { close(); });
    });
}

void ModalFreeSpinOffer::answer(Action& which) {
    // Moved out first, because `which` refers to one of the two members that the next line
    // empties. Both are empty before the call, so a call that leads back here finds no second
    // answer.
    Action call = std::move(which);
    notWatch = rewardWatch = {};
    if (call) call();
}

// However it closes: the wheel waits for an answer.
void ModalFreeSpinOffer::close() {
    MonoModalAnimated::close();
    answer(notWatch);
}

void ModalFreeSpinOffer::tapPurchase() {
    // Stays off until the Buyer hears how the purchase ended, so a second tap cannot start
    // another.
    buttonPurchase->setInteractable(false);
    PublishingIAP::Purchase(iap->id(), std::make_shared<Buyer>(*this));
}

void ModalFreeSpinOffer::tapMoreOffers() {
    constexpr int32_t shopTabSetting = 372;
    Helpers::OpenShop(Helpers::settingInt(shopTabSetting));
}

void ModalFreeSpinOffer::onAdViewed() {
    Helpers::BigDataLog(Helpers::Log_type::Spins, "spin_adView");
    // Must come before close, which would otherwise answer with notWatch. Afterwards both actions
    // are empty and close answers nothing.
    answer(rewardWatch);
    close();
}
