#pragma once

#include <optional>
#include <vector>

#include "server/definitions/definitions.hpp"
#include "server/regulars/regulars.hpp"
#include "server/store/stored_objects.hpp"

// What the regulars say in the chat, so that it is never silent at home: written lines only, from a table, at moments
// that follow from the clock. In the room for everybody one comes every three to six minutes, in a club a few a day,
// from somebody who is in. Now and then one invites everybody to his shelf. Nothing of it is kept; asking twice gives
// the same.
//
// A line's "message" holds its text in all languages.
class SmallTalk {
public:
    SmallTalk(const Definitions& definitions, StoredObjects& objects) : _definitions(definitions), _objects(objects) {}

    // After one moment, up to and with another, the oldest first; of many only the last five. Club 0 is everybody.
    std::vector<Map> said(int64_t club, int64_t from, int64_t until) const;
    // To a player who says hello, in a moment; none when that was no sentence of its own, or when nobody is there to
    // answer. The number picks the words.
    std::optional<Map> answer(int64_t club, std::string_view line, int64_t now, int64_t number) const;

private:
    std::vector<Regular> speakers(int64_t club, int64_t moment) const;
    Value text(std::string_view place, int64_t nth) const;
    bool wearsBadge(const Regular& speaker, int64_t moment) const;

    const Definitions& _definitions;
    StoredObjects& _objects;
};
