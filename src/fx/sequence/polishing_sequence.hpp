#pragma once

#include "framework/core/promise.hpp"
#include "fx/sequence/sequence_step.hpp"

// A small motion that is written in the template, not in code: steps for this object, for each of its children or for
// another object. It plays by itself when its moment comes, or when code asks; sequences with the same tag play as one
// group.
class PolishingSequence : public Component {
    REGISTERED_CLASS
public:
    using Step = SequenceStep;
    enum class Trigger : uint8_t { AtStart, AtCreation, Manual, LateStart, AfterLayoutGroup, WhenEnabled, AddedToTray };
    enum class Target : uint8_t { Self, Children, TargetObject };
    enum class PlayDirection : uint8_t { Forward, Backward };  // Backward: from the end to the start
    enum class ResetOption : uint8_t { Yes, No };              // Yes: built anew for each play, from where things are

    void play() { play({}); }
    // Calls back when the longest of its tweens has ended; without any, or when it is destroyed, in the next frame.
    void play(Action callback, PlayDirection direction = PlayDirection::Forward);
    void stop();  // where it is
    void complete(bool withCallbacks = true);
    void rewind();

    // All with this tag; calls back once, when all have ended. An unknown tag does nothing, and never calls.
    static void PlayTag(const Text& tag, Action callback = {}, PlayDirection direction = PlayDirection::Forward);
    static void StopTag(const Text& tag);
    static void CompleteTag(const Text& tag, bool withCallbacks = true);

protected:
    void onCreated() override;
    void onEnabled() override;
    void onStarted() override;
    void onFrame() override;
    void onDestroyed() override;

private:
    void wasAddedToTray();
    void prepare();
    void prepareFor(Object& target);
    bool arrives() const;  // ends where things are now

    // Authored.
    std::vector<Step> _steps;
    Target _target = Target::Self;
    Ref<Object> _targetObject;
    Loop _loopType = Loop::Restart;
    int _loops = 0;  // of all steps together, when there are several; below 0: without end
    Trigger _trigger = Trigger::AtStart;
    Text _tags;  // names with "," between them
    ResetOption _resetOption = ResetOption::Yes;

    std::vector<Tween> _tweens;
    bool _prepared = false;
    Promise::Handle _callback;
    ScopedConnection _addedToTray;
};
