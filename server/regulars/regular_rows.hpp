#pragma once

#include "server/store/stored_objects.hpp"

namespace Regulars {
// Lets the regulars and their shelves be read like any player and any club, though nobody has stored them. Their main
// rows have "regular" 1, by which the game says who plays them. A row that a command has stored or removed stays as it
// was left, except for who a regular is, the name of a shelf, and when a regular was last seen.
void completeRows(const StoredObjects::Name& object, std::vector<StoredObjects::Row>& rows);
}  // namespace Regulars
