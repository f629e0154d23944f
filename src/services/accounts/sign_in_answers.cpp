/*
 * Ties two things into the start-up: the answer to a sign-in request, which turns platform names
 * into enum values for PublishingEngine, and the step that sends the key tracker.
 */
#include "base/registry/convert_type.hpp"
#include "data/live/sign_in_link.hpp"
#include "framework/root/start_up.hpp"
#include "services/accounts/key_tracker.hpp"
#include "services/accounts/publishing_engine.hpp"

namespace {
class SignInAnswers : public SignInLink {
    void signIn(TabulonAuthority& authority, Done done, const std::vector<Text>& promptFor) override {
        // An empty list takes the call without platforms, so it never becomes a choice among none.
        if (promptFor.empty()) return PublishingEngine::signIn(authority, std::move(done));
        PublishingEngine::Platforms platforms;
        for (const Text& name : promptFor)
            platforms.push_back(ConvertType<AuthenticationPlatform>::read(name, nullptr));
        PublishingEngine::signIn(authority, std::move(done), platforms);
    }
};
const StartUp::Link<SignInLink, SignInAnswers> signInAnswers;

const StartUp::Step keyTrackerStep(StartUp::Operation::KeyTracker, PublishingEngineKeyTracker::send);
}  // namespace
