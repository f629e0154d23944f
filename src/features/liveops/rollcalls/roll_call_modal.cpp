#include "features/liveops/rollcalls/roll_call_modal.hpp"
#include "framework/dialogs/after_closing.hpp"

const ClassInfo RollCallModal::info("RollCallModal", &MonoModalAnimated::info, makes<RollCallModal>());

void RollCallModal::init(const Map&, Action done, Object*) {
    whenLeaving(*this, std::move(done));
}

const std::string RollCallDone::makeSignature = "Make(" + registry::parameterNames<Map, RollCallDone, Object*>() + ")";

RollCallDone ConvertType<RollCallDone>::read(const Value& value, Resolver*) {
    auto* done = value.as<RollCallDone>();
    if (!done) registry::wrongKind("the end of a roll call", value);
    return *done;
}
