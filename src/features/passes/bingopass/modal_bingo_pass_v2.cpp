#include "features/passes/bingopass/modal_bingo_pass_v2.hpp"

#include "common/audio/sound_player.hpp"
#include "common/base/conversions.hpp"
#include "common/content/content_slot.hpp"
#include "common/format/durations.hpp"
#include "common/settings/constants.hpp"
#include "common/templates/templates.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/motion/tweens.hpp"
#include "engine/ui/button.hpp"
#include "features/passes/bingopass/bingo_pass_header.hpp"
#include "features/passes/bingopass/chicklet_bingo_pass_mission2.hpp"
#include "features/passes/bingopass/offers/pass_dialogs.hpp"
#include "features/passes/bingopass/track/bingo_pass_track.hpp"
#include "framework/core/countdown.hpp"
#include "framework/dialogs/find_dialog.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/context.hpp"
#include "net/commands/live/schedule.hpp"
#include "net/commands/progress/missions.hpp"
#include "net/pipeline/server_time.hpp"
#include "services/alerts/alert_manager.hpp"
#include "services/alerts/red_dot.hpp"
#include "sync/local/local_inventory_manager.hpp"

using PassDialog = ModalBingoPassV2;

const ClassInfo PassDialog::info(
    "ModalBingoPassV2", &MonoModal::info, makes<PassDialog>(),
    {field("_header", &PassDialog::_header), field("_track", &PassDialog::_track),
     field("_missionTray", &PassDialog::_missionTray), field("_goalsRedDot", &PassDialog::_goalsRedDot),
     field("_rewardsRedDot", &PassDialog::_rewardsRedDot), field("_rewardsTabButton", &PassDialog::_rewardsTabButton),
     field("_closeButton", &PassDialog::_closeButton), field("_premiumButton", &PassDialog::_premiumButton),
     field("_background", &PassDialog::_background), field("_seasonText", &PassDialog::_seasonText),
     field("_devLabel", &PassDialog::_devLabel), field("_seasonCountdown", &PassDialog::_seasonCountdown),
     field("_resetCountdown", &PassDialog::_resetCountdown), field("_popOpenSfx", &PassDialog::_popOpenSfx),
     field("_purchaseRewardSfx", &PassDialog::_purchaseRewardSfx),
     field("_collectionItemAddedSfx", &PassDialog::_collectionItemAddedSfx)},
    {method("tapGoals", &PassDialog::tapGoals), method("tapRewards", &PassDialog::tapRewards),
     method("tapInfo", &PassDialog::tapInfo), method("tapAdvanceTier", &PassDialog::tapAdvanceTier),
     method("tapPremiumOffer", &PassDialog::tapPremiumOffer)});

class PassDialog::StateRewards : public StateOf<PassDialog> {
    void enter() override { _m->_track->show(*_m->_pass, *_m); }
};

void PassDialog::Make(Step<PassDialog> initialization, const Text& prefabKey) {
    MonoModal::Make<PassDialog>(std::move(initialization), prefabKey);
}

PassDialog::Alerts PassDialog::BingoPassAlerts() {
    using namespace Constants::Alerts;
    std::optional<Map> data = Helpers::GetPrefabData(key);
    BingoPass pass(data);
    std::string season = std::to_string(pass.liveOp() ? pass.liveOp()->id() : 0) + "_bingo_pass_";
    auto of = [&](const char* name, const RewardMilestonesPtr& track) {
        return AlertManager::GetOrCreateAlert(season + name + "_milestone", AlertMilestones, List{track->id()});
    };
    std::vector tracks{of("basic", pass.basic), of("premium", pass.premium), of("loop", pass.loop)};
    return {AlertManager::GetOrCreateAlert("bingo_pass_missions", AlertMissions, List{(*data)["mission_groups"]}),
            AlertManager::GetOrCreateAlert(season + "milestones", tracks)};
}

