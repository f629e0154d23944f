#pragma once

#include "base/value/value.hpp"
#include "server/store/stored_objects.hpp"

class Regular;
struct CommandCall;

// A name as a search compares it: "zoe" finds "Zoé".
std::string searchable(std::string_view name);

// How a device learns of players and clubs that are not its own; of its own it is told nothing here. Both give back the
// columns.
Map tellColumns(CommandCall& call, const StoredObjects::Name& object, const StoredObjects::Row& row,
                std::initializer_list<const char*> names);
// What anybody may know of somebody: who he is, and the looks that he wears. Nothing when his account has gone.
Map tellAbout(CommandCall& call, const std::string& player);
// Whether his picture may be shown.
void tellBan(CommandCall& call, const StoredObjects::Name& user);
// When he was last here, in seconds since 1970. Of two who are apart neither learns it.
int64_t lastSeen(CommandCall& call, const StoredObjects::Name& user);
// And of a club: what it is called, who is in it, and what it has done.
void tellAboutClub(CommandCall& call, const StoredObjects::Name& club);

// What a regular did for the player at that moment his game says at once, if it is running. What is older he finds by
// himself.
void tellDeed(CommandCall& call, const Regular& regular, std::string_view cmd, int64_t moment);
