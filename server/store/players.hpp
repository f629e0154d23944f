#pragma once

#include <optional>

#include "base/value/value.hpp"
#include "server/store/database.hpp"

// The players of the practice server: each a map of what it owns, and the last reply it was sent, so that a post that
// is repeated because its reply got lost is not carried out twice.
class Players {
public:
    explicit Players(const std::string& path);  // "" keeps them in memory

    int64_t create(const Map& data);
    std::optional<Map> load(int64_t id);
    void save(int64_t id, const Map& data);

    // `post` is what a repeated post has in common with the first.
    void keepReply(int64_t id, std::string_view post, std::string_view reply);
    std::optional<std::string> keptReply(int64_t id, std::string_view post);
    void forgetReply(int64_t id);

    // Several changes that belong together.
    template <class Call>
    void together(Call&& call) {
        _database.together(std::forward<Call>(call));
    }

private:
    Database _database;
};
