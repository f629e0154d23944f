#pragma once

#include "data/live/live_object.hpp"

// A club. The description for members only is in its personal row, everything else in its default row.
class Alliance : public TabulonObject {
public:
    static constexpr std::string_view objectType = "alliance";
    using TabulonObject::TabulonObject;

    Text name() { return text("name"); }
    Text description() { return text("description"); }
    int32_t minLevel() { return valInt("min_level"); }
    int32_t createTime() { return valInt("create_time"); }
    int32_t joinRules() { return valInt("join_rules"); }
    Text passcode() { return text("passcode"); }
    int32_t rank();  // of the player who is signed in; 0 for others than members

    // Its members without those whom the game plays, by their ids. Where nobody of them is left, the club closes, but
    // for those that the game has opened.
    std::vector<Text> people();
    bool endsWithMe();  // the player who is signed in

    Text descriptionPrivate();
    int32_t descriptionPrivateAuthor();
    int32_t descriptionPrivateTimestamp();

private:
    Text text(std::string_view column);
};
