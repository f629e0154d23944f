#include "framework/widgets/shared_timer_display.hpp"

#include "base/value/convert.hpp"
#include "common/format/durations.hpp"
#include "engine/scene/object.hpp"
#include "net/pipeline/server_time.hpp"

const ClassInfo SharedTimerDisplay::info("SharedTimerDisplay", &Component::info, makes<SharedTimerDisplay>(),
                                         {field("_displayTime", &SharedTimerDisplay::_displayTime)},
                                         {method("process", &SharedTimerDisplay::process),
                                          method("countDownFor", &SharedTimerDisplay::countDownFor),
                                          method("dispose", &SharedTimerDisplay::dispose)});

void SharedTimerDisplay::setCountDown(int32_t time, Action tickCallback) {
    _time = time;
    _tickCallback = std::move(tickCallback);
    _shown = -1;
    _t.dispose();
    // Looks more often than once a second, so that none is left out.
    _t = TickingTimer(this, 0.2, [this] { tick(); }, 0, {}, TickingTimer::Start::AtOnce);
}

void SharedTimerDisplay::tick() {
    int32_t now = ServerTime::get();
    if (now == std::exchange(_shown, now)) return;
    Ref<SharedTimerDisplay> self(this);
    if (Action callback = _tickCallback) callback();
    Label* label = !self ? nullptr : _displayTime ? _displayTime.get() : object().get<Label>();
    if (label) label->setText(Helpers::TimeToHuman(std::max<int64_t>(0, int64_t{_time} - now)));
}

void SharedTimerDisplay::process(const Value& data) {
    int32_t time = Convert::integer32(data).value_or(0);
    object().setActive(time > 0);
    setCountDown(time);
}

void SharedTimerDisplay::countDownFor(int32_t seconds) {
    setCountDown(ServerTime::get() + seconds);
}
