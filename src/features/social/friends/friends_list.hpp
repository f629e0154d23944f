#pragma once

#include <map>

#include "net/pipeline/server_request.hpp"

// All players who have to do with this one, for those who want to tell them something. It answers from the server's
// last reply for four minutes, and all who ask meanwhile share one request.
namespace FriendsList {
enum class Source { InGame, Alliance, Facebook };
struct Relation {
    Source source;
    Text userId;
};
using Relations = std::map<std::string, Relation>;

struct Include {
    bool inGame = true, alliance = true, facebook = true;
};
// Calls back once. Who is known from several sides counts as in the game before the social network before the club.
void Get(std::function<void(const Relations&)> callback, Include include = {true, true, true});
void GetRaw(ServerRequest::Callback callback);

bool CacheValid();
void UpdateCache(Action callback);
void InvalidCache();
}  // namespace FriendsList
