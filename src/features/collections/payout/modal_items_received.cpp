#include "features/collections/payout/modal_items_received.hpp"

#include <algorithm>

#include "base/log/log.hpp"
#include "base/registry/convert_geometry.hpp"
#include "base/value/convert.hpp"
#include "common/localization/mono_text_localized.hpp"
#include "common/rules/payouts.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/logging.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/ml/leaves/cell.hpp"
#include "data/types/type_select.hpp"
#include "display/counters/shared_inventory.hpp"
#include "display/rules/ml_display.hpp"
#include "display/tokens/chicklet_ml_token2.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/tweens.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "features/collections/inventory/shared_inventory_toast1.hpp"
#include "framework/core/threader.hpp"
#include "framework/dialogs/find_dialog.hpp"
#include "framework/dialogs/modal_blocker.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/lobby_pause.hpp"
#include "fx/skeleton/animation_sequence_skeleton.hpp"
#include "fx/tween/sequence_extensions.hpp"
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
constexpr size_t mostInOneRow = 3, mostInTwoRows = 6;

const Easing& easeOut() {
    return AnimationCurveLibrary::GetCurve(AnimationEase::EaseOut);
}

void allowToasts(bool allow) {
    if (auto* toasts = Context::Get<ToastListener>()) toasts->setToastAutoPlay(allow);
}

// In which a dialog sleeps. It ends with the call that would wake that: another one may play by then.
struct Bed {
    Ref<Object> object;
    ~Bed() {
        if (object && !World::current().ending()) object->destroy();
    }
};

TabulonMLLeafCell& cellOf(const TabulonMLPtr& token) {
    return static_cast<TabulonMLLeafCell&>(*token);
}

TabulonMLPtr payoutOf(std::span<const TabulonMLPtr> tokens) {
    TabulonMLPtr all = TabulonML::Make(List());
    for (const TabulonMLPtr& token : tokens) all->merge(token);
    return all;
}

