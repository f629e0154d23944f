#include "room/card/shared_bingo_card.hpp"

#include "base/registry/convert_geometry.hpp"
#include "bingo/flow/bingo_state.hpp"
#include "common/rules/feature_unlocks.hpp"
#include "common/rules/player_room.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/tweens.hpp"
#include "engine/particles/particles.hpp"
#include "framework/screens/context.hpp"
#include "fx/tween/overlays.hpp"
#include "room/card/active_bingo_card_cell.hpp"
#include "room/card/in_round.hpp"
#include "room/daub/shared_daub.hpp"

using CardView = SharedBingoCard;

const ClassInfo CardView::info("SharedBingoCard", &MonoPoolable::info, makes<CardView>(),
                               {field("_columns", &CardView::_columns),
                                field("_headerObj", &CardView::_headerObj),
                                field("_bgImage", &CardView::_bgImage),
                                field("_letters", &CardView::_letters),
                                field("_letterHolders", &CardView::_letterHolders),
                                field("_headerFlashImages", &CardView::_headerFlashImages),
                                field("_frames", &CardView::_frames),
                                field("_setCellColors", &CardView::_setCellColors),
                                field("_defaultCellMat", &CardView::_defaultCellMat),
                                field("_defaultCardColour", &CardView::_defaultCardColour),
                                field("_bingoParent", &CardView::_bingoParent),
                                field("_freeCell", &CardView::_freeCell),
                                field("_fireCardParticle", &CardView::_fireCardParticle),
                                field("_fireLoop", &CardView::_fireLoop),
                                field("_fireCardBacking", &CardView::_fireCardBacking),
                                field("_fireCardBackingNoHeader", &CardView::_fireCardBackingNoHeader),
                                field("_fireCardOffset4CardDisplay", &CardView::_fireCardOffset4CardDisplay),
                                field("_fireCardMoveOffset", &CardView::_fireCardMoveOffset),
                                field("_fireCardMoveDuration", &CardView::_fireCardMoveDuration),
                                field("_superChargerImage", &CardView::_superChargerImage),
                                field("_superChargerColor", &CardView::_superChargerColor),
                                field("_superChargerPopsizeIncrease", &CardView::_superChargerPopsizeIncrease),
                                field("_tallHeight", &CardView::_tallHeight),
                                field("_flatHeight", &CardView::_flatHeight),
                                field("_headerHeight", &CardView::_headerHeight),
                                field("_leastWidth", &CardView::_leastWidth),
                                field("_mostTallWidth", &CardView::_mostTallWidth),
                                field("_mostFlatWidth", &CardView::_mostFlatWidth)});

void CardView::show(const Ref<Object>& object, bool shown) {
    if (object) object->setActive(shown);
}

// Binding

void CardView::make(IBingoCard& card, Header header, int cardId) {
    _card = &card;
    _headerVisible = header == Header::Visible;
    _cardId = cardId;
    setup();
}

void CardView::setup() {
    Tweens::current().kill(this);
    _animationQueue.clear();
    _line.clear();
    _queuedBingo = _lastBingo = 0;
    _firstBingoDone = false;
    _playedInstantWins = 0;
    _currentAnimationComplete = true;
    _swelling = 0;

    if (_bingoParent) _bingoParent->destroyChildren();
    if (_superChargerImage) _superChargerImage->object().setActive(false);
    for (const Ref<Image>& frame : _frames) frame->setColour(_defaultCardColour);
    for (const Ref<Image>& flash : _headerFlashImages) flash->setAlpha(0);
    enableHeader(_headerVisible);
    bindCells();
    reshape(object().size());

    auto* round = Context::Get<BingoState>();
    if (!round) return;
    _stateChanges = round->onStateChanged.add(this, &CardView::handleBingoStateChange);
    if (Helpers::showDevGradedUIElements()) colourCellsByGrade();
}

void CardView::bindCells() {
    _cells.clear();
    for (char letter : bingo::letters)
        for (int row = 0; row < bingo::side; ++row) {
            std::string path = std::string("columns/") + letter + "/" + std::to_string(row);
            Object* place = _columns ? _columns->child(path) : nullptr;
            auto* view = place ? place->getBelow<ActiveBingoCardCell>() : nullptr;
            if (!view) throw GameError(object().path() + " has no cell at " + path);
            BingoCardCell& cell = _card->cellAt(letter, row);
            cell.setActiveCell(view);
            view->initialize(*this, cell);
            if (_setCellColors) view->setCellColors(_defaultCellMat, _defaultCardColour);
            _cells.push_back(view);
        }
}

void CardView::colourCellsByGrade() {
    BingoCard* card = bingoCard();
    if (!card) return;
    const BingoCard::Cells& coming = card->cellsBallWillBeCalled();
    for (const Ref<ActiveBingoCardCell>& view : _cells) {
        bool comes = std::find(coming.begin(), coming.end(), view->cell()) != coming.end();
        view->setCellGradeColor(comes                                    ? Colour{0, 1, 0, 1}
                                : card->isCellBlackListed(*view->cell()) ? Colour{1, 0, 0, 1}
                                                                         : Colour{0.5f, 0.5f, 0.5f, 1});
    }
}

