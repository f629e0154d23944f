#include "features/toasts/toast.hpp"

#include <algorithm>
#include <deque>

#include "base/time/clock.hpp"
#include "common/game/deferred.hpp"
#include "common/game/screens.hpp"
#include "common/localization/reading_time.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "features/progression/mascot/speech_bubble.hpp"
#include "features/toasts/quiet_lobby.hpp"
#include "framework/canvas/screen_use.hpp"
#include "framework/canvas/transform_extensions.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/screens/modal_screen_transition.hpp"

const ClassInfo Toast::info("Toast", &MonoStateMachine::info, nullptr, {field("_leastScale", &Toast::_leastScale)});

namespace {
struct Rack {
    Ref<Toast> showing;
    std::deque<Ref<Toast>> waiting;
    bool looksAgain = false;
};
PerWorld<Rack> rack;

CanvasGroup& groupOf(Object& object) {
    auto* group = object.get<CanvasGroup>();
    return group ? *group : object.add<CanvasGroup>();
}
}  // namespace

Toast* Toast::Showing() {
    return rack->showing.get();
}

bool Toast::WouldWait() {
    return Showing() || !rack->waiting.empty() || SpeechBubble::isOpening();
}

void Toast::takeTurn(Manners manners) {
    _manners = manners;
    TransformExtensions::SetCanvasLayer(object(), CanvasManager::Layer::TopMost);
    _home = object().anchoredPosition();
    object().setActive(false);
    rack->waiting.emplace_back(this);
    callNext();
}

void Toast::callNext() {
    if (rack->showing) return;
    if (SpeechBubble::isOpening()) return callNextSoon();  // it would lie on the words that are about to stand there
    std::erase_if(rack->waiting, [](const Ref<Toast>& toast) { return !toast; });
    auto next = std::ranges::find_if(rack->waiting, [](const Ref<Toast>& toast) { return toast->isDue(); });
    if (next == rack->waiting.end()) return rack->waiting.empty() ? void() : callNextSoon();
    Ref<Toast> called = *next;
    rack->waiting.erase(next);
    if (called->_cutShort && called->_isNews && !called->_isNews())
        return called->object().destroy();  // calls the next
    rack->showing = called;
    called->come();
}

void Toast::callNextSoon() {
    if (std::exchange(rack->looksAgain, true)) return;
    Game::DelayedCallback(
        [] {
            rack->looksAgain = false;
            callNext();
        },
        0.5);
}

// Who goes from one dialog to the next is left alone until he rests.
bool Toast::isDue() {
    constexpr double rest = 2;
    double now = Clock::current().gameTime();
    if (!mayCome()) _busyUntil = now;
    return mayCome() && (!_cutShort || now - _busyUntil >= rest);
}

bool Toast::mayCome() const {
    if (_manners == Manners::HoldsUpLobby) return !Game::inLobby() || !isPlayerBusy();
    return _manners == Manners::ComesOverDialogs || (ModalScreenTransition::isAway() && !isLobbyBusy());
}

void Toast::come() {
    constexpr double fading = 0.25;
    _motion.kill();  // it may still be on its way out
    object().setAnchoredPosition(_home);
    object().setScale(1);
    findPlace(0);
    object().setActive(true);
    groupOf(object()).setAlpha(0);
    tween::fadeTo(groupOf(object()), 1, fading);
    appear();

    // In a round and over dialogs it stays, but what opens, or has just opened, may need its place.
    constexpr double opening = 0.8, gliding = 0.3;
    auto lookAgain = [this] { afterSeconds(opening, [this] { findPlace(gliding); }); };
    lookAgain();
    _dialogs = MonoModal::OnModalOpen->add(this, [this, lookAgain](MonoModal&) {
        _covers = 0;
        lookAgain();
    });
}

// Who reads it does not want to follow it: only what has come up below it makes it move, and not a better place.
void Toast::findPlace(double seconds) {
    constexpr float aLittle = 1.f / 30;
    if (_seen) return;
    Rect now = object().worldRect();
    ScreenUse use(object());
    if (seconds > 0 && use.coverage(now) < _covers + aLittle) return;
    float shrunk = object().scale().x;
    Rect free = use.freePlace(Rect::at(now.position(), now.size() / shrunk), _leastScale);
    _covers = use.coverage(free);
    float growth = free.width / now.width;
    Vec2 place = free.position() + (object().worldPosition() - now.position()) * growth;
    if (seconds > 0) {
        tween::moveWorldTo(&object(), place, seconds);
        tween::scaleTo(&object(), shrunk * growth, seconds);
    } else {
        object().setScale(shrunk * growth);
        object().setWorldPosition(place);
    }
}

void Toast::onFrame() {
    MonoStateMachine::onFrame();
    if (Showing() != this) return;
    if (ModalScreenTransition::isAway()) _shownFor += Clock::current().frameTime();
    if (!_seen && !mayCome()) giveWay();
}

// It is the first to come back.
void Toast::giveWay() {
    constexpr double fading = 0.2, aLook = 1;
    _motion.kill();
    _dialogs = {};
    _cutShort = true;
    rack->showing = nullptr;
    rack->waiting.emplace_front(this);
    _motion = Sequence(this);
    _motion.append(tween::fadeTo(groupOf(object()), 0, fading)).call([this] { object().setActive(false); });
    callNextSoon();
    if (_shownFor >= aLook) wasLookedAt();
}

void Toast::leave(Action gone) {
    constexpr double fading = 0.25;
    hasBeenSeen();
    _motion.kill();
    groupOf(object()).setTakesTaps(false);
    tween::fadeTo(groupOf(object()), 0, fading).onComplete([this, gone = std::move(gone)] {
        object().destroy();
        if (gone) gone();
    });
}

void Toast::onDestroyed() {
    MonoStateMachine::onDestroyed();
    Game::WaitOneFrame(callNext);
}

double Toast::readingSeconds() const {
    size_t letters = 0;
    for (Label* label : object().getAllBelow<Label>()) letters += label->layout().characters().size();
    return secondsToRead(letters);
}
