/*
 * Lowers one shared curtain over the screen and raises it again, animating the cloth's fill and
 * the pivot of its hem together. cover() adds its callback and starts the intro, whose end marks
 * the screen covered and runs the callbacks; uncover() starts the outro, whose end hides the
 * object and releases the callers of whenAway(). _covering is set while the curtain falls, and
 * _covered from then until it is fully up, so both directions and the static queries depend on
 * these two flags.
 */
#include "framework/screens/modal_screen_transition.hpp"

#include "base/life/callback.hpp"
#include "base/life/world.hpp"
#include "common/audio/sound_player.hpp"
#include "common/templates/templates.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "framework/screens/waiting_veil.hpp"
#include "fx/loops/quick_animation.hpp"

const ClassInfo ModalScreenTransition::info(
    "ModalScreenTransition", &Component::info, makes<ModalScreenTransition>(),
    {field("_backgroundImage", &ModalScreenTransition::_backgroundImage),
     field("_shown", &ModalScreenTransition::_shown), field("_decoration", &ModalScreenTransition::_decoration),
     field("_skeletonStarsCloudsUp", &ModalScreenTransition::_skeletonStarsCloudsUp),
     field("_skeletonStarsCloudsDown", &ModalScreenTransition::_skeletonStarsCloudsDown),
     field("_starPattern", &ModalScreenTransition::_starPattern),
     field("_adWatchText", &ModalScreenTransition::_adWatchText),
     field("_logoAnimation", &ModalScreenTransition::_logoAnimation),
     field("_loadingPageInSfx", &ModalScreenTransition::_loadingPageInSfx)});

namespace {
PerWorld<Ref<ModalScreenTransition>> theCurtain;
constexpr double beforeItFalls = 0.3, curtainSeconds = 1;
// Pivot heights for an empty and a full cloth, matching the formula in showHem().
constexpr Vec2 hemRaised{0.5f, 1}, hemLowered{0.5f, 0};
}  // namespace

ModalScreenTransition* ModalScreenTransition::Singleton() {
    if (*theCurtain) return theCurtain->get();
    // Behind the layer's container, which keeps clear of notches.
    Object* container = CanvasManager::GetLayer(CanvasManager::Layer::DoNotDestroy);
    Object* made = Helpers::CreateSceneObject("shared/screenTransition",
                                              container ? CanvasManager::GetLayerOf(*container) : nullptr);
    *theCurtain = made ? made->get<ModalScreenTransition>() : nullptr;
    // A failed making leaves the reference empty, so the next call tries again.
    if (!*theCurtain) return nullptr;
    made->stretch();
    made->toBack();
    // Stays inactive until transitionIntro() switches it on.
    made->setActive(false);
    return theCurtain->get();
}

void ModalScreenTransition::onCreated() {
    _backgroundImage->setFillAmount(0);
    showHem(nullptr);
}

// Looks at the reference instead of calling Singleton(), so that asking does not make a curtain.
bool ModalScreenTransition::isScreenCovered() {
    return *theCurtain && (*theCurtain)->_covered;
}

bool ModalScreenTransition::isAdWatch() {
    return *theCurtain && (*theCurtain)->_adWatch;
}

bool ModalScreenTransition::isAway() {
    return !*theCurtain || !((*theCurtain)->_covered || (*theCurtain)->_covering);
}

void ModalScreenTransition::whenAway(Action call) {
    // onOutroComplete keeps its handlers, unlike onIntroComplete, so the call is wrapped to run
    // just once.
    isAway() ? call() : void((*theCurtain)->onOutroComplete.add(once(std::move(call))));
}

CanvasManager::Layer ModalScreenTransition::topLayer() {
    return isAway() ? CanvasManager::Layer::TopMost : CanvasManager::Layer::DoNotDestroy;
}

void ModalScreenTransition::cover(Action whenCovered, bool adWatch) {
    ModalScreenTransition* curtain = Singleton();
    // Without a curtain the switch of screens still goes ahead, only uncovered.
    if (!curtain) return whenCovered();
    // Added before the intro starts. If the curtain is already falling, the callback joins those
    // waiting for the same fall.
    curtain->onIntroComplete.add(std::move(whenCovered));
    curtain->transitionIntro(adWatch);
}

