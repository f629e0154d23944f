#include "room/hall/modal_bingo_room.hpp"

#include "base/registry/convert_geometry.hpp"
#include "base/text/format.hpp"
#include "base/time/clock.hpp"
#include "base/value/convert.hpp"
#include "bingo/flow/bingo_ender.hpp"
#include "bingo/player/active_cards.hpp"
#include "bingo/room/bingo_information.hpp"
#include "common/audio/music_play_list.hpp"
#include "common/audio/sound_player.hpp"
#include "common/content/content_slot.hpp"
#include "common/game/screens.hpp"
#include "common/remote/asset_bundle_loader.hpp"
#include "common/rules/player_room.hpp"
#include "common/scene_helpers/music.hpp"
#include "common/settings/settings.hpp"
#include "data/user/user.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/tweens.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "features/minigames/streak/bingo_streaks.hpp"
#include "features/minigames/streak/shared_streak_blast_rewards_intro.hpp"
#include "features/progression/restoring/story_claim.hpp"
#include "framework/builders/bingo_hall_invoker.hpp"
#include "framework/canvas/transform_extensions.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/dialogs/modal_confirm1.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/modal_screen_transition.hpp"
#include "framework/screens/waiting_veil.hpp"
#include "fx/skeleton/skeleton_animation_controller.hpp"
#include "fx/trails/particle_trail_creator.hpp"
#include "fx/tween/sequence_extensions.hpp"
#include "room/balls/ball_display.hpp"
#include "room/banners/shared_ready_go.hpp"
#include "room/card/bingo_card_placer.hpp"
#include "room/card/shared_bingo_card.hpp"
#include "room/counters/shared_bingo_counter.hpp"
#include "room/counters/shared_currency_counter.hpp"
#include "room/hall/grading_overlay.hpp"
#include "room/hall/leaving.hpp"
#include "room/offers/modal_additional_daubs.hpp"

