/*
 * Runs a sign-in from the first question to the server's reply, and switches the game to the
 * player it finds. An engine goes through begin, promptNext, askTheOthers and complete, each step
 * started by the answers to the one before, with the engine kept alive by the callbacks that
 * capture it. The callback gets a session but changes nothing by itself; becomePlayer or playAs
 * then puts it into the state that all sign-ins of a world share. fetchRecord has to follow
 * becomePlayer, as playAs shows.
 */
#include "services/accounts/publishing_engine.hpp"

#include <algorithm>

#include "base/life/callback.hpp"
#include "base/value/convert.hpp"
#include "common/game/deferred.hpp"
#include "common/game/maintenance.hpp"
#include "common/game/session.hpp"
#include "common/localization/localizations.hpp"
#include "common/settings/config.hpp"
#include "common/settings/logging.hpp"
#include "data/live/authority_server.hpp"
#include "data/user/user.hpp"
#include "engine/files/settings.hpp"
#include "engine/services/people/social.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "net/commands/account/session.hpp"
#include "net/pipeline/unanswered.hpp"
#include "services/accounts/authentications.hpp"

namespace {
// What outlasts a single engine: the session of who plays, the payout not yet taken, and whether
// the social service has been started.
struct SignIns {
    std::optional<PublishingSession> session;
    List unseenPayout;
    bool _FbInitCalled = false;
};
PerWorld<SignIns> signIns;

// Seconds that an account may take. Then the sign-in goes on without it, and the next one may know more.
constexpr double longestWait = 8;

std::unique_ptr<PublishingEngine::Authenication> makeAuthentication(AuthenticationPlatform platform, bool prompt) {
    using Authenication = PublishingEngine::Authenication;
    // A platform that is set aside gets the plain base class in place of its own. A prompt
    // overrides that, since the player is then asked anew.
    if (!prompt && Authenication::isSetAside(platform)) return std::make_unique<Authenication>(platform, prompt);
    switch (platform) {
        case AuthenticationPlatform::Facebook:
            return std::make_unique<PublishingEngine::AuthenticationFacebook>(prompt);
        case AuthenticationPlatform::GameCenter:
            return std::make_unique<PublishingEngine::AuthenicationGameCenter>(prompt);
        case AuthenticationPlatform::GooglePlayGameServices:
            return std::make_unique<PublishingEngine::AuthenticationGPGS>(prompt);
        case AuthenticationPlatform::Apple:
            return std::make_unique<PublishingEngine::AuthenticationApple>(prompt);
        case AuthenticationPlatform::Tamberlane:
            return std::make_unique<PublishingEngine::AuthenticationTamberlane>(prompt);
        case AuthenticationPlatform::DeviceID:
            break;
    }
    return std::make_unique<PublishingEngine::AuthenticationDeviceID>(prompt);
}

// An account may no longer be logged in when the game starts. Then the device opens another game than the last time,
// and the player is told how he gets back to his own.
void noticeLostAccount(const Text& player) {
    Settings& device = Settings::current();
    // Read first, because the entry is overwritten or removed below and the comparison still needs
    // it.
    std::string before = device.text(PublishingEngine::playerByAccount);
    if (PublishingEngine::knownByAccount()) return device.set(PublishingEngine::playerByAccount, player.view());
    device.remove(PublishingEngine::playerByAccount);
    // If "A" was stored, no account is connected now and the player is "B", the entry goes and the
    // mark is set. If he is "A" again, or nothing was stored, only the entry goes.
    if (!before.empty() && before != player.view()) device.set(Settings::lost, 1);
}

void forgetAccountsOfTheDeleted(const PublishingSession& session) {
    using Account = PublishingEngine::Authenication;
    for (AuthenticationPlatform platform : Account::withLogout)
        if (session.isDeleted(platform)) Account::forget(platform);
}

bool names(const PublishingEngine::Platforms& list, AuthenticationPlatform platform) {
    return std::find(list.begin(), list.end(), platform) != list.end();
}
}  // namespace

PublishingEngine::Platforms PublishingEngine::AuthenticationPriorities(DistributionPlatform store) {
    using enum ::AuthenticationPlatform;
    switch (store) {
        case DistributionPlatform::GooglePlay:
            return {Facebook, GooglePlayGameServices, Tamberlane, DeviceID};
        case DistributionPlatform::AppleAppStore:
            return {Facebook, Apple, GameCenter, Tamberlane, DeviceID};
        case DistributionPlatform::AmazonApps:
            return {Facebook, DeviceID};
        case DistributionPlatform::FacebookCanvas:
            return {Facebook};
        case DistributionPlatform::Dev:
            break;
    }
    return {Facebook, Apple, DeviceID};
}

