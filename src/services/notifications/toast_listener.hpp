#pragma once

#include "engine/scene/component.hpp"

// On a screen: says whether toasts may come up by themselves just now.
class ToastListener : public Component {
    REGISTERED_CLASS
public:
    void setToastAutoPlay(bool on) { _toastAutoPlay = on; }
    bool toastAutoPlay() const { return _toastAutoPlay; }

private:
    bool _toastAutoPlay = true;
};
