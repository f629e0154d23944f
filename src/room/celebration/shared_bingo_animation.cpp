/*
 * Bursts a picture and a word out over a card and then destroys itself. make() shrinks the parts
 * to nothing, fills in text and picture, and runs three sequences side by side: clouds coming in,
 * the word with the clouds' departure, and the sparkles. Nearly all times are multiples of _step,
 * so that one value sets the pace, with some fixed seconds for the stretch in between.
 */
#include "room/celebration/shared_bingo_animation.hpp"

#include "common/content/content_slot.hpp"
#include "common/templates/templates.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "room/card/in_round.hpp"

using Burst = SharedBingoAnimation;

const ClassInfo Burst::info("SharedBingoAnimation", &Component::info, makes<Burst>(),
                            {field("_clouds", &Burst::_clouds), field("_sparkles", &Burst::_sparkles),
                             field("_instantWin", &Burst::_instantWin),
                             field("_instantWinText", &Burst::_instantWinText),
                             field("_bingoSprite", &Burst::_bingoSprite), field("_winText", &Burst::_winText),
                             field("_step", &Burst::_step)});

Burst* Burst::Make(Object* parent, bool headerVisible, const Text& bingoText, const Text& spritePath) {
    auto* burst = Helpers::Create<Burst>("shared/SharedBingoAnimation");
    if (burst) burst->make(parent, headerVisible, bingoText, spritePath);
    return burst;
}

void Burst::make(Object* parent, bool headerVisible, const Text& bingoText, const Text& spritePath) {
    // The parts have to start at scale 0, since the sequences only scale them towards their sizes.
    for (const auto& parts : {_clouds, _sparkles, {_instantWin, _instantWinText}})
        for (const Ref<Object>& part : parts)
            if (part) part->setScale(0);
    if (_winText) _winText->setText(bingoText);
    Helpers::SetContent(_bingoSprite.get(), spritePath);
    inRound::coverCard(object(), parent, headerVisible ? 76 : -76);
    // The object goes when the longest of the three is over. With sparkles that is 8 * _step + 3
    // seconds, 5.4 at the default step of 0.3.
    Sequence(this).join(cloudsIn()).join(animateWord()).join(animateSparkles()).onComplete([this] {
        object().destroy();
    });
}

Sequence Burst::scaleWord(float scale, double seconds) {
    return Sequence()
        .append(tween::scaleTo(_instantWin, scale, seconds))
        .join(tween::scaleTo(_instantWinText, scale, seconds));
}

// Picture and word get a sequence each, so they tilt together. These run apart from animateWord()
// and add nothing to its length.
void Burst::wobble() {
    for (const Ref<Object>& part : {_instantWin, _instantWinText})
        Sequence(this).append(tween::turnTo(part, 15, _step)).append(tween::turnTo(part, 0, _step));
}

Sequence Burst::animateWord() {
    double half = _step / 2;
    Sequence word;
    word.wait(half).call([this] { wobble(); });
    for (float scale : {1.f, 1.5f, 1.f, 1.25f, 1.f}) word.append(scaleWord(scale, half));
    // The two moves cancel out, so the parts end at the height where they began.
    for (float rise : {-32.f, 32.f})
        word.append(tween::moveBy(_instantWin, {0, rise}, 0.75).ease(Ease::InOutQuad))
            .join(tween::moveBy(_instantWinText, {0, rise}, 0.75).ease(Ease::InOutQuad));
    // The picture swells half a step before the word does, as the word's own swell opens the
    // departure below.
    word.call([this] { wobble(); }).append(tween::scaleTo(_instantWin, 1.25f, half));

    Sequence leave;
    leave.append(tween::scaleTo(_instantWinText, 1.25f, half))
        .append(scaleWord(1, half))
        .append(scaleWord(1.5f, half))
        .append(scaleWord(0, _step));
    // The join lines the clouds' departure up with the start of leave, the last thing appended.
    // Were the steps of leave appended to word one by one, the clouds would start with the last of
    // them.
    return word.append(leave).join(cloudsOut());
}

Sequence Burst::cloudsIn() {
    Sequence all;
    for (const Ref<Object>& cloud : _clouds) {
        Sequence one;
        one.append(tween::scaleTo(cloud, 1.5f, _step));
        for (float scale : {1.f, 1.25f, 1.f}) one.append(tween::scaleTo(cloud, scale, _step / 2));
        // The turn is inserted at 0 and so runs beneath the scaling. It lasts 3.65 s at the
        // default step, while the scaling is over after 0.75 s.
        all.join(one.insert(0, tween::turnBy(cloud, 360, 5.5 * _step + 2)));
    }
    return all;
}

Sequence Burst::cloudsOut() {
    Sequence all;
    for (const Ref<Object>& cloud : _clouds)
        all.join(Sequence()
                     .append(tween::scaleTo(cloud, 1.25f, _step / 2))
                     .append(tween::scaleTo(cloud, 1, _step / 2))
                     .append(tween::scaleTo(cloud, 1.5f, _step))
                     .append(tween::scaleTo(cloud, 0, _step))
                     .insert(0, tween::turnBy(cloud, 360, 2.5 * _step)));
    return all;
}

Sequence Burst::animateSparkles() {
    Sequence all;
    // Times are absolute here. At the default step a sparkle grows until 0.3 s, shrinks from 5.1 s
    // and is gone at 5.4 s, just when its turn ends.
    for (const Ref<Object>& sparkle : _sparkles)
        all.insert(0, tween::scaleTo(sparkle, 1, _step))
            .insert(0, tween::turnBy(sparkle, 360, 8 * _step + 3))
            .insert(7 * _step + 3, tween::scaleTo(sparkle, 0, _step));
    return all;
}
