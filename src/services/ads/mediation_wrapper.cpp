#include "services/ads/mediation_wrapper.hpp"

#include "base/value/contents.hpp"
#include "base/value/convert.hpp"
#include "common/game/session.hpp"
#include "common/settings/secret_words.hpp"
#include "common/settings/settings.hpp"
#include "data/user/user.hpp"
#include "engine/services/money/ads.hpp"
#include "engine/services/money/offers.hpp"
#include "framework/root/game.hpp"
#include "framework/root/start_up.hpp"
#include "services/accounts/publishing_engine.hpp"
#include "services/ads/ad_player.hpp"

const ClassInfo MediationWrapper::info("MediationWrapper", &MonoStateMachine::info, makes<MediationWrapper>());

namespace {
PerWorld<Ref<MediationWrapper>> theMediationWrapper;

const StartUp::Wiring mediationWiring([] { Object::make("MediationWrapper").add<MediationWrapper>(); });
}  // namespace

class MediationWrapper::NotInitializedState : public MonoState {};
class MediationWrapper::InitializedState : public MonoState {};

// The player has signed up on the platform: whoever has sent him there signs in with that.
class MediationWrapper::SignUpTamberlaneState : public StateOf<MediationWrapper> {
    void enter() override {
        _m->_signUpFlowActive = _m->_signedUpDuringFlow = false;
        _m->_signUpComplete = true;
    }
    void onFrame() override {
        MediationWrapper* wrapper = _m;
        toState<InitializedState>();
        wrapper->triggerSignupCallback(true);
    }
};

MediationWrapper* MediationWrapper::Singleton() {
    return theMediationWrapper->get();
}
bool MediationWrapper::IsEnabledBySetting() {
    return Helpers::settingBool("mediationSDK_enabled", false);
}
bool MediationWrapper::IsInitialized() {
    return Singleton() && Singleton()->_sdkReady && IsEnabledBySetting();
}

void MediationWrapper::onCreated() {
    MonoStateMachine::onCreated();
    if (Singleton()) return object().destroy();
    *theMediationWrapper = this;
    object().survive();
    toState<NotInitializedState>();
    OffersService::onEvent().add(
        this, [this](const Value& event) { handleEvent(event["topic"].text(), mapIn(event["data"])); });
}

void MediationWrapper::initialize(Initialized callback) {
    if (_sdkReady) return callback(_configuration);
    _initializeCallbacks.push_back(std::move(callback));
    if (state<NotInitializedState>()) startSdk();
}

void MediationWrapper::startSdk() {
    User& player = *Game::Me();
    Helpers::SetMediationSDKPrivacyValues();
    Map options{{"extra", Map{{"eifc", Config::MediationParameter}}},
                {"user", player.id()},
                {"testDevices", Helpers::settingList("mediation_test_devices").value_or(List())},
                {"verbose", player.getInt("verbose") != 0 || player.personal()->getBool("mediation_verbose")}};
    AdService::start(options, whileAlive(this, [this](const Value& configuration) {
                         _sdkReady = true;
                         _configuration = configuration;
                         for (const Initialized& callback : std::exchange(_initializeCallbacks, {}))
                             guard("the mediator's start", [&] { callback(_configuration); });
                     }));
    PublishingEngine::OnOtherPlayer->add(this, [] {
        AdService::setOption("user", Game::Me()->id());
        Helpers::SetMediationSDKPrivacyValues();
    });
    toState<InitializedState>();
}

void MediationWrapper::showTamberLane(const Text& triggerName, SignedUp isSignedUpCallback) {
    triggerSignupCallback(false);  // whoever still waits for an earlier one
    _userSignedUpCallback = std::move(isSignedUpCallback);
    _signUpFlowActive = true;
    _signUpComplete = false;
    OffersService::signUp(triggerName, whileAlive(this, [this](const Value& answer) {
                              if (!answer["opened"].flag()) endFlow();
                          }));
}

void MediationWrapper::triggerSignupCallback(bool signedUp) {
    if (SignedUp callback = std::exchange(_userSignedUpCallback, {})) callback(signedUp);
}

void MediationWrapper::bootstrapTamberlane(Action callback) {
    PublishingEngine::ForcePromptConnect(
        AuthenticationPlatform::Tamberlane, "contextLoadAssetBundles", [callback](bool) { callback(); },
        "contextLoadUser");
}

void MediationWrapper::handleEvent(std::string_view topic, const Map& payload) {
    using Offer = TamberlaneOfferRequest::OfferReturnType;
    auto offer = [&](Offer returnType) {
        endOfFrame(
            [this, request = TamberlaneOfferRequest(payload, returnType)] { onTamberlaneOfferRecieved(request); });
    };
    if (topic == "com.tamberlane.sdk.app-connect-manager.state-did-change") {
        endOfFrame([this, payload] { changeState(payload); });
    } else if (topic == "com.tamberlane.sdk.flow-manager.sign-up-flow-did-finish" ||
               topic == "com.tamberlane.sdk.flow-manager.flow-did-finish") {
        endOfFrame([this] { endFlow(); });
    } else if (topic == "com.tamberlane.sdk.iap-manager.user-did-open-iap-offer-by-url") {
        offer(Offer::Good);
    } else if (topic == "com.tamberlane.sdk.iap-manager.user-did-open-invalid-iap-offer-by-url") {
        offer(Offer::Invalid);
    } else if (topic == "com.tamberlane.sdk.iap-manager.user-did-fail-to-open-iap-offer-by-url") {
        offer(Offer::Error);
    }
}

void MediationWrapper::changeState(const Map& payload) {
    TamberLaneState before = _tamberLaneState;
    std::string_view status = payload["status"].text();
    if (status == "notInitialized") _tamberLaneState = TamberLaneState::NotInitialized;
    if (status == "disconnected") _tamberLaneState = TamberLaneState::Disconnected;
    if (status == "connected") {
        _tamberLaneState = TamberLaneState::Connected;
        _tamberLaneUserId = Convert::text(payload["account_id"]);
        _signedUpDuringFlow |= _signUpFlowActive;
    }
    if (_tamberLaneState != before) onTamberlaneStateChange(_tamberLaneState);
}

void MediationWrapper::disconnectTamberlane() {
    changeState({{"status", "disconnected"}});
}

// The platform tells of one end by two topics, perhaps in the same frame.
void MediationWrapper::endFlow() {
    if (_signUpComplete) return;
    if (_signUpFlowActive && _signedUpDuringFlow) {
        toState<SignUpTamberlaneState>();
        return;
    }
    _signUpFlowActive = _signedUpDuringFlow = false;
    triggerSignupCallback(false);
}
