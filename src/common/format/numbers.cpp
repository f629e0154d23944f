#include "common/format/numbers.hpp"

#include <algorithm>
#include <cmath>

#include "base/text/format.hpp"
#include "base/text/strings.hpp"
#include "base/value/convert.hpp"
#include "common/localization/localizations.hpp"
#include "data/types/type_select.hpp"

namespace {
constexpr std::string_view shortened = "#,##0.######";  // "1.25" of "1.25K"
}  // namespace

std::string Helpers::NumberToHuman(std::string_view digits, NumberToHumanFormat format, int32_t fontSize,
                                   int32_t cutOffLength) {
    size_t size = digits.size();
    if (size <= static_cast<size_t>(std::max(cutOffLength, 0))) {
        std::optional<int64_t> number = Convert::parseInteger(digits);
        return size < 4 || !number ? std::string(digits) : Format::grouped(*number);
    }

    // The first group and the one behind it, of which a single digit remains.
    size_t taken = std::min(size, size % 3 == 0 ? 6 : size % 3 + 3);
    int64_t leading = Convert::parseInteger(digits.substr(0, taken)).value_or(0);
    int64_t tenths = leading / 100, rest = leading % 100;
    if (rest > 50 || (rest == 50 && tenths % 2 != 0)) ++tenths;
    std::string value = Format::grouped(static_cast<double>(tenths) / 10, 1);

    TypeRowPtr group = TypeSelect::Select("number_groups", (size - taken) / 3 + 1);
    std::string word = group ? group->getString("name").string() : "";
    std::string sized = "<size=" + std::to_string(fontSize) + ">" + word + "</size>";
    switch (format) {
        case NumberToHumanFormat::Standard:
            return value + " " + word;
        case NumberToHumanFormat::TwoLine:
        case NumberToHumanFormat::TwoLineSmallWord:
            return value + "\n" + sized;
        case NumberToHumanFormat::SmallWord:
            return value + " " + sized;
        case NumberToHumanFormat::Condensed:
            return value + word;
    }
    return value;
}

std::string Helpers::KiloFormat(int64_t number, int32_t decimalPlaces) {
    constexpr std::string_view suffixes[] = {"", "K", "M", "B", "T", "Q"};
    if (number < 1000) return std::to_string(number);
    size_t group = 0;
    int64_t unit = 1;
    for (; group + 1 < std::size(suffixes) && number / unit >= 1000; ++group) unit *= 1000;
    double shift = std::pow(10, decimalPlaces);
    double value = std::nearbyint(static_cast<double>(number) / static_cast<double>(unit) * shift) / shift;
    return Format::as(shortened, value) + std::string(suffixes[group]);
}

Helpers::SigFigNumber Helpers::SigFigs(float number) {
    float whole = std::nearbyint(number);
    std::string digits = Format::fixed(whole, 0);
    if (digits.size() < 4) return {whole, 0};

    auto value = static_cast<float>(Convert::parseInteger(digits.substr(0, 3)).value_or(0) + (digits[3] >= '5'));
    auto more = static_cast<int32_t>(digits.size() - 3);
    if (more % 3 == 2) return {value / 10, more + 1};
    if (more % 3 == 1) return {value / 100, more + 2};
    return {value, more};
}

namespace {
std::string_view magnitude(int32_t power) {
    constexpr std::string_view names[] = {"", "K", "M", "B", "T", "Q", "AA", "BB", "CC", "DD", "EE", "FF", "GG"};
    return names[std::clamp<size_t>(static_cast<size_t>(power / 3), 0, std::size(names) - 1)];
}
}  // namespace

std::string Helpers::SigFigNumber::ToString() const {
    return Format::as(shortened, significance) + std::string(magnitude(power));
}
std::string Helpers::SigFigNumber::ToStringPadded() const {
    std::string number = Format::grouped(significance, significance < 10 ? 2 : significance < 100 ? 1 : 0);
    return number + std::string(magnitude(power));
}

std::string Helpers::Ordinal(int32_t number) {
    std::string text = std::to_string(number);
    if (number < 1) return text;
    int32_t last = number % 10, lastTwo = number % 100;
    if (lastTwo >= 11 && lastTwo <= 13) return text + "th";
    return text + (last == 1 ? "st" : last == 2 ? "nd" : last == 3 ? "rd" : "th");
}

std::string Helpers::Percent(std::string_view number) {
    const Text* form = Localizations2::Find("percent");
    return Strings::replace(form ? form->view() : "{0}%", "{0}", number);
}
