#include "common/analytics/analytics_manager.hpp"
#include "common/game/deferred.hpp"
#include "data/live/authority_server.hpp"
#include "engine/services/people/social.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/root/game.hpp"
#include "net/commands/account/session.hpp"
#include "services/accounts/authentications.hpp"
#include "services/accounts/key_tracker.hpp"
#include "services/ads/mediation_wrapper.hpp"

// Connecting and disconnecting accounts while the game runs.
namespace {
void tellOutcome(const PublishingEngine::Outcome& callback, bool success) {
    if (callback) callback(success);
}

Action returningTo(const Text& context, const PublishingEngine::Outcome& callback) {
    Action succeeded = [callback] { tellOutcome(callback, true); };
    return [context, succeeded] { context.empty() ? succeeded() : Game::loadContext(context, succeeded); };
}

// The old screen has gone by then, and sees no other player's rows.
void behindLoadingScreen(const Text& loadingContext, Action work) {
    if (!loadingContext.empty()) Game::loadContext(loadingContext);
    Game::WaitOneFrame(std::move(work));
}

void promptFor(AuthenticationPlatform platform, const PublishingEngine::Outcome& callback,
               const PublishingEngine::Done& connected) {
    if (PublishingEngine::connectedToPlatform(platform)) return tellOutcome(callback, true);
    auto answered = [=](const PublishingSession& session) {
        PublishingEngine::connectedToPlatform(platform) ? connected(session) : tellOutcome(callback, false);
    };
    PublishingEngine::signIn(TabulonAuthorityServer::Singleton(), answered, PublishingEngine::Platforms{platform});
}

void disconnectFrom(AuthenticationPlatform platform, const Text& loadingContext, const Action& then) {
    PublishingEngine::Authenication::known(platform) = {};
    behindLoadingScreen(loadingContext, [then] { ServerBase::GetMe([then](const ServerRequest&) { then(); }); });
}
}  // namespace

void PublishingEngine::ForcePromptConnect(AuthenticationPlatform platform, const Text& returnToContext,
                                          Outcome callback, const Text& loadingContext) {
    promptFor(platform, callback,
              [=](const PublishingSession& session) { Connected(session, returnToContext, callback, loadingContext); });
}

void PublishingEngine::Connected(const PublishingSession& session, const Text& returnToContext, Outcome callback,
                                 const Text& loadingContext) {
    PublishingEngineKeyTracker::send({});
    Game::clearContext();
    MonoModal::CloseAll();
    behindLoadingScreen(loadingContext, [=] { playAs(session, returningTo(returnToContext, callback)); });
}

void PublishingEngine::FacebookConnect(const Text& returnToContext, Outcome callback, const Text& loadingContext) {
    Action arrived = [goBack = returningTo(returnToContext, callback)] {
        AnalyticsManager::LogEvent("attribution_facebook_token");
        goBack();
    };
    promptFor(AuthenticationPlatform::Facebook, callback, [=](const PublishingSession& session) {
        PublishingEngineKeyTracker::send({});
        behindLoadingScreen(loadingContext, [=] { playAs(session, arrived); });
    });
}

void PublishingEngine::FacebookDisconnect(const Text& returnToContext, Outcome callback, const Text& loadingContext) {
    SocialService::logOut();
    disconnectFrom(AuthenticationPlatform::Facebook, loadingContext, returningTo(returnToContext, callback));
}

void PublishingEngine::TamberlaneDisconnect(const Text& returnToContext, Outcome callback, const Text& loadingContext) {
    if (MediationWrapper* mediator = MediationWrapper::Singleton()) mediator->disconnectTamberlane();
    disconnectFrom(AuthenticationPlatform::Tamberlane, loadingContext, returningTo(returnToContext, callback));
}
