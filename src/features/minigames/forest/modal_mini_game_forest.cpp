#include "features/minigames/forest/modal_mini_game_forest.hpp"

#include "common/audio/sound_player.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/types/type_select.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/puppet/puppet.hpp"
#include "engine/ui/button.hpp"
#include "features/minigames/forest/chicklet_forest_reward.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/lists/mono_tray2.hpp"

using ForestDialog = ModalMiniGameForest;
using ForestRules = ForestMiniGameController;

const ClassInfo ForestDialog::info(
    "ModalMiniGameForest", &PrizeMinigame::info, makes<ForestDialog>(),
    {field("_rows", &ForestDialog::_rows), field("_scenery", &ForestDialog::_scenery),
     field("_stagingTray2", &ForestDialog::_stagingTray2), field("_overview", &ForestDialog::_overview),
     field("_selectionArrows", &ForestDialog::_selectionArrows), field("_playButton", &ForestDialog::_playButton),
     field("_dimmer2", &ForestDialog::_dimmer2), field("_knight", &ForestDialog::_knight),
     field("_sign", &ForestDialog::_sign), field("_selectionText", &ForestDialog::_selectionText),
     field("_wooshSfx", &ForestDialog::_wooshSfx), field("_bushRustleSfx", &ForestDialog::_bushRustleSfx),
     field("_horseWalkingSfx", &ForestDialog::_horseWalkingSfx), field("_successSfx", &ForestDialog::_successSfx),
     field("_incorrectSfx", &ForestDialog::_incorrectSfx), field("_levelUpSfx", &ForestDialog::_levelUpSfx)},
    {method("tapPlay", &ForestDialog::tapPlay)}, {function("Make", &ForestDialog::Make)});

const ForestDialog::Depth ForestDialog::overview[] = {{-257, 0.8f, 350}, {8, 0.8f, 350}, {273, 0.8f, 350}};
const ForestDialog::Depth ForestDialog::depths[] = {{-140, 1.03f, 390}, {120, 0.69f, 320}, {278, 0.5f, 230}};
const ForestDialog::Depth ForestDialog::passed = {-1000, 1.8f, 640};

namespace {
const DialogSample forestPost("Forest Post", [] { ForestDialog::Make("2", "[1,2,3,4,5,6,7,8,9]", ""); });
constexpr float besideTheScreen = 1700;
}  // namespace

// Opening

ForestDialog* ForestDialog::Make(const Text& gameId, const Text& payout, const Text&) {
    auto* game = Helpers::Create<ForestDialog>("modal/modalMiniGameForest");
    if (game) game->start(gameId, payout);
    return game;
}

void ForestDialog::start(const Text& gameId, const Text& payout) {
    make(gameId);
    Prizes payouts = rowsIn(payout, "mini_game_casino");
    if (payouts.size() != ForestRules::tiers * ForestRules::cardsInTier) return close();

    _baseShuffleSpeed = Helpers::settingFloat("forest_shuffle_speed", 0);
    _gameController = std::make_shared<ForestRules>(*this);
    setRewards(payouts);
    _gameController->init();
}

void ForestDialog::setRewards(const Prizes& payouts) {
    for (int32_t i = 0; int32_t id : payouts) {
        auto* card = _stagingTray2->addDefaultChicklet<ChickletForestReward>([&](ChickletForestReward& made) {
            made.initData(TypeSelect::Select("mini_game_casino", id), i, _gameController);
        });
        Object& row = *_rows[static_cast<size_t>(ForestRules::tierOf(i))];
        card->object().setParent(row.childAt(static_cast<size_t>(i % ForestRules::cardsInTier)));
        card->object().setLocalPosition({});
        _rewards.push_back(card);
        ++i;
    }
}

Tween ForestDialog::moveRow(int32_t tier, const Depth& depth, double seconds) {
    Object& row = *_rows[static_cast<size_t>(tier)];
    for (size_t i = 0; i < row.childCount(); ++i)
        tween::moveXTo(row.childAt(i), (static_cast<float>(i) - 1) * depth.step / depth.size, seconds);
    tween::scaleTo(row, depth.size, seconds);
    return tween::moveYTo(row, depth.height, seconds);
}

template <class Call>
void ForestDialog::eachCard(int32_t tier, Call call) {
    for (size_t i = 0; i < _rewards.size(); ++i)
        if (ForestRules::tierOf(static_cast<int32_t>(i)) == tier) std::invoke(call, *_rewards[i]);
}

void ForestDialog::startTitleAnim() {
    SoundPlayer::PlaySoundClip(_levelUpSfx);
    _playButton->object().setScale(0);
    Sequence arriving(this);
    for (int32_t tier = 0; tier < ForestRules::tiers; ++tier) {
        moveRow(tier, overview[tier], 0);
        Object& row = *_rows[static_cast<size_t>(tier)];
        row.setAnchoredPosition({besideTheScreen, row.anchoredPosition().y});
        arriving.insert(0.4 + 0.12 * tier, tween::moveXTo(row, 0, 0.4).ease(Ease::OutBack, 1.1));
    }
    arriving.wait(0.2)
        .call([this] {
            for (auto& card : _rewards) card->revealStart();
        })
        .wait(0.6)
        .append(tween::scaleTo(_playButton->object(), 1, 0.4).ease(Ease::OutBack));
}

void ForestDialog::tapPlay() {
    _playButton->setResting(true);
    _gameController->startGame();
}

// Shuffling

void ForestDialog::preshuffle(Action callback) {
    tween::fadeTo(_overview, 0, 0.4).onComplete([this] { _overview->setActive(false); });
    for (auto& card : _rewards) card->fadeRewardToken();
    Sequence(this).wait(0.6).call([this, callback] {
        SoundPlayer::PlaySoundClip(_bushRustleSfx);
        for (auto& card : _rewards) card->fadeArrows();
        afterPause(1, [this, callback] { doShuffle(2, callback); });
    });
}

