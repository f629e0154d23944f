#include "features/liveops/previews/shared_preview_area.hpp"

#include "common/format/durations.hpp"
#include "common/localization/string_localized.hpp"
#include "common/templates/templates.hpp"
#include "engine/text/label.hpp"
#include "features/liveops/core/live_operation.hpp"
#include "net/pipeline/server_time.hpp"

class SharedPreviewArea::StateFinished : public StateOf<SharedPreviewArea> {
    void enter() override { _m->object().destroy(); }
};

class SharedPreviewArea::StateLoading : public StateOf<SharedPreviewArea> {
    void enter() override {
        if (_m->_op->hasReset())
            toState<StateFinished>();
        else
            _m->_op->onReady.add(this, [this] { toState<StateFinished>(); });
    }
};

class SharedPreviewArea::StatePreview : public StateOf<SharedPreviewArea> {
    void enter() override {
        show();
        TickingTimer(this, 1, [this] { left() < 0 ? void(toState<StateLoading>()) : show(); });
    }
    int32_t left() const { return _m->_startTime - ServerTime::Now(); }
    void show() { _m->_timerText->setText(Helpers::TimeToHuman(std::max(left(), 0))); }
};

const ClassInfo SharedPreviewArea::info("SharedPreviewArea", &MonoStateMachine::info, makes<SharedPreviewArea>(),
                                        {field("_timerText", &SharedPreviewArea::_timerText)});

SharedPreviewArea* SharedPreviewArea::Make(LiveOperation& op) {
    auto* made = Helpers::Create<SharedPreviewArea>("shared/sharedPreviewArea");
    return made ? made->make(op) : nullptr;
}
SharedPreviewArea* SharedPreviewArea::make(LiveOperation& op) {
    init(op);
    return this;
}
void SharedPreviewArea::init(LiveOperation& op) {
    _op = &op;
    _startTime = op.startTime();
    toState<StatePreview>();
}

const ClassInfo SharedEndPreview::info("SharedEndPreview", &MonoStateMachine::info, makes<SharedEndPreview>(),
                                       {field("_endText", &SharedEndPreview::_endText)});

SharedEndPreview* SharedEndPreview::Make(const Text& eventName) {
    auto* made = Helpers::Create<SharedEndPreview>("shared/sharedEndPreview");
    return made ? made->make(eventName) : nullptr;
}
SharedEndPreview* SharedEndPreview::make(const Text& eventName) {
    init(eventName);
    return this;
}
void SharedEndPreview::init(const Text& eventName) {
    _endText->setText(StringLocalized("liveop_ended", {eventName}).value());
}
