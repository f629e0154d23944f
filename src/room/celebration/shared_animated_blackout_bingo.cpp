/*
 * Puts a banner over a full card, plays the state that fits the number of full cards so far, and
 * removes the banner afterwards. make() picks one index for both state and label, sets the text a
 * quarter of a second later, and enters the state, which hands afterBingoAnimation() to its
 * animation. The story version overrides the two hooks: setPointsText() shows ink and remembers
 * the amount, and afterBingoAnimation() sends that amount to the counter on a trail before the
 * banner goes.
 */
#include "room/celebration/shared_animated_blackout_bingo.hpp"

#include "base/registry/convert_geometry.hpp"
#include "common/audio/sound_player.hpp"
#include "common/localization/string_localized.hpp"
#include "common/templates/templates.hpp"
#include "engine/draw/image.hpp"
#include "engine/text/label.hpp"
#include "framework/canvas/canvas_manager.hpp"
#include "fx/text/polishing_text_tween.hpp"
#include "fx/trails/particle_trail.hpp"
#include "room/card/in_round.hpp"
#include "room/counters/shared_currency_counter.hpp"

using FullCard = SharedAnimatedBlackoutBingo;
using FullStoryCard = SharedAnimatedBlackoutBingoProgression;

const ClassInfo FullCard::info("SharedAnimatedBlackoutBingo", &MonoAnimStateMachine::info, makes<FullCard>(),
                               {field("_pointsCount", &FullCard::_pointsCount),
                                field("_bingoSound", &FullCard::_bingoSound)});
const ClassInfo FullStoryCard::info("SharedAnimatedBlackoutBingoProgression", &FullCard::info, makes<FullStoryCard>(),
                                    {field("_magicInkCollectedText", &FullStoryCard::_magicInkCollectedText),
                                     field("_inkImages", &FullStoryCard::_inkImages),
                                     field("_boostColors", &FullStoryCard::_boostColors)});

// The states below add nothing of their own: each asks for the "blackout" animation, and only
// their types tell them apart.
class FullCard::ParentState : public StateOf<FullCard> {
    void enter() override {
        _m->runStateAnim("blackout", [this] { _m->afterBingoAnimation(); });
    }
};
class FullCard::StateDefault : public ParentState {};
class FullCard::StateBingo2 : public ParentState {};
class FullCard::StateBingo3 : public ParentState {};
class FullCard::StateBingo4 : public ParentState {};

FullCard* FullCard::Make(int32_t blackoutNum, Object* parent, int32_t bingoPoints, const Text& path) {
    auto* banner = Helpers::Create<FullCard>(path);
    if (banner) banner->make(blackoutNum, parent, bingoPoints);
    return banner;
}

void FullCard::make(int32_t blackoutNum, Object* parent, int32_t bingoPoints) {
    const std::array states{StateClass::of<StateDefault>(), StateClass::of<StateBingo2>(),
                            StateClass::of<StateBingo3>(), StateClass::of<StateBingo4>()};
    // Numbers 2, 3 and 4 give index 1, 2 and 3. Anything else, a fifth full card included, plays
    // as the first.
    _blackoutCountIndex = blackoutNum >= 2 && blackoutNum <= 4 ? static_cast<size_t>(blackoutNum - 1) : 0;
    inRound::coverCard(object(), parent);
    if (_bingoSound) SoundPlayer::PlaySoundClip(_bingoSound, {.force = true});
    // An index beyond the authored labels leaves the banner without text; sound and animation
    // still play.
    if (_blackoutCountIndex < _pointsCount.size())
        afterSeconds(0.25, [this, bingoPoints] { setPointsText(*_pointsCount[_blackoutCountIndex], bingoPoints); });
    toState(states[_blackoutCountIndex]);
}

void FullCard::setPointsText(PolishingTextTween& label, int32_t bingoPoints) {
    label.setValue(bingoPoints, PolishingTextTween::AnimationMode::Always, {}, 0.25);
}

// In a story

Colour FullStoryCard::boostColour() const {
    // Levels count from 1. A level of 0 becomes -1 and, as size_t, a huge number, so it fails the
    // range check and gives white like any level without a colour.
    auto level = static_cast<size_t>(inRound::boostLevel() - 1);
    return level < _boostColors.size() ? _boostColors[level] : Colour::white;
}

Image* FullStoryCard::inkImage() const {
    return _blackoutCountIndex < _inkImages.size() ? _inkImages[_blackoutCountIndex].get() : nullptr;
}

// The points passed in are ignored, since the amount comes from the room's payout.
// afterBingoAnimation() reads _inkAmount, so this has to run before the animation ends.
void FullStoryCard::setPointsText(PolishingTextTween& label, int32_t) {
    _inkAmount = static_cast<int32_t>(inRound::payout("payout_blackout_per_card", 1));
    label.overrideText(StringLocalized(_magicInkCollectedText, {_inkAmount}).value());
    if (label.textMesh()) label.textMesh()->setColour(boostColour());
    if (Image* ink = inkImage()) ink->object().setActive(true);
}

void FullStoryCard::afterBingoAnimation() {
    // The amount is copied because the banner is destroyed before the trail arrives. The counter
    // is looked up on arrival for the same reason: it may have gone by then.
    auto arrived = [ink = _inkAmount] {
        SharedCurrencyCounter* counter = inRound::counter();
        if (!counter) return;
        counter->collectionPulse(1);
        counter->incrementText(ink);
    };
    // The counter is raised by the trail's arrival alone, so without a target nothing is added
    // here. The trail starts at the ink image, or at the banner if the index has none.
    if (Object* target = inRound::counterTarget()) {
        AbstractParticleTrail::Start start((inkImage() ? inkImage()->object() : object()).worldPosition(),
                                           CanvasManager::GetLayer(CanvasManager::Layer::TopMost));
        if (auto* trail = SharedParticleTrailBingoRoom::Make(start, target, boostColour(), true, arrived))
            trail->animateTrail(0.5);
    }
    // Must come last: it destroys the object whose position and colours are read above.
    FullCard::afterBingoAnimation();
}
