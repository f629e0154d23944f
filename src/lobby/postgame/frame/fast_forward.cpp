/*
 * Holds two kinds of hurry that share only the speed setting and the report. The functions of
 * FastForward keep the player's choice on the server and shorten waits by it, while the button's
 * component has a flag of its own and drives tweens and characters directly, without touching that
 * choice.
 */
#include "lobby/postgame/frame/fast_forward.hpp"

#include "common/settings/constants.hpp"
#include "common/settings/logging.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/live/row.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/user/user.hpp"
#include "engine/motion/tweens.hpp"
#include "engine/scene/scene.hpp"
#include "framework/root/game.hpp"
#include "fx/skeleton/skeleton_player.hpp"
#include "net/commands/round/round.hpp"

namespace {
PerWorld<bool> lastChoice;  // holds until the server has heard it: earlier replies still bring the one before

// One after the other: of two that are on their way the older may arrive last.
void tellServer() {
    // The value sent is captured, because the choice may change before the reply. If the player
    // switches on and then off, the reply finds true against false and sends once more; on, off
    // and on again needs no second request.
    Server::BingoSetFastForwardSetting(*lastChoice, [told = *lastChoice](const ServerRequest&) {
        if (told != *lastChoice) tellServer();
    });
}
}  // namespace

bool FastForward::chosen() {
    if (ServerRequest::IsAsked("BingoSetFastForwardSetting")) return *lastChoice;
    // Without a user the answer is no.
    return Game::Me() && Game::Me()->personal()->getInt("fast_forward_enabled") == 1;
}

void FastForward::choose(bool on) {
    *lastChoice = on;
    // A request under way is left alone, since its reply compares and sends the newer choice.
    if (!ServerRequest::IsAsked("BingoSetFastForwardSetting")) tellServer();
}

double FastForward::speed() {
    // At least 1, so a setting of 0 or 0.5 can neither slow things down nor cause a division by
    // zero in shorten.
    return std::max(1.0, static_cast<double>(Helpers::settingFloat(Constants::Settings::FastForwardSpeed)));
}

double FastForward::shorten(double seconds) {
    // At a speed of 1.5, three seconds become two.
    return chosen() ? seconds / speed() : seconds;
}

void FastForward::report(bool on) {
    Helpers::BigDataLog(Helpers::Log_type::QA, "fast_forward_button", on ? "Enabled" : "Disabled");
}

const ClassInfo SharedFastForward::info("SharedFastForward", &MonoStateMachine::info, makes<SharedFastForward>(),
                                        {field("_fastForwarButton", &SharedFastForward::_fastForwarButton)},
                                        {method("toggleFastForward", &SharedFastForward::toggleFastForward),
                                         method("disableFastForward", &SharedFastForward::disableFastForward)});

SharedFastForward* SharedFastForward::Make() {
    return Helpers::Create<SharedFastForward>("shared/sharedFastForward");
}

void SharedFastForward::onStarted() {
    toState<StateNormal>();
    // The hide counter starts at 1, so this first showing brings it to 0 and lets the button
    // appear.
    setFastForwardVisibility(true);
}

void SharedFastForward::setFastForwardVisibility(bool set) {
    constexpr int32_t switchedOn = 365, whoSeesIt = 370;
    // Counts the hidings still open: after two of them a single showing leaves 1, and the button
    // stays away.
    _fastForwardHideCounter += set ? -1 : 1;
    if (!_fastForwarButton) return;
    _fastForwarButton->setActive(_fastForwardHideCounter < 1 && Helpers::settingZML(whoSeesIt, 1)->canAfford() &&
                                 Helpers::settingInt(switchedOn) == 1);
}

void SharedFastForward::toggleFastForward() {
    // Reported before the flag flips, hence the negation.
    FastForward::report(!_fastForwardEnabled);
    setFast(!_fastForwardEnabled);
}

// The speed is this one's, and ends with it.
void SharedFastForward::setFast(bool fast) {
    _fastForwardEnabled = fast;
    toState(fast ? StateClass::of<StateFast>() : StateClass::of<StateNormal>());
    // Whole steps only: 2.9 runs at 2, whereas shorten uses the exact value.
    double speed = fast ? std::floor(FastForward::speed()) : 1;
    Tweens::current().setSpeed(speed, this);
    // Characters do not follow the tweens' speed and are told one by one, namely those in the
    // scene at this moment.
    for (SkeletonPlayer* character : Scene::current().findComponents<SkeletonPlayer>()) character->setfastForward(fast);
}
