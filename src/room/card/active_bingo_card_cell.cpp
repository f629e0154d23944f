#include "room/card/active_bingo_card_cell.hpp"

#include "base/life/callback.hpp"
#include "base/registry/convert_geometry.hpp"
#include "base/time/clock.hpp"
#include "bingo/caller/bingo_ball_caller.hpp"
#include "bingo/card/bingo_card.hpp"
#include "bingo/room/bingo_information.hpp"
#include "common/audio/sound_player.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/user/user.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/tweens.hpp"
#include "engine/text/label.hpp"
#include "framework/canvas/transform_extensions.hpp"
#include "framework/screens/context.hpp"
#include "framework/widgets/shared_quick_popup.hpp"
#include "room/card/bingo_card_placer.hpp"
#include "room/card/in_round.hpp"
#include "room/card/shared_bingo_card.hpp"
#include "room/daub/shared_daub.hpp"
#include "room/prizes/shared_card_item.hpp"

using CellView = ActiveBingoCardCell;

const ClassInfo CellView::info("ActiveBingoCardCell", &Component::info, makes<CellView>(),
                               {field("_number", &CellView::_number),
                                field("_content", &CellView::_content),
                                field("_numberParent", &CellView::_numberParent),
                                field("_prizeArt", &CellView::_prizeArt),
                                field("_daubButton", &CellView::_daubButton),
                                field("_cellBackground", &CellView::_cellBackground),
                                field("_calledGlow", &CellView::_calledGlow),
                                field("_bingoReadyFrame", &CellView::_bingoReadyFrame),
                                field("_bingoReadyFrameImage", &CellView::_bingoReadyFrameImage),
                                field("_bingoReadyTextColor", &CellView::_bingoReadyTextColor),
                                field("_bingoReadySound", &CellView::_bingoReadySound),
                                field("_default", &CellView::_default),
                                field("_daubedColour", &CellView::_daubedColour),
                                field("_badDaubColour", &CellView::_badDaubColour),
                                field("_highlightScaleSize", &CellView::_highlightScaleSize),
                                field("_bingoReadyFrameScale", &CellView::_bingoReadyFrameScale),
                                field("_bingoReadyLoopDuration", &CellView::_bingoReadyLoopDuration),
                                field("_itemReadyScaleUpSize", &CellView::_itemReadyScaleUpSize),
                                field("_itemReadyScaleDownSize", &CellView::_itemReadyScaleDownSize),
                                field("_itemScaleInDuration", &CellView::_itemScaleInDuration),
                                field("_itemScaleInRotateValue", &CellView::_itemScaleInRotateValue),
                                field("_itemScaleInRotateDuration", &CellView::_itemScaleInRotateDuration),
                                field("_itemScaleInRotateLoops", &CellView::_itemScaleInRotateLoops),
                                field("_itemFadeOutValue", &CellView::_itemFadeOutValue)},
                               {method("tapMe", &CellView::tapMe)});
const ClassInfo DaubButton::info("DaubButton", &Button::info, makes<DaubButton>());

namespace {
constexpr int32_t mutedMessagesSetting = 358;

// The room's time of the last chime: one daub may leave several lines one short.
const PerWorld<double> lastReadyChime;

bool isMuted(const Text& message) {
    std::optional<List> muted = Helpers::settingList(mutedMessagesSetting);
    return muted &&
           std::any_of(muted->begin(), muted->end(), [&](const Value& one) { return one.text() == message.view(); });
}
}  // namespace

void DaubButton::onPress(const PointerEvent& event) {
    Button::onPress(event);
    auto* placer = object().getAbove<BingoCardPlacer>();
    _waitsForRelease = placer && placer->readsSwipes();
    if (!_waitsForRelease) tap();
}

void DaubButton::onRelease(const PointerEvent& event) {
    Button::onRelease(event);
    auto* placer = object().getAbove<BingoCardPlacer>();
    bool waited = std::exchange(_waitsForRelease, false);
    if (waited && !(placer && placer->turnsPage(event.position - event.start))) tap();
}

// On its card

void CellView::initialize(SharedBingoCard& parentCard, BingoCardCell& cell) {
    if (!_number || !_content || !_numberParent || !_prizeArt || !_bingoReadyFrame || !_bingoReadyFrameImage)
        throw GameError(object().path() + " lacks a part that every cell needs");
    clear();
    _parentCard = &parentCard;
    _cell = &cell;
    _highlight = Helpers::settingColor(Constants::Settings::DaubHighlightColorId);
    _number->setText(std::to_string(cell.number()));
    if (auto* caller = Context::Get<BingoBallCaller>())
        _easyModeAlerts = caller->onEasyModeAlert.add(this, &CellView::onEasyModeAlert);
}