PublishingEngine::Platforms PublishingEngine::AuthenticationPromptingDefaults(DistributionPlatform store) {
    // An empty list means that nobody is prompted for.
    return store == DistributionPlatform::FacebookCanvas ? Platforms{AuthenticationPlatform::Facebook} : Platforms();
}

void PublishingEngine::signIn(TabulonAuthority& authority, Done callback, std::optional<Platforms> promptFor) {
    // No list and an empty list differ: the first takes the store's defaults, the second prompts
    // for nobody.
    Platforms prompted = promptFor.value_or(AuthenticationPromptingDefaults(Config::DistributionPlatform()));
    // The engine must be owned by a shared_ptr before begin runs, as its steps call
    // shared_from_this. This pointer is gone after the statement; from then on only the captured
    // ones hold the engine.
    std::make_shared<PublishingEngine>(std::move(callback), authority, std::move(prompted))->begin();
}

PublishingEngine::PublishingEngine(Done callback, TabulonAuthority& authority, Platforms promptFor)
    : _callback(std::move(callback)), _authority(&authority), _promptFor(std::move(promptFor)) {
    // What is prompted for, though the store does not know it, goes first.
    Platforms order = AuthenticationPriorities(Config::DistributionPlatform());
    // Counts those already put in front, which keeps them in the order given. On AmazonApps, a
    // prompt for Apple and GameCenter turns Facebook, DeviceID into Apple, GameCenter, Facebook,
    // DeviceID; inserting at the very front each time would swap the first two.
    int foreign = 0;
    for (AuthenticationPlatform platform : _promptFor)
        if (!names(order, platform)) order.insert(order.begin() + foreign++, platform);

    for (AuthenticationPlatform platform : order) {
        bool prompt = names(_promptFor, platform);
        // This vector owns the accounts, and the two queues only point to them. The objects lie on
        // the heap, so the pointers stay good while the vector grows.
        _authentications.push_back(makeAuthentication(platform, prompt));
        (prompt ? _pendingPromptAuthentications : _pendingAsyncAuthentications)
            .push_back(_authentications.back().get());
    }
}

// Defined here and not in the header, where Authenication is incomplete and a unique_ptr could not
// delete it.
PublishingEngine::~PublishingEngine() = default;

void PublishingEngine::begin() {
    // The first sign-in of a world sets the flag and starts the service; later ones go straight to
    // the prompts.
    if (std::exchange(signIns->_FbInitCalled, true)) return promptNext();
    // The service and the timer share this one action, and whichever comes first moves on. Were it
    // to run twice, two chains of prompts would go through the same queue.
    Action goOn = once([self = shared_from_this()] { self->promptNext(); });
    SocialService::start([goOn](const Value&) { goOn(); });
    Game::DelayedCallback(goOn, longestWait);
}

void PublishingEngine::promptNext() {
    if (_pendingPromptAuthentications.empty()) return askTheOthers();
    Authenication& next = *_pendingPromptAuthentications.front();
    // Taken off before it is asked, so that an answer which comes at once already finds the next
    // one in front. longestWait does not apply to prompts: the next waits until this one has
    // answered.
    _pendingPromptAuthentications.pop_front();
    Helpers::Log("Prompt authentication for " + std::string(next.platformName()));
    next.authenticate([self = shared_from_this()] { self->promptNext(); });
}

void PublishingEngine::askTheOthers() {
    // The full count stands before anyone is asked. Counted up inside the loop, it would fall back
    // to zero as soon as the first account answered at once, and the sign-in would complete
    // without the rest.
    _threads = _pendingAsyncAuthentications.size();
    if (_threads == 0) return complete();
    for (Authenication* next : std::exchange(_pendingAsyncAuthentications, {})) {
        Helpers::Log("Authentication for " + std::string(next->platformName()));
        // Each account has one action for both its answer and its timer, so it lowers the count
        // once. With three accounts the count goes 3, 2, 1, 0, and the last one completes.
        Action answered = once([self = shared_from_this()] {
            Helpers::Log("Done authentication step");
            if (--self->_threads == 0) self->complete();
        });
        next->authenticate(answered);
        Game::DelayedCallback(answered, longestWait);
    }
}

