#include "boot/start_up.hpp"
#include "data/live/sign_in_link.hpp"
#include "services/accounts/publishing_engine.hpp"

namespace {
class SignInAnswers : public SignInLink {
    void signIn(TabulonAuthority& authority, Done done, const std::vector<Text>& promptFor) override {
        PublishingEngine::signIn(authority, std::move(done), promptFor);
    }
};
const StartUp::Link<SignInLink, SignInAnswers> signInAnswers;
}  // namespace
