/*
 * Shouts a bingo: a skeleton animation with the points on one of its bones, while dusk falls over
 * the card, and ink flying to the counter where that is authored. initBingoSequence() has to run
 * first, as it checks the parts that show() uses and puts them to rest. The two play methods
 * choose clip and backdrop, let show() build the common course, and add a request to end the game.
 * They return the sequence, which the caller places in its own. The points label is lent to the
 * bone during the shout and goes back to its base parent afterwards.
 */
#include "room/celebration/shared_bingo_skeleton_sequence.hpp"

#include "base/registry/convert_geometry.hpp"
#include "base/text/format.hpp"
#include "bingo/caller/ball.hpp"
#include "bingo/flow/bingo_ender.hpp"
#include "common/audio/sound_player.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "framework/screens/context.hpp"
#include "fx/skeleton/animation_sequence_skeleton.hpp"
#include "fx/trails/particle_trail.hpp"
#include "fx/tween/sequence_extensions.hpp"
#include "room/card/in_round.hpp"
#include "room/counters/shared_currency_counter.hpp"

using Shout = SharedBingoSkeletonSequence;

const ClassInfo Shout::info("SharedBingoSkeletonSequence", &Component::info, makes<Shout>(),
                            {field("_skeleton", &Shout::_skeleton),
                             field("_stage", &Shout::_stage),
                             field("_bingoBackdrop", &Shout::_bingoBackdrop),
                             field("_bingoBackdropNoHeader", &Shout::_bingoBackdropNoHeader),
                             field("_blackoutBackdrop", &Shout::_blackoutBackdrop),
                             field("_blackoutBackdropNoHeader", &Shout::_blackoutBackdropNoHeader),
                             field("_duskColour", &Shout::_duskColour),
                             field("_pointsText", &Shout::_pointsText),
                             field("_pointsFollowBone", &Shout::_pointsFollowBone),
                             field("_pointsBaseParent", &Shout::_pointsBaseParent),
                             field("_pointsIcon", &Shout::_pointsIcon),
                             field("_inkStartDefaultParent", &Shout::_inkStartDefaultParent),
                             field("_singleBingoClip", &Shout::_singleBingoClip),
                             field("_doubleBingoClip", &Shout::_doubleBingoClip),
                             field("_tripleBingoClip", &Shout::_tripleBingoClip),
                             field("_quadrupleBingoClip", &Shout::_quadrupleBingoClip),
                             field("_quintupleBingoClip", &Shout::_quintupleBingoClip),
                             field("_blackoutClip", &Shout::_blackoutClip),
                             field("_trailSound", &Shout::_trailSound),
                             field("_cometTrail", &Shout::_cometTrail),
                             field("_bubbleTrail", &Shout::_bubbleTrail),
                             field("_trailColour", &Shout::_trailColour),
                             field("_startHandle", &Shout::_startHandle),
                             field("_endHandle", &Shout::_endHandle),
                             field("_textScaleUpDuration", &Shout::_textScaleUpDuration),
                             field("_textScaleOutInsertPoint", &Shout::_textScaleOutInsertPoint),
                             field("_blackoutBackdropFadeDuration", &Shout::_blackoutBackdropFadeDuration),
                             field("_bingoBackdropFadeDuration", &Shout::_bingoBackdropFadeDuration),
                             field("_flashDuration", &Shout::_flashDuration),
                             field("_trailDuration", &Shout::_trailDuration),
                             field("_trailInsertPoint", &Shout::_trailInsertPoint)});

namespace {
// Dusk colours what it falls on, 0 to 1. Lying over it, it would fill half of the screen once more on four cards.
void setDusk(CanvasGroup& backdrop, const Colour& colour, float amount) {
    // The amount scales the colour's own alpha: with an alpha of 0.6, half dusk is an overlay of
    // 0.3.
    backdrop.setOverlay(colour.withAlpha(colour.a * amount));
}

// Looks the ender up when the step runs, not when the sequence is built, and does nothing if there
// is none.
Action askForEnd(bool checkBlackOut) {
    return [checkBlackOut] {
        if (auto* ender = Context::Get<BingoEnder>()) ender->endGameFromBingos(checkBlackOut);
    };
}
}  // namespace

void Shout::initBingoSequence() {
    if (!_skeleton || !_stage) throw GameError(object().path() + " has no word to shout");
    for (const auto& backdrop : {_bingoBackdrop, _bingoBackdropNoHeader, _blackoutBackdrop, _blackoutBackdropNoHeader})
        if (backdrop) setDusk(*backdrop, _duskColour, 0);
    // Also empties the text, which a shout with 0 points relies on to show no number.
    setPointsTextToBasePosition();
    _stage->object().setActive(false);
}

void Shout::placeAboveRow(int row) {
    // The share runs from half the height for row 0 downwards. On a side of 5, row 2 gives 0.5 -
    // 0.4 = 0.1. The cast matters: dividing whole numbers would give 0 for each row on the board.
    float share = 0.5f - static_cast<float>(row) / bingo::side;
    _stage->object().setAnchoredPosition({0, share * object().height()});
}

SoundClipPtr Shout::getBingoTierAnimationSound(int32_t bingoCount) const {
    const std::array clips{_singleBingoClip, _doubleBingoClip, _tripleBingoClip, _quadrupleBingoClip,
                           _quintupleBingoClip};
    // Null is a valid answer, for a count outside 1 to 5 as for a clip that is not authored; the
    // caller has to check.
    return bingoCount >= 1 && bingoCount <= 5 ? clips[static_cast<size_t>(bingoCount - 1)] : nullptr;
}

