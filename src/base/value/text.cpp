#include "base/value/text.hpp"

#include <cstdlib>
#include <cstring>
#include <new>

uint32_t Text::hash(std::string_view text) {
    uint32_t hash = 2166136261u;
    for (unsigned char c : text) hash = (hash ^ c) * 16777619u;
    return hash;
}

Text::Text(std::string_view text) {
    if (text.empty()) return;
    void* memory = std::malloc(sizeof(Body) + text.size() + 1);
    if (!memory) throw std::bad_alloc();
    _body = new (memory) Body{1, static_cast<uint32_t>(text.size()), hash(text)};
    char* to = reinterpret_cast<char*>(_body + 1);
    std::memcpy(to, text.data(), text.size());
    to[text.size()] = 0;
}

void Text::free(Body* body) {
    std::free(body);
}
