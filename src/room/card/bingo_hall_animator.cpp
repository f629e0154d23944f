#include "room/card/bingo_hall_animator.hpp"

#include "base/life/callback.hpp"
#include "bingo/caller/bingo_ball_caller.hpp"
#include "bingo/flow/bingo_state.hpp"
#include "bingo/flow/going_on.hpp"
#include "bingo/player/active_cards.hpp"
#include "bingo/player/bingo_player.hpp"
#include "bingo/room/bingo_information.hpp"
#include "bingo/room/bingo_room_settings.hpp"
#include "common/audio/voice_player.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/constants_bingo.hpp"
#include "common/settings/settings.hpp"
#include "data/live/row_set.hpp"
#include "data/user/user.hpp"
#include "features/tutorial/animators/tutorial_animators.hpp"
#include "framework/builders/bingo_hall_invoker.hpp"
#include "framework/root/game.hpp"
#include "fx/trails/particle_trail_creator.hpp"
#include "fx/tween/sequence_extensions.hpp"
#include "room/card/active_bingo_card_cell.hpp"
#include "room/card/shared_bingo_card.hpp"
#include "room/daub/daub_highlighter.hpp"
#include "room/hall/modal_bingo_room.hpp"
#include "room/prizes/shared_card_item.hpp"

using HallAnimator = BingoHallAnimator;

const ClassInfo HallAnimator::info("BingoHallAnimator", &Component::info, makes<HallAnimator>(),
                                   {field("_pregameItemWaveDelay", &HallAnimator::_pregameItemWaveDelay)});

namespace {
constexpr std::string_view HideItemGenerationKey = "bingo_skip_item_generation";
constexpr std::string_view ShowPointDeductionsettingKey = "bingo_show_point_on_daub";  // who meets it sees no points

bool ruleIsMet(std::string_view setting) {
    TabulonMLPtr rule = Helpers::settingZML(setting);
    return rule && rule->canAfford();
}

// There the lesson shows what was won, and the prize stays where it is.
bool isFirstPlannedRound() {
    if (Helpers::settingInt(Constants::Settings::FTUERiggedProgression) != 1 || !Game::Me()) return false;
    TabulonRowSet* stats = Game::Me()->getRowSet("stats");
    TabulonRowPtr played = stats ? stats->getKey("games_played") : nullptr;
    return played && played->getInt("c") == 1;
}

Sequence stampOn(ActiveBingoCardCell& view) {
    return Sequence(&view).call([&view] { view.createDaubArt(); }).append(view.animateDaub());
}
}  // namespace

void HallAnimator::onCreated() {
    if (auto* invoker = object().get<BingoHallInvoker>())
        invoker->onRoomCreated.add(this,
                                   [this](MonoModal& room) { _bingoRoomModal = dynamic_cast<ModalBingoRoom*>(&room); });
    if (auto* cards = object().get<ActiveCards>())
        _cardsCreated = cards->onCardsCreated.add(this, &HallAnimator::addBingoCardListeners);
    if (auto* caller = object().get<BingoBallCaller>()) caller->onBallCalled.add(this, &HallAnimator::handleBallCalled);
    if (auto* round = object().get<BingoState>())
        round->onStateChanged.add(this, [this](MonoState* state, MonoState*) {
            if (dynamic_cast<BingoState::StatePreGame*>(state)) animatePreGame();
            if (dynamic_cast<BingoState::StatePlaying*>(state)) followGlasses();
        });
}

void HallAnimator::addBingoCardListeners() {
    _cardsCreated.disconnect();
    for (BingoCard* card : object().get<ActiveCards>()->bingoCards()) {
        card->onGotBingo.add(this, &HallAnimator::handleGotBingo);
        for (BingoCardCell* cell : card->allCells()) {
            if (cell->daubed() && cell->activeCell()) cell->activeCell()->animateDaubFree();
            cell->onDaubRequested.add(this, &HallAnimator::handleDaubStatusChanged);
            cell->onPrizeAdded.add(this, &HallAnimator::handlePrizeAdded);
            cell->onPrizeClaimed.add(this, &HallAnimator::handlePrizeClaimed);
        }
    }
}

// Before the first ball