void CardView::handleBingoStateChange(MonoState* state, MonoState*) {
    for (const Ref<ActiveBingoCardCell>& cell : _cells)
        if (dynamic_cast<BingoState::StatePlaying*>(state))
            cell->enable();
        else if (dynamic_cast<BingoState::StateAfterGame*>(state))
            cell->disable();
}

void CardView::dispose() {
    _stateChanges.disconnect();
    Tweens::current().kill(this);
    for (const Ref<Image>& flash : _headerFlashImages) Tweens::current().kill(flash.get());
    if (BingoCard* card = bingoCard()) {
        card->clearLoopingHighlightedCells();
        card->clearAllBlockingCells();
    }
    for (const Ref<ActiveBingoCardCell>& view : _cells) {
        if (view->cell()) view->cell()->setActiveCell(nullptr);
        view->clear();
    }
    if (_bingoParent) _bingoParent->destroyChildren();
}

Object* CardView::getCellAtCall(char letter, int32_t number) const {
    for (const Ref<ActiveBingoCardCell>& cell : _cells)
        if (cell->checkCall(letter, number)) return &cell->object();
    return nullptr;
}

void CardView::hidePrize(int32_t prizeTypeId) {
    if (_card) _card->hidePrize(prizeTypeId);
}

void CardView::freeDaub() {
    if (_card) _card->freeDaub();
}

// The letters

void CardView::enableHeader(bool enabled) {
    enableHeaderV2(enabled);
    if (_bgImage) _bgImage->setOffsetMax({0, enabled ? 0.f : 13.f});
}

void CardView::enableHeaderV2(bool enabled) {
    for (const Ref<Object>& part : _headerObj) show(part, enabled);
    if (_columns && std::exchange(_gridBelowHeader, enabled) != enabled)
        _columns->setOffsetMax(_columns->offsetMax() + Vec2{0, enabled ? -_headerHeight : _headerHeight});
    if (!enabled) return;
    for (size_t i = 0; i < std::min(_letters.size(), _letterHolders.size()); ++i) {
        _letters[i]->setParent(_letterHolders[i].get());
        _letters[i]->setPivot({0.5f, 0.5f});
        _letters[i]->stretch();
        _letters[i]->setScale(1);
    }
}

void CardView::flashHeader(char letter) {
    auto column = static_cast<size_t>(bingo::columnOf(letter));
    if (!_headerVisible || column >= _headerFlashImages.size()) return;
    Image* flash = _headerFlashImages[column].get();
    Tweens::current().kill(flash);
    Sequence(flash)
        .append(tween::fadeTo(flash, 1, 0.5).ease(Ease::OutCubic))
        .append(tween::fadeTo(flash, 0, 1.5).ease(Ease::InCubic));
}

// Its place

float CardView::heightFor(Rows rows) const {
    return (rows == Rows::One ? _tallHeight : _flatHeight) - (_headerVisible ? 0 : _headerHeight);
}

float CardView::widthFor(Rows rows, float room) const {
    return std::max(_leastWidth, std::min(room, rows == Rows::One ? _mostTallWidth : _mostFlatWidth));
}

// What floats above the cells (a line that is celebrated, a prize that is taken) stays over its own.
void CardView::reshape(Vec2 size) {
    std::vector<std::pair<Object*, Vec2>> floating;
    if (_bingoParent && _columns)
        for (Object* each : _bingoParent->children())
            floating.emplace_back(each, _columns->toLocal(each->worldPosition()));
    Vec2 before = _columns ? _columns->size() : size;
    object().setSize(size);
    for (const Ref<ActiveBingoCardCell>& cell : _cells) cell->fit();
    for (auto [each, place] : floating) {
        Vec2 now = _columns->size();
        each->setWorldPosition(_columns->toWorld({place.x * now.x / before.x, place.y * now.y / before.y}));
    }
}

void CardView::moveTo(Vec2 position, Vec2 size, float scale, double seconds) {
    auto step = [=, this, from = object().localPosition(), fromSize = object().size(),
                 fromScale = _restScale](float share) {
        reshape(mix(fromSize, size, share));
        object().setLocalPosition(mix(from, position, share));
        _restScale = std::lerp(fromScale, scale, share);
        object().setScale(_restScale + _swelling);
    };
    _move.kill();
    if (seconds <= 0) return step(1);
    _move = Sequence(this);
    _move.append(tween::between(this, 0.f, 1.f, seconds, step));
}

Tween CardView::swell(float by, double seconds) {
    return tween::to(
        this, [this] { return _swelling; },
        [this](float now) {
            _swelling = now;
            object().setScale(_restScale + _swelling);
        },
        by, seconds);
}

// Celebrations

Sequence CardView::animateBingo(BingoReason reason, int32_t bingoPoints, const BingoCard::Cells& line) {
    if (reason != BingoReason::Blackout)
        for (BingoCardCell* cell : line) _line.push_back(cell->activeCell());
    return Sequence(this).call([=, this] { requestCelebration(reason, bingoPoints); });
}

