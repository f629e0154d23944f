#pragma once

#include <deque>

#include "net/pipeline/server_request.hpp"

// Where requests wait for their turn: one post at a time is on its way, with all the requests that may go together.
class RequestQueue {
public:
    static RequestQueue& current();

    void add(std::shared_ptr<ServerRequest> request);
    void runNext();
    void release();  // the post was answered
    void stop();     // one of its posts was turned away, perhaps while the next was on its way
    void goOn();
    bool empty() const { return _waiting.empty(); }

private:
    bool _busy = false, _stopped = false;
    std::deque<std::shared_ptr<ServerRequest>> _waiting;
};