void HallAnimator::animatePreGame() {
    if (!_bingoRoomModal) return (void)nextFrame([this] { onPregameComplete(); });
    auto readyGo = [this] {
        if (_bingoRoomModal) _bingoRoomModal->animateReadyGo(whileAlive(this, [this] { onPregameComplete(); }));
    };
    // What he opens over his cards meanwhile is not covered by their gifts, and he misses none of this.
    Action lessonAndGo = whileAlive(this, [this, readyGo] { playLesson(readyGo); });
    Action gifts = whileAlive(this, [this, lessonAndGo] {
        Sequence rewards(this);
        if (_bingoRoomModal) rewards.append(_bingoRoomModal->animateBingoStreakRewards());
        rewards.onComplete([lessonAndGo] { bingo::whenRoundMayGoOn(lessonAndGo); });
    });
    Sequence(this).append(_bingoRoomModal->animateRoomIn()).onComplete([this, gifts] {
        Sequence prizes(this);
        if (!ruleIsMet(HideItemGenerationKey)) prizes.append(animatePregamePrizesIn());
        prizes.onComplete([gifts] { bingo::whenRoundMayGoOn(gifts); });
    });
}

// An event's room may begin with a tutorial.
void HallAnimator::playLesson(const Action& andThen) {
    BingoRoomSettingsPtr room = object().get<BingoInformation>()->bingoRoomSettings();
    if (!room || !room->liveOp || !SharedLiveOpTutorial::Make(andThen)) andThen();
}

Sequence HallAnimator::animatePregamePrizesIn() {
    Sequence waves;
    waves.wait(0.2);
    const std::vector<SoundClipPtr>& sounds = object().get<BingoInformation>()->itemsGenerated();
    size_t sound = 0;
    double at = 0;
    for (const Wave& wave : std::exchange(_pregamePrizes, {})) {
        for (const PrizeAnim& prize : wave.prizes) waves.insert(at, animatePrizeIn(prize, Trail::No));
        if (sound < sounds.size() && sounds[sound]) TweenSequenceExtensions::InsertSound(waves, at, sounds[sound++]);
        at += _pregameItemWaveDelay;
    }
    return waves;
}

// Balls and daubs

void HallAnimator::handleBallCalled(const CalledBall& ball) {
    if (auto* cards = object().get<ActiveCards>()) {
        for (SharedBingoCard* view : cards->cards()) view->flashHeader(ball.letter);
        for (BingoCard* card : cards->bingoCards())
            if (BingoCardCell* cell = card->findCell(ball); cell && cell->activeCell())
                cell->activeCell()->animateMatchingBallCalled();
    }
    if (auto* voice = object().get<BingoHallVoice>()) voice->playBallCalled({&ball.letter, 1}, ball.number);
    if (_bingoRoomModal) _bingoRoomModal->animateBallCalled(ball);
}

void HallAnimator::followGlasses() {
    for (const TabulonRowPtr& row : {Game::Me()->personal(), daubHighlighter::chargesRow()})
        row->onUpdate.add(this, [this](TabulonRow*) { putGlassesOn(); });
    putGlassesOn();
}

// Those that he buys in the middle of a round shine at once. Once on, they stay for the whole round. Where the game
// daubs by itself he needs none.
void HallAnimator::putGlassesOn() {
    auto* round = object().get<BingoState>();
    BingoPlayer& player = object().get<ActiveCards>()->player();
    if (!round->playing() || round->outOfBalls() || player.wearsGlasses() || !daubHighlighter::worn()) return;
    if (Game::Me()->autoDaub()) return;
    player.gotGlasses();
    for (BingoCardCell* cell : object().get<BingoInformation>()->allCells())
        if (cell->activeCell()) cell->activeCell()->wearGlasses();
}

void HallAnimator::handleDaubStatusChanged(BingoCardCell& cell, DaubStatus status, Reason reason) {
    ActiveBingoCardCell* view = cell.activeCell();
    if (!view) return;
    Sequence daub(view);
    Sequence points = view->animateDaubScoringEvent(cell.daubScoringEvent(), !ruleIsMet(ShowPointDeductionsettingKey));
    if (status == DaubStatus::NotDaubbed) return (void)daub.append(view->animateBadDaub()).join(points);
    if (reason == Reason::PowerUpFree) daub.append(trailToCell(*view));
    daub.append(stampOn(*view)).append(points);
}

Sequence HallAnimator::trailToCell(ActiveBingoCardCell& cell) {
    ParticleTrailCreator* trails = _bingoRoomModal ? _bingoRoomModal->trailCreator() : nullptr;
    return trails ? trails->animateBingoRoomTrail(cell.prizeTarget(), false) : Sequence();
}

// Bingos

