#pragma once

#include "features/toasts/toast.hpp"

class Image;
class Label;
class SharedAvatarRound;

// A line about another player, with his picture. It may carry one button, such as a wave back. `callback` comes when
// the toast has gone, also with its screen.
class SharedToast : public Toast {
    REGISTERED_CLASS
public:
    // The button shows when it has both a picture and something to do; without a picture the whole toast is the button.
    // `closeAction` runs when the player closes the toast or uses its button.
    static SharedToast* Make(const Text& userId, const Text& text, Action closeAction = {}, Action buttonAction = {},
                             const Text& actionIcon = {}, Action callback = {}, const char* sound = "effects/toast");

    void close();
    void action();
    void tapPlate();
    void goDown();

private:
    class ParentState;
    class StateAction;
    class StateActionComplete;
    void init(const Text& userId, const Text& text, const Text& actionIcon);
    void appear() override;
    void wasLookedAt() override { goDown(); }
    void onDestroyed() override;

    // Authored.
    Ref<Object> _container, _actionButton;
    Ref<SharedAvatarRound> _avatar;
    Ref<Label> _text;
    Ref<Image> _actionIcon;
    float _shownY = 0, _hiddenY = -80;

    const char* _sound = nullptr;
    Action _closeAction, _buttonAction, _callback;
    bool _down = false;
};
