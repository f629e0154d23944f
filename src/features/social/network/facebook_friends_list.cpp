/*
 * Collects the player's friends by following the network's page cursors, and handles the login
 * permission this needs. Get() starts a chain in which ask() requests a page, gotFriends() adds
 * its entries to the shared Query, and the answer's cursor leads to the next ask(); the last page
 * hands the whole list to `ready`.
 */
#include "features/social/network/facebook_friends_list.hpp"

#include <algorithm>

#include "base/value/convert.hpp"
#include "common/platform/navigation.hpp"
#include "common/settings/logging.hpp"
#include "engine/services/people/social.hpp"

namespace FacebookFriendsList {
namespace {
constexpr const char* firstPage = "/me/friends?limit=500";
constexpr const char* seeFriends = "user_friends";

struct Query {
    Friends friends;
    std::function<void(const Friends&)> ready;

    void gotFriends(const Value& page);
};

void ask(std::shared_ptr<Query> query, const std::string& page) {
    SocialService::get(page, [query, page](const Value& answer) {
        query->gotFriends(answer);
        Text next = answer["paging"]["next"].none() ? Text() : Convert::text(answer["paging"]["cursors"]["after"]);
        std::string nextPage = std::string(firstPage) + "&after=" + next.string();
        // An answer without a next link leaves `next` empty, as does a failed page without paging,
        // and ends the chain. A cursor that leads to the page just asked for ends it as well,
        // otherwise the same request would repeat forever.
        if (next.empty() || nextPage == page) return query->ready(query->friends);
        ask(query, nextPage);
    });
}

void Query::gotFriends(const Value& page) {
    const List* entries = page["data"].ifList();
    if (!entries) return;
    for (const Value& entry : *entries) {
        Text name = Convert::text(entry["name"]), id = Convert::text(entry["id"]);
        if (!name.empty() && !id.empty() && id != "0") friends.push_back({name, id, Helpers::FacebookProfilePic(id)});
    }
}
}  // namespace

void Get(ListType listType, std::function<void(const Friends&)> ready) {
    // Calls `ready` at once, without a request.
    if (listType == ListType::Invitable) return ready({});
    ask(std::make_shared<Query>(Query{{}, std::move(ready)}), firstPage);
}

bool HasFriendlistPermissions() {
    Value login = SocialService::login();
    const List* granted = login["permissions"].ifList();
    return granted && std::ranges::count(*granted, Value(seeFriends)) > 0;
}

void RequestFriendListPermissions(Outside::Answer afterLogin) {
    SocialService::logIn({seeFriends, "public_profile"}, false, [afterLogin](const Value& answer) {
        if (!answer["error"].none()) Helpers::LogError("Facebook error " + std::string(answer["error"].text()));
        // Runs after an error too, so the caller has to look at the answer itself.
        afterLogin(answer);
    });
}
}  // namespace FacebookFriendsList
