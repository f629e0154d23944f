#include "framework/core/threader.hpp"

void Threader::claim() {
    onThreadCountUpdate(++_count);
}

bool Threader::release() {
    if (_count == 0) return false;
    Ref<Threader> alive = this;  // whoever hears of it may drop the threader
    onThreadCountUpdate(--_count);
    if (!alive || _count != 0) return false;
    if (Action onComplete = _onComplete) onComplete();
    if (alive) onThreadClear(*this);
    return true;
}
