#pragma once

#include <functional>
#include <vector>

#include "base/life/link.hpp"
#include "base/value/text.hpp"

class TabulonAuthority;
class PublishingSession;

// How an authority gets its player signed in: the accounts that vouch for him stand above the data.
class SignInLink : public Link<SignInLink> {
public:
    static constexpr const char* about = "signing in";
    using Done = std::function<void(const PublishingSession&)>;
    virtual void signIn(TabulonAuthority&, Done, const std::vector<Text>& /*promptFor*/) {}
};
