#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

// An unchanging UTF-8 text that is shared instead of copied, and that knows its hash: the texts and keys of values.
class Text {
public:
    Text() = default;
    Text(std::string_view text) : Text(text, hash(text)) {}
    Text(std::string_view text, uint32_t knownHash);
    Text(const char* text) : Text(std::string_view(text)) {}
    Text(const std::string& text) : Text(std::string_view(text)) {}
    Text(const Text& other) : _body(other._body) {
        if (_body) ++_body->references;
    }
    Text(Text&& other) noexcept : _body(other._body) { other._body = nullptr; }
    Text& operator=(Text other) noexcept {
        std::swap(_body, other._body);
        return *this;
    }
    ~Text() {
        if (_body && --_body->references == 0) free(_body);
    }

    std::string_view view() const { return _body ? std::string_view(chars(), _body->size) : std::string_view(); }
    operator std::string_view() const { return view(); }
    const char* c_str() const { return _body ? chars() : ""; }
    std::string string() const { return std::string(view()); }
    size_t size() const { return _body ? _body->size : 0; }
    bool empty() const { return size() == 0; }
    uint32_t hash() const { return _body ? _body->hash : 0; }
    static uint32_t hash(std::string_view text);

    friend bool operator==(const Text& a, const Text& b) {
        return a._body == b._body || (a.hash() == b.hash() && a.view() == b.view());
    }
    friend bool operator==(const Text& a, std::string_view b) { return a.view() == b; }
    friend bool operator==(const Text& a, const std::string& b) { return a.view() == b; }
    friend bool operator==(const Text& a, const char* b) { return a.view() == b; }
    friend auto operator<=>(const Text& a, const Text& b) { return a.view() <=> b.view(); }

private:
    struct Body {
        uint32_t references;
        uint32_t size;
        uint32_t hash;
    };
    const char* chars() const { return reinterpret_cast<const char*>(_body + 1); }
    static void free(Body* body);

    Body* _body = nullptr;  // the characters and a zero follow it
};

template <>
struct std::hash<Text> {
    size_t operator()(const Text& text) const { return text.hash(); }
};
