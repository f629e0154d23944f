#include "features/liveops/panels/modal_live_ops_pop.hpp"

const ClassInfo ModalLiveOpsPop::info("ModalLiveOpsPop", &MonoModalAnimated::info, makes<ModalLiveOpsPop>());

void ModalLiveOpsPop::init(LiveOperation& operation, Action next) {
    _op = &operation;
    onClose.add(once(std::move(next)));
}
