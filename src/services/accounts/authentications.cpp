#include "services/accounts/authentications.hpp"

#include <algorithm>
#include <map>
#include <random>

#include "common/base/encodings.hpp"
#include "common/game/deferred.hpp"
#include "common/settings/config.hpp"
#include "common/settings/logging.hpp"
#include "common/settings/secret_words.hpp"
#include "engine/files/settings.hpp"
#include "engine/platform/profile.hpp"
#include "engine/services/people/gaming.hpp"
#include "engine/services/people/sign_in.hpp"
#include "engine/services/people/social.hpp"
#include "services/ads/mediation_wrapper.hpp"

namespace {
struct KnownAccounts {
    std::map<AuthenticationPlatform, PublishingEngine::Authenication::Credential> credentials;
    bool gameCenterAsked = false, playGamesAsked = false;
};
PerWorld<KnownAccounts> knownAccounts;

// A browser has no id. This one is all that opens its player, so the game's own chance, which can be foretold, won't
// do.
std::string madeUpDeviceId() {
    std::string id = Settings::current().text("webGL_fake_did");
    if (!id.empty()) return id;
    std::random_device device;
    for (int i = 0; i < 8; ++i) id += std::to_string(device()) + " ";
    id = Helpers::MD5(id);
    Settings::current().set("webGL_fake_did", id);
    return id;
}

std::string asideKey(AuthenticationPlatform platform) {
    return "set_aside_" + std::string(nameOf(platform));
}

Text gamingPlayer(const Value& answer) {
    return answer["signedIn"].flag() ? Text(GamingService::player()["id"].text()) : Text();
}
}  // namespace

PublishingEngine::Authenication::Credential& PublishingEngine::Authenication::known(AuthenticationPlatform platform) {
    return knownAccounts->credentials[platform];
}

void PublishingEngine::Authenication::setAside(AuthenticationPlatform platform) {
    Settings::current().set(asideKey(platform), 1);
    Settings::current().flush();  // before anybody logs in there
}
void PublishingEngine::Authenication::take(AuthenticationPlatform platform) {
    Settings::current().remove(asideKey(platform));
    if (platform == AuthenticationPlatform::Facebook) (*AuthenticationFacebook::OnNewConnection)();
}
bool PublishingEngine::Authenication::isSetAside(AuthenticationPlatform platform) {
    return Settings::current().has(asideKey(platform)) && !isAskedAtStart(platform);
}
bool PublishingEngine::Authenication::isAskedAtStart(AuthenticationPlatform platform) {
    Platforms asked = AuthenticationPromptingDefaults(Config::DistributionPlatform());
    return std::ranges::count(asked, platform) > 0;
}

void PublishingEngine::Authenication::forget(AuthenticationPlatform platform) {
    Settings::current().remove(playerByAccount);  // he wants it so
    setAside(platform);
    known(platform) = {};
    if (platform == AuthenticationPlatform::Facebook) SocialService::logOut();
    if (platform == AuthenticationPlatform::Apple)
        for (const char* kept : {"appleUserId", "appleIdToken"}) Settings::current().remove(kept);
    MediationWrapper* mediator = MediationWrapper::Singleton();
    if (platform == AuthenticationPlatform::Tamberlane && mediator) mediator->disconnectTamberlane();
}

void PublishingEngine::Authenication::connect(Credential credential) {
    known(_platform) = _credential = std::move(credential);
}

PublishingEngine::Authenication::ConnectedState PublishingEngine::Authenication::connectedState() const {
    return _credential.connected() ? ConnectedState::Connected : ConnectedState::NotConnected;
}

Map PublishingEngine::Authenication::asDictionary() const {
    if (!_credential.connected()) return {{"isLoggedIn", 0}};
    return {{"isLoggedIn", 1}, {"userId", _credential.userId}, {"authKey", _credential.authKey}};
}

std::string PublishingEngine::Authenication::ToString() const {
    std::string text = std::string(platformName()) + (_credential.connected() ? ": logged in" : ": not logged in");
    // An id that is its own key is a secret.
    return _credential.userId == _credential.authKey ? text : text + " as " + _credential.userId.string();
}

