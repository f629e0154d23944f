#pragma once

#include "net/commands/parameter.hpp"
#include "net/pipeline/server_request.hpp"

// The game's commands. Each is one line in a table, and sent by calling it with its arguments in order and, if the
// answer matters, a callback:
//
//   inline const Command<Text, Text> FetchObject("FetchObject", {"id", "type"});
//   …
//   ServerBase::FetchObject("42", "user", [](const ServerRequest& reply) { … });
//
// Commands that do more than carry their arguments are functions which use the helpers below.
namespace ServerBase {
using Callback = ServerRequest::Callback;

// How a command travels.
enum class Way {
    Sync,  // in its turn; the setting "server_request_cache" may let an earlier reply answer
    // The same, but what comes after it does not wait for it: the game asks by itself, or only looks. Of two the older
    // may arrive last, so what the player switches to and fro does not go this way.
    InPassing,
    Batched,           // in its turn, together with others
    Lasting,           // the same, and again at the next start if the game ends before it is answered
    LastingInPassing,  // both
    Alone,             // in its turn, by itself
    AloneInPassing,    // both
    AtOnce,            // past the queue, with the statistics that wait
    AtOnceAlone,       // past the queue
    Editor,            // past the queue, with a developer's credential
};

void syncRequest(const Text& method, const Map& data, Callback onAfterProcess = {}, Callback onBeforeProcess = {},
                 ServerRequest::SendBehaviour sendBehaviour = ServerRequest::SendBehaviour::InQueue);
void softSyncRequest(const Text& method, const Map& data, Callback onAfterProcess, Callback onBeforeProcess,
                     ServerRequest::SendBehaviour sendBehaviour, ServerRequest::Batchability batchability,
                     bool sendTabulonEvents = true);
void syncEditorRequest(const Text& method, const Map& data, Callback callback = {});
void send(Way way, const Text& method, const Map& data, Callback onAfterProcess = {}, Callback onBeforeProcess = {});
void upload(const Text& method, std::string avatar, Callback callback = {});  // a picture, past the queue

// After every answer to "GetMe".
inline const PerWorld<Event<>> OnRecheckBucketTests;  // the record has come; before anybody else hears of it
inline const PerWorld<Event<>> OnAfterGetMe;
int32_t LastRequest();  // when the last editor request was sent; 0 for never

// What is known of a command without its arguments: templates name one, and tests look at all.
class ServerCommand {
public:
    // By its name in the code; none when there is no such command.
    static const ServerCommand* find(std::string_view name);
    static const std::vector<const ServerCommand*>& all();

    std::string_view name() const { return _name; }
    std::string_view wireName() const { return _wireName; }
    const std::vector<const char*>& keys() const { return _keys; }
    Way way() const { return _way; }

    // Only for a command without arguments; throws GameError for any other.
    void sendAlone(Callback callback) const;

protected:
    ServerCommand(const char* name, const char* const* keys, size_t count, Way way, const char* wireName);
    ~ServerCommand() = default;
    void send(const List& values, const Map& additional, Callback onAfterProcess, Callback onBeforeProcess) const;

private:
    const char *_name, *_wireName;
    std::vector<const char*> _keys;
    Way _way;
};

template <class... Args>
class Command : public ServerCommand {
public:
    // The wire name is the command's own unless another is given.
    template <size_t N>
        requires(N == sizeof...(Args))
    Command(const char* name, const char* const (&keys)[N], Way way = Way::Sync, const char* wireName = nullptr)
        : ServerCommand(name, keys, N, way, wireName) {}
    explicit Command(const char* name, Way way = Way::Sync, const char* wireName = nullptr)
        requires(sizeof...(Args) == 0)
        : ServerCommand(name, nullptr, 0, way, wireName) {}

    void operator()(const Args&... args, Callback callback = {}) const {
        send({Value(toParameter(args))...}, Map(), std::move(callback), {});
    }
    // With a callback that runs before the reply changes the game's data.
    void operator()(const Args&... args, Callback onBeforeProcess, Callback onAfterProcess) const {
        send({Value(toParameter(args))...}, Map(), std::move(onAfterProcess), std::move(onBeforeProcess));
    }
    // With more parameters, which go first; the command's own win.
    void operator()(const Args&... args, Callback callback, const Map& additionalParameters) const {
        send({Value(toParameter(args))...}, additionalParameters, std::move(callback), {});
    }
};
}  // namespace ServerBase

// The commands of this game, beside those that any game of its kind has.
namespace Server {
using namespace ServerBase;
}
