#include "base/value/convert.hpp"

#include <charconv>
#include <cmath>
#include <cstdlib>
#include <limits>

#include "base/life/guard.hpp"
#include "base/text/format.hpp"
#include "base/text/strings.hpp"
#include "base/value/json.hpp"

namespace {

bool isDigit(char c) {
    return c >= '0' && c <= '9';
}

// To the nearest, halves to the even neighbour, whatever the processor is set to.
std::optional<int64_t> rounded(double number) {
    double whole = std::floor(number);
    double part = number - whole;
    if (part > 0.5 || (part == 0.5 && std::fmod(whole, 2) != 0)) whole += 1;
    if (!(whole >= -0x1p63 && whole < 0x1p63)) return std::nullopt;
    return static_cast<int64_t>(whole);
}

// The number as the standard library reads it, or nothing when a character stands where it may not.
std::optional<std::string> plainForm(std::string_view text) {
    std::string plain;
    size_t digits = 0;
    size_t at = 0;
    auto takeDigits = [&](bool groups) {
        for (; at < text.size() && (isDigit(text[at]) || (groups && digits > 0 && text[at] == ',')); ++at) {
            if (text[at] == ',') continue;
            plain += text[at];
            ++digits;
        }
    };
    auto takeSign = [&] {
        if (at < text.size() && (text[at] == '-' || text[at] == '+') && text[at++] == '-') plain += '-';
    };

    takeSign();
    takeDigits(true);
    if (at < text.size() && text[at] == '.') {
        plain += text[at++];
        takeDigits(false);
    }
    if (digits == 0) return std::nullopt;
    if (at < text.size() && (text[at] | 0x20) == 'e') {
        plain += text[at++];
        takeSign();
        digits = 0;
        takeDigits(false);
        if (digits == 0) return std::nullopt;
    }
    if (at < text.size()) return std::nullopt;
    return plain;
}

[[noreturn]] void refuse(const Value& value, const char* wanted) {
    constexpr size_t shown = 40;
    std::string text = Convert::text(value).string();
    if (text.size() > shown) text = text.substr(0, shown) + "...";
    throw GameError("\"" + text + "\" is no " + wanted);
}

template <class T>
T need(std::optional<T> converted, const Value& value, const char* wanted) {
    if (!converted) refuse(value, wanted);
    return *converted;
}

template <class T>
std::optional<Value> boxed(std::optional<T> converted) {
    if (!converted) return std::nullopt;
    return Value(*converted);
}

}  // namespace

std::optional<int64_t> Convert::parseInteger(std::string_view text) {
    text = Strings::trim(text);
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    int64_t number = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
    return number;
}

std::optional<double> Convert::parseNumber(std::string_view text) {
    std::optional<std::string> plain = plainForm(Strings::trim(text));
    if (!plain) return std::nullopt;
    return parsePlainNumber(*plain);
}

std::optional<double> Convert::parsePlainNumber(std::string_view text) {
#ifdef __cpp_lib_to_chars
    double number = 0;
    if (std::from_chars(text.data(), text.data() + text.size(), number).ec == std::errc::result_out_of_range) {
        bool tiny = text.find("e-") != std::string_view::npos || text.find("E-") != std::string_view::npos;
        if (!tiny) return std::nullopt;
    }
#else
    double number = std::strtod(std::string(text).c_str(), nullptr);
#endif
    return std::isinf(number) ? std::nullopt : std::optional(number);
}

std::optional<int64_t> Convert::integer(const Value& value) {
    switch (value.kind()) {
        case Value::Kind::None:
            return 0;
        case Value::Kind::Flag:
            return value.flag();
        case Value::Kind::Integer:
            return value.integer();
        case Value::Kind::Double:
            return rounded(value.number());
        case Value::Kind::Text:
            return parseInteger(value.text());
        default:
            return std::nullopt;
    }
}

std::optional<int32_t> Convert::integer32(const Value& value) {
    using Limits = std::numeric_limits<int32_t>;
    std::optional<int64_t> found = integer(value);
    if (!found || *found < Limits::min() || *found > Limits::max()) return std::nullopt;
    return static_cast<int32_t>(*found);
}

std::optional<double> Convert::number(const Value& value) {
    switch (value.kind()) {
        case Value::Kind::None:
            return 0;
        case Value::Kind::Flag:
            return value.flag();
        case Value::Kind::Integer:
        case Value::Kind::Double:
            return value.number();
        case Value::Kind::Text:
            return parseNumber(value.text());
        default:
            return std::nullopt;
    }
}

std::optional<bool> Convert::flag(const Value& value) {
    if (value.kind() != Value::Kind::Text) {
        std::optional<double> found = number(value);
        return found ? std::optional(*found != 0) : std::nullopt;
    }
    std::string lower(Strings::trim(value.text()));
    for (char& c : lower) c = static_cast<char>(c | 0x20);
    if (lower == "true") return true;
    if (lower == "false") return false;
    return std::nullopt;
}

Text Convert::text(const Value& value) {
    switch (value.kind()) {
        case Value::Kind::None:
        case Value::Kind::Object:
            return {};
        case Value::Kind::Flag:
            return value.flag() ? "True" : "False";
        case Value::Kind::Integer:
            return std::to_string(value.integer());
        case Value::Kind::Double:
            return Format::number(value.number());
        case Value::Kind::Text:
            return *value.ifText();
        case Value::Kind::List:
        case Value::Kind::Map:
            return Json::write(value);
    }
    return {};
}

std::optional<Value> Convert::to(Value::Kind kind, const Value& value) {
    if (value.kind() == kind) return value;
    switch (kind) {
        case Value::Kind::Flag:
            return boxed(flag(value));
        case Value::Kind::Integer:
            return boxed(integer(value));
        case Value::Kind::Double:
            return boxed(number(value));
        case Value::Kind::Text:
            return Value(text(value));
        default:
            return std::nullopt;
    }
}

int64_t Convert::needInteger(const Value& value) {
    return need(integer(value), value, "whole number");
}
int32_t Convert::needInteger32(const Value& value) {
    return need(integer32(value), value, "whole number of 32 bits");
}
double Convert::needNumber(const Value& value) {
    return need(number(value), value, "number");
}
