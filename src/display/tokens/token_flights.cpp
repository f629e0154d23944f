#include "common/audio/sound_player.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "data/user/user.hpp"
#include "display/tokens/chicklet_ml_token2.hpp"
#include "display/tokens/token_keeper.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "framework/canvas/canvas_manager.hpp"
#include "framework/screens/context.hpp"
#include "fx/flight/bursts.hpp"
#include "fx/flight/receivers.hpp"
#include "fx/flight/reward_flight.hpp"

// How a token item leaves: to its counter, or in a way of its own.

namespace {
constexpr int32_t neverFlying = 353;

void call(const Action& action) {
    if (action) action();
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
    double seconds =
        static_cast<double>(Helpers::settingFloat(Constants::Settings::AtoBDurationMultiplierId) * how.duration);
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
    if (how.resetAtob && !how.disableOrigin) _atobed = false;
}

std::optional<Sequence> ChickletMLToken2::atobCustom(const Text& receiver, const Text& customImage, bool centerBurst,
                                                     float durationOverride) {
    if (_sprite.empty()) return {};
    float seconds = durationOverride > 0 ? durationOverride
                                         : Helpers::settingFloat(Constants::Settings::AtoBDurationMultiplierId) * 0.6f;
    TokenFlight how{.customImage = customImage, .centerBurst = centerBurst};
    Sequence flight =
        fly(how, receiver.empty() ? _atobReceiver : receiver, std::min(_amount, 10), static_cast<double>(seconds));
    return flight.wait(0.3);
}

// What has no counter on this screen dissolves.
Sequence ChickletMLToken2::fly(const TokenFlight& how, const Text& receiver, int copies, double seconds) const {
    const Text& image = how.customImage.empty() ? _sprite : how.customImage;
    AtoBReceiverAnimator* counter = AtoBReceiverAnimator::findReceiver(receiver);
    ScreenPosition to = counter ? ScreenPosition(counter->receiverTransform()) : ScreenPosition(receiver);
    bool nowhere = to.position() == Vec2{};
    if (!nowhere && !how.centerBurst)
        return RewardFlight{.art = image,
                            .from = &source(),
                            .receiver = receiver,
                            .copies = copies,
                            .duration = seconds,
                            .spread = how.radius}
            .start();

    ABAnimation::Flight flight{.from = &source(),
                               .to = to,
                               .amount = copies,
                               .duration = seconds,
                               .radius = how.radius,
                               .offset = how.offset,
                               .onFirst = [counter = Ref(counter)] {
                                   if (counter) counter->pulseIcon();
                               }};
    Sequence sequence;
    if (nowhere)
        ABAnimation::Burst(sequence, ABAnimation::Anim_BurstFade, image, flight);
    else
        ABAnimation::CenterBurstArc(sequence, image, flight);
    return sequence;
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

// Goes on in the foremost layer, where its dialog's end does not reach it. What stays behind keeps the others in place.
Object& ChickletMLToken2::moveToFront(const Text& name) {
    Object& holder = Object::make(name, CanvasManager::GetLayer(CanvasManager::Layer::TopMost));
    holder.add<CanvasGroup>().setTakesTaps(false);
    holder.setSize(object().size());
    holder.setWorldPosition(object().worldRect().centre());
    Object& moved = object().copy(&holder);
    moved.stretch();
    moved.get<ChickletMLToken2>()->setToken(_token);
    auto* left = object().get<CanvasGroup>();
    (left ? *left : object().add<CanvasGroup>()).setAlpha(0);
    return holder;
}

// Points of a contest: a screen that shows the contest takes them itself.
bool ChickletMLToken2::handOver(const TokenFlight& how) {
    auto* keeper = Context::Get<ITokenKeeper>();
    if (!keeper) return false;
    Object& points = moveToFront("tournamentToken");
    keeper->keepTournamentToken(points);
    points.setActive(false);
    call(how.callback);
    call(how.flowCompletedCallback);
    return true;
}

// Pieces are wanted as long as the player's puzzle is not complete.
bool ChickletMLToken2::wantsPieces() {
    const TabulonRowPtr puzzle = Game::Me() ? Game::Me()->puzzle() : nullptr;
    return !puzzle || !puzzle->type() || !User::isPuzzleCompleted(puzzle->type()->id());
}

// A puzzle piece dissolves where it stands, above all else. The lobby takes it out of its own button later.
void ChickletMLToken2::putIntoPuzzle(const TokenFlight& how) {
    Object& piece = moveToFront("puzzleToken");
    Sequence leaving;
    if (how.skipAnimation)
        leaving.append(tween::fadeTo(piece.get<CanvasGroup>(), 0, 0.2));
    else
        leaving.append(tween::scaleTo(piece, object().height() > 120 ? 0.5f : 1, 1).ease(Ease::InOutQuad))
            .append(tween::fadeTo(piece.get<CanvasGroup>(), 0, 0.5));
    leaving.call([piece = Ref(&piece), sound = _rewardSfx, landed = how.callback, flow = how.flowCompletedCallback] {
        if (sound) SoundPlayer::PlaySoundClip(sound);
        if (piece) piece->destroy();
        call(landed);
        call(flow);
    });
}
