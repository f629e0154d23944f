#include "features/minigames/scratch/scratch_card_game_base.hpp"

#include <algorithm>

#include "base/text/strings.hpp"
#include "base/time/clock.hpp"
#include "base/value/contents.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "common/audio/audio_source.hpp"
#include "common/audio/sound_player.hpp"
#include "common/settings/constants_bingo.hpp"
#include "common/settings/settings.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/input/pointers.hpp"
#include "engine/motion/move.hpp"
#include "engine/particles/particles.hpp"
#include "engine/ui/scratch_surface.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/minigames/scratch/scratch_tile.hpp"
#include "framework/dialogs/refusal.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/waiting_veil.hpp"
#include "framework/widgets/shared_call_to_action.hpp"
#include "net/commands/round/games.hpp"

using Card = ScratchCardGameBase;

const ClassInfo Card::info("ScratchCardGameBase", &MonoMinigame::info, nullptr,
                           {field("_leftGrid2", &Card::_leftGrid2), field("_rightGrid2", &Card::_rightGrid2),
                            field("_card", &Card::_card), field("_quickScratch", &Card::_quickScratch),
                            field("_closeButton", &Card::_closeButton), field("_audioSource", &Card::_audioSource),
                            field("_crumbs", &Card::_crumbs), field("_textReady", &Card::_textReady),
                            field("_gameDoneSfx", &Card::_gameDoneSfx)},
                           {method("tapAutoScratch", &Card::tapAutoScratch)});

// Below the whole card: a finger that comes down beside the wax, or where it is gone, rubs all the same.
class ScratchHand : public PointerHandler {
    REGISTERED_CLASS
public:
    ScratchHand() : PointerHandler(Press | Drag) {}

private:
    // Who slips on a button that lies on the card still taps it.
    PointerHandler* dragged(const PointerEvent& finger) override {
        return Pointers::handlerOf(finger.target.get(), Press) == this ? this : nullptr;
    }
    void onPress(const PointerEvent& finger) override { _finger = finger.position; }
    void onDrag(const PointerEvent& finger) override {
        Vec2 from = std::exchange(_finger, finger.position);
        for (ScratchSurface* wax : object().getAllBelow<ScratchSurface>()) wax->rub(from, finger.position);
    }
    Vec2 _finger;
};
const ClassInfo ScratchHand::info("ScratchHand", &PointerHandler::info, makes<ScratchHand>());

Card::Win Card::readWin(const Text& payoutIds) {
    Win win;
    for (const Value& id : listIn(Json::read(payoutIds))) {
        TypeRowPtr reward = TypeSelect::Select("scratch_rewards", id);
        if (!reward) throw GameError("a scratch card cannot pay " + Convert::text(id).string());
        if (win.rewards.empty()) {
            win.quality = reward->getInt("quality");
            win.payout = reward->getZML("payout");
        } else {
            win.payout->merge(reward->getZML("payout"));
        }
        win.rewards.push_back(reward->id());
    }
    if (win.rewards.empty()) throw GameError("a scratch card without a win");
    return win;
}

TabulonMLPtr Card::printed(const TabulonMLPtr& prize) {
    TabulonMLPtr generic = prize ? User::convertPowerupsToGeneric(prize) : nullptr;
    return generic && !generic->tokens().empty() ? generic : prize;
}

TypeTablePtr Card::decoys() const {
    return TypeSelect::Select("scratch_rewards")->where("scratch_card", "=", scratchId())->where("weight", ">", 0);
}

void Card::begin(Win win, const Text& scratchId, bool reports) {
    constexpr int32_t skipsCallToAction = 560;
    make();
    _win = std::move(win);
    setScratchId(Convert::integer32(scratchId).value_or(0));
    _reports = reports;
    _quickScratch->setActive(offersMore());
    _crumbs->setEmits(false);
    for (ScratchTile* tile : setUp(_win)) _tiles.emplace_back(tile);
    tween::moveYTo(_card, _card->anchoredPosition().y, 0.45).from(-900.f).ease(Ease::OutBack, 1.1);
    tween::turnTo(_card, 0, 0.45).from(-8.f);
    if (Helpers::settingBool(skipsCallToAction, false)) return;
    if (auto* word = SharedCallToAction::Make(_textReady, {}, 1.5f)) word->object().setParent(&object());
}

// Rubbing

void Card::rubbed(Vec2 finger) {
    constexpr double rest = 0.1;  // between two moves of a finger
    _crumbs->object().setWorldPosition(finger);
    _crumbs->setEmits(true);
    SoundSource& sound = _audioSource->source();
    if (_rubsUntil == 0 && !SoundPlayer::Mute()) {
        sound.setVolume(1);
        if (!sound.isPlaying()) sound.play();
    }
    _rubsUntil = Clock::current().gameTime() + rest;
}

void Card::onFrame() {
    MonoMinigame::onFrame();
    if (_rubsUntil == 0 || Clock::current().gameTime() < _rubsUntil) return;
    _rubsUntil = 0;
    _crumbs->setEmits(false);
    _audioSource->source().fadeOut(0.1);
}

void Card::tapAutoScratch() {
    constexpr double between = 0.05;
    if (!offersMore() || IsMiniGamePaused() || over() || std::exchange(_autoClaim, true)) return;
    for (double later = 0; const Ref<ScratchTile>& tile : _tiles) {
        if (tile->isClear()) continue;
        afterSeconds(later, [tile] { tile->clearWax(); });
        later += between;
    }
}

// The end

void Card::updateChickletCount(ScratchTile& opened) {
    tileOpened(opened);
    if (std::ranges::all_of(_tiles, [](const Ref<ScratchTile>& tile) { return tile->isClear(); })) finish();
}

void Card::finish() {
    setOver();
    rootCanvasGroup().setInteractable(false);
    for (Object* button : {_quickScratch.get(), _closeButton.get()}) tween::scaleTo(button, 0, 0.25).ease(Ease::InBack);
    SoundPlayer::PlaySoundClip(_gameDoneSfx);
    for (const Ref<ScratchTile>& tile : _tiles) tile->celebrate();
    if (!_reports) return rewardPlayer();

    std::vector<std::string> ids;
    for (int32_t id : _win.rewards) ids.push_back(std::to_string(id));
    auto answered = whileAlive(this, [this](const ServerRequest& reply) {
        if (reply.wasSuccessful()) return rewardPlayer();
        apologizeForReward(whileAlive(this, [this] { close(); }));
    });
    Server::MiniGameEnd(Constants::MiniGames::ScratchGameId, Strings::join(ids, ","),
                        WaitingVeil::until(answered, &object()));
}

// The card goes behind the veil of its prize, and does not light up once more after that.
void Card::rewardPlayer() {
    constexpr double joy = 1.5;
    Action showPrize = whileAlive(this, [this] {
        closeAfter(ModalItemsReceived::Make(_win.payout, {.autoClaim = _autoClaim, .closesNext = this}));
    });
    Game::DelayedCallback(std::move(showPrize), joy);
}
