#include "framework/screens/context_observers.hpp"

const ClassInfo ContextObservers::info("ContextObservers", &MonoStateMachine::info, nullptr);