const ClassInfo ModalBingoRoom::info(
    "ModalBingoRoom", &MonoModal::info, makes<ModalBingoRoom>(),
    {field("_left", &ModalBingoRoom::_left),
     field("_right", &ModalBingoRoom::_right),
     field("_middle", &ModalBingoRoom::_middle),
     field("_top", &ModalBingoRoom::_top),
     field("_background", &ModalBingoRoom::_background),
     field("_cardsCanvas", &ModalBingoRoom::_cardsCanvas),
     field("_callMoreCanvas", &ModalBingoRoom::_callMoreCanvas),
     field("_cardAreaRect", &ModalBingoRoom::_cardAreaRect),
     field("_cardCallMoreArea", &ModalBingoRoom::_cardCallMoreArea),
     field("_cardCallDefaultArea", &ModalBingoRoom::_cardCallDefaultArea),
     field("_waitingForPlayers", &ModalBingoRoom::_waitingForPlayers),
     field("_gameOverText", &ModalBingoRoom::_gameOverText),
     field("_gameOverWords", &ModalBingoRoom::_gameOverWords),
     field("_lampsOutWords", &ModalBingoRoom::_lampsOutWords),
     field("_loadingText", &ModalBingoRoom::_loadingText),
     field("_itemsCollectedText", &ModalBingoRoom::_itemsCollectedText),
     field("_bingoCardPlacer", &ModalBingoRoom::_bingoCardPlacer),
     field("_ballCallDisplay", &ModalBingoRoom::_ballCallDisplay),
     field("_trailCreator", &ModalBingoRoom::_trailCreator),
     field("_sicCurrencyCounter", &ModalBingoRoom::_sicCurrencyCounter),
     field("_sicCurrencyCounterPostGame", &ModalBingoRoom::_sicCurrencyCounterPostGame),
     field("_sicAnimTarget", &ModalBingoRoom::_sicAnimTarget),
     field("_itemsOrigin", &ModalBingoRoom::_itemsOrigin),
     field("_bingoStreakBingoCountParent", &ModalBingoRoom::_bingoStreakBingoCountParent),
     field("_animationController", &ModalBingoRoom::_animationController),
     field("_streakCounter", &ModalBingoRoom::_streakCounter),
     field("_streakBlastIntro", &ModalBingoRoom::_streakBlastIntro),
     field("_leaveButton", &ModalBingoRoom::_leaveButton),
     field("_devArea", &ModalBingoRoom::_devArea),
     field("_leaveBingoText", &ModalBingoRoom::_leaveBingoText),
     field("_leaveBingoTextStreak", &ModalBingoRoom::_leaveBingoTextStreak),
     field("_readySfxBundle", &ModalBingoRoom::_readySfxBundle),
     field("_goSfxBundle", &ModalBingoRoom::_goSfxBundle),
     field("_bingoSfxBundle", &ModalBingoRoom::_bingoSfxBundle),
     field("_ballCallSfxBundle", &ModalBingoRoom::_ballCallSfxBundle),
     field("_gameOverInSfx", &ModalBingoRoom::_gameOverInSfx),
     field("_gameOverOutSfx", &ModalBingoRoom::_gameOverOutSfx),
     field("_lastCallsSfx", &ModalBingoRoom::_lastCallsSfx),
     field("_lastCallsMusic", &ModalBingoRoom::_lastCallsMusic),
     field("_gameOverTextIntroEase", &ModalBingoRoom::_gameOverTextIntroEase),
     field("_gameOverTextIntroDuration", &ModalBingoRoom::_gameOverTextIntroDuration),
     field("_gameOverTextIntroRotateDuration", &ModalBingoRoom::_gameOverTextIntroRotateDuration),
     field("_middleAreaScalePostGame", &ModalBingoRoom::_middleAreaScalePostGame),
     field("_middleAreaScalePostGame2Card", &ModalBingoRoom::_middleAreaScalePostGame2Card),
     field("_repositionDuration", &ModalBingoRoom::_repositionDuration),
     field("_cardScaleDownDuration", &ModalBingoRoom::_cardScaleDownDuration),
     field("_easeIn", &ModalBingoRoom::_easeIn),
     field("_easeInOutElastic", &ModalBingoRoom::_easeInOutElastic),
     field("_showCollectionAfterGame", &ModalBingoRoom::_showCollectionAfterGame),
     field("_animateCardsOfAfterGame", &ModalBingoRoom::_animateCardsOfAfterGame),
     field("_premiumMilestoneRoom", &ModalBingoRoom::_premiumMilestoneRoom),
     field("_storyRoom", &ModalBingoRoom::_storyRoom),
     field("_backgroundPath", &ModalBingoRoom::_backgroundPath),
     field("_eventMusic", &ModalBingoRoom::_eventMusic)},
    {method("tapLeave", &ModalBingoRoom::tapLeave)});

namespace {
constexpr int32_t lastBalls = 8, lastBingos = 2;

// A room needs its round.
const DialogSample roomSamples("room_*", nullptr);

// In the room's own units, whatever the screen's pixels are.
float screenHeight() {
    return std::max(CanvasManager::SizeDelta().y, 1080.f);
}

void setShown(Object* object, bool shown) {
    if (object) object->setActive(shown);
}

// The frame that wants this music has no time to read it.
void readAhead(const Text& playlist) {
    PlaylistPtr music = playlist.empty() ? nullptr : MusicPlayListDefinition::find(playlist);
    if (!music) return;
    for (auto& track : music->tracks)
        if (track.clip) track.clip->waits();
}
}  // namespace

void ModalBingoRoom::Make(Step<ModalBingoRoom> initialization, const Text& key) {
    MonoModal::Make<ModalBingoRoom>(std::move(initialization), key);
}

ModalBingoRoom* ModalBingoRoom::current() {
    auto* invoker = Context::Get<BingoHallInvoker>();
    return invoker ? dynamic_cast<ModalBingoRoom*>(invoker->roomModal()) : nullptr;
}

// Setting up

