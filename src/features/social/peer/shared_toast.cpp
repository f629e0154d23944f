/*
 * Shows one toast with a player's picture: it slides in, stays for the reading time and leaves.
 * Make() fills it and hands it to takeTurn(); the timer, close(), action() and wasLookedAt() all
 * end in goDown(), where `_down` lets only the first through. The callback comes one frame after
 * destruction, and P2PListener relies on it to play its next toast.
 */
#include "features/social/peer/shared_toast.hpp"

#include "common/audio/sound_player.hpp"
#include "common/content/content_slot.hpp"
#include "common/game/deferred.hpp"
#include "common/templates/templates.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "features/social/avatar/shared_avatar.hpp"
#include "framework/canvas/canvas_manager.hpp"

class SharedToast::ParentState : public StateOf<SharedToast> {};
class SharedToast::StateAction : public ParentState {};
class SharedToast::StateActionComplete : public ParentState {};

const ClassInfo SharedToast::info("SharedToast", &Toast::info, makes<SharedToast>(),
                                  {field("_container", &SharedToast::_container),
                                   field("_actionButton", &SharedToast::_actionButton),
                                   field("_avatar", &SharedToast::_avatar), field("_text", &SharedToast::_text),
                                   field("_actionIcon", &SharedToast::_actionIcon),
                                   field("_shownY", &SharedToast::_shownY), field("_hiddenY", &SharedToast::_hiddenY)},
                                  {method("close", &SharedToast::close), method("action", &SharedToast::action),
                                   method("tapPlate", &SharedToast::tapPlate)});

namespace {
constexpr double slideSeconds = 0.6;
}  // namespace

SharedToast* SharedToast::Make(const Text& userId, const Text& text, Action closeAction, Action buttonAction,
                               const Text& actionIcon, Action callback, const char* sound) {
    Object* made =
        Helpers::CreateSceneObject("shared/sharedToast", CanvasManager::GetLayer(CanvasManager::Layer::TopMost));
    auto* toast = made ? made->get<SharedToast>() : nullptr;
    if (!toast) {
        // The caller may be waiting for the callback to go on, so it comes without a toast too,
        // and a frame later so that it doesn't run inside Make().
        if (callback) Game::WaitOneFrame(std::move(callback));
        return nullptr;
    }
    // The actions go in before init(), which reads _buttonAction to decide on the button, and
    // _sound before takeTurn(), as appear() plays it.
    toast->_closeAction = std::move(closeAction);
    toast->_buttonAction = std::move(buttonAction);
    toast->_callback = std::move(callback);
    toast->_sound = sound;
    toast->init(userId, text, actionIcon);
    toast->takeTurn();
    return toast;
}

void SharedToast::init(const Text& userId, const Text& text, const Text& actionIcon) {
    _avatar->process(userId);
    _text->setText(Markup::literal(text));  // it holds a player's name
    // A wave icon with an action shows the button; an action without an icon, as for a received
    // letter, leaves it hidden and tapPlate() takes the tap.
    bool acts = _buttonAction && !actionIcon.empty();
    _actionButton->setActive(acts);
    if (!acts) return;
    toState<StateAction>();
    Helpers::SetContent(_actionIcon.get(), actionIcon);
}

// While it moves, whatever lies below can be tapped.
void SharedToast::appear() {
    SoundPlayer::PlaySound(_sound);
    _container->setAnchoredPosition({_container->anchoredPosition().x, _hiddenY});
    _motion = Sequence(this);
    _motion.append(tween::moveYTo(_container, _shownY, slideSeconds))
        .call([this] { _container->get<CanvasGroup>()->setTakesTaps(true); })
        .wait(readingSeconds())
        .call([this] { goDown(); });
}

void SharedToast::close() {
    if (_down) return;
    if (_closeAction) _closeAction();
    goDown();
}

void SharedToast::action() {
    if (_down) return;
    toState<StateActionComplete>();
    if (_closeAction) _closeAction();
    // goDown() sets `_down` before the button's action runs, so whatever that action opens or
    // calls can't trigger the toast a second time.
    goDown();
    if (_buttonAction) _buttonAction();
}

void SharedToast::tapPlate() {
    if (_buttonAction && !_actionButton->active()) action();
}

void SharedToast::goDown() {
    if (std::exchange(_down, true)) return;
    leave();
}

void SharedToast::onDestroyed() {
    Toast::onDestroyed();
    // Deferred so that the next toast isn't made while this one is being destroyed.
    if (_callback) Game::WaitOneFrame(std::exchange(_callback, {}));
}
