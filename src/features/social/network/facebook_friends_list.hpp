#pragma once

#include <functional>
#include <vector>

#include "engine/services/outside.hpp"

// The player's friends on the social network, which gives them page by page:
//     FacebookFriendsList::Get(ListType::Installed, [](const FacebookFriendsList::Friends& friends) { … });
namespace FacebookFriendsList {
enum class ListType {
    All,        // as Installed: the network names nobody else
    Invitable,  // nobody any more
    Installed   // those who have the game
};

struct Friend {
    enum class InstallStatus { NotInstalled, Installed };
    Text name;
    Text id;  // on the network
    Text picture;
    InstallStatus installStatus = InstallStatus::Installed;

    Map asDictionary() const { return {{"name", name}, {"id", id}, {"picture", picture}}; }
};
using Friends = std::vector<Friend>;

// Answers once. When a page fails, with those who have come until then.
void Get(ListType listType, std::function<void(const Friends&)> ready);

// Whether the player lets the game see them, and asking him for it.
bool HasFriendlistPermissions();
void RequestFriendListPermissions(Outside::Answer afterLogin);
}  // namespace FacebookFriendsList
