#include "base/value/json.hpp"

#include <algorithm>
#include <bit>
#include <charconv>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <iterator>
#include <memory>

#include "base/life/guard.hpp"
#include "base/text/utf8.hpp"
#include "base/value/convert.hpp"

#if defined(__SSE2__)
#define RAPIDJSON_SSE2
#elif defined(__ARM_NEON)
#define RAPIDJSON_NEON
#endif
#ifdef __clang__  // RapidJSON adds to a null pointer while its stack is empty
#pragma clang attribute push(__attribute__((no_sanitize("pointer-overflow"))), apply_to = function)
#endif
#include <rapidjson/error/en.h>
#include <rapidjson/reader.h>
#ifdef __clang__
#pragma clang attribute pop
#endif

namespace {

constexpr size_t deepest = 200;
constexpr size_t longest = size_t{1} << 30;

// Texts that came lately, by their hash: tables repeat their keys in every row, and many of their short values.
class RecentTexts {
public:
    // Not more places than a text of this size can fill: most are tiny.
    explicit RecentTexts(size_t size) : _places(std::bit_ceil(std::clamp<size_t>(size / 16, 1, 4096))) {}

    Text share(std::string_view text) {
        if (text.size() > 32) return text;
        uint32_t hash = Text::hash(text);
        Place& place = _places[hash & (_places.size() - 1)];
        if (place.hash != hash || place.text.view() != text) place = {hash, Text(text, hash)};
        return place.text;
    }

private:
    struct Place {
        uint32_t hash = 0;  // beside the text, which is mostly not in the processor's cache
        Text text;
    };
    std::vector<Place> _places;
};

// Takes the reader's events. What is still open lies on two stacks; an ending list or map takes its part off them.
class Builder {
public:
    explicit Builder(size_t textSize) : _recent(textSize) {}

    Value root() { return std::move(_values.back()); }
    const char* refusal() const { return _refusal; }

    bool Null() { return take(nullptr); }
    bool Bool(bool flag) { return take(flag); }
    bool RawNumber(const char* digits, rapidjson::SizeType size, bool) {
        const char* end = digits + size;
        int64_t integer = 0;
        if (auto read = std::from_chars(digits, end, integer); read.ec == std::errc() && read.ptr == end)
            return take(integer);
        std::optional<double> real = Convert::parsePlainNumber({digits, size});
        return real ? take(*real) : refuse("A number is too big.");
    }
    // Numbers all come as they are written: RapidJSON's own conversions go wrong for a few.
    bool Int(int) { return false; }
    bool Uint(unsigned) { return false; }
    bool Int64(int64_t) { return false; }
    bool Uint64(uint64_t) { return false; }
    bool Double(double) { return false; }
    bool String(const char* text, rapidjson::SizeType size, bool) { return take(_recent.share({text, size})); }
    bool Key(const char* text, rapidjson::SizeType size, bool) {
        _keys.push_back(_recent.share({text, size}));
        return true;
    }

    bool StartObject() { return open(); }
    bool StartArray() { return open(); }
    bool EndObject(rapidjson::SizeType count) {
        Map map(_keys.data() + _keys.size() - count, _values.data() + _values.size() - count, count);
        _keys.resize(_keys.size() - count);
        return close(count, std::move(map));
    }
    bool EndArray(rapidjson::SizeType count) {
        List list;
        list.items().assign(std::make_move_iterator(_values.end() - count), std::make_move_iterator(_values.end()));
        return close(count, std::move(list));
    }

private:
    bool refuse(const char* why) {
        _refusal = why;
        return false;
    }
    bool open() { return ++_depth <= deepest || refuse("The text is nested too deeply."); }
    bool take(Value value) {
        _values.push_back(std::move(value));
        return true;
    }
    bool close(size_t count, Value made) {
        --_depth;
        _values.resize(_values.size() - count);
        return take(std::move(made));
    }

    RecentTexts _recent;
    std::vector<Text> _keys;
    std::vector<Value> _values;
    size_t _depth = 0;
    const char* _refusal = "";
};

// Where the second half of a surrogate pair is written alone: the reader would make bytes of it that are no UTF-8.
size_t findLoneSecondHalf(std::string_view text) {
    auto halfAt = [&](size_t at, std::string_view kinds) {
        return at + 6 <= text.size() && text[at] == '\\' && text[at + 1] == 'u' && (text[at + 2] | 0x20) == 'd' &&
               kinds.find(text[at + 3]) != std::string_view::npos;
    };
    size_t at = text.find('\\');
    while (at != std::string_view::npos && !halfAt(at, "cdefCDEF")) {
        bool pair = halfAt(at, "89abAB") && halfAt(at + 6, "cdefCDEF");
        at = text.find('\\', at + (pair ? 12 : 2));
    }
    return at;
}

Json::Error parse(std::string_view text, Value& result) {
    if (text.size() > longest) return {longest, "The text is too long."};
    if (size_t size = Utf8::validSize(text); size < text.size()) return {size, "The text is not UTF-8."};
    if (size_t at = findLoneSecondHalf(text); at < text.size()) return {at, "Half a surrogate pair stands alone."};

    // The reader unescapes in place, and looks at up to 16 bytes at once.
    std::unique_ptr<char[]> copy(new char[text.size() + 16]);
    std::copy(text.begin(), text.end(), copy.get());
    std::memset(copy.get() + text.size(), 0, 16);

    Builder builder(text.size());
    rapidjson::InsituStringStream stream(copy.get());
    rapidjson::Reader reader;
    constexpr unsigned flags = rapidjson::kParseInsituFlag | rapidjson::kParseNumbersAsStringsFlag;
    auto done = reader.Parse<flags>(stream, builder);
    if (done.Code() == rapidjson::kParseErrorTermination) return {done.Offset(), builder.refusal()};
    if (done.IsError()) return {done.Offset(), rapidjson::GetParseError_En(done.Code())};
    if (stream.Tell() != text.size()) return {stream.Tell(), "A zero byte stands in the text."};
    result = builder.root();
    return {};
}

class Writer {
public:
    explicit Writer(bool pretty) : _pretty(pretty) {}
    std::string take() { return std::move(_out); }

