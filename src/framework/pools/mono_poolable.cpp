#include "framework/pools/mono_poolable.hpp"

#include "framework/pools/mono_pooler.hpp"

const ClassInfo MonoPoolable::info("MonoPoolable", &MonoStateMachine::info, makes<MonoPoolable>(),
                                   {field("source", &MonoPoolable::source)},
                                   {method("returnToPool", &MonoPoolable::returnToPool)});

void MonoPoolable::returnToPool() {
    MonoPooler::Return(&object());
}

void MonoPoolable::didExitPool() {
    ++_poolAge;
    onPoolExit();
}
