#include "base/codec/digest.hpp"

#include <openssl/evp.h>

#include "base/codec/bytes.hpp"
#include "base/life/guard.hpp"

namespace {

std::string digest(const EVP_MD* kind, std::string_view bytes) {
    unsigned char result[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    if (!EVP_Digest(bytes.data(), bytes.size(), result, &size, kind, nullptr)) throw GameError("no digest to be had");
    return Bytes::toHex({reinterpret_cast<char*>(result), size});
}

}  // namespace

std::string Digest::md5(std::string_view bytes) {
    return digest(EVP_md5(), bytes);
}
std::string Digest::sha256(std::string_view bytes) {
    return digest(EVP_sha256(), bytes);
}
