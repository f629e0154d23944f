#include "features/store/cost/resolve_ml.hpp"

#include "base/value/convert.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/logging.hpp"
#include "common/settings/settings.hpp"
#include "data/live/row_set.hpp"
#include "data/ml/leaves/cell.hpp"
#include "data/user/user.hpp"
#include "engine/run/app_events.hpp"
#include "features/store/dialogs/modal_shop_item1.hpp"
#include "features/store/stockup/modal_free_tokens.hpp"
#include "features/store/stockup/modal_shop_stockup1.hpp"
#include "framework/core/countdown.hpp"
#include "framework/dialogs/after_closing.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/root/game.hpp"
#include "framework/root/start_up.hpp"
#include "framework/screens/visit.hpp"
#include "net/commands/command_link.hpp"
#include "net/commands/shop/purchases.hpp"

namespace {
constexpr int32_t validCurrencies[] = {1};

std::shared_ptr<TabulonMLLeafCell> firstCell(TabulonML& cost) {
    for (const TabulonMLPtr& token : cost.tokens())
        if (auto cell = std::dynamic_pointer_cast<TabulonMLLeafCell>(token)) return cell;
    return nullptr;
}

void sayCannotAfford() {
    ModalMessage::Make(StringLocalized("resolver_cannot_afford"));
}

// Who lays his phone aside where he reads that he lacks something may lack nothing any more when he comes back. It may
// have stayed in view: then this waits until he has been still for a while, and cannot close under his finger.
template <class Dialog>
void lookWhenHeWasAway(Dialog& dialog, void (Dialog::*look)(), const TabulonMLPtr& cost) {
    constexpr int32_t aWhile = 60;
    auto refilled = whileAlive(&dialog, [&dialog, look, cost](const ServerRequest&) {
        if (cost->canAfford()) (dialog.*look)();
    });
    AppEvents::current().onPause.add(&dialog, [refilled](bool paused) {
        if (!paused) ServerBase::CurrencySync(refilled);
    });
    eachSecond(&dialog, [&dialog, look, cost] {
        if (Game::secondsStill() > aWhile && cost->canAfford()) (dialog.*look)();
    });
}

class CostAnswers : public CostLink {
    void resolveCost(const TabulonMLPtr& cost, Action success, Action fail) override {
        ResolveML(cost, std::move(success), std::move(fail));
    }
};
const StartUp::Link<CostLink, CostAnswers> costAnswers;
}  // namespace

// Whether he has got more of a currency, other than by its refill, which may come in the same moment.
class ResolveML::Gain : public Tracked {
public:
    explicit Gain(const TabulonRowPtr& purse)
        : _amount(purse->getLong("amount")), _lastRefill(purse->getLong("sync_last")) {
        purse->onUpdate.add(this, &Gain::follow);
    }
    bool any() const { return _any; }

private:
    void follow(TabulonRow* purse) {
        int64_t before = std::exchange(_amount, purse->getLong("amount"));
        int64_t lastRefill = std::exchange(_lastRefill, purse->getLong("sync_last"));
        int64_t refills = (_lastRefill - lastRefill) / std::max(1, purse->getInt("sync_frequency"));
        if (_amount > before + refills * purse->getInt("sync_amount")) _any = true;
    }

    int64_t _amount, _lastRefill;
    bool _any = false;
};

ResolveML::ResolveML(TabulonMLPtr ml, Action success, Action fail, Text shopTemplateKey, Text shopItemKey,
                     TabulonMLPtr wanted)
    : _ml(std::move(ml)),
      _wanted(std::move(wanted)),
      _success(std::move(success)),
      _fail(std::move(fail)),
      _shopTemplateKey(std::move(shopTemplateKey)),
      _shopItemKey(std::move(shopItemKey)) {
    auto cell = firstCell(*_ml);
    if (!cell || _ml->canAfford())
        giveUp();
    else if (cell->rowSet() != "currencies")
        Helpers::LogWarning("Resolver does not support this ML");
    else
        resolve(Convert::integer32(cell->rowKey()).value_or(0));
}

bool ResolveML::isValidCurrency(int32_t id) {
    return std::find(std::begin(validCurrencies), std::end(validCurrencies), id) != std::end(validCurrencies);
}

void ResolveML::resolve(int32_t currency) {
    if (isValidCurrency(currency)) sayCannotAfford();

    Text stockUp = stockUpKey(currency);
    if (_shopItemKey.empty() && stockUp.empty()) {
        sayCannotAfford();
        return giveUp();
    }
    _openedDialog = true;
    _purse = (*Game::Me())["currencies"]->getOrCreate(currency);
    if (!_shopTemplateKey.empty()) stockUp = _shopTemplateKey;
    if (!_shopItemKey.empty())
        ModalShopItem1::Make([resolver = *this](ModalShopItem1& offer) { resolver.finishAfter(offer); }, _shopItemKey);
    else if (currency == Constants::Currencies::BingoTokenId && ModalFreeTokens::AnythingWaits())
        offerFreeTokens(stockUp);
    else
        openStockUp(stockUp);
}

void ResolveML::offerFreeTokens(const Text& stockUp) const {
    ModalFreeTokens::Make(_ml, [resolver = *this, stockUp](ModalFreeTokens& dialog) {
        lookWhenHeWasAway(dialog, &ModalFreeTokens::decide, resolver._ml);
        whenLeaving(dialog, [resolver, stockUp, &dialog, gain = std::make_shared<Gain>(resolver._purse)] {
            if (dialog.leadsToShop()) return resolver.openStockUp(stockUp);
            dialog.covered() && gain->any() ? resolver.finish() : resolver.giveUp();
        });
    });
}

void ResolveML::openStockUp(const Text& stockUp) const {
    // Before the dialog shows, since it may close itself at once.
    ModalShopStockup1::Make(
        _ml,
        [resolver = *this](ModalShopStockup1& offers) {
            offers.leaveOutWhatAsksFor(resolver._wanted);
            lookWhenHeWasAway(offers, &ModalShopStockup1::closeWhenCovered, resolver._ml);
            resolver.finishAfter(offers);
        },
        stockUp);
}

Text ResolveML::stockUpKey(int32_t currency) const {
    if (currency == Constants::Currencies::BingoTokenId) return "modal_shop_stockup_bingo_tokens";
    if (currency == Constants::Currencies::ClubBallId) return "modal_shop_stockup_club_balls";
    if (currency == Constants::Currencies::PinkTicketId && !Helpers::settingString("pinkTicket_stockup", "").empty())
        return "modal_shop_stockup_pink_tickets";
    return {};
}

// What he gets elsewhere meanwhile is not meant for this.
template <class Dialog>
void ResolveML::finishAfter(Dialog& dialog) const {
    auto bought = std::make_shared<bool>(false);
    dialog.onSuccessfulBuy.add([bought] { *bought = true; });
    whenLeaving(dialog, [resolver = *this, bought] { *bought ? resolver.finish() : resolver.giveUp(); });
}

void ResolveML::finish() const {
    if (!_ml->canAfford()) return giveUp();
    if (_success) _success();
}

void ResolveML::giveUp() const {
    if (_fail) _fail();
}