void CellView::clear() {
    stopRoutines();
    Tweens::current().kill(this);
    _easyModeAlerts.disconnect();
    onDaubAnimationComplete.clear();
    _iWasCalled = _tapEnabled = _isHighlight = _easyModeCalled = _daubAnimationCompleted = _rimmed = false;
    _aside = 0;
    if (_daubArt) _daubArt->object().destroy();
    _prizeArt->destroyChildren();
    _bingoReadyFrame->setActive(false);
    _bingoReadyFrameImage->setAlpha(0);
    if (_cellBackground) {
        _cellBackground->setColour(Colour::white);
        _cellBackground->setOverlayAmount(0);
    }
    _number->object().setActive(true);
    restNumber();
}

// A prize lies in the lower right corner of a tall cell, and beside the number in a wide one.
void CellView::fit() {
    Vec2 cell = object().size();
    float side = std::min(cell.x, cell.y);
    bool wide = cell.x > cell.y * 1.55f;
    Vec2 middle = _content->anchoredPosition();

    // Before the prize fits beside the number, more width still lets the number grow.
    float spare = std::clamp(cell.x / cell.y - 1, 0.f, 0.3f);
    float alone = std::min(cell.x * 0.62f, cell.y * 0.74f), beside = side * (wide ? 0.68f : 0.54f + 0.36f * spare);
    Vec2 away = wide ? Vec2{-0.17f * cell.x, 0} : Vec2{-(0.09f + 0.2f * spare) * cell.x, 0.12f * cell.y};
    _numberParent->setScale(std::lerp(alone, beside, _aside) / _number->size());
    _numberParent->setAnchoredPosition(middle + away * _aside);

    float scale = side / _content->width();
    if (scale <= 0) return;
    Vec2 inset = (wide ? Vec2{0.36f, 0.46f} : Vec2{0.25f, 0.26f}) * side;
    _content->setScale(scale);
    _prizeArt->setAnchoredPosition(Vec2{cell.x / 2 - inset.x, inset.y - cell.y / 2} / scale);
    if (_daubArt && _cellBackground) _daubArt->setPlate(_cellBackground->object().size() / scale, -middle / scale);
}

void CellView::disable() {
    _tapEnabled = false;
    restNumber();
}

void CellView::setCellColors(const Text& defaultMat, const Colour& defaultColor) {
    if (!defaultMat.empty()) _number->setFontMaterial(defaultMat);
    _default = defaultColor;
    _number->setColour(_default);
}

void CellView::setCellGradeColor(const Colour& colour) {
    if (_cellBackground) _cellBackground->setColour(colour);
}

// What reaches over its edges then lies above its neighbours.
void CellView::toFront() {
    object().toFront();
    object().parent()->toFront();
}

Object* CellView::layerAbove() const {
    return _parentCard ? _parentCard->bingoParent() : nullptr;
}

void CellView::tapMe() {
    if (!_tapEnabled || !_cell || !_cell->requestDaub(BingoCardCell::Reason::Called)) return;
    if (auto* round = Context::Get<BingoInformation>()) SoundPlayer::PlaySoundClip(round->getDaubSound());
}

bool CellView::checkCall(char letter, int32_t number) const {
    return _cell && _cell->letter() == letter && _cell->number() == number;
}

// The called number

void CellView::animateMatchingBallCalled() {
    _iWasCalled = true;
    if (!_isHighlight) return;
    Sequence(this).wait(Helpers::settingFloat(Constants::Settings::DaubHighlighterDelayId)).call([this] {
        if (_tapEnabled && waitsForDaub()) highlightCell();
    });
}

void CellView::wearGlasses() {
    _isHighlight = true;
    if (_tapEnabled && waitsForDaub()) highlightCell();
}

void CellView::highlightCell() {
    constexpr double breath = 1;
    _highlighter.kill();
    _highlighter = Sequence(this);
    _highlighter.append(tween::colourTo(_number, _highlight, breath).ease(Ease::InOutSine))
        .join(tween::scaleTo(_number->object(), _highlightScaleSize, breath).ease(Ease::InOutSine))
        .loops(-1, Loop::Yoyo);
    if (!_calledGlow) return;
    toFront();
    _calledGlow->object().setActive(true);
    _calledGlow->setAlpha(0);
    Sequence(this).append(tween::fadeTo(_calledGlow, 1, 0.2));
}

void CellView::setHighlight() {
    _number->setColour(_highlight);
    if (!_calledGlow || !_cell || _cell->daubed()) return;
    toFront();
    _calledGlow->object().setActive(true);
    _calledGlow->setAlpha(1);
}

