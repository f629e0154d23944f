#include "lobby/postgame/rewards/modal_post_game_club_balls.hpp"

#include "base/life/callback.hpp"
#include "base/value/convert.hpp"
#include "bingo/player/active_cards.hpp"
#include "bingo/player/bingo_player.hpp"
#include "common/audio/sound_player.hpp"
#include "common/localization/string_localized.hpp"
#include "common/rules/payouts.hpp"
#include "common/settings/constants.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "features/collections/inventory/shared_inventory_toast1.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "fx/flight/reward_flight.hpp"
#include "fx/text/polishing_text_tween.hpp"

using ClubBalls = ModalPostGameClubBalls;

const ClassInfo ClubBalls::info("ModalPostGameClubBalls", &ModalPostGameStep::info, makes<ClubBalls>(),
                                {field("_clubBallImage", &ClubBalls::_clubBallImage),
                                 field("_clubBallAmountText", &ClubBalls::_clubBallAmountText),
                                 field("_clubBallCanvasGroup", &ClubBalls::_clubBallCanvasGroup),
                                 field("_doubleCanvasGroup", &ClubBalls::_doubleCanvasGroup),
                                 field("_toast", &ClubBalls::_toast), field("_tweenSound", &ClubBalls::_tweenSound)});

namespace {
constexpr const char* clubBallsKey = "modal_postgame_club_balls";
const DialogSample clubBallsSample(clubBallsKey, [] {
    ClubBalls::Make([](ClubBalls& dialog) { dialog.init(7, true, {}); }, clubBallsKey);
});
}  // namespace

int32_t PostGameStepClubBalls::ballAmount() const {
    return Convert::integer32(_bingoGameEndResult["club_balls"]).value_or(0);
}

std::vector<PostGameNews> PostGameStepClubBalls::news() {
    return {{"icons/club-ball", ballAmount(), StringLocalized("currency_club_balls", {ballAmount()}).value()}};
}

void PostGameStepClubBalls::run(Action callback) {
    bool doubled = _activeCards && _activeCards->player().doublePayout();
    open<ClubBalls>(clubBallsKey, callback,
                    [=, this](ClubBalls& dialog) { dialog.init(ballAmount(), doubled, callback); });
}

void ClubBalls::Make(Step<ClubBalls> initialization, const Text& key) {
    MonoModal::Make<ClubBalls>(std::move(initialization), key);
}

void ClubBalls::init(int32_t clubballs, bool doubled, Action callback) {
    _clubBalls = clubballs;
    _doubled = doubled;
    initCallBack(std::move(callback));
}

void ClubBalls::make() {
    ModalPostGameStep::make();
    _toast->init(Helpers::CreatePayoutZML("currencies", Constants::Currencies::ClubBallId, "+=", _clubBalls));
    _toast->holdBackPayout();
    _clubBallAmountText->setValue(0, PolishingTextTween::AnimationMode::Never);
    _clubBallCanvasGroup->object().setScale(0);
    _doubleCanvasGroup->setAlpha(0);

    auto countTo = [this](int32_t amount) {
        return [this, amount] {
            SoundPlayer::PlaySoundClip(_tweenSound);
            _clubBallAmountText->setValue(amount, PolishingTextTween::AnimationMode::Always);
        };
    };
    Sequence sequence(this);
    sequence.append(tween::scaleTo(_clubBallCanvasGroup->object(), 1, 0.4).ease(Ease::OutBack))
        .call(countTo(_doubled ? _clubBalls / 2 : _clubBalls))
        .append(_toast->animateDown(0.4f));
    if (_doubled)
        sequence.append(tween::fadeTo(*_doubleCanvasGroup, 1, 0.25))
            .call(countTo(_clubBalls))
            .append(tween::moveBy(_doubleCanvasGroup->object(), {0, 150}, 0.75))
            .join(tween::fadeTo(*_doubleCanvasGroup, 0, 0.25).delay(0.5));
    sequence.call([this] { sendBalls(); });
}

void ClubBalls::sendBalls() {
    constexpr int32_t mostCopies = 20;
    auto landing = whileAlive(this, once([this](int) { _toast->updateInventory(); }));
    Action landed = whileAlive(
        this, [this] { Sequence(this).append(_toast->animateUp(0.3f).delay(0.1)).call([this] { close(); }); });
    RewardFlight{.art = _clubBallImage->sprite(),
                 .from = _clubBallImage->object().worldPosition(),
                 .receiver = "currency_13",
                 .copies = std::min(_clubBalls, mostCopies),
                 .duration = 0.5,
                 .interval = std::min(0.05, 0.4 / _clubBalls),
                 .onLanding = landing,
                 .onComplete = landed}
        .start();
    tween::fadeTo(*_clubBallCanvasGroup, 0, 0.5).delay(0.3);
}
