#include "features/tutorial/unlock/modal_feature_unlocked2.hpp"

#include "common/audio/sound_player.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/tweens.hpp"
#include "engine/particles/particles.hpp"
#include "features/collections/inventory/shared_inventory_toast1.hpp"
#include "features/tutorial/run/tutorial.hpp"
#include "features/tutorial/unlock/feature_lead.hpp"
#include "features/tutorial/unlock/unlock_row.hpp"
#include "features/tutorial/unlock/unlock_tutorials.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "fx/skeleton/animation_sequence_skeleton.hpp"
#include "fx/skeleton/skeleton_animation_controller.hpp"

using Unlocked = ModalFeatureUnlocked2;

const ClassInfo Unlocked::info("ModalFeatureUnlocked2", &MonoModal::info, makes<Unlocked>(),
                               {field("_dimmer", &Unlocked::_dimmer),
                                field("_mlDisplay", &Unlocked::_mlDisplay),
                                field("_mlAnnounced", &Unlocked::_mlAnnounced),
                                field("_button", &Unlocked::_button),
                                field("_buttonParent", &Unlocked::_buttonParent),
                                field("_lead", &Unlocked::_lead),
                                field("_next", &Unlocked::_next),
                                field("_mascot", &Unlocked::_mascot),
                                field("_unlockTextParent", &Unlocked::_unlockTextParent),
                                field("_popInSfx", &Unlocked::_popInSfx),
                                field("_chainBreakSfx", &Unlocked::_chainBreakSfx),
                                field("_chains", &Unlocked::_chains),
                                field("_popCircle", &Unlocked::_popCircle),
                                field("_popCircleReward", &Unlocked::_popCircleReward),
                                field("_imageParent", &Unlocked::_imageParent),
                                field("_rays", &Unlocked::_rays),
                                field("_sparkles", &Unlocked::_sparkles),
                                field("_scaleUpCurve", &Unlocked::_scaleUpCurve),
                                field("_scaleBounceCurve", &Unlocked::_scaleBounceCurve),
                                field("_confettiSystem", &Unlocked::_confettiSystem),
                                field("_contentParent", &Unlocked::_contentParent),
                                field("_mlDisplayCanvas", &Unlocked::_mlDisplayCanvas),
                                field("_toast", &Unlocked::_toast),
                                field("_exitToLobby", &Unlocked::_exitToLobby),
                                field("_tweenSound", &Unlocked::_tweenSound),
                                field("_endScale", &Unlocked::_endScale),
                                field("_atoBDuration", &Unlocked::_atoBDuration),
                                field("_inventoryUpdateInterval", &Unlocked::_inventoryUpdateInterval),
                                field("_complete", &Unlocked::_complete),
                                field("tutorialId", &Unlocked::_tutorialId)},
                               {method("setUp", &Unlocked::setUp), method("setUpRewards", &Unlocked::setUpRewards),
                                method("startAnimation", &Unlocked::startAnimation),
                                method("setButton", &Unlocked::setButton), method("tapClaim", &Unlocked::tapClaim),
                                method("tapLater", &Unlocked::tapLater), method("tapNext", &Unlocked::tapNext),
                                method("tapContinue", &Unlocked::tapContinue),
                                method("tapExitToLobby", &Unlocked::tapExitToLobby), method("hurry", &Unlocked::hurry),
                                method("finish", &Unlocked::finish)},
                               {function("tutorialFeatureUnlockModal", &Unlocked::tutorialFeatureUnlockModal),
                                function("tutorialFeatureRewardModal", &Unlocked::tutorialFeatureRewardModal)});

namespace {
const DialogSample clubSample("feature_unlocked_*", [] {
    constexpr int32_t clubs = 20310;
    Unlocked::tutorialFeatureRewardModal(clubs);
});

const Easing& along(AnimationEase curve) {
    return AnimationCurveLibrary::GetCurve(curve);
}

// A chain breaks the way it hangs.
Text breakingClip(const SkeletonAnimationController& chain) {
    std::string_view hanging = chain.skeleton()->clip();
    for (const char* clip : {"semicurved", "curved", "straight"})
        if (hanging == std::string(clip) + "_idle") return clip;
    return {};
}

void whiten(Object& part) {
    for (Image* image : part.getAllBelow<Image>(true)) image->setOverlay(Colour::white);
}
}  // namespace

