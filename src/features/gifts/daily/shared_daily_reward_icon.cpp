#include "features/gifts/daily/shared_daily_reward_icon.hpp"

#include "common/audio/sound_player.hpp"
#include "common/format/durations.hpp"
#include "common/localization/string_localized.hpp"
#include "common/rules/feature_unlocks.hpp"
#include "common/settings/constants.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "features/gifts/daily/daily_gift.hpp"
#include "features/gifts/daily/modal_daily_reward.hpp"
#include "framework/core/countdown.hpp"
#include "framework/widgets/shared_popup_text.hpp"
#include "sync/rewards/login_reward_groups.hpp"

using GiftIcon = SharedDailyRewardIcon;

namespace {
constexpr int32_t feature = Constants::FeatureUnlocks::DailyRewardId;
}  // namespace

const ClassInfo GiftIcon::info("SharedDailyRewardIcon", &MonoStateMachine::info, makes<GiftIcon>(),
                               {field("_button", &GiftIcon::_button), field("_timeText", &GiftIcon::_timeText),
                                field("_rewardBonusText", &GiftIcon::_rewardBonusText),
                                field("_rewardBonusArrow", &GiftIcon::_rewardBonusArrow),
                                field("_levelReq", &GiftIcon::_levelReq),
                                field("_lockedPopupText", &GiftIcon::_lockedPopupText),
                                field("_ignoreSpins", &GiftIcon::_ignoreSpins)},
                               {method("tapDailyRewardButton", &GiftIcon::tapDailyRewardButton)});

class GiftIcon::StateClaimable : public MonoState {};
class GiftIcon::StateUnclaimable : public MonoState {};
class GiftIcon::StateLocked : public StateOf<GiftIcon> {
    void enter() override {
        if (_m->_levelReq) _m->_levelReq->setText(std::to_string(Helpers::getFeatureLevelReq(feature)));
    }
};

void GiftIcon::onStarted() {
    MonoStateMachine::onStarted();
    LoginRewardGroups::onLoginRewardGroupClaimed->add(this, [this](const ServerRequest&) { updateTimer(); });
    eachSecond(this, [this] { updateTimer(); });
}

void GiftIcon::updateTimer() {
    int32_t left = DailyGift::secondsLeft();
    if (left < 0 || !Helpers::IsFeatureUnlocked(feature)) {
        if (!state<StateLocked>()) toState<StateLocked>();
    } else if (left == 0) {
        if (!state<StateClaimable>()) toState<StateClaimable>();
    } else {
        _timeText->setText(Helpers::TimeToHuman(left));
        if (!state<StateUnclaimable>()) toState<StateUnclaimable>();
    }
}

void GiftIcon::tapDailyRewardButton() {
    if (state<StateLocked>()) {
        SoundPlayer::PlaySound("effects/tap-locked");
        return _lockedPopupText->animateScrollUpAndFade(
            {StringLocalized("feature_daily_gift").value(), Helpers::getFeatureLevelReq(feature)});
    }
    ModalDailyReward::Make({}, _ignoreSpins ? "modal_daily_reward_progression" : "modal_daily_reward");
}

void GiftIcon::RewardBonusIncreaseAnimation(int32_t increaseAmount, Action callback) {
    _rewardBonusText->setText("+" + std::to_string(increaseAmount));
    auto fade = [this](float alpha, float scale) {
        return Sequence(this)
            .append(tween::fadeTo(_rewardBonusText.get(), alpha, 0.5))
            .join(tween::fadeTo(_rewardBonusArrow.get(), alpha, 0.5))
            .join(tween::scaleTo(object(), scale, 0.5));
    };
    Object& arrow = _rewardBonusArrow->object();
    Sequence(this)
        .append(fade(1, 1.15f))
        .append(tween::moveBy(arrow, {0, 24}, 0.25).ease(Ease::InOutSine).loops(4, Loop::Yoyo))
        .append(fade(0, 1))
        .call(std::move(callback));
}