void PassDialog::make() {
    MonoModal::make();
    _pass.emplace(data());
    _liveOp = _pass->liveOp();
    if (!_liveOp) return close();
    toState<StateGoals>();
    _missionGroups = Helpers::ConvertToIntList(*(*data())["mission_groups"].ifList());

    _seasonText->setText(_pass->season());
    if (_pass->row->hasColumn("background")) Helpers::SetContent(_background.get(), _pass->row->getRaw("background"));
    _devLabel->object().setActive(Game::Me()->isDev());
    _devLabel->setText("id: " + std::to_string(_liveOp->id()));
    auto [goals, rewards] = BingoPassAlerts();
    _goalsRedDot->setupCustom(goals);
    _rewardsRedDot->setupCustom(rewards);
    setMissions();

    _premiumButton->setActive(!_pass->premium->isAvailable());
    if (!_pass->premium->isAvailable())
        _unlockListener =
            _pass->premium->onAvailabilityUpdated.add(this, &PassDialog::handlePremiumAvailablilityUpdated);
    _header->init(_pass->premium);
    _header->onLevelUp.add(this, [this] { passLevelUp(); });
    // Missions and the open offer tell by themselves when their points have landed. He may have left the offer.
    _pass->premium->onProgressUpdated.add(this, [this] {
        nextFrame([this] {
            if (!_isQueueActive && !findDialog<ModalBingoPassAdvance>()) handleMilestoneProgress();
        });
    });

    // The day may have turned since the server was last asked.
    setResetTime();
    tick();
    _resetTime = ServerTime::Now();
    checkMissionResetTime();
    TickingTimer(this, 1, [this] { tick(); });
    if (!closing()) popPremium();
}

void PassDialog::close() {
    if (!_isQueueActive) MonoModal::close();
}

void PassDialog::tick() {
    int64_t now = ServerTime::Now(), left = _liveOp ? _liveOp->endTime() - now : 0;
    _seasonCountdown.apply({Helpers::TimeToHuman(std::max<int64_t>(left, 0))});
    if (!_resetTime) return;
    _resetCountdown.apply({timeUntil(*_resetTime)});
    checkMissionResetTime();
}

void PassDialog::tapGoals() {
    if (!state<StateGoals>()) toState<StateGoals>();
}

void PassDialog::tapRewards() {
    if (!_isQueueActive && !state<StateRewards>()) toState<StateRewards>();
}

// A season may explain itself.
// The season's own pages promise its dauber. Who had that before wins something else.
void PassDialog::tapInfo() {
    const TypeRowPtr& season = _pass->row;
    TabulonRowPtr mine = Game::Me()->getRowSet("currencies")->getOrCreate(season->getInt("currency"));
    bool itself = season->hasColumn("education") && mine->getInt("look") == season->getInt("look");
    MonoModal::Make(itself ? Helpers::GetPrefabKey(season->getInt("education")) : setting("education"));
}

void PassDialog::handleMilestoneProgress() {
    _header->handleMilestoneProgress();
}

// Missions

void PassDialog::setResetTime() {
    constexpr int64_t day = 86400;
    TypeRowPtr group = _missionGroups.empty() ? nullptr : TypeSelect::Select("mission_groups", _missionGroups.front());
    int64_t offset = group ? group->getInt("reset_offset") : 0;
    _resetTime = (ServerTime::Now() - offset) / day * day + offset + day;
}

void PassDialog::checkMissionResetTime() {
    if (!_resetTime || ServerTime::Now() < *_resetTime) return;
    _resetTime.reset();
    ServerBase::MissionsSync(whileAlive(this, [this](const ServerRequest& reply) {
        if (!reply.wasSuccessful()) return;
        setResetTime();
        afterMissionSync();
    }));
}

void PassDialog::afterMissionSync() {
    _rollOverWaits = _isQueueActive;
    if (_rollOverWaits) return;
    missionRollOver();
    if (givenMissions() != _missions) setMissions();
}

// Those that are claimed come last.
std::vector<TypeRowPtr> PassDialog::givenMissions() const {
    std::vector<TypeRowPtr> open, claimed;
    for (TypeRow& mission : TypeSelect::Select("missions")) {
        TabulonRowPtr mine = (*Game::Me())["missions"]->get(mission.id());
        if (!mine || !mine->getBool("active") || std::ranges::count(_missionGroups, mission.getInt("group")) == 0)
            continue;
        if (!mine->getBool("claimed"))
            open.push_back(mine->type());
        else if (mission.getZML("requires")->canAfford())
            claimed.push_back(mine->type());
    }
    open.insert(open.end(), claimed.begin(), claimed.end());
    return open;
}