void ModalBingoRoom::onStarted() {
    _activeCards = Context::Get<ActiveCards>();
    _bingoInfo = Context::Get<BingoInformation>();
    setShown(_waitingForPlayers.get(), false);
    setShown(_gameOverText.get(), false);
    setUpContent();
    if (!_bingoInfo || !_bingoInfo->bingoRoomSettings()) return;  // shown by itself, in a preview

    setLayer(CanvasManager::Layer::UI);
    _canUseBackButton = room::mayLeave();
    if (_leaveButton) _leaveButton->object().setActive(_canUseBackButton);
    followRound();
    readAhead(_lastCallsMusic);
    nextFrame([this] {
        if (isPaged()) setSecondPageVisibility(false);
    });
    _boostLevel = _bingoInfo->bingoRoomSettings()->boostLevel();
    if (auto* trails = dynamic_cast<BoostLevelParticleTrailCreator*>(trailCreator()))
        trails->setBoostLevel(_boostLevel);
    if (BingoStreaks::doesGameContributeToStreak(_boostLevel, _bingoInfo->cardAmount()))
        _streakId = BingoStreaks::getCurrentlyRunningBingoStreak();
    setShown(_bingoStreakBingoCountParent.get(), countsForStreak());
    if (_devArea) _devArea->setUp(countsForStreak());

    _cardsCanvas->setAlpha(0);
    setShown(_loadingText.get(), true);
    _outOfSight = screenHeight();
    for (Object* panel : {_left.get(), _right.get(), _top.get()})
        panel->setAnchoredPosition(panel->anchoredPosition() + Vec2{0, _outOfSight});
}

void ModalBingoRoom::followRound() {
    auto* ender = Context::Get<BingoEnder>();
    if (!ender) return;
    ender->outOfBallsInitial.add(this, &ModalBingoRoom::setButtonNonInteractive);
    ender->finishGame.add(this, &ModalBingoRoom::closePanels);
    if (_bingoInfo->ruleSet() == BingoInformation::RuleSet::BingosLeft)
        ender->onBingoCalled.add(this, [this](int32_t left) {
            if (left >= 0 && left <= lastBingos) announceLastCalls();
        });
    else
        ender->onBallCalled.add(this, [this](int32_t left) {
            if (left <= lastBalls) announceLastCalls();
        });
}

// The rooms of stories and of events take their scene and music from a pack.
void ModalBingoRoom::setUpContent() {
    if (_backgroundPath.empty() && data() && data()->has("acronym") && (_premiumMilestoneRoom || _storyRoom)) {
        auto entry = [&](const char* key) { return Convert::text((*data())[key]).string(); };
        std::string pack = _premiumMilestoneRoom ? entry("bundle") : "prog_" + entry("story") + "_core";
        auto inPack = [&](const std::string& name) { return Convert::text(List{pack, name}); };
        _eventMusic = inPack(_premiumMilestoneRoom ? "eventPlaylist" : "progressionPlaylist");
        _backgroundPath = inPack(entry("acronym") + (_premiumMilestoneRoom ? "_Background" : "_Background-soft"));
    }
    if (!_backgroundPath.empty()) Helpers::SetContent(_background.get(), _backgroundPath);
    if (_eventMusic.empty()) return;
    Action play = whileAlive(this, [this] {
        auto* music = Context::Get<ContextMusic>();
        if (PlaylistPtr playlist = MusicPlayListDefinition::find(_eventMusic); playlist && music)
            music->pushContextOverride(playlist);
    });
    Text pack = TemplateSource(_eventMusic).bundle;
    pack.empty() ? play() : AssetBundleLoader::whenLoaded(pack, play);
}

bool ModalBingoRoom::countsForStreak() const {
    return _streakId != 0 && _streakId == BingoStreaks::getCurrentlyRunningBingoStreak();
}

Object* ModalBingoRoom::cardHolder() {
    return _bingoCardPlacer ? &_bingoCardPlacer->object() : nullptr;
}

void ModalBingoRoom::addCard(ICardView& card) {
    if (auto* view = dynamic_cast<SharedBingoCard*>(&card); view && _bingoCardPlacer) _bingoCardPlacer->addCard(*view);
}

bool ModalBingoRoom::isPaged() const {
    return !Helpers::is4CardLayoutSet() && _activeCards && _activeCards->bingoCards().size() > 2;
}

