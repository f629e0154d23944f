#include "room/banners/shared_multiple_bingos.hpp"

#include "base/text/format.hpp"
#include "bingo/player/active_cards.hpp"
#include "common/localization/string_localized.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "framework/pools/mono_pooler.hpp"
#include "framework/screens/context.hpp"
#include "fx/tween/sequence_extensions.hpp"

const ClassInfo SharedMultipleBingos::info(
    "SharedMultipleBingos", &MonoPoolable::info, makes<SharedMultipleBingos>(),
    {field("_bingoTypes", &SharedMultipleBingos::_bingoTypes),
     field("_bingoTypeFonts", &SharedMultipleBingos::_bingoTypeFonts),
     field("_bingoType", &SharedMultipleBingos::_bingoType), field("_pointsText", &SharedMultipleBingos::_pointsText),
     field("_stars", &SharedMultipleBingos::_stars), field("_starSpriteMap", &SharedMultipleBingos::_starSpriteMap),
     field("_bingo", &SharedMultipleBingos::_bingo), field("_bSparkle", &SharedMultipleBingos::_bSparkle),
     field("_oSparkle", &SharedMultipleBingos::_oSparkle), field("_clouds", &SharedMultipleBingos::_clouds),
     field("_burstOne", &SharedMultipleBingos::_burstOne), field("_burstTwo", &SharedMultipleBingos::_burstTwo),
     field("_confetti", &SharedMultipleBingos::_confetti), field("_crown", &SharedMultipleBingos::_crown),
     field("_instaWin", &SharedMultipleBingos::_instaWin), field("_sparkles", &SharedMultipleBingos::_sparkles),
     field("_bingoSounds", &SharedMultipleBingos::_bingoSounds)});

namespace {
// Growing sets off gently, shrinking arrives so.
Tween swell(Object& object, float scale, double seconds) {
    return tween::scaleTo(object, scale, seconds).ease(Ease::InSine);
}
Tween settle(Object& object, float scale, double seconds) {
    return tween::scaleTo(object, scale, seconds).ease(Ease::OutSine);
}
}  // namespace

SharedMultipleBingos* SharedMultipleBingos::Make(int32_t bingoCount, bool hasInstaWin, Object* parent,
                                                 int32_t bingoPoints) {
    Object* made = MonoPooler::Get("shared/sharedMultipleBingos");
    auto* banner = made ? made->get<SharedMultipleBingos>() : nullptr;
    if (banner) banner->make(bingoCount, hasInstaWin, parent, bingoPoints);
    return banner;
}

void SharedMultipleBingos::make(int32_t bingoCount, bool hasInstaWin, Object* parent, int32_t bingoPoints) {
    _bingoCount = static_cast<size_t>(std::clamp(bingoCount, 1, static_cast<int32_t>(_bingoTypes.size()) + 1));
    setPointsText("+" + Format::grouped(bingoPoints));
    dress(hasInstaWin);

    object().setParent(parent);
    object().setScale(1);
    object().stretch();
    if (auto* cards = Context::Get<ActiveCards>(); cards && cards->cardHolder())
        object().setParent(cards->cardHolder(), Placement::KeepWorld);

    cleanupAnim();
    _bingoSequence =
        Sequence(this)
            .insert(0, animateText(*_bingoType,
                                   _bingoCount <= _bingoSounds.size() ? _bingoSounds[_bingoCount - 1] : nullptr))
            .insert(0, animateText(*_pointsText, nullptr))
            .insert(0, animateWord())
            .insert(0, animateDecor())
            .onComplete([this] {
                afterBingoAnimation();
                returnToPool();
            });
}

void SharedMultipleBingos::onDestroyed() {
    cleanupAnim();
    MonoPoolable::onDestroyed();
}

void SharedMultipleBingos::setPointsText(const Text& text) {
    _pointsText->setText(text);
}

// Every part is set, since the banner may have shown another count before.
void SharedMultipleBingos::dress(bool hasInstaWin) {
    auto prepare = [](Object& part, bool shown) {
        part.setActive(shown);
        part.setScale(0);
    };
    for (Object* always : {&_pointsText->object(), &*_bingo, &*_burstOne, &*_sparkles, &*_bSparkle, &*_oSparkle})
        prepare(*always, true);
    for (Object* fromThree : {&*_burstTwo, &*_clouds, &*_confetti}) prepare(*fromThree, _bingoCount >= 3);
    prepare(*_crown, _bingoCount >= 4);
    prepare(*_instaWin, hasInstaWin);
    prepare(_bingoType->object(), _bingoCount >= 2);
    for (size_t i = 0; i < _stars.size(); ++i) {
        prepare(_stars[i]->object(), _bingoCount >= 2 && i < _bingoCount);
        _stars[i]->setSprite(_bingoCount > 2 ? _starSpriteMap.back() : _starSpriteMap.front());
    }
    if (_bingoCount < 2) return;
    _bingoType->setText(StringLocalized(_bingoTypes[_bingoCount - 2]).value());
    if (_bingoCount - 2 < _bingoTypeFonts.size()) _bingoType->setFontMaterial(_bingoTypeFonts[_bingoCount - 2]);
}

Sequence SharedMultipleBingos::animateText(Label& text, const SoundClipPtr& sound) {
    Object& it = text.object();
    Sequence sequence(this);
    sequence.append(swell(it, 1.25f, 0.4))
        .append(settle(it, 1, 0.09))
        .append(swell(it, 1.2f, 0.09))
        .append(settle(it, 1, 0.09));
    if (sound) TweenSequenceExtensions::AppendSound(sequence, sound, {.volume = 2, .force = true});
    sequence.wait(1).append(swell(it, 1.2f, 0.09)).append(settle(it, 1, 0.09));
    return sequence.append(swell(it, 1.4f, 0.09)).append(settle(it, 0, 0.4));
}

Sequence SharedMultipleBingos::animateWord() {
    Object& it = *_bingo;
    Sequence sequence(this);
    sequence.wait(0.17).append(swell(it, 1.8f, 0.3)).append(settle(it, 1.5f, 0.09));
    sequence.append(swell(it, 1.7f, 0.09)).append(settle(it, 1.5f, 0.09)).wait(0.4);
    sequence.append(swell(it, 1.7f, 0.1)).append(settle(it, 1.5f, 0.1)).append(swell(it, 1.8f, 0.1));
    return sequence.append(tween::scaleTo(it, 0, 0.3).ease(Ease::Linear))
        .insert(0.6, tween::scaleTo(_bSparkle, 1, 0.09))
        .insert(1.5, tween::scaleTo(_bSparkle, 0, 0.2))
        .insert(1.7, tween::scaleTo(_oSparkle, 1, 0.1))
        .insert(1.95, tween::scaleTo(_oSparkle, 0, 0.09));
}

Sequence SharedMultipleBingos::animateDecor() {
    Sequence sequence(this);
    auto visit = [&](Object& part, double comes, double goes) {
        sequence.insert(comes, tween::scaleTo(part, 1, 0.5)).insert(goes, tween::scaleTo(part, 0, 0.5));
    };
    visit(*_clouds, 0, 2.5);
    visit(*_sparkles, 0, 2.5);
    visit(*_confetti, 0.17, 2.1);
    visit(*_burstOne, 0.34, 2);
    visit(*_burstTwo, 0.34, 2);
    visit(*_crown, 0.51, 2.1);
    visit(*_instaWin, 0.51, 2.6);
    for (const Ref<Image>& star : _stars) visit(star->object(), 0.6, 2.2);
    return sequence;
}
