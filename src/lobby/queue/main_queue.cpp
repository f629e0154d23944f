#include "lobby/queue/main_queue.hpp"

#include "bingo/flow/interrupted_round.hpp"
#include "common/analytics/analytics_manager.hpp"
#include "data/user/user.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "features/liveops/rollcalls/roll_call_location.hpp"
#include "features/minigames/streak/bingo_streaks.hpp"
#include "framework/screens/context.hpp"
#include "net/diagnostics/error_reporting.hpp"
#include "services/alerts/alert_manager.hpp"
#include "services/notifications/notification_wrapper.hpp"
#include "sync/conversion/item_conversion_sync.hpp"
#include "sync/looks/customization_sync.hpp"
#include "sync/rewards/login_reward_groups_sync.hpp"

const ClassInfo MainQueue::info("MainQueue", &ContextQueue::info, makes<MainQueue>());

MainQueue* MainQueue::Running() {
    MainQueue* queue = Context::Get<MainQueue>();
    return queue && !queue->completed() ? queue : nullptr;
}

void MainQueue::addSteps() {
    *DisablePops = Game::Me()->getInt("skip_main_queue_pops") == 1;
    BingoStreaks::resetActiveBingoStreakFlag();
    addAtOnce("initUserAnalytics", initUserAnalytics);
    addAtOnce("initAlertManager", AlertManager::InitAlerts);
    addStep("restoreItems", bingo::restoreInterruptedRound);
    addRollCalls("preTutorialRollCallStart", 17);
    addRollCalls("progressionLaunch", 23);
    if (auto* conversions = object().get<ItemConversionSync>())
        addStep("initializeItemConversionSync", [conversions](const Action& next) {
            LiveOps::IsCreated() ? conversions->init()
                                 : (void)LiveOps::OnCreated->add(conversions, &ItemConversionSync::init);
            next();
        });
    if (auto* gifts = object().get<LoginRewardGroupsSync>())
        addStep("loginReward", [gifts](Action next) { gifts->mainQueue(std::move(next)); });
    addRollCalls("rollCallStart", 16);
    for (auto& [key, operation] : LiveOps::LiveOperations())
        if (operation->display())
            addStep("liveOpAction", [operation](Action next) { operation->mainQueue(std::move(next)); });
    addAtOnce("enableNotifications", enableNotifications);
    addRollCalls("finalRollCallStart", 30);
}

void MainQueue::completeQueue() {
    ContextQueue::completeQueue();
    if (auto* looks = object().get<CustomizationSync>()) looks->clearOldPendingUnlocks();
}

void MainQueue::initUserAnalytics() {
    Game::Me()->initUserAnalytics();
    AnalyticsManager::SetPresetParameter("userLevel", Game::Me()->getLevel());
    AnalyticsManager::LogEvent("enters_lobby");
}

// Of the messages that were held back one is shown.
void MainQueue::enableNotifications() {
    constexpr const char* breadcrumb = "MainQueue messaging";
    ErrorReporting::ErrorOccured(breadcrumb, LogKind::Message, -1);
    NotificationWrapper::EnableInAppMessages();
    NotificationWrapper::EnableContentCards();
    NotificationWrapper::DisplayNextInAppMessage();
    ErrorReporting::ErrorOccured(breadcrumb, LogKind::Message, -2);
    NotificationWrapper::EnableAndDiscardAfterTriggerIAM();
    NotificationWrapper::EnableInAppMessages();
}

void MainQueue::addAtOnce(const Text& step, void (*work)()) {
    addStep(step, [work](const Action& next) {
        work();
        next();
    });
}

void MainQueue::addRollCalls(const Text& step, int32_t locationId) {
    addStep(step, [=, this](Action next) { RollCallLocation::Make(locationId, std::move(next), &object())->fire(); });
}