// Only single cells that players are meant to see; the points of a contest come last.
TabulonMLPtr thingsToShow(const TabulonMLPtr& payout) {
    std::vector<TabulonMLPtr> tokens = Helpers::filterDauber(Helpers::StripNonDisplayTokens(payout))->tokens();
    std::stable_partition(tokens.begin(), tokens.end(), [](const TabulonMLPtr& token) {
        return cellOf(token).rowSet() != Constants::Currencies::TableName ||
               Convert::integer32(cellOf(token).rowKey()) != Constants::Currencies::TournamentPointsId;
    });
    return payoutOf(tokens);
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

// Opening

Received* Received::Make(const TabulonMLPtr& payout, Options options) {
    return open("modal/modalItemsReceived", payout, std::move(options));
}
Received* Received::Make(const ServerRequest& req, Action pause) {
    return Make(Helpers::ServerRequestPayout(req), {.resumeUpdate = std::move(pause), .req = &req});
}
Received* Received::Make(int32_t id, std::string_view typeTable, Action resumeUpdate, bool atob) {
    TypeRowPtr row = TypeSelect::Select(typeTable, id);
    if (!row) Log::error("there is no row " + std::to_string(id) + " in " + std::string(typeTable) + " to pay out");
    return Make(row ? row->getZML("payout") : nullptr, {.resumeUpdate = std::move(resumeUpdate), .atob = atob});
}
Received* Received::MakeBingoPass(const TabulonMLPtr& payout, Options options) {
    return open("modal/modalItemsReceivedBingoPass", payout, std::move(options));
}
Received* Received::MakeRestore(const TabulonMLPtr& payout, Action resumeUpdate, bool atob) {
    auto* modal = open("modal/modalItemsRestored", payout, {.resumeUpdate = std::move(resumeUpdate), .atob = atob});
    if (modal && !modal->closing()) modal->holdPurse();
    return modal;
}

Received* Received::MakeTutorialPayout(const Text& tutorialKey) {
    TypeRow* tutorial = TypeSelect::Select("tutorials")->firstWhere("key_name", tutorialKey);
    if (!tutorial) throw GameError("there is no tutorial " + tutorialKey.string() + " to pay out");
    TabulonMLPtr present = tutorial->getZML("payout");
    Received* modal = Make(present);
    if (!modal || modal->closing()) {
        present->pay();  // there is nothing to show, but it is owed all the same
        return modal;
    }
    modal->_tutorialZML = present;
    modal->setPause([modal] { modal->flagTutorialPause(); });
    modal->onClose.add([modal] { modal->_tutorialPayoutComplete = true; });
    modal->setLayer(CanvasManager::Layer::DoNotDestroy);
    if (modal->blocker()) modal->blocker()->setBlockerBehindModal();
    return modal;
}

Received* Received::Open() {
    return findDialog<Received>();
}

void Received::flagTutorialPause() {
    _tutorialZML->pay();
    _tutorialPauseComplete = true;
}

// What a late reply has paid sleeps until the player is free, and whoever waits for its end waits as long.
Received* Received::open(const Text& path, const TabulonMLPtr& payout, Options options) {
    auto bed = std::make_shared<Bed>();
    if (ServerRequest::PutOff([bed] { Wake(*bed->object); })) {
        bed->object = &Object::make("late");
        bed->object->setActive(false);
        bed->object->survive();
    }
    Object* made = Helpers::CreateSceneObject(path, bed->object.get());
    auto* modal = made ? made->get<Received>() : nullptr;
    if (modal)
        modal->present(payout ? payout : TabulonML::Make(List()), std::move(options));
    else if (options.resumeUpdate)
        options.resumeUpdate();
    return modal;
}

void Received::Wake(Object& asleep) {
    for (auto* modal : asleep.getAllBelow<Received>(true)) {
        modal->object().setParent(nullptr);
        modal->appear();
    }
}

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

    if (_childCount <= mostInOneRow)
        toState<StateFew>();
    else if (_childCount <= mostInTwoRows)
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

void Received::layOut(size_t rows) {
    _tray1->setActive(rows > 1);
    _tray3->setActive(rows > 2);
    std::vector<TabulonMLPtr> tokens = _payout->tokens();
    std::span<const TabulonMLPtr> left = tokens;
    size_t inEach = (tokens.size() + rows - 1) / rows;
    for (MLDisplay* grid : {_grid1.get(), _grid2.get(), _grid3.get()}) {
        size_t here = grid->object().active() ? std::min(inEach, left.size()) : 0;
        grid->show(payoutOf(left.first(here)));
        left = left.subspan(here);
    }
    fitRows();
    _introDue.stop();
    _introDue = afterSeconds(0.5, [this] { animate2(); });
}

void Received::fitRows() {
    Vec2 needed{1, 0};
    for (MLDisplay* grid : {_grid1.get(), _grid2.get(), _grid3.get()}) {
        if (!grid->object().active()) continue;
        needed.x = std::max(needed.x, static_cast<float>(grid->object().childCount()) * _slotRoom.x);
        needed.y += _slotRoom.y;
    }
    _rows->setScale(std::min({_greatestScale, _rowsRoom.x / needed.x, _rowsRoom.y / needed.y}));
}

void Received::addItemToTray(Object* item) {
    if (!item || closing()) return;
    if (_childCount + 1 > mostInOneRow && state<StateFew>()) {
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

// Coming in

void Received::playSound() const {
    SoundPlayer::PlaySoundClip(_introAnimateSfx);
}

void Received::animate2() {
    if (_intro.motion()) return;
    _intro = Sequence(this);
    if (!_fairyGodMotherAnimation.empty() && _fairyGodMother) {
        constexpr auto andIdle = AnimationSequenceSkeleton::PlayType::PlayOnceAndReturnToCurrentLoop;
        Sequence(this)
            .append(_fairyGodMother->playAtPoint(_fairyGodMotherAnimation, 1.35, andIdle))
            .join(tween::moveTo(_fairyGodMotherTransform, {-70, 150}, 0.6).ease(easeOut()));
        _intro.wait(0.5);
    }
    _intro.call([this] {
        playSound();
        if (_burstParticles) _burstParticles->play();
    });
    Helpers::NullCheck(_burst, "Burst");
    _intro.append(tween::fadeTo(_burst.get(), 0.4f, _burstParticles || state<StateFew>() ? 0.5 : 1));
    showThings();

    Helpers::NullCheck(_banner, "Banner");
    Helpers::NullCheck(_claimButtonGroup, "claim button group");
    slide(_intro, -15, 0, 1, 0.7).joinCall([this] {
        if (_claimButtonGroup) _claimButtonGroup->setInteractable(!_claimStarted);
        if (_claimScreen) _claimScreen->setInteractable(true);
    });
    if (!_autoClaim) return;
    _intro.wait(1).call([this] {
        if (!std::exchange(_claimStarted, true)) lowerToast([this] { animateOut(); });
    });
}

void Received::showThings() {
    if (!state<StateFew>()) {
        for (MLDisplay* grid : {_grid1.get(), _grid2.get(), _grid3.get()})
            _intro.join(tween::fadeTo(grid->object(), 1, 0.7));
        return;
    }
    _grid2->object().get<CanvasGroup>()->setAlpha(1);
    for (Object* thing : _grid2->object().children()) {
        auto* found = thing->get<CanvasGroup>();
        CanvasGroup& group = found ? *found : thing->add<CanvasGroup>();
        group.setAlpha(0);
        thing->setScale(0);
        _intro.join(tween::fadeTo(group, 1, 0.5)).join(tween::scaleTo(thing, 1, 0.5).ease(Ease::OutBack));
    }
}

// Banner and button also fade, since on a tall screen their ways end within it.
Sequence& Received::slide(Sequence& sequence, float bannerY, float buttonY, float alpha, double seconds) {
    Sequence both;
    for (auto [group, y] : {std::pair{_banner.get(), bannerY}, {_claimButtonGroup.get(), buttonY}})
        if (group)
            both.insert(0, tween::moveYTo(group->object(), y, seconds).ease(easeOut()))
                .insert(0, tween::fadeTo(group, alpha, seconds / 3));
    return sequence.append(both);
}

// Claiming

void Received::processInput() {
    if (_claimButtonGroup && _claimButtonGroup->interactable()) tapClaim();
}

void Received::tapClaim() {
    if (closing()) return;
    if (std::exchange(_claimStarted, true)) {
        if (_claimScreen) _claimScreen->setInteractable(false);
        return Tweens::current().setSpeed(static_cast<double>(_tweenSpeedupSpeed), this);
    }
    // Who is quicker than the intro still sees what he claims. Banner and button slide in to the end.
    if (!_claimButtonGroup || !_claimButtonGroup->interactable()) {
        _introDue.stop();
        animate2();
        _intro.complete();
    }
    if (_claimButtonGroup) _claimButtonGroup->setInteractable(false);
    lowerToast([this] { _onTapClaim ? _onTapClaim() : animateOut(); });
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

void Received::holdPurse() {
    _purseRises = SharedInventory::HoldBack(*_payout);
    OnModalOpen->add(this, [this](MonoModal&) { _purseRises(); });  // a shop above it counts what he pays
}

void Received::animateOut() {
    if (closing() || std::exchange(_leaving, true)) return;
    _claimStarted = true;
    _introDue.stop();
    _intro.kill();
    onLeaving();
    fadeWhatClosesNext();
    Sequence stage(this);
    slide(stage, 312, -375, 0, 1).join(tween::fadeTo(_burst.get(), 0, 0.5));
    if (!_fairyGodMotherExitAnimation.empty() && _fairyGodMother)
        Sequence(this)
            .append(_fairyGodMother->play(_fairyGodMotherExitAnimation))
            .join(tween::moveTo(_fairyGodMotherTransform, {210, -300}, 0.6).ease(Ease::InQuad))
            .call([this] { _fairyGodMother->object().setActive(false); });
    _atoB ? fly() : tryDone();
}

// With the carousel, if it is still a page of one: that closes with it.
void Received::fadeWhatClosesNext() {
    if (!_closesNext) return;
    Object* holder = _closesNext->object().parent();
    auto* around = holder ? holder->getAbove<MonoModal>() : nullptr;
    tween::fadeTo((around ? around : _closesNext.get())->rootCanvasGroup(), 0, 0.5);
}

void Received::fly() {
    holdBackPayout();
    SoundPlayer::PlaySoundClip(_collectionSound);
    if (_popCircles) _popCircles->play("medium");

    // The end waits for all flights, and for the counters: a thing that never flies is there at once.
    auto landing = std::make_shared<Threader>(1, whileAlive(this, [this] { tryDone(); }));
    for (ChickletMLToken2* thing : _rows->getAllBelow<ChickletMLToken2>()) {
        if (thing->atobed()) continue;
        landing->claim();
        thing->atob({.callback = [landing] { landing->release(); }, .disableOrigin = true, .centerBurst = true});
    }
    Sequence(this).wait(1.1).call([this, landing] {
        if (_purseRises) _purseRises();
        if (_toast) _toast->updateInventory();
        landing->release();
    });
    Sequence(this).wait(0.15).append(tween::fadeTo(*_rows, 0, 0.4));  // the empty slots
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
    Sequence(this)
        .wait(static_cast<double>(hold))
        .call([this, hold, staysDark] {
            if (blocker() && !staysDark) blocker()->fadeBlocker(static_cast<double>(hold / 2));
        })
        .append(_toast->animateUp(hold / 2))
        .call([this] { runDoneCallbacks(); });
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
