// How players like the game: what they have answered, and when, so that nobody is asked too often.
#include <algorithm>

#include "base/registry/enum_info.hpp"
#include "base/value/contents.hpp"
#include "base/value/json.hpp"
#include "common/settings/config.hpp"
#include "server/commands/command.hpp"

namespace {
constexpr int64_t mostStars = 5;

// Whichever way he has rated, the other one knows.
void keepStars(CommandCall& call, int64_t stars) {
    for (const TabulonRowPtr& row : {call.me().personal(), call.me().defaultRow()}) row->set("rating", stars);
}

// Several answers in one dialog are one asking.
void countAsking(TabulonRow& personal, int64_t now) {
    constexpr int64_t aWhile = 3600;
    if (personal.getLong("rating_time") < now - aWhile)
        personal.set("rating_askings", personal.getLong("rating_askings") + 1);
}

void updateState(CommandCall& call) {
    constexpr int64_t someStars = 3, allStars = 4, last = 8;
    int64_t state = call.number("state"), stars = call.number("rating");
    call.need(state >= 0 && state <= last);
    if (state == someStars) call.need(stars >= 1 && stars < mostStars);
    if (state == allStars) call.need(stars == mostStars);
    if (state == someStars || state == allStars) keepStars(call, stars);
    countAsking(*call.me().personal(), call.now);
    call.me().personal()->set("rating_state", state);
    call.me().personal()->set("rating_time", call.now);
}

void keepRating(CommandCall& call) {
    call.need(call.number("rating") >= 1 && call.number("rating") <= mostStars);
    keepStars(call, call.number("rating"));
}

// For each store by itself.
void keepStoreAnswer(CommandCall& call) {
    constexpr int64_t later = 1, last = 3;
    Text shop(call.text("distribution"));
    call.need(EnumInfo::of<DistributionPlatform>()->find(shop) != nullptr);
    call.need(call.number("status") >= later && call.number("status") <= last);
    Value known = Json::read(call.me().defaultRow()->getString("rating_data"));
    Map answers = mapIn(known).copy();
    answers.set(shop,
                Map{{"status", call.number("status")}, {"wait_time", call.number("status") == later ? call.now : 0}});
    call.me().defaultRow()->set("rating_data", Json::write(answers));
}

const Command ratingCommands[] = {
    {"RatingStateUpdate", updateState}, {"PERatingMade", keepRating}, {"PERatingSaveStatus", keepStoreAnswer}};
}  // namespace
