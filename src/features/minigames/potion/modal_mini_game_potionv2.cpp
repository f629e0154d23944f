/*
 * Runs a game in which the witch shows a row of potions and the player has to repeat it, with one
 * prize for each round. StateStartUp plays the opening until tapStart() moves on to StateWitch,
 * which brews the steps one by one and hands over to StatePlayer. From there taps go through
 * tapPotion() to validatePotion(), which leads back to StateWitch for a new round or on to
 * StateOver. _recipe holds the progress, and _potionsEnabled decides whether taps count. Both
 * sides brew through animatePotion(), whose callback drives the next step once the potion has
 * landed.
 */
#include "features/minigames/potion/modal_mini_game_potionv2.hpp"

#include "base/time/clock.hpp"
#include "common/audio/sound_player.hpp"
#include "common/templates/templates.hpp"
#include "data/types/type_select.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/particles/particles.hpp"
#include "engine/puppet/puppet.hpp"
#include "engine/ui/button.hpp"
#include "framework/dev/menu/dialog_samples.hpp"

using Kitchen = ModalMiniGamePotionv2;

const ClassInfo Kitchen::info("ModalMiniGamePotionv2", &PrizeMinigame::info, makes<Kitchen>(),
                              {field("_potions", &Kitchen::_potions),
                               field("_potionRings", &Kitchen::_potionRings),
                               field("_brewColours", &Kitchen::_brewColours),
                               field("_bubbles", &Kitchen::_bubbles),
                               field("_chickletCanvasGroups", &Kitchen::_chickletCanvasGroups),
                               field("_mlDisplays", &Kitchen::_mlDisplays),
                               field("_checkMarks", &Kitchen::_checkMarks),
                               field("_steps", &Kitchen::_steps),
                               field("_rewardSparkles", &Kitchen::_rewardSparkles),
                               field("_textTurn", &Kitchen::_textTurn),
                               field("_levelText", &Kitchen::_levelText),
                               field("_yourTurn", &Kitchen::_yourTurn),
                               field("_midDim", &Kitchen::_midDim),
                               field("_cauldron", &Kitchen::_cauldron),
                               field("_brewPlace", &Kitchen::_brewPlace),
                               field("_flights", &Kitchen::_flights),
                               field("_brew", &Kitchen::_brew),
                               field("_brewGlow", &Kitchen::_brewGlow),
                               field("_splash", &Kitchen::_splash),
                               field("_face", &Kitchen::_face),
                               field("_soup", &Kitchen::_soup),
                               field("_stepOpen", &Kitchen::_stepOpen),
                               field("_stepDone", &Kitchen::_stepDone),
                               field("_faceCalm", &Kitchen::_faceCalm),
                               field("_faceWatch", &Kitchen::_faceWatch),
                               field("_faceGlad", &Kitchen::_faceGlad),
                               field("_faceOops", &Kitchen::_faceOops),
                               field("_bubble", &Kitchen::_bubble),
                               field("_witch", &Kitchen::_witch),
                               field("_actionDisplay", &Kitchen::_actionDisplay),
                               field("_startScreen", &Kitchen::_startScreen),
                               field("_swirls", &Kitchen::_swirls),
                               field("_glyph", &Kitchen::_glyph),
                               field("_glyphSpeed", &Kitchen::_glyphSpeed),
                               field("_startButton", &Kitchen::_startButton),
                               field("_notes", &Kitchen::_notes),
                               field("_wonRoundSfx", &Kitchen::_wonRoundSfx),
                               field("_oopsSfx", &Kitchen::_oopsSfx),
                               field("_turnChangeSfx", &Kitchen::_turnChangeSfx),
                               field("_callToActionSfx", &Kitchen::_callToActionSfx),
                               field("_startGameSfx", &Kitchen::_startGameSfx),
                               field("_bottleSfx", &Kitchen::_bottleSfx)},
                              {method("tapStart", &Kitchen::tapStart), method("tapPotion", &Kitchen::tapPotion)},
                              {function("Make", &Kitchen::Make)});

