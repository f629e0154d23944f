#pragma once

#include <memory>

#include "base/value/value.hpp"
#include "engine/scene/component.hpp"

class ServerRequest;

// What follows a round that the server has accepted: the room's game-over, then what was won. The back key rests until
// the results are there. It is held by what it waits for.
//   std::make_shared<PostGameQueue>(id, reply)->start();
class PostGameQueue : public std::enable_shared_from_this<PostGameQueue> {
public:
    PostGameQueue(int32_t id, const ServerRequest& req);
    ~PostGameQueue();

    void start();

private:
    void showResults();

    Value _bingoGameEnd;  // the server's reply
    Action _resumeBackKey;
};

// On the bingo screen: starts the queue when the round has ended.
class PostGameStarter : public Component {
    REGISTERED_CLASS
    void onStarted() override;
};
