#include "fx/sequence/polishing_sequence.hpp"

#include "base/life/world.hpp"
#include "base/text/strings.hpp"
#include "engine/layout/layout.hpp"
#include "engine/motion/sequence.hpp"
#include "engine/motion/tweens.hpp"
#include "framework/core/threader.hpp"
#include "framework/lists/mono_chicklet.hpp"
#include "framework/root/game.hpp"

const ClassInfo PolishingSequence::info(
    "PolishingSequence", &Component::info, makes<PolishingSequence>(),
    {field("_steps", &PolishingSequence::_steps), field("_target", &PolishingSequence::_target),
     field("_targetObject", &PolishingSequence::_targetObject), field("_loopType", &PolishingSequence::_loopType),
     field("_loops", &PolishingSequence::_loops), field("_trigger", &PolishingSequence::_trigger),
     field("_tags", &PolishingSequence::_tags), field("_resetOption", &PolishingSequence::_resetOption)},
    {method("play", static_cast<void (PolishingSequence::*)()>(&PolishingSequence::play)),
     method("stop", &PolishingSequence::stop), method("complete", &PolishingSequence::complete),
     method("rewind", &PolishingSequence::rewind)},
    {function(
         "PlayTag", +[](const Text& tag) { PolishingSequence::PlayTag(tag); }),
     function("StopTag", &PolishingSequence::StopTag), function("CompleteTag", &PolishingSequence::CompleteTag)});

namespace {
using Trigger = PolishingSequence::Trigger;
using Target = PolishingSequence::Target;
using ResetOption = PolishingSequence::ResetOption;
const EnumNames<Trigger> triggerNames("PolishingSequence.Trigger", {{"AtStart", Trigger::AtStart},
                                                                    {"AtCreation", Trigger::AtCreation},
                                                                    {"Manual", Trigger::Manual},
                                                                    {"LateStart", Trigger::LateStart},
                                                                    {"AfterLayoutGroup", Trigger::AfterLayoutGroup},
                                                                    {"WhenEnabled", Trigger::WhenEnabled},
                                                                    {"AddedToTray", Trigger::AddedToTray}});
const EnumNames<Target> targetNames("PolishingSequence.Target", {{"Self", Target::Self},
                                                                 {"Children", Target::Children},
                                                                 {"TargetObject", Target::TargetObject}});
const EnumNames<ResetOption> resetNames("PolishingSequence.ResetOption",
                                        {{"Yes", ResetOption::Yes}, {"No", ResetOption::No}});

using Tagged = std::unordered_map<Text, std::vector<Ref<PolishingSequence>>>;
const PerWorld<Tagged> tagged;

std::vector<Ref<PolishingSequence>> withTag(const Text& tag) {
    auto found = tagged->find(tag);
    return found == tagged->end() ? std::vector<Ref<PolishingSequence>>() : found->second;
}

// Runs what a tween would show from its end to its start.
Tween backwards(const Tracked* owner, Tween& forwards) {
    std::shared_ptr<Motion> motion = forwards.pause().motion();
    double end = motion->endless() ? motion->cycle() : motion->whole();
    motion->moveTo(end, {.silent = true});
    return tween::between(owner, end, 0.0, end, [motion](double time) { motion->moveTo(time, {.back = true}); })
        .ease(Ease::Linear);
}
}  // namespace

// Triggers

void PolishingSequence::onCreated() {
    if (!_tags.empty())
        for (std::string_view tag : Strings::split(_tags, ",")) (*tagged)[Text(tag)].push_back(this);
    if (_trigger == Trigger::AtCreation) play();
    if (auto* item = _trigger == Trigger::AddedToTray ? object().getAbove<MonoChicklet>() : nullptr)
        _addedToTray = item->onAddedToTray.add(this, &PolishingSequence::wasAddedToTray);
}

void PolishingSequence::wasAddedToTray() {
    _addedToTray.disconnect();
    play();
}