// The name of the game among swirls, then a glyph that draws itself behind the start button.
class Kitchen::StateStartUp : public StateOf<Kitchen> {
    void enter() override {
        SoundPlayer::PlaySoundClip(_m->_callToActionSfx, {.volume = 0.8f});
        _m->_startButton->object().setScale(0);
        // Shrunk and switched off until gameReady(), so the game can't be started before the glyph
        // is drawn.
        _m->_startButton->setInteractable(false);
        Sequence show(_m);
        show.append(tween::scaleTo(_m->_actionDisplay, 1, 0.6).from(Vec2{}).ease(Ease::OutBack));
        for (size_t i = 0; i < _m->_swirls.size(); ++i) {
            Object& swirl = *_m->_swirls[i];
            // Neighbouring swirls turn in opposite directions. Each fades in from 0.1 to 0.4
            // seconds and out from 0.5 to 0.9, so the two fades never overlap.
            show.insert(0.1, tween::turnBy(swirl, i % 2 ? 90 : -90, 0.8))
                .insert(0.1, tween::fadeTo(swirl, 0.9f, 0.3).from(0.f))
                .insert(0.5, tween::fadeTo(swirl, 0, 0.4));
        }
        show.wait(0.4).append(tween::fadeTo(_m->_actionDisplay, 0, 0.3)).call(whileHere([this] { animateGlyph(); }));
    }

    void animateGlyph() {
        Sequence drawing(_m);
        for (double at = 0; auto& part : _m->_glyph) {
            part->setActive(true);
            drawing.insert(at, tween::scaleTo(part, 1, 0.4).from(Vec2{}).ease(Ease::OutBack))
                .insert(at, tween::turnBy(part, 90, 0.4).from());
            // _glyphSpeed is the delay in seconds between two parts, so a larger value draws more
            // slowly. At 0.1 the third part would start at 0.2.
            at += static_cast<double>(_m->_glyphSpeed);
        }
        drawing.call(whileHere([this] { gameReady(); }));
    }

    void gameReady() {
        SoundPlayer::PlaySoundClip(_m->_startGameSfx);
        // The button takes taps from here on, while it is still growing.
        _m->_startButton->setInteractable(true);
        tween::scaleTo(_m->_startButton->object(), 1, 0.5).ease(Ease::OutElastic);
    }
};

// Shows this round's potions, from the first one of all.
class Kitchen::StateWitch : public StateOf<Kitchen> {
    void enter() override {
        _m->_face->setSprite(_m->_faceWatch);
        // Puts out the dots of this round. StatePlayer does the same, so the player's own progress
        // starts from none.
        _m->showSteps(0);
        _m->turnChange(PotionMaster::Witch, whileHere([this] { showNext(); }));
    }

    // He has to see each of them.
    void showNext() {
        _m->afterPause(0.1, whileHere([this] { nextWitchPotion(); }));
    }

    void nextWitchPotion() {
        // The count is also the index of the next step. In a round of three, steps 0, 1 and 2 are
        // shown, and the fourth call hands over to the player.
        if (_witchPotionCount == _m->_recipe.steps()) return (void)toState<StatePlayer>();
        _m->_witch->playOnce("excite");
        // The flight's callback leads back to showNext(), so the next potion waits until this one
        // has landed. The count goes up here, and the line below then lights one dot for step 0.
        _m->animatePotion(_m->_recipe.step(_witchPotionCount++), whileHere([this] { showNext(); }));
        _m->showSteps(_witchPotionCount);
    }

    int32_t _witchPotionCount = 0;
};

class Kitchen::StatePlayer : public StateOf<Kitchen> {
    void enter() override {
        _m->_face->setSprite(_m->_faceCalm);
        _m->showSteps(0);
        // The bottles hop when the ribbon has gone. Taps are open before that, and the first one
        // cuts the ribbon short in tapPotion().
        _m->turnChange(PotionMaster::User, whileHere([this] { _m->offerPotions(); }));
        _m->_potionsEnabled = true;  // who knows the order need not read to the end
    }
};

// With "GameWon".
class Kitchen::StateOver : public StateOf<Kitchen> {
    void enter() override {
        // Holds the prizes of the finished rounds, which are handed on after a loss too.
        Prizes won = _m->won();
        if (parameters()["GameWon"].integer() == 1) return _m->celebrate(won);

        _m->setOver();
        SoundPlayer::PlaySoundClip(_m->_oopsSfx);
        _m->_face->setSprite(_m->_faceOops);
        _m->_brew->setSprite(_m->_soup);
        // splash() tinted the brew with the last potion's colour. White takes the tint away, so
        // that the new sprite shows in its own colours.
        _m->_brew->setColour(Colour::white);
        _m->_witch->playOnce("upset");
        tween::punchRotation(_m->_cauldron, 5, 0.8);
        _m->_textTurn.setKey("potion_wrong");
        tween::fadeTo(_m->_midDim.get(), 0.35f, 0.4);
        // The ribbon of the turns serves for the bad news as well. No fade-out is queued here, so
        // it stays up until the dialog ends.
        tween::fadeTo(_m->_yourTurn, 1, 0.3);
        tween::scaleTo(_m->_yourTurn, 1, 0.4).from(Vec2{0.5f, 0.5f}).ease(Ease::OutBack);
        // Captures the dialog and a copy of the prizes instead of this state, so the delayed call
        // doesn't depend on the state object.
        _m->afterSeconds(2.6, [m = _m, won] { m->fadeToEnd(won); });
    }
};

