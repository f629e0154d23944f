#pragma once

#include <memory>

#include "data/live/authority.hpp"

// The root of the live data: one authority of each kind, made when first asked for.
class Tabulon {
public:
    enum class AuthorityType { Server, Device };

    // The current kind.
    static AuthorityType Authority();
    static void setAuthority(AuthorityType type);

    static TabulonAuthority& GetAuthority(AuthorityType type);
    static bool UsesAuthority(AuthorityType type);  // whether it was made

    // What waits in memory is written down. The first also when the app comes back.
    static void OnApplicationPause();
    static void OnApplicationQuit();
};
