#pragma once

#include "engine/motion/sequence.hpp"
#include "framework/states/mono_state_machine.hpp"

class Image;
class Label;
class SharedAvatarRound;

// A line about another player, with his picture: it rises from the lower edge above everything else, stays for three
// seconds and sinks again, sooner when a dialog opens. It may carry one button, such as a wave back. Who wants to show
// several one after another waits for `callback`, which also comes when the toast has gone with its screen.
class SharedToast : public MonoStateMachine {
    REGISTERED_CLASS
public:
    // The button shows when it has both a picture and something to do. `closeAction` runs when the player closes the
    // toast or uses its button.
    static SharedToast* Make(const Text& userId, const Text& text, Action closeAction = {}, Action buttonAction = {},
                             const Text& actionIcon = {}, Action callback = {});

    void close();
    void action();
    void goDown();

private:
    class ParentState;
    class StateAction;
    class StateActionComplete;
    void init(const Text& userId, const Text& text, const Text& actionIcon);
    void onStarted() override;
    void onDestroyed() override;

    // Authored.
    Ref<Object> _container, _actionButton;
    Ref<SharedAvatarRound> _avatar;
    Ref<Label> _text;
    Ref<Image> _actionIcon;
    float _shownY = 272, _hiddenY = -10;

    Action _closeAction, _buttonAction, _callback;
    Sequence _stay;
    bool _down = false;
};
