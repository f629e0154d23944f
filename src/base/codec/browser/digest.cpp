#include "base/codec/digest.hpp"

#include <array>

#include "base/codec/bytes.hpp"

// A browser's own digests answer later, and it has no MD5. These are the C library's (see cmake/web/library.c).
extern "C" void md5Of(const void* bytes, unsigned long size, unsigned char* digest);
extern "C" void sha256Of(const void* bytes, unsigned long size, unsigned char* digest);

namespace {
template <size_t size>
std::string digest(void (*make)(const void*, unsigned long, unsigned char*), std::string_view bytes) {
    std::array<unsigned char, size> result;
    make(bytes.data(), bytes.size(), result.data());
    return Bytes::toHex({reinterpret_cast<char*>(result.data()), size});
}
}  // namespace

std::string Digest::md5(std::string_view bytes) {
    return digest<16>(md5Of, bytes);
}
std::string Digest::sha256(std::string_view bytes) {
    return digest<32>(sha256Of, bytes);
}
