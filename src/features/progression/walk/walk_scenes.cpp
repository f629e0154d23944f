#include "data/ml/leaf.hpp"
#include "display/tokens/chicklet_ml_token2.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "features/progression/restoring/story_figure.hpp"
#include "features/progression/walk/modal_post_game_progression.hpp"
#include "features/progression/widgets/chicklet_progression_milestone.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "fx/flight/bursts.hpp"
#include "fx/text/polishing_text_tween.hpp"
#include "fx/tween/flight_paths.hpp"
#include "fx/tween/sequence_extensions.hpp"

using Walk = ModalPostGameProgression;

namespace {
ABAnimation::Flight slowFlight(Object* from, Object* to, int32_t amount) {
    return {.from = from, .to = to, .amount = std::min(amount, 10), .duration = 1.5, .interval = 0.1};
}

void passBy(Sequence& scene, const std::vector<Ref<Object>>& layers, float distance, double seconds) {
    scene.wait(seconds);
    for (const Ref<Object>& layer : layers)
        scene.join(tween::moveBy(layer, {-distance, 0}, seconds).ease(Ease::Linear));
}
}  // namespace

Action Walk::perform(const char* clip) {
    return [this, clip] { _character->perform(clip); };
}

Action Walk::keepUp(const char* clip) {
    return [this, clip] { _character->keepUp(clip); };
}

Tween Walk::goTo(const Ref<Object>& place, double seconds) {
    return tween::moveXTo(_character->object(), place->anchoredPosition().x, seconds).ease(Ease::Linear);
}

Sequence& Walk::fadeOver(Sequence& scene, Action then) {
    return scene.append(tween::fadeTo(_fade, 1, 0.5)).call(std::move(then));
}

void Walk::prepareLooks() {
    _pageCount->setValue(0);
    for (const Ref<Object>& hidden : {_pagesHolder, _summaryPages, _summaryText}) hidden->setScale(0);
    _summaryPayout->object().setScale(0);
    _milestoneCanvas->setAlpha(0);
    _starBob = tween::moveYTo(_starGroup->object(), 100, 1).ease(Ease::InOutSine).loops(-1, Loop::Yoyo);
    tween::turnTo(_summaryText, -6, 1).ease(Ease::InOutSine).loops(-1, Loop::Yoyo);
}

void Walk::runIn(Sequence& scene) {
    _character->object().setAnchoredPosition(_startPosition->anchoredPosition());
    scene.call(perform("run stop")).append(goTo(_middlePosition, 1)).call(perform("exciteBasic")).wait(1);
}

// The scenes

void Walk::playIntro(Action then) {
    _barFill->setFillAmount(0);
    _animateIn = true;
    Sequence scene(this);
    runIn(scene.append(tween::fadeTo(_fade, 0, 0.5)));
    passBy(scene.call(keepUp("run")), _introLayers, 1400, 1);
    fadeOver(scene.append(goTo(_endPosition, 1.5)), std::move(then));
}

void Walk::playProgress() {
    _barFill->setFillAmount(_prevProgress);
    for (const Ref<Object>& behindHim : _introLayers) behindHim->setActive(false);
    Sequence scene(this);
    scene.append(tween::fadeTo(_fade, 0, 0.5));
    if (_animateIn) runIn(scene);
    if (!_skipItemTween) collectPages(scene);
    scene.wait(2).append(tween::fadeTo(_milestoneCanvas, 1, 0.5)).wait(0.5).call([this] {
        _itemsTweened = true;
        if (!*mapPause) walk();
    });
}

void Walk::collectPages(Sequence& scene) {
    scene.wait(1.5)
        .append(tween::scaleTo(_pagesHolder, 1.85f, 0.25).ease(Ease::InOutSine))
        .append(tween::scaleTo(_pagesHolder, 1.5f, 0.25).ease(Ease::InOutSine))
        .wait(0.5)
        .call([this] {
            _pageCount->setValue(_totalCollectedItems);
            Sequence flight;
            ABAnimation::BurstArc(flight, _pageImages.front()->sprite(),
                                  slowFlight(_pagesHolder.get(), _pageReceiver.get(), _totalCollectedItems));
        })
        .wait(0.1);
    for (size_t i = 0; i + 1 < _pageImages.size(); ++i)
        scene.join(tween::fadeTo(_pageImages[i], 0, 0.2).delay(0.1 * static_cast<double>(i)));
    Object& last = _pageImages.back()->object();
    scene.append(tween::scaleTo(last, 0.25f, 0.5))
        .append(ABAnimation::calculateTween(last, 1, _pagesHolder.get(), _pageReceiver.get()))
        .call([&last] { last.setActive(false); })
        .append(tween::fadeTo(_pageCountGroup, 0, 0.5));
}

