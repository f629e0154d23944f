/*
 * Holds the registry of live operations for a world and keeps it in step with the scheduler.
 * `LiveOpsInvoker` starts `CreateLiveOps` once the scheduler is initialized; that call hooks up
 * the events and makes an operation for each entry it can. From then on a new screen or a return
 * from pause asks for a renewal, and each renewal adds the entries not yet known. The Find
 * functions read the same registry and hand out plain pointers that it owns.
 */
#include "features/liveops/core/live_ops.hpp"

#include "base/value/convert.hpp"
#include "common/base/conversions.hpp"
#include "common/localization/localizations.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "data/user/user.hpp"
#include "engine/run/app_events.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/root/game.hpp"
#include "framework/root/start_up.hpp"
#include "framework/scheduler/scheduler.hpp"

namespace {

// `created` stands apart from `all` because a calendar without entries also counts as created.
struct Created {
    LiveOperation::Registry all;
    bool created = false;
    Ref<User> player;  // whose part in them they know
};
const PerWorld<Created> operations;

// The data's "class_name" comes first, then the thread's column, then plain LiveOperation. A
// "class_name" that is present but empty skips the thread and gives LiveOperation.
Text kindOf(const ScheduledItem& item, const Map& data) {
    Text name = Convert::text(data["class_name"]);
    TypeRowPtr thread = item.thread();
    if (!data.has("class_name") && thread && thread->hasColumn("class_name")) name = thread->getString("class_name");
    return name.empty() ? Text(LiveOperation::info.name()) : name;
}

template <class Test>
std::vector<LiveOperation*> operationsWhere(LiveOps::Which which, Test passes) {
    std::vector<LiveOperation*> found;
    for (auto& [key, operation] : operations->all)
        if (passes(*operation) && (which == LiveOps::Which::All || operation->active()))
            found.push_back(operation.get());
    return found;
}

LiveOperation* earliest(const std::vector<LiveOperation*>& found) {
    // Among those that `sortStartTime` ranks equal, `min_element` keeps the one that comes first
    // in the list.
    return found.empty() ? nullptr : *std::min_element(found.begin(), found.end(), LiveOperation::sortStartTime);
}

// When the old screen is gone and the new one has not started: nobody holds on to their tracks and trees then.
void followPlayer() {
    // Without a player nothing happens and the last one stays remembered, so the same player
    // coming back causes no change.
    if (!Game::Me() || std::exchange(operations->player, Game::Me().get()) == Game::Me()) return;
    // Two passes, so that no operation is prepared while another has yet to change its player. The
    // guard around each keeps one failure from stopping the rest.
    for (auto& [key, operation] : operations->all) guard("live operation", [&] { operation->changePlayer(); });
    for (auto& [key, operation] : operations->all)
        guard("live operation", [&] {
            operation->prepare();
            operation->endTryAction();
        });
}

void makeMissing() {
    for (ScheduledItem* item : Scheduler::ScheduledItems()) {
        std::string id = std::to_string(item->id());
        // Empty for an entry already in the registry as well as for one without data. `make`
        // dereferences it and so runs only when it is filled. An entry that failed was removed,
        // and is therefore tried again at the next renewal.
        std::optional<Map> data = operations->all.find(id) ? std::nullopt : item->data();
        auto make = [&] { LiveOperation::InitScheduled(kindOf(*item, *data), *item, operations->all); };
        // An entry that makes no sense is left out, and does not stop the others.
        if (data && !guard("live operation", make)) operations->all.remove(id);
    }
}

// Events go on after the first days of a game that is never closed.
void renew() {
    makeMissing();
    (*LiveOps::OnGathered)();
}

// Lets the rules ask for operations through OperationLink. The lists include operations that are
// not running, so a caller must check that itself.
class OperationAnswers : public OperationLink {
    bool operationsCreated() override { return LiveOps::IsCreated(); }
    Operations operationsOfThread(int32_t thread) override {
        return forRules(LiveOps::FindItemsByThread(thread, LiveOps::Which::All));
    }
    Operations operationsOfCategory(const Text& category) override {
        return forRules(LiveOps::FindItemsByCategory(category, LiveOps::Which::All));
    }
    ScheduledOperation* operation(int32_t id) override { return LiveOps::FindItemByContentId(id); }