void CellView::disableHighlight() {
    _highlighter.kill();
    _number->object().setScale(1);
    _number->setColour(_default);
    if (_calledGlow) _calledGlow->object().setActive(false);
}

void CellView::restNumber() {
    _reminder.kill();
    _number->object().setRotation(0);
    disableHighlight();
}

void CellView::onEasyModeAlert() {
    if (!waitsForDaub() || std::exchange(_easyModeCalled, true)) return;
    toFront();
    _highlighter.kill();  // under the reading glasses it breathes, and would shrink again at a blow
    if (_isHighlight) _number->setColour(_highlight);
    Object& number = _number->object();
    _reminder = Sequence(this);
    _reminder.append(tween::scaleTo(number, 2, 0.25))
        .append(tween::turnBy(number, 360, 0.75).ease(Ease::InOutBack))
        .append(tween::scaleTo(number, 1, 0.25))
        .wait(10)
        .loops(-1);
}

// Daubs

void CellView::setUpDaubArt() {
    if (!_cell || !_parentCard || !Game::Me()) return;
    _daubArt = SharedDaub::Make(Game::Me()->getActiveDaubber(), 0, {}, _parentCard->bingoParent(), _cell->reason());
    if (!_daubArt) return;
    _daubArt->putOnCell(_cell->isFreeCell() ? std::nullopt : std::optional(_cell->number()));
    Object& art = _daubArt->object();
    art.setParent(_content.get());
    art.stretch();
    art.setScale(1);
    art.setActive(false);
    fit();
}

void CellView::createDaubArt() {
    if (!_daubArt) setUpDaubArt();
    if (_daubArt) _daubArt->setBingoLevel(0);
}

void CellView::showDaub() {
    restNumber();
    killBlockingAnimation();
    _number->object().setActive(false);
    if (_cellBackground) _cellBackground->setColour(_daubedColour);
    if (!_daubArt) return;
    toFront();
    _daubArt->object().setActive(true);
    _daubArt->object().toFront();
}

Sequence CellView::animateDaub() {
    return Sequence(this).call([this] { showDaub(); }).onComplete([this] { completeDaubAnimation(); });
}

Sequence CellView::animateDaubFree() {
    return Sequence(this).call([this] { createDaubArt(); }).append(animateDaub());
}

void CellView::completeDaubAnimation() {
    _daubAnimationCompleted = true;
    onDaubAnimationComplete();
    onDaubAnimationComplete.clear();
}

Sequence CellView::animateBadDaub() {
    Sequence blush(this);
    blush.call([] {
        if (auto* round = Context::Get<BingoInformation>()) SoundPlayer::PlaySoundClip(round->badDaub());
    });
    if (_cellBackground) blush.append(tween::flash(_cellBackground, 0.45, _badDaubColour));
    return blush;
}

Sequence CellView::animateDaubScoringEvent(const ScoringEvent& daubScoringEvent, bool showPoints) {
    if (daubScoringEvent.descriptor != "BadDaub") killBlockingAnimation();
    return Sequence(this).call([this, daubScoringEvent, showPoints] {
        if (showPoints) showPopUp(daubScoringEvent);
    });
}

void CellView::showPopUp(const ScoringEvent& event) const {
    TabulonMLPtr pointsCount = Helpers::settingZML("bingo_core_tournament_points_req");
    if ((pointsCount && !pointsCount->canAfford()) || isMuted(event.message)) return;
    if (!Context::Get<BingoInformation>()) return;
    SharedQuickPopUp1::Stamp stamp;
    int32_t colour = event.points < 0 ? -1 : inRound::boostLevel();
    Vec2 at = object().toWorld({0, -0.14f * object().height()});
    if (auto* points = SharedQuickPopUp1::MakeAlt(at, stamp, event.message, colour, {}, layerAbove()))
        points->object().setWidth(object().width() / stamp.scale);
}

void CellView::showName(const Text& name, int32_t boostLevel, Action onEnd) const {
    constexpr Vec2 share{0.86f, 0.42f};  // grown to its largest it still keeps to the lower half
    Vec2 at = object().toWorld({0, -0.24f * object().height()});
    if (auto* words = SharedQuickPopUp1::Make(at, name, boostLevel, std::move(onEnd), layerAbove()))
        words->object().setSize(object().size() * share);
}

void CellView::animateIncludedInBingo(BingoCard& card) {
    if (!_daubArt) setUpDaubArt();
    int32_t level = std::clamp(card.bingoCount(), 1, SharedDaub::highestLevel);
    Game::WaitOneFrame([art = _daubArt, level] {
        if (art) art->setBingoLevel(level);
    });
}

// The prize