void PublishingEngine::complete() {
    if (!_authority) return;
    Map credentials;
    bool anybody = false;
    for (auto& authentication : _authentications) {
        // All accounts are entered, connected or not; only the state read below decides whether
        // the server is asked.
        credentials.set(authentication->platformName(), authentication->asDictionary());
        anybody |= authentication->connectedState() == Authenication::ConnectedState::Connected;
    }
    if (!anybody) return askForAnAccount();
    // The remembered player goes along only when nobody was prompted for.
    if (std::string player = Settings::current().text(playerByAccount); _promptFor.empty() && !player.empty())
        credentials.set("player", player);
    Settings::current().flush();  // the keys are safe before the server makes a player for them
    Unanswered::sendAgain([self = shared_from_this(), credentials] {
        // Checked again, because the authority may have gone while the earlier commands were being
        // sent.
        if (!self->_authority) return;
        self->_authority->authenticate(credentials, [callback = self->_callback](const Map& reply) {
            // During maintenance the sign-in ends here, and neither the callback nor the log runs.
            if (Convert::integer(reply["maintenance"]) == 1) return;
            if (callback) callback(PublishingSession(reply));
            LogPrimaryAuth();
        });
    });
}

// In a browser the device does not vouch for anybody, and no server could tell who plays.
void PublishingEngine::askForAnAccount() {
    ModalMessage::Make(StringLocalized("sign_in_needed"), StringLocalized("button_connect"),
                       [self = shared_from_this()](ModalMessage& message) {
                           message.initTitle(StringLocalized("sign_in_title"));
                           // Closing the message starts a whole new engine with the same callback
                           // and prompts, so the question returns until an account is connected.
                           message.onClose.add([self] {
                               if (self->_authority) signIn(*self->_authority, self->_callback, self->_promptFor);
                           });
                       });
}

void PublishingEngine::becomePlayer(const PublishingSession& session) {
    signIns->session = session;
    // Kept apart from the session so that it can be taken once while the session stays.
    signIns->unseenPayout = session.unseenPayout();
    // Comes before noticeLostAccount, which asks which accounts are still connected.
    forgetAccountsOfTheDeleted(session);
    noticeLostAccount(session.userId());
    TabulonAuthorityServer::Singleton().becomePlayer({session.userId(), session.auth()});
}

List PublishingEngine::takeUnseenPayout() {
    return std::exchange(signIns->unseenPayout, {});
}

void PublishingEngine::fetchRecord(Action callback) {
    ServerBase::GetMe([callback](const ServerRequest& reply) {
        // Both failures lead back here with the same callback, which therefore runs only after a
        // successful reply. Maintenance is tested first, so it is waited out and not put to the
        // player.
        Action again = [callback] { fetchRecord(callback); };
        if (Convert::integer(reply["maintenance"]) == 1) return Game::waitOutMaintenance(again);
        if (!reply.wasSuccessful()) return Posting::leaveToPlayer(again);
        callback();
    });
}

void PublishingEngine::playAs(const PublishingSession& session, Action callback) {
    if (session.userId() == Game::Me()->id()) {
        // Only the session is replaced; the payout is left alone, so one already taken does not
        // come back.
        signIns->session = session;  // with what his accounts are now; he goes on with the key that he has
        return fetchRecord(callback);
    }
    // Has to go out before becomePlayer, which gives the server connection the other player's id
    // and key.
    ServerBase::send(ServerBase::Way::AtOnce, "EmptyRequest", {});  // with what was counted of the one who leaves
    becomePlayer(session);
    ServerBase::LogSession(0);
    // Listeners hear of the change only when the new record is there, and the caller's callback
    // comes last, by way of the localizations.
    fetchRecord([callback] {
        (*OnOtherPlayer)();
        Localizations2::FollowPlayer(callback);
    });
}

const PublishingSession* PublishingEngine::CurrentSession() {
    // Points into the shared state, which the next becomePlayer or playAs overwrites, so it is for
    // use at once and not for keeping.
    return signIns->session ? &*signIns->session : nullptr;
}

bool PublishingEngine::connectedToPlatform(AuthenticationPlatform platform) {
    return Authenication::known(platform).connected() && !Authenication::isSetAside(platform);
}

bool PublishingEngine::knownByAccount() {
    return std::ranges::any_of(AuthenticationPriorities(Config::DistributionPlatform()), [](auto platform) {
        return platform != AuthenticationPlatform::DeviceID && connectedToPlatform(platform);
    });
}

// The last of the store's list that is connected; the device counts as that in any case.
void PublishingEngine::LogPrimaryAuth() {
    AuthenticationPlatform primary = AuthenticationPlatform::DeviceID;
    for (AuthenticationPlatform platform : AuthenticationPriorities(Config::DistributionPlatform()))
        if (platform == AuthenticationPlatform::DeviceID || connectedToPlatform(platform)) primary = platform;
    Helpers::BigDataLog(Helpers::Log_type::Client, "authentication", "primary", {{"primary", nameOf(primary)}});
}
