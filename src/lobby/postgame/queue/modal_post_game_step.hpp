#pragma once

#include "bingo/room/views.hpp"
#include "framework/dialogs/mono_modal.hpp"

class PostGameQueue;

// Base of the dialogs that the steps after a round open. Their set-up hands them the server's reply and the call that
// leads on, which comes once, when they close. The back key does nothing. They need no veil: the frame has one for all.
class ModalPostGameStep : public MonoModal, public IRoundDialog {
    REGISTERED_CLASS
public:
    ModalPostGameStep& initCallBack(Action callback);
    ModalPostGameStep& initPostGameQueue(PostGameQueue& queue);  // and its reply
    ModalPostGameStep& initPostGameResult(const Value& req);

    void processInput() override {}
    void close() override;
    virtual void doSkip(Action callback);  // ends at once, with this call in place of the other

protected:
    Ref<PostGameQueue> _queue;
    Value _req;
    Action _callback;
};
