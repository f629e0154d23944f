/*
 * Tells time from the steady and the system clock, or from fake values that move only when told
 * to. beginFrame() measures from its previous call and adds to the game time, while real time and
 * UTC can be asked for at any moment in between.
 */
#include "base/time/clock.hpp"

#include <algorithm>
#include <chrono>
#include <ctime>

#include "base/life/world.hpp"

namespace {
// After a pause the game goes on instead of leaping. But on a busy device every frame takes long, and must count.
constexpr double longestFrame = 0.25;

double steadySeconds() {
    // Counts from the first call, so it is never negative and -1 can mean that there was no frame
    // yet.
    static const auto start = std::chrono::steady_clock::now();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

PerWorld<Clock> clocks;
}  // namespace

Clock& Clock::current() {
    return *clocks;
}

void Clock::share(World& from, World& to) {
    clocks.share(from, to);
}

void Clock::beginFrame() {
    if (_fake) {
        advance(_fakeFrame);
        _frameTime = _fakeFrame;
    } else {
        double now = steadySeconds();
        // The first frame takes 0. What a pause has beyond the limit is dropped, not caught up, as
        // _lastFrame moves to now.
        _frameTime = _lastFrame < 0 ? 0 : std::min(now - _lastFrame, longestFrame);
        _lastFrame = now;
    }
    _gameTime += _frameTime;
    ++_frameNumber;
}

double Clock::realTime() const {
    return _fake ? _fakeReal : steadySeconds();
}

double Clock::utc() const {
    return deviceUtc() + _correction;
}

void Clock::setUtc(double utc) {
    // Kept as a distance, so the device's clock carries it on: set to 1030 at 1000, it gives 1035
    // at 1005.
    _correction = utc - deviceUtc();
}

double Clock::deviceUtc() const {
    if (_fake) return _fakeUtc;
    return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
}

int Clock::utcOffset(double utc) const {
    if (_fake) return _utcOffset;
    auto time = static_cast<std::time_t>(utc);
    // Copied at once, as localtime() points to storage that later calls may overwrite.
    std::tm local = *std::localtime(&time);
    return static_cast<int>(local.tm_gmtoff);
}

void Clock::useFake(double utc, double secondsPerFrame) {
    _fake = true;
    _fakeReal = 0;
    _fakeUtc = utc;
    _fakeFrame = secondsPerFrame;
}

// Frame and game time do not move until beginFrame(), which calls this itself.
void Clock::advance(double seconds) {
    _fakeReal += seconds;
    _fakeUtc += seconds;
}

void Clock::setUtcOffset(int seconds) {
    _utcOffset = seconds;
}