namespace {
const DialogSample potions("Potions", [] { Kitchen::Make("3", "", "[1,2,3]"); });
}  // namespace

Kitchen* Kitchen::Make(const Text& gameId, const Text&, const Text& payoutId) {
    auto* game = Helpers::Create<Kitchen>("modal/ModalMiniGamePotionv2");
    if (game) game->start(gameId, payoutId);
    return game;
}

void Kitchen::start(const Text& gameId, const Text& payoutId) {
    make(gameId);
    parsePayout(payoutId);
    // There has to be exactly one prize for each round. With too few rows or displays the dialog
    // closes before any state is entered.
    if (_rewardIds.size() != PotionRecipe::roundCount) return close();
    showRound();
    toState<StateStartUp>();
}

void Kitchen::parsePayout(const Text& payoutId) {
    _rewardIds = rowsIn(payoutId, "mini_game_potions");
    // Prize, display and round share one index, so there can't be more prizes than displays.
    _rewardIds.resize(std::min(_rewardIds.size(), _mlDisplays.size()));
    for (size_t i = 0; i < _rewardIds.size(); ++i)
        _mlDisplays[i]->fillDisplay(TypeSelect::Select("mini_game_potions", _rewardIds[i])->getZML("payout"));
}

void Kitchen::tapStart() {
    // Leaving StateStartUp below makes a second tap on the button harmless, as it ends here.
    if (!state<StateStartUp>()) return;
    SoundPlayer::PlaySoundClip(_wonRoundSfx);
    _startButton->setResting(true);
    tween::fadeTo(_startScreen, 0, 0.4).onComplete([this] { _startScreen->setActive(false); });
    toState<StateWitch>();
}

// The player's turn

// They hop one after another, as if each wanted to be the one.
void Kitchen::offerPotions() {
    _potionsEnabled = true;
    for (double later = 0; auto& bottle : _potions) {
        // Two yoyo loops of 0.14 seconds bring a bottle back to its shelf. With 0.07 between
        // starts, the third sets off when the first is at its highest.
        tween::moveBy(bottle, {0, 28}, 0.14).delay(later).loops(2, Loop::Yoyo);
        later += 0.07;
    }
}

void Kitchen::tapPotion(int32_t potionId) {
    // The id becomes an index into the potion lists, so values outside the range are dropped along
    // with taps out of turn.
    if (!_potionsEnabled || potionId < 0 || potionId >= PotionRecipe::potionCount) return;
    auto potion = static_cast<Potion>(potionId);
    // Asked before the ribbon is touched, so an ignored tap leaves the screen as it was.
    if (trembles(potion)) return;
    if (_ribbon.active()) {
        // kill() leaves the ribbon and the dimming as they stand, so both have to be faded out by
        // hand.
        _ribbon.kill();
        tween::fadeTo(_yourTurn, 0, 0.25);
        tween::fadeTo(_midDim.get(), 0, 0.25);
    }
    validatePotion(potion);
}

// A finger that trembles taps a bottle twice. That only counts where the recipe wants it twice.
bool Kitchen::trembles(Potion potion) {
    constexpr double soonest = 0.3;
    // Time and potion are noted for ignored taps too. Taps on one bottle at 0, 0.2 and 0.4 seconds
    // are each measured against the one before, so the third still counts as trembling.
    double now = Clock::current().gameTime(), before = std::exchange(_tappedAt, now);
    bool again = std::exchange(_tapped, potion) == potion && now - before < soonest;
    // repeated() is the index of the step expected next. If the recipe goes on with another
    // potion, a quick second tap is ignored and not judged wrong; if it wants the same one again,
    // the tap goes through. The first tap of a round is never ignored.
    return again && _recipe.repeated() > 0 && potion != _recipe.step(_recipe.repeated());
}

