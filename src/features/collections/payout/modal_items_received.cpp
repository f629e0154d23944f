#include "features/collections/payout/modal_items_received.hpp"

#include <algorithm>

#include "base/registry/convert_geometry.hpp"
#include "base/value/convert.hpp"
#include "common/localization/mono_text_localized.hpp"
#include "common/rules/payouts.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "data/ml/leaves/cell.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/motion/tweens.hpp"
#include "engine/particles/particles.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "features/collections/inventory/shared_inventory_toast1.hpp"
#include "features/collections/payout/reward_rows.hpp"
#include "framework/dialogs/modal_blocker.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/lobby_pause.hpp"
#include "fx/skeleton/animation_sequence_skeleton.hpp"
#include "net/pipeline/keep_reply.hpp"
#include "services/notifications/toast_listener.hpp"
#include "sync/conversion/item_conversion_sequence.hpp"

using Received = ModalItemsReceived;

const ClassInfo Received::info("ModalItemsReceived", &MonoModal::info, makes<Received>(),
                               {field("_grid1", &Received::_grid1),
                                field("_grid2", &Received::_grid2),
                                field("_grid3", &Received::_grid3),
                                field("_tray1", &Received::_tray1),
                                field("_tray3", &Received::_tray3),
                                field("_rows", &Received::_rows),
                                field("_rowsRoom", &Received::_rowsRoom),
                                field("_slotRoom", &Received::_slotRoom),
                                field("_greatestScale", &Received::_greatestScale),
                                field("_burst", &Received::_burst),
                                field("_burstParticles", &Received::_burstParticles),
                                field("_claimButtonGroup", &Received::_claimButtonGroup),
                                field("_banner", &Received::_banner),
                                field("_claimButton", &Received::_claimButton),
                                field("_claimScreen", &Received::_claimScreen),
                                field("_textTitle", &Received::_textTitle),
                                field("_toast", &Received::_toast),
                                field("_collectionSound", &Received::_collectionSound),
                                field("_introAnimateSfx", &Received::_introAnimateSfx),
                                field("_fairyGodMother", &Received::_fairyGodMother),
                                field("_popCircles", &Received::_popCircles),
                                field("_fairyGodMotherTransform", &Received::_fairyGodMotherTransform),
                                field("_fairyGodMotherAnimation", &Received::_fairyGodMotherAnimation),
                                field("_fairyGodMotherExitAnimation", &Received::_fairyGodMotherExitAnimation),
                                field("_tweenSpeedupSpeed", &Received::_tweenSpeedupSpeed),
                                field("_tutorialPayoutComplete", &Received::_tutorialPayoutComplete),
                                field("_tutorialPauseComplete", &Received::_tutorialPauseComplete)},
                               {method("tapClaim", &Received::tapClaim)},
                               {function("MakeTutorialPayoutLobby", &Received::MakeTutorialPayoutLobby),
                                function("MakeTutorialPayoutGame5", &Received::MakeTutorialPayoutGame5)});

class Received::ParentState : public StateOf<Received> {};
class Received::StateFew : public ParentState {
    void enter() override { _m->layOut(1); }
};
class Received::StateMany : public ParentState {
    void enter() override { _m->layOut(2); }
};
class Received::StateMore : public ParentState {
    void enter() override { _m->layOut(3); }
};

