#include "base/text/format.hpp"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <iterator>
#include <limits>

#include "base/life/guard.hpp"
#include "base/life/world.hpp"
#include "base/text/utf8.hpp"
#include "base/value/convert.hpp"

namespace {

constexpr int all = std::numeric_limits<int>::max();

struct Marks {
    std::string group = ",", point = ".";
};
PerWorld<Marks> ownMarks;

const Marks& marks(bool ofTheLanguage) {
    static const Marks everywhere;
    return ofTheLanguage && World::currentIfAny() ? *ownMarks : everywhere;
}

// How a number is laid out. Decimals beyond the least are left out when they are 0.
struct Layout {
    int integers = 1;
    int leastDecimals = 0;
    int mostDecimals = all;
    bool groups = false;
};

// A number by its decimal digits, so that rounding sees what people see: 0.d₁d₂d₃… times ten to the power of `point`.
class Decimal {
public:
    explicit Decimal(int64_t value) : _negative(value < 0) {
        _digits = std::to_string(value).substr(_negative ? 1 : 0);
        _point = static_cast<int>(_digits.size());
        tidy();
    }
    template <std::floating_point Number>
    explicit Decimal(Number value) : _negative(std::signbit(value)) {
        char text[40];
        char* end = std::to_chars(text, std::end(text), std::abs(value), std::chars_format::scientific).ptr;
        char* exponent = std::find(text, end, 'e');
        std::copy_if(text, exponent, std::back_inserter(_digits), [](char c) { return c != '.'; });
        exponent += exponent[1] == '+' ? 2 : 1;
        std::from_chars(exponent, end, _point);
        ++_point;
        tidy();
    }

    Decimal& times10(int power) {
        _point += power;
        return *this;
    }
    // Keeps so many digits, counted from the first one that is not 0.
    Decimal& keep(int count) {
        if (count >= static_cast<int>(_digits.size())) return *this;
        bool up = count >= 0 && _digits[static_cast<size_t>(count)] >= '5';
        _digits.resize(static_cast<size_t>(std::max(count, 0)));
        if (up) increment();
        tidy();
        return *this;
    }

    std::string print(Layout layout) {
        if (layout.mostDecimals != all) keep(_point + layout.mostDecimals);
        const Marks& between = marks(layout.groups);
        std::string text = _negative && !_digits.empty() ? "-" : "";
        int integers = std::max(_point, layout.integers);
        for (int place = integers; place > 0; --place) {
            text += digit(_point - place);
            if (layout.groups && place % 3 == 1 && place > 1) text += between.group;
        }
        int decimals = std::max(static_cast<int>(_digits.size()) - _point, layout.leastDecimals);
        if (decimals > 0) text += between.point;
        for (int place = 0; place < decimals; ++place) text += digit(_point + place);
        return text;
    }

private:
    char digit(int at) const {
        return at >= 0 && at < static_cast<int>(_digits.size()) ? _digits[static_cast<size_t>(at)] : '0';
    }
    void increment() {
        while (!_digits.empty() && _digits.back() == '9') _digits.pop_back();
        if (_digits.empty()) {
            _digits = "1";
            ++_point;
        } else {
            ++_digits.back();
        }
    }
    void tidy() {
        while (!_digits.empty() && _digits.back() == '0') _digits.pop_back();
        if (_digits.empty()) _point = 0;
    }

