#include "features/gifts/returning/login_rewards_live_operation.hpp"

#include "common/game/session.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "services/alerts/alert_manager.hpp"
#include "sync/rewards/login_reward_groups_sync.hpp"

const ClassInfo LoginRewardsLiveOperation::info("LoginRewardsLiveOperation", &LiveOperation::info,
                                                makes<LoginRewardsLiveOperation>());

void LoginRewardsLiveOperation::init(ScheduledItem& item, Registry& registry) {
    LiveOperation::init(item, registry);
    TypeRowPtr series = typeRow("lo_login_rewards");
    if (!series) return;
    _liveOpTypeRow = series;
    _loginRewardGroup = TypeSelect::Select("login_reward_groups", series->getInt("login_reward_group"));
}

void LoginRewardsLiveOperation::prepare() {
    constexpr int32_t mostSyncs = 9;
    LiveOperation::prepare();
    if (!started() || !active()) return;
    if (hasReset() && loginPRow()) return ready(nullptr);
    if (_syncing || prep >= mostSyncs) return;
    ++prep;
    _syncing = true;
    LoginRewardGroupsSync::Sync(whileAlive(this, [this] {
        _syncing = false;
        prepare();
    }));
}

void LoginRewardsLiveOperation::changePlayer() {
    LiveOperation::changePlayer();
    prep = 0;
}

// Not kept: the next series takes the same row over.
TabulonRowPtr LoginRewardsLiveOperation::loginPRow() const {
    return (*Game::Me())["login_reward_groups_2"]->where("scheduler_id", "=", id())->first();
}

void LoginRewardsLiveOperation::createAlert() {
    _alert =
        AlertManager::GetOrCreateAlert(std::to_string(id()) + "_login_reward", Constants::Alerts::AlertLoginRewardGroup,
                                       {Value::box(Ref<Tracked>(loginPRow().get()))});
}
