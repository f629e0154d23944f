#include "base/codec/gzip.hpp"

#include <cstdlib>
#include <memory>

#include "base/life/guard.hpp"

// See gzip.js. Each gives memory to be freed, or none, and its size.
extern "C" {
char* packBytes(const char* bytes, size_t size, bool gzip, size_t* made);
char* unpackBytes(const char* bytes, size_t size, double limit, size_t* made);
}

namespace {
std::optional<std::string> taken(char* bytes, size_t size) {
    std::unique_ptr<char, void (*)(void*)> held(bytes, std::free);
    return bytes ? std::optional(std::string(bytes, size)) : std::nullopt;
}

std::string packed(std::string_view bytes, bool gzip) {
    size_t size = 0;
    char* made = packBytes(bytes.data(), bytes.size(), gzip, &size);
    if (!made) throw GameError("packing stopped half-way");
    return *taken(made, size);
}
}  // namespace

std::string Gzip::pack(std::string_view bytes) {
    return packed(bytes, true);
}
std::string Gzip::packZlib(std::string_view bytes) {
    return packed(bytes, false);
}

std::optional<std::string> Gzip::unpack(std::string_view packed, size_t limit) {
    size_t size = 0;
    char* made = unpackBytes(packed.data(), packed.size(), static_cast<double>(limit), &size);
    return taken(made, size);
}
