/*
 * Plays the reveal of one card's score as a single sequence, _reveal, with two courses. Without a
 * bingo the final score simply grows into view. With bingos their word and points grow beside the
 * old score, slide into it and fade, and then the score changes to the new one. resetAnim() undoes
 * an earlier run, setupAnim() stores the numbers that animatePoints() reads, and both courses
 * finish in end(), which hands on the callback.
 */
#include "room/celebration/animate_raw_card_points.hpp"

#include "base/text/format.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "framework/root/game.hpp"
#include "fx/text/polishing_text_tween.hpp"

using Reveal = AnimateRawCardPoints;

// BINGO_ is registered as _BINGO. C++ reserves names that begin with an underscore and a capital,
// so the two spellings differ.
const ClassInfo Reveal::info("AnimateRawCardPoints", &Component::info, makes<Reveal>(),
                             {field("_BINGO", &Reveal::BINGO_), field("_container", &Reveal::_container),
                              field("_trophy", &Reveal::_trophy), field("_cardScore", &Reveal::_cardScore),
                              field("_bingoPoints", &Reveal::_bingoPoints),
                              field("_noBingoScore", &Reveal::_noBingoScore), field("_single", &Reveal::_single),
                              field("_double", &Reveal::_double), field("_triple", &Reveal::_triple),
                              field("_quadruple", &Reveal::_quadruple), field("_quintuple", &Reveal::_quintuple),
                              field("_sextuple", &Reveal::_sextuple), field("_easeInOut", &Reveal::_easeInOut)});

void Reveal::resetAnim() {
    if (!BINGO_ || !_container || !_trophy || !_cardScore || !_bingoPoints || !_noBingoScore)
        throw GameError(object().path() + " lacks a part of its reveal");
    _reveal.rewind().kill();  // what has flown into the score is back in its place
    if (animatedType) animatedType->object().setActive(false);
    for (Object* part : {BINGO_.get(), _container.get(), _trophy.get(), &_cardScore->object(), &_bingoPoints->object(),
                         &_noBingoScore->object()})
        part->setScale(0);
    // The old loop never ends by itself and has to be killed before another takes the trophy.
    // Starting from 10 gives an even swing between 10 and -10 degrees, wherever the last one
    // stopped.
    _rocking.kill();
    _trophy->setRotation(10);
    _rocking = tween::turnTo(_trophy, -10, 0.5).loops(-1, Loop::Yoyo);
}

Label* Reveal::setupAnim(float prevScore, float afterScore, int32_t bingoCount, int32_t bingoXp) {
    _prevScore = prevScore;
    _afterScore = afterScore;
    _bingoCount = bingoCount;
    _bingoPoints->setText("+" + Format::grouped(bingoXp));
    // The caller gets the label that will show the final score, which depends on the course that
    // animatePoints() takes.
    if (bingoCount != 0) return _cardScore->textMesh();
    _noBingoScore->setText(Format::grouped(afterScore));
    return _noBingoScore.get();
}

// Beyond six there is no word.
Label* Reveal::wordFor(int32_t bingoCount) const {
    const std::array words{_single, _double, _triple, _quadruple, _quintuple, _sextuple};
    return bingoCount >= 1 && bingoCount <= 6 ? words[static_cast<size_t>(bingoCount - 1)].get() : nullptr;
}

void Reveal::animatePoints(Action callback) {
    _callback = std::move(callback);
    _cardScore->setValue(_prevScore);
    _reveal = Sequence(this);
    // A finished reveal must stay, because resetAnim() rewinds it to bring the moved labels back.
    _reveal.keepAlive();
    if (_bingoCount < 1)
        revealWithoutBingo();
    else
        revealBingo();
}

// The parts grow side by side, so this takes 0.9 s for one part or for several.
Sequence Reveal::grow(std::initializer_list<Object*> parts, float scale) const {
    Sequence all;
    for (Object* part : parts)
        all.join(tween::scaleTo(part, scale, 0.9).ease(AnimationCurveLibrary::GetCurve(_easeInOut)));
    return all;
}

void Reveal::revealWithoutBingo() {
    _reveal.append(tween::scaleTo(object(), 1, 0.9))
        .join(grow({&_noBingoScore->object(), _trophy.get(), _container.get()}))
        .call([this] { end(); });
}

// The parts grow for 0.9 s and rest for 1.5 s, the labels merge for 0.7 s, and the score starts to
// change at 3.1 s.
void Reveal::revealBingo() {
    animatedType = wordFor(_bingoCount);
    if (animatedType) animatedType->object().setActive(true);
    _reveal.append(grow({BINGO_.get()}, 0.7f))
        .join(grow({_container.get(), &_cardScore->object(), &_bingoPoints->object(), _trophy.get()}))
        .wait(1.5);
    Sequence merge;
    // Beyond six bingos animatedType is null and the points travel alone. The target is the
    // score's local position, so the labels need the same parent space as the score. They fade in
    // 0.65 s, just before they arrive.
    for (const Ref<Label>& label : {animatedType, _bingoPoints})
        if (label)
            merge.join(tween::moveLocalTo(label->object(), _cardScore->object().localPosition(), 0.7))
                .join(tween::fadeTo(label, 0, 0.65));
    _reveal.append(merge).call(
        [this] { _cardScore->setValue(_afterScore, 0.25, whileAlive(this, [this] { end(); })); });
}

void Reveal::end() {
    // The exchange empties _callback, so one call of animatePoints() cannot report its end twice.
    if (_callback) Game::DelayedCallback(std::exchange(_callback, {}), 0.7);
}
