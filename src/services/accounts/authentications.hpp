#pragma once

#include "base/life/world.hpp"
#include "services/accounts/publishing_engine.hpp"

// Asks one kind of account who the player is, for one sign-in. It calls back once, whatever the account says; the
// callback keeps it alive until then. What it has learnt stays known for later sign-ins.
class PublishingEngine::Authenication {
public:
    enum class ConnectedState { NotConnected, Connected };
    struct Credential {
        Text userId, authKey;
        bool connected() const { return !userId.empty(); }
        bool refused = false;  // by the account; not when the player has thought better of it
    };

    Authenication(AuthenticationPlatform platform, bool prompt) : _platform(platform), _prompt(prompt) {}
    virtual ~Authenication() = default;

    virtual void authenticate(Action callback) { callback(); }

    std::string_view platformName() const { return nameOf(_platform); }
    ConnectedState connectedState() const;
    Map asDictionary() const;  // for the server
    virtual std::string ToString() const;

    // What an account has last said since the game started.
    static Credential& known(AuthenticationPlatform platform);

    // An account that is set aside only counts for the sign-in that prompts for it, also after a restart: from the
    // player's tap on it until he has taken it, since it may lead to another player.
    static void setAside(AuthenticationPlatform platform);
    static void take(AuthenticationPlatform platform);
    static bool isSetAside(AuthenticationPlatform platform);
    // Such an account is never set aside: in a browser nothing else says who plays.
    static bool isAskedAtStart(AuthenticationPlatform platform);
    // Logs out there. It stays set aside until the player asks for it again.
    static void forget(AuthenticationPlatform platform);
    // Where that can be done. The game networks of phones belong to the device.
    static constexpr AuthenticationPlatform withLogout[] = {
        AuthenticationPlatform::Facebook, AuthenticationPlatform::Apple, AuthenticationPlatform::Tamberlane};

protected:
    void connect(Credential credential);  // an empty id connects nobody

    const AuthenticationPlatform _platform;
    const bool _prompt;  // whether it may show the player something
    Credential _credential;
};

// The device itself, which always knows.
class PublishingEngine::AuthenticationDeviceID : public Authenication {
public:
    explicit AuthenticationDeviceID(bool prompt) : Authenication(AuthenticationPlatform::DeviceID, prompt) {}
    void authenticate(Action callback) override;
};

// The game network of iOS. It is asked once after each start, and no more after three starts without an answer.
class PublishingEngine::AuthenicationGameCenter : public Authenication {
public:
    explicit AuthenicationGameCenter(bool prompt) : Authenication(AuthenticationPlatform::GameCenter, prompt) {}
    void authenticate(Action callback) override;

private:
    void finish(const Text& playerId, const Action& callback);
    bool _working = false;
};

// The game network of Android. It is asked once after each start.
class PublishingEngine::AuthenticationGPGS : public Authenication {
public:
    explicit AuthenticationGPGS(bool prompt) : Authenication(AuthenticationPlatform::GooglePlayGameServices, prompt) {}
    void authenticate(Action callback) override;

    static bool Connected() { return connectedToPlatform(AuthenticationPlatform::GooglePlayGameServices); }
};

// The device remembers who has signed in, and only asks whether that still holds.
class PublishingEngine::AuthenticationApple : public Authenication {
public:
    explicit AuthenticationApple(bool prompt) : Authenication(AuthenticationPlatform::Apple, prompt) {}
    void authenticate(Action callback) override;

    static bool Connected() { return connectedToPlatform(AuthenticationPlatform::Apple); }
    static Text UserId() { return known(AuthenticationPlatform::Apple).userId; }

private:
    void logIn(const Action& callback);
};

// The social network. Prompted, it also asks for the permissions that the game lacks, each kind once a week at most.
class PublishingEngine::AuthenticationFacebook : public Authenication {
public:
    explicit AuthenticationFacebook(bool prompt) : Authenication(AuthenticationPlatform::Facebook, prompt) {}
    void authenticate(Action callback) override;

    static bool Connected() { return connectedToPlatform(AuthenticationPlatform::Facebook); }
    static Text UserId() { return known(AuthenticationPlatform::Facebook).userId; }
    static inline const PerWorld<Event<>> OnNewConnection;  // once it counts

    static List readPerms();
    static List writePerms();

private:
    bool takeConnection();  // false when nobody is logged in
    static void askForPermissions(const Action& callback);
};

// The platform of accounts and offers, as far as the MediationWrapper knows it.
class PublishingEngine::AuthenticationTamberlane : public Authenication {
public:
    explicit AuthenticationTamberlane(bool prompt) : Authenication(AuthenticationPlatform::Tamberlane, prompt) {}
    void authenticate(Action callback) override;

private:
    void readState();
};
