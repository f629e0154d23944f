#pragma once

#include <functional>
#include <memory>

#include "base/geometry/vec2.hpp"
#include "base/life/event.hpp"
#include "base/registry/class_info.hpp"

class Object;
class Scene;

// A call that a component has put off. Keep it to stop it; letting go of it changes nothing.
class Routine {
public:
    void stop();
    bool waiting() const;

private:
    friend class Component;
    friend class Scene;
    struct Task;
    std::weak_ptr<Task> _task;
};

// What an object does. Its steps come in this order: created (all components of a copied template can be found by
// then), enabled, started (before its first frame step), frame after frame, disabled, destroyed. While an object is
// inactive it gets none but the last, and not even that if it never was created. What is put off with the functions
// below ends with the component alone: a dialog that is covered by another one still has to end what it began.
class Component : public Tracked {
public:
    static const ClassInfo info;
    const ClassInfo* classInfo() const override { return &info; }
    ~Component() override;

    Object& object() const { return *_object; }

    // The component's own switch; it also rests while its object is inactive.
    bool enabled() const { return _enabled; }
    void setEnabled(bool enabled);
    bool running() const { return _running; }

    // What the engine's passes look for; set once, in the constructor.
    enum Role : uint8_t { Draws = 1, Groups = 2, Masks = 4, Arranges = 8, TakesPointer = 16, Measures = 32 };
    int roles() const { return _roles; }
    // How large the content would like to be, at most so wide: for components that play Measures.
    virtual Vec2 preferredSize(float width) { return (void)width, Vec2{}; }

    // Takes this component off its object: its steps run at the end of the frame, or now.
    void destroy();
    void destroyNow();

    Routine nextFrame(Action call);
    Routine endOfFrame(Action call);
    Routine afterSeconds(double seconds, Action call);  // of game time; in the first frame past them
    Routine eachFrame(std::function<bool()> call);      // until it says false
    void stopRoutines();

protected:
    // Parts that only show something need no steps and cost no time for them.
    enum class Steps { All, None };
    explicit Component(Steps steps = Steps::All) : _steps(steps == Steps::All) {}

    virtual void onCreated() {}
    virtual void onEnabled() {}
    virtual void onStarted() {}
    virtual void onFrame() { _framed = false; }  // whoever leaves it as it is gets no more of them
    virtual void onDisabled() {}
    virtual void onDestroyed() {}
    // On a template's prototype, whenever a part of a file has set its fields: for defaults that depend on others, such
    // as a size taken from a picture.
    virtual void onAuthored(const Map& node) { (void)node; }
    // Whenever the object's children, their order or sizes, or its own size have changed.
    virtual void onLayoutChanged() {}

    void play(int roles) { _roles |= static_cast<uint8_t>(roles); }

private:
    friend class Object;
    friend class Scene;
    friend class TemplateBuilder;
    void create();
    void run();
    void rest();
    void end();
    Routine putOff(int phase, double seconds, std::function<bool()> call);

    Object* _object = nullptr;
    uint8_t _roles = 0;
    bool _steps;
    bool _enabled = true;
    bool _created = false;
    bool _running = false;
    bool _started = false;
    bool _framed = true;   // wants frame steps
    bool _listed = false;  // is on the scene's list for them
    bool _queued = false;  // waits for its start step
};
