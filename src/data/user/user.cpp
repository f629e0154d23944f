#include "data/user/user.hpp"

#include "data/live/authority.hpp"

const ObjectClass userClass("user", ObjectClass::make<User>);