void ModalBingoRoom::setSecondPageVisibility(bool visible) {
    if (!_activeCards || !_bingoCardPlacer) return;
    auto views = _activeCards->cards();
    for (size_t i = 2; i < views.size(); ++i) views[i]->object().setActive(visible);
    nextFrame([this, visible] {
        if (_bingoCardPlacer) setShown(_bingoCardPlacer->pageButtonArea(), visible);
    });
}

// In play

Sequence ModalBingoRoom::animateRoomIn() {
    auto drop = [this](Object* panel) { return tween::moveBy(panel, {0, -_outOfSight}, 1).ease(Ease::OutBounce); };
    Sequence sequence(this);
    sequence.call([this] { setShown(_loadingText.get(), false); });
    sequence.append(tween::moveBy(_middle, {0, _outOfSight}, 0.1));
    TweenSequenceExtensions::AppendSound(sequence, _bingoInfo->startSound()).wait(0.15);
    sequence.call([this] { _cardsCanvas->setAlpha(1); });
    Sequence drops(this);
    drops.append(drop(_left.get()));
    for (Object* later : {_top.get(), _middle.get(), _right.get()}) drops.insert(0.25, drop(later));
    sequence.append(drops);
    sequence.call([this] {
        if (isPaged()) setSecondPageVisibility(true);
    });
    if (_bingoInfo->ruleSet() == BingoInformation::RuleSet::BingosLeft && _waitingForPlayers)
        sequence.call([this] { _waitingForPlayers->setActive(true); })
            .append(tween::fadeTo(_waitingForPlayers.get(), 1, 1).from(0.f));
    return sequence;
}

Sequence ModalBingoRoom::animateBingoStreakRewards() {
    return countsForStreak() && _streakBlastIntro ? _streakBlastIntro->rewardSequence() : Sequence(this);
}

void ModalBingoRoom::animateReadyGo(Action onReadyGoDone) {
    if (_bingoCardPlacer) _bingoCardPlacer->tapPageAnimation();
    if (!Game::inRound()) return;
    if (_waitingForPlayers) tween::fadeTo(_waitingForPlayers.get(), 0, 0.25);
    Action goOn = whileAlive(this, [this, done = std::move(onReadyGoDone)] { afterSeconds(0.1, done); });
    if (!SharedReadyGo::Make(this, goOn)) goOn();
}

void ModalBingoRoom::animateBallCalled(const BingoBallCaller::Ball& ball) {
    if (_ballCallDisplay) _ballCallDisplay->animateBallCalled(ball);
}

void ModalBingoRoom::updateBingoSteakCount() {
    if (_streakCounter) _streakCounter->updateBingoSteakCount();
}

void ModalBingoRoom::announceLastCalls() {
    if (std::exchange(_lastCalls, true)) return;
    if (!_lastCallsSfx.empty()) SoundPlayer::PlaySound(_lastCallsSfx);
    auto* music = Context::Get<ContextMusic>();
    if (music && !_lastCallsMusic.empty()) music->pushContextOverride(MusicPlayListDefinition::find(_lastCallsMusic));
}

// Game over

// Each bingo is cheered to its end, also the second of one daub, before anything covers the cards or takes them away.
// One that a power-up has just made may still wait for its daub to arrive.
void ModalBingoRoom::afterCheers(Action then) {
    constexpr double longestWay = 1;
    eachFrame([this, then = std::move(then), arrived = Clock::current().gameTime() + longestWay] {
        bool onTheWay = Clock::current().gameTime() < arrived;
        bool cheers = std::ranges::any_of(_activeCards->cards(), [onTheWay](const SharedBingoCard* card) {
            return card->celebrating() || (onTheWay && card->owesCheer());
        });
        if (!cheers) then();
        return cheers;
    });
}

// An offer of more daubs leaves first, and the ink is counted.
void ModalBingoRoom::afterShow(Action then) {
    eachFrame([this, then = std::move(then)] {
        bool offerShows = _handedOver && *ModalAdditionalDaubs::ThreadCount > 1;
        if (!offerShows) afterCheers(then);
        return offerShows;
    });
}

