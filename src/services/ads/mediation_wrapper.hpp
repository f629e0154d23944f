#pragma once

#include <vector>

#include "framework/states/mono_state_machine.hpp"
#include "services/ads/places/tamberlane_offer_request.hpp"

// Starts the mediator of advertisements, once, and follows the platform of accounts and offers that comes with it:
// whether the player is connected there, his signing up, and the offers that he opens. There is one, which the start-up
// makes and which outlives screens. Showing advertisements is the AdPlayer's.
class MediationWrapper : public MonoStateMachine {
    REGISTERED_CLASS
public:
    enum class TamberLaneState { NotInitialized, Disconnected, Connected };
    using Initialized = std::function<void(const Value& sdkConfiguration)>;
    using SignedUp = std::function<void(bool)>;

    static MediationWrapper* Singleton();  // or none
    static bool IsEnabledBySetting();
    static bool IsInitialized();

    // Everybody who asks is called once, when the mediator is ready.
    void initialize(Initialized callback);
    const Value& getSdkConfiguration() const { return _configuration; }

    TamberLaneState State() const { return _tamberLaneState; }
    const Text& TamberLaneUserId() const { return _tamberLaneUserId; }
    // The platform asks the player to sign up.
    void showTamberLane(const Text& triggerName, SignedUp isSignedUpCallback);
    void bootstrapTamberlane(Action callback);  // signs in with the platform, unless that has been done

    // What the platform says takes effect at the end of the frame, in its order.
    void handleEvent(std::string_view topic, const Map& payload);
    using TamberlaneOfferDelegate = Event<const TamberlaneOfferRequest&>;
    using TamberlaneStateChangeDelegate = Event<TamberLaneState>;
    TamberlaneOfferDelegate onTamberlaneOfferRecieved;
    TamberlaneStateChangeDelegate onTamberlaneStateChange;

    // This game offers no way there by itself, and tells the platform nothing.
    bool isTamberlaneSignUpAvailable() const { return false; }
    bool isTamberlaneGeo() const { return false; }
    static bool isTamberlaneDeepLink(std::string_view /*url*/) { return false; }
    void disconnectTamberlane();
    void deeplinkTamberlane(std::string_view /*url*/) {}
    void reportOfferResult(std::string_view /*offerId*/, bool /*purchased*/) {}

private:
    class NotInitializedState;
    class InitializedState;
    class SignUpTamberlaneState;

    void onCreated() override;
    void startSdk();
    void changeState(const Map& payload);
    void endFlow();
    void triggerSignupCallback(bool signedUp);

    std::vector<Initialized> _initializeCallbacks;
    bool _sdkReady = false;
    Value _configuration;

    TamberLaneState _tamberLaneState = TamberLaneState::NotInitialized;
    Text _tamberLaneUserId;
    bool _signUpFlowActive = false, _signedUpDuringFlow = false, _signUpComplete = false;
    SignedUp _userSignedUpCallback;
};
