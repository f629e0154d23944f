#pragma once

#include <cstdint>

class World;

// All time the game sees: frame time, real time, the device's clock and its distance from UTC. Server time is worked
// out from it elsewhere. Tests set it and run a minute of play in milliseconds.
class Clock {
public:
    // The current world's clock.
    static Clock& current();
    static void share(World& from, World& to);  // `from` must live longer

    // Once a frame, by the frame loop.
    void beginFrame();

    double frameTime() const { return _frameTime; }  // seconds of this frame, at most a quarter
    double gameTime() const { return _gameTime; }    // sum of the frame times
    int64_t frameNumber() const { return _frameNumber; }
    double realTime() const;  // seconds since start, also within a frame
    double utc() const;       // seconds since 1970, by the device's clock unless that was corrected
    double deviceUtc() const;
    void setUtc(double utc);  // corrects it: utc() goes on from there
    // Seconds that local time is ahead of UTC: now, or at another moment, which summer time may change.
    int utcOffset() const { return utcOffset(utc()); }
    int utcOffset(double utc) const;

    // From now on time stands still but for advance(). Each frame then takes the given time.
    void useFake(double utc = 1'800'000'000, double secondsPerFrame = 1.0 / 60);
    void advance(double seconds);
    void setUtcOffset(int seconds);
    void setSecondsPerFrame(double seconds) { _fakeFrame = seconds; }
    bool fake() const { return _fake; }

private:
    double _frameTime = 0, _gameTime = 0, _lastFrame = -1;
    int64_t _frameNumber = 0;
    bool _fake = false;
    double _fakeReal = 0, _fakeUtc = 0, _fakeFrame = 0, _correction = 0;
    int _utcOffset = 0;
};
