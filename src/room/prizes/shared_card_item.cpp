/*
 * Puts a prize on its cell and animates its arrival, its claim and its leaving. create() builds
 * the view and make() ties it to the item, the cell and the look for the boost level, which has to
 * happen before an animation is asked for. Both ways of claiming share _claimed, so only the first
 * of them plays. A view can exist without a cell, and the steps that need one check for it.
 */
#include "room/prizes/shared_card_item.hpp"

#include "base/registry/convert_geometry.hpp"
#include "common/audio/sound_player.hpp"
#include "common/content/content_slot.hpp"
#include "common/settings/constants_bingo.hpp"
#include "common/settings/settings.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "fx/skeleton/animation_sequences.hpp"
#include "fx/tween/overlays.hpp"
#include "room/card/active_bingo_card_cell.hpp"
#include "room/card/in_round.hpp"
#include "room/counters/shared_currency_counter.hpp"

using Prize = SharedCardItem;
using TweenSequenceExtensions::DOFadeToColour;
using TweenSequenceExtensions::DOFadeToWhite;

const ClassInfo Prize::info("SharedCardItem", &MonoPoolable::info, makes<Prize>(),
                            {field("_sprite", &Prize::_sprite), field("_canvasGroup", &Prize::_canvasGroup),
                             field("_halo", &Prize::_halo), field("_content", &Prize::_content),
                             field("_popCircles", &Prize::_popCircles), field("_boostColors", &Prize::_boostColors),
                             field("_easeInOut", &Prize::_easeInOut), field("_claimSound", &Prize::_claimSound),
                             field("_claimedScale", &Prize::_claimedScale)},
                            {}, {function("Make", &Prize::Make)});
const ClassInfo SharedCardItemDefault::info("SharedCardItemDefault", &Prize::info, makes<SharedCardItemDefault>(), {},
                                            {}, {function("Make", &SharedCardItemDefault::Make)});

// Null without an item or when the view could not be created, so callers have to check.
Prize* Prize::create(const char* path, CardItem* item) {
    auto* view = item ? Helpers::Create<Prize>(path) : nullptr;
    return view ? &view->make(*item) : nullptr;
}

Prize& Prize::make(CardItem& item) {
    // Later steps use both without asking, so a view lacking either is refused here.
    if (!_sprite || !_content) throw GameError(object().path() + " has no picture");
    _cardItem = item.shared_from_this();
    _cell = item.cell;
    _activeCell = _cell ? _cell->activeCell() : nullptr;
    if (Text picture = item.sprite(); !picture.empty()) Helpers::SetContent(_sprite.get(), picture);

    // While the setting is off the level stays at 1, the first entry of both lists.
    if (Helpers::settingBool("reward_multiplier_active", false)) _boostLevel = inRound::boostLevel();
    // Levels count from 1, the lists from 0, and a list that is too short lends its last entry:
    // with 3 colours, level 5 gives index 4, cut to 2.
    auto level = static_cast<size_t>(_boostLevel - 1);
    if (!_popCircles.empty()) _currentPop = _popCircles[std::min(level, _popCircles.size() - 1)];
    if (!_boostColors.empty()) _boostColor = _boostColors[std::min(level, _boostColors.size() - 1)];
    return *this;
}

// Its parts may be above the cells just now.
void Prize::onDestroyed() {
    if (_content) _content->destroy();
    if (_sprite) _sprite->object().destroy();
    MonoPoolable::onDestroyed();
}

void Prize::showPicture(bool shown) {
    _sprite->setAlpha(shown ? 1 : 0);
    if (_halo) _halo->setAlpha(shown ? 1 : 0);
}

// The ring is active only while it plays. Without one the sequence is empty, and joining it adds
// nothing.
Sequence Prize::pop() {
    if (!_currentPop) return {};
    return Sequence(_currentPop.get())
        .call([ring = _currentPop] { ring->object().setActive(true); })
        .append(_currentPop->play("play"))
        .call([ring = _currentPop] { ring->object().setActive(false); });
}

