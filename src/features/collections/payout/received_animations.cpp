// How ModalItemsReceived comes in, and how its things fly to their counters.
#include "common/settings/logging.hpp"
#include "display/rules/ml_display.hpp"
#include "display/tokens/chicklet_ml_token2.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/ui/button.hpp"
#include "features/collections/inventory/shared_inventory_toast1.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "framework/core/threader.hpp"
#include "fx/skeleton/animation_sequence_skeleton.hpp"
#include "fx/tween/sequence_extensions.hpp"

using Received = ModalItemsReceived;

namespace {
const Easing& easeOut() {
    return AnimationCurveLibrary::GetCurve(AnimationEase::EaseOut);
}
}  // namespace

// Coming in

void Received::playSound() const {
    SoundPlayer::PlaySoundClip(_introAnimateSfx);
}

void Received::animate2() {
    if (_intro.motion()) return;
    _intro = Sequence(this);
    if (!_fairyGodMotherAnimation.empty() && _fairyGodMother) {
        constexpr auto andIdle = AnimationSequenceSkeleton::PlayType::PlayOnceAndReturnToCurrentLoop;
        Sequence(this)
            .append(_fairyGodMother->playAtPoint(_fairyGodMotherAnimation, 1.35, andIdle))
            .join(tween::moveTo(_fairyGodMotherTransform, {-70, 150}, 0.6).ease(easeOut()));
        _intro.wait(0.5);
    }
    _intro.call([this] {
        playSound();
        if (_burstParticles) _burstParticles->play();
    });
    Helpers::NullCheck(_burst, "Burst");
    _intro.append(tween::fadeTo(_burst.get(), 0.4f, _burstParticles || inOneRow() ? 0.5 : 1));
    showThings();

    Helpers::NullCheck(_banner, "Banner");
    Helpers::NullCheck(_claimButtonGroup, "claim button group");
    slide(_intro, -15, 0, 1, 0.7).joinCall([this] {
        if (_claimButtonGroup) _claimButtonGroup->setInteractable(!_claimStarted);
        if (_claimScreen) _claimScreen->setInteractable(true);
    });
    if (!_autoClaim) return;
    _intro.wait(1).call([this] {
        if (!std::exchange(_claimStarted, true)) lowerToast([this] { animateOut(); });
    });
}

void Received::showThings() {
    if (!inOneRow()) {
        for (MLDisplay* grid : grids()) _intro.join(tween::fadeTo(grid->object(), 1, 0.7));
        return;
    }
    _grid2->object().get<CanvasGroup>()->setAlpha(1);
    for (Object* thing : _grid2->object().children()) {
        auto* found = thing->get<CanvasGroup>();
        CanvasGroup& group = found ? *found : thing->add<CanvasGroup>();
        group.setAlpha(0);
        thing->setScale(0);
        _intro.join(tween::fadeTo(group, 1, 0.5)).join(tween::scaleTo(thing, 1, 0.5).ease(Ease::OutBack));
    }
}

// Banner and button also fade, since on a tall screen their ways end within it.
Sequence& Received::slide(Sequence& sequence, float bannerY, float buttonY, float alpha, double seconds) {
    Sequence both;
    for (auto [group, y] : {std::pair{_banner.get(), bannerY}, {_claimButtonGroup.get(), buttonY}})
        if (group)
            both.insert(0, tween::moveYTo(group->object(), y, seconds).ease(easeOut()))
                .insert(0, tween::fadeTo(group, alpha, seconds / 3));
    return sequence.append(both);
}

// Flying

void Received::animateOut() {
    if (closing()) return;
    _claimStarted = true;
    _introDue.stop();
    _intro.kill();
    onLeaving();
    fadeWhatClosesNext();
    Sequence stage(this);
    slide(stage, 312, -375, 0, 1).join(tween::fadeTo(_burst.get(), 0, 0.5));
    if (!_fairyGodMotherExitAnimation.empty() && _fairyGodMother)
        Sequence(this)
            .append(_fairyGodMother->play(_fairyGodMotherExitAnimation))
            .join(tween::moveTo(_fairyGodMotherTransform, {210, -300}, 0.6).ease(Ease::InQuad))
            .call([this] { _fairyGodMother->object().setActive(false); });
    _atoB ? fly() : tryDone();
}

// With the carousel, if it is still a page of one: that closes with it.
void Received::fadeWhatClosesNext() {
    if (!_closesNext) return;
    Object* holder = _closesNext->object().parent();
    auto* around = holder ? holder->getAbove<MonoModal>() : nullptr;
    tween::fadeTo((around ? around : _closesNext.get())->rootCanvasGroup(), 0, 0.5);
}

void Received::fly() {
    holdBackPayout();
    SoundPlayer::PlaySoundClip(_collectionSound);
    if (_popCircles) _popCircles->play("medium");

    // The end waits for all flights, and for the counters: a thing that never flies is there at once.
    auto landing = std::make_shared<Threader>(1, whileAlive(this, [this] { tryDone(); }));
    for (ChickletMLToken2* thing : _rows->getAllBelow<ChickletMLToken2>()) {
        if (thing->atobed()) continue;
        landing->claim();
        thing->atob({.callback = [landing] { landing->release(); }, .disableOrigin = true, .centerBurst = true});
    }
    Sequence(this).wait(1.1).call([this, landing] {
        if (_purseRises) _purseRises();
        if (_toast) _toast->updateInventory();
        landing->release();
    });
    Sequence(this).wait(0.15).append(tween::fadeTo(*_rows, 0, 0.4));  // the empty slots
}
