/*
 * Shows one card of Pairs and turns it, while the controller and the table decide when. A tap goes
 * from selectCard() to the controller, which answers through the MemoryCard methods. Which side is
 * up is kept as the card's state, and that changes at once while the animation follows.
 */
#include "features/minigames/memory/shared_minigame_memory_card.hpp"

#include "common/audio/sound_player.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/particles/particles.hpp"

using Card = SharedMinigameMemoryCard;

const ClassInfo Card::info("SharedMinigameMemoryCard", &MonoChicklet::info, makes<Card>(),
                           {field("_cardFront", &Card::_cardFront), field("_cardBack", &Card::_cardBack),
                            field("_matchCard", &Card::_matchCard), field("_cardFrontImage", &Card::_cardFrontImage),
                            field("_figure", &Card::_figure), field("_cardSetCorrect", &Card::_cardSetCorrect),
                            field("_rewardImage", &Card::_rewardImage), field("_taps", &Card::_taps),
                            field("_aura", &Card::_aura), field("_cardFlip", &Card::_cardFlip),
                            field("_wonRound", &Card::_wonRound)},
                           {method("selectCard", &Card::selectCard)});

// The two states have no behaviour of their own. tryFlip() asks which one is current to know the
// side that is up.
class Card::StateFaceUp : public MonoState {};
class Card::StateFaceDown : public MonoState {};

void Card::initData(const TypeRowPtr& row, Game game) {
    MonoChicklet::initData(row);
    _game = std::move(game);
    _figure->setSprite(_game.figure);
    _rewardImage->fillDisplay(row->getZML("payout"));
    // Locked until the table has turned the cards down in flipAllCards().
    lockCard(true);
    toState<StateFaceUp>();
}

void Card::selectCard() {
    // The pointer is weak, so a tap does nothing once the controller is gone.
    if (auto controller = _game.controller.lock()) controller->setCard(this);
}

void Card::lockCard(bool lock) {
    _taps->setTakesTaps(!lock);
}

// One side turns away until one sees its edge, then the other comes round.
void Card::tryFlip(Action callback) {
    bool up = state<StateFaceDown>() != nullptr;
    // The state changes before the animation, so a second call during the turn already sees the
    // new side.
    up ? (void)toState<StateFaceUp>() : (void)toState<StateFaceDown>();
    if (_cardDealt) SoundPlayer::PlaySoundClip(_cardFlip);
    Ref<Object> leaving = up ? _cardBack : _cardFront, coming = up ? _cardFront : _cardBack;
    Sequence(this)
        .append(tween::tiltTo(leaving, {0, 90}, 0.15).ease(Ease::InSine))
        .join(tween::scaleTo(_matchCard, 1.08f, 0.15))
        .call([=] {
            leaving->setActive(false);
            coming->setActive(true);
            // The swap happens while the leaving side is edge on at 90 degrees. Starting the other
            // at -90 carries the turn on in the same direction instead of back.
            coming->setTilt({0, -90});
        })
        .append(tween::tiltTo(coming, {0, 0}, 0.2))
        .join(tween::scaleTo(_matchCard, 1, 0.2))
        .call(std::move(callback));
}

void Card::setCardMatched(bool playSound) {
    // Set before the animation, so matched() answers true at once.
    _matched = true;
    _cardFrontImage->setSprite(_cardSetCorrect);
    tween::flash(_cardFrontImage.get(), 0.4);
    Sequence(this)
        .append(tween::scaleTo(_matchCard, 1.2f, 0.1))
        .append(tween::scaleTo(_matchCard, 1, 0.5).ease(Ease::OutElastic));
    if (playSound) SoundPlayer::PlaySoundClip(_wonRound);

    // The aura leaves the card for the layer above all cards, so neighbours can't cover it, and
    // keeps its place on the screen.
    _aura->setParent(_game.particleLayer.get(), Placement::KeepWorld);
    _aura->setActive(true);
    for (Particles* particles : _aura->getAllBelow<Particles>()) particles->play();
    // It rises for one second and fades over the last 0.4 of it, so both end together.
    Sequence(this)
        .append(tween::scaleTo(_aura, 1, 0.3).from(Vec2{}).ease(Ease::OutBack))
        .join(tween::moveBy(_aura, {0, 150}, 1))
        .insert(0.6, tween::fadeTo(_aura, 0, 0.4));
}
