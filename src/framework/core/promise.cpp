#include "framework/core/promise.hpp"

#include "framework/root/game.hpp"

struct Promise::Call {
    explicit Call(Action call) : action(std::move(call)) {}
    Call(const Call&) = delete;
    Action action;
    ~Call() {
        if (action) Game::WaitOneFrame(std::move(action));
    }
};

Promise::Promise(Action call) {
    if (call) _call = std::make_shared<Call>(std::move(call));
}

void Promise::operator()() const {
    if (Action action = _call ? std::exchange(_call->action, nullptr) : nullptr) action();
}
Promise::operator bool() const {
    return _call && _call->action;
}

Promise::Handle Promise::handle() const {
    Handle handle;
    handle._call = _call;
    return handle;
}
void Promise::Handle::drop() const {
    if (auto call = _call.lock()) call->action = nullptr;
}
