/*
 * Shows the points within the current step of a track and plays the passing of a step.
 * handleMilestoneProgress() compares the track's next target with the one last shown: if they
 * agree the numbers move, otherwise levelUp() plays a sequence that ends in showPoints(). While
 * that sequence runs, further calls are ignored, and its end catches up with what they would have
 * shown.
 */
#include "features/passes/bingopass/bingo_pass_header.hpp"

#include "base/text/format.hpp"
#include "common/audio/sound_player.hpp"
#include "engine/motion/move.hpp"
#include "engine/particles/particles.hpp"
#include "engine/scene/object.hpp"
#include "fx/text/polishing_text_tween.hpp"

const ClassInfo BingoPassHeader::info("BingoPassHeader", &Component::info, makes<BingoPassHeader>(),
                                      {field("_passPointBar", &BingoPassHeader::_passPointBar),
                                       field("_passPointText", &BingoPassHeader::_passPointText),
                                       field("_passLevelText", &BingoPassHeader::_passLevelText),
                                       field("_levelUpBadge", &BingoPassHeader::_levelUpBadge),
                                       field("_levelUpParticles", &BingoPassHeader::_levelUpParticles),
                                       field("_levelUpSfx", &BingoPassHeader::_levelUpSfx)});

void BingoPassHeader::init(RewardMilestonesPtr track) {
    _track = std::move(track);
    _passPointBar->init(_track, -1, false);
    _passLevelText->init(_track, false);
    _passLevelText->handleProgress();
    showPoints();
}

// With targets 100 and 250 and 80 points, _lastNext is 100. At 120 points the next target is 250,
// so the step was passed and levelUp() runs.
void BingoPassHeader::handleMilestoneProgress() {
    if (_levelUp.active()) return;  // it ends with the newest numbers
    _track->getNextTarget(Milestone::BasedOn::CurrentProgress).value_or(0) == _lastNext ? showPoints() : levelUp();
}

// Points are shown relative to the previous target: at 120 between 100 and 250, the text reads 20
// / 150. After the last target there is no next one, and the text is hidden.
void BingoPassHeader::showPoints() {
    int32_t previous = _track->getPreviousTarget(Milestone::BasedOn::CurrentProgress).value_or(0);
    _lastNext = _track->getNextTarget(Milestone::BasedOn::CurrentProgress).value_or(0);
    _lastTotal = _lastNext - previous;
    _passPointBar->handleProgress();
    _passPointText->object().setActive(_lastNext != 0);
    if (_lastNext == 0) return;
    _passPointText->setText("", " / " + Format::grouped(_lastTotal));
    _passPointText->setValue(_track->getItemCount() - previous, 0.25, {});
}

void BingoPassHeader::levelUp() {
    int32_t next = _track->getNextTarget(Milestone::BasedOn::CurrentProgress).value_or(0);
    onLevelUp();
    // Counts up to the old step's total, since _lastTotal still belongs to the step just passed;
    // showPoints() replaces it at the end.
    _passPointText->setValue(_lastTotal, 0.25, {});
    _passPointBar->animateToFull({});
    _levelUp = Sequence(this);
    _levelUp.wait(0.5)
        .append(tween::scaleTo(_levelUpBadge, 1.5f, 0.25))
        .call([this] {
            _passLevelText->handleProgress();
            _levelUpParticles->play();
            SoundPlayer::PlaySoundClip(_levelUpSfx);
        })
        .wait(0.25)
        .append(tween::scaleTo(_levelUpBadge, 1, 0.25))
        .call([this, reached = next] {
            // The next target is asked for again, because points may have landed during the
            // sequence.
            bool isLast = !_track->getNextTarget(Milestone::BasedOn::CurrentProgress);
            if (!isLast) _passPointBar->resetFill({});  // else it stays full
            _passLevelText->handleProgress();
            showPoints();
            // If the target moved on from 250 to 400 during the sequence, listeners hear of that
            // step too, without a second animation.
            if (_lastNext != reached) onLevelUp();  // more points have landed meanwhile
        });
}
