/*
 * Shows the player's reading glasses as a countdown, as a number of rounds, or as a grey icon with
 * a request to get some. A display compares an end time with the server's clock and moves to a
 * state, whose enter() writes the label. The countdown state then calls the display's tick(),
 * which looks at the end again and leaves the state when no time remains. Glasses fetches end and
 * charges itself and chooses between them; GlassesCounter passes its column's value to a
 * GlassesTime, which knows time alone.
 */
#include "room/daub/shared_daub_highlight_display.hpp"

#include "base/life/callback.hpp"
#include "base/text/format.hpp"
#include "common/settings/settings.hpp"
#include "data/user/user.hpp"
#include "display/info/modal_currency_info.hpp"
#include "engine/text/label.hpp"
#include "features/store/shop/open_shop.hpp"
#include "framework/core/countdown.hpp"
#include "framework/core/ticking_timer.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/root/game.hpp"
#include "net/pipeline/server_time.hpp"
#include "room/daub/daub_highlighter.hpp"

using Face = DaubHighlightFace;
using Glasses = SharedDaubHighlightDisplay;
using GlassesTime = SharedDaubHighlightStateDisplayer;
using GlassesCounter = SharedDaubHighlightDisplay1;

// There is no maker here: tick() is pure, so only the derived displays can be created.
const ClassInfo Face::info("DaubHighlightFace", &MonoStateMachine::info, nullptr,
                           {field("_highlightText", &Face::_highlightText),
                            field("_highlightTextBuy", &Face::_highlightTextBuy),
                            field("_highlightIcon", &Face::_highlightIcon),
                            field("_tweenOnStart", &Face::_tweenOnStart)});
const ClassInfo Glasses::info(
    "SharedDaubHighlightDisplay", &Face::info, makes<Glasses>(),
    {field("_shopButton", &Glasses::_shopButton), field("_showShopButton", &Glasses::_showShopButton),
     field("tutorialHighlighter", &Glasses::tutorialHighlighter)},
    {method("updateToCurrentTime", &Glasses::updateToCurrentTime),
     method("fillHighLighttimeAnim", &Glasses::fillHighLighttimeAnim), method("tapMoreBoosts", &Glasses::tapMoreBoosts),
     method("tapDescription", &Glasses::tapDescription), method("tapCounter", &Glasses::tapCounter),
     method("hideShopButton", &Glasses::hideShopButton)});
const ClassInfo GlassesTime::info("SharedDaubHighlightStateDisplayer", &Face::info, makes<GlassesTime>());
const ClassInfo GlassesCounter::info(
    "SharedDaubHighlightDisplay1", &SharedInventoryTabulonRow::info, makes<GlassesCounter>(),
    {field("_highlightDisplay", &GlassesCounter::_highlightDisplay), field("_shopButton", &GlassesCounter::_shopButton),
     field("tutorialHighlighter", &GlassesCounter::tutorialHighlighter)},
    {method("fillHighLighttimeAnim", &GlassesCounter::fillHighLighttimeAnim),
     method("tapMoreBoosts", &GlassesCounter::tapMoreBoosts), method("tapDescription", &GlassesCounter::tapDescription),
     method("hideShopButton", &GlassesCounter::hideShopButton)});

namespace {
// The filling counts as seen 0.2 seconds after it has ended. SharedDaubHighlightStateDisplayer
// repeats the 1 second of fillSeconds in its header, so the two must change together.
constexpr double countSeconds = 0.5, fillSeconds = 1, fillSeenAfter = 1.2;
}

// What they share

class Face::StateWithout : public StateOf<Face> {
public:
    void enter() override {
        if (_m->_highlightIcon) _m->_highlightIcon->setGrey(0.8f);
        _m->_highlightTextBuy.addText(_m->_highlightText.get());
        _m->_highlightTextBuy.apply({});
    }
};

// The first showing may skip the count and start ticking directly. Otherwise the label counts up
// for half a second and ticking starts after that, so that the two don't write to the label at the
// same time.
class Face::StateCountdown : public StateOf<Face> {
    void enter() override {
        if (_m->appearsAtOnce()) return tickOn();
        _m->countUp(_m->_highlightEndtime, countSeconds).target(this).onComplete([this] {
            tickOn();
            _m->tick();
        });
    }
    void tickOn() {
        _m->showCountdown(_m->_highlightEndtime);
        TickingTimer(this, 1, [this] { _m->tick(); });
    }
};

bool Face::timeRemains() const {
    // An end that equals the present moment is already over, and so is the initial 0.
    return _highlightEndtime > ServerTime::Now();
}

void Face::showText(const Text& text) {
    if (_highlightIcon) _highlightIcon->setGrey(0);
    if (_highlightText) _highlightText->setText(text);
}

void Face::showCountdown(int32_t endTime) {
    showText(timeUntil(endTime));
}

// What moves is an end time, not a duration. With now at 1000 and the end at 4600, the step at
// 2800 shows about 1800 still to go.
Tween Face::countUp(int32_t endTime, double seconds) {
    return tween::between(this, ServerTime::Now(), endTime, seconds, [this](int32_t shown) { showCountdown(shown); });
}

// Time or rounds

class Glasses::StateActiveTime : public StateCountdown {};

class Glasses::StateInactive : public StateWithout {
    void enter() override {
        StateWithout::enter();
        if (!Game::Me()) return;
        // Either row can bring glasses, so both are watched, and a row that is missing is passed
        // over. The machine is asked for as Glasses because the inherited _m is only a Face, which
        // has no updateToCurrentTime().
        for (const TabulonRowPtr& row : {Game::Me()->personal(), daubHighlighter::chargesRow()})
            if (row) row->onUpdate.add(this, [this](TabulonRow*) { machine<Glasses>()->updateToCurrentTime(); });
    }
};