// In each tier two cards swing round each other. Nobody misses it because he was asked something.
void ForestDialog::doShuffle(int32_t passesLeft, Action callback) {
    constexpr float swing = 90;
    SoundPlayer::PlaySoundClip(_wooshSfx);
    for (auto& row : _rows) {
        auto [from, to] = ForestRules::drawSwap();
        Object* places[] = {row->childAt(static_cast<size_t>(from)), row->childAt(static_cast<size_t>(to))};
        Object* cards[] = {places[0]->childAt(0), places[1]->childAt(0)};
        for (size_t i : {0, 1}) {
            cards[i]->setParent(places[1 - i], Placement::KeepWorld);
            tween::jumpTo(cards[i], {}, i ? swing : -swing, 1, _baseShuffleSpeed, tween::Space::Local);
        }
    }
    afterPause(_baseShuffleSpeed + 0.1,
               [=, this] { passesLeft > 0 ? doShuffle(passesLeft - 1, callback) : callback(); });
}

// On the way

void ForestDialog::openTier(int32_t tier, Action callback) {
    constexpr double way = 0.9, arrowsCome = 0.25;
    SoundPlayer::PlaySoundClip(_bushRustleSfx);
    tween::fadeTo(_dimmer2.get(), 0, 0.4);
    if (tier > 0) {
        Ref<Object> behind = _rows[static_cast<size_t>(tier - 1)];
        moveRow(tier - 1, passed, way).ease(Ease::InQuad).onComplete([behind] { behind->setActive(false); });
        eachCard(tier - 1, &ChickletForestReward::fadeRewardToken);
        passScenery(tier - 1);
    }
    for (int32_t ahead = tier; ahead < ForestRules::tiers; ++ahead) {
        moveRow(ahead, depths[ahead - tier], way);
        eachCard(ahead, [&](ChickletForestReward& card) { ahead == tier ? card.unDimImage() : card.dimImage(); });
    }
    animateKnight();
    say(tier == ForestRules::tiers - 1 ? "forest_last_choice" : "forest_choice");
    Sequence(this).wait(way - arrowsCome).call([this] { animateSelectionArrows(); }).wait(arrowsCome).call(callback);
}

void ForestDialog::showTier(int32_t tier, bool isPath, Action callback) {
    bool last = tier == ForestRules::tiers - 1;
    tell(_gameController->rewardsAquired(), isPath ? Result::GoesOn : Result::Lost);
    removeSelectionArrows();
    eachCard(tier, [last](ChickletForestReward& card) { card.changeState(last); });
    SoundPlayer::PlaySoundClip(isPath ? _successSfx : _incorrectSfx);
    eachCard(tier, [this](ChickletForestReward& card) {
        if (card.wasTapped()) walkTo(card.object());
    });
    if (isPath) _knight->playOnce("cheer");
    if (isPath && !last) say("forest_gate_found");
    afterSeconds(last ? 1.2 : 1.9, std::move(callback));
}

void ForestDialog::setGameOver(bool won) {
    Prizes picked = _gameController->rewardsAquired();
    if (won) return celebrate(picked);
    setOver();
    say("forest_path_ends");
    afterSeconds(2.4, [this, picked] { fadeToEnd(picked); });
}

// Hettie goes to the left side of the card, so that she hides nothing of it.
void ForestDialog::walkTo(const Object& card) {
    constexpr float beside = 190;
    tween::scaleTo(_selectionArrows->childAt(card.parent()->siblingIndex()), 1.3f, 0.2);
    _place = _knight->object().parent()->toLocal(card.worldPosition()).x - beside;
    tween::moveXTo(_knight->object(), _place, 0.4);
}

// The sign is as long as what it says, and stands where there is room beside her.
void ForestDialog::say(const Text& key) {
    constexpr float edges = 170, shortest = 420, longest = 900, beside = 160;
    _sign->setActive(true);
    _selectionText.setKey(key);
    Label& words = *_selectionText.textDisplays()[0];
    float width = std::clamp(words.preferredSize().x + edges, shortest, longest);
    _sign->setWidth(width);
    bool onTheRight = _place < 0;
    _sign->setAnchoredPosition({onTheRight ? _place + beside : _place - beside - width, _sign->anchoredPosition().y});
    tween::scaleTo(_sign, 1, 0.3).from(Vec2{0.7f, 0.7f}).ease(Ease::OutBack);
}

void ForestDialog::animateSelectionArrows() {
    _selectionArrows->setActive(true);
    for (Object* arrow : _selectionArrows->children()) arrow->setScale(1);
    tween::fadeTo(_selectionArrows, 1, 0.25).from(0.f);
}

void ForestDialog::removeSelectionArrows() {
    tween::fadeTo(_selectionArrows, 0, 0.2);
}

void ForestDialog::passScenery(int32_t tier) {
    Object& left = *_scenery[static_cast<size_t>(tier)];
    tween::scaleTo(left, 1.5f, 1).ease(Ease::InQuad);
    tween::fadeTo(left, 0, 1).ease(Ease::InQuad);
}

// Comes in at first, and then hops along.
void ForestDialog::animateKnight() {
    Object& hettie = _knight->object();
    SoundPlayer::PlaySoundClip(_horseWalkingSfx);
    if (!hettie.active()) {
        hettie.setActive(true);
        _place = hettie.anchoredPosition().x;
        tween::moveBy(hettie, {0, -500}, 0.6).from().ease(Ease::OutBack);
        return;
    }
    tween::moveBy(hettie, {0, 50}, 0.2).loops(4, Loop::Yoyo);
}
