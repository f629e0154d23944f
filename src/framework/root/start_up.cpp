#include "framework/root/start_up.hpp"

#include <map>
#include <set>

#include "base/life/guard.hpp"
#include "common/game/deferred.hpp"

namespace {
std::map<StartUp::Operation, StartUp::Step::Body>& allSteps() {
    static std::map<StartUp::Operation, StartUp::Step::Body> steps;
    return steps;
}

std::vector<void (*)()>& allWirings() {
    static std::vector<void (*)()> wirings;
    return wirings;
}

struct Completed {
    std::set<StartUp::Operation> operations;
    bool all = false;
};
PerWorld<Completed> completed;
}  // namespace

std::string StartUp::nameOf(Operation operation) {
    // clang-format off
    constexpr const char* names[] = {
        "ServerAuthorityAuth", "DeviceAuthorityAuth", "GetTypes", "Localization", "CloudLoad", "GetMe",
        "SubmitLeaderBoards", "IAPInitialize", "Notifications", "SoundInit", "VideoAds", "KeyTracker", "RunParameters",
        "LogSession", "Halt", "AssetBundles", "ContentCatalog", "ErrorReporting", "TypeSettings", "AttributionInit",
        "NotifConsent", "EventSync", "TournamentSync", "ReferralCheck", "LogAdvertisingId", "ClearCache",
        "SchedulerSync", "LoginRewardGroupsSync", "CrashReportingInit", "OffLoadBundles", "FriendSync", "Vessel",
        "OnlineServicesInit", "CustomizationSync", "BootstrapTOS", "AdTermsOfService", "LocalContentCatalog"};
    // clang-format on
    static_assert(std::size(names) == static_cast<size_t>(Operation::LocalContentCatalog) + 1);
    return names[static_cast<size_t>(operation)];
}

StartUp::Step::Step(Operation operation, Body body) {
    if (!allSteps().emplace(operation, std::move(body)).second)
        throw GameError("two steps do the operation " + nameOf(operation));
}

StartUp::Step::Step(Operation operation, void (*atOnce)())
    : Step(operation, [operation, atOnce](const Action& onEnd) {
          guard(nameOf(operation).c_str(), atOnce);
          onEnd();
      }) {}

const StartUp::Step::Body* StartUp::Step::find(Operation operation) {
    auto found = allSteps().find(operation);
    return found == allSteps().end() ? nullptr : &found->second;
}

StartUp::Step::Body StartUp::askOutside(Step::Body ask, double patience) {
    return [=](const Action& onEnd) {
        Action goOn = once(onEnd);
        ask(goOn);
        Game::DelayedCallback(goOn, patience);
    };
}

bool StartUp::Progress::Complete() {
    return completed->all;
}

bool StartUp::Progress::isCompleted(Operation operation) {
    return completed->operations.contains(operation);
}

void StartUp::Progress::whenCompleted(Operation operation, Action call) {
    if (isCompleted(operation)) return call();
    auto waiting = std::make_shared<Connection>();
    *waiting = OnOperationCompleted->add([=](Operation ended) {
        if (ended != operation) return;
        waiting->disconnect();
        call();
    });
}

void StartUp::Progress::complete(Operation operation) {
    completed->operations.insert(operation);
    (*OnOperationCompleted)(operation);
}

void StartUp::Progress::complete() {
    completed->all = true;
    (*OnComplete)();
}

StartUp::Wiring::Wiring(void (*wire)()) {
    allWirings().push_back(wire);
}

void StartUp::Wiring::runAll() {
    for (auto wire : allWirings()) guard("wiring", wire);
}
