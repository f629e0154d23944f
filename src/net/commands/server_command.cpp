#include "net/commands/server_command.hpp"

#include <algorithm>

#include "base/value/contents.hpp"
#include "common/settings/settings.hpp"
#include "data/live/authority_server.hpp"
#include "data/types/type_data_loader.hpp"
#include "engine/net/http.hpp"
#include "net/pipeline/keep_reply.hpp"
#include "net/pipeline/server_time.hpp"

namespace {
// Replies that may answer again for a while, by the command's name alone.
struct KeptReplies {
    struct Kept {
        std::shared_ptr<const ServerRequest> request;
        int32_t time;
    };
    std::optional<Map> seconds;  // how long, for each command that may
    std::unordered_map<Text, Kept> replies;
    Text player;  // whose they are

    void prepare() {
        if (!seconds && TypeDataLoader::LoadComplete()) {
            Value allowed = Helpers::settingJson("server_request_cache");
            seconds = mapIn(allowed);
        }
        const Text& now = TabulonAuthorityServer::Singleton().userId();
        if (player == now) return;
        player = now;
        replies.clear();
    }
    bool allows(const Text& method) const { return seconds && seconds->has(method); }
    std::shared_ptr<const ServerRequest> find(const Text& method) const {
        auto kept = replies.find(method);
        if (kept == replies.end()) return {};
        auto longest = Convert::integer((*seconds)[method]);
        return longest && ServerTime::Now() - kept->second.time <= *longest ? kept->second.request : nullptr;
    }
};
PerWorld<KeptReplies> keptReplies;
PerWorld<int32_t> lastRequest;

std::vector<const ServerBase::ServerCommand*>& commands() {
    static std::vector<const ServerBase::ServerCommand*> all;  // filled before the program starts
    return all;
}
}  // namespace

namespace ServerBase {
int32_t LastRequest() {
    return *lastRequest;
}

void syncRequest(const Text& method, const Map& data, Callback onAfterProcess, Callback onBeforeProcess,
                 ServerRequest::SendBehaviour sendBehaviour) {
    keptReplies->prepare();
    if (keptReplies->allows(method)) {
        if (auto kept = keptReplies->find(method)) {
            if (onBeforeProcess) onBeforeProcess(*kept);
            if (onAfterProcess) onAfterProcess(*kept);
            return;
        }
        onAfterProcess = [method, player = keptReplies->player,
                          onAfterProcess = std::move(onAfterProcess)](const ServerRequest& request) {
            auto kept = keepReply(request);
            if (keptReplies->player == player) keptReplies->replies[method] = {kept, ServerTime::Now()};
            if (onAfterProcess) onAfterProcess(request);
        };
    }
    ServerRequest::Send({.method = method,
                         .data = data,
                         .onBeforeProcess = std::move(onBeforeProcess),
                         .onAfterProcess = std::move(onAfterProcess),
                         .sendBehaviour = sendBehaviour});
}

void softSyncRequest(const Text& method, const Map& data, Callback onAfterProcess, Callback onBeforeProcess,
                     ServerRequest::SendBehaviour sendBehaviour, ServerRequest::Batchability batchability,
                     bool sendTabulonEvents) {
    ServerRequest::Send({.method = method,
                         .data = data,
                         .onBeforeProcess = std::move(onBeforeProcess),
                         .onAfterProcess = std::move(onAfterProcess),
                         .sendBehaviour = sendBehaviour,
                         .batchability = batchability,
                         .sendTabulonEvents = sendTabulonEvents});
}

void syncEditorRequest(const Text& method, const Map& data, Callback callback) {
    *lastRequest = ServerTime::Now();
    ServerRequest::Send({.method = method,
                         .data = data,
                         .onAfterProcess = std::move(callback),
                         .sendBehaviour = ServerRequest::SendBehaviour::Immediate,
                         .batchability = ServerRequest::Batchability::DoNotBatch,
                         .isEditor = true});
}

void send(Way way, const Text& method, const Map& data, Callback onAfterProcess, Callback onBeforeProcess) {
    using enum ServerRequest::SendBehaviour;
    using enum ServerRequest::Batchability;
    if (way == Way::Editor) return syncEditorRequest(method, data, std::move(onAfterProcess));
    bool passes = way == Way::InPassing || way == Way::LastingInPassing || way == Way::AloneInPassing;
    bool isAtOnce = way == Way::AtOnce || way == Way::AtOnceAlone;
    ServerRequest::SendBehaviour behaviour = isAtOnce ? Immediate : passes ? InPassing : InQueue;
    if (way == Way::Sync || way == Way::InPassing)
        return syncRequest(method, data, std::move(onAfterProcess), std::move(onBeforeProcess), behaviour);
    if (way == Way::Lasting || way == Way::LastingInPassing)
        return ServerRequest::Send({.method = method,
                                    .data = data,
                                    .onBeforeProcess = std::move(onBeforeProcess),
                                    .onAfterProcess = std::move(onAfterProcess),
                                    .sendBehaviour = behaviour,
                                    .outlivesGame = true});
    softSyncRequest(method, data, std::move(onAfterProcess), std::move(onBeforeProcess), behaviour,
                    way == Way::Batched || way == Way::AtOnce ? Batchable : DoNotBatch);
}

void upload(const Text& method, std::string avatar, Callback callback) {
    ServerRequest::Send({.method = method,
                         .onAfterProcess = std::move(callback),
                         .sendBehaviour = ServerRequest::SendBehaviour::Immediate,
                         .batchability = ServerRequest::Batchability::DoNotBatch,
                         .fileUploads = {{"avatar", std::move(avatar), "avatar", "application/octet-stream"}}});
}

ServerCommand::ServerCommand(const char* name, const char* const* keys, size_t count, Way way, const char* wireName)
    : _name(name), _wireName(wireName ? wireName : name), _keys(keys, keys + count), _way(way) {
    commands().push_back(this);
}

const std::vector<const ServerCommand*>& ServerCommand::all() {
    return commands();
}

const ServerCommand* ServerCommand::find(std::string_view name) {
    auto found = std::find_if(all().begin(), all().end(), [&](auto* command) { return command->name() == name; });
    return found == all().end() ? nullptr : *found;
}

void ServerCommand::sendAlone(Callback callback) const {
    if (!_keys.empty()) throw GameError(std::string(_name) + " cannot be sent without its arguments");
    send({}, {}, std::move(callback), {});
}

void ServerCommand::send(const List& values, const Map& additional, Callback onAfterProcess,
                         Callback onBeforeProcess) const {
    Map data = additional.copy();
    for (size_t i = 0; i < _keys.size(); ++i) data.set(_keys[i], values[i]);
    ServerBase::send(_way, _wireName, data, std::move(onAfterProcess), std::move(onBeforeProcess));
}
}  // namespace ServerBase