void PolishingSequence::onEnabled() {
    if (_trigger == Trigger::WhenEnabled) play();
}

void PolishingSequence::onStarted() {
    if (_trigger == Trigger::AtStart) play();
    if (_trigger == Trigger::LateStart) Game::WaitOneFrame(whileAlive(this, [this] { play(); }));
}

// The first frame step comes when everything new has started. With the layout settled by hand, nothing is drawn at its
// place before it sets out for there.
void PolishingSequence::onFrame() {
    if (_trigger == Trigger::AfterLayoutGroup) {
        Layout::current().settle();
        play();
    }
    Component::onFrame();
}

void PolishingSequence::onDestroyed() {
    if (!_tags.empty())
        for (std::string_view tag : Strings::split(_tags, ","))
            std::erase((*tagged)[Text(tag)], Ref<PolishingSequence>(this));
    for (Tween& tween : _tweens) tween.kill();
}

// Building

void PolishingSequence::prepare() {
    // What was on its way to its own place must have arrived before anybody looks where that is.
    for (Tween& tween : _tweens) {
        if (arrives()) tween.complete(false);
        tween.kill();
    }
    _tweens.clear();
    if (_target == Target::Children)
        for (Object* child : object().children()) prepareFor(*child);
    else if (Object* target = _target == Target::Self ? &object() : _targetObject.get())
        prepareFor(*target);
    _prepared = true;
}

bool PolishingSequence::arrives() const {
    return std::any_of(_steps.begin(), _steps.end(),
                       [](const Step& step) { return step._moveType == Step::MoveType::From; });
}

void PolishingSequence::prepareFor(Object& target) {
    if (_steps.size() == 1) {
        Tween only = _steps.front().render(target);
        if (only.motion()) _tweens.push_back(only.pause());
        return;
    }
    Sequence all(&target);
    for (const Step& step : _steps) {
        Tween tween = step.render(target);
        if (step._attachMethod == Step::AttachMethod::Join)
            all.join(tween);
        else
            all.append(tween);
        if (step._autoKillMode == Step::AutoKillMode::KeepAlive) all.keepAlive();
    }
    _tweens.push_back(all.loops(_loops, _loopType).pause());
}

// Playing

void PolishingSequence::play(Action callback, PlayDirection direction) {
    Promise done(std::move(callback));
    Tweens::current().kill(this);  // what still runs backwards
    if (!_prepared || _resetOption == ResetOption::Yes) prepare();
    Tween longest;
    for (Tween& tween : _tweens) {
        if (!tween.active()) continue;
        Tween runs = direction == PlayDirection::Forward ? tween.restart() : backwards(this, tween);
        if (!longest.motion() || runs.duration() > longest.duration()) longest = runs;
    }
    if (done && longest.motion()) {
        _callback = done.handle();
        longest.replaceOnComplete(done);
    }
}

void PolishingSequence::stop() {
    for (Tween& tween : _tweens) tween.pause();
}
void PolishingSequence::complete(bool withCallbacks) {
    if (!withCallbacks) _callback.drop();
    std::vector<Tween> all = _tweens;  // a callback may play anew
    for (Tween& tween : all) tween.complete(withCallbacks);
}
void PolishingSequence::rewind() {
    for (Tween& tween : _tweens) tween.rewind();
}

// Groups

void PolishingSequence::PlayTag(const Text& tag, Action callback, PlayDirection direction) {
    auto all = withTag(tag);
    auto threads = std::make_shared<Threader>(static_cast<unsigned>(all.size()), std::move(callback));
    for (auto& sequence : all)
        if (sequence)
            sequence->play([threads] { threads->release(); }, direction);
        else
            threads->release();
}
void PolishingSequence::StopTag(const Text& tag) {
    for (auto& sequence : withTag(tag))
        if (sequence) sequence->stop();
}
void PolishingSequence::CompleteTag(const Text& tag, bool withCallbacks) {
    for (auto& sequence : withTag(tag))
        if (sequence) sequence->complete(withCallbacks);
}
