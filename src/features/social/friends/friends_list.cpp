#include "features/social/friends/friends_list.hpp"

#include "base/life/guard.hpp"
#include "common/game/session.hpp"
#include "data/user/alliance.hpp"
#include "data/user/user.hpp"
#include "features/social/network/facebook_friends_list.hpp"
#include "framework/screens/context.hpp"
#include "net/commands/social/friends.hpp"
#include "net/pipeline/keep_reply.hpp"
#include "net/pipeline/server_time.hpp"
#include "services/accounts/authentications.hpp"
#include "sync/club/alliance_sync.hpp"

namespace FriendsList {
namespace {
struct Cache {
    std::shared_ptr<const ServerRequest> reply;
    int32_t time = 0;
    std::vector<Action> callbacks;  // some while a request is on its way
    ScopedConnection afterGetMe = ServerBase::OnAfterGetMe->add(InvalidCache);
};
PerWorld<Cache> cache;

void AfterSync(const ServerRequest& reply) {
    cache->reply = keepReply(reply);
    cache->time = ServerTime::Now();
    for (const Action& callback : std::exchange(cache->callbacks, {})) guard("after the friends", callback);
}

void add(Relations& relations, const Text& id, Source source) {
    relations.try_emplace(id.string(), Relation{source, id});
}

void AddInGame(Relations& relations) {
    for (TabulonRow& row : (*Game::Me())["friends"]) add(relations, row.getString("userid"), Source::InGame);
}

void AddFacebook(Relations& relations, const ServerRequest& reply) {
    const List* ids = reply["fb_friends"].ifList();
    if (!ids || !PublishingEngine::AuthenticationFacebook::Connected() ||
        !FacebookFriendsList::HasFriendlistPermissions())
        return;
    for (const Value& id : *ids) add(relations, Convert::text(id), Source::Facebook);
}

void AddAlliance(Relations& relations) {
    if (Alliance* club = Game::Me()->alliance())
        for (TabulonRow& member : (*club)["members"]) add(relations, member.getString("userid"), Source::Alliance);
}
}  // namespace

bool CacheValid() {
    constexpr int32_t lasts = 240;
    return cache->reply && cache->time > ServerTime::Now() - lasts;
}

void InvalidCache() {
    cache->reply = nullptr;
}

void UpdateCache(Action callback) {
    cache->callbacks.push_back(std::move(callback));
    if (cache->callbacks.size() == 1) ServerBase::FriendsListSync(AfterSync);
}

void GetRaw(ServerRequest::Callback callback) {
    if (!CacheValid()) return UpdateCache([callback] { GetRaw(callback); });
    callback(*std::shared_ptr(cache->reply));
}

void Get(std::function<void(const Relations&)> callback, Include include) {
    GetRaw([=](const ServerRequest& reply) {
        Relations known;
        if (include.inGame) AddInGame(known);
        if (include.facebook) AddFacebook(known, reply);
        auto finish = [=](auto&&...) {
            Relations all = known;
            if (include.alliance) AddAlliance(all);
            all.erase(Game::Me()->id().string());
            callback(all);
        };
        Alliance* club = include.alliance ? Game::Me()->alliance() : nullptr;
        auto* mirror = club && (*club)["alliances"]->count() == 0 ? Context::Get<AllianceSync>() : nullptr;
        mirror ? mirror->getSyncRequest(finish) : finish();
    });
}
}  // namespace FriendsList
