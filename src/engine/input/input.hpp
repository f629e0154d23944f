#pragma once

#include <string>
#include <vector>

#include "base/geometry/vec2.hpp"
#include "base/life/event.hpp"

enum class Key {
    None,
    Back,
    Enter,
    Tab,
    Space,
    Backspace,
    Delete,
    Left,
    Right,
    Up,
    Down,
    Home,
    End,
    PageUp,
    PageDown,
    BackQuote,
    SelectAll,
    Copy,
    Cut,
    Paste,
    Shift,
    Other
};

struct Touch {
    enum class Phase { Began, Moved, Still, Ended, Cancelled };
    static constexpr int mouse = -1;  // the mouse's left button, as one finger

    int id = mouse;
    Phase phase = Phase::Began;
    Vec2 position;  // pixels, origin lower left
    Vec2 moved;     // since the last frame
};

// One thing that the player did, as a backend reports it and a journal keeps it.
struct InputAct {
    enum class Kind { Touch, Hover, Wheel, Key, Text };
    Kind kind = Kind::Touch;
    Touch touch;  // also the place of a hover or the wheel; `moved` is the wheel's way
    Key key = Key::None;
    bool down = true;  // keys
    std::string text;  // typed
};

// What the player does. Backends, robots and journals report; each frame takes over what has come since the last one,
// so that within a frame everything stands still.
class Input {
public:
    static Input& current();
    static float trembling();  // pixels that a finger may move and still tap

    void report(InputAct act);
    void releaseKeys();  // the keyboard is somebody else's now

    // By the frame loop.
    void beginFrame();

    const std::vector<Touch>& touches() const { return _touches; }
    Vec2 pointer() const { return _pointer; }  // the last place of mouse or finger
    bool pressed(Key key) const;               // went down in this frame
    bool held(Key key) const;

    Event<const InputAct&> onAct;  // each as it is taken over

private:
    void take(const InputAct& act);

    std::vector<InputAct> _reported;
    std::vector<Touch> _touches;
    Vec2 _pointer;
    std::vector<Key> _pressed, _held;
};
