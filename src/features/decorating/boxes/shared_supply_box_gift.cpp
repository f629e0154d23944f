#include "features/decorating/boxes/shared_supply_box_gift.hpp"

#include "common/analytics/analytics_manager.hpp"
#include "common/audio/sound_player.hpp"
#include "common/format/durations.hpp"
#include "common/rules/item_conversions.hpp"
#include "common/templates/templates.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/sequence.hpp"
#include "engine/text/label.hpp"
#include "features/gifts/returning/login_rewards_live_operation.hpp"
#include "features/toasts/quiet_lobby.hpp"
#include "framework/core/countdown.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/dialogs/refusal.hpp"
#include "net/pipeline/keep_reply.hpp"
#include "net/pipeline/server_time.hpp"
#include "sync/conversion/item_conversion_sequence.hpp"
#include "sync/rewards/login_reward_groups.hpp"

using BoxGift = SharedSupplyBoxGift;

const ClassInfo BoxGift::info("SharedSupplyBoxGift", &MonoStateMachine::info, makes<BoxGift>(),
                              {field("_body", &BoxGift::_body), field("_time", &BoxGift::_time),
                               field("_boxImage", &BoxGift::_boxImage)},
                              {method("tapClaim", &BoxGift::tapClaim)});

class BoxGift::ParentState : public StateOf<BoxGift> {};

class BoxGift::StateAvailable : public ParentState {
    void enter() override {
        _shaking = Sequence(this);
        _shaking.append(tween::punchRotation(_m->_boxImage, 14, 0.7, 10)).wait(1.4).loops(-1);
    }
    void exit() override {
        _shaking.kill();
        if (_m->_boxImage) _m->_boxImage->setRotation(0);
    }
    Sequence _shaking;
};

class BoxGift::StateCountdown : public ParentState {
    void enter() override {
        eachSecond(this, [this] { tick(); });
    }
    void tick() {
        if (_m->secondsLeft() <= 0) return void(toState<StateAvailable>());
        _m->_time->setText(Helpers::TimeToHuman(_m->secondsLeft()));
    }
};

class BoxGift::StateLoading : public ParentState {
    void enter() override {
        if (auto* dialog = _m->object().getAbove<MonoModal>()) pause = dialog->interactabilityPause(10);
    }
    void exit() override {
        if (pause) pause();
    }
    Action pause;
};

BoxGift* BoxGift::Make(LoginRewardsLiveOperation& login) {
    BoxGift* made = Helpers::Create<BoxGift>("shared/sharedSupplyBoxGift");
    return made ? made->make(login) : nullptr;
}

void BoxGift::init(LoginRewardsLiveOperation& login) {
    if (TabulonRowPtr row = login.loginPRow()) return setup(row);
    login.onReady.add(this, [this, &login] { setup(login.loginPRow()); });
}

void BoxGift::setup(const TabulonRowPtr& row) {
    _loginRow = row;
    // Another tap may bring it, if he has left and come back on a slow line.
    row->onUpdate.add(this, [this](TabulonRow*) {
        if (!state<StateLoading>()) detectState();
    });
    detectState();
}

int32_t BoxGift::secondsLeft() const {
    return _loginRow->getInt("next_claim_time") - ServerTime::Now();
}

void BoxGift::detectState() {
    if (!_loginRow) return;
    _body->setActive(true);
    secondsLeft() <= 0 ? (void)toState<StateAvailable>() : (void)toState<StateCountdown>();
}

void BoxGift::tapClaim() {
    if (!_loginRow || state<StateLoading>()) return;
    toState<StateLoading>();
    auto answered = [gift = Ref(this), row = _loginRow](const ServerRequest& reply) {
        if (gift) gift->detectState();
        if (reply.code() != 1 && !LoginRewardGroups::Claimable(*row)) return;  // another tap has brought it
        whenFree([gift, reply = keepReply(reply)] { open(*reply, gift ? gift->_boxImage.get() : nullptr); });
    };
    if (LoginRewardGroups::LoginRewardGroupClaim(_loginRow->getInt("id"), answered,
                                                 Helpers::ServerAdditionalParameters(true)) > 0)
        return;
    SoundPlayer::PlaySound("effects/tap-locked");
    detectState();
    tween::punchRotation(_time->object(), 8, 0.4).from(0.f);
}

// Also for who has left the rooms meanwhile.
void BoxGift::open(const ServerRequest& reply, Object* box) {
    if (reply.code() != 1) return explainRefusal(reply);
    AnalyticsManager::LogEvent("supply_box_last_claimed", Map{{"last_claimed_time", ServerTime::Now()}});
    ItemConversionSequence opening(reply, CanvasManager::Layer::Modal);
    opening.setOrigin(box);
    opening.run([] {});
}
