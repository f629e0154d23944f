#include "common/game/session.hpp"
#include "common/settings/config.hpp"
#include "data/live/authority_server.hpp"
#include "data/user/user.hpp"
#include "engine/files/files.hpp"
#include "engine/files/settings.hpp"
#include "engine/services/scripted_outside.hpp"
#include "engine/text/label.hpp"
#include "framework/root/game.hpp"
#include "services/accounts/publishing_engine.hpp"
#include "services/accounts/publishing_leaderboards.hpp"
#include "services/ads/mediation_wrapper.hpp"
#include "services/alerts/alert_manager.hpp"
#include "services/notifications/notification_wrapper.hpp"
#include "services/notifications/offers/modal_push_notif_opt_in.hpp"

// For the panels of the developer menu: signs in, and plays what the outside services might say.
namespace {
class AccountSamples : public Component {
    REGISTERED_CLASS

    void onStarted() override {
        if (MediationWrapper::Singleton() && Game::Me()) MediationWrapper::Singleton()->initialize([](const Value&) {});
        tell(accountState());
    }

    void accountsSay(const Text& what) {
        Value script = Files::readJson(Files::resources(), "services/accounts-" + what.string() + ".json");
        if (ScriptedOutside::current() && script.ifMap()) ScriptedOutside::current()->play(*script.ifMap());
        tell("From now on the accounts say " + what.string() + ".");
    }

    void connect(AuthenticationPlatform platform) {
        if (!Game::Me()) return tell("This needs a server.");
        tell("Asking …");
        Action show = whileAlive(this, [this] { tell(accountState()); });
        auto signedIn = [show](const PublishingSession& session) {
            bool another = session.userId() != Game::Me()->id();
            PublishingEngine::playAs(session, another ? [] { Game::loadContext(Game::CurrentContext()); } : show);
        };
        PublishingEngine::signIn(TabulonAuthorityServer::Singleton(), signedIn, {{platform}});
    }

    // They belong to the device's own game network, and nothing in the game leads there.
    void showLeaderboards() {
        if (Config::DistributionPlatform() == DistributionPlatform::Dev)
            tell("They need a phone: start with --profile.");
        PublishingLeaderboards::ShowNativeLeaderboard();
    }

    static std::string accountState() {
        const PublishingSession* session = PublishingEngine::CurrentSession();
        if (!session) return "Nobody is signed in.";
        std::string text = "Player " + session->userId().string();
        for (auto& [name, platform] : EnumInfo::of<AuthenticationPlatform>()->members()) {
            auto state = session->getConnectionState(static_cast<AuthenticationPlatform>(platform));
            if (state == PublishingSession::ConnectedState::NotConnected) continue;
            text += ", " + std::string(name);
            text += state == PublishingSession::ConnectedState::Connected ? " connected" : " leads to another";
        }
        return text;
    }

    void tell(const Text& text) {
        if (_shown) _shown->setText(text);
    }

    Ref<Label> _shown;
};
const ClassInfo AccountSamples::info("AccountSamples", &Component::info, makes<AccountSamples>(),
                                     {field("_shown", &AccountSamples::_shown)},
                                     {method("accountsSay", &AccountSamples::accountsSay),
                                      method("connect", &AccountSamples::connect),
                                      method("showLeaderboards", &AccountSamples::showLeaderboards)});

class NotificationSamples : public Component {
    REGISTERED_CLASS

    void onStarted() override {
        if (Game::Me()) AlertManager::InitAlerts();
        showState();
    }

    void askForPush() {
        NotificationWrapper::PromptForPushNotificationsWithUserResponse(
            whileAlive(this, [this](bool) { showState(); }));
    }

    void refusePush() {
        if (auto* outside = ScriptedOutside::current())
            outside->answerNext("push", "askLeave", Map{{"allowed", false}});
        askForPush();
    }

    // As if he had never answered.
    void offerPush() {
        for (const std::string& answer :
             {NotificationWrapper::PreferenceKey(), NotificationWrapper::AcceptedOfferKey()})
            Settings::current().remove(answer);
        ModalPushNotifOptIn::Make();
    }

    void openPush(const Text& link) {
        if (auto* outside = ScriptedOutside::current())
            outside->say("push", "opened", Map{{"data", Map{{"uri", link}, {"ab_uri", link}}}});
    }

    void showState() {
        if (_shown) _shown->setText(pushState());
    }

    static std::string pushState() {
        if (!NotificationWrapper::PlatformHasProvider()) return "Notifications need a phone: start with --profile.";
        constexpr const char* states[] = {"not asked for yet", "off", "on"};
        return std::string("Notifications are ") +
               states[static_cast<int>(NotificationWrapper::GetUserPermissionState())] + ".";
    }

    Ref<Label> _shown;
};
const ClassInfo NotificationSamples::info("NotificationSamples", &Component::info, makes<NotificationSamples>(),
                                          {field("_shown", &NotificationSamples::_shown)},
                                          {method("askForPush", &NotificationSamples::askForPush),
                                           method("refusePush", &NotificationSamples::refusePush),
                                           method("offerPush", &NotificationSamples::offerPush),
                                           method("openPush", &NotificationSamples::openPush)});
}  // namespace
