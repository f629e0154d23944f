#include "data/user/my_rows.hpp"

#include "common/game/session.hpp"
#include "data/user/user.hpp"

Found<TabulonRowSet> Game::MyRows(std::string_view name) {
    return Me() ? (*Me())[name] : nullptr;
}
