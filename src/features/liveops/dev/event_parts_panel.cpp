#include "features/liveops/core/live_ops.hpp"
#include "features/liveops/countdown/live_op_countdown.hpp"
#include "features/liveops/previews/event_booster.hpp"

namespace {
// The developer menu's view of what screens of events may be made of.
class EventPartsPanel : public Component {
    REGISTERED_CLASS

    void onStarted() override {
        if (LiveOperation* event = LiveOps::FindItemByCategory("event"))
            _countdown->init(*event, LiveOpCountdown::CountDownType::StartOrEnd);
    }
    void onDestroyed() override {
        if (_treats) _treats->destroy();
    }

    // It leaves the panel for the screen's own things.
    void toggleTreats() {
        if (_treats) return std::exchange(_treats, {})->destroy();
        if (auto* banner = SharedSweetTreatsPromotion::Make()) _treats = &banner->object();
    }

    Ref<SharedLiveOpCountdown> _countdown;
    Ref<Object> _treats;
};
const ClassInfo EventPartsPanel::info("EventPartsPanel", &Component::info, makes<EventPartsPanel>(),
                                      {field("_countdown", &EventPartsPanel::_countdown)},
                                      {method("toggleTreats", &EventPartsPanel::toggleTreats)});
}  // namespace
