#include "features/clubs/members/club_log_line.hpp"

#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "common/base/texts.hpp"
#include "common/format/dates.hpp"
#include "common/game/session.hpp"
#include "common/localization/string_localized.hpp"
#include "data/types/type_select.hpp"
#include "data/user/alliance.hpp"
#include "data/user/user.hpp"
#include "engine/text/rich_text.hpp"

namespace {
using Insertion = std::function<std::string(std::string_view)>;

std::string replaceMarks(std::string_view text, char open, char close, const Insertion& insertion) {
    std::string made;
    for (;;) {
        size_t from = text.find(open);
        size_t until = from == std::string_view::npos ? from : text.find(close, from + 1);
        if (until == std::string_view::npos) return made.append(text);
        made.append(text.substr(0, from)).append(insertion(text.substr(from + 1, until - from - 1)));
        text.remove_prefix(until + 1);
    }
}

std::string coloured(std::string_view colour, const std::string& text) {
    return "<color=" + std::string(colour) + ">" + text + "</color>";
}

std::string rankName(const Value& rank) {
    constexpr std::string_view colours[] = {"", "", "#04c938", "#f2ea00", "#c40000"};
    int32_t id = Convert::integer32(rank).value_or(0);
    TypeRowPtr type = TypeSelect::Select("alliance_ranks", id);
    std::string name = type ? type->getString("name").string() : std::string();
    return id >= 2 && id < std::ssize(colours) ? coloured(colours[id], name) : name;
}

std::string memberName(std::string_view id, Alliance& club) {
    constexpr std::string_view own = "#a8cff3", others = "#FFC373";
    TabulonRowPtr member = club["members"]->get(id);
    if (!member) return StringLocalized("club_former_member").value().string();
    std::string link = "<link=\"" + member->getString("userid").string() + "\">";
    return coloured(id == Game::Me()->id().view() ? own : others,
                    link + Markup::literal(member->getString("name").view()) + "</link>");
}
}  // namespace

std::string clubLogLine(const TabulonRow& entry, Alliance& club) {
    TypeRowPtr sentence = TypeSelect::Select("activity_log", entry.getInt("body"));
    if (!sentence) return {};
    Value vars = Json::read(entry.getString("vars").view());
    std::string text = replaceMarks(sentence->getString("body").view(), '%', '%', [&](std::string_view name) {
        return name.starts_with("rank") ? rankName(vars[name]) : Convert::text(vars[name]).string();
    });
    text = replaceMarks(text, '{', '}', [&](std::string_view id) { return memberName(id, club); });
    return coloured("#FFC373", "[ " + Helpers::getTimeStamp(entry.getLong("time")) + " ]") + " " +
           StringExtensions::ToUpperFirstLetter(text);
}