    void value(const Value& value) {
        switch (value.kind()) {
            case Value::Kind::None:
            case Value::Kind::Object:
                _out += "null";
                break;
            case Value::Kind::Flag:
                _out += value.flag() ? "true" : "false";
                break;
            case Value::Kind::Integer:
                number(value.integer());
                break;
            case Value::Kind::Double:
                real(value.number());
                break;
            case Value::Kind::Text:
                text(value.text());
                break;
            case Value::Kind::List:
                list(*value.ifList());
                break;
            case Value::Kind::Map:
                map(*value.ifMap());
                break;
        }
    }

private:
    template <class Number, class... Format>
    void number(Number number, Format... format) {
        char digits[32];
        _out.append(digits, std::to_chars(digits, std::end(digits), number, format...).ptr);
    }

    // With a point or an exponent, so that it is read back as what it was.
    void real(double real) {
        if (!std::isfinite(real)) {
            _out += "null";
            return;
        }
        double size = std::abs(real);
        size_t start = _out.size();
        bool plain = size == 0 || (size >= 1e-5 && size < 1e15);
        number(real, plain ? std::chars_format::fixed : std::chars_format::scientific);
        if (plain && _out.find('.', start) == std::string::npos) _out += ".0";
    }

    void text(std::string_view text) {
        _out += '"';
        while (!text.empty()) {
            size_t same = 0;
            while (same < text.size() && !escaped(text[same])) ++same;
            _out.append(text.substr(0, same));
            text.remove_prefix(same);
            if (!text.empty()) escape(text);
        }
        _out += '"';
    }
    bool escaped(char c) const {
        if (c == '"' || c == '\\' || (c >= 0 && c < 32)) return true;
        return !_pretty && (c < 0 || c > 126);
    }
    void escape(std::string_view& text) {
        char first = text[0];
        if (first == '"' || first == '\\') {
            _out += '\\';
            _out += first;
            text.remove_prefix(1);
            return;
        }
        char32_t code = Utf8::next(text);
        if (code >= 0x10000) {
            unit(0xd7c0 + (code >> 10));
            code = 0xdc00 | (code & 0x3ff);
        }
        unit(code);
    }
    void unit(char32_t unit) {
        constexpr char digits[] = "0123456789abcdef";
        _out += "\\u";
        for (int shift = 12; shift >= 0; shift -= 4) _out += digits[unit >> shift & 15];
    }

    void list(const List& list) {
        bool lines = _pretty && std::any_of(list.begin(), list.end(),
                                            [](const Value& item) { return item.kind() >= Value::Kind::List; });
        open('[');
        for (size_t i = 0; i < list.size(); ++i) {
            separate(i, lines);
            value(list[i]);
        }
        close(']', lines);
    }
    void map(const Map& map) {
        open('{');
        for (size_t i = 0; i < map.size(); ++i) {
            separate(i, _pretty);
            text(map.at(i).key);
            _out += _pretty ? ": " : ":";
            value(map.at(i).value);
        }
        close('}', _pretty && !map.empty());
    }

    void open(char bracket) {
        if (++_depth > deepest) throw GameError("a value is nested too deeply to be written, perhaps in itself");
        _out += bracket;
    }
    void separate(size_t index, bool lines) {
        if (index > 0) _out += _pretty && !lines ? ", " : ",";
        if (lines) line();
    }
    void close(char bracket, bool lines) {
        --_depth;
        if (lines) line();
        _out += bracket;
    }
    void line() {
        _out += '\n';
        _out.append(_depth * 2, ' ');
    }

    std::string _out;
    size_t _depth = 0;
    bool _pretty;
};

}  // namespace

Value Json::read(std::string_view text, Error* error) {
    Value result;
    Error found = parse(text, result);
    if (!error) return result;
    *error = std::move(found);
    std::string_view before = text.substr(0, error->offset);
    if (!error->message.empty()) error->line = 1 + static_cast<size_t>(std::count(before.begin(), before.end(), '\n'));
    return result;
}

std::string Json::write(const Value& value) {
    Writer writer(false);
    writer.value(value);
    return writer.take();
}

std::string Json::writePretty(const Value& value) {
    Writer writer(true);
    writer.value(value);
    return writer.take() + '\n';
}
