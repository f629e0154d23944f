#include "net/pipeline/unanswered.hpp"

#include "base/life/callback.hpp"
#include "base/value/contents.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "common/game/deferred.hpp"
#include "data/live/authority_server.hpp"
#include "engine/files/settings.hpp"
#include "net/pipeline/server_request.hpp"

namespace {
constexpr const char* entry = "unanswered";
constexpr double longestWait = 20;  // then the start goes on without their replies

PerWorld<bool> wasSentAgain;
PerWorld<size_t> awaited;  // of what was sent again

List keptPosts() {
    return listIn(Json::read(Settings::current().text(entry)));
}

void keepPosts(const List& posts) {
    posts.empty() ? Settings::current().remove(entry) : Settings::current().set(entry, Json::write(posts));
}

// One after the other: what a round has won counts by the power-ups that were used before.
void sendFrom(const List& posts, const Action& next) {
    if (*awaited == 0) return next();
    const Value& post = posts[posts.size() - *awaited];
    Map data = mapIn(post["data"]);
    data.set("auth", post["auth"]);
    ServerRequest::Send({.method = Convert::text(post["method"]),
                         .data = data,
                         .onAfterProcess =
                             [posts, next](const ServerRequest&) {
                                 --*awaited;
                                 sendFrom(posts, next);
                             },
                         .sendBehaviour = ServerRequest::SendBehaviour::Immediate,
                         .batchability = ServerRequest::Batchability::DoNotBatch,
                         .process = false,
                         .outlivesGame = true,
                         .key = std::string(post["key"].text())});
}
}  // namespace

void Unanswered::keep(const std::string& key, const Text& credential, const Text& method, const Map& data) {
    List posts = keptPosts();
    if (std::ranges::any_of(posts, [&](const Value& post) { return post["key"].text() == key; })) return;
    posts.add(Map{{"key", key}, {"auth", credential}, {"method", method}, {"data", data}});
    keepPosts(posts);
}

std::string Unanswered::keep(const Text& method, const Map& data) {
    std::string key = Posting::newKey();
    keep(key, TabulonAuthorityServer::Singleton().credential().auth, method, data);
    return key;
}

void Unanswered::forget(const std::string& key) {
    List others;
    for (const Value& post : keptPosts())
        if (post["key"].text() != key) others.add(post);
    keepPosts(others);
}

bool Unanswered::isSendingAgain() {
    return *awaited > 0;
}

void Unanswered::sendAgain(Action next) {
    List posts = std::exchange(*wasSentAgain, true) ? List() : keptPosts();
    if (posts.empty()) return next();
    next = once(std::move(next));
    Game::DelayedCallback(next, longestWait);
    *awaited = posts.size();
    sendFrom(posts, next);
}
