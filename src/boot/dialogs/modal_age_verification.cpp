/*
 * Decides whether a player is asked for his age, and runs the dialog that asks. Prompt weighs the
 * settings alone; whether he has passed or is locked out must be asked separately. In the dialog,
 * tapSubmitAge either passes him, takes an attempt or starts the lock, which lives in the device's
 * settings and so outlasts the dialog. _shut mirrors that lock, and detectState brings the two
 * together again when the time is up.
 */
#include "boot/dialogs/modal_age_verification.hpp"

#include "base/registry/enum_info.hpp"
#include "base/value/convert.hpp"
#include "common/format/dates.hpp"
#include "common/game/session.hpp"
#include "common/settings/config.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/user/user.hpp"
#include "engine/files/settings.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "engine/ui/input_field.hpp"
#include "net/pipeline/server_time.hpp"

const ClassInfo ModalAgeVerification::info(
    "ModalAgeVerification", &MonoModal::info, makes<ModalAgeVerification>(),
    {field("_textErrorTryAgain", &ModalAgeVerification::_textErrorTryAgain),
     field("_textErrorTryAgainLater", &ModalAgeVerification::_textErrorTryAgainLater),
     field("_textErrorEnterSomething", &ModalAgeVerification::_textErrorEnterSomething),
     field("_input", &ModalAgeVerification::_input), field("_button", &ModalAgeVerification::_button)},
    {method("tapSubmitAge", &ModalAgeVerification::tapSubmitAge)});

namespace {
int32_t attemptsAllowed() {
    return Helpers::settingInt("age_prompt_attempts", 2);
}
}  // namespace

// Each test that is switched on replaces the result before it. An account young enough gives yes,
// a store entry of 0 turns that into no, and the time zone, if its flag is set, has the last word.
bool ModalAgeVerification::Prompt() {
    User* player = Game::Me();
    if (!player || player->skipAgePrompt()) return false;
    // The default of -1 switches the test by account age off, as any value below 1 does.
    int32_t youngerThan = Helpers::settingInt("age_prompt_account_age", -1);
    bool ask = youngerThan >= 1 && ServerTime::Now() - player->getInt("first_session") < youngerThan;

    if (Helpers::settingBool("age_prompt_distribution_flag", false)) {
        auto store = static_cast<int64_t>(Config::DistributionPlatform());
        Value wanted =
            Helpers::settingJson("age_prompt_distribution")[EnumInfo::of<DistributionPlatform>()->nameOf(store)];
        // A store that is not listed ends with no, before the time zone is looked at.
        if (wanted.none()) return false;
        ask = Convert::integer(wanted) == 1;
    }
    if (!Helpers::settingBool("age_prompt_timezone_flag", false)) return ask;
    return Helpers::TimeZoneWithinRange(Helpers::settingListInt("age_prompt_timezone_ranges"));
}

bool ModalAgeVerification::AgeVerified() {
    return Settings::current().integer("age_verified") == 1;
}

bool ModalAgeVerification::LockedOut() {
    return ServerTime::Now() < Settings::current().integer("age_lock_out");
}

ModalAgeVerification* ModalAgeVerification::Make(Action callback) {
    auto* modal = Helpers::Create<ModalAgeVerification>("modal/modalAgeVerification");
    // Without the template nobody is asked, and the callback is not called.
    if (!modal) return nullptr;
    modal->_callback = std::move(callback);
    modal->make();
    return modal;
}

void ModalAgeVerification::make() {
    MonoModal::make();
    _attempts = attemptsAllowed();
    _input->onSubmit.add(this, [this](const std::string&) { tapSubmitAge(); });
    detectState();
}

void ModalAgeVerification::onFrame() {
    MonoModal::onFrame();
    // An open dialog needs no check here, since its own tapSubmitAge shuts it.
    if (_shut) detectState();
}

void ModalAgeVerification::detectState() {
    // Acts on a change only; otherwise every frame of a lock would empty the field and refill the
    // attempts.
    if (LockedOut() != _shut) setShut(!_shut);
}

void ModalAgeVerification::setShut(bool shut) {
    _shut = shut;
    // Refilled on shutting and on opening, so the full number is there once the lock ends.
    _attempts = attemptsAllowed();
    _button->setInteractable(!shut);
    _input->setText({});
    _input->setEnabled(!shut);
    _textErrorTryAgainLater.show();
    // On opening, the notice is emptied after it was shown, so no text about waiting remains.
    if (!shut)
        for (const Ref<Label>& label : _textErrorTryAgainLater.textDisplays()) label->setText({});
}

void ModalAgeVerification::tapSubmitAge() {
    constexpr int32_t adult = 18, oldest = 130, fourHours = 14400;
    // While the dialog closes, a second submit would call the callback again.
    if (_shut || closing()) return;
    // An empty field costs no attempt.
    if (_input->text().empty()) {
        _textErrorEnterSomething.show();
        return;
    }
    // What is not a number becomes 0 and counts as a wrong answer. 18 and 130 still pass; 17 and
    // 131 do not.
    if (int64_t age = Convert::parseInteger(_input->text()).value_or(0); age >= adult && age <= oldest) {
        // Stored before the callback, which can then rely on AgeVerified.
        Settings::current().set("age_verified", 1);
        if (_callback) _callback();
        return close();
    }
    // With two attempts, the first wrong answer leaves 1 and shows it; the second leaves 0 and
    // falls through to the lock.
    if (--_attempts > 0) return _textErrorTryAgain.apply({_attempts});
    // At 10000 with the default duration the lock is set to 24400, and from that second on
    // LockedOut is false.
    Settings::current().set("age_lock_out",
                            int64_t{ServerTime::Now()} + Helpers::settingInt("age_lock_out_duration", fourHours));
    setShut(true);
}
