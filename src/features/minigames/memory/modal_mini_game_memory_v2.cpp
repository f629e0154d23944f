/*
 * Runs the table for a game of Pairs: two cards for each prize are dealt in a fan, gathered in the
 * middle, turned over and scattered on the grid. start() makes the controller with this dialog as
 * its MemoryTable, and from then on the rules act through the overridden methods while the dialog
 * animates. Each stage of the opening is called from the end of the one before it, and the
 * callback given to startTitleAnim() is carried through to the last. The lists of prizes, figures
 * and cards share one order, which populateCardData() relies on to form pairs.
 */
#include "features/minigames/memory/modal_mini_game_memory_v2.hpp"

#include "common/audio/sound_player.hpp"
#include "common/base/chance.hpp"
#include "common/templates/templates.hpp"
#include "data/types/type_select.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "features/minigames/memory/shared_minigame_memory_card.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/lists/mono_tray2.hpp"

using PairsDialog = ModalMiniGameMemoryV2;
using Card = SharedMinigameMemoryCard;

const ClassInfo PairsDialog::info(
    "ModalMiniGameMemoryV2", &PrizeMinigame::info, makes<PairsDialog>(),
    {field("_titleScreen", &PairsDialog::_titleScreen), field("_lossScreen", &PairsDialog::_lossScreen),
     field("_rainbow", &PairsDialog::_rainbow), field("_cloudLeft", &PairsDialog::_cloudLeft),
     field("_cloudRight", &PairsDialog::_cloudRight), field("_title", &PairsDialog::_title),
     field("_lifeCounter", &PairsDialog::_lifeCounter), field("_lifeAmount", &PairsDialog::_lifeAmount),
     field("_stagingTray2", &PairsDialog::_stagingTray2), field("_gridAnchorParent", &PairsDialog::_gridAnchorParent),
     field("_particleLayer", &PairsDialog::_particleLayer),
     field("_incorrectFeedBack", &PairsDialog::_incorrectFeedBack), field("_levelUpSfx", &PairsDialog::_levelUpSfx),
     field("_incorrectSfx", &PairsDialog::_incorrectSfx), field("_cardDealSfx", &PairsDialog::_cardDealSfx),
     field("_cardFlipSfx", &PairsDialog::_cardFlipSfx), field("_lossSfx", &PairsDialog::_lossSfx),
     field("_figures", &PairsDialog::_figures), field("_partners", &PairsDialog::_partners)},
    {}, {function("Make", &PairsDialog::Make)});

namespace {
const DialogSample pairs("Pairs", [] { PairsDialog::Make("1", "[1,2,3,4]", ""); });

// Two arcs, as a hand holds them.
struct FanSlot {
    Vec2 at;
    float turn;
};
// An upper row of five and a lower row of three, in the order of dealing. playShuffleAnim() takes
// the slot by the card's index, so there must be at least two slots for each prize.
constexpr FanSlot fan[] = {{{-460, 5}, 30}, {{-225, 140}, 15},  {{10, 190}, 0}, {{245, 140}, -15},
                           {{480, 5}, -30}, {{-235, -235}, 15}, {{0, -185}, 0}, {{235, -235}, -15}};
}  // namespace

// Opening

PairsDialog* PairsDialog::Make(const Text& gameId, const Text& payout, const Text&) {
    auto* game = Helpers::Create<PairsDialog>("modal/modalMiniGameMemoryV2");
    if (game) game->start(gameId, payout);
    return game;
}

void PairsDialog::start(const Text& gameId, const Text& payout) {
    make(gameId);
    _payouts = rowsIn(payout, "mini_game_memory");
    // A prize needs a figure of its own, so surplus rows are dropped: five rows with four figures
    // leave four prizes, hence eight cards.
    _payouts.resize(std::min(_payouts.size(), _figures.size()));
    if (_payouts.empty()) return close();

    _lifeCounters = {_lifeCounter};
    // The authored counter stands for the first life and copies are added beside it. With
    // _lifeAmount at 3 the loop makes two.
    while (std::ssize(_lifeCounters) < _lifeAmount)
        _lifeCounters.push_back(&_lifeCounter->copy(_lifeCounter->parent()));
    // The dialog owns the controller, and the cards get a weak pointer to it in
    // populateCardData(). It therefore has to exist before the opening gets that far.
    _gameController = std::make_shared<MemoryMiniGameController>(*this);
    _gameController->start(static_cast<int32_t>(_payouts.size()));
}

void PairsDialog::startTitleAnim(Action callback) {
    SoundPlayer::PlaySoundClip(_levelUpSfx);
    tween::fillTo(_rainbow, 1, 0.5).from(0.f);
    tween::turnTo(_title, 0, 0.5).from(12.f);
    tween::scaleTo(_title, 1, 0.8).from(Vec2{}).ease(Ease::OutElastic);
    for (auto [cloud, degrees] : {std::pair{_cloudLeft.get(), -5.f}, {_cloudRight.get(), 5.f}})
        tween::turnTo(cloud->object(), degrees, 0.8).ease(Ease::InOutQuad).loops(4, Loop::Yoyo);
    // The cards are made once the title has gone, 2.9 seconds in: 2.5 of waiting and 0.4 of
    // fading.
    Sequence(this).wait(2.5).append(tween::fadeTo(_titleScreen, 0, 0.4)).call([this, callback] {
        _titleScreen->setActive(false);
        populateCardData();
        playShuffleAnim(callback);
    });
}