void Walk::walk() {
    bool runs = _collectedItems >= _speedThreshold;
    float distance = _distPerItem * static_cast<float>(_collectedItems), speed = runs ? _fastSpeed : _slowSpeed;
    double seconds = distance / speed;

    Sequence scene(this);
    scene.call(keepUp(runs ? "run" : "walk"))
        .append(tween::fillTo(_barFill, _currProgress, seconds).ease(Ease::Linear));
    for (const Ref<ParallaxLayer>& layer : _parallaxLayers) scene.join(layer->scroll(distance, seconds));
    scene.join(tween::moveBy(_milestoneTray->object(), {-distance, 0}, seconds).ease(Ease::Linear));
    for (const Ref<ChickletProgressionMilestone>& marker : _milestones)
        scene.insertCall(marker->object().anchoredPosition().x / speed, [marker] { marker->scaleInBookMark(); });

    if (_chapterComplete) {
        fadeOver(scene.call(keepUp("run")).append(goTo(_endPosition, 1.5)), [this] { reachStar(); });
        return;
    }
    summary(scene.call(perform("run stop")).append(goTo(_jumpPosition, 0.75)).wait(1));
    scene.call(keepUp("idle")).wait(1.5).call([this] { doClose(); });
}

void Walk::playEnd() {
    _milestoneCanvas->setAlpha(0);
    Sequence scene(this);
    runIn(scene.append(tween::fadeTo(_fade, 0, 0.5)));
    passBy(scene.call(keepUp("run")), _endLayers, 3000, 2.5);
    scene.call(perform("run stop"))
        .append(goTo(_jumpPosition, 0.75))
        .join(tween::fillTo(_barFill, 1, 0.75).ease(Ease::Linear));
    popStar(scene);
    summary(scene.wait(1));
    scene.call([this] { doClose(); });
}

void Walk::popStar(Sequence& scene) {
    using namespace TweenSequenceExtensions;
    Object& star = _starGroup->object();
    AppendParticlesPlay(AppendParticlesPlay(scene, _starPop.get()), _barSparkle.get()).call([this] {
        _starBob.kill();
    });
    AppendInfiniteLoop(AppendSound(scene, _collectStarSound), tween::punchRotation(_completeNode, 15, 0.25, 1, 1),
                       Loop::Restart)
        .append(tween::moveYTo(star, 200, 0.5).ease(Ease::InSine))
        .join(tween::turnBy(star, -200, 0.5))
        .join(tween::overlayTo(_starImage, 1, 0.5))
        .join(tween::fadeTo(_starGroup, 0, 0.5))
        .join(tween::scaleTo(star, 1.5f, 0.25).loops(2, Loop::Yoyo));
}

// He turns round, the view comes nearer, and the round's pages and the bookmarks' tokens are shown.
void Walk::summary(Sequence& scene) {
    Object& hero = _character->object();
    auto turnRound = [&hero] { hero.setScale({-hero.scale().x, hero.scale().y}); };
    scene.call(turnRound)
        .wait(0.25)
        .append(tween::scaleTo(_zoomArea, 1.2f, 0.5))
        .join(tween::moveTo(_zoomArea, {-180, 100}, 0.5))
        .join(tween::fadeTo(_zoomFade, 0.5f, 0.5))
        .join(tween::jumpTo(_summaryPages, {}, -100, 1, 0.5))
        .join(tween::scaleTo(_summaryPages, 1, 0.5))
        .join(tween::scaleTo(_summaryText, 1, 0.5))
        .wait(0.5)
        .call(perform("exciteSpecial"))
        .wait(0.5)
        .append(tween::scaleTo(_summaryPages, 0, 0.5))
        .joinCall([this] { _inventory->setActive(true); })
        .join(tween::moveYTo(_inventory, 0, 0.5));
    if (!_milestonePayout->tokens().empty())
        scene.call([this] { burstTokens(); })
            .append(tween::scaleTo(_summaryPayout->object(), 1, 0.5))
            .wait(0.5)
            .append(tween::scaleTo(_summaryPayout->object(), 0, 0.5));
    scene.join(tween::scaleTo(_summaryText, 0, 0.5))
        .wait(1)
        .call(turnRound)
        .call(keepUp("run"))
        .append(goTo(_endPosition, 1));
}

void Walk::burstTokens() {
    _summaryPayout->setToken(std::dynamic_pointer_cast<TabulonMLLeaf>(_milestonePayout->tokens().front()));
    _summaryPop->restart();
    Sequence flight;
    ABAnimation::BurstArc(
        flight, "icons/token",
        slowFlight(_summaryPayout->object().parent(), _tokenReceiver.get(), _summaryPayout->amount()));
}
