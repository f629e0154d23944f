#include "features/social/friends/friend_manager.hpp"

#include "common/game/session.hpp"
#include "common/platform/navigation.hpp"
#include "common/settings/settings.hpp"
#include "data/live/authority_server.hpp"
#include "data/user/alliance.hpp"
#include "data/user/user.hpp"
#include "features/social/peer/p2p_listener.hpp"
#include "framework/dialogs/refusal.hpp"
#include "framework/root/start_up.hpp"
#include "net/commands/social/friends.hpp"
#include "services/accounts/authentications.hpp"

namespace {
User* userOf(const Text& id) {
    return TabulonAuthorityServer::Singleton().get<User>(id);
}

// Empty until the server has sent him.
Text nameOfUser(const Text& id) {
    User* user = userOf(id);
    return user && user->defaultRow() && user->defaultRow()->nativeData().has("name") ? user->name() : Text();
}

Text stateIn(std::string_view rowSet, const Text& id) {
    TabulonRowPtr row = (*Game::Me())[rowSet]->get(id);
    return row ? row->getString("state") : Text();
}

Text stateOf(const Text& id, FriendRecord::Source source) {
    if (source != FriendRecord::Source::FriendList)
        return source == FriendRecord::Source::Alliance ? "Alliance" : "Facebook";
    return stateIn("friends", id);
}
}  // namespace

FriendRecord::FriendRecord(const Text& id, Source from, bool requested)
    : userId(id),
      source(from),
      name(nameOfUser(id)),
      isRequested(requested),
      state(stateOf(id, from)),
      imageUrl(Helpers::imageURL(userOf(id))) {}

Map FriendRecord::toDictionary() const {
    constexpr const char* sources[] = {"FriendList", "Alliance", "Facebook"};
    return {{"source", sources[static_cast<int>(source)]},
            {"userId", userId},
            {"isRequest", isRequested},
            {"name", name},
            {"image", imageUrl},
            {"state", stateOf(userId, source)}};
}

BlockRecord::BlockRecord(const Text& id) : userId(id), name(nameOfUser(id)) {}

