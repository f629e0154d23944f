#include "lobby/postgame/queue/modal_post_game_step.hpp"

#include "lobby/postgame/queue/post_game_queue.hpp"

const ClassInfo ModalPostGameStep::info("ModalPostGameStep", &MonoModal::info, makes<ModalPostGameStep>());

ModalPostGameStep& ModalPostGameStep::initCallBack(Action callback) {
    _callback = std::move(callback);
    return *this;
}

ModalPostGameStep& ModalPostGameStep::initPostGameQueue(PostGameQueue& queue) {
    _queue = &queue;
    return initPostGameResult(queue.bingoGameEndReq());
}

ModalPostGameStep& ModalPostGameStep::initPostGameResult(const Value& req) {
    _req = req;
    return *this;
}

// It goes first, so that whatever follows finds the screen free.
void ModalPostGameStep::close() {
    Action callback = std::exchange(_callback, {});
    MonoModal::close();
    if (callback) callback();
}

void ModalPostGameStep::doSkip(Action callback) {
    _callback = std::move(callback);
    close();
}
