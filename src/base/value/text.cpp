#include "base/value/text.hpp"

#include <cstdlib>
#include <cstring>
#include <new>

uint32_t Text::hash(std::string_view text) {
    // Eight bytes at a time: every key and text of the tables comes through here.
    constexpr uint64_t factor = 0x9e3779b97f4a7c15u;
    const char* at = text.data();
    uint64_t hash = text.size() * factor;
    auto mix = [&](const char* from, size_t count) {
        uint64_t bytes = 0;
        std::memcpy(&bytes, from, count);
        hash = (hash ^ bytes) * factor;
        hash ^= hash >> 32;
    };
    size_t left = text.size();
    for (; left >= 8; left -= 8, at += 8) mix(at, 8);
    if (left >= 4) {
        mix(at, 4);
        at += 4;
        left -= 4;
    }
    for (; left > 0; --left, ++at) mix(at, 1);
    return static_cast<uint32_t>(hash);
}

Text::Text(std::string_view text, uint32_t knownHash) {
    if (text.empty()) return;
    void* memory = std::malloc(sizeof(Body) + text.size() + 1);
    if (!memory) throw std::bad_alloc();
    _body = new (memory) Body{1, static_cast<uint32_t>(text.size()), knownHash};
    char* to = reinterpret_cast<char*>(_body + 1);
    std::memcpy(to, text.data(), text.size());
    to[text.size()] = 0;
}

void Text::free(Body* body) {
    std::free(body);
}
