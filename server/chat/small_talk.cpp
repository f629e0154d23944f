#include "server/chat/small_talk.hpp"

#include <algorithm>

#include "base/text/pattern.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"

namespace {
constexpr int32_t clubBadge = 2;  // of a line's "flags"

// From a list, and the same for the same moment.
const Regular& pick(const std::vector<Regular>& from, int64_t moment, std::string_view purpose) {
    double chance = from.front().chance(moment, purpose);
    return from[static_cast<size_t>(chance * static_cast<double>(from.size()))];
}

Map lineOf(const Regular& speaker, const Value& text, int64_t moment) {
    return {{"message", text}, {"from", speaker.name()}, {"user_id", std::to_string(speaker.id())},
            {"time", moment},  {"send_type", "User"},    {"flags", 0},
            {"message_id", 1}};
}

// His shelf always has a free chair: a regular would get up.
Map invitationOf(const Regular& speaker, int64_t moment) {
    constexpr int32_t clubInvite = 2;
    Map line = lineOf(speaker, "Hello", moment);
    line.set("message_id", clubInvite);
    line.set("meta_data", speaker.club());
    line.set("club_name", Regulars::nameOf(speaker.club()));
    return line;
}
}  // namespace

std::vector<Regular> SmallTalk::speakers(int64_t club, int64_t moment) const {
    if (!club) return Regulars::present(moment);
    std::vector<Regular> here;
    for (const StoredObjects::Row& row : _objects.load({"alliance", std::to_string(club)})) {
        if (row.rowSet != "members" || row.data.empty()) continue;
        auto regular = Regular::find(Convert::parseInteger(row.key).value_or(0));
        if (regular && regular->present(moment)) here.push_back(*regular);
    }
    return here;
}

// Each comes by before one comes again, and then in other company: one quarter of them after the other, but those of a
// quarter in another order each time. A club has so many that nobody reads one twice in a week.
Value SmallTalk::text(std::string_view place, int64_t nth) const {
    std::vector<const Value*> texts;
    for (auto& [id, row] : _definitions.rows("_small_talk"))
        if (row["place"] == Value(place)) texts.push_back(&row["text"]);
    if (texts.empty()) return {};

    int64_t count = std::ssize(texts), turn = nth / count;
    std::vector<std::pair<double, const Value*>> order;
    for (int64_t i = 0; i < count; ++i) {
        double drawn = Regular::all().front().chance(turn, "text " + std::to_string(i));
        order.emplace_back(static_cast<double>(4 * i / count) + drawn, texts[static_cast<size_t>(i)]);
    }
    std::ranges::sort(order);
    return Json::read(order[static_cast<size_t>(nth % count)].second->text());
}

bool SmallTalk::wearsBadge(const Regular& speaker, int64_t moment) const {
    Value columns = _objects.columns({"user", std::to_string(speaker.id())}, "users");
    return columns["club_badge_until"].integer() > moment;
}

std::vector<Map> SmallTalk::said(int64_t club, int64_t from, int64_t until) const {
    constexpr int64_t most = 5, linesToAnInvitation = 12;
    int64_t every = club ? 4 * 3600 : 270, within = club ? every : 90;
    std::vector<Map> lines;
    for (int64_t nth = std::max(from / every, until / every - most); nth <= until / every; ++nth) {
        int64_t start = nth * every;
        double chance = Regular::all().front().chance(nth, club ? "club line" : "line");
        int64_t moment = start + static_cast<int64_t>(chance * static_cast<double>(within));
        if (moment <= from || moment > until) continue;
        std::vector<Regular> here = speakers(club, moment);
        if (here.empty()) continue;
        const Regular& speaker = pick(here, nth, "speaker");
        bool invites = !club && nth % linesToAnInvitation == 0 && speaker.club() != 0;
        lines.push_back(invites ? invitationOf(speaker, moment)
                                : lineOf(speaker, text(club ? "club" : "global", nth + club), moment));
        if (wearsBadge(speaker, moment)) lines.back().set("flags", clubBadge);
    }
    if (std::ssize(lines) > most) lines.erase(lines.begin(), lines.end() - most);
    return lines;
}

std::optional<Map> SmallTalk::answer(int64_t club, std::string_view line, int64_t now, int64_t number) const {
    constexpr double atLeast = 4, atMost = 9;  // seconds to type
    if (!Pattern(_definitions.setting("chat_greetings").text(), Pattern::Case::Ignored).in(line)) return {};
    std::vector<Regular> here = speakers(club, now);
    if (here.empty()) return {};
    const Regular& speaker = pick(here, now, "answer");
    auto typing = static_cast<int64_t>(atLeast + speaker.chance(now, "typing") * (atMost - atLeast));
    return lineOf(speaker, text("hello", number), now + typing);
}
