#include "sync/rewards/login_reward_groups_sync.hpp"

#include <map>

#include "base/log/log.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "framework/core/ticking_timer.hpp"
#include "framework/dialogs/after_closing.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/root/start_up.hpp"
#include "net/commands/progress/missions.hpp"
#include "sync/detail/reading.hpp"
#include "sync/rewards/login_reward_groups.hpp"

namespace {
using GiftGroup = LoginRewardGroupsSync::LoginRewardGroup;

std::map<std::string_view, const LoginRewardDialog*>& giftDialogs() {
    static std::map<std::string_view, const LoginRewardDialog*> all;  // filled before the program starts
    return all;
}

template <class Way>
Way wayToOpen(const Text& className, Way LoginRewardDialog::* way) {
    auto found = giftDialogs().find(className.view());
    if (found != giftDialogs().end() && found->second->*way) return found->second->*way;
    Log::error("There is no dialog \"" + className.string() + "\" for a login reward");
    return nullptr;
}

const StartUp::Step fetchGifts(StartUp::Operation::LoginRewardGroupsSync, [](const Action& done) {
    mirrors::hasRows("login_reward_groups") ? LoginRewardGroupsSync::Sync(done) : done();
});
}  // namespace

LoginRewardDialog::LoginRewardDialog(std::string_view className, BeforeClaim before, AfterClaim after)
    : beforeClaim(before), afterClaim(after) {
    giftDialogs().emplace(className, this);
}

// A group

class GiftGroup::StatePending : public State {};

class GiftGroup::StateReady : public StateOf<GiftGroup> {
    void enter() override {
        _m->pRow->onUpdate.add(this, [this](TabulonRow*) {
            if (_m->timeLeft() > 0) toState<StatePending>();
        });
    }
};

GiftGroup::LoginRewardGroup(LoginRewardGroupsSync& sync, TabulonRowPtr row, TypeRowPtr type)
    : pRow(std::move(row)), tRow(std::move(type)), _loginRewardGroupsSync(sync) {
    timeLeft() < 1 ? (void)toState<StateReady>() : (void)toState<StatePending>();
}

int32_t GiftGroup::id() const {
    return mirrors::whole(pRow->rowKey());
}

int32_t GiftGroup::timeLeft() const {
    return std::max(0, endTime() - ServerTime::Now());
}

void GiftGroup::onTick() {
    if (timeLeft() > 0 || !state<StatePending>() || pRow->getBool("claimed")) return;
    toState<StateReady>();
    _loginRewardGroupsSync.onLoginRewardGroupReady(pRow.get());
    if (tRow->getString("claim_mode") == "Background") ServerBase::LoginRewardsGroupClaim2(id());
}

// Following them

const ClassInfo LoginRewardGroupsSync::info("LoginRewardGroupsSync", &Component::info, makes<LoginRewardGroupsSync>());

void LoginRewardGroupsSync::Sync(Action callback) {
    ServerBase::LoginRewardsGroupSync([callback](const ServerRequest&) {
        if (callback) callback();
    });
}

void LoginRewardGroupsSync::onCreated() {
    if (int32_t period = Helpers::settingInt("appointment_sync_freq", 0); period > 0)
        TickingTimer(this, period, [this] {
            for (auto& group : Groups(_loginRewardGroups)) group->onTick();
        });
    TabulonRowSet& rows = mirrors::myRows("login_reward_groups_2");
    for (TabulonRow& row : &rows) followIfRunning(&row);
    rows.onAdd.add(this, &LoginRewardGroupsSync::follow);
    rows.onUpdate.add(this, &LoginRewardGroupsSync::followIfRunning);  // a pass that had ended is bought again
    rows.onBeforeDelete.add(this, [this](TabulonRow* row) {
        std::erase_if(_loginRewardGroups, [=](auto& group) { return group->pRow.get() == row; });
    });
}

void LoginRewardGroupsSync::onDestroyed() {
    _loginRewardGroups.clear();
}

void LoginRewardGroupsSync::followIfRunning(TabulonRow* row) {
    int32_t now = ServerTime::Now(), end = row->getInt("end_time");
    if (row->getInt("start_time") <= now && (end == -1 || now < end)) follow(row);
}

void LoginRewardGroupsSync::follow(TabulonRow* row) {
    TypeRowPtr type = LoginRewardGroups::TypeOf(*row);
    if (!type || std::ranges::any_of(_loginRewardGroups, [=](auto& group) { return group->pRow.get() == row; })) return;
    _loginRewardGroups.push_back(std::make_shared<GiftGroup>(*this, row->shared_from_this(), type));
}

// The step of the lobby's queue

void LoginRewardGroupsSync::mainQueue(Action callback) {
    _callback = callback;
    for (const auto& group : Groups(_loginRewardGroups)) {
        const TabulonRow& row = *group->pRow;
        if (!_passedSteps.insert(group->id()).second) continue;
        if (row.getInt("next_reward_id") < 0 || row.getInt("pass_step") == 1 || !LoginRewardGroups::Claimable(row))
            continue;
        if (group->tRow->getString("claim_mode") != "Manual")
            return ServerBase::LoginRewardsGroupClaim2(
                group->id(),
                whileAlive(this, [this, group](const ServerRequest& reply) { afterReward(*group, reply); }));
        if (mirrors::optionalText(*group->tRow, "location") == "MainQueue" && openDialog(*group)) return finish();
    }
    callback();
    finish();
}

bool LoginRewardGroupsSync::openDialog(const GiftGroup& group) {
    Text name = mirrors::optionalText(*group.tRow, "prefab");
    if (name.empty()) return false;
    if (TypeSelect::Select("prefabs")->firstWhere("key", name)) return createLoginModal(name), true;
    auto open = wayToOpen(name, &LoginRewardDialog::beforeClaim);
    if (!open) return false;
    open(TypeSelect::Select("login_rewards")->where("group_id", "=", group.tRow->getInt("payout_group"))->first(),
         stepAgain());
    return true;
}

void LoginRewardGroupsSync::createLoginModal(const Text& modalName) {
    MonoModal::Make(modalName, [next = _callback](MonoModal& dialog) { whenLeaving(dialog, next); });
}

void LoginRewardGroupsSync::afterReward(const GiftGroup& group, const ServerRequest& reply) {
    Text name = reply.wasSuccessful() ? mirrors::optionalText(*group.tRow, "prefab") : Text();
    if (auto open = name.empty() ? nullptr : wayToOpen(name, &LoginRewardDialog::afterClaim))
        return open(TypeSelect::Select("login_rewards", mirrors::whole(reply["reward_id"])), group.pRow, stepAgain());
    Action next = _callback;
    next();
    finish();
}

Action LoginRewardGroupsSync::stepAgain() {
    return once(whileAlive(this, [this, next = _callback] { mainQueue(next); }));
}

void LoginRewardGroupsSync::finish() {
    _mainQueueSyncComplete = true;
    OnSyncComplete();
}
