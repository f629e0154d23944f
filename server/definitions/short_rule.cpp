#include "server/definitions/short_rule.hpp"

#include <array>

#include "base/text/strings.hpp"
#include "base/value/convert.hpp"

namespace {
constexpr std::array<std::string_view, 8> operators{">=", "<=", "+=", "-=", ">", "<", "=", "time_extend"};

Value targetOf(std::string_view text) {
    if (auto whole = Convert::parseInteger(text)) return *whole;
    if (auto number = Convert::parseNumber(text)) return *number;
    return Map{{"type", "func"}, {"func", text}};
}

std::optional<Map> token(std::string_view text) {
    if (size_t only = text.find(" ? "); only != std::string_view::npos) {
        std::optional<Map> what = token(text.substr(0, only)), when = token(text.substr(only + 3));
        if (what && when) what->set("req", List{*when});
        return when ? what : std::nullopt;
    }
    std::vector<std::string_view> words = Strings::split(Strings::trim(text), " ");
    if (words[0] == "during" && (words.size() == 2 || (words.size() == 3 && words[2].starts_with('-')))) {
        constexpr int64_t anyOfThem = 0;
        std::optional<int64_t> id = Convert::parseInteger(words[1]);
        std::optional<int64_t> beyondItsEnd = words.size() == 2 ? 0 : Convert::parseInteger(words[2]);
        if (!beyondItsEnd || (!id && words.size() == 3)) return {};
        return Map{{"type", "abstract"},
                   {"class", id ? "MLTokenSchedulerIdLookup" : "MLTokenSchedulerCategoryLookup"},
                   {"construct", id ? List{*id, false, 0, *beyondItsEnd} : List{words[1], anyOfThem}}};
    }
    if (words.size() != 3 || std::find(operators.begin(), operators.end(), words[1]) == operators.end()) return {};
    if (words[2].starts_with('-')) return {};  // whoever pays a negative price is given money
    std::vector<std::string_view> cell = Strings::split(words[0], "/");
    if (cell.size() != 2 || cell[0].empty()) return {};
    size_t point = cell[1].find('.');
    std::string_view column = point == std::string_view::npos ? "amount" : cell[1].substr(point + 1);
    return Map{{"type", "cell"},   {"rowSet", cell[0]},    {"rowKey", cell[1].substr(0, point)},
               {"column", column}, {"operator", words[1]}, {"target", targetOf(words[2])}};
}
}  // namespace

std::optional<List> ShortRule::read(std::string_view text) {
    List tokens;
    for (std::string_view part : Strings::split(text, ",")) {
        std::optional<Map> read = token(part);
        if (!read) return {};
        tokens.add(*read);
    }
    return tokens;
}
