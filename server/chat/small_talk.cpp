#include "server/chat/small_talk.hpp"

#include "base/text/pattern.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"

namespace {
constexpr int64_t aDay = 86400;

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

// In a club those who are in come first, but somebody always has something to say.
std::vector<Regular> SmallTalk::speakers(int64_t club, int64_t moment) const {
    if (!club) return Regulars::present(moment);
    std::vector<Regular> members, here;
    for (const StoredObjects::Row& row : _objects.load({"alliance", std::to_string(club)})) {
        if (row.rowSet != "members" || row.data.empty()) continue;
        if (auto regular = Regular::find(Convert::parseInteger(row.key).value_or(0))) members.push_back(*regular);
    }
    std::ranges::copy_if(members, std::back_inserter(here), [&](auto& regular) { return regular.present(moment); });
    return here.empty() ? members : here;
}

// All in turn before one comes again.
Value SmallTalk::text(std::string_view place, int64_t nth) const {
    std::vector<const Value*> texts;
    for (auto& [id, row] : _definitions.rows("_small_talk"))
        if (row["place"] == Value(place)) texts.push_back(&row["text"]);
    if (texts.empty()) return {};
    constexpr int64_t stride = 7;  // so that they do not come as they are written
    auto count = static_cast<int64_t>(texts.size());
    return Json::read(texts[static_cast<size_t>((nth * stride + nth / count) % count)]->text());
}

bool SmallTalk::wearsBadge(const Regular& speaker, int64_t moment) const {
    Value columns = Json::read(_objects.row({"user", std::to_string(speaker.id())}, "users", ""));
    return columns["club_badge_until"].integer() > moment;
}

std::vector<Map> SmallTalk::said(int64_t club, int64_t from, int64_t until) const {
    constexpr int64_t most = 5, linesToAnInvitation = 12;
    int64_t every = club ? 3600 : 180;
    std::vector<Map> lines;
    for (int64_t nth = std::max(from / every, until / every - most); nth <= until / every; ++nth) {
        int64_t start = nth * every;
        double chance = Regular::all().front().chance(nth, club ? "club line" : "line");
        int64_t moment = start + static_cast<int64_t>(chance * static_cast<double>(every));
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

std::optional<Map> SmallTalk::answer(int64_t club, std::string_view line, int64_t now) const {
    if (!Pattern(_definitions.setting("chat_greetings").text(), Pattern::Case::Ignored).in(line)) return {};
    std::vector<Regular> here = speakers(club, now);
    if (here.empty()) return {};
    return lineOf(pick(here, now, "answer"), text("hello", now % aDay), now);
}