void PublishingEngine::AuthenticationDeviceID::authenticate(Action callback) {
    bool web = PlatformProfile::current().system == PlatformProfile::System::Web;
    std::string id = web ? madeUpDeviceId() : PlatformProfile::deviceId();
    Text credential = Helpers::MD5(Helpers::MD5(id + std::string(Config::DeviceWordA)) +
                                   Helpers::MD5(id + std::string(Config::DeviceWordB)));
    connect({credential, credential});
    callback();
}

void PublishingEngine::AuthenicationGameCenter::authenticate(Action callback) {
    constexpr int mostFails = 3;
    constexpr double timeOut = 8;
    Helpers::Log("Game Center Authentication Starting...");
    if (knownAccounts->gameCenterAsked) {
        Helpers::Log("Game Center Already Initialized, Finishing");
        return finish(known(_platform).userId, callback);
    }
    if (Settings::current().integer("gcFails") >= mostFails) {
        Helpers::Log("Game Center has a history of timing out, going to move on without it");
        return finish({}, callback);
    }
    Helpers::Log("Sending Game Center Auth Request...");
    _working = true;
    GamingService::authenticate([this, callback](const Value& answer) {
        Helpers::Log("Game Center Auth Request Complete");
        if (!_working) return;
        Settings::current().set("gcFails", int64_t{0});
        Text player = gamingPlayer(answer);
        finish(player == "Unavailable Player Identification" ? Text() : player, callback);
    });
    Game::DelayedCallback(
        [this, callback] {
            Helpers::Log("Game Center Time Out");
            if (!_working) return;
            Settings::current().set("gcFails", Settings::current().integer("gcFails") + 1);
            finish({}, callback);
        },
        timeOut);
}

void PublishingEngine::AuthenicationGameCenter::finish(const Text& playerId, const Action& callback) {
    _working = false;
    knownAccounts->gameCenterAsked = true;
    connect({playerId, playerId});
    callback();
}

void PublishingEngine::AuthenticationGPGS::authenticate(Action callback) {
    auto finish = [this, callback](const Text& playerId) {
        knownAccounts->playGamesAsked = true;
        connect({playerId, playerId});
        callback();
    };
    if (knownAccounts->playGamesAsked || !GamingService::available()) return finish(known(_platform).userId);
    GamingService::authenticate([finish](const Value& answer) { finish(gamingPlayer(answer)); });
}

void PublishingEngine::AuthenticationApple::authenticate(Action callback) {
    Action later = [callback] { Game::WaitOneFrame(callback); };
    Text stored = Settings::current().text("appleUserId", "NONE");
    if (stored == "NONE") return logIn(later);
    SignInService::state(stored, [this, stored, later](const Value& state) {
        if (state.text() != "authorized") return logIn(later);
        connect({stored, Settings::current().text("appleIdToken")});
        later();
    });
}

void PublishingEngine::AuthenticationApple::logIn(const Action& callback) {
    if (!_prompt) return callback();
    SignInService::signIn([this, callback](const Value& answer) {
        known(_platform).refused = !answer["error"].none() && answer["error"] != Value("cancelled");
        if (!answer["user"].text().empty()) {
            connect({answer["user"].text(), answer["token"].text()});
            Settings::current().set("appleUserId", _credential.userId.view());
            Settings::current().set("appleIdToken", _credential.authKey.view());
        }
        callback();
    });
}

void PublishingEngine::AuthenticationTamberlane::authenticate(Action callback) {
    if (!MediationWrapper::IsInitialized()) return callback();
    readState();
    if (!_prompt || known(_platform).connected()) return callback();
    MediationWrapper::Singleton()->showTamberLane("publishingEngine", [this, callback](bool signedUp) {
        if (signedUp) readState();
        callback();
    });
}

void PublishingEngine::AuthenticationTamberlane::readState() {
    MediationWrapper* wrapper = MediationWrapper::Singleton();
    if (wrapper && wrapper->State() == MediationWrapper::TamberLaneState::Connected)
        connect({wrapper->TamberLaneUserId(), wrapper->TamberLaneUserId()});
}
