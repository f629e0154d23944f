#include "features/wheel/disc/chicklet_wheel_slice.hpp"

#include "base/text/characters.hpp"
#include "common/audio/sound_player.hpp"
#include "common/settings/constants.hpp"
#include "data/types/type_select.hpp"
#include "display/rules/ml_display.hpp"
#include "display/tokens/chicklet_ml_token2.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/tweens.hpp"
#include "engine/text/label.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "framework/canvas/transform_extensions.hpp"
#include "framework/dialogs/after_closing.hpp"
#include "fx/tween/sequence_extensions.hpp"

using WheelSlice = ChickletWheelSlice;

const ClassInfo WheelSlice::info("ChickletWheelSlice", &MonoChicklet::info, makes<WheelSlice>(),
                                 {field("_mlTray", &WheelSlice::_mlTray), field("_container", &WheelSlice::_container),
                                  field("_jackPotText", &WheelSlice::_jackPotText),
                                  field("_cloth", &WheelSlice::_cloth),
                                  field("_wheelCurrencyTweenSfx", &WheelSlice::_wheelCurrencyTweenSfx),
                                  field("_wheelJackpotSfx", &WheelSlice::_wheelJackpotSfx),
                                  field("_wheelRewardSfx", &WheelSlice::_wheelRewardSfx)});

class WheelSlice::StateNormal : public MonoState {};
class WheelSlice::StateJackPot : public MonoState {};

WheelReward::WheelReward(const TypeRowPtr& row) : payout(row->getZML("payout")), spinRewardType(row) {
    TypeRowPtr group = TypeSelect::Select("daily_spin_groups", row->getInt("group_id"));
    jackpot = group && Characters::lower(group->getString("name").view()).find("jackpot") != std::string::npos;
}

void WheelSlice::init(const WheelReward& reward) {
    putBack();
    _zml = reward.payout;
    _jackpot = reward.jackpot;
    _container->setActive(!_jackpot);
    if (_jackpot) return (void)toState<StateJackPot>();
    toState<StateNormal>();
    _mlTray->show(_zml);
}

void WheelSlice::setColour(const Colour& colour) {
    _cloth->setColour(colour);
}

// A prize comes forward

void WheelSlice::animate(Action afterAtoB) {
    _afterAtoB = std::move(afterAtoB);
    if (_jackpot || _container->childCount() == 0) return;
    _token = _container->childAt(0);
    TransformExtensions::SetCanvasLayer(*_token, CanvasManager::Layer::TopMost, Placement::KeepWorld);
    _token->setScale(1);
    SoundPlayer::PlaySoundClip(_wheelRewardSfx);
    Sequence(_token.get())
        .append(tween::scaleTo(_token, 1.5f, 1).ease(Ease::OutElastic))
        .append(tween::scaleTo(_token, 1.55f, 0.35).ease(Ease::InOutQuad).loops(3, Loop::Yoyo));
}

void WheelSlice::atoB(Action callback) {
    auto* token = _token ? _token->get<ChickletMLToken2>() : nullptr;
    if (!token) return callback();
    Tweens::current().kill(_token.get());
    using namespace Constants::Currencies;
    int32_t currency = token->tRow() && token->tokenData["rowSet"].text() == TableName ? token->tRow()->id() : 0;
    if (currency == TournamentPointsId || currency == PuzzlePieceId) _mlTray->removeChicklet(_token.get());
    SoundPlayer::PlaySoundClip(_wheelCurrencyTweenSfx);
    token->atob(
        {.callback = whileAlive(this, [this, callback = std::move(callback), currency] { landed(callback, currency); }),
         .resetAtob = true,
         .centerBurst = true});
}

// Points of a contest stay with whoever keeps them, and a piece has gone into its puzzle.
void WheelSlice::landed(const Action& callback, int32_t currency) {
    callback();
    if (_afterAtoB) _afterAtoB();
    if (currency == Constants::Currencies::TournamentPointsId) _token = nullptr;
    if (currency == Constants::Currencies::PuzzlePieceId && _token) _token->destroy();
    putBack();
}

void WheelSlice::putBack() {
    Ref<Object> token = std::exchange(_token, nullptr);
    if (!token) return;
    Tweens::current().kill(token.get());
    token->setParent(_container.get(), Placement::KeepWorld);
    tween::scaleTo(token, 1, 0.25);
}

void WheelSlice::onDestroyed() {
    if (_token) _token->destroy();
    MonoChicklet::onDestroyed();
}

// The jackpot

void WheelSlice::animateJackpot() {
    SoundPlayer::PlaySoundClip(_wheelJackpotSfx);
    _nameHidden = !_nameHidden;
    tween::fadeTo(_jackPotText.get(), _nameHidden ? 0 : 1, 0.4);
}

void WheelSlice::showPayoutJackPot(Action onClose) {
    afterClosing(ModalItemsReceived::Make(_zml), std::move(onClose));
    if (_afterAtoB) _afterAtoB();
}
