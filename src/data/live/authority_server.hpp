#pragma once

#include "data/live/authority.hpp"

// Holds what the game server fills: the player, clubs and other players that the game has seen. Who plays and who
// speaks to the server are one: only `becomePlayer` changes either.
class TabulonAuthorityServer : public TabulonAuthority {
public:
    static TabulonAuthorityServer& Singleton();

    // What lets a player speak: his id, and the secret of his session.
    struct Credential {
        Text userId, auth;
    };
    // From now on this one plays: the game shows him, and whatever it sends is his.
    void becomePlayer(const Credential& credential);
    Credential credential() const { return {_userId, auth}; }
    const Text& userId() const { return _userId; }  // empty before the first
    User* me() override;

    // Sends the platforms' credentials, and gives the answer, which brings the credential of a player. He only plays if
    // whoever has asked says so. Waits until the server is there and lets players in.
    using TabulonAuthority::authenticate;
    void authenticate(const Map& credentials, Authenticated callback) override;

private:
    using TabulonAuthority::auth;

    Text _userId;
};
