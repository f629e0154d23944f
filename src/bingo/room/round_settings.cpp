#include "bingo/room/round_settings.hpp"

#include "base/log/log.hpp"
#include "base/text/strings.hpp"
#include "base/value/convert.hpp"
#include "bingo/card/patterns.hpp"
#include "common/base/chance.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "data/types/type_row.hpp"

bool bingo::switchedOn(int32_t settingId) {
    return Helpers::settingInt(settingId) == 1;
}

int32_t bingo::mostBingosOnACard() {
    int32_t most = Helpers::settingInt(Constants::Settings::BingosPerCard);
    return most > 0 ? most : patternCount;
}

bool bingo::bonusBingos() {
    return Helpers::settingInt("bonus_bingos", 0) == 1;
}

std::optional<std::vector<double>> bingo::settingParts(int32_t settingId, std::string_view separator, size_t least) {
    Text text = Helpers::settingString(settingId);
    std::vector<double> parts;
    for (std::string_view part : Strings::split(text, separator))
        parts.push_back(Convert::parseNumber(part).value_or(0));
    if (parts.size() >= least) return parts;
    Log::error("The setting " + std::to_string(settingId) + " needs " + std::to_string(least) + " parts.");
    return {};
}

std::vector<int32_t> bingo::numbersOf(const Value& list) {
    std::vector<int32_t> numbers;
    if (!list.ifList()) return numbers;
    for (const Value& each : *list.ifList())
        if (!each.none()) numbers.push_back(Convert::integer32(each).value_or(0));
    return numbers;
}
std::vector<int32_t> bingo::numbersOf(const TypeRow& row, std::string_view column) {
    return numbersOf(row.hasColumn(column) ? row.getJson(column) : Value());
}

int32_t bingo::drawFromRange(const std::vector<int32_t>& range, std::string_view whose) {
    if (range.size() >= 2) return Helpers::Random(range[0], range[1] + 1);
    Log::error(std::string(whose) + " is no range of two numbers.");
    return range.empty() ? 1 : range[0];
}
