#pragma once

#include "framework/dialogs/mono_modal_animated.hpp"

class LiveOperation;

// Base of the dialogs with which a live operation takes its turn in the lobby's queue. The queue goes on when it
// closes.
class ModalLiveOpsPop : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    virtual void init(LiveOperation& operation, Action next);  // before `make`

protected:
    LiveOperation* _op = nullptr;
};
