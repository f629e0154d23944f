#include "engine/input/input.hpp"

#include <algorithm>

#include "base/life/world.hpp"
#include "engine/platform/profile.hpp"

namespace {
PerWorld<Input> inputs;

bool has(const std::vector<Key>& keys, Key key) {
    return std::find(keys.begin(), keys.end(), key) != keys.end();
}

// Where frames take long, taps wait. Of those at one place the first is enough: the others would fall on what comes up
// there, long after the finger has left.
void dropRepeats(std::vector<InputAct>& acts) {
    float near = 2 * Input::trembling();
    std::vector<Vec2> places;
    for (size_t i = 0; i < acts.size(); ++i) {
        auto [id, phase, place, way] = acts[i].touch;
        if (acts[i].kind != InputAct::Kind::Touch || phase != Touch::Phase::Began) continue;
        auto isSame = [id](const InputAct& act) { return act.kind == InputAct::Kind::Touch && act.touch.id == id; };
        auto start = acts.begin() + static_cast<ptrdiff_t>(i);
        auto end = std::find_if(start, acts.end(), [&](const InputAct& act) {
            return isSame(act) && act.touch.phase >= Touch::Phase::Ended;
        });
        if (end == acts.end() || distance(end->touch.position, place) > near) continue;  // still down, or a swipe
        if (std::ranges::any_of(places, [&](Vec2 other) { return distance(other, place) < near; }))
            acts.erase(std::remove_if(start, end + 1, isSame), end + 1), --i;
        else
            places.push_back(place);
    }
}
}  // namespace

Input& Input::current() {
    return *inputs;
}

float Input::trembling() {
    constexpr float least = 12, inches = 0.05f;
    return std::max(least, PlatformProfile::current().dpi * inches);
}

void Input::report(InputAct act) {
    _reported.push_back(std::move(act));
}

void Input::releaseKeys() {
    for (Key key : _held) report({InputAct::Kind::Key, {}, key, false, {}});
}

// A finger that comes and goes within one frame must still be seen pressed for one, and gone before it comes again.
void Input::beginFrame() {
    _pressed.clear();
    std::erase_if(_touches, [](const Touch& touch) { return touch.phase >= Touch::Phase::Ended; });
    for (Touch& touch : _touches) {
        touch.phase = Touch::Phase::Still;
        touch.moved = {};
    }
    std::vector<InputAct> acts = std::exchange(_reported, {});
    dropRepeats(acts);
    std::vector<int> begun, ended;
    for (size_t i = 0; i < acts.size(); ++i) {
        const Touch& touch = acts[i].touch;
        bool ends = touch.phase >= Touch::Phase::Ended;
        if (acts[i].kind == InputAct::Kind::Touch && (ends || touch.phase == Touch::Phase::Began)) {
            const std::vector<int>& before = ends ? begun : ended;
            if (std::count(before.begin(), before.end(), touch.id)) {
                _reported.assign(acts.begin() + static_cast<ptrdiff_t>(i), acts.end());
                return;
            }
            (ends ? ended : begun).push_back(touch.id);
        }
        take(acts[i]);
    }
}

void Input::take(const InputAct& act) {
    switch (act.kind) {
        case InputAct::Kind::Touch: {
            auto there =
                std::find_if(_touches.begin(), _touches.end(), [&](const Touch& t) { return t.id == act.touch.id; });
            if (there == _touches.end()) {
                if (act.touch.phase != Touch::Phase::Began) break;  // never seen: nothing to move or end
                there = _touches.insert(there, act.touch);
            } else {
                if (act.touch.phase == Touch::Phase::Began)
                    there->moved = {};  // its end was never heard: it comes down anew
                else
                    there->moved += act.touch.position - there->position;
                there->position = act.touch.position;
                if (there->phase != Touch::Phase::Began || act.touch.phase >= Touch::Phase::Ended)
                    there->phase = act.touch.phase;
            }
            _pointer = act.touch.position;
            break;
        }
        case InputAct::Kind::Hover:
        case InputAct::Kind::Wheel:
            _pointer = act.touch.position;
            break;
        case InputAct::Kind::Key:
            if (!act.down)
                std::erase(_held, act.key);
            else if (!has(_held, act.key)) {  // a held key repeats itself, which is for texts alone
                _pressed.push_back(act.key);
                _held.push_back(act.key);
            }
            break;
        case InputAct::Kind::Text:
            break;
    }
    onAct(act);
}

bool Input::pressed(Key key) const {
    return has(_pressed, key);
}
bool Input::held(Key key) const {
    return has(_held, key);
}
