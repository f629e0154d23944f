#include "engine/input/quick_taps.hpp"

#include "base/time/clock.hpp"
#include "engine/input/pointers.hpp"
#include "engine/platform/profile.hpp"

namespace {
bool fillsScreen(const Ref<PointerHandler>& handler) {
    if (!handler) return false;
    constexpr float most = 0.8f;  // some leave the edges to notch and corners
    const PlatformProfile& screen = PlatformProfile::current();
    Vec2 size = handler->object().worldRect().size();
    return size.x > most * screen.width && size.y > most * screen.height;
}
}  // namespace

bool QuickTaps::follows(const Tap& last, Vec2 tap, double seconds) {
    return distance(tap, last.position) < 4 * Input::trembling() && Clock::current().gameTime() - last.time < seconds;
}

// The second or third of quick taps, when the first has closed what all were meant for, or has brought something else
// to its place. The third counts for who hurries through what he is told: there he may tap anywhere.
bool QuickTaps::comesTooLate(const Tap& tap) const {
    constexpr double quick = 0.3;
    const Ref<PointerHandler>& first = _lastClick.on;
    if (!first.assigned() || first == tap.on || !follows(_lastTap, tap.position, quick)) return false;
    bool hurries = _lastClick.anywhere && fillsScreen(tap.on);
    if (!follows(_lastClick, tap.position, hurries ? quick : pause)) return false;
    if (!first) return true;
    return tap.on && tap.on == Pointers::meantToPress(tap.finger, _lastClick.position) &&
           !Pointers::isNear(first->object(), _lastClick.position);
}

// Who goes on tapping where a price comes up does not mean it, unless he insists. Who has just missed it does: his last
// tap would still not meet it. So does who began on it while its dialog was still moving, but not who goes on while it
// is busy with his first tap.
double QuickTaps::strayed(const Tap& tap) const {
    if (!follows(_lastTap, tap.position, pause)) return longAgo;
    auto wasMissed = [&] {
        return !_lastTap.on.assigned() && !(tap.on == Pointers::meantToPress(tap.finger, _lastTap.position));
    };
    bool another = _lastTap.on == tap.on ? _lastTap.answered && !tap.answered : !wasMissed();
    return another ? Clock::current().gameTime() : _lastTap.strayed;
}

void QuickTaps::clicked(const Tap& tap) {
    _lastClick = tap;
    _lastClick.anywhere = fillsScreen(tap.on);
}
