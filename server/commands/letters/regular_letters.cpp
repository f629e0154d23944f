// The regulars write: those who are the player's friends send one letter a day between them, with something in it, and
// thank for gifts. When and who follows from the clock: each writes while he is in.
#include <algorithm>
#include <map>

#include "common/rules/feature_unlocks.hpp"
#include "common/settings/constants.hpp"
#include "data/types/type_select.hpp"
#include "server/commands/command.hpp"
#include "server/commands/letters/letters.hpp"
#include "server/commands/others.hpp"
#include "server/commands/settling.hpp"
#include "server/regulars/regulars.hpp"

namespace {
constexpr int64_t aDay = 86400;

template <class T>
const T& pick(const std::vector<T>& from, double chance) {
    return from[static_cast<size_t>(chance * static_cast<double>(from.size()))];
}

// The half of them that he has not had for longest: so none comes again before as many others have come.
std::vector<TypeRowPtr> lettersFor(User& reader, std::string_view occasion) {
    std::vector<TypeRowPtr> letters;
    for (TypeRow& letter : TypeSelect::Select("_regular_letters"))
        if (letter.getString("occasion") == occasion) letters.push_back(letter.shared());
    std::ranges::stable_sort(letters, {}, [&](const TypeRowPtr& letter) {
        TabulonRowPtr had = reader["_letters_had"]->get(letter->id());
        return had ? had->getLong("time") : 0;
    });
    letters.resize((letters.size() + 1) / 2);
    return letters;
}

// The one of a day is remembered by that day's "last_morning".
void writeAs(CommandCall& call, const Regular& regular, std::string_view occasion, int64_t time, int64_t morning = 0) {
    if (!takesLetters(call, call.me(), call.world.user(std::to_string(regular.id())))) return;
    std::vector<TypeRowPtr> letters = lettersFor(call.me(), occasion);
    if (letters.empty()) return;
    const TypeRowPtr& letter = pick(letters, regular.chance(time / aDay, "words/" + call.me().id().string()));
    TabulonRowPtr had = call.me()["_letters_had"]->getOrCreate(letter->id());
    had->set("time", time);
    had->set("last_morning", morning);
    sendLetter(call, call.me(),
               {.sender = regular.id(),
                .text = letter->getInt("text"),
                .gift = letter->hasColumn("gift") ? letter->getRaw("gift") : Value(),
                .time = time});
    tellDeed(call, regular, letter->hasColumn("gift") ? "GIFT" : "MSG", time);
}

// Whoever changes his friends also changes who writes, but has no more letters by it.
void writeDaily(CommandCall& call, Elapsed time) {
    std::vector<Regular> friends;
    for (TabulonRow& row : call.me()["friends"])
        if (auto regular = Regular::find(row.getLong("userid")); regular && row.getString("state") == "Friend")
            friends.push_back(*regular);
    if (friends.empty()) return;
    const std::string purpose = "letter/" + call.me().id().string();
    for (int64_t day = time.from / aDay - 1; day <= time.until / aDay; ++day) {  // a visit may last past midnight
        const Regular& writer = pick(friends, Regular::all().front().chance(day, purpose));
        int64_t moment = writer.duringVisit(day, purpose), morning = day * aDay;
        bool written = call.me()["_letters_had"]->where("last_morning", "=", morning)->count() > 0;
        if (time.holds(moment) && !written) writeAs(call, writer, "day", moment, morning);
    }
}

// Once a day each, however much comes.
void thank(CommandCall& call, Elapsed time) {
    constexpr int64_t unpacking = 600;
    std::map<int64_t, int64_t> thanked;  // regular → for what was sent then
    for (TabulonRow& gift : call.me()["gifting"]) {
        auto regular = Regular::find(gift.getLong("recipient"));
        int64_t sent = gift.getLong("send_time");
        if (!regular || (thanked.contains(regular->id()) && sent < thanked[regular->id()] + aDay)) continue;
        thanked[regular->id()] = sent;
        int64_t moment = regular->nextSeen(sent + unpacking);
        if (time.holds(moment)) writeAs(call, *regular, "thanks", moment);
    }
}

const Settling regularsWrite("regular_letters", [](CommandCall& call, Elapsed time) {
    if (!Helpers::IsFeatureUnlocked(Constants::FeatureUnlocks::MessagesId)) return;
    writeDaily(call, time.lately());
    thank(call, time.lately());
});

// What no longer counts against any limit, and has been thanked for.
const Settling forgetGifts("gifts_given", [](CommandCall& call, Elapsed) {
    constexpr int64_t longest = 7 * aDay;
    TabulonRowSet& given = *call.me()["gifting"];
    for (TabulonRow& gift : &given)
        if (gift.getLong("send_time") < call.now - longest) given.delete_(&gift);
});
}  // namespace
