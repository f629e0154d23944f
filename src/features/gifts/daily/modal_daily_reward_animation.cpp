#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"

// The way in of the Daily Gift's page: it is tossed up from below and lands with a puff, and then its rays shine and
// its total appears.
class ModalDailyRewardAnimation : public Component {
    REGISTERED_CLASS
    void onStarted() override {
        float rest = _mainPanel->anchoredPosition().y;
        _mainPanel->setAnchoredPosition({_mainPanel->anchoredPosition().x, -1200});
        _mainPanel->setRotation(-40);
        _chestFlare->setAlpha(0);
        _totalRewards->setAlpha(0);
        Sequence(this)
            .wait(0.15)
            .append(tween::moveYTo(_mainPanel, rest + 50, 0.3))
            .join(tween::turnTo(_mainPanel, 0, 0.5).ease(Ease::OutBack))
            .insertCall(0.45, [this, rest] { land(rest); });
    }

    void land(float rest) {
        tween::moveYTo(_mainPanel, rest, 0.5).ease(Ease::OutBack);
        tween::fadeTo(_totalRewards, 1, 0.25).delay(0.25);
        tween::fadeTo(_chestFlare.get(), 1, 0.25);
        _smokeRing->setAlpha(1);
        tween::fadeTo(_smokeRing.get(), 0, 1);
        tween::scaleTo(_smokeRing->object(), 2, 1);
    }

    Ref<Object> _mainPanel;
    Ref<Image> _chestFlare, _smokeRing;
    Ref<CanvasGroup> _totalRewards;
};

const ClassInfo ModalDailyRewardAnimation::info("ModalDailyRewardAnimation", &Component::info,
                                                makes<ModalDailyRewardAnimation>(),
                                                {field("_mainPanel", &ModalDailyRewardAnimation::_mainPanel),
                                                 field("_chestFlare", &ModalDailyRewardAnimation::_chestFlare),
                                                 field("_smokeRing", &ModalDailyRewardAnimation::_smokeRing),
                                                 field("_totalRewards", &ModalDailyRewardAnimation::_totalRewards)});