namespace {
constexpr int32_t toastHoldSetting = 558;

void allowToasts(bool allow) {
    if (auto* toasts = Context::Get<ToastListener>()) toasts->setToastAutoPlay(allow);
}

TabulonMLLeafCell& cellOf(const TabulonMLPtr& token) {
    return static_cast<TabulonMLLeafCell&>(*token);
}

// Only single cells that players are meant to see; the points of a contest come last.
TabulonMLPtr thingsToShow(const TabulonMLPtr& payout) {
    std::vector<TabulonMLPtr> tokens = Helpers::filterDauber(Helpers::StripNonDisplayTokens(payout))->tokens();
    std::stable_partition(tokens.begin(), tokens.end(), [](const TabulonMLPtr& token) {
        return cellOf(token).rowSet() != Constants::Currencies::TableName ||
               Convert::integer32(cellOf(token).rowKey()) != Constants::Currencies::TournamentPointsId;
    });
    TabulonMLPtr all = TabulonML::Make(List());
    for (const TabulonMLPtr& token : tokens) all->merge(token);
    return all;
}

// Some things set off a show of their own, which needs a moment before the caller goes on.
bool delaysResume(const TabulonMLPtr& token) {
    TabulonMLLeafCell& cell = cellOf(token);
    Value keys = Helpers::settingJson("modal_items_delay_currencies")[cell.rowSet().view()];
    Text own = cell.rowSet() == "personal" || cell.rowSet() == "users" ? cell.column() : cell.rowKey();
    return keys.ifList() &&
           std::ranges::any_of(*keys.ifList(), [&](const Value& key) { return Convert::text(key) == own; });
}
}  // namespace

// Appearing

void Received::present(const TabulonMLPtr& payout, Options options) {
    if (options.req) _req = keepReply(*options.req);
    _originPoint = options.origin;
    _atoB = options.atob;
    _resumeUpdate = _callback = std::move(options.resumeUpdate);
    _onTapClaim = std::move(options.onTapClaim);
    _autoClaim = options.autoClaim;
    _closesNext = options.closesNext;
    _payout = thingsToShow(payout);
    _childCount = _payout->tokens().size();
    if (_childCount == 0) return closeEmpty();
    if (object().active()) appear();
}

void Received::appear() {
    make();
    allowToasts(false);
    if (_claimButton && _autoClaim) _claimButton->object().setActive(false);
    if (_toast)
        _toast->init(_payout);
    else
        _ownToast = _toast = SharedInventoryToast1::Make(_payout);

    size_t rows = RewardRows::neededFor(_childCount);
    if (rows == 1)
        toState<StateFew>();
    else if (rows == 2)
        toState<StateMany>();
    else
        toState<StateMore>();
    _lobby = std::make_shared<LobbyPause>();
}

// A reply that pays nothing may still have converted something.
void Received::closeEmpty() {
    if (!_req) return close();
    _callback = {};
    close();
    allowToasts(false);
    runItemConversion(_resumeUpdate);
}

void Received::setTitleText(const Text& title) {
    if (!_textTitle) return;
    if (auto* usual = _textTitle->object().get<MonoTextLocalized>()) usual->destroyNow();
    _textTitle->setText(title);
}

// The rows

bool Received::inOneRow() const {
    return state<StateFew>();
}

std::array<MLDisplay*, 3> Received::grids() const {
    return {_grid1.get(), _grid2.get(), _grid3.get()};
}

void Received::layOut(size_t rows) {
    _tray1->setActive(rows > 1);
    _tray3->setActive(rows > 2);
    RewardRows::fill(grids(), rows, _payout);
    fitRows();
    _introDue.stop();
    _introDue = afterSeconds(0.5, [this] { animate2(); });
}

void Received::fitRows() {
    Vec2 needed{1, 0};
    for (MLDisplay* grid : grids()) {
        if (!grid->object().active()) continue;
        needed.x = std::max(needed.x, static_cast<float>(grid->object().childCount()) * _slotRoom.x);
        needed.y += _slotRoom.y;
    }
    _rows->setScale(std::min({_greatestScale, _rowsRoom.x / needed.x, _rowsRoom.y / needed.y}));
}

void Received::addItemToTray(Object* item) {
    if (!item || closing()) return;
    if (inOneRow() && RewardRows::neededFor(_childCount + 1) > 1) {
        toState<StateMany>();
        if (_intro.motion()) _grid1->object().get<CanvasGroup>()->setAlpha(1);  // too late for the intro to fade it in
    }
    item->setParent(&_grid2->object());
    fitRows();
}

void Received::countWithIt(const TabulonMLPtr& payout) {
    if (_claimStarted || !_toast) return;
    _payout->merge(thingsToShow(payout));
    _toast->init(_payout);
}

void Received::placeChicklets(Object& holder, Object& parent) {
    while (holder.childCount() > 0) {
        Object* last = holder.childAt(holder.childCount() - 1);
        last->setParent(&parent);
        last->toBack();
    }
}

