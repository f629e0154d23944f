#include "base/life/callback.hpp"
#include "base/value/convert.hpp"
#include "bingo/flow/bingo_prepare.hpp"
#include "common/analytics/analytics_manager.hpp"
#include "common/game/deferred.hpp"
#include "common/game/maintenance.hpp"
#include "common/game/screens.hpp"
#include "common/rules/newcomer.hpp"
#include "data/live/authority_server.hpp"
#include "data/user/user.hpp"
#include "engine/draw/renderer.hpp"
#include "engine/files/settings.hpp"
#include "engine/services/device/device.hpp"
#include "features/toasts/quiet_lobby.hpp"
#include "features/tutorial/run/tutorial.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/modal_screen_transition.hpp"
#include "framework/screens/waiting_veil.hpp"
#include "net/commands/server_command.hpp"
#include "services/accounts/authentications.hpp"
#include "services/accounts/key_tracker.hpp"
#include "services/accounts/modal_two_readers.hpp"

// Connecting and disconnecting accounts while the game runs.
namespace {
void tellOutcome(const PublishingEngine::Outcome& callback, bool success) {
    if (callback) callback(success);
}

// Before his eyes: no curtain falls.
void toScreen(const Text& context, Action then = {}) {
    Renderer::dissolve();
    Game::loadContext(context, std::move(then));
}

Action returningTo(const Text& context, const PublishingEngine::Outcome& callback) {
    Action succeeded = [callback] { tellOutcome(callback, true); };
    return [context, succeeded] { context.empty() ? succeeded() : toScreen(context, succeeded); };
}

// The old screen has gone by then, and sees no other player's rows.
void behindLoadingScreen(const Text& loadingContext, Action work) {
    for (const auto& tutorial : Zolvane::Tutorial::Tutorial::Running()) tutorial->forceKill();
    if (!loadingContext.empty()) toScreen(loadingContext);
    Game::WaitOneFrame(std::move(work));
}

void continueAs(const PublishingSession& session, const Action& then) {
    PublishingEngine::playAs(session, then);
    PublishingEngineKeyTracker::send();
}

// Only another player himself may ask for his record, and learns whether he is let in.
void meet(const PublishingSession& other, const std::function<void(bool letIn)>& then) {
    auto answered = [other, then](const ServerRequest& reply) {
        Action again = [other, then] { meet(other, then); };
        bool banned = !reply["user_banned"].none();
        if (Convert::integer(reply["maintenance"]) == 1) return Game::waitOutMaintenance(again);
        if (!reply.wasSuccessful() && !banned) return Posting::leaveToPlayer(again);
        then(!banned);
    };
    ServerBase::send(ServerBase::Way::AtOnceAlone, "GetMe", {{"auth", other.auth()}}, answered);
}

// An account that has been asked for, until the player has it or does without.
class NewAccount : public std::enable_shared_from_this<NewAccount> {
public:
    NewAccount(AuthenticationPlatform platform, PublishingEngine::Outcome refused, PublishingEngine::Done connected)
        : _platform(platform), _refused(std::move(refused)), _connected(std::move(connected)) {}

    void ask() {
        Authenication::setAside(_platform);
        PublishingEngine::signIn(
            TabulonAuthorityServer::Singleton(),
            [self = shared_from_this()](const PublishingSession& session) { self->answered(session); },
            PublishingEngine::Platforms{_platform});
    }

private:
    using Authenication = PublishingEngine::Authenication;

    void answered(const PublishingSession& session) {
        if (!Authenication::known(_platform).connected()) {
            if (Authenication::known(_platform).refused)
                _askedFrom.whenFree([] { ModalMessage::Make(StringLocalized("account_silent")); });
            return tellOutcome(_refused, false);
        }
        auto decide = [self = shared_from_this(), session](bool letIn) {
            Action now = once([self, session, letIn] { self->decide(session, letIn); });
            if (letIn && !isMe(session)) callGuestBack(now);
            self->_askedFrom.whenFree(now);
        };
        isMe(session) ? decide(true) : meet(session, decide);
    }

    // Meanwhile he may have become another player by another account, or answered an earlier tap on this one.
    void decide(const PublishingSession& session, bool letIn) {
        bool connected = PublishingEngine::connectedToPlatform(_platform);
        if (connected || !Authenication::known(_platform).connected()) return tellOutcome(_refused, connected);
        if (session.getConnectionState(_platform) == PublishingSession::ConnectedState::CrossConnected)
            return refuse("account_has_another_card");
        if (isMe(session)) return take(session);
        if (!letIn) return refuse("account_paused");
        if (Helpers::IsNewcomer(*Game::Me())) return take(session);
        User& other = *TabulonAuthorityServer::Singleton().get<User>(session.userId());
        ModalTwoReaders::Make(_platform, other, [self = shared_from_this(), session](bool goesOnAsTheOther) {
            goesOnAsTheOther ? self->take(session) : self->leave();
        });
    }