void Unlocked::Make(Step<Unlocked> initialization, const Text& key) {
    MonoModal::Make<Unlocked>(std::move(initialization), key);
}

void Unlocked::tutorialFeatureUnlockModal(int32_t tutorialId) {
    if (Text key = UnlockRow(tutorialId).display("unlock_modal"); !key.empty()) MonoModal::Make(key);
}

void Unlocked::tutorialFeatureRewardModal(int32_t tutorialId) {
    Text key = UnlockRow(tutorialId).display("reward_modal");
    if (key.empty()) return;
    auto setUp = [tutorialId](Unlocked& dialog) {
        dialog.setTutorialId(tutorialId);
        dialog.setUp();
    };
    Make(setUp, key);
}

// Setting up

void Unlocked::onCreated() {
    MonoModal::onCreated();
    for (const Ref<Object>& part : {_imageParent, _rays, _buttonParent, _unlockTextParent}) part->setScale(0);
}

void Unlocked::setUp() {
    bool more = UnlockTutorials::goOnAfter(_tutorialId);
    _lead->setActive(!more);
    _next->setActive(more);
    setUpRewards(_tutorialId);
    startAnimation();
}

void Unlocked::setUpRewards(int32_t tutorialId) {
    _payout = UnlockRow(tutorialId).payout();
    if (_payout && _payout->tokens().empty()) _payout = nullptr;
    _mlDisplayCanvas->setAlpha(0);
    for (const Ref<MLDisplay>& display : {_mlDisplay, _mlAnnounced}) {
        display->clear();
        if (_payout) display->show(_payout);
    }
    for (Object* item : _mlDisplay->chicklets()) whiten(*item);
}

// The picture swells, strains at its chains and bursts them

void Unlocked::startAnimation() {
    Object& picture = *_imageParent;
    rootCanvasGroup().setAlpha(0);
    tween::fadeTo(rootCanvasGroup(), 1, 0.2);
    _motion = Sequence(this);
    _motion.append(tween::scaleTo(picture, 1, 1).ease(along(_scaleUpCurve)))
        .call([this] { SoundPlayer::PlaySoundClip(_popInSfx); })
        .append(tween::scaleTo(picture, 0.9f, 0.3).ease(Ease::OutSine).loops(2, Loop::Yoyo))
        .append(tween::scaleTo(picture, 0.75f, 0.3).ease(Ease::OutSine))
        .append(tween::shakePosition(picture, 0.75, {.vibrato = 30}))
        .append(tween::scaleTo(picture, 1.2f, 0.5).ease(along(_scaleBounceCurve)).onComplete([this] {
            tween::scaleTo(_imageParent, _endScale, 1).ease(along(_scaleBounceCurve));
        }));
    for (Image* image : picture.getAllBelow<Image>())
        _motion.join(tween::overlayTo(image, Colour::white, 1, 0.5).onComplete([shone = Ref(image)] {
            tween::overlayTo(shone, 0, 2.5);
        }));
    _motion.join(breakChains()).call([this] { setButton(); });
}

Sequence Unlocked::breakChains() {
    Sequence breaking(this);
    for (const Ref<SkeletonAnimationController>& chain : _chains)
        breaking.call([chain] {
            if (Text clip = breakingClip(*chain); !clip.empty()) chain->playCustom(clip, false);
        });
    return breaking.call([this] { SoundPlayer::PlaySoundClip(_chainBreakSfx); })
        .wait(0.15)
        .call([this] {
            _sparkles->setActive(true);
            _popCircle->play("medium");
        })
        .append(tween::scaleTo(_rays, 1, 0.5))
        .call([this] { _confettiSystem->play(); })
        .wait(0.75)
        .call([this] {
            _sparkles->setActive(false);
            _toast->init(_payout);
            _toast->animateDown(0.5f);
        })
        .wait(0.5);
}