Sequence ModalBingoRoom::postGameAnimation(Action callback) {
    Sequence sequence(this);
    if (callback && _handedOver) return sequence.call([this, callback] { setPostGameCallBack(callback); });
    if (callback) _postGameCallback = std::move(callback);

    closePanels();
    sequence.call([this] {
        _leftWidth = _left->width();
        SoundPlayer::PlaySoundClip(_bingoInfo->openSound());
        if (_ballCallDisplay) _ballCallDisplay->animateGameEnd();
    });
    constexpr double at = 0.2;
    if (!_handedOver) sequence.insertCall(at, [this] { repositionCards(); });
    auto away = [this](Object* part, float direction) {
        return tween::moveBy(part, {0, direction * 1.25f * _outOfSight}, 0.5)
            .ease(AnimationCurveLibrary::GetCurve(_easeIn));
    };
    sequence.insert(at, away(_left.get(), -1));
    if (_animateCardsOfAfterGame) sequence.insert(at + 0.1, away(_middle.get(), -1));
    sequence.insert(at + 0.1, away(_right.get(), -1)).insert(at + 0.1, away(_top.get(), 1));
    sequence.insertCall(at + 0.6, [this] {
        for (Object* gone : {_left.get(), _right.get(), _top.get()}) gone->setActive(false);
    });
    return _clearing = sequence.insert(at, showGameOverText());
}

// They make way for the buttons that come: who still daubs would meet those.
void ModalBingoRoom::repositionCards() {
    tween::scaleTo(_middle, _middleAreaScalePostGame, _repositionDuration);
    if (_bingoCardPlacer && !Helpers::is4CardLayoutSet()) _bingoCardPlacer->setAllCards(0.5);
}

Sequence ModalBingoRoom::showGameOverText() {
    if (_devArea) _devArea->object().setActive(false);
    bool lampsWentOut =
        countsForStreak() && BingoStreaks::getCurrentStreakFromPregame() > 0 && BingoStreaks::getCurrentStreak() == 0;
    setShown(_gameOverWords.get(), !lampsWentOut);
    setShown(_lampsOutWords.get(), lampsWentOut);
    Object& text = *_gameOverText;
    Vec2 rest = text.anchoredPosition(), start = rest - Vec2{0, _outOfSight + 100};
    text.setAnchoredPosition(start);
    text.setRotation(-10);
    text.setActive(true);

    Sequence sequence(this);
    TweenSequenceExtensions::AppendSound(sequence, _gameOverInSfx);
    sequence
        .append(tween::moveTo(text, rest, _gameOverTextIntroDuration)
                    .ease(AnimationCurveLibrary::GetCurve(_gameOverTextIntroEase)))
        .join(tween::turnTo(text, 0, _gameOverTextIntroRotateDuration).delay(0.2))
        .wait(1);
    TweenSequenceExtensions::AppendSound(sequence, _gameOverOutSfx);
    sequence.append(tween::turnTo(text, 5, 0.5)).join(tween::moveTo(text, start, 0.5).delay(0.1));
    sequence.call([this, rest] {
        _gameOverText->setActive(false);
        _gameOverText->setAnchoredPosition(rest);
    });
    if (_handedOver) return sequence;
    if (showsCollection()) sequence.append(convertCardToInk());
    return sequence.call([this] { runPostGameCallback(); });
}

bool ModalBingoRoom::showsCollection() const {
    return _showCollectionAfterGame && _sicCurrencyCounterPostGame && _bingoInfo->getBingoCount() > 0;
}

Sequence ModalBingoRoom::convertCardToInk() {
    Sequence sequence(this);
    if (std::exchange(_cardsAnimatedOut, true)) return sequence;
    sequence.append(tween::scaleTo(_middle, 0, _cardScaleDownDuration).ease(Ease::InCubic));
    return showsCollection() ? sequence.append(animateProgress()) : sequence;
}

// Only out of sight: prizes and daubs may still be on their way.
void ModalBingoRoom::clearAtOnce() {
    _cardsAnimatedOut = true;
    _clearing.kill();  // it would bring the panels back
    _gameOverText->setActive(false);
    for (Object* part : {_left.get(), _middle.get(), _right.get(), _top.get()}) {
        Tweens::current().kill(part);
        part->setAnchoredPosition(part->anchoredPosition() + Vec2{0, 4 * _outOfSight});
    }
    if (_sicCurrencyCounterPostGame) _sicCurrencyCounterPostGame->object().setScale(0);
}

