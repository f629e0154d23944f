#include "common/format/durations.hpp"
#include "common/platform/navigation.hpp"
#include "engine/text/label.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "features/liveops/core/pop_up.hpp"
#include "features/liveops/panels/modal_live_ops_pop.hpp"
#include "features/liveops/rollcalls/roll_call_modal.hpp"
#include "framework/core/countdown.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/screens/context.hpp"
#include "net/pipeline/server_time.hpp"

namespace {
std::string stateOf(const LiveOperation& operation) {
    int32_t now = ServerTime::Now();
    if (operation.ended()) return "over";
    if (!operation.started())
        return (operation.preview() ? "announced, in " : "in ") + Helpers::TimeToHuman(operation.startTime() - now);
    return Helpers::TimeToHuman(operation.endTime() - now) + " left" + (operation.hasReset() ? ", reset" : "");
}

// The developer menu's view of the calendar: what each live operation is doing, and a way to see what they would bring
// up in a lobby.
class CalendarPanel : public Component {
    REGISTERED_CLASS

    void onStarted() override {
        eachSecond(this, [this] { show(); });
    }

    void show() {
        std::string names, states;
        for (auto& [id, operation] : LiveOps::LiveOperations()) {
            const TypeRowPtr& thread = operation->thread();
            Text name = operation->title().empty() && thread ? thread->getString("name") : operation->title();
            (names += names.empty() ? "" : "\n") += id.string() + "  " + name.string();
            (states += states.empty() ? "" : "\n") += stateOf(*operation);
        }
        _names->setText(names);
        _states->setText(states);
    }

    void visitLobby() {
        if (Game::Me()) Helpers::reloadContext();
    }

    Ref<Label> _names, _states;
};
const ClassInfo CalendarPanel::info("CalendarPanel", &Component::info, makes<CalendarPanel>(),
                                    {field("_names", &CalendarPanel::_names),
                                     field("_states", &CalendarPanel::_states)},
                                    {method("visitLobby", &CalendarPanel::visitLobby)});

const DialogSample announcementSample("modal_event_announcement", [] {
    LiveOperation* event = LiveOps::FindItemByCategory("event");
    auto setUp = [event](ModalLiveOpsPop& dialog) { event ? dialog.init(*event, {}) : void(); };
    PopUp::open<ModalLiveOpsPop>("modal_event_announcement", setUp, [] {});
});

const DialogSample noticeSample("a notice", [] {
    Map data{{"title", "notice_collect_title"},
             {"text", "notice_collect_text"},
             {"sprite", "icons/gift"},
             {"leads_to", "modal_limited_events"}};
    PopUp::open<RollCallModal>(
        "modal/modalNotice", [data](RollCallModal& dialog) { dialog.init(data, [] {}, nullptr); }, [] {});
});
}  // namespace