void Kitchen::validatePotion(Potion potion) {
    // Taken before the recipe judges the tap. With one step repeated, a right second tap lights
    // two dots.
    int32_t done = _recipe.repeated() + 1;
    switch (_recipe.validatePotion(potion)) {
        case PotionRecipe::Result::Right:
            showSteps(done);
            // Taps stay open during the flight, so a quick player needn't wait for each bottle to
            // land.
            return animatePotion(potion, {});
        case PotionRecipe::Result::RoundDone:
            // Closed until StatePlayer opens them again, so hasty taps can't run into the witch's
            // next turn.
            _potionsEnabled = false;
            markRoundDone();
            return animatePotion(potion, [this] { newRound(); });
        case PotionRecipe::Result::Won:
            _potionsEnabled = false;
            // The result is settled here, at the tap. StateOver only follows when the potion has
            // landed.
            setOver();
            markRoundDone();
            return animatePotion(potion, [this] { toState<StateOver>(Map{{"GameWon", 1}}); });
        case PotionRecipe::Result::Wrong:
            _potionsEnabled = false;
            setOver();
            // The loss is told at once, with the prizes of finished rounds and the number of steps
            // repeated in this one. The wrong potion still flies before the face changes.
            tell(won(), Result::Lost, _recipe.repeated());
            return animatePotion(potion, [this] { toState<StateOver>(Map{{"GameWon", 0}}); });
    }
}

// The recipe on the wall

void Kitchen::showRound() {
    // roundsDone() counts from 0, so the first round is shown as 1.
    _levelText.apply({_recipe.roundsDone() + 1});
    tween::scaleTo(_levelText.textDisplays()[0]->object(), 1, 0.4).from(Vec2{}).ease(Ease::OutBack);
}

void Kitchen::showSteps(int32_t done) {
    // The rounds done are also the index of the current round. After the last one that index would
    // lie past the end, so it is held at the last row.
    auto round = static_cast<size_t>(std::min(_recipe.roundsDone(), PotionRecipe::roundCount - 1));
    for (int32_t i = 0; Object * step : _steps[round]->children()) {
        bool lit = i++ < done;
        // i has already moved on here, so it equals done just for the last lit dot. With done at
        // 2, the first two are lit and the second one jumps; with 0, none is lit.
        if (lit && i == done) tween::punchScale(step, {0.5f, 0.5f}, 0.3);
        step->get<Image>()->setSprite(lit ? _stepDone : _stepOpen);
    }
}

PrizeMinigame::Prizes Kitchen::won() const {
    auto done = static_cast<std::ptrdiff_t>(_recipe.roundsDone());
    // Prizes go in the order of the rounds: after two finished rounds these are the first two ids.
    return {_rewardIds.begin(), _rewardIds.begin() + std::min(done, std::ssize(_rewardIds))};
}

// The recipe counts this round already.
void Kitchen::markRoundDone() {
    tell(won());
    // One less, because the round is already counted: after the first round roundsDone() is 1 and
    // the index 0.
    auto round = static_cast<size_t>(_recipe.roundsDone() - 1);
    // showSteps() would take the row of the round to come, so the finished row is filled here.
    for (Object* step : _steps[round]->children()) step->get<Image>()->setSprite(_stepDone);
    _rewardSparkles[round]->play();
    tween::fadeTo(_chickletCanvasGroups[round].get(), 0.5f, 0.2);
    _checkMarks[round]->setActive(true);
    tween::scaleTo(_checkMarks[round], 1, 0.3).from(Vec2{}).ease(Ease::OutBack);
    _face->setSprite(_faceGlad);
}

void Kitchen::newRound() {
    SoundPlayer::PlaySoundClip(_wonRoundSfx);
    _witch->playOnce("cheer");
    // The recipe has moved on already, so this shows the new number. The witch waits another 0.8
    // seconds before her turn.
    showRound();
    afterPause(0.8, [this] { toState<StateWitch>(); });
}

void Kitchen::turnChange(PotionMaster master, Action callback) {
    bool player = master == PotionMaster::User;
    if (player) SoundPlayer::PlaySoundClip(_turnChangeSfx);
    _textTurn.setKey(player ? "potion_repeat" : "potion_watch");
    // The first time the ribbon takes 2.55 seconds in all, later 1.35: 0.3 to appear, the reading
    // time, and 0.25 to go.
    double reading = player && _recipe.roundsDone() == 0 ? 2 : 0.8;  // the first time it tells him the rules
    // Kept so that tapPotion() can end it early. The callback is the last step and comes when the
    // ribbon has faded.
    _ribbon = Sequence(this)
                  .append(tween::fadeTo(_yourTurn, 1, 0.25))
                  .join(tween::scaleTo(_yourTurn, 1, 0.3).from(Vec2{0.7f, 0.7f}).ease(Ease::OutBack))
                  .join(tween::fadeTo(_midDim.get(), 0.35f, 0.25))
                  .wait(reading)
                  .append(tween::fadeTo(_yourTurn, 0, 0.25))
                  .join(tween::fadeTo(_midDim.get(), 0, 0.25))
                  .call(std::move(callback));
}

