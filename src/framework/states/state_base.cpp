#include "framework/states/state_base.hpp"

#include "engine/run/later.hpp"

void StateBase::keepForNow(std::shared_ptr<StateBase> left) {
    later([left = std::move(left)] {});
}