    bool _negative;
    std::string _digits;
    int _point = 0;
};

template <class Number>
std::string print(Number value, Layout layout) {
    if constexpr (std::is_floating_point_v<Number>)
        if (!std::isfinite(value)) return std::isnan(value) ? "NaN" : value > 0 ? "Infinity" : "-Infinity";
    return Decimal(value).print(layout);
}

// "0" stands for a digit that is always there, "#" for one that may be, "," between them for groups. What stands before
// and behind them is kept.
std::string byPattern(std::string_view pattern, const Value& value) {
    size_t start = pattern.find_first_of("0#");
    size_t end = pattern.find_last_of("0#");
    if (start == std::string_view::npos) throw GameError("unknown number format \"" + std::string(pattern) + "\"");

    std::string_view digits = pattern.substr(start, end + 1 - start);
    std::string_view whole = digits.substr(0, digits.find('.'));
    std::string_view decimals = digits.substr(std::min(whole.size() + 1, digits.size()));
    Layout layout{static_cast<int>(std::count(whole.begin(), whole.end(), '0')),
                  static_cast<int>(std::count(decimals.begin(), decimals.end(), '0')),
                  static_cast<int>(decimals.size()), whole.find(',') != std::string_view::npos};
    std::string number = value.kind() == Value::Kind::Integer ? print(value.integer(), layout)
                                                              : print(Convert::needNumber(value), layout);
    return std::string(pattern.substr(0, start)) + number + std::string(pattern.substr(end + 1));
}

// One "{…}" of a composite text.
std::string placed(std::string_view inside, std::span<const Value> values) {
    size_t colon = inside.find(':');
    std::string_view format = colon == std::string_view::npos ? "" : inside.substr(colon + 1);
    std::string_view place = inside.substr(0, colon);
    size_t comma = place.find(',');
    std::optional<int64_t> index = Convert::parseInteger(place.substr(0, comma));
    std::optional<int64_t> width = comma == std::string_view::npos ? 0 : Convert::parseInteger(place.substr(comma + 1));
    if (!index || !width || std::abs(*width) > 1000) throw GameError("malformed place in a text to fill in");
    if (*index < 0 || *index >= static_cast<int64_t>(values.size())) throw GameError("a text to fill in lacks a value");

    std::string text = Format::as(format, values[static_cast<size_t>(*index)]);
    int64_t missing = std::abs(*width) - static_cast<int64_t>(Utf8::units(text));
    if (missing > 0) text.insert(*width > 0 ? 0 : text.size(), static_cast<size_t>(missing), ' ');
    return text;
}

}  // namespace

void Format::writeLike(std::string_view example) {
    size_t two = example.find('2'), four = example.find('4'), five = example.find('5');
    if (two == example.npos || four == example.npos || five == example.npos || !(two < four && four < five)) return;
    *ownMarks = {std::string(example.substr(1, two - 1)), std::string(example.substr(four + 1, five - four - 1))};
}

std::string Format::number(double value) {
    return print(value, {});
}
std::string Format::number(float value) {
    return print(value, {});
}
std::string Format::general(double value, int digits) {
    return std::isfinite(value) ? Decimal(value).keep(digits).print({}) : number(value);
}
std::string Format::fixed(double value, int decimals) {
    return print(value, {1, decimals, decimals, false});
}
std::string Format::grouped(double value, int decimals) {
    return print(value, {1, decimals, decimals, true});
}
std::string Format::grouped(int64_t value) {
    return print(value, {1, 0, 0, true});
}
std::string Format::percent(double fraction, int decimals) {
    if (!std::isfinite(fraction)) return number(fraction);
    return Decimal(fraction).times10(2).print({1, decimals, decimals, true}) + " %";
}

std::string Format::as(std::string_view format, const Value& value) {
    bool isNumber = value.kind() == Value::Kind::Integer || value.kind() == Value::Kind::Double;
    if (format.empty() || !isNumber) return Convert::text(value).string();

    std::optional<int64_t> digits = format.size() > 1 ? Convert::parseInteger(format.substr(1)) : std::nullopt;
    if (format.size() > 1 && (!digits || *digits < 0 || *digits > 99)) return byPattern(format, value);
    int count = static_cast<int>(digits.value_or(2));
    bool whole = value.kind() == Value::Kind::Integer;
    switch (format[0]) {
        case 'N':
        case 'n':
            return whole ? print(value.integer(), {1, count, count, true}) : grouped(value.number(), count);
        case 'F':
        case 'f':
            return whole ? print(value.integer(), {1, count, count, false}) : fixed(value.number(), count);
        case 'P':
        case 'p':
            return percent(value.number(), count);
        case 'D':
        case 'd':
            return print(Convert::needInteger(value), {digits ? count : 1, 0, 0, false});
        case 'G':
        case 'g':
            return whole ? print(value.integer(), {}) : general(value.number(), digits && count > 0 ? count : 15);
        default:
            return byPattern(format, value);
    }
}

std::string Format::compose(std::string_view text, std::span<const Value> values) {
    std::string out;
    while (!text.empty()) {
        size_t brace = std::min(text.find_first_of("{}"), text.size());
        out.append(text.substr(0, brace));
        text.remove_prefix(brace);
        if (text.empty()) break;

        if (text.size() > 1 && text[0] == text[1]) {
            out += text[0];
            text.remove_prefix(2);
            continue;
        }
        size_t end = text.find('}');
        if (text[0] == '}' || end == std::string_view::npos) throw GameError("a brace without its partner");
        out += placed(text.substr(1, end - 1), values);
        text.remove_prefix(end + 1);
    }
    return out;
}