bool CardView::owesCheer() const {
    const BingoCard* card = bingoCard();
    return card && card->bingoCount() + card->instantWins() > _queuedBingo;
}

void CardView::requestCelebration(BingoReason reason, int32_t bingoPoints) {
    BingoCard* card = bingoCard();
    if (!card) return;
    if (inRound::additionalDaubs() && !std::exchange(_firstBingoDone, true)) swapBingoAssets();
    _lastBingo = card->bingoCount() + card->instantWins();
    bool blackout = reason == BingoReason::Blackout;
    bool instant = !blackout && card->instantWins() > _playedInstantWins;
    if (instant) ++_playedInstantWins;
    queueBingoAnimation({.BingoPoints = bingoPoints, .IsBlackout = blackout, .HasInstantBingo = instant});
    tryPlayBingoAnimation();
}

void CardView::queueBingoAnimation(cachedBingoAnimtion celebration) {
    if (!celebration.IsBlackout) ++_queuedBingo;
    celebration.BingoAmount = _queuedBingo;
    // A full card is celebrated last.
    _animationQueue.insert(std::ranges::find(_animationQueue, true, &cachedBingoAnimtion::IsBlackout), celebration);
}

void CardView::tryPlayBingoAnimation() {
    if (_currentAnimationComplete) playQueuedAnimations();
}

void CardView::playQueuedAnimations() {
    // Lines that one daub has completed come as one request, and each gets its own celebration.
    bool lineWaits = !_animationQueue.empty() && !_animationQueue.front().IsBlackout;
    if (!lineWaits && _queuedBingo < _lastBingo) queueBingoAnimation({.HasInstantBingo = true});
    if (_animationQueue.empty()) return _line.clear();
    cachedBingoAnimtion next = _animationQueue.front();
    _animationQueue.pop_front();
    lightUp(next.IsBlackout ? _cells : _line);
    if (next.IsBlackout)
        createBlackoutBingoAnimation(next.BingoPoints);
    else
        createBingoAnimation(next);
}

void CardView::lightUp(const std::vector<Ref<ActiveBingoCardCell>>& cells) {
    BingoCard* card = bingoCard();
    for (const Ref<ActiveBingoCardCell>& cell : cells)
        if (card && cell && cell->daubAnimationCompleted()) cell->animateIncludedInBingo(*card);
}

// The shout hides two rows for a moment. The answer is the lower of those two that the player needs least: a called
// number that waits for its daub counts most, then the line that has won.
int CardView::quietestRow() const {
    std::array<int, bingo::side> need{1, 0, 0, 0, 2};  // the middle looks best
    for (const Ref<ActiveBingoCardCell>& view : _cells) {
        if (!view->cell()) continue;
        bool won = std::find(_line.begin(), _line.end(), view) != _line.end();
        need[static_cast<size_t>(view->cell()->row())] += view->waitsForDaub() ? 100 : won ? 3 : 0;
    }
    size_t best = 1;
    for (size_t row = 2; row < need.size(); ++row)
        if (need[row - 1] + need[row] < need[best - 1] + need[best]) best = row;
    return static_cast<int>(best);
}

// The streak

Sequence CardView::applySuperChargerToCard() {
    if (!_superChargerImage) return {};
    using TweenSequenceExtensions::DOFadeToColour;
    Object& badge = _superChargerImage->object();
    badge.setScale(1);
    return Sequence(this)
        .call([this] {
            _superChargerImage->object().setActive(true);
            if (_freeCell && _freeCell->daubArt()) _freeCell->daubArt()->object().setActive(false);
        })
        .append(DOFadeToColour(_superChargerImage.get(), _superChargerColor, 1, 0))
        .append(Sequence()
                    .append(tween::scaleTo(badge, 1.75f, 0.15))
                    .append(tween::scaleTo(badge, 1, 0.15))
                    .insert(0.25, DOFadeToColour(_superChargerImage.get(), Colour::white, 0, 0.15))
                    .ease(Ease::OutCubic));
}

Sequence CardView::enableFireCard(bool hideHeader, int cardNum) {
    auto ignite = [=, this] {
        if (_fireCardParticle) _fireCardParticle->restart();
        show(hideHeader ? _fireCardBackingNoHeader : _fireCardBacking, true);
        show(_fireLoop, !hideHeader);
        // Of four cards, a right one keeps its glow off its neighbour.
        bool right = cardNum % 2 == 1 && Helpers::is4CardLayoutSet();
        for (const Ref<Object>& glow : {_fireCardBacking, _fireCardBackingNoHeader})
            if (glow)
                glow->setOffsetMin({right ? _fireCardOffset4CardDisplay : -glow->offsetMax().x, glow->offsetMin().y});
    };
    return Sequence(this)
        .append(tween::moveBy(object(), {0, _fireCardMoveOffset}, _fireCardMoveDuration).ease(Ease::Linear))
        .call(ignite)
        .append(tween::moveBy(object(), {0, -_fireCardMoveOffset}, _fireCardMoveDuration).ease(Ease::Linear));
}
