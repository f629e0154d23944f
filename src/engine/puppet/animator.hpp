#pragma once

#include <functional>

#include "engine/puppet/animation_clip.hpp"
#include "engine/scene/component.hpp"

// Plays clips on its object: one at a time by hand, or by rules that lead from state to state as parameters change.
// Rules are written in animators/NAME.json, or in the template itself:
//   {"start": "closed",
//    "any": [{"when": "Closed", "to": "closed"}],
//    "states": {"closed": {"clip": "book-rest", "next": [{"when": "Open", "to": "opening"}]},
//               "opening": {"next": [{"to": "open"}]},
//               "open": {"next": [{"when": {"pages": [">", 3], "locked": false}, "to": "full"}]}}}
// A state without clip plays the one of its own name. "when" names a trigger, or what parameters must be; without it
// the way is free when the clip has ended. A missing clip ends at once, so that nobody waits for art.
class Animator : public Component {
    REGISTERED_CLASS
public:
    void setRules(const Value& rules);  // a name, or the rules

    void setFlag(const Text& name, bool value) { _parameters.set(name, value); }
    void setInteger(const Text& name, int64_t value) { _parameters.set(name, value); }
    void setNumber(const Text& name, double value) { _parameters.set(name, value); }
    void trigger(const Text& name) { _triggers.push_back(name); }  // waits until a way is taken that asks for it
    void resetTrigger(const Text& name) { std::erase(_triggers, name); }
    const Value& parameter(const Text& name) const { return _parameters[name]; }
    const Text& state() const { return _state; }
    void toState(const Text& name);

    // One clip now, in place of what plays; whoever waited for that one is not called. The action runs at the end of a
    // clip that does not loop, and at once when there is none. False: there was none.
    bool play(const AnimationClipPtr& clip, Action onEnd = {});
    void stop();
    const AnimationClipPtr& clip() const { return _clip; }
    bool done() const { return _done; }
    double time() const { return _time; }
    float speed() const { return _speed; }
    void setSpeed(float speed) { _speed = speed; }

protected:
    void onCreated() override;
    void onFrame() override;

private:
    struct Bound {
        const AnimationClip::Track* track;
        std::function<void(float)> set;
    };
    void bind();
    void advance(double seconds);
    void show();
    void runCalls(double from, double to);
    void followRules();
    bool tryWays(const Value& ways);
    bool allows(const Value& when);

    // Authored.
    Value _rules;
    float _speed = 1;

    Map _parameters;
    std::vector<Text> _triggers;
    Text _state;
    AnimationClipPtr _clip;
    std::vector<Bound> _bound;
    double _time = 0;
    bool _done = true;
    uint32_t _plays = 0;
    Action _onEnd;
};
