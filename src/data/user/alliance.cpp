#include "data/user/alliance.hpp"

#include "base/value/convert.hpp"
#include "common/game/session.hpp"
#include "data/live/authority.hpp"
#include "data/user/user.hpp"

const ObjectClass allianceClass("alliance", ObjectClass::make<Alliance>);

Text Alliance::text(std::string_view column) {
    return Convert::text(val(column));
}

int32_t Alliance::rank() {
    TabulonRowSet* members = (*this)["members"];
    if (!members || !Game::Me()) return 0;
    TabulonRowPtr mine = members->where("userid", "=", Game::Me()->id())->first();
    return mine ? mine->getInt("rank") : 0;
}

std::vector<Text> Alliance::people() {
    std::vector<Text> ids;
    if (TabulonRowSet* members = (*this)["members"])
        for (TabulonRow& member : members)
            if (member.getInt("regular") != 1) ids.push_back(member.getString("userid"));
    return ids;
}
bool Alliance::endsWithMe() {
    return getInt("regular") != 1 && Game::Me() && people() == std::vector{Game::Me()->id()};
}

Text Alliance::descriptionPrivate() {
    TabulonRowPtr row = personal();
    Text text = row ? row->getString("description_private") : Text();
    return text == "0" ? Text() : text;
}
int32_t Alliance::descriptionPrivateAuthor() {
    TabulonRowPtr row = personal();
    return row ? row->getInt("description_private_author") : 0;
}
int32_t Alliance::descriptionPrivateTimestamp() {
    TabulonRowPtr row = personal();
    return row ? row->getInt("description_private_timestamp") : 0;
}
