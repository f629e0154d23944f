/*
 * Tracks how much of a crafting node is made and feeds that share to a fill image. After init has
 * stored the node and the operation, setup enters the default or premium state, which picks the
 * assets and then calls setInfo, or waits for the operation's onReady if it has not reset yet.
 * setInfo subscribes to the node's requirement and to the recipe rows; a change in either goes
 * through rowsUpdated and updateProgress to the subclass's reqMLProgress. A second class puts that
 * step off while its modal pauses listeners.
 */
#include "features/decorating/progress/shared_crafting_progress.hpp"

#include "base/text/format.hpp"
#include "common/base/conversions.hpp"
#include "common/settings/constants.hpp"
#include "data/ml/leaves/cell.hpp"
#include "data/user/user.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/tweens.hpp"
#include "features/decorating/dialog/modal_vovudi_vevov.hpp"
#include "features/decorating/event/progress_crafting_operation.hpp"
#include "features/decorating/progress/payout_view.hpp"
#include "framework/root/game.hpp"

using CraftingProgress = SharedCraftingProgress;

const ClassInfo CraftingProgress::info("SharedCraftingProgress", &MonoStateMachine::info, makes<CraftingProgress>(),
                                       {field("_container", &CraftingProgress::_container),
                                        field("_showAdditivePayout", &CraftingProgress::_showAdditivePayout)},
                                       {method("slideIn", &CraftingProgress::slideIn),
                                        method("slideOut", &CraftingProgress::slideOut),
                                        method("onReady", &CraftingProgress::onReady)});
const ClassInfo SharedCraftingProgress1::info("SharedCraftingProgress1", &CraftingProgress::info,
                                              makes<SharedCraftingProgress1>(),
                                              {field("_modal", &SharedCraftingProgress1::_modal)});

class CraftingProgress::ParentState : public StateOf<CraftingProgress> {
protected:
    void enter() override {
        _m->_isPremium ? _m->setPremiumAssets() : _m->setDefaultAssets();
        // Without a reset the widget gets its assets but no info yet; onReady later goes through
        // setup again to fill it in.
        if (_m->_op->hasReset()) return _m->setInfo();
        _m->_waitingForReady = _m->_op->onReady.add(_m, &CraftingProgress::onReady);
    }
};
class CraftingProgress::StateDefault : public ParentState {};
class CraftingProgress::StatePremium : public ParentState {};

void CraftingProgress::init(NodeType nType, const CraftingNode& node, bool isPremium,
                            ProgressCraftingLiveOperation& op) {
    _nType = nType;
    _node = node;
    _isPremium = isPremium;
    _op = &op;
}

void CraftingProgress::setup() {
    // Before init there is no operation, and setup does nothing.
    if (_op) _isPremium ? (void)toState<StatePremium>() : (void)toState<StateDefault>();
}
bool CraftingProgress::isPremium() const {
    return state<StatePremium>();
}
void CraftingProgress::onReady() {
    // Disconnected before setup, because entering a state may store a new connection in this same
    // field, which a later disconnect would drop.
    _waitingForReady.disconnect();
    setup();
}

void CraftingProgress::setInfo() {
    // Makes the first fill after this jump straight to its value; setFillAmount turns the flag
    // back on, so later changes can tween.
    _tweenNextFill = false;
    if (_req) _req->dispose();
    _req = _node->nodeRow()->getZML("req_ml");
    _req->activateEvents();
    _req->onProgress.add(this, [this](TabulonML&) { rowsUpdated(); });
    _rowSet = Game::Me()->getRowSet("crafting_recipes")->onUpdate.add(this, [this](auto&&...) { rowsUpdated(); });
    // The subscriptions above report changes, so the present state is drawn here without waiting
    // for one.
    updateProgress();
}

void CraftingProgress::updateProgress() {
    if (_req) reqMLProgress(*_req);
}

void SharedCraftingProgress1::rowsUpdated() {
    if (!_modal || !_modal->listenersPaused()) return updateProgress();
    // The update waits for the modal's next listenerPauseUpdated and then runs once, since the
    // connection is dropped first.
    _listener = _modal->listenerPauseUpdated.add(this, [this] {
        _listener.disconnect();
        updateProgress();
    });
}

