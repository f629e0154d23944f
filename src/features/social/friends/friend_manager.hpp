#pragma once

#include <map>
#include <vector>

#include "base/life/event.hpp"
#include "base/life/world.hpp"
#include "base/value/value.hpp"

class ServerRequest;

// Somebody whom the player knows, and from where.
struct FriendRecord {
    enum class Source { FriendList, Alliance, Facebook };
    FriendRecord(const Text& id, Source from, bool requested);

    Text userId;
    Source source;
    Text name;
    bool isRequested;  // he waits for an answer
    Text state;        // "Friend", "Pending" (the player asked), "Asked" (he did), "Alliance" or "Facebook"
    Text imageUrl;

    Map toDictionary() const;
};

struct BlockRecord {
    explicit BlockRecord(const Text& id);

    Text userId, name;

    Map toDictionary() const { return {{"userId", userId}, {"name", name}}; }
};

// The player's friends, club-mates, friends of the social network and those he has blocked, by their ids. The lists are
// built with each fresh record of his and follow his rows in between; what changes is up to the server. They stay empty
// while the setting "max_friends" allows none.
namespace FriendManager {
using Records = std::map<std::string, FriendRecord, std::less<>>;

void Initiailize();
void OnMeChanged();
void PopulateAllianceFriends();
void sync();  // fetches who they are, and who of them plays

const Records& Friends();  // with the requests of both sides
const Records& AllianceFriends();
const Records& FacebookFriends();
const std::map<std::string, BlockRecord, std::less<>>& Blocked();

// Everybody once: in the game before the social network before the club.
std::vector<FriendRecord> GetFriends();
bool CheckFriend(std::string_view userid);
bool isBlocked(const Text& userId);       // by the player, or the player by him
inline const PerWorld<Event<>> OnChange;  // of any list, perhaps several times in a row

// Asks somebody to be friends and lets him know. The player learns why when that is not possible.
void Ask(const Text& userId, std::function<void(bool asked)> answered);
// Of any wish about friends; says nothing when it was granted.
void ExplainRefusal(const ServerRequest& reply);
}  // namespace FriendManager