// What the last daubs have won may still be on its way to the counter, but it counts.
Sequence ModalBingoRoom::animateProgress() {
    int32_t bingos = _bingoInfo->getBingoCount();
    auto show = [this, from = static_cast<float>(_itemsCollected),
                 total = static_cast<float>(inkOfRound())](float share) {
        _itemsCollected = static_cast<int32_t>(std::lround(std::lerp(from, total, share)));
        if (_itemsCollectedText) _itemsCollectedText->setText(Format::grouped(_itemsCollected));
    };
    double seconds = _sicCurrencyCounterPostGame->getEffectSkeletonDuration(bingos);
    Sequence sequence(this);
    return sequence.append(tween::between(this, 0.f, 1, seconds, show).ease(Ease::Linear))
        .join(_sicCurrencyCounterPostGame->animateToFinalTier(bingos));
}

// Without an offer there is nothing to wait for, and nobody else has said "game over".
void ModalBingoRoom::setPostGameCallBack(Action callback) {
    if (!_handedOver) return void(postGameAnimation(std::move(callback)));
    _postGameCallback = std::move(callback);
    releasePostGame();
}

void ModalBingoRoom::releasePostGame() {
    if (--*ModalAdditionalDaubs::ThreadCount <= 0) runPostGameCallback();
}

void ModalBingoRoom::runPostGameCallback() {
    if (Action callback = std::exchange(_postGameCallback, {})) callback();
}

// The offer of more daubs

void ModalBingoRoom::offerAdditionalDaubs(Action afterComplete) {
    ModalAdditionalDaubs::Make({}, {}, std::move(afterComplete));
}

Sequence ModalBingoRoom::repositionCardsForAdditionalDaubs(Action callback) {
    float scale = _bingoInfo->cardAmount() == 2 ? _middleAreaScalePostGame2Card : _middleAreaScalePostGame;
    Sequence sequence(this);
    sequence.call([this] {
        if (_bingoCardPlacer) _bingoCardPlacer->setAllCards(0.5, _cardCallMoreArea->size());
    });
    return sequence.append(tween::scaleTo(_middle, scale, 0.5))
        .join(tween::moveTo(_cardAreaRect, _cardCallMoreArea->anchoredPosition(), 0.5))
        .wait(0.5)
        .call(std::move(callback));
}

Sequence ModalBingoRoom::setCallMoreDim() {
    return Sequence(this).append(tween::fadeTo(_callMoreCanvas.get(), 1, 0.5));
}

Sequence ModalBingoRoom::resetCardAreaToDefaultPosition() {
    return Sequence(this)
        .append(tween::fadeTo(_callMoreCanvas.get(), 0, 0.5))
        .join(tween::moveTo(_cardAreaRect, _cardCallDefaultArea->anchoredPosition(), 0.5));
}

void ModalBingoRoom::continueAfterAddtionalDaubsUsed() {
    afterCheers([this] {
        if (!showsCollection()) return releasePostGame();
        convertCardToInk().call([this] { releasePostGame(); });
    });
}

// Making room

Sequence ModalBingoRoom::animateCardstoCenter() {
    return Sequence(this).append(
        tween::moveYTo(_middle, 0, 0.75).ease(AnimationCurveLibrary::GetCurve(_easeInOutElastic)));
}

Sequence ModalBingoRoom::animateCardstoLeft() {
    return Sequence(this).append(tween::moveXTo(_middle, -450, 0.75).ease(AnimationCurveLibrary::GetCurve(_easeIn)));
}

Sequence ModalBingoRoom::animateCardsOffScreen() {
    return sendAway(_middle.get(), -_outOfSight, 0.75, false);
}

Sequence ModalBingoRoom::repositionCardHolder(Action callback) {
    if (isPaged() && _bingoCardPlacer) _bingoCardPlacer->layoutSingle(0, true);
    auto views = _activeCards->cards();
    float cardScale = views.empty() ? 1 : views.front()->object().scale().x;
    return Sequence(this)
        .append(tween::scaleTo(_middle, std::max(0.7f, 1 - (cardScale - 0.65f)), 1))
        .join(tween::moveBy(_middle, {-(_leftWidth + 26) * 1.5f, 0}, 1))
        .call(std::move(callback));
}

