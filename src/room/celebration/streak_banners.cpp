/*
 * Drives two displays that go with bingos: a running total of points, and a banner whose motion
 * grows richer with the number of bonus bingos. The total adds a payout read from the settings for
 * each bingo and hands the sum to its text. The banner's factory sets its texts, lays it over the
 * card and starts the endless loops. One sequence then brings the parts in, holds them, shrinks
 * them and destroys the object before calling back.
 */
#include "room/celebration/streak_banners.hpp"

#include "base/text/format.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "fx/text/polishing_text_tween.hpp"
#include "room/card/in_round.hpp"

using Embers = SharedBingoStreakFireCardDisplay;
using Bonus = SharedBonusBingos;

const ClassInfo Embers::info("SharedBingoStreakFireCardDisplay", &Component::info, makes<Embers>(),
                             {field("_contentParent", &Embers::_contentParent),
                              field("_pointsText", &Embers::_pointsText)},
                             {method("addBingo", &Embers::addBingo)});
const ClassInfo Bonus::info("SharedBonusBingos", &Component::info, makes<Bonus>(),
                            {field("_lamp", &Bonus::_lamp), field("_crown", &Bonus::_crown),
                             field("_burstA", &Bonus::_burstA), field("_burstB", &Bonus::_burstB),
                             field("_bingoSprite", &Bonus::_bingoSprite), field("_whiteRing", &Bonus::_whiteRing),
                             field("_bonusText", &Bonus::_bonusText), field("_multipleText", &Bonus::_multipleText),
                             field("_cloudsSet", &Bonus::_cloudsSet), field("_sparkles", &Bonus::_sparkles),
                             field("_burstSparkleSet", &Bonus::_burstSparkleSet),
                             field("_burstSparkles", &Bonus::_burstSparkles),
                             field("_fontMaterials", &Bonus::_fontMaterials),
                             field("_bounceIntro", &Bonus::_bounceIntro), field("_bounceOutro", &Bonus::_bounceOutro)});

// Ember cards

Embers* Embers::Make() {
    return Helpers::Create<Embers>("shared/SharedBingoStreakFireCardDisplay");
}

void Embers::addBingo() {
    // The payout is looked up anew for each bingo, and the cast cuts its target to a whole number.
    // Without a payout the total stays as it was.
    if (TabulonMLPtr payout = Helpers::settingZML(Constants::Settings::BingoStreakFireCardPayout, 1))
        _totalPoints += static_cast<int32_t>(payout->target());
    updateScore(_totalPoints);
}

void Embers::updateScore(int32_t value) {
    if (_pointsText) _pointsText->setValue(value, 0.25, {});
}

// Bonus bingos

Bonus* Bonus::Make(int32_t bonusCount, Object* parent, Action callback) {
    auto* banner = Helpers::Create<Bonus>("shared/sharedBonusBingos");
    // If the template can't be created the callback runs at once, so a caller that waits for it
    // still goes on; the returned pointer is then null.
    if (banner)
        banner->make(bonusCount, parent, std::move(callback));
    else if (callback)
        callback();
    return banner;
}

void Bonus::make(int32_t bonusCount, Object* parent, Action callback) {
    if (_multipleText) {
        // Two bingos take the first material, three the second, and larger counts stay on the
        // last: with three materials, 7 gives min(5, 2) = 2. A count of 1 must be kept out, since
        // -1 as a size_t is huge and would pick the last one.
        if (bonusCount > 1 && !_fontMaterials.empty())
            _multipleText->setFontMaterial(
                _fontMaterials[std::min(static_cast<size_t>(bonusCount - 2), _fontMaterials.size() - 1)]);
        _multipleText->setText("x" + Format::grouped(bonusCount));
    }
    if (_burstB) _burstB->setActive(bonusCount > 2);
    inRound::coverCard(object(), parent);
    startLoops(bonusCount);
    Sequence(this)
        .append(comeIn(bonusCount))
        .wait(0.5)
        .append(tween::scaleTo(_lamp, 0, 0.6).ease(_bounceOutro))
        .join(tween::scaleTo(object(), 0, 0.5).delay(0.2))
        .onComplete([this, callback = std::move(callback)] {
            // The banner is given up before the callback runs, so the callback must not rely on
            // it.
            object().destroy();
            if (callback) callback();
        });
}

void Bonus::startLoops(int32_t bonusCount) {
    Sequence twinkling(this);
    // The sparkles take turns, 0.8 seconds each, so five of them make a round of 4 seconds before
    // the loop starts over.
    for (const Ref<Object>& sparkle : _sparkles)
        twinkling.append(tween::scaleTo(sparkle, 1.2f, 0.4)).append(tween::scaleTo(sparkle, 0, 0.4));
    twinkling.loops(-1);
    tween::turnBy(_bonusText, -3, 0.1).loops(-1, Loop::Yoyo);
    if (bonusCount > 1) tween::turnBy(object(), -2, 0.3).loops(-1, Loop::Yoyo);
    // The squash is relative to the scale the banner has at this moment, which is why the loops
    // start after it was laid over the card.
    if (bonusCount > 3) tween::scaleTo(object(), object().scale() * Vec2{0.97f, 1.03f}, 0.08).loops(-1, Loop::Yoyo);
}

Tween Bonus::bounceIn(const Ref<Object>& part, double seconds, float scale) const {
    return tween::scaleTo(part, scale, seconds).ease(_bounceIntro);
}

Sequence Bonus::comeIn(int32_t bonusCount) {
    // Inserted times count from the start of the sequence, so the parts overlap. A single bingo is
    // in after 1.0 seconds, two or three after 0.7 + 1 = 1.7 with the multiple text, and more than
    // three after 0.9 + 0.9 = 1.8, when the crown has landed.
    Sequence in;
    in.append(bounceIn(_bingoSprite, 0.8))
        .insert(0.1, bounceIn(_cloudsSet, 0.7))
        .insert(0.1, bounceIn(_burstA, 0.7))
        .insert(0.1, bounceIn(_burstB, 0.7))
        .insert(0.3, bounceIn(_lamp, 0.7))
        .insert(0.4, bounceIn(_bonusText, 0.6));
    if (bonusCount > 1 && _multipleText) in.insert(0.7, bounceIn(&_multipleText->object(), 1));
    if (bonusCount <= 3) return in;

    in.insert(0.4, bounceIn(_burstSparkleSet, 0.5, 1.2f));
    for (const Ref<Image>& sparkle : _burstSparkles)
        in.insert(0.5, tween::fadeTo(sparkle, 1, 0.5)).insert(0.9, tween::scaleTo(sparkle->object(), 0, 0.5));
    if (_whiteRing)
        in.insert(0.6, tween::scaleTo(_whiteRing->object(), 1.4f, 0.6)).insert(1.1, tween::fadeTo(_whiteRing, 0, 0.4));
    return in.insert(0.9, tween::turnBy(_crown, -360, 0.7)).insert(0.9, bounceIn(_crown, 0.9));
}
