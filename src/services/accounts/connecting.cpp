#include "common/analytics/analytics_manager.hpp"
#include "common/game/deferred.hpp"
#include "data/live/authority_server.hpp"
#include "data/user/user.hpp"
#include "features/tutorial/run/tutorial.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/root/game.hpp"
#include "services/accounts/asked_from.hpp"
#include "services/accounts/authentications.hpp"
#include "services/accounts/key_tracker.hpp"
#include "services/accounts/modal_two_readers.hpp"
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
    for (const auto& tutorial : Zolvane::Tutorial::Tutorial::Running()) tutorial->forceKill();
    if (!loadingContext.empty()) Game::loadContext(loadingContext);
    Game::WaitOneFrame(std::move(work));
}

void becomePlayer(const PublishingSession& session, const Action& then) {
    PublishingEngine::playAs(session, then);
    PublishingEngineKeyTracker::send();
}

// Who has not begun to play has nothing to lose.
bool hasPlayed(User& player) {
    TabulonRowPtr rounds = player["stats"]->get("games_completed");
    return player.getLevel() > 1 || (rounds && rounds->getInt("c") > 0);
}

void promptFor(AuthenticationPlatform platform, const PublishingEngine::Outcome& callback,
               const PublishingEngine::Done& connected) {
    if (PublishingEngine::connectedToPlatform(platform)) return tellOutcome(callback, true);
    TabulonAuthorityServer& server = TabulonAuthorityServer::Singleton();
    auto answered = [=, &server, before = server.credential(),
                     askedFrom = AskedFrom()](const PublishingSession& session) {
        bool another = session.userId() != before.userId;
        if (another) server.use(before);  // whose screen is still open
        if (!PublishingEngine::connectedToPlatform(platform)) return tellOutcome(callback, false);
        askedFrom.whenFree([=] {
            if (!another || !Game::Me() || !hasPlayed(*Game::Me())) return connected(session);
            ModalTwoReaders::Make(platform, session, [=](bool goesOnAsTheOther) {
                if (goesOnAsTheOther) return connected(session);
                PublishingEngine::Authenication::forget(platform);
                tellOutcome(callback, false);
            });
        });
    };
    PublishingEngine::signIn(server, answered, PublishingEngine::Platforms{platform});
}

// Without that account the device may lead to another player, as it will at the next start.
void disconnectFrom(AuthenticationPlatform platform, const Text& loadingContext, const Action& then) {
    PublishingEngine::Authenication::forget(platform);
    behindLoadingScreen(loadingContext, [then] {
        PublishingEngine::signIn(
            TabulonAuthorityServer::Singleton(),
            [then](const PublishingSession& session) { PublishingEngine::playAs(session, then); },
            PublishingEngine::Platforms());
    });
}
}  // namespace

void PublishingEngine::ForcePromptConnect(AuthenticationPlatform platform, const Text& returnToContext,
                                          Outcome callback, const Text& loadingContext) {
    promptFor(platform, callback,
              [=](const PublishingSession& session) { Connected(session, returnToContext, callback, loadingContext); });
}

void PublishingEngine::Connected(const PublishingSession& session, const Text& returnToContext, Outcome callback,
                                 const Text& loadingContext) {
    Game::clearContext();
    MonoModal::CloseAll();
    behindLoadingScreen(loadingContext, [=] { becomePlayer(session, returningTo(returnToContext, callback)); });
}

void PublishingEngine::FacebookConnect(const Text& returnToContext, Outcome callback, const Text& loadingContext) {
    Action arrived = [goBack = returningTo(returnToContext, callback)] {
        AnalyticsManager::LogEvent("attribution_facebook_token");
        goBack();
    };
    promptFor(AuthenticationPlatform::Facebook, callback, [=](const PublishingSession& session) {
        behindLoadingScreen(loadingContext, [=] { becomePlayer(session, arrived); });
    });
}

void PublishingEngine::FacebookDisconnect(const Text& returnToContext, Outcome callback, const Text& loadingContext) {
    disconnectFrom(AuthenticationPlatform::Facebook, loadingContext, returningTo(returnToContext, callback));
}

void PublishingEngine::TamberlaneDisconnect(const Text& returnToContext, Outcome callback, const Text& loadingContext) {
    disconnectFrom(AuthenticationPlatform::Tamberlane, loadingContext, returningTo(returnToContext, callback));
}
