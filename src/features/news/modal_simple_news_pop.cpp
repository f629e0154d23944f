#include "features/news/modal_simple_news_pop.hpp"

#include "base/value/convert.hpp"
#include "data/types/type_select.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/ui/button.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "framework/dialogs/after_closing.hpp"
#include "framework/dialogs/refusal.hpp"
#include "net/commands/live/schedule.hpp"
#include "net/commands/shop/purchases.hpp"

using Pop = ModalSimpleNewsPop;

const ClassInfo Pop::info("ModalSimpleNewsPop", &MonoModal::info, makes<Pop>(),
                          {field("_payout", &Pop::_payout), field("_schedulerId", &Pop::_schedulerId),
                           field("_shopItem", &Pop::_shopItem), field("_mainButton", &Pop::_mainButton)},
                          {method("tapButton", &Pop::tapButton)});

void Pop::make() {
    MonoModal::make();
    _liveOp = LiveOps::FindItemByContentId(_schedulerId);
    _mainButton->object().setActive(false);
    if (_liveOp && _liveOp->data().has("payout")) showPayout(_liveOp->data()["payout"]);
    if (_liveOp && _liveOp->data().has("prefab_key")) {
        _followUp = Convert::text(_liveOp->data()["prefab_key"]);
        _mainButton->object().setActive(true);
    }
    if (_shopItem < 1) return;
    if (TypeRowPtr item = TypeSelect::Select("shop_items", _shopItem)) showPayout(item->getRaw("payout"));
}

void Pop::showPayout(const Value& payout) {
    _zml = TabulonML::Make(payout);
    _payout->object().setActive(true);
    _payout->show(_zml);
    _mainButton->object().setActive(true);
}

void Pop::tapButton() {
    if (closing() || !_mainButton->interactable()) return;
    _mainButton->setResting(true);
    auto paid = whileAlive(this, [this](const ServerRequest& req) { afterPayout(req); });
    if (_zml && _liveOp)
        ServerBase::NewsPayout(_liveOp->id(), paid);
    else if (_zml && _shopItem > 0)
        ServerBase::ShopBuy(_shopItem, paid, true, whileAlive(this, [this] { afterMIR(); }));
    else
        afterMIR();
}

void Pop::afterPayout(const ServerRequest& req) {
    Action end = whileAlive(this, [this] { afterMIR(); });
    if (!req.wasSuccessful()) return apologizeForReward(end);
    afterClosing(ModalItemsReceived::Make(_zml), end);
}

void Pop::afterMIR() {
    if (closing()) return;
    if (!_followUp.empty()) MonoModal::Make(_followUp);
    close();
}
