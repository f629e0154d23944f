/*
 * Plays clips on a puppet through states and passes on their ends and events. toPlaying stores the
 * action in _complete and enters a state, whose enter() calls run(); that takes the action out,
 * starts the clip and keeps the action in _awaiting until the puppet reports the end of a round.
 * Creation finds the puppet and connects to it before begin(), because begin() may already play
 * something.
 */
#include "fx/skeleton/skeleton_player.hpp"

#include <cmath>

#include "base/log/log.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "engine/scene/scene.hpp"
#include "framework/screens/context.hpp"

const ClassInfo SkeletonPlayer::info(
    "SkeletonPlayer", &MonoStateMachine::info, nullptr,
    {field("_skeleton", &SkeletonPlayer::_skeleton), field("_playOnAwake", &SkeletonPlayer::_playOnAwake),
     field("_events", &SkeletonPlayer::_events)},
    {method("playClip", &SkeletonPlayer::playClip), method("playExciteOnStart", &SkeletonPlayer::playExciteOnStart),
     method("stop", &SkeletonPlayer::stop), method("setfastForward", &SkeletonPlayer::setfastForward)});

namespace {
float hurry() {
    float speed = Helpers::settingFloat(Constants::Settings::FastForwardSpeed);
    // Zero or less counts as normal speed, since a speed of 0 would hold the puppet still.
    return speed > 0 ? speed : 1;
}

bool isWhite(const Colour& c) {
    auto square = [](float part) { return (part - 1) * (part - 1); };
    // Squared distance from white over all four parts, with room for rounding. An alpha of 0.5
    // alone gives 0.25, far above the limit, so that is not white.
    return square(c.r) + square(c.g) + square(c.b) + square(c.a) < 1e-10f;
}
}  // namespace

// Creation

void SkeletonPlayer::onCreated() {
    MonoStateMachine::onCreated();
    if (!_skeleton) _skeleton = object().get<Puppet>();
    if (_skeleton) {
        if (!_skeleton->kind()) _skeleton->setPuppet(_skeleton->puppet());  // its own turn may still come
        _skeleton->onComplete.add(this, &SkeletonPlayer::skeletonComplete);
        _skeleton->onEvent.add(this, &SkeletonPlayer::playEvent);
        // Remembered before begin() and before anyone can swap it, because resetSkeletonGraphicMat
        // goes back to it.
        _defaultMat = _skeleton->material();
    }
    begin();
    // Set before the event goes out: playExciteOnStart may be called by that event, and with the
    // flag still down it would subscribe again and not play.
    _ready = true;
    animationReady();
}

void SkeletonPlayer::hurryOnBingoScreen() {
    ::Context* screen = Game::Context();
    if (!_skeleton || !screen || screen->object().name() != Constants::General::GameContext) return;
    auto* results = Scene::current().findComponent<IFastForward>();
    if (results && results->fastForward()) _skeleton->setSpeed(hurry());
}

// Playing

void SkeletonPlayer::toPlaying(const StateClass& state, const Text& clip, bool looping, Action complete) {
    // Has to be in place before toState, because run() fetches it from there when the state is
    // entered.
    _complete = Promise(std::move(complete));
    Map parameters;
    parameters.set("custom", clip);
    parameters.set("looping", looping);
    toState(state, parameters);
}

void SkeletonPlayer::playCustom(const Text& clip, bool looping, Action complete) {
    toPlaying(StateClass::of<StateCustom>(), clip, looping, std::move(complete));
}
void SkeletonPlayer::playExcited(bool looping, Action complete) {
    toPlaying(StateClass::of<StateExcited>(), excitedClip(), looping, std::move(complete));
}
void SkeletonPlayer::playExciteOnStart() {
    if (!_ready)
        animationReady.add(this, &SkeletonPlayer::playExciteOnStart);
    else
        playExcited(false, whileAlive(this, [this] { playIdling(); }));
}

void SkeletonPlayer::ParentState::enter() {
    if (_m) _m->run(parameters()["custom"].text(), parameters()["looping"].flag());
}

void SkeletonPlayer::run(const Text& clip, bool looping) {
    // Taken out before the checks, so that neither early return leaves an old action behind for
    // the next clip.
    Promise complete = std::exchange(_complete, {});
    if (!_skeleton) return;
    if (!_skeleton->has(clip))
        return Log::error("Animation - " + object().path() + " does not contain animation '" + clip.string() + "'");
    _skeleton->play(clip, looping && !complete);
    // A list, because another clip can start before this round has ended; both actions then wait
    // for the same end.
    if (complete) _awaiting.push_back(std::move(complete));
}

// Whoever waits is told by the next round that ends, also when that is no longer the one he asked for.
void SkeletonPlayer::skeletonComplete(const Text&) {
    // The list is emptied before the calls: an action may start the next clip, and its promise
    // must go into a fresh list, not the one being walked.
    for (Promise& complete : std::exchange(_awaiting, {})) complete();
}

void SkeletonPlayer::stop() {
    if (_skeleton) _skeleton->stop();
}
void SkeletonPlayer::setfastForward(bool fast) {
    if (_skeleton) _skeleton->setSpeed(fast ? hurry() : 1);
}

void SkeletonPlayer::playEvent(const Text& event) {
    for (const CharacterEvent& effect : _events)
        if (effect.name == event) effect.play();
    // Comes for every event, also when no authored effect has its name, and after those that have.
    eventPlayed();
}

// Tinting

void SkeletonPlayer::updateSkeletonGraphicMat(MaterialPtr material, const Colour& colour) {
    if (!_skeleton) return;
    if (material) {
        _skeleton->setMaterial(material);
        if (!isWhite(colour)) material->setColour("_Color", colour);
    }
    // White is passed over, so a colour set earlier stays until resetSkeletonGraphicMat puts white
    // back.
    if (!isWhite(colour)) _skeleton->setColour(colour);
}
void SkeletonPlayer::resetSkeletonGraphicMat() {
    if (!_skeleton) return;
    _skeleton->setMaterial(_defaultMat);
    _skeleton->setColour(Colour::white);
}
