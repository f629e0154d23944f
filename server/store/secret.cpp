#include "server/store/secret.hpp"

#include <random>

#include "base/codec/digest.hpp"

std::string makeSecret() {
    std::random_device device;  // not the game's own chance, which can be foretold
    std::string random;
    for (int i = 0; i < 8; ++i) random += std::to_string(device()) + " ";
    return Digest::sha256(random).substr(0, 40);
}
