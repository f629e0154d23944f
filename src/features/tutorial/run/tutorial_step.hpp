#pragma once

#include <memory>
#include <optional>

#include "base/life/callback.hpp"
#include "base/registry/class_info.hpp"

class Component;

namespace Zolvane::Tutorial {
class Tutorial;

// One step of a tutorial, which owns it. A kind of step is a registered class: its `play` calls this one first, and
// `playCallback` when it is done. Whatever it waits for it wraps in `whilePlaying`, or gives `playing()` as the owner:
// that ends by itself when the step completes or the tutorial is killed. What cannot go on throws GameError, which ends
// the tutorial.
class TutorialStep : public Tracked {
    REGISTERED_CLASS
public:
    virtual Text getTypeName() const { return "Tutorial Step"; }
    virtual Text ToString() const { return _displayName.empty() ? getTypeName() : _displayName; }
    const Text& id() const { return _id; }

    // By the tutorial.
    virtual void init(Tutorial& tutorial);
    virtual void onTutorialResumed() { _isPaused = false; }
    virtual void onTutorialPaused() { _isPaused = true; }
    virtual void play(Action callback, int step);
    virtual void cleanUp();            // the tutorial ends while this step plays
    virtual void takeBack() {}         // … or at any other before its end: what this step has left for later ones goes
    virtual void onTutorialEnded() {}  // in whatever way

    bool active() const { return _playing != nullptr; }
    virtual bool guides() const { return false; }  // it points at something on the screen
    bool isPaused() const { return _isPaused; }

protected:
    virtual void playCallback();
    Action endWithoutCallback();  // gives what `playCallback` would have called

    const Tracked* playing() const { return _playing.get(); }
    template <class Call>
    auto whilePlaying(Call call) {
        return whileAlive(playing(), [this, call = std::move(call)](auto&&... args) mutable {
            attempt([&] { call(std::forward<decltype(args)>(args)...); });
        });
    }
    // Completes in the first frame in which it holds, perhaps in this one.
    void completeWhen(std::function<bool()> holds);
    // Calls as soon as it gives something, at once or in one of the next seconds. After ten of them the tutorial ends;
    // those in which the server still owes a reply do not count. A guide ends it at once when the player has gone
    // elsewhere.
    void whenThere(std::function<Tracked*()> find, std::function<void(Tracked&)> then, std::string what);
    // The same, for what need not be there: three seconds are enough, and then it calls this.
    void ifThere(std::function<Tracked*()> find, std::function<void(Tracked&)> then, Action otherwise);

    Tutorial& parent() const { return *_parent; }
    int step() const { return _step; }
    std::optional<Map> stepData() const;                        // what the tutorial's row says for this step's name
    static Component* findModuleByName(std::string_view name);  // on the screen's own object

    Text _displayName;

private:
    void attempt(const std::function<void()>& part);
    void lookAgain(std::function<Tracked*()> find, std::function<void(Tracked&)> then, Action missing, int looks);

    Text _id;
    Text _message;  // a note for authors
    int32_t _version = 1;

    Tutorial* _parent = nullptr;
    Action _playCallback;
    int _step = 0;
    std::unique_ptr<Tracked> _playing;
    bool _isPaused = false;
};
}  // namespace Zolvane::Tutorial
