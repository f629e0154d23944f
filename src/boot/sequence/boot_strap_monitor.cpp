/*
 * Keeps a start time for each operation, taken from the events of the start, and looks at the open
 * ones from frame to frame. The object is made by a wiring, so it listens before the first
 * operation begins, and it destroys itself when the start is complete. Its settings come with the
 * tables, so the built-in values hold until GetTypes has ended.
 */
#include "boot/sequence/boot_strap_monitor.hpp"

#include "base/time/clock.hpp"
#include "boot/sequence/boot_strap.hpp"
#include "common/settings/settings.hpp"
#include "engine/scene/object.hpp"
#include "net/diagnostics/error_reporting.hpp"

const ClassInfo BootStrapMonitor::info("BootStrapMonitor", &Component::info, makes<BootStrapMonitor>(),
                                       {field("_longStepThreshold", &BootStrapMonitor::_longStepThreshold)});

namespace {
struct Monitoring {
    bool enabled = true;
    Ref<BootStrapMonitor> instance;
};
PerWorld<Monitoring> monitoring;

// Not the server's clock, which jumps with its first replies.
int32_t secondsRunning() {
    return static_cast<int32_t>(Clock::current().realTime());
}

const StartUp::Wiring monitorWiring([] { Object::make("BootStrapMonitor").add<BootStrapMonitor>(); });
}  // namespace

bool BootStrapMonitor::BootstrapMonitorEnabled() {
    return monitoring->enabled;
}

void BootStrapMonitor::onCreated() {
    // One monitor at most, and none once the start is over or a setting has switched it off.
    if (!monitoring->enabled || monitoring->instance || BootStrap::Complete()) return object().destroy();
    monitoring->instance = this;
    object().survive();
    BootStrap::OnOperationStarted->add(this, &BootStrapMonitor::started);
    BootStrap::OnOperationCompleted->add(this, &BootStrapMonitor::ended);
    BootStrap::OnComplete->add(this, [this] { object().destroy(); });
}

void BootStrapMonitor::started(StartUp::Operation operation) {
    // `emplace` leaves an existing entry alone, so a second start is reported but the first start
    // time stays.
    if (!bootstrapOperations.emplace(operation, BootStrapOperationInfo{secondsRunning()}).second)
        ErrorReporting::ErrorOccured("[Bootstrap] " + nameOf(operation) + " started twice!");
}

void BootStrapMonitor::ended(StartUp::Operation operation) {
    if (operation == StartUp::Operation::GetTypes) {
        // Replaces the 30 seconds that held so far. With 0 the check in `onFrame` stops, while the
        // other reports go on.
        _longStepThreshold = Helpers::settingInt("bootstrap_monitor_long_step_threshold", 0);
        monitoring->enabled = Helpers::settingBool("enable_bootstrap_monitor", false);
        if (!monitoring->enabled) object().destroy();
    }
    auto found = bootstrapOperations.find(operation);
    if (found == bootstrapOperations.end())
        return ErrorReporting::ErrorOccured("[Bootstrap] Operation " + nameOf(operation) +
                                            " ended without being marked as beginning.");
    BootStrapOperationInfo& timed = found->second;
    timed.endTime = secondsRunning();
    if (timed.sentFlag)
        ErrorReporting::ErrorOccured("[Bootstrap]: Operation " + nameOf(operation) +
                                     " was flagged for a long step but did complete in " +
                                     std::to_string(timed.endTime - timed.startTime) + " seconds.");
}

void BootStrapMonitor::onFrame() {
    if (_longStepThreshold <= 0) return;
    for (auto& [operation, timed] : bootstrapOperations) {
        // Whole seconds, and strictly more than the threshold: with 30, an operation begun at 2 is
        // reported when the clock reads 33.
        if (timed.sentFlag || timed.endTime >= 0 || secondsRunning() - timed.startTime <= _longStepThreshold) continue;
        // Makes later frames pass over it, and tells `ended` to report how long it took after all.
        timed.sentFlag = true;
        ErrorReporting::ErrorOccured("[Boostrap]: Bootstrap Operation " + nameOf(operation) +
                                     " is taking longer than " + std::to_string(_longStepThreshold) + " seconds.");
    }
}