// A line is celebrated when all of its daubs can be seen: one of them may still be on its way from a power-up.
void HallAnimator::handleGotBingo(BingoCard& card, const BingoCard::Cells& cells, BingoReason reason,
                                  const ScoringEvent& score) {
    // An instant win is a line by itself, and a full card is all of them.
    BingoCard::Cells line = reason == BingoReason::Blackout ? card.allCells() : cells;
    for (BingoCardCell* cell : card.allCells())
        if (cell->daubed() && cell->prize() == Constants::CellPrizes::InstantWinId) line.push_back(cell);

    auto awaited = std::make_shared<int>(1);
    Action arrived = [this, awaited, card = Ref(&card), line, reason, points = score.points] {
        if (--*awaited == 0 && card) animateBingo(*card, line, reason, points);
    };
    for (BingoCardCell* cell : line) {
        ActiveBingoCardCell* view = cell->activeCell();
        if (!view || view->daubAnimationCompleted()) continue;
        ++*awaited;
        view->onDaubAnimationComplete.add(this, arrived);
    }
    arrived();
}

void HallAnimator::animateBingo(BingoCard& card, const BingoCard::Cells& cells, BingoReason reason, int32_t points) {
    VoicePlayer::PlayLocalizedVoiceFromAssetBundle("voices", "BINGO", {.volume = 0.5f});
    SharedBingoCard* view = object().get<ActiveCards>()->viewOf(card);
    if (!view) return;
    Sequence(this).append(view->animateBingo(reason, points, cells)).call([this] {
        if (_bingoRoomModal && _bingoRoomModal->countsForStreak()) _bingoRoomModal->updateBingoSteakCount();
    });
}

// Prizes

void HallAnimator::handlePrizeAdded(BingoCardCell& cell, CardItem& item) {
    PrizeAnim prize{item.shared_from_this(), &cell};
    bool fromHat = cell.prize() == Constants::CellPrizes::WitchHatId || item.witchHatItem;
    auto* round = object().get<BingoState>();
    if (fromHat || (round && round->playing())) return (void)animatePrizeIn(prize, fromHat ? Trail::No : Trail::Yes);

    auto wave = std::find_if(_pregamePrizes.begin(), _pregamePrizes.end(),
                             [&](const Wave& one) { return one.prizeId == cell.prize(); });
    if (wave == _pregamePrizes.end()) wave = _pregamePrizes.insert(wave, {cell.prize(), {}});
    wave->prizes.push_back(prize);
}

Sequence HallAnimator::animatePrizeIn(const PrizeAnim& prize, Trail trail) {
    ActiveBingoCardCell* view = prize.cell ? prize.cell->activeCell() : nullptr;
    if (!view) return {};
    if (!prize.item->sharedItem()) prize.item->createSharedItem();
    SharedCardItem* item = prize.item->sharedItem();
    if (!item) return {};
    Sequence arrival(item);
    if (trail == Trail::Yes) arrival.append(trailToCell(*view));
    return arrival.append(view->setPrizeParent(item)).append(item->animateReachedCell());
}

void HallAnimator::handlePrizeClaimed(BingoCardCell& cell, CardItem& item, DaubStatus status, Reason reason) {
    ActiveBingoCardCell* view = cell.activeCell();
    if (!view || status != DaubStatus::Daubbed || cell.prize() == 0) return;
    if (!item.sharedItem()) {  // it was never brought in
        item.createSharedItem();
        view->setPrizeParent(item.sharedItem());
    }
    Ref<SharedCardItem> prize = isFirstPlannedRound() ? nullptr : item.sharedItem();

    Sequence claim(view);
    if (reason == Reason::PowerUpFree) claim.append(trailToCell(*view));
    claim.call([prize] {
        if (prize) prize->hideItem();
    });
    claim.append(stampOn(*view)).wait(0.5);
    if (prize) claim.append(prize->animateClaimed());
}

// After the round

Sequence HallAnimator::animatePostGame(Action doNext) {
    if (_bingoRoomModal) return _bingoRoomModal->postGameAnimation(std::move(doNext));
    return Sequence().call(std::move(doNext));
}

void HallAnimator::setPostAnimationCallback(Action doNext) {
    if (_bingoRoomModal)
        _bingoRoomModal->setPostGameCallBack(std::move(doNext));
    else if (doNext)
        doNext();
}

Sequence HallAnimator::animateBingoCardsForTally() {
    return _bingoRoomModal ? _bingoRoomModal->animateCardstoCenter() : Sequence();
}
Sequence HallAnimator::animateBingoCardsToLeft() {
    return _bingoRoomModal ? _bingoRoomModal->animateCardstoLeft() : Sequence();
}
Sequence HallAnimator::animateBingoCardsOutro() {
    return _bingoRoomModal ? _bingoRoomModal->animateCardsOffScreen() : Sequence();
}
