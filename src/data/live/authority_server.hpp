#pragma once

#include "data/live/authority.hpp"

// Holds what the game server fills: the player, clubs and other players that the game has seen. Its sign-in sends the
// platforms' credentials and keeps the player's id and the session's credential from the reply.
class TabulonAuthorityServer : public TabulonAuthority {
public:
    static TabulonAuthorityServer& Singleton();

    Text userId;  // empty before sign-in

    // What lets a player speak, also after another one has signed in.
    struct Credential {
        Text userId, auth;
    };
    Credential credential() const { return {userId, auth}; }
    void use(const Credential& credential);

    User* me() override;
    using TabulonAuthority::authenticate;
    void authenticate(const Map& credentials, Authenticated callback) override;
};
