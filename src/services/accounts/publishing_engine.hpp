#pragma once

#include <functional>
#include <vector>

#include "base/value/value.hpp"

class TabulonAuthority;

// What the server said to a sign-in.
struct PublishingSession {
    explicit PublishingSession(const Map& result);

    Map result;
    Text userId, auth;
    const Map* platforms() const { return result["platforms"].ifMap(); }  // the accounts that lead to this player

    static const PublishingSession* Current();  // none before the first
};

// Signs the player in: gathers what the platforms' accounts say of him and hands it to the authority that keeps his
// data. Every device has an account of its own; others are asked for by name.
class PublishingEngine {
public:
    using Done = std::function<void(const PublishingSession& session)>;

    static void signIn(TabulonAuthority& authority, Done done, const std::vector<Text>& promptFor = {});
};