// Each prize lies under a figure and once more under the one that goes with it.
void PairsDialog::populateCardData() {
    // First come the cards with _figures, then those with _partners. With four prizes, cards 0 and
    // 4 share a row and so the same cardNum(), which makes them a pair.
    for (const auto* figures : {&_figures, &_partners})
        for (size_t i = 0; i < _payouts.size(); ++i)
            _cards.push_back(_stagingTray2->addChicklet<Card>(
                TypeSelect::Select("mini_game_memory", _payouts[i]), [&](Card& card, const TypeRowPtr& row) {
                    // The loop variables are captured by reference, so this has to run before
                    // addChicklet() returns.
                    card.initData(row, {_gameController, _particleLayer, (*figures)[i]});
                }));
}

void PairsDialog::playShuffleAnim(Action callback) {
    constexpr float belowTheScreen = -1100;
    Sequence dealing(this);
    for (size_t k = 0; k < _cards.size(); ++k) {
        Object& card = _cards[k]->object();
        card.setLocalPosition({0, belowTheScreen});
        card.setRotation(fan[k].turn);
        // One card starts every 0.1 seconds and flies for 0.3, so the last of eight leaves at 0.7
        // and lands at 1.0.
        dealing.insert(0.1 * static_cast<double>(k), tween::moveLocalTo(card, fan[k].at, 0.3).ease(Ease::OutCubic))
            .joinCall([this] { SoundPlayer::PlaySoundClip(_cardDealSfx); });
    }
    // The faces stay in view for another 1.4 seconds, the player's chance to learn them.
    dealing.call([this, callback] { afterPause(1.4, [this, callback] { cardsToCentre(callback); }); });
}

void PairsDialog::cardsToCentre(Action callback) {
    Sequence gathering(this);
    for (auto& card : _cards)
        gathering.insert(0, tween::moveLocalTo(card->object(), {}, 0.2)).join(tween::turnTo(card->object(), 0, 0.2));
    // The waits cover the animations they follow: a flip takes 0.35 seconds of the 0.6, and the
    // slide to the slots 0.25 of the 0.3. If either grows longer, its wait must grow too.
    gathering.call([this] { flipAllCards(); }).wait(0.6).call([this] { setAllCards(); }).wait(0.3).call(callback);
}

void PairsDialog::flipAllCards() {
    for (auto& card : _cards) {
        // The flip comes before setCardDealt(), so the cards turn silently here and one clip below
        // sounds for them together.
        card->tryFlip();
        card->lockCard(false);
        card->setCardDealt();
    }
    SoundPlayer::PlaySoundClip(_cardFlipSfx);
}

void PairsDialog::setAllCards() {
    std::vector<Object*> slots = _gridAnchorParent->children();
    // Shuffling the slots and not the cards leaves _cards in its order. The grid needs at least as
    // many children as there are cards.
    Helpers::Shuffle(slots);
    for (size_t i = 0; i < _cards.size(); ++i) {
        // Keeping the world position leaves the card where it is seen, so the move to the slot's
        // origin shows as a slide.
        _cards[i]->object().setParent(slots[i], Placement::KeepWorld);
        tween::moveLocalTo(_cards[i]->object(), {}, 0.25).ease(Ease::OutCubic);
    }
}

// Playing

void PairsDialog::playIncorrectFeedback(Action callback) {
    Object& cross = _incorrectFeedBack->object();
    cross.setActive(true);
    // The last showing ended with a fade to 0, so the alpha must be set back. The new fade runs
    // from 0.7 to 1.0 seconds, and then the callback follows.
    _incorrectFeedBack->setAlpha(1);
    Sequence(this)
        .append(tween::scaleTo(cross, 1, 0.5).from(Vec2{1.5f, 1.5f}).ease(Ease::OutBack))
        .insertCall(0.1, [this] { SoundPlayer::PlaySoundClip(_incorrectSfx); })
        .insert(0.7, tween::fadeTo(_incorrectFeedBack.get(), 0, 0.3))
        .call([this, callback] {
            _incorrectFeedBack->object().setActive(false);
            callback();
        });
}

void PairsDialog::pairFound() {
    tell(_gameController->matchesMade());
}

int32_t PairsDialog::decreaseLifeCount() {
    // The loss is told while the last life is still counted, before its counter fades.
    if (_lifeAmount == 1) tell(_gameController->matchesMade(), Result::Lost);
    // Counters go from the back: with three lives left this takes index 2 and returns 2. It must
    // not be called with none left, as the index would fall below 0.
    Object* life = _lifeCounters[static_cast<size_t>(--_lifeAmount)]->childAt(0);
    tween::scaleTo(life, 0.4f, 0.8);
    tween::fadeTo(life, 0, 0.8);
    return _lifeAmount;
}

// The last cards are still to be seen for a moment.
void PairsDialog::setGameOver(bool won) {
    setOver();
    // Copied into the callbacks below, which run later. After a loss the pairs found so far are
    // handed on as well.
    Prizes found = _gameController->matchesMade();
    if (won) return (void)afterSeconds(0.9, [this, found] { celebrate(found); });
    SoundPlayer::PlaySoundClip(_lossSfx);
    _lossScreen->setActive(true);
    tween::fadeTo(_lossScreen, 1, 0.3).from(0.f);
    afterSeconds(2.2, [this, found] { fadeToEnd(found); });
}
