#include "common/audio/sound_player.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "data/user/user.hpp"
#include "display/counters/mono_shared.hpp"
#include "display/tokens/chicklet_ml_token2.hpp"
#include "display/tokens/token_keeper.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "framework/canvas/transform_extensions.hpp"
#include "framework/screens/context.hpp"
#include "fx/flight/bursts.hpp"
#include "fx/flight/receivers.hpp"
#include "fx/flight/reward_flight.hpp"
#include "fx/text/polishing_text_tween.hpp"

// How a token item leaves: to its counter, or in a way of its own.

namespace {
constexpr int32_t neverFlying = 353, flightSeconds = 556;

void call(const Action& action) {
    if (action) action();
}

// A place in the foremost layer for something that leaves its dialog.
Object& carry(Object& item, const Text& name) {
    Object& holder = Object::make(name, CanvasManager::GetLayer(CanvasManager::Layer::TopMost));
    holder.add<CanvasGroup>();
    holder.setSize(item.worldRect().size());
    holder.setWorldPosition(item.worldRect().centre());
    item.setParent(&holder, Placement::KeepWorld);
    return holder;
}
}  // namespace

void ChickletMLToken2::atob(TokenFlight how) {
    if (neverFlies() || (how.disableOrigin && _atobed)) {
        call(how.flowCompletedCallback);
        return call(how.callback);
    }
    _atobed = true;
    if (currency() == Constants::Currencies::TournamentPointsId && handOver(how)) return;
    if (currency() == Constants::Currencies::PuzzlePieceId && wantsPieces()) return putIntoPuzzle(how);

    if (how.disableOrigin && _amountDisplay) _amountDisplay->setText(" ");
    double seconds = static_cast<double>(Helpers::settingFloat(flightSeconds) * how.duration);
    Sequence flight = fly(how, _atobReceiver, std::min(how.maxIcons, _amount), seconds);
    flight.wait(seconds / 2);
    if (how.disableOrigin) {
        Object& left = source();
        left.setActive(false);
        flight.call([left = Ref(&left)] {
            if (left) left->destroy();
        });
    }
    flight.call(how.callback).call(how.flowCompletedCallback);
    if (how.resetAtob) _atobed = false;
}

std::optional<Sequence> ChickletMLToken2::atobCustom(const Text& receiver, const Text& customImage, bool centerBurst,
                                                     float durationOverride) {
    if (_sprite.empty()) return {};
    float seconds = durationOverride > 0 ? durationOverride : Helpers::settingFloat(flightSeconds) * 0.6f;
    TokenFlight how{.customImage = customImage, .centerBurst = centerBurst};
    Sequence flight =
        fly(how, receiver.empty() ? _atobReceiver : receiver, std::min(_amount, 10), static_cast<double>(seconds));
    return flight.wait(0.3);
}

// The player's counters stand still until the first copy has landed.
Sequence ChickletMLToken2::fly(const TokenFlight& how, const Text& receiver, int copies, double seconds) const {
    const Text& image = how.customImage.empty() ? _sprite : how.customImage;
    Action landed = MonoShared::PauseUpdates(seconds + 5);
    if (!how.centerBurst)
        return RewardFlight{.art = image,
                            .from = &source(),
                            .receiver = receiver,
                            .copies = copies,
                            .duration = seconds,
                            .spread = how.radius,
                            .onLanding = [landed](int) { landed(); },
                            .onComplete = landed}
            .start();

    AtoBReceiverAnimator* counter = AtoBReceiverAnimator::findReceiver(receiver);
    Sequence flight;
    ABAnimation::CenterBurstArc(
        flight, image,
        {.from = &source(),
         .to = counter ? ScreenPosition(counter->receiverTransform()) : ScreenPosition(receiver),
         .amount = copies,
         .duration = seconds,
         .radius = how.radius,
         .offset = how.offset,
         .onFirst = [landed, counter = Ref(counter)] {
             if (counter) counter->pulseIcon();
             landed();
         }});
    return flight.call(landed);
}

Object& ChickletMLToken2::source() const {
    if (_iconDisplay) return _iconDisplay->object();
    Object* image = find("image");
    return image ? *image : object();
}

std::optional<int32_t> ChickletMLToken2::currency() const {
    if (tokenData["rowSet"].text() != Constants::Currencies::TableName || _rowKey == -1) return {};
    return _rowKey;
}

// The setting names rows by their row set. Chests never fly.
bool ChickletMLToken2::neverFlies() const {
    if (currency() == Constants::Currencies::ChestId) return true;
    Value rows = Helpers::settingJson(neverFlying)[tokenData["rowSet"].text()];
    return rows.ifList() &&
           std::ranges::any_of(*rows.ifList(), [this](const Value& key) { return Convert::integer32(key) == _rowKey; });
}

// Points of a contest: a screen that shows the contest takes the item itself.
bool ChickletMLToken2::handOver(const TokenFlight& how) {
    auto* keeper = Context::Get<ITokenKeeper>();
    if (!keeper) return false;
    Object& holder = carry(object(), "tournamentToken");
    object().stretch();
    keeper->keepTournamentToken(holder);
    holder.setActive(false);
    call(how.callback);
    call(how.flowCompletedCallback);
    return true;
}

// Pieces are wanted as long as the player's puzzle is not complete.
bool ChickletMLToken2::wantsPieces() {
    const TabulonRowPtr puzzle = Game::Me() ? Game::Me()->puzzle() : nullptr;
    return !puzzle || !puzzle->type() || !User::isPuzzleCompleted(puzzle->type()->id());
}

// A puzzle piece dissolves where it stands, above all else.
void ChickletMLToken2::putIntoPuzzle(const TokenFlight& how) {
    bool tall = object().height() > 120;
    Object& holder = carry(object(), "puzzleToken");
    double seconds = how.skipAnimation ? 0.2 : 0.5;
    Sequence leaving;
    leaving.append(tween::scaleTo(object(), 1, seconds));
    if (!how.skipAnimation) leaving.append(tween::scaleTo(object(), tall ? 0.5f : 1, tall ? 0.5 : 1));
    leaving.insert(how.skipAnimation ? 0 : 1, tween::fadeTo(holder.get<CanvasGroup>(), 0, seconds));
    leaving.call([holder = Ref(&holder), sound = _rewardSfx, landed = how.callback, flow = how.flowCompletedCallback] {
        if (sound) SoundPlayer::PlaySoundClip(sound);
        if (holder) holder->destroy();
        call(landed);
        call(flow);
    });
}
