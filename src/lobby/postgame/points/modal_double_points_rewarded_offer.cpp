#include "lobby/postgame/points/modal_double_points_rewarded_offer.hpp"

#include "common/audio/sound_player.hpp"
#include "common/base/conversions.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/user/user.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/dialogs/refusal.hpp"
#include "framework/root/game.hpp"
#include "framework/widgets/shared_countdown_button.hpp"
#include "lobby/postgame/points/post_game_step_tournament_points.hpp"
#include "lobby/postgame/points/shared_points_animation.hpp"
#include "net/commands/live/contests.hpp"
#include "services/ads/places/ad_placement.hpp"

const ClassInfo ModalDoublePointsRewardedOffer::info(
    "ModalDoublePointsRewardedOffer", &MonoModal::info, makes<ModalDoublePointsRewardedOffer>(),
    {field("_all", &ModalDoublePointsRewardedOffer::_all),
     field("_titleText", &ModalDoublePointsRewardedOffer::_titleText),
     field("_buttons", &ModalDoublePointsRewardedOffer::_buttons),
     field("_character", &ModalDoublePointsRewardedOffer::_character),
     field("_characterPos", &ModalDoublePointsRewardedOffer::_characterPos),
     field("_pace", &ModalDoublePointsRewardedOffer::_pace), field("_burst", &ModalDoublePointsRewardedOffer::_burst),
     field("_countDownButton", &ModalDoublePointsRewardedOffer::_countDownButton),
     field("_rewardsOfferSfx", &ModalDoublePointsRewardedOffer::_rewardsOfferSfx)});

class ModalDoublePointsRewardedOffer::StateReady : public StateOf<ModalDoublePointsRewardedOffer> {
    void enter() override {
        Sequence(_m)
            .speed(_m->_pace)
            .append(tween::moveWorldTo(_m->_points->pointsArea(), _m->_burst->worldPosition(), 0.5))
            .join(tween::fadeTo(*_m->_all, 1, 0.5))
            .join(tween::moveTo(_m->_character, _m->_characterPos->anchoredPosition(), 0.5).delay(0.25));
        SoundPlayer::PlaySoundClip(_m->_rewardsOfferSfx);
        _m->_countDownButton->startButtonCountDown();
    }
};

class ModalDoublePointsRewardedOffer::StateLoading : public StateOf<ModalDoublePointsRewardedOffer> {
    void enter() override {
        _m->_all->setAlpha(0);
        _m->_countDownButton->initialize([offer = _m] { offer->tapAccept(); }, [offer = _m] { offer->tapCancel(); },
                                         Helpers::settingFloat(Constants::Settings::DoubleTournamentPointsDuration));
        Sequence(_m).speed(_m->_pace).wait(0.5).call(whileHere([this] { toState<StateReady>(); }));
    }
};

// From here on only the film and the server decide.
class ModalDoublePointsRewardedOffer::StateAccepted : public MonoState {};

class ModalDoublePointsRewardedOffer::StateEnding : public StateOf<ModalDoublePointsRewardedOffer> {
    void enter() override {
        tween::moveYTo(_m->_character, -1000, 1).speed(_m->_pace);
        Sequence(_m).speed(_m->_pace).wait(0.5).append(tween::fadeTo(*_m->_all, 0, 0.25)).onComplete([offer = _m] {
            offer->_callback(offer->_doubled);
            offer->close();
        });
    }
};

ModalDoublePointsRewardedOffer* ModalDoublePointsRewardedOffer::Make(int32_t pointsToDouble,
                                                                     SharedPointsAnimation& pointsTween,
                                                                     PostGameStepTournamentPoints& pg,
                                                                     Result callback) {
    auto* offer = Helpers::Create<ModalDoublePointsRewardedOffer>("modal/modalDoublePointsRewardedOffer");
    if (!offer) {
        callback(false);
        return nullptr;
    }
    offer->_pointsToDouble = pointsToDouble;
    offer->_points = &pointsTween;
    offer->_pg = &pg;
    offer->_callback = std::move(callback);
    offer->make();
    offer->toState<StateLoading>();
    return offer;
}

bool ModalDoublePointsRewardedOffer::filmWaits() {
    TabulonRowPtr films = (*Game::Me())["ad_placements"]->get(placement);
    return films && films->getInt("amount") > 0;
}

bool ModalDoublePointsRewardedOffer::awaitsDoubling() {
    return state<StateAccepted>() && !_doubled;
}

void ModalDoublePointsRewardedOffer::tapCancel() {
    if (!state<StateAccepted>()) end();
}

void ModalDoublePointsRewardedOffer::tapAccept() {
    if (!state<StateReady>()) return;
    toState<StateAccepted>();
    if (filmWaits()) return afterPlay(AdPlayer::ViewResult::Watched);
    if (AdPlayer::IsReady() && AdPlayer::IsAdPlacementAvaliable(placement))
        return AdPlayer::GetPlacement(placement)->play(
            whileAlive(this, [this](AdPlayer::ViewResult result) { afterPlay(result); }));
    ModalMessage::Make(
        StringLocalized("ad_not_working"), StringLocalized("okay"),
        whileAlive(this, [this](ModalMessage& message) { message.onClose.add(this, [this] { end(); }); }));
}

void ModalDoublePointsRewardedOffer::afterPlay(AdPlayer::ViewResult result) {
    if (result != AdPlayer::ViewResult::Watched) return end();
    Server::DailyTournamentPointsDoubled(
        _pointsToDouble, whileAlive(this, [this](const ServerRequest& reply) { afterDoubling(reply); }));
}

void ModalDoublePointsRewardedOffer::afterDoubling(const ServerRequest& reply) {
    if (!reply.wasSuccessful()) return apologizeForReward(whileAlive(this, [this] { end(); }));
    if (!_pg) return end();
    int32_t earned = Helpers::ToInt32(reply["tourneyPoints"]);
    _doubled = true;
    _pointsToDouble += earned;
    tween::fadeTo(*_titleText, 0, 0.25);
    tween::fadeTo(*_buttons, 0, 0.25);
    _points->animateDoubledPoints(_pointsToDouble, earned, whileAlive(this, [this] { end(); }));
    _pg->addRewarded(_pointsToDouble);  // last: after a skip it closes this
}

void ModalDoublePointsRewardedOffer::end() {
    if (!state<StateEnding>()) toState<StateEnding>();
}
