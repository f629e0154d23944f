#pragma once

#include <functional>
#include <string>

#include "engine/input/input.hpp"
#include "engine/run/frame_loop.hpp"
#include "engine/scene/scene.hpp"

// Plays like a person, in no time: finds things by name or path, taps and drags what really lies under the finger,
// types and waits, while the clock is a fake one. A minute of play takes as long as its frames take to work out.
class Robot {
public:
    Robot();

    void run(double seconds);
    // Runs until it is so; false when it is not so after this long.
    bool waitFor(const std::function<bool()>& condition, double seconds = 10);

    // Waits for the object to be there and to be what a finger would meet, then acts. False when that never happens.
    bool tap(std::string_view path, double seconds = 10);
    bool drag(std::string_view path, Vec2 way, double seconds = 0.3);
    void tapAt(Vec2 point);
    void dragFrom(Vec2 point, Vec2 way, double seconds = 0.3);
    void tapTogether(Vec2 one, Vec2 other);  // two fingers, in the same frames
    // One finger of several. Nothing runs: all that is reported before the next frame happens at once.
    void finger(int id, Touch::Phase phase, Vec2 point);
    void wheel(Vec2 point, Vec2 turns);
    void type(const std::string& text);
    void press(Key key);

private:
    bool reach(std::string_view path, double seconds, Vec2& point);
    void touch(Touch::Phase phase, Vec2 point);
};