Sequence Prize::animateReachedCell() {
    Sequence arrival(this);
    arrival.call([this] {
        // Tested when the sequence plays, as the claim may have set the scale and overlay by then.
        if (_claimed) return;  // the finger was quicker
        _sprite->object().setScale(1.5f);
        _sprite->setOverlay(_boostColor);
        showItem();
    });
    return arrival.append(tween::scaleTo(_sprite->object(), 1, 0.6))
        .join(DOFadeToColour(_sprite.get(), _boostColor, 0, 0.6))
        .join(pop());
}

// Claims

Sequence Prize::cellPoints() const {
    return _activeCell && _cell ? _activeCell->animateDaubScoringEvent(_cell->daubScoringEvent(), true) : Sequence();
}

// Over the middle of its own cell, which nobody needs to read any more.
void Prize::riseAboveCell() {
    if (!_activeCell) return;
    _content->setParent(_activeCell->layerAbove(), Placement::KeepWorld);
    Object& cell = _activeCell->object();
    // Off the cell's origin by 12% of its height: 12 units for a cell of 100.
    _content->setWorldPosition(cell.toWorld({0, 0.12f * cell.height()}));
    // Multiplies the present scale, so it may run only once; the test of _claimed in
    // animateClaimed() sees to that.
    _content->setScale(_content->scale() * _claimedScale);
}

Sequence Prize::animateClaimed() {
    using namespace Constants::CellPrizes;
    if (std::exchange(_claimed, true)) return {};
    // These two prizes only score: no rise, no name, and the view goes when the points are done.
    if (_cell && (_cell->prize() == InstantWinId || _cell->prize() == BonusPointsId))
        return Sequence().append(cellPoints()).call(whileAlive(this, [this] { object().destroy(); }));

    Object& picture = _sprite->object();
    // Settles from 0.6 to full size in 0.6 s while the white fades, swells slowly for 1.5 s, and
    // is gone after another 0.25 s, 2.35 s in all. The cell's points start with that last step.
    return Sequence(this)
        .call([this] {
            _sprite->setAlpha(1);
            _sprite->setOverlay(Colour::white);
            _sprite->object().setScale(0.6f);
            riseAboveCell();
            createPopUp();
            if (_claimSound) SoundPlayer::PlaySoundClip(_claimSound);
        })
        .append(tween::scaleTo(picture, 1, 0.6).ease(AnimationCurveLibrary::GetCurve(_easeInOut)))
        .join(DOFadeToWhite(_sprite.get(), 0, 0.6))
        .join(pop())
        .append(tween::scaleTo(picture, 1.15f, 1.5))
        .append(tween::scaleTo(picture, 0, 0.25))
        .join(cellPoints());
}

// Grows for 0.5 s with a white flash, then fades. The cell hears that its prize has gone before
// the view destroys itself.
void Prize::animateSingleUseClaimed() {
    if (std::exchange(_claimed, true)) return;
    Sequence(this)
        .append(DOFadeToWhite(_sprite.get(), 1, 0.25))
        .join(tween::scaleTo(_sprite->object(), 1.5f, 0.5))
        .append(tween::fadeTo(_canvasGroup, 0, 0.25))
        .join(DOFadeToWhite(_sprite.get(), 0, 0.25))
        .call([this] {
            if (_activeCell) _activeCell->prizeHasGone();
            object().destroy();
        });
}

void Prize::createPopUp() {
    popUp(_cardItem->itemName());
}

void Prize::popUp(const Text& text, Action onEnd) {
    if (_activeCell) _activeCell->showName(text, _boostLevel, std::move(onEnd));
}

// An item named Ink that was found 3 times reads "Ink x3".
Text Prize::withMultiplier(const Text& name) const {
    return name.string() + " x" + std::to_string(_cardItem->found());
}

// The view destroys itself at the end of the fade; without a canvas group there is no fade, and it
// stays.
Tween Prize::fade() {
    if (!_canvasGroup) return {};
    return tween::fadeTo(_canvasGroup, 0, 0.5).onComplete(whileAlive(this, [this] { object().destroy(); }));
}

void Prize::updateCurrencyCounter() {
    // An item worth 0 to this counter leaves its text alone.
    if (SharedCurrencyCounter* counter = inRound::counter(); counter && _cell)
        if (int32_t worth = counter->worthOf(*_cardItem)) counter->incrementText(worth);
}
