#include "services/accounts/publishing_engine.hpp"

#include <optional>

#include "base/life/world.hpp"
#include "base/value/convert.hpp"
#include "data/live/authority.hpp"
#include "engine/platform/profile.hpp"

namespace {
PerWorld<std::optional<PublishingSession>> session;

constexpr std::string_view device = "DeviceID";

Map credentials(const std::vector<Text>& promptFor) {
    Map all;
    for (const Text& platform : promptFor)
        if (platform != device) all.set(platform, Map{{"isLoggedIn", 0}});
    all.set(device, Map{{"isLoggedIn", 1}, {"userId", PlatformProfile::deviceId()}});
    return all;
}
}  // namespace

PublishingSession::PublishingSession(const Map& answer)
    : result(answer), userId(Convert::text(answer["userId"])), auth(Convert::text(answer["auth"])) {}

const PublishingSession* PublishingSession::Current() {
    return *session ? &**session : nullptr;
}

void PublishingEngine::signIn(TabulonAuthority& authority, Done done, const std::vector<Text>& promptFor) {
    authority.authenticate(credentials(promptFor), [done = std::move(done)](const Map& result) {
        session->emplace(result);
        if (done) done(**session);
    });
}