void ModalScreenTransition::uncover() {
    if (!isAway()) (*theCurtain)->transitionOutro();
}

void ModalScreenTransition::transitionIntro(bool adWatch) {
    _adWatch = adWatch;
    _adWatchText->setActive(adWatch);
    // A second request during the fall has already updated the advertisement text above, but does
    // not start the movement over.
    if (std::exchange(_covering, true)) return;
    object().setActive(true);
    showHem(_skeletonStarsCloudsUp.get());
    // The veil gets the whole time until the screen is covered: 0.3 seconds of waiting plus 1 of
    // falling, 1.3 in all.
    WaitingVeil::goBehindCurtain(beforeItFalls + curtainSeconds);

    // Stops an outro that may be under way; the new movement starts from wherever the cloth is.
    _move.kill();
    _move = Sequence(this);
    _move.wait(beforeItFalls)
        .call([this] {
            SoundPlayer::PlaySoundClip(_loadingPageInSfx);
            if (!_drift.active()) _drift = tween::moveBy(_starPattern, {100, -100}, 5);
        })
        .append(tween::fillTo(_backgroundImage, 1, curtainSeconds).ease(Ease::OutCubic))
        .join(tween::anchorsTo(_shown, {0, 0}, {1, 1}, curtainSeconds).ease(Ease::OutCubic))
        .join(tween::pivotTo(_skeletonStarsCloudsUp, hemLowered, curtainSeconds).ease(Ease::OutCubic))
        .onComplete([this] { introComplete(); });
}

void ModalScreenTransition::introComplete() {
    // Cleared before the callbacks run, so that an outro started by one of them goes ahead instead
    // of queueing itself again.
    _covering = false;
    _covered = true;
    // Changes to the hem for rising while the cloth is full, so the outro starts with the right
    // one in place.
    showHem(_skeletonStarsCloudsDown.get());
    _logoAnimation->stopSequence();
    _logoAnimation->playQuickAnimation();
    onIntroComplete();
    // Each callback belongs to one fall; without this the next cover would run the old ones again.
    onIntroComplete.clear();
}

void ModalScreenTransition::transitionOutro() {
    // Puts itself off until the fall has ended, so the callbacks of cover() still get a covered
    // screen.
    if (_covering) {
        onIntroComplete.add(this, &ModalScreenTransition::transitionOutro);
        return;
    }
    _move.kill();
    _move = Sequence(this);
    // Half a second of rest and one of rising make 1.5 seconds before outroComplete().
    _move.wait(0.5)
        .call([this] { _logoAnimation->stopSequence(); })
        .append(tween::fillTo(_backgroundImage, 0, curtainSeconds).ease(Ease::InCubic))
        .join(tween::anchorsTo(_shown, {0, 1}, {1, 1}, curtainSeconds).ease(Ease::InCubic))
        .join(tween::pivotTo(_skeletonStarsCloudsDown, hemRaised, curtainSeconds).ease(Ease::InCubic))
        .onComplete([this] { outroComplete(); });
}

void ModalScreenTransition::outroComplete() {
    // Reset before onOutroComplete, so that handlers already find isAway() true.
    _covered = _adWatch = false;
    _drift.kill();
    // The drift moved the pattern by an offset, so it is put back for the next fall to start from
    // the same place.
    _starPattern->setAnchoredPosition({});
    _logoAnimation->object().setAnchoredPosition({});
    object().setActive(false);
    onOutroComplete();
}

// At the cloth's edge, wherever that is: the curtain may turn round half way.
void ModalScreenTransition::showHem(Object* hem) {
    // With null both layers are hidden.
    for (Object* layer : {_skeletonStarsCloudsUp.get(), _skeletonStarsCloudsDown.get()}) layer->setActive(layer == hem);
    float height = _backgroundImage->object().rect().height;
    _decoration->setHeight(height);
    if (!hem) return;
    hem->setHeight(height);
    // The pivot follows the fill: an empty cloth gives 1, a quarter gives 0.75 and a full one 0.
    // This lets a hem that is swapped in half way appear at the current edge.
    hem->setPivot({0.5f, 1 - _backgroundImage->fillAmount()});
}