Sequence ModalBingoRoom::sendAway(Object* panel, float way, double duration, bool disable) {
    Sequence sequence(this);
    sequence.append(tween::moveBy(panel, {0, way}, duration).ease(AnimationCurveLibrary::GetCurve(_easeIn)));
    return disable ? sequence.call([panel = Ref(panel)] { setShown(panel.get(), false); }) : sequence;
}

Sequence ModalBingoRoom::disappearSides(double duration, bool disable) {
    return sendAway(_left.get(), -_outOfSight, duration, disable)
        .insert(0, sendAway(_right.get(), -_outOfSight, duration, disable));
}

Sequence ModalBingoRoom::disappearLeft(double duration, bool disable) {
    return sendAway(_left.get(), _outOfSight, duration, disable);
}

Sequence ModalBingoRoom::disappearRight(double duration, bool disable, Action callback) {
    return sendAway(_right.get(), _outOfSight, duration, disable).call(std::move(callback));
}

Sequence ModalBingoRoom::bringSidesIn(double duration) {
    Sequence sequence(this);
    for (Object* panel : {_left.get(), _right.get()})
        sequence.insert(0, tween::moveBy(panel, {0, -_outOfSight}, duration).ease(Ease::OutBounce));
    return sequence;
}

void ModalBingoRoom::animateSICCounterOut() {
    if (_sicCurrencyCounter) _sicCurrencyCounter->animateOut();
}

// Leaving

void ModalBingoRoom::processInput() {
    tapLeave();
}

bool ModalBingoRoom::leavingPutsLampsOut() const {
    TypeRowPtr streak =
        countsForStreak() && BingoStreaks::getCurrentStreak() > 0 ? BingoStreaks::BingoStreaksTRow() : nullptr;
    return streak && BingoStreaks::outcomeOf(*streak, _bingoInfo->cardAmount(), _bingoInfo->getBingoCount(),
                                             Context::Get<BingoEnder>()->played()) == BingoStreaks::Outcome::LampsOut;
}

void ModalBingoRoom::tapLeave() {
    if (!_canUseBackButton || _leaveBingoDialog) return;
    room::askToLeave(leavingPutsLampsOut() ? _leaveBingoTextStreak : _leaveBingoText,
                     whileAlive(this, [this](ModalConfirm1& question) {
                         _leaveBingoDialog = &question;
                         question.initYesButtonCallback(whileAlive(this, [this] { leaveConfirm(); }),
                                                        ModalConfirm1::OnYes::StayOpen);
                     }));
}

void ModalBingoRoom::leaveConfirm() {
    _canUseBackButton = false;
    _leaveBingoDialog = {};  // stays until the screen goes
    Text playAgain = data() ? Convert::text((*data())["modal_play_again"]) : Text();
    room::quit(WaitingVeil::until([playAgain] { handleQuit(playAgain); }));
}

void ModalBingoRoom::handleQuit(const Text& playAgain) {
    ModalScreenTransition::cover([playAgain] { transitionQuit(playAgain); });
}

void ModalBingoRoom::transitionQuit(const Text& playAgain) {
    if (auto* cards = Context::Get<ActiveCards>()) cards->returnCardsToPool();
    Game::loadContext(User::getLobbyContext(), [playAgain] {
        ModalScreenTransition::uncover();
        if (!playAgain.empty()) Game::Context()->afterSeconds(3, [playAgain] { MonoModal::Make(playAgain); });
    });
}

void ModalBingoRoom::setButtonNonInteractive() {
    _canUseBackButton = false;
    if (_leaveButton) _leaveButton->setInteractable(false);
}

// They are still there for a moment, and a shop that opened from them would lie over the results.
void ModalBingoRoom::closePanels() {
    setButtonNonInteractive();
    for (Object* panel : {_left.get(), _right.get(), _top.get()}) {
        auto* group = panel->get<CanvasGroup>();
        (group ? *group : panel->add<CanvasGroup>()).setTakesTaps(false);
    }
}