Sequence Shout::playBingoAnim(int32_t bingoCount, int32_t bingoPoints, bool headerActive) {
    constexpr std::array clips{Single, Double, Triple, Quadruple, Quintuple};
    // Counts outside 1 to 5 shout the single bingo, so there is a word in any case.
    const char* clip = bingoCount >= 1 && bingoCount <= 5 ? clips[static_cast<size_t>(bingoCount - 1)] : Single;
    Sequence bingo =
        show(clip, bingoPoints, headerActive ? _bingoBackdrop : _bingoBackdropNoHeader, _bingoBackdropFadeDuration);
    // Where ink is sent, the number shrinks away during the shout. setPointsTextToParent() sets
    // the scale back to 1 for the next one.
    if (_inkStartDefaultParent && _pointsText)
        bingo.insert(_textScaleOutInsertPoint, tween::scaleTo(_pointsText->object(), 0, _textScaleUpDuration));
    // Comes after the steps of show(), so the stage is already asleep when the end is asked for.
    return bingo.call(askForEnd(false));
}

Sequence Shout::playBlackoutBingoAnimation(int32_t bingoPoints, bool headerActive) {
    Sequence blackout = show(Blackout, bingoPoints, headerActive ? _blackoutBackdrop : _blackoutBackdropNoHeader,
                             _blackoutBackdropFadeDuration);
    if (_blackoutClip) TweenSequenceExtensions::InsertSound(blackout, 0, _blackoutClip, {.force = true});
    return blackout.call(askForEnd(true));
}

Sequence Shout::show(const Text& clip, int32_t points, const Ref<CanvasGroup>& backdrop, double fade) {
    // It wakes unseen, so that its letters have found their joints when it begins.
    _stage->setAlpha(0);
    // This happens while the sequence is being built, not when it plays. The stage is therefore
    // awake at alpha 0 until the first step below makes it visible.
    _stage->object().setActive(true);
    Sequence show(this);
    // Dusk and clip begin together, and the Empty clip waits for both. Only after dusk has lifted
    // does the label go home and the stage sleep, ready for another shout.
    show.call([this, points] {
            _stage->setAlpha(1);
            setPointsTextToParent(points);
        })
        .append(fallDusk(backdrop, 1, fade))
        .join(_skeleton->play(clip))
        .append(_skeleton->play(Empty))
        .append(fallDusk(backdrop, 0, fade))
        .call([this] {
            setPointsTextToBasePosition();
            _stage->object().setActive(false);
        });
    if (_inkStartDefaultParent) show.insertCall(_trailInsertPoint, [this, points] { sendInk(points); });
    return show;
}

Tween Shout::fallDusk(const Ref<CanvasGroup>& backdrop, float amount, double seconds) const {
    // The inverse of setDusk(): an overlay of 0.3 under a dusk alpha of 0.6 reads as 0.5. The
    // tween thus starts from the shade that is there. It needs a dusk colour whose alpha is not 0.
    auto now = [backdrop, this] { return backdrop->overlay().a / _duskColour.a; };
    auto set = [backdrop, this](float shade) { setDusk(*backdrop, _duskColour, shade); };
    return tween::to(backdrop.get(), now, set, amount, seconds);
}

// The points

void Shout::setPointsTextToParent(int32_t points) {
    if (!_pointsText || !_pointsFollowBone || points == 0) return;  // they came with the bingo before
    Object& label = _pointsText->object();
    // The new parent comes first, because scale and position below are meant relative to the bone.
    label.setParent(_pointsFollowBone.get());
    label.setScale(1);
    _pointsText->setText("+" + Format::grouped(points));
    float icon = _pointsIcon ? _pointsIcon->width() : 0;
    // Centres number and icon on the bone as one. With a text 100 wide and an icon of 40, the
    // label moves to -20 and spans -70 to 30. The icon, 70 from the label's middle, lies at 50 and
    // spans 30 to 70.
    label.setLocalPosition({-icon / 2, 0});
    if (!_pointsIcon) return;
    _pointsIcon->setActive(true);
    // preferredSize() depends on the text, so the text has to be set before the icon is placed.
    _pointsIcon->setAnchoredPosition({(_pointsText->preferredSize().x + icon) / 2, 0});
}

void Shout::setPointsTextToBasePosition() {
    if (!_pointsText) return;
    _pointsText->object().setParent(_pointsBaseParent.get());
    _pointsText->setText({});
}

void Shout::sendInk(int32_t points) {
    SharedCurrencyCounter* counter = inRound::counter();
    if (!counter) return;
    // In this phase the counter takes the points at once, with no trail, sound or flash from here.
    if (inRound::additionalDaubs()) return counter->incrementProgressionAddiondlDaubs(points);

    AbstractParticleTrail::Start start(_inkStartDefaultParent->worldPosition(),
                                       CanvasManager::GetLayer(CanvasManager::Layer::TopMost));
    // The flight belongs to the counter, not to this word, because its last step works on the
    // counter.
    Sequence flight(counter);
    for (const TemplateRef& kind : {_cometTrail, _bubbleTrail}) {
        // Holds the template while its prototype is in use. A kind that is not authored is
        // skipped.
        std::shared_ptr<const Template> look = kind.get();
        if (!look) continue;
        auto* trail = SharedParticleTrailBezier::Make(start, inRound::counterTarget(), _trailColour, _startHandle,
                                                      _endHandle, {}, &look->prototype());
        if (trail) flight.join(trail->animateTrail(_trailDuration));
    }
    if (_trailSound) SoundPlayer::PlaySoundClip(_trailSound);
    // Runs when the joined trails are through. If no trail was made the flight is empty, and the
    // counter still gets its points. The flash duration is copied, so the step needs nothing from
    // this object.
    flight.call([counter, points, flash = _flashDuration] {
        counter->playLinearBackgroundFlash(flash);
        counter->playOnHitSkeleton();
        counter->incrementProgression(points);
    });
}