Sequence CellView::setPrizeParent(SharedCardItem* item) {
    if (!item || !_cell) return {};
    _cardItemStored = item;
    if (BingoCard* card = _cell->card()) card->highlightInstantWin(*_cell);
    // Here it waits unseen for whatever comes before its arrival, and goes when the card does.
    item->object().setParent(_prizeArt.get());
    item->object().toBack();
    item->object().stretch();
    item->hideItem();
    return Sequence(this).call([this] { moveNumberAside(1); });
}

void CellView::moveNumberAside(float share) {
    tween::to(
        this, [this] { return _aside; },
        [this](float now) {
            _aside = now;
            fit();
        },
        share, 0.2);
}

void CellView::popitemReadyAnimation() {
    SharedCardItem* item = _cardItemStored.get();
    if (!item || item->claimed() || !item->sprite() || !_cell || _cell->daubed()) return;
    Image* picture = item->sprite();
    Object& sprite = picture->object();
    picture->setAlpha(0);
    toFront();
    Sequence(item)
        .append(tween::scaleTo(sprite, _itemReadyScaleUpSize, _itemScaleInDuration).ease(Ease::InOutCubic))
        .join(tween::fadeTo(picture, 1, _itemScaleInDuration).ease(Ease::Linear))
        .append(tween::turnTo(sprite, _itemScaleInRotateValue, _itemScaleInRotateDuration)
                    .ease(Ease::InSine)
                    .loops(_itemScaleInRotateLoops, Loop::Yoyo))
        .append(tween::scaleTo(sprite, _itemReadyScaleDownSize, _itemScaleInDuration).ease(Ease::InOutCubic))
        .join(tween::fadeTo(picture, _itemFadeOutValue, _itemScaleInDuration).ease(Ease::Linear))
        .join(tween::turnTo(sprite, 0, _itemScaleInDuration))
        .append(tween::scaleTo(sprite, 1, 0.15))
        .join(tween::fadeTo(picture, 1, 0.15));
}

// One short of a bingo

void CellView::setCellAsBlocking() {
    if (inRound::additionalDaubs()) return startBingoReadyLoopSequence();
    if (_rimmed) return;
    setBingoReadyFrame();
    double now = Clock::current().gameTime();
    if (_bingoReadySound && std::exchange(*lastReadyChime, now) != now) SoundPlayer::PlaySoundClip(_bingoReadySound);
}

Sequence CellView::fadeFrameIn() {
    _frameLoop.kill();
    _rimmed = true;
    toFront();
    _bingoReadyFrame->setActive(true);
    _bingoReadyFrame->setScale(1);
    return Sequence(this)
        .append(tween::fadeTo(_bingoReadyFrameImage, 0, 0.15))
        .append(tween::fadeTo(_bingoReadyFrameImage, 1, 0.5));
}

void CellView::setBingoReadyFrame() {
    _frameLoop = fadeFrameIn();
}

bool CellView::isBlocking() const {
    BingoCard* card = _cell ? _cell->card() : nullptr;
    if (!card) return false;
    const BingoCard::Cells& cells = card->blockingBingoCells();
    return std::find(cells.begin(), cells.end(), _cell.get()) != cells.end();
}

void CellView::startBingoReadyLoop() {
    if (isBlocking()) startBingoReadyLoopSequence();
}

void CellView::pauseBingoReadyLoop() {
    if (isBlocking()) pauseBingoReadyLoopSequence();
}

void CellView::startBingoReadyLoopSequence() {
    _frameLoop = fadeFrameIn();
    _frameLoop
        .append(tween::scaleTo(_bingoReadyFrame, _bingoReadyFrameScale, _bingoReadyLoopDuration).ease(Ease::InSine))
        .join(tween::colourTo(_number, _bingoReadyTextColor, _bingoReadyLoopDuration).ease(Ease::InSine))
        .loops(-1, Loop::Yoyo);
}

void CellView::pauseBingoReadyLoopSequence() {
    _frameLoop.kill();
    _number->setColour(_default);
    _frameLoop = Sequence(this);
    _frameLoop.append(tween::scaleTo(_bingoReadyFrame, 1, _bingoReadyLoopDuration).ease(Ease::InSine))
        .join(tween::fadeTo(_bingoReadyFrameImage, 1, 0.15));
}

void CellView::killBlockingAnimation() {
    if (!std::exchange(_rimmed, false)) return;
    _frameLoop.kill();
    _number->setColour(_default);
    _frameLoop = Sequence(this);
    _frameLoop.append(tween::fadeTo(_bingoReadyFrameImage, 0, 0.25)).call([this] {
        _bingoReadyFrame->setActive(false);
    });
}
