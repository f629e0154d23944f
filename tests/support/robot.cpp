/*
 * Turns a person's actions into input acts and steps the frame loop so that the game works them
 * off in fake time. tap and drag first wait in reach() until their target can be met, then play
 * the touch at the point it found. The functions that take a point act at once, without looking at
 * what is there.
 */
#include "tests/support/robot.hpp"

#include "base/time/clock.hpp"
#include "engine/input/pointers.hpp"

Robot::Robot() {
    // A clock that is already fake is kept as it is.
    if (!Clock::current().fake()) Clock::current().useFake();
}

void Robot::run(double seconds) {
    double end = Clock::current().gameTime() + seconds;
    // At least one frame runs, even for 0 seconds, and the last one may go past the end.
    do FrameLoop::current().step();
    while (Clock::current().gameTime() < end);
}

bool Robot::waitFor(const std::function<bool()>& condition, double seconds) {
    double end = Clock::current().gameTime() + seconds;
    // The condition is checked before the time, so one that already holds costs no frame, and one
    // that comes true in the last frame still counts.
    while (!condition()) {
        if (Clock::current().gameTime() >= end) return false;
        FrameLoop::current().step();
    }
    return true;
}

void Robot::finger(int id, Touch::Phase phase, Vec2 point) {
    InputAct act;
    act.touch = {id, phase, point, {}};
    Input::current().report(act);
}

void Robot::touch(Touch::Phase phase, Vec2 point) {
    finger(1, phase, point);
    FrameLoop::current().step();
}

bool Robot::reach(std::string_view path, double seconds, Vec2& point) {
    return waitFor(
        [&] {
            // Looked up anew in each frame, as the object may appear late, move or be replaced.
            // The point is its centre in that frame, and anything else in front of it there keeps
            // the robot waiting.
            Object* object = Scene::current().find(path);
            if (!object) return false;
            point = object->toWorld(object->rect().centre());
            std::vector<Object*> there = Pointers::objectsAt(point);
            return !there.empty() && there[0]->isBelow(object);
        },
        seconds);
}

bool Robot::tap(std::string_view path, double seconds) {
    Vec2 point;
    if (!reach(path, seconds, point)) return false;
    tapAt(point);
    return true;
}

bool Robot::drag(std::string_view path, Vec2 way, double seconds) {
    Vec2 point;
    if (!reach(path, 10, point)) return false;
    dragFrom(point, way, seconds);
    return true;
}

void Robot::tapAt(Vec2 point) {
    touch(Touch::Phase::Began, point);
    run(0.05);
    touch(Touch::Phase::Ended, point);
}

void Robot::tapTogether(Vec2 one, Vec2 other) {
    // The second finger only reports, and the frame runs with the first, so both land together.
    // The release needs the same order.
    finger(2, Touch::Phase::Began, other);
    touch(Touch::Phase::Began, one);
    run(0.05);
    finger(2, Touch::Phase::Ended, other);
    touch(Touch::Phase::Ended, one);
}

void Robot::dragFrom(Vec2 point, Vec2 way, double seconds) {
    touch(Touch::Phase::Began, point);
    constexpr int steps = 10;
    for (int i = 1; i <= steps; ++i) {
        // A way of 100 in 0.3 seconds becomes ten moves of 10, each followed by 0.03 seconds. Each
        // touch also steps a frame of its own, so the whole takes a little longer. Without the
        // cast the division would give 0 until the last step.
        touch(Touch::Phase::Moved, point + way * (static_cast<float>(i) / steps));
        run(seconds / steps);
    }
    touch(Touch::Phase::Ended, point + way);
}

void Robot::wheel(Vec2 point, Vec2 turns) {
    InputAct act;
    act.kind = InputAct::Kind::Wheel;
    act.touch.position = point;
    act.touch.moved = turns;
    Input::current().report(act);
    FrameLoop::current().step();
}

void Robot::type(const std::string& text) {
    InputAct act;
    act.kind = InputAct::Kind::Text;
    act.text = text;
    Input::current().report(act);
    FrameLoop::current().step();
}

void Robot::press(Key key) {
    // Down and up get a frame each, so the game sees the key held in between.
    for (bool down : {true, false}) {
        InputAct act;
        act.kind = InputAct::Kind::Key;
        act.key = key;
        act.down = down;
        Input::current().report(act);
        FrameLoop::current().step();
    }
}
