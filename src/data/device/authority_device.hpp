#pragma once

#include "data/live/authority.hpp"

// Holds objects that live in files on this device. Signing in needs no server and is done at once.
class TabulonAuthorityDevice : public TabulonAuthority {
public:
    static TabulonAuthorityDevice& Singleton();

    User* me() override { return _me; }
    using TabulonAuthority::authenticate;
    void authenticate(const Map& credentials, Authenticated callback) override;
    bool keepsFiles() const override { return true; }

private:
    User* _me = nullptr;  // none before sign-in
};