void PassDialog::setMissions() {
    using Row = ChickletBingoPassMission2;
    _missions = givenMissions();
    _missionTray->clear();
    _missionTray->fillWith<Row>(_missions, [this](Row& row, const TypeRowPtr& mission) {
        const Value& icon = (*data())["mission_icons"][std::to_string(mission->id())];
        row.init(mission, icon.none() ? mission->getString("sprite") : Text(icon.text()), *_missionTray, *this);
        row.missionClaimSuccess.add(this, &PassDialog::handleMilestoneProgress);
    });
    scrollToClaimable();
}

void PassDialog::scrollToClaimable() {
    for (auto* mission : _missionTray->object().getAllBelow<ChickletBingoPassMission2>())
        if (mission->isClaimable())
            return _missionTray->scrollToChicklet(mission->object(), MonoTray2::Placement::Center, {}, 0.4);
}

void PassDialog::enterQueue(Action callback) {
    _missionClaimQueue.push_back(std::move(callback));
    if (_isQueueActive) return Tweens::current().setSpeed(1.5, this);
    runNextInQueue();
}

void PassDialog::finishedQueueAction() {
    if (!_missionClaimQueue.empty()) return runNextInQueue();
    setQueueActive(false);
    Tweens::current().setSpeed(1);
    scrollToClaimable();
    if (_rollOverWaits) nextFrame([this] { afterMissionSync(); });
}

// He sees why these do not answer.
void PassDialog::setQueueActive(bool active) {
    _isQueueActive = active;
    for (Button* button : {_rewardsTabButton.get(), _closeButton.get()}) button->setInteractable(!active);
}

void PassDialog::runNextInQueue() {
    setQueueActive(true);
    Action next = std::move(_missionClaimQueue.front());
    _missionClaimQueue.pop_front();
    next();
}

// What can be bought

void PassDialog::handlePremiumAvailablilityUpdated() {
    if (!_pass->premium->isAvailable()) return;
    _unlockListener.disconnect();
    _premiumButton->setActive(false);
    SoundPlayer::PlaySoundClip(_popOpenSfx);
    SoundPlayer::PlaySoundClip(_purchaseRewardSfx);
    afterSeconds(2, [this] { SoundPlayer::PlaySoundClip(_collectionItemAddedSfx); });
}

void PassDialog::popPremium() {
    _liveOp->hasSeen() ? showPremiumOffer() : ModalBingoPassLaunchV2::Make();
}

// Once a season, on the second visit after its launch.
void PassDialog::showPremiumOffer() {
    constexpr const char* flag = "seen_season_pass_offer";
    if (!data()->has("shop_item_premium")) return;
    TabulonRowPtr mine = _liveOp->schedulerDataRow();
    int32_t visits = mine->getInt(flag);
    if (visits <= 1) ServerBase::SchedulerSetFlag(_liveOp->id(), flag, visits + 1);
    if (visits != 1) return;
    afterSeconds(0.5, [this, mine] {
        if (!mine->getBool("pass_unlocked") && isOnTop()) tapPremiumOffer();
    });
}

void PassDialog::tapPremiumOffer() {
    ModalShopItem1::Make([](ModalShopItem1& offer) { offer.initCloseOnBuy(false); }, setting("shop_item_premium"));
}

void PassDialog::tapAdvanceTier() {
    auto setUp = whileAlive(this, [this](ModalShopItem1& offer) {
        offer.onSuccessfulBuy.add(this, &PassDialog::resetInventoryAfterAdvancingTier);
        offer.initCloseOnBuy(true);
        offer.setShopItem(_pass->row->getInt("shop_item_id"));
    });
    ModalShopItem1::Make(setUp, Helpers::GetPrefabKey(_pass->row->getInt("shop_prefab_key")));
}

void PassDialog::resetInventoryAfterAdvancingTier() {
    if (auto* inventory = Context::Get<LocalInventoryManager>())
        inventory->resetLocalRow(Constants::Currencies::TableName, List{Constants::Currencies::BingoTokenId});
    handleMilestoneProgress();
}