namespace FriendManager {
namespace {
using Source = FriendRecord::Source;

struct Lists {
    Records friends, allianceFriends, facebookFriends;
    std::map<std::string, BlockRecord, std::less<>> blocked;
    Text allianceId;
    ScopedConnection afterGetMe;
    std::list<ScopedConnection> followed, followedMembers;  // of the present rows
    bool syncing = false;
};
PerWorld<Lists> lists;

std::string idIn(const TabulonRow* row) {
    return row->getString("userid").string();
}

bool countsAsFriend(const Text& state) {
    return state == "Friend" || state == "Pending" || state == "Asked";
}

// One request serves all who came with the same reply.
void learnName(const FriendRecord& record) {
    if (record.name.empty() && !lists->syncing) sync();
}

void FriendAdd(TabulonRow* row) {
    if (!countsAsFriend(row->getString("state"))) return;
    bool asks = row->getString("state") == "Asked";
    auto [added, isNew] = lists->friends.try_emplace(idIn(row), idIn(row), Source::FriendList, asks);
    if (isNew) learnName(added->second);
}

void FriendDelete(TabulonRow* row) {
    lists->friends.erase(idIn(row));
}

void FriendUpdate(TabulonRow* row) {
    std::string id = idIn(row);
    Text state = row->getString("state");
    auto known = lists->friends.find(id);
    if (known == lists->friends.end() && countsAsFriend(state)) {
        FriendAdd(row);
        lists->blocked.erase(id);
    } else if (state == "Blocked") {
        if (lists->blocked.try_emplace(id, id).second) lists->friends.erase(id);
    } else if (known != lists->friends.end()) {
        known->second.state = state;
        known->second.isRequested = state == "Asked";
    }
}

void BlockDelete(TabulonRow* row) {
    lists->blocked.erase(idIn(row));
}

// Also for a row that changes: it says "Blockee" while only the other one blocks.
void BlockAdd(TabulonRow* row) {
    if (row->getString("state") != "Blocked") return BlockDelete(row);
    lists->blocked.try_emplace(idIn(row), idIn(row));
}

void clubMateAdd(TabulonRow* member) {
    std::string id = idIn(member);
    if (id != Game::Me()->id().view())
        learnName(lists->allianceFriends.try_emplace(id, id, Source::Alliance, false).first->second);
}

void allianceUpdate(TabulonRow*) {
    Alliance* club = Game::Me()->alliance();
    if ((club ? club->id() : Text()) != lists->allianceId) PopulateAllianceFriends();
}

void clubMateDelete(TabulonRow* member) {
    lists->allianceFriends.erase(idIn(member));
}

using Connections = std::list<ScopedConnection>;
void follow(Event<TabulonRow*>& event, void (*handler)(TabulonRow*), Connections& connections = lists->followed) {
    connections.emplace_back(event.add([handler](TabulonRow* row) {
        handler(row);
        (*OnChange)();
    }));
}

const StartUp::Step friendSync(StartUp::Operation::FriendSync, Initiailize);
}  // namespace

// The reply brings the other players themselves, whose names may be new.
void sync() {
    lists->syncing = true;
    ServerBase::FriendsListSync([](const ServerRequest& reply) {
        lists->syncing = false;
        if (const List* ids = reply["fb_friends"].ifList())
            for (const Value& id : *ids)
                lists->facebookFriends.try_emplace(Convert::text(id).string(), Convert::text(id), Source::Facebook,
                                                   false);
        for (Records* records : {&lists->friends, &lists->allianceFriends, &lists->facebookFriends})
            for (auto& [id, record] : *records) record = FriendRecord(id, record.source, record.isRequested);
        for (auto& [id, record] : lists->blocked) record = BlockRecord(id);
        (*OnChange)();
    });
}

void Initiailize() {
    if (Helpers::settingInt("max_friends", 0) <= 0) return;
    lists->afterGetMe = ServerBase::OnAfterGetMe->add(OnMeChanged);
    OnMeChanged();
}

void OnMeChanged() {
    User& me = *Game::Me();
    sync();
    lists->followed.clear();
    lists->facebookFriends.clear();
    lists->friends.clear();
    lists->blocked.clear();

    if (me.hasRowset("friends")) {
        for (TabulonRow& row : me["friends"])
            lists->friends.try_emplace(idIn(&row), idIn(&row), Source::FriendList, row.getString("state") == "Asked");
        follow(me["friends"]->onAdd, FriendAdd);
        follow(me["friends"]->onDelete, FriendDelete);
        follow(me["friends"]->onUpdate, FriendUpdate);
    }
    if (me.hasRowset("blocked")) {
        for (TabulonRow& row : me["blocked"]) BlockAdd(&row);
        follow(me["blocked"]->onUpdate, BlockAdd);
        follow(me["blocked"]->onDelete, BlockDelete);
    }
    PopulateAllianceFriends();
    if (me.defaultRow()) follow(me.defaultRow()->onUpdate, allianceUpdate);
}

void PopulateAllianceFriends() {
    Alliance* club = Game::Me()->alliance();
    lists->allianceId = club ? club->id() : Text();
    lists->allianceFriends.clear();
    lists->followedMembers.clear();
    if (!club) return;
    // The members of a club that he has just joined may still be on their way.
    TabulonRowSet* members = (*club)["members"];
    for (TabulonRow& member : members) clubMateAdd(&member);
    follow(members->onAdd, clubMateAdd, lists->followedMembers);
    follow(members->onDelete, clubMateDelete, lists->followedMembers);
}

const Records& Friends() {
    return lists->friends;
}
const Records& AllianceFriends() {
    return lists->allianceFriends;
}
const Records& FacebookFriends() {
    return lists->facebookFriends;
}
const std::map<std::string, BlockRecord, std::less<>>& Blocked() {
    return lists->blocked;
}

std::vector<FriendRecord> GetFriends() {
    Records all = lists->friends;
    if (PublishingEngine::AuthenticationFacebook::Connected())
        all.insert(FacebookFriends().begin(), FacebookFriends().end());
    if (Game::Me() && Game::Me()->alliance()) all.insert(AllianceFriends().begin(), AllianceFriends().end());
    std::vector<FriendRecord> records;
    for (auto& [id, record] : all) records.push_back(record);
    return records;
}

bool CheckFriend(std::string_view userid) {
    return lists->friends.contains(userid) || lists->facebookFriends.contains(userid);
}

bool isBlocked(const Text& userId) {
    return Game::Me() && (stateIn("friends", userId) == "Blocked" || !stateIn("blocked", userId).empty());
}

void Ask(const Text& userId, std::function<void(bool asked)> answered) {
    ServerBase::FriendsListAsk(userId, [userId, answered](const ServerRequest& reply) {
        if (reply.wasSuccessful()) P2PListener::Tell(userId, P2PListener::FriendRequest);
        ExplainRefusal(reply);
        answered(reply.wasSuccessful());
    });
}

void ExplainRefusal(const ServerRequest& reply) {
    constexpr int otherIsFull = -5, playerIsFull = -6;
    if (reply.wasSuccessful()) return;
    explainRefusal(reply, {{otherIsFull, "other_max_friends"}, {playerIsFull, "you_max_friends"}}, "game_error",
                   {Helpers::settingInt("max_friends", 0)});
}
}  // namespace FriendManager
