/*
 * Loads and drives the moving art of a dauber. MakeAsync builds the template that the row names,
 * sets the art up through make() and only then hands it to the callback. The base class looks
 * after picture, tilt, number, plate and scale, and two kinds add the movement. SharedDaubSkeleton
 * plays clips on one puppet, holds back calls until it has started, and can move to another parent
 * during a bingo. SharedDaubAnimator leaves the movement to a controller that has a state for each
 * level.
 */
#include "room/daub/shared_daub_animated.hpp"

#include "base/life/callback.hpp"
#include "base/log/log.hpp"
#include "base/registry/convert_geometry.hpp"
#include "common/content/pictures.hpp"
#include "common/game/screens.hpp"
#include "common/templates/templates.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/sequence.hpp"
#include "engine/motion/whim.hpp"
#include "engine/puppet/puppet.hpp"
#include "engine/text/label.hpp"
#include "framework/root/game.hpp"
#include "room/daub/shared_daub.hpp"

using DaubArt = SharedDaubAnimated;
using DaubSteps = AnimatedDaubAnimController;

const ClassInfo DaubArt::info("SharedDaubAnimated", &MonoStateMachine::info, {},
                              {field("_picture", &DaubArt::_picture), field("_plate", &DaubArt::_plate),
                               field("_number", &DaubArt::_number), field("_freePicture", &DaubArt::_freePicture),
                               field("_scaleOverride", &DaubArt::_scaleOverride),
                               field("_positionOverride", &DaubArt::_positionOverride),
                               field("_mostTilt", &DaubArt::_mostTilt)});
const ClassInfo SharedDaubSkeleton::info("SharedDaubSkeleton", &DaubArt::info, makes<SharedDaubSkeleton>(),
                                         {field("_skeleton", &SharedDaubSkeleton::_skeleton),
                                          field("_events", &SharedDaubSkeleton::_events)});
const ClassInfo SharedDaubAnimator::info("SharedDaubAnimator", &DaubArt::info, makes<SharedDaubAnimator>(),
                                         {field("_controller", &SharedDaubAnimator::_controller)});
const ClassInfo DaubSteps::info("AnimatedDaubAnimController", &MonoAnimStateMachine::info, makes<DaubSteps>());

// What all kinds share

void DaubArt::MakeAsync(TypeRowPtr dauberRow, std::function<void(DaubArt&)> callback, Object* bingoParent,
                        Reason reason) {
    Value templates = dauberRow->hasColumn("prefab") ? dauberRow->getJson("prefab") : Value();
    // A row without the column, or without this entry in it, falls back to the common stamp.
    Text path(templates["prefab"].text("daubs/stamp"));
    // The parent is held as a Ref while the template loads, as a plain pointer could outlive its
    // object.
    Helpers::CreateSceneObject(path, [=, bingoParent = Ref(bingoParent)](Object& made) {
        if (auto* art = made.get<DaubArt>()) return callback(art->make(dauberRow, bingoParent.get(), reason));
        // The callback is not called in this case, so a waiting SharedDaub goes on showing its
        // still picture.
        Log::error("The template " + path.string() + " is no dauber's art");
        made.destroy();
    });
}

DaubArt& DaubArt::make(TypeRowPtr dauberRow, Object* bingoParent, Reason reason) {
    _daubReseaon = reason;
    _bingoParent = bingoParent;
    _dauberType = std::move(dauberRow);
    // The picture may come late. By then the art may be gone, which whileAlive covers, or lie on
    // the free cell, whose own picture must not be replaced.
    Helpers::CreatePicture(_dauberType->getString("sprite"), whileAlive(this, [this](const SpritePtr& picture) {
                               if (!_free) wear(picture);
                           }));
    reset();
    return *this;
}

void DaubArt::wear(const SpritePtr& picture) {
    if (!_picture) return;
    for (Puppet* puppet : _picture->getAllBelow<Puppet>(true)) puppet->wear("mark", picture);
}

void DaubArt::setScale(float scale, bool lock) {
    // Once a call has locked the scale, later ones change nothing, not even the setScale(0, false)
    // after the start or after a lift.
    if (scaleOverriden) return;
    object().setAnchor({0.5f, 0.5f});
    object().setAnchoredPosition(_positionOverride);
    // A scale of 0 or less selects the authored _scaleOverride; 0.5 gives {0.5, 0.5}.
    object().setScale(scale > 0 ? Vec2{scale, scale} : _scaleOverride);
    scaleOverriden = lock;
}

void DaubArt::putOnCell(std::optional<int32_t> number) {
    _onCell = true;
    // A cell without a number counts as free only if there is a picture for it; otherwise the
    // dauber's own stays on.
    _free = !number && _freePicture;
    if (_free) wear(_freePicture);
    // Each call with a number draws a new tilt between -_mostTilt and _mostTilt. The free cell is
    // not turned.
    if (_picture && number) _picture->setRotation(static_cast<float>(whim().number(-_mostTilt, _mostTilt)));
    if (!_number || !number) return;
    _number->setText(std::to_string(*number));
    _number->object().setActive(true);
}

void DaubArt::setPlate(Vec2 size, Vec2 position) {
    if (!_plate) return;
    _plate->setSize(size);
    _plate->setAnchoredPosition(position);
}

void DaubArt::setBingoLevel(int32_t level) {
    // Level 0 takes the plate away again, and a mark that is merely shown off does not get one.
    if (_plate) _plate->setActive(_onCell && level > 0);
}

// One puppet