void Unlocked::setButton() {
    tween::scaleTo(_buttonParent, 1, 1).ease(along(_scaleUpCurve));
    if (auto* mascot = _mascot ? _mascot->getBelow<SkeletonAnimationController>() : nullptr)
        mascot->playCustom("excite", false, whileAlive(mascot, [mascot] { mascot->playCustom("idle", true); }));
    tween::scaleTo(_unlockTextParent, 1, 0.5).onComplete([this] {
        tween::turnTo(_unlockTextParent, -1, 0.5).loops(4, Loop::Yoyo);
    });
}

void Unlocked::hurry() {
    constexpr double hurried = 4;
    _motion.speed(hurried);
}

// Leaving

void Unlocked::tapClaim() {
    if (std::exchange(_claimed, true)) return;
    stopButtons();
    if (!_payout) return setComplete();
    _motion = Sequence(this);
    _motion.wait(0.5)
        .append(vanish(_unlockTextParent, 0.25))
        .join(vanish(_buttonParent, 0.25))
        .append(rewardAnimation())
        .call([this] { tapContinue(); });
}

void Unlocked::tapLater() {
    if (!_claimed) FeatureLead::putOff();
    tapNext();
}

void Unlocked::tapNext() {
    if (!_claimed) _exitToLobby = false;
    tapClaim();
}

void Unlocked::processInput() {
    if (_motion.active()) return hurry();
    _next->active() ? tapNext() : tapLater();
}

void Unlocked::tapContinue() {
    finishAnimation().call([this] { setComplete(); });
}

void Unlocked::tapExitToLobby() {
    if (std::exchange(_left, true)) return;
    stopButtons();
    _complete = true;
    FeatureLead::follow(_tutorialId);
}

void Unlocked::finish() {
    if (closing()) return;
    if (_exitToLobby) tapExitToLobby();
    close();
}

void Unlocked::stopButtons() {
    if (auto* buttons = _buttonParent->get<CanvasGroup>()) buttons->setTakesTaps(false);
}

// Its tutorial then opens the next one, and must not find this one any more.
void Unlocked::setComplete() {
    UnlockTutorials::leaveDusk(object(), *_dimmer);
    Sequence(this).append(tween::fadeTo(rootCanvasGroup(), 0, 0.2)).call([this] {
        _complete = true;
        if (Zolvane::Tutorial::Tutorial::Running().empty()) finish();
    });
}

Tween Unlocked::vanish(const Ref<Object>& part, double seconds) {
    Tweens::current().kill(part.get());  // it may still be arriving
    return tween::scaleTo(part, 0, seconds).ease(along(_scaleBounceCurve));
}

Sequence Unlocked::finishAnimation() {
    return Sequence(this)
        .append(vanish(_unlockTextParent, 0.25))
        .join(vanish(_contentParent, 0.75))
        .join(vanish(_buttonParent, 0.25));
}

// The picture stays until the counters have taken everything in.
Sequence Unlocked::rewardAnimation() {
    return Sequence(this)
        .call([this] {
            _mlAnnounced->object().setActive(false);
            _mlDisplayCanvas->setAlpha(1);
            _popCircleReward->play("medium");
            flyReward();
        })
        .append(tween::scaleTo(_mlDisplay->object(), 0, 0.5))
        .wait(1.5)
        .call([this] { _toast->animateUp(0.5f); })
        .insertCall(static_cast<double>(_atoBDuration + _inventoryUpdateInterval),
                    [this] { _toast->updateInventory(); });
}

void Unlocked::flyReward() {
    constexpr float flight = 0.5f;
    SoundPlayer::PlaySoundClip(_tweenSound);
    for (Object* item : _mlDisplay->chicklets())
        if (auto* token = item->get<IMLDisplayChicklet>()) token->atob({.duration = flight, .centerBurst = true});
}