    static Operations forRules(const std::vector<LiveOperation*>& found) { return {found.begin(), found.end()}; }
};
const StartUp::Link<OperationLink, OperationAnswers> operationAnswers;
}  // namespace

void LiveOps::CreateLiveOps() {
    if (IsCreated()) return;
    // Noted before the handlers are added; otherwise the first new screen would take the same
    // player for another one.
    operations->player = Game::Me().get();
    Game::OnContextChange->add([](Object*, Object*) {
        // Operations that exist are moved to the current player before the renewal is asked for.
        followPlayer();
        Scheduler::Renew();
    });
    AppEvents::current().onPause.add([](bool paused) {
        if (!paused) Scheduler::Renew();
    });
    Scheduler::OnRenewed->add(renew);
    Localizations2::OnLanguageChanged->add([](int32_t) {
        for (auto& [key, operation] : operations->all) guard("live operation", [&] { operation->changeLanguage(); });
    });
    MonoModal::OnModalOpen->add(CloseInTime);
    // The registry is filled before `created` turns true, and the events come after both, so their
    // listeners can already search.
    makeMissing();
    operations->created = true;
    (*OperationLink::OnOperationsCreated)();
    (*OnCreated)();
    (*OnGathered)();
}

bool LiveOps::IsCreated() {
    return operations->created;
}
bool LiveOps::Unlocked() {
    TabulonMLPtr requirement = Helpers::settingZML(Constants::Settings::LiveOpsUnlockML, 1);
    // A missing setting means locked.
    return requirement && requirement->canAfford();
}

const LiveOperation::Registry& LiveOps::LiveOperations() {
    return operations->all;
}
LiveOperation* LiveOps::FindItemByContentId(int32_t id) {
    std::vector<ScheduledOperation*> all;
    for (auto& [key, operation] : operations->all) all.push_back(operation.get());
    // The cast holds because the list was filled from this registry alone.
    return static_cast<LiveOperation*>(ScheduledOperation::Named(id, all));
}
LiveOperation* LiveOps::FindItemByData(const Map& data) {
    // An id settles it: when nothing is found for it, the thread is not tried.
    if (data.has("scheduler_id")) return FindItemByContentId(Helpers::ToInt32(data["scheduler_id"]));
    if (!data.has("scheduler_thread")) return nullptr;
    auto running = FindItemsByThread(Helpers::ToInt32(data["scheduler_thread"]), Which::Running);
    return running.empty() ? nullptr : running.back();
}
Connection LiveOps::WhenReset(int32_t id, const Tracked* owner, Action call) {
    LiveOperation* operation = FindItemByContentId(id);
    // `onReady` may fire again for a later reset, so `once` limits the call to the first. In the
    // other cases the call has already run on return, and the connection is empty.
    if (operation && !operation->hasReset()) return operation->onReady.add(owner, once(std::move(call)));
    call();
    return {};
}
LiveOperation* LiveOps::FindItemByThread(int32_t thread) {
    return earliest(FindItemsByThread(thread, Which::Running));
}
LiveOperation* LiveOps::FindItemByCategory(std::string_view category) {
    // An empty category would otherwise match the operations that have none.
    return category.empty() ? nullptr : earliest(FindItemsByCategory(category, Which::Running));
}

std::vector<LiveOperation*> LiveOps::FindItemsByThread(int32_t thread, Which checkRunning) {
    return operationsWhere(checkRunning,
                           [=](LiveOperation& one) { return one.thread() && one.thread()->id() == thread; });
}
std::vector<LiveOperation*> LiveOps::FindItemsByCategory(std::string_view category, Which checkRunning) {
    return operationsWhere(checkRunning, [=](LiveOperation& one) { return one.category() == category; });
}

LiveOperation::Registry LiveOps::ActiveItems() {
    LiveOperation::Registry active;
    for (auto& [key, operation] : operations->all)
        if (operation->active()) active.set(key, operation);
    return active;
}

const ClassInfo LiveOpsInvoker::info("LiveOpsInvoker", &Component::info, makes<LiveOpsInvoker>());

void LiveOpsInvoker::onStarted() {
    // Several screens may carry an invoker; `CreateLiveOps` returns at once when the operations
    // exist.
    if (Scheduler::Initialized())
        LiveOps::CreateLiveOps();
    else
        Scheduler::OnInitialized->add(LiveOps::CreateLiveOps);
}