// Brewing

// A copy flies into the cauldron, and the bottle grows again on its shelf.
void Kitchen::animatePotion(Potion potion, Action callback) {
    // Bottles, rings, notes, colours and bubbles are all looked up by this index, so their lists
    // must keep the order of Potion.
    auto i = static_cast<size_t>(potion);
    Object& bottle = *_potions[i];
    Object& flying = bottle.copy(bottle.parent());
    flying.setParent(_flights.get(), Placement::KeepWorld);
    // After quick taps the bottle may still be growing back, and its copy would be just as small.
    // The scale is therefore set to full.
    flying.setScale(1);
    bottle.setScale(0);
    tween::scaleTo(bottle, 1, 0.35).delay(0.3).ease(Ease::OutBack);

    SoundPlayer::PlaySoundClip(_notes[i]);
    Object& ring = *_potionRings[i];
    ring.setActive(true);
    tween::scaleTo(ring, 1, 0.2).from(Vec2{0.4f, 0.4f});
    tween::fadeTo(ring, 0, 0.5).from(1.f).ease(Ease::InQuad);

    Vec2 target = _brewPlace->worldPosition();
    // The copy may be gone before the flight ends, so the reference is checked before it is
    // destroyed.
    Ref<Object> copy = &flying;
    // X moves evenly while Y shoots past its target and returns, which bends the path into an arc.
    // The splash comes after 0.52 seconds and the callback 0.3 later, at 0.82.
    Sequence(this)
        .append(tween::scaleTo(flying, 1.15f, 0.12))
        .append(tween::moveWorldXTo(flying, target.x, 0.4).ease(Ease::Linear))
        .join(tween::moveWorldYTo(flying, target.y, 0.4).ease(Ease::OutBack, 3))
        .join(tween::turnTo(flying, 200, 0.4, tween::Turn::Full))
        .join(tween::scaleTo(flying, 0.5f, 0.4))
        .call([this, copy, potion] {
            if (copy) copy->destroy();
            splash(potion);
        })
        .wait(0.3)
        .call(std::move(callback));
}

void Kitchen::splash(Potion potion) {
    auto i = static_cast<size_t>(potion);
    const Colour& colour = _brewColours[i];
    SoundPlayer::PlaySoundClip(_bottleSfx, {.volume = 0.5f});
    _brew->setColour(colour);
    _splash->setColour(colour);
    _brewGlow->setColour(colour);
    Object& drops = _splash->object();
    drops.setActive(true);
    tween::scaleTo(drops, 1, 0.2).from(Vec2{0.6f, 0}).ease(Ease::OutBack);
    tween::fadeTo(_splash.get(), 0, 0.2).from(1.f).delay(0.3);
    tween::fadeTo(_brewGlow.get(), 0, 0.6).from(0.8f);
    // A wobble still running is finished first. Otherwise the new one would start from a distorted
    // scale and the cauldron could stay bent.
    _wobble.complete();
    _wobble = tween::punchScale(_cauldron, {0.03f, -0.03f}, 0.3, 5);
    // One bubble to the left, one in the middle and one to the right: they move by -130, 0 and 130
    // sideways and rise 140, 190 and 140.
    for (float side : {-1.f, 0.f, 1.f}) {
        // _bubble is only a pattern. The copies are switched on, and each one is destroyed at the
        // end of its rise, so they don't pile up.
        Object& bubble = _bubble->copy(_bubble->parent());
        bubble.setActive(true);
        bubble.get<Image>()->setSprite(_bubbles[i]);
        Ref<Object> rising = &bubble;
        Sequence(this)
            .append(tween::moveBy(bubble, {side * 130, 190 - 50 * std::abs(side)}, 0.9).ease(Ease::OutCubic))
            .join(tween::scaleTo(bubble, 1, 0.5).from(Vec2{0.2f, 0.2f}))
            .insert(0.6, tween::fadeTo(bubble, 0, 0.3))
            .call([rising] {
                if (rising) rising->destroy();
            });
    }
}
