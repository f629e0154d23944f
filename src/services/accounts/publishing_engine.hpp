#pragma once

#include <deque>
#include <memory>
#include <vector>

#include "base/life/event.hpp"
#include "base/life/world.hpp"
#include "common/settings/platforms.hpp"
#include "services/accounts/publishing_session.hpp"

class TabulonAuthority;

// One sign-in. It asks every account that this build's store knows who the player is, hands all their answers to the
// authority that keeps his data, and calls back with the session. An account that has nothing to say is left out.
// Only those that are prompted for may show something to the player, one after the other; the rest are asked together.
// A sign-in only finds out. Whoever asked for it decides whether the session's player becomes the one who plays.
class PublishingEngine : public std::enable_shared_from_this<PublishingEngine> {
public:
    using DistributionPlatform = ::DistributionPlatform;
    using HardwarePlatform = ::HardwarePlatform;
    using AuthenticationPlatform = ::AuthenticationPlatform;
    using Platforms = std::vector<AuthenticationPlatform>;
    using Done = std::function<void(const PublishingSession& session)>;

    // In authentications.hpp.
    class Authenication;
    class AuthenticationDeviceID;
    class AuthenicationGameCenter;
    class AuthenticationGPGS;
    class AuthenticationApple;
    class AuthenticationFacebook;
    class AuthenticationTamberlane;

    // Without a list the store's own are prompted for.
    static void signIn(TabulonAuthority& authority, Done callback, std::optional<Platforms> promptFor = {});
    // The session's player becomes the one who plays. His record is not here yet.
    static void becomePlayer(const PublishingSession& session);
    static void fetchRecord(Action callback);  // of who plays; calls back once it has come
    static List takeUnseenPayout();            // of his session; empty from the second time on
    // Both, while the game runs. Another player's other devices learn that he plays here.
    static void playAs(const PublishingSession& session, Action callback);
    static inline const PerWorld<Event<>> OnOtherPlayer;  // just before that callback

    // One more account, or one less, while the game runs. The server may answer with another player, so the screens
    // are built anew: `loadingContext` is shown meanwhile, `returnToContext` afterwards; either may be empty. An
    // account that is connected already, or says no, changes no screen. Neither does one that has another player, if
    // this one has something to lose and chooses to stay, or if the other one is banned.
    using Outcome = std::function<void(bool success)>;
    static void ForcePromptConnect(AuthenticationPlatform platform, const Text& returnToContext, Outcome callback,
                                   const Text& loadingContext);
    static void FacebookConnect(const Text& returnToContext, Outcome callback, const Text& loadingContext);
    static void FacebookDisconnect(const Text& returnToContext, Outcome callback, const Text& loadingContext);
    static void AppleDisconnect(const Text& returnToContext, Outcome callback, const Text& loadingContext);
    static void TamberlaneDisconnect(const Text& returnToContext, Outcome callback, const Text& loadingContext);
    static void Connected(const PublishingSession& session, const Text& returnToContext, Outcome callback,
                          const Text& loadingContext);

    static const PublishingSession* CurrentSession();  // of who plays; none before the first
    // The account has said who the player is, and he plays with it.
    static bool connectedToPlatform(AuthenticationPlatform platform);
    static bool knownByAccount();                                           // any of them, and not the device alone
    static Platforms AuthenticationPriorities(DistributionPlatform store);  // the one that counts most first
    static Platforms AuthenticationPromptingDefaults(DistributionPlatform store);
    static void LogPrimaryAuth();
    static constexpr const char* playerByAccount = "player_by_account";  // what the device calls whom one has opened

    // For `signIn`. Nothing holds an engine but the answers that it waits for.
    PublishingEngine(Done callback, TabulonAuthority& authority, Platforms promptFor);
    ~PublishingEngine();

private:
    void begin();
    void promptNext();
    void askTheOthers();
    void complete();
    void askForAnAccount();

    Done _callback;
    Ref<TabulonAuthority> _authority;
    Platforms _promptFor;
    std::vector<std::unique_ptr<Authenication>> _authentications;
    std::deque<Authenication*> _pendingPromptAuthentications, _pendingAsyncAuthentications;
    size_t _threads = 0;  // of those that are asked together, how many have not answered
};
