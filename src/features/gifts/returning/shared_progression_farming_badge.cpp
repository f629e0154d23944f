#include "common/audio/sound_player.hpp"
#include "common/format/durations.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "data/user/user.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/gifts/returning/lobby_tray.hpp"
#include "framework/buttons/rest_while_asked.hpp"
#include "framework/core/countdown.hpp"
#include "framework/screens/context.hpp"
#include "lobby/queue/main_queue.hpp"
#include "net/pipeline/server_request.hpp"
#include "net/pipeline/server_time.hpp"
#include "services/ads/places/ad_placement.hpp"
#include "sync/rewards/login_reward_groups_sync.hpp"

// The Tea Tray in the lobby's footer: a small gift that fills up again every few hours, and is taken with one tap.
// While the player waits it counts down, and may offer an advertisement.
class SharedProgressionFarmingBadge : public MonoStateMachine {
    REGISTERED_CLASS
    class StateLoading;
    class StateInactive;
    class StateNotReady;
    class StateReady;

    void onStarted() override;
    void decide();
    void tapCollect();
    void tapAdWatch();

    // Authored.
    Ref<Label> _timeLeft;
    Ref<Object> _redDot, _adWatchParent, _tray;
    Ref<Button> _adWatchButton;

    bool _filmWatched = false;  // also while what it has earned is on its way
};
using TeaTray = SharedProgressionFarmingBadge;

const ClassInfo TeaTray::info("SharedProgressionFarmingBadge", &MonoStateMachine::info, makes<TeaTray>(),
                              {field("_timeLeft", &TeaTray::_timeLeft), field("_redDot", &TeaTray::_redDot),
                               field("_adWatchButton", &TeaTray::_adWatchButton),
                               field("_adWatchParent", &TeaTray::_adWatchParent), field("_tray", &TeaTray::_tray)},
                              {method("tapCollect", &TeaTray::tapCollect), method("tapAdWatch", &TeaTray::tapAdWatch)});

class TeaTray::StateLoading : public MonoState {};

class TeaTray::StateInactive : public StateOf<TeaTray> {
    void enter() override { _m->_tray->setActive(false); }
    void exit() override {
        if (_m->_tray) _m->_tray->setActive(true);
    }
};

class TeaTray::StateReady : public StateOf<TeaTray> {
    void enter() override {
        TabulonRowPtr row = LobbyTray::row();
        _m->_redDot->setActive(row->getInt("claimed") == 0);
        restWhileAsked(*_m->_tray->get<Button>(), "LoginRewardsGroupClaim2", {{"row_id", row->rowKey()}});
        row->onUpdate.add(this, [this](TabulonRow*) { _m->decide(); });  // it can be taken elsewhere, too
        TickingTimer(this, 1, [this] {
            if (!LobbyTray::isFull()) _m->decide();  // the clock was ahead
        });
    }
};

class TeaTray::StateNotReady : public StateOf<TeaTray> {
public:
    void watchAd() {
        if (!_placement || !_placement->isAvailable()) return;
        _m->_filmWatched = true;
        updateButton();
        auto ended = whileAlive(_m, [tray = _m](AdPlayer::ViewResult) {
            tray->_filmWatched = false;
            tray->decide();
        });
        _placement->play(ended, [](const ServerRequest& reply) {
            if (reply.wasSuccessful()) ModalItemsReceived::Make(reply);
        });
    }

private:
    void enter() override {
        int32_t placementId = Helpers::settingInt(Constants::Settings::FarmingAdPlacement);
        if (placementId > 0 && AdPlayer::IsReady()) _placement = AdPlayer::GetPlacement(placementId);
        if (_placement) _placement->onUpdateAvailable.add(this, [this] { updateButton(); });
        updateButton();
        eachSecond(this, [this] { countDown(); });
    }

    void countDown() {
        TabulonRowPtr row = LobbyTray::row();
        int32_t left = row ? row->getInt("next_claim_time") - ServerTime::Now() : 0;
        left > 0 ? _m->_timeLeft->setText(Helpers::TimeToHuman(left)) : _m->decide();
    }

    void updateButton() {
        bool offered = _placement && _placement->isAvailable();
        _m->_adWatchButton->setInteractable(offered && !_m->_filmWatched);
        _m->_adWatchParent->setActive(offered || _m->_filmWatched);
    }

    Ref<AdPlacement> _placement;
};

// What he knows of is there at once. When the lobby's queue has dealt with gifts, the server is asked what time has
// brought.
void TeaTray::onStarted() {
    MonoStateMachine::onStarted();
    toState<StateLoading>();
    if (LobbyTray::isThere()) decide();
    auto* gifts = Context::Get<LoginRewardGroupsSync>();
    auto* queue = Context::Get<MainQueue>();
    if (!gifts || !queue || gifts->mainQueueSyncComplete() || queue->isEventTutorialsReady()) return decide();
    gifts->OnSyncComplete.add(this,
                              once([this] { LoginRewardGroupsSync::Sync(whileAlive(this, [this] { decide(); })); }));
}

void TeaTray::decide() {
    if (!LobbyTray::isThere())
        toState<StateInactive>();
    else if (LobbyTray::isFull())
        toState<StateReady>();
    else
        toState<StateNotReady>();
}

void TeaTray::tapCollect() {
    if (state<StateReady>()) return LobbyTray::take(whileAlive(this, [this] { decide(); }));
    if (!state<StateNotReady>()) return;
    SoundPlayer::PlaySound("tap-locked");
    tween::punchRotation(_timeLeft->object(), 8, 0.4).from(0.f);
}

void TeaTray::tapAdWatch() {
    if (auto* waiting = state<StateNotReady>()) waiting->watchAd();
}
