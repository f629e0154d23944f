#pragma once

#include "base/life/event.hpp"
#include "base/life/world.hpp"

// How a feature takes part in the start, beside its own code. It does one of the operations, which BootStrap runs layer
// by layer; or it waits for one; or it only wires itself up, before the first layer:
//     const StartUp::Step step(StartUp::Operation::EventSync, [](Action onEnd) { … });
//     const StartUp::Wiring wiring([] { SocketManager::OnTournamentSync->add(…); });
namespace StartUp {
// clang-format off
enum class Operation {
    ServerAuthorityAuth, DeviceAuthorityAuth, GetTypes, Localization, CloudLoad, GetMe, SubmitLeaderBoards,
    IAPInitialize, Notifications, SoundInit, VideoAds, KeyTracker, RunParameters, LogSession, Halt, AssetBundles,
    ContentCatalog, ErrorReporting, TypeSettings, AttributionInit, NotifConsent, EventSync, TournamentSync,
    ReferralCheck, LogAdvertisingId, ClearCache, SchedulerSync, LoginRewardGroupsSync, CrashReportingInit,
    OffLoadBundles, FriendSync, Vessel, OnlineServicesInit, CustomizationSync, BootstrapTOS, AdTermsOfService,
    LocalContentCatalog,
};
// clang-format on
std::string nameOf(Operation operation);

// Each operation has one.
struct Step {
    using Body = std::function<void(Action onEnd)>;
    Step(Operation operation, Body body);
    Step(Operation operation, void (*atOnce)());

    static const Body* find(Operation operation);  // or none
};

// The work of an operation that asks an outside service. When that is silent for so many seconds, the start goes on
// without it, and the answer may still come.
Step::Body askOutside(Step::Body ask, double patience = 8);

// How far the start has come. BootStrap keeps this.
class Progress {
public:
    static bool Complete();  // the last layer has ended too
    static bool isCompleted(Operation operation);
    static void whenCompleted(Operation operation, Action call);  // at once, when it is

    static inline const PerWorld<Event<>> OnComplete;
    static inline const PerWorld<Event<Operation>> OnOperationCompleted;

protected:
    static void complete(Operation operation);
    static void complete();
};

// Who listens to whom, in no order. Nothing is known yet, not even the tables.
struct Wiring {
    explicit Wiring(void (*wire)());

    static void runAll();
};

// Lets a feature answer one of the core's questions from the start.
template <class Question, class Answer>
struct Link : Wiring {
    Link() : Wiring([] { Question::template use<Answer>(); }) {}
};
}  // namespace StartUp