// Claiming

void Received::processInput() {
    if (_claimButtonGroup && _claimButtonGroup->interactable()) tapClaim();
}

void Received::tapClaim() {
    if (closing()) return;
    if (std::exchange(_claimStarted, true)) return hurry();
    // Who is quicker than the intro still sees what he claims. Banner and button slide in to the end.
    if (!_claimButtonGroup || !_claimButtonGroup->interactable()) {
        _introDue.stop();
        animate2();
        _intro.complete();
    }
    if (_claimButtonGroup) _claimButtonGroup->setInteractable(false);
    lowerToast([this] { _onTapClaim ? _onTapClaim() : animateOut(); });
    if (_autoClaim) hurry();  // he has claimed it before it came, and wants to go on
}

void Received::hurry() {
    if (_claimScreen) _claimScreen->setInteractable(false);
    Tweens::current().setSpeed(static_cast<double>(_tweenSpeedupSpeed), this);
}

void Received::lowerToast(Action then) {
    constexpr float seconds = 0.5f;
    holdBackPayout();
    if (_toast && _atoB) _toast->animateDown(seconds);
    Sequence(this).wait(seconds).call(std::move(then));
}

void Received::holdBackPayout() {
    if (_toast && _atoB) _tutorialZML ? _toast->resetInventory() : _toast->holdBackPayout();
}

// Going

void Received::tryDone() {
    auto resume = [this] {
        if (_resumeUpdate && !closing()) guard("resuming after a payout", _resumeUpdate);
    };
    auto finish = [this] {
        if (!closing()) done();
    };
    if (_resumeUpdate && std::ranges::any_of(_payout->tokens(), delaysResume)) {
        afterSeconds(0.5, resume);
        afterSeconds(1.25, finish);
        return;
    }
    resume();
    finish();
}

void Received::done() {
    if (!_atoB || !_toast || !_toast->hasActiveInventory()) return runDoneCallbacks();
    float hold = Helpers::settingFloat(toastHoldSetting);
    bool staysDark =
        _leadsOn || _customConversions || (_req && ItemConversionSequence::RequestContainsConversions(*_req));
    if (blocker() && !staysDark) blocker()->fadeBlocker(static_cast<double>(hold * 1.5f));
    Sequence(this).wait(static_cast<double>(hold)).append(_toast->animateUp(hold / 2)).call([this] {
        runDoneCallbacks();
    });
}

void Received::runDoneCallbacks() {
    if (!_req && !_customConversions) return close();
    Action convert = [this] {
        Tweens::current().setSpeed(1);
        runItemConversion(whileAlive(this, [this] { close(); }));
    };
    if (!Helpers::settingBool("supply_text_try_wait", false)) return convert();
    float wait = Helpers::settingFloat("supply_text_try_wait_time", 0);
    wait > 0 ? afterSeconds(static_cast<double>(wait), convert) : nextFrame(convert);
}

void Received::runItemConversion(Action then) {
    constexpr auto layer = CanvasManager::Layer::TopMost;
    auto conversions =
        _customConversions ? ItemConversionSequence(*_customConversions, layer) : ItemConversionSequence(*_req, layer);
    conversions.setOrigin(_originPoint.get());
    conversions.run([then = std::move(then)] {
        allowToasts(true);
        if (then) then();
    });
}

void Received::close() {
    if (std::exchange(_closeLocked, true)) return;
    setClosing();
    release();
    if (_callback) guard("resuming after a payout", _callback);
    if (blocker()) blocker()->outlive();  // a box that was in it has been opened in its dusk
    MonoModal::close();
}

void Received::onDestroyed() {
    if (!std::exchange(_closeLocked, true)) release();
    MonoModal::onDestroyed();
}

// However it ends, the screen goes on and its counters show what the player has.
void Received::release() {
    if (_purseRises) _purseRises();
    if (_atoB && _childCount > 0) SharedInventoryToast1::ResetAmounts(*_payout);
    if (_ownToast) _ownToast->object().destroy();
    _lobby = nullptr;
    allowToasts(true);
}
