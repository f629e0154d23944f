#include "features/gifts/daily/shared_daily_reward_bonus.hpp"

#include "common/templates/templates.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/scene/scene.hpp"
#include "engine/text/label.hpp"
#include "features/gifts/daily/daily_gift.hpp"
#include "features/gifts/daily/shared_daily_reward_icon.hpp"
#include "framework/canvas/transform_extensions.hpp"

const ClassInfo SharedDailyRewardBonus::info("SharedDailyRewardBonus", &Component::info,
                                             makes<SharedDailyRewardBonus>(),
                                             {field("_textAmount", &SharedDailyRewardBonus::_textAmount),
                                              field("_banner", &SharedDailyRewardBonus::_banner),
                                              field("_arrowTransform", &SharedDailyRewardBonus::_arrowTransform)});

SharedDailyRewardBonus* SharedDailyRewardBonus::Make(int32_t oldLevel, int32_t newLevel) {
    auto* bonus = Helpers::Create<SharedDailyRewardBonus>("shared/sharedDailyRewardBonus");
    if (bonus) bonus->make(oldLevel, newLevel);
    return bonus;
}

void SharedDailyRewardBonus::make(int32_t oldLevel, int32_t newLevel) {
    _rewardDifference = DailyGift::growth(oldLevel, newLevel);
    if (_rewardDifference > 0) _textAmount->setText("+" + std::to_string(_rewardDifference));
    _arrowSequence = Sequence(this)
                         .append(tween::moveYTo(_arrowTransform, 75, 0.75).ease(Ease::InOutSine))
                         .append(tween::moveYTo(_arrowTransform, 50, 0.75).ease(Ease::InOutSine))
                         .loops(-1);
}

void SharedDailyRewardBonus::aToB(Action callback) {
    // Its place among the other things stays: they would move up while they still fly.
    Object& place = Object::make("place", object().parent());
    place.setSize(object().size());
    place.setSiblingIndex(object().siblingIndex());
    TransformExtensions::SetCanvasLayer(object(), CanvasManager::Layer::TopMost, Placement::KeepWorld);
    _arrowSequence.kill();
    _banner->setActive(false);
    Ref icon = Scene::current().root().getBelow<SharedDailyRewardIcon>();
    Action arrived = whileAlive(this, [this, callback] {
        object().destroy();
        callback();
    });
    Sequence(this)
        .append(tween::fadeTo(_textAmount.get(), 0, 0.75))
        .join(tween::fadeTo(*_arrowTransform, 0, 0.75))
        .join(tween::scaleTo(object(), object().scale() * 1.15f, 1))
        .append(tween::moveWorldTo(object(), (icon ? icon->object() : object()).worldPosition(), 1))
        .join(tween::fadeTo(object(), 0, 1).ease(Ease::InCubic))
        .join(tween::scaleTo(object(), 0.5f, 1))
        .call([=, this] { icon ? icon->RewardBonusIncreaseAnimation(_rewardDifference, arrived) : arrived(); });
}
