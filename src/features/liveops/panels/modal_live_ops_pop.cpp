#include "features/liveops/panels/modal_live_ops_pop.hpp"
#include "framework/dialogs/after_closing.hpp"

const ClassInfo ModalLiveOpsPop::info("ModalLiveOpsPop", &MonoModalAnimated::info, makes<ModalLiveOpsPop>());

void ModalLiveOpsPop::init(LiveOperation& operation, Action next) {
    _op = &operation;
    whenLeaving(*this, std::move(next));
}