    // Who has not waited at the front door would play a newcomer's round before he sees his own shelf.
    static void callGuestBack(const Action& now) {
        constexpr double soon = 0.2;
        if (!Game::atWelcome() || !Helpers::IsNewcomer(*Game::Me())) return;
        if (ModalScreenTransition::isAway() && !WaitingVeil::isUp() && !BingoPrepare::isLaunching()) return now();
        Game::DelayedCallback([now] { callGuestBack(now); }, soon);
    }
    static bool isMe(const PublishingSession& session) { return session.userId() == Game::Me()->id(); }

    void take(const PublishingSession& session) {
        Authenication::take(_platform);
        _connected(session);
    }
    void refuse(const Text& why) {
        ModalMessage::Make(StringLocalized(why), [self = shared_from_this()](ModalMessage& message) {
            message.onClose.add([self] { self->leave(); });
        });
    }
    void leave() {
        Authenication::forget(_platform);
        tellOutcome(_refused, false);
    }

    AuthenticationPlatform _platform;
    PublishingEngine::Outcome _refused;
    PublishingEngine::Done _connected;
    AskedFrom _askedFrom;
};

void promptFor(AuthenticationPlatform platform, const PublishingEngine::Outcome& callback,
               const PublishingEngine::Done& connected) {
    if (PublishingEngine::connectedToPlatform(platform)) return tellOutcome(callback, true);
    std::make_shared<NewAccount>(platform, callback, connected)->ask();
}

// Without that account the device may lead to another player, as it will at the next start. Where that one is banned,
// the player keeps his account: nothing else leads back to him. In a browser nothing leads to anybody, so the next
// start comes at once, and asks who he is.
void disconnectFrom(AuthenticationPlatform platform, const Text& loadingContext, const Action& then) {
    if (PublishingEngine::Authenication::isAskedAtStart(platform)) {
        PublishingEngine::Authenication::forget(platform);
        Settings::current().flush();
        return DeviceService::beginAnew();
    }
    PublishingEngine::Authenication::setAside(platform);
    auto leave = [platform, then](const PublishingSession& session) {
        PublishingEngine::Authenication::forget(platform);
        PublishingEngine::playAs(session, then);
    };
    auto signedIn = [=, askedFrom = AskedFrom()](const PublishingSession& session) {
        if (session.userId() == Game::Me()->id()) return leave(session);
        meet(session, [=](bool letIn) {
            if (letIn) return leave(session);
            PublishingEngine::Authenication::take(platform);
            then();
            askedFrom.whenFree([] { ModalMessage::Make(StringLocalized("account_paused")); });
        });
    };
    behindLoadingScreen(loadingContext, [signedIn] {
        PublishingEngine::signIn(TabulonAuthorityServer::Singleton(), signedIn, PublishingEngine::Platforms());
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
    behindLoadingScreen(loadingContext, [=] { continueAs(session, returningTo(returnToContext, callback)); });
}

void PublishingEngine::FacebookConnect(const Text& returnToContext, Outcome callback, const Text& loadingContext) {
    Action arrived = [goBack = returningTo(returnToContext, callback)] {
        AnalyticsManager::LogEvent("attribution_facebook_token");
        goBack();
    };
    promptFor(AuthenticationPlatform::Facebook, callback, [=](const PublishingSession& session) {
        behindLoadingScreen(loadingContext, [=] { continueAs(session, arrived); });
    });
}

void PublishingEngine::FacebookDisconnect(const Text& returnToContext, Outcome callback, const Text& loadingContext) {
    disconnectFrom(AuthenticationPlatform::Facebook, loadingContext, returningTo(returnToContext, callback));
}

void PublishingEngine::AppleDisconnect(const Text& returnToContext, Outcome callback, const Text& loadingContext) {
    disconnectFrom(AuthenticationPlatform::Apple, loadingContext, returningTo(returnToContext, callback));
}

void PublishingEngine::TamberlaneDisconnect(const Text& returnToContext, Outcome callback, const Text& loadingContext) {
    disconnectFrom(AuthenticationPlatform::Tamberlane, loadingContext, returningTo(returnToContext, callback));
}