class Glasses::StateActiveGame : public StateOf<Glasses> {
    void enter() override {
        daubHighlighter::chargesRow()->onUpdate.add(this, [this](TabulonRow*) {
            // With the last round gone the display chooses anew: time may still remain, which
            // leads to the countdown and not to the grey icon.
            if (daubHighlighter::charges() < 1) return _m->updateToCurrentTime();
            count();
        });
        if (_m->appearsAtOnce())
            show(daubHighlighter::charges());
        else
            count();
    }
    void count() {
        // A change during a count must stop the old tween, or two would write to the label. The
        // new one starts from the number now shown: stopped at 6 on the way from 5 to 8, it goes
        // on from 6.
        _count.kill();
        _count = tween::between(this, _shown, daubHighlighter::charges(), countSeconds, [this](int32_t n) { show(n); });
    }
    void show(int32_t charges) {
        _shown = charges;
        _m->showText(Format::grouped(charges));
    }

    int32_t _shown = 0;
    Tween _count;
};

void Glasses::onStarted() {
    Face::onStarted();
    if (_shopButton && !_showShopButton) hideShopButton();
    // If init() came first, its earlier end time must stay on show, so the start doesn't replace
    // it with the present one.
    if (!_startedByInit) updateToCurrentTime();
}

void Glasses::init(TabulonML& ml) {
    _startedByInit = true;
    // Takes the reward off again: with an end at 10000 and a reward of 600, the display starts
    // from 9400.
    _highlightEndtime = daubHighlighter::endTime() - static_cast<int32_t>(ml.target());
    determineState();
}

void Glasses::updateToCurrentTime() {
    _highlightEndtime = daubHighlighter::endTime();
    determineState();
}

void Glasses::determineState() {
    bool rounds = daubHighlighter::charges() > 0;
    bool timeFirst = Helpers::settingBool("game_based_daub_highlighter", false);
    // When he has both, the setting decides. With 300 seconds and 4 rounds left, the rounds show
    // by default and the time only if the setting is on.
    if (timeRemains() && (timeFirst || !rounds)) {
        // A state that is already active isn't entered again, since that would start its count
        // over.
        if (!state<StateActiveTime>()) toState<StateActiveTime>();
    } else if (rounds) {
        if (!state<StateActiveGame>()) toState<StateActiveGame>();
    } else {
        toState<StateInactive>();
    }
    // Set after the state change, because enter() asks appearsAtOnce(), which is true only while
    // this is false.
    _started = true;
}

void Glasses::tick() {
    // The end is read again at each tick, so time won in the meantime joins the countdown without
    // a change of state.
    _highlightEndtime = daubHighlighter::endTime();
    if (timeRemains())
        showCountdown(_highlightEndtime);
    else
        determineState();
}

void Glasses::fillHighLighttimeAnim() {
    countUp(daubHighlighter::endTime(), fillSeconds);
    afterSeconds(fillSeenAfter, [this] { tutorialHighlighter = true; });
}

void Glasses::tapMoreBoosts() {
    if (_shop) return;
    Helpers::OpenShop(ShopTab::DaubHighlighter, whileAlive(this, [this](MonoModal& shop) { _shop = &shop; }));
}

void Glasses::tapDescription() {
    ModalMessage::Make(StringLocalized("daub_highlight_desc"));
}

void Glasses::tapCounter() {
    // A tap leads to the shop only if he has no glasses and the button is there and active. Where
    // the button has been hidden, the tap explains the glasses instead.
    bool asksToBuy = state<StateInactive>() && _shopButton && _shopButton->active();
    asksToBuy ? tapMoreBoosts() : tapDescription();
}

void Glasses::hideShopButton() {
    if (_shopButton) _shopButton->setActive(false);
}

// Time alone

class GlassesTime::StateInactive : public StateWithout {};
class GlassesTime::StateActive : public StateCountdown {};

// Leaves _started false, so the first determineState() can still show its time at once.
void GlassesTime::initialize() {
    toState<StateInactive>();
}

// While the countdown runs, a new end only changes the text and the stored value, which the next
// tick passes back in here. That same path finds the end of the time and turns the icon grey.
void GlassesTime::determineState(int32_t endTime) {
    _highlightEndtime = endTime;
    if (!timeRemains())
        toState<StateInactive>();
    else if (state<StateActive>())
        showCountdown(endTime);
    else
        toState<StateActive>();
    _started = true;
}

void GlassesCounter::initialize() {
    SharedInventoryTabulonRow::initialize();
    updateDisplayValue();
}

// The column's value is itself the end time. The duration is ignored and onComplete runs before
// this returns, whatever count the display has begun.
void GlassesCounter::updateDisplayValue(Action onComplete, float) {
    if (_highlightDisplay) _highlightDisplay->determineState(getCurrentValue());
    if (onComplete) onComplete();
}

void GlassesCounter::fillHighLighttimeAnim() {
    if (_highlightDisplay) _highlightDisplay->fillHighLighttimeAnim(getCurrentValue());
    afterSeconds(fillSeenAfter, [this] { tutorialHighlighter = true; });
}

void GlassesCounter::tapMoreBoosts() {
    Helpers::OpenShop(ShopTab::DaubHighlighter);
}

void GlassesCounter::tapDescription() {
    ModalCurrencyInfo::Make({.rowId = CurrencyRow});
}

void GlassesCounter::hideShopButton() {
    if (_shopButton) _shopButton->setActive(false);
}
