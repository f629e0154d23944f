#pragma once

#include <optional>
#include <string>

class StoredObjects;

// The photos that players have uploaded, for "/avatars/PLAYER/DIGEST.png". None for any other path.
std::optional<std::string> findPhoto(StoredObjects& objects, std::string_view path);
