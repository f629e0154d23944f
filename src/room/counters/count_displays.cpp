/*
 * Shows the numbers of a round: what is left of its bingos or balls, and how many are playing. The
 * base view waits for the rules, picks the allowance to count, and then listens to the round's
 * ender; a call renews the number and makes it flash or pop. Derived pills hook in where the
 * allowance becomes known and where a pop ends. The player pill stands apart and recounts when
 * another player joins.
 */
#include "room/counters/count_displays.hpp"

#include "base/registry/convert_geometry.hpp"
#include "base/text/format.hpp"
#include "bingo/flow/bingo_ender.hpp"
#include "bingo/player/bingo_others.hpp"
#include "common/localization/string_localized.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "framework/screens/context.hpp"

const ClassInfo RoundCountView::info(
    "RoundCountView", &Component::info, nullptr,
    {field("_numberLeft", &RoundCountView::_numberLeft), field("_countType", &RoundCountView::_countType),
     field("_defaultMat", &RoundCountView::_defaultMat), field("_onCallMat", &RoundCountView::_onCallMat),
     field("_onCallColor", &RoundCountView::_onCallColor), field("_flashColor", &RoundCountView::_flashColor),
     field("_scaleStart", &RoundCountView::_scaleStart), field("_scaleLimit", &RoundCountView::_scaleLimit),
     field("_animateAmount", &RoundCountView::_animateAmount)});
const ClassInfo SharedDefaultInfoCountPill::info("SharedDefaultInfoCountPill", &RoundCountView::info,
                                                 makes<SharedDefaultInfoCountPill>(),
                                                 {field("_fontSizeStart", &SharedDefaultInfoCountPill::_fontSizeStart),
                                                  field("_fontSizeLimit",
                                                        &SharedDefaultInfoCountPill::_fontSizeLimit)});
const ClassInfo BingoOthersDisplay::info("BingoOthersDisplay", &RoundCountView::info, makes<BingoOthersDisplay>());
const ClassInfo SharedDefaultInfoPlayerPill::info("SharedDefaultInfoPlayerPill", &Component::info,
                                                  makes<SharedDefaultInfoPlayerPill>(),
                                                  {field("_playerCountText",
                                                         &SharedDefaultInfoPlayerPill::_playerCountText)});

namespace {
// Serves both as the most steps the font growth is divided into and as the number below which that
// growth begins.
constexpr int32_t growingBingos = 10;
const PerWorld<Ref<BingoOthersDisplay>> othersDisplay;
}  // namespace

void RoundCountView::onStarted() {
    // Taken before a tween can touch the label, because flash and pop both return to this colour.
    _restColour = _numberLeft->colour();
    auto* information = Context::Get<BingoInformation>();
    if (!information) return;
    // Either the rules are there already or the signal brings them. Only one of the two ways is
    // taken, since setUp adds listeners and a second run would answer each call twice.
    if (information->bingoRoomSettings()) return setUp(information->ruleSet());
    information->onRulesAvailable.add(this, &RoundCountView::setUp);
}

void RoundCountView::setUp(BingoInformation::RuleSet rules) {
    auto* ender = Context::Get<BingoEnder>();
    bool countsBingos = rules == BingoInformation::RuleSet::BingosLeft;
    // Must be set before allowanceKnown, as show builds its label from this key.
    _whatIsLeft = countsBingos ? "bingos_left" : "shared_bingo_ball_counter_balls_left";
    allowanceKnown(countsBingos ? ender->bingosAllowed() : ender->ballsAllowed());
    ender->onInitialized.add(this, &RoundCountView::allowanceKnown);
    (countsBingos ? ender->onBingoCalled : ender->onBallCalled).add(this, [this, countsBingos](int32_t left) {
        // A count below zero is shown as 0.
        show(std::max(left, 0));
        if (countsBingos && _animateAmount) return pop();
        flash();
    });
}

void RoundCountView::show(int32_t number) {
    _numLeft = number;
    _numberLeft->setText(Format::grouped(number));
    _countType->setText(StringLocalized(_whatIsLeft, {number}).value());
}

void RoundCountView::flash() {
    // A flash still under way would pull the colour against the new one.
    _motion.kill();
    _motion = Sequence(this)
                  .append(tween::colourTo(_numberLeft, _flashColor, 1))
                  .wait(1)
                  .append(tween::colourTo(_numberLeft, _restColour, 1));
}

void RoundCountView::pop() {
    // A bingo during a pop renews the number but starts no second pop, so two quick bingos give
    // one popEnded. The flag falls only in the last step, and killing the sequence midway would
    // block later pops.
    if (std::exchange(_animating, true)) return;
    _motion.kill();
    _numberLeft->setFontMaterial(_onCallMat);
    _motion = Sequence(this)
                  .append(tween::colourTo(_numberLeft, _onCallColor, 0.4))
                  .join(tween::scaleTo(_numberLeft->object(), _scaleLimit, 0.4))
                  .append(tween::scaleTo(_numberLeft->object(), _scaleStart, 0.4))
                  .call([this] {
                      _numberLeft->setFontMaterial(_defaultMat);
                      _numberLeft->setColour(_restColour);
                      _animating = false;
                      popEnded();
                  });
}

void SharedDefaultInfoCountPill::allowanceKnown(int32_t allowed) {
    show(allowed);
    _numberLeft->object().setScale(_scaleStart);
    _numberLeft->setSize(_fontSizeStart);
    // With sizes 60 and 80, an allowance of 25 is clamped to 10 and gives steps of 2, while an
    // allowance of 4 gives steps of 5. The lower bound of 1 keeps an allowance of 0 from dividing
    // by zero.
    _fontIncrease = (_fontSizeLimit - _fontSizeStart) / static_cast<float>(std::clamp(allowed, 1, growingBingos));
}

void SharedDefaultInfoCountPill::popEnded() {
    // The number has already gone down here, so growth starts with nine left. Ten pops, from nine
    // left to none, take steps of 2 from 60 to 80, and the limit holds after that.
    if (_numLeft < growingBingos) _numberLeft->setSize(std::min(_numberLeft->size() + _fontIncrease, _fontSizeLimit));
}

BingoOthersDisplay* BingoOthersDisplay::Instance() {
    return othersDisplay->get();
}

void BingoOthersDisplay::onCreated() {
    // The first display created takes the place, and a later one leaves it there.
    if (!*othersDisplay) *othersDisplay = this;
}

void SharedDefaultInfoPlayerPill::onStarted() {
    auto* others = Context::Get<BingoOthers>();
    if (!others) return;
    // The count is read a frame after the signal, so it does not depend on the order in which the
    // join's listeners run.
    others->onOtherJoin.add(this, [this] { nextFrame([this] { update(); }); });
    update();
}

void SharedDefaultInfoPlayerPill::update() {
    // Looked up again because the context may have changed by the next frame. The one added is the
    // player, whom the count of others leaves out.
    if (auto* others = Context::Get<BingoOthers>())
        _playerCountText->setText(Format::grouped(others->otherPlayerCount() + 1));
}
