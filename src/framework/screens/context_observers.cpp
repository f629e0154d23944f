/*
 * Runs a call when the open screen's observers are idle, or at once without any.
 */
#include "framework/screens/context_observers.hpp"

#include "base/life/callback.hpp"
#include "framework/screens/context.hpp"

const ClassInfo ContextObservers::info("ContextObservers", &MonoStateMachine::info, nullptr);

void ContextObservers::whenIdle(Action call) {
    auto* observers = Context::Get<ContextObservers>();
    if (!observers || observers->isIdle()) return call();
    // Checks again on completion, as another handler may have given the observers new work.
    observers->onObserversComplete.add(once([call = std::move(call)] { whenIdle(call); }));
}