void SharedDaubSkeleton::onStarted() {
    DaubArt::onStarted();
    // The methods below use the puppet without asking, so a template that lacks it fails here.
    if (!_skeleton) throw GameError(object().path() + " has no puppet");
    _skeleton->onEvent.add(this, [this](const Text& name) {
        for (const CharacterEvent& event : _events)
            if (event.name == name) event.play();
    });
    // This has to be set before the waiting calls run, or they would queue themselves again. The
    // queue is emptied by the exchange first, so nothing can alter it while it is being walked.
    _ready = true;
    setScale(0, false);
    for (const Action& waiting : std::exchange(animationReady, {})) waiting();
}

void SharedDaubSkeleton::play(const Text& clip, bool loop) {
    if (_skeleton->has(clip))
        _skeleton->play(clip, loop);
    else
        Log::error(object().path() + " has no animation \"" + clip.string() + "\"");
}

void SharedDaubSkeleton::trigger(const Text& name, bool loop) {
    // Name and loop are copied into the queued call, and the calls are replayed in the order in
    // which they came.
    if (!_ready) return animationReady.push_back([=, this] { trigger(name, loop); });
    play(name, loop);
}

void SharedDaubSkeleton::setBingoLevel(int32_t level) {
    if (!_ready) return animationReady.push_back([=, this] { setBingoLevel(level); });
    DaubArt::setBingoLevel(level);
    if (level == 0) {
        if (_daubReseaon == Reason::Streak) playStreakDaubAnimation();
        return play("default_intro", false);
    }
    // Levels 1 to 4 play "bingo1_intro" to "bingo4_intro". The clip has to start before the lift,
    // which lasts as long as the clip that the puppet is playing.
    if (level >= 1 && level <= SharedDaub::highestLevel) play("bingo" + std::to_string(level) + "_intro", false);
    if (_bingoParent && Game::inRound()) lift(_skeleton->duration(_skeleton->clip()));
}

// A second bingo may come while it is up: it returns after the last one.
void SharedDaubSkeleton::lift(double seconds) {
    // Only the first lift notes the parent. During a second one the art already hangs from
    // _bingoParent, and noting that would lose the way back to the cell.
    if (!_home) _home = object().parent();
    // If the home is missing or switched off, the art is not lifted.
    if (!_home || !_home->activeSelf()) return (void)(_home = nullptr);
    object().setParent(_bingoParent.get(), Placement::KeepWorld);
    // With two bingos in quick succession the lifts are 1 and 2. The first timer finds _lifts at 2
    // and gives up, and the second brings the art home.
    Sequence(this).wait(seconds).call([this, lift = ++_lifts] {
        if (lift != _lifts || !_home) return;
        object().setParent(std::exchange(_home, nullptr).get(), Placement::KeepWorld);
        // Keeping the world position changes the local one, so anchor, position and scale are set
        // again under the old parent, unless the scale is locked.
        setScale(0, false);
    });
}

void SharedDaubSkeleton::playStreakDaubAnimation() {
    // The tint goes to yellow and back to white in 0.3 seconds, alongside the intro clip.
    Sequence(this)
        .append(tween::colourTo(_skeleton, Colour::hex(0xFDDE00), 0.15))
        .append(tween::colourTo(_skeleton, Colour::white, 0.15));
}

// A state for each level

class DaubSteps::ParentState : public StateOf<DaubSteps> {
    void enter() override {
        // The idle starts from the callback of the intro. The states below add nothing to this and
        // serve to tell the levels apart.
        _m->runStateAnim("intro", [this] { _m->runStateAnim("idle"); });
    }
};
class DaubSteps::StateEmpty : public ParentState {};
class DaubSteps::StateDefault : public ParentState {};
class DaubSteps::StateBingo1 : public ParentState {};
class DaubSteps::StateBingo2 : public ParentState {};
class DaubSteps::StateBingo3 : public ParentState {};
class DaubSteps::StateBingo4 : public ParentState {};

void DaubSteps::reset() {
    toState<StateEmpty>();
}

void DaubSteps::setBingoLevel(int32_t level) {
    // The level is the index, from StateDefault at 0 to StateBingo4 at 4, so this list has to grow
    // together with SharedDaub::highestLevel.
    const std::array levels{StateClass::of<StateDefault>(), StateClass::of<StateBingo1>(),
                            StateClass::of<StateBingo2>(), StateClass::of<StateBingo3>(),
                            StateClass::of<StateBingo4>()};
    // A level of -1 goes straight to the empty state without an exit animation. Other values
    // outside the list are ignored before they can be used as an index.
    if (level == -1) return reset();
    if (level < 0 || level > SharedDaub::highestLevel) return;
    // The present state plays its exit first, and the next one is entered from the callback.
    runStateAnim("exit", [this, next = levels[static_cast<size_t>(level)]] { toState(next); });
}

void DaubSteps::trigger(const Text& name) {
    // Named animations run in the highest state. It is not entered again if it is current, so its
    // intro does not restart.
    if (!state<StateBingo4>()) toState<StateBingo4>();
    runStateAnim(name);
}

void SharedDaubAnimator::reset() {
    if (_controller) _controller->reset();
}

void SharedDaubAnimator::setBingoLevel(int32_t level) {
    // The base call handles the plate, which therefore works without a controller too.
    DaubArt::setBingoLevel(level);
    if (_controller) _controller->setBingoLevel(level);
}

void SharedDaubAnimator::trigger(const Text& name, bool) {
    if (_controller) _controller->trigger(name);
}
