#include "fx/skeleton/animation_sequence_skeleton.hpp"

#include <algorithm>

#include "base/log/log.hpp"
#include "engine/motion/tweens.hpp"
#include "engine/scene/object.hpp"

using Player = AnimationSequenceSkeleton;

template <>
const std::vector<Field> ConvertStruct<Player::AnimationEvent>::fields{
    field("name", &CharacterEvent::name), field("particle", &CharacterEvent::particle),
    field("soundEffect", &CharacterEvent::soundEffect), field("eventActions", &Player::AnimationEvent::eventActions)};
const ClassInfo AnimationSequenceSkeleton::info(
    "AnimationSequenceSkeleton", &Component::info, makes<Player>(),
    {field("_skeleton", &Player::_skeleton), field("_events", &Player::_events)},
    {method("play", &Player::playOnce), method("playAndReturn", &Player::playAndReturn),
     method("setTimeScale", &Player::setTimeScale), method("stopAllAnimations", &Player::stopAllAnimations)});

Puppet* AnimationSequenceSkeleton::skeleton() {
    if (!_skeleton) _skeleton = object().get<Puppet>();
    return _skeleton.get();
}

Sequence AnimationSequenceSkeleton::playAtPoint(const Text& clip, double lead, PlayType type) {
    Sequence sequence(this);
    Puppet* puppet = skeleton();
    if (!puppet || !puppet->has(clip)) {
        Log::error(object().path() + " has no animation \"" + clip.string() + "\"");
        return sequence;
    }
    bool playsNow = !puppet->clip().empty();
    if (!playsNow) type = PlayType::PlayOnce;
    Text loop = type == PlayType::PlayOnceAndReturnToCurrentLoop && puppet->loops() ? puppet->clip() : Text();
    float speedBefore = puppet->clipSpeed();
    puppet->setClipSpeed(static_cast<float>(Tweens::current().speed()));

    sequence.call([this, clip, lead, type, loop, speedBefore] {
        if (!skeleton()) return;
        skeleton()->play(clip, type == PlayType::PlayLoop);
        if (lead > 0) skeleton()->advance(lead);
        if (!loop.empty()) returnTo(loop, speedBefore);
    });
    if (type != PlayType::PlayLoop) sequence.wait(puppet->duration(clip) - lead);
    return sequence;
}

// From now on the loop comes back whenever anything has been played to its end.
void AnimationSequenceSkeleton::returnTo(const Text& loop, float speed) {
    _returning = skeleton()->onComplete.add(this, [this, loop, speed](const Text& ended) {
        if (ended == loop && skeleton()->loops()) return;
        skeleton()->setClipSpeed(speed);
        skeleton()->play(loop, true);
    });
}

void AnimationSequenceSkeleton::setTimeScale(float speed) {
    if (skeleton()) skeleton()->setClipSpeed(speed);
}
void AnimationSequenceSkeleton::stopAllAnimations() {
    if (skeleton()) skeleton()->halt();
}

// Events

void AnimationSequenceSkeleton::onEnabled() {
    if (skeleton()) _listening = skeleton()->onEvent.add(this, &AnimationSequenceSkeleton::handleSkeletonEvent);
}
void AnimationSequenceSkeleton::onDisabled() {
    _listening.disconnect();
}

void AnimationSequenceSkeleton::handleSkeletonEvent(const Text& name) {
    for (const AnimationEvent& event : _events) {
        if (event.name != name) continue;
        event.play();
        call(event.eventActions);
        break;
    }
    if (auto found = _onEvent.find(name); found != _onEvent.end()) found->second();
}

bool AnimationSequenceSkeleton::hasEvent(const Text& name) const {
    return std::any_of(_events.begin(), _events.end(), [&](auto& event) { return event.name == name; });
}

Connection AnimationSequenceSkeleton::addEvent(const Text& name, Action action) {
    if (hasEvent(name)) return _onEvent[name].add(std::move(action));
    Log::error(object().path() + " has no event called " + name.string());
    return {};
}