// A room's share is its crafted pieces over its pieces, so 3 of 4 give 0.75, and a room without
// pieces gives 0. An area averages its rooms, each weighing the same however many pieces it has.
// Rooms at 1 and 0.5 give 1.5 / 2 = 0.75, or 1.5 / 3 = 0.5 with the parent included. For a room
// includeParent makes no difference.
float CraftingProgress::getCompleteAmount(Parent includeParent) const {
    auto share = [](const CraftingNode& room) {
        auto& pieces = room.childNodes();
        auto made = std::ranges::count_if(pieces, [](const CraftingNode& piece) { return piece.crafts() > 0; });
        return pieces.empty() ? 0 : static_cast<float>(made) / static_cast<float>(pieces.size());
    };
    if (_nType == NodeType::Room) return share(*_node);
    auto& rooms = _node->childNodes();
    if (rooms.empty()) return includeParent == Parent::Included && _node->crafts() > 1;
    float sum = 0;
    for (const CraftingNode& room : rooms) sum += share(room);
    return sum / static_cast<float>(rooms.size() + (includeParent == Parent::Included));
}

void CraftingProgress::setFillAmount(Image* fillImage, Parent includeParent, Filling tweenFill) {
    if (!fillImage) return;
    float amount = getCompleteAmount(includeParent);
    // A tween still running on the image would go on writing over the new amount.
    Tweens::current().kill(fillImage);
    // The exchange stands first in the condition, so the flag is turned back on even when the
    // caller asks for AtOnce.
    if (std::exchange(_tweenNextFill, true) && tweenFill == Filling::Tween)
        tween::fillTo(fillImage, amount, 1);
    else
        fillImage->setFillAmount(amount);
}

int32_t CraftingProgress::tokenDisplayCount(const std::vector<TabulonMLPtr>& tokens) {
    return static_cast<int32_t>(std::ranges::count_if(tokens, [](auto& token) { return token->hasDisplay(); }));
}

TabulonMLPtr CraftingProgress::filterZML(TabulonML& payout) const {
    std::vector<TabulonMLPtr> tokens = payout.tokens();
    auto written = [this](double amount, bool last) {
        return "x" + Format::grouped(Helpers::ToInt32(amount)) + (_showAdditivePayout && !last ? "  +" : "");
    };
    List shown, looks;
    int32_t position = 0, powerUps = 0;
    for (const TabulonMLPtr& token : tokens) {
        auto* cell = dynamic_cast<TabulonMLLeafCell*>(token.get());
        if (!cell || (++position, !cell->hasDisplay())) continue;
        // The overrides below go into a copy, which keeps them out of the payout's own cell.
        Map data = cell->data().copy();
        if (PayoutView::isPowerUp(*cell)) {
            powerUps += Helpers::ToInt32(cell->target());
        } else if (PayoutView::isLook(*cell)) {
            looks.add(data);
        } else {
            if (cell->rowSet() == "currencies" && cell->rowKey() == "27") data.set("sprite", "shop/tokens-1");
            data.set("amount_override", written(cell->target(), position == tokenDisplayCount(tokens)));
            if (tokens.size() > 2) data.set("text_size", 40);
            shown.add(data);
        }
    }
    if (powerUps > 0) {
        Map all = PayoutView::powerUps(powerUps, Constants::Currencies::RandomPowerUpId);
        all.set("amount_override", written(powerUps, looks.empty()));
        // The size goes by the number of tokens before merging: three power-up tokens shown as one
        // still get 40, two get 50.
        all.set("text_size", tokens.size() < 3 ? 50 : 40);
        shown.add(all);
    }
    for (const Value& look : looks) shown.add(look);
    return TabulonML::Make(shown);
}

void CraftingProgress::slideIn() {
    tween::pivotTo(_container, {_container->pivot().x, 1.15f}, 0.5).onComplete(whileAlive(this, [this] {
        _onScreen = true;
    }));
}

void CraftingProgress::slideOut() {
    // setup waits for the end of the slide, so state and info are renewed after the move and not
    // during it.
    tween::pivotTo(_container, {_container->pivot().x, -0.15f}, 0.5).onComplete(whileAlive(this, [this] {
        _onScreen = false;
        setup();
    }));
}
