/*
 * Obtains the player's consent to the terms, during the start-up or in a dialog of its own. The
 * two start-up steps call onEnd at once when they do not apply; otherwise one leaves the asking to
 * the advertisement mediator and the other opens a dialog. Both dialog families send TermsAccept,
 * and announce the acceptance and close only when the request calls back. Labels get their
 * clickable links from a small component that is added when a dialog is made.
 */
#include "boot/dialogs/terms_dialogs.hpp"

#include "base/life/callback.hpp"
#include "common/game/session.hpp"
#include "common/platform/navigation.hpp"
#include "common/platform/player_switches.hpp"
#include "common/settings/config.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "data/user/user.hpp"
#include "engine/input/pointer_handler.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "framework/buttons/rest_while_asked.hpp"
#include "framework/root/start_up.hpp"
#include "net/commands/account/consent.hpp"
#include "services/ads/ad_player.hpp"
#include "services/ads/mediation_wrapper.hpp"
#include "services/notifications/notification_wrapper.hpp"

// These two states have no behaviour; they are there for toState to tell the first acceptance from
// a renewed one.
class ModalTermsAccept::StateNeverAccepted : public MonoState {};
class ModalTermsAccept::StateTermsUpdated : public MonoState {};

// No maker is given, unlike for the classes below: this one is a base that holds the shared
// handling of acceptance.
const ClassInfo AbstractModalTOS::info("AbstractModalTOS", &MonoModal::info, {}, {},
                                       {method("handleAcceptTOS", &AbstractModalTOS::handleAcceptTOS)});
const ClassInfo ModalStartUpTerms::info("ModalStartUpTerms", &AbstractModalTOS::info, makes<ModalStartUpTerms>(),
                                        {field("_linkText", &ModalStartUpTerms::_linkText)});
const ClassInfo ModalTermsAccept::info("ModalTermsAccept", &MonoModalAnimated::info, makes<ModalTermsAccept>(),
                                       {field("_acceptButton", &ModalTermsAccept::_acceptButton),
                                        field("_updatedAcceptButton", &ModalTermsAccept::_updatedAcceptButton),
                                        field("_linkText", &ModalTermsAccept::_linkText),
                                        field("_updatedLinkText", &ModalTermsAccept::_updatedLinkText)},
                                       {method("tapAccept", &ModalTermsAccept::tapAccept)});

namespace {
// Beside a label: opens the pages that its links "tos" and "pp" stand for.
class TermsLinks : public PointerHandler {
    REGISTERED_CLASS
    void onClick(const PointerEvent& event) override {
        // Null when the click met no link. The label must sit on the same object as this
        // component.
        const Text* link = object().get<Label>()->linkAt(event.position);
        if (link && *link == "tos") Helpers::OpenUrl(Helpers::settingString(Constants::Settings::TermsAddress));
        if (link && *link == "pp") Helpers::OpenUrl(Helpers::settingString(Constants::Settings::PrivacyAddress));
    }
};
const ClassInfo TermsLinks::info("TermsLinks", &PointerHandler::info, makes<TermsLinks>());

// Shared by the mediator's step and AbstractModalTOS, so that notifications and advertisements
// learn of the consent together.
void passConsentOn() {
    NotificationWrapper::UserDidProvideConsent(true);
    Helpers::SetMediationSDKPrivacyValues();
}

// The mediator of advertisements asks in its own words, while it starts.
void doAdTermsOfService(Action onEnd) {
    MediationWrapper* mediator = MediationWrapper::Singleton();
    // If any of these conditions holds, the start goes on without the mediator; on WebGL it is
    // never started from here.
    if (!mediator || !Helpers::settingBool("att_tos_check", false) || !MediationWrapper::IsEnabledBySetting() ||
        Config::HardwarePlatform() == HardwarePlatform::WebGL)
        return onEnd();
    mediator->initialize([onEnd](const Value&) {
        // Looked at only after the mediator has started, so he starts for players who accepted
        // long ago too; they are merely spared the request.
        if (Helpers::AcceptedTerms()) return onEnd();
        ServerBase::TermsAccept([onEnd](const ServerRequest&) {
            passConsentOn();
            onEnd();
        });
    });
}

void doBootstrapTOS(Action onEnd) {
    // Players who have accepted pass straight through, as does everybody while the setting is off.
    if (!Helpers::settingBool("use_boostrap_tos", false) || Helpers::AcceptedTerms()) return onEnd();
    // The step ends with the acceptance, not with the closing of the dialog, and once keeps a
    // repeated event from ending it twice.
    MonoModal::Make<AbstractModalTOS>([onEnd](AbstractModalTOS& modal) { modal.onTOSAccept.add(once(onEnd)); },
                                      Helpers::settingString("tos_modal_key", {}));
}

constexpr double secondsToRead = 60;
const StartUp::Step termsSteps[] = {
    {StartUp::Operation::AdTermsOfService, StartUp::askOutside(doAdTermsOfService, secondsToRead)},
    {StartUp::Operation::BootstrapTOS, doBootstrapTOS},
};
}  // namespace

void AbstractModalTOS::handleAcceptTOS() {
    // Keeps further taps from sending the request again while the answer is awaited.
    interactabilityPause();
    passConsentOn();
    // If the dialog is gone before the answer comes, neither the event nor the closing runs on it.
    ServerBase::TermsAccept(whileAlive(this, [this](const ServerRequest&) {
        // The listeners are called first, while the dialog still stands; at start-up this is what
        // lets the next step begin.
        onTOSAccept();
        close();
    }));
}

// The links are attached here, so the prefab needs to name only the label.
void ModalStartUpTerms::make() {
    AbstractModalTOS::make();
    _linkText->object().add<TermsLinks>();
}

void ModalTermsAccept::Make(Step<ModalTermsAccept> initialization, const Text& prefabKey) {
    MonoModal::Make<ModalTermsAccept>(std::move(initialization), prefabKey);
}

void ModalTermsAccept::make() {
    MonoModalAnimated::make();
    // Any value but 0 means that earlier terms were accepted, so the wording for an update is
    // shown. Without a player it counts as never accepted.
    bool updated = Game::Me() && Game::Me()->personal()->getInt("tos_accepted") != 0;
    toState(updated ? StateClass::of<StateTermsUpdated>() : StateClass::of<StateNeverAccepted>());
    (updated ? _updatedLinkText : _linkText)->object().add<TermsLinks>();
    // The button must belong to the state chosen above. It is tied to the request that tapAccept
    // sends, where AbstractModalTOS pauses the whole dialog instead.
    restWhileAsked(updated ? *_updatedAcceptButton : *_acceptButton, "TermsAccept");
}

void ModalTermsAccept::tapAccept() {
    // Notifications are told at the tap, before the server has answered; the mediator's privacy
    // values are not set on this path.
    NotificationWrapper::UserDidProvideConsent(true);
    ServerBase::TermsAccept(whileAlive(this, [this](const ServerRequest&) {
        // Fired before closing, so listeners still find the dialog there.
        onTapAccepted();
        close();
    }));
}
