#include "framework/core/threader.hpp"

void Threader::claim() {
    onThreadCountUpdate(++_count);
}

bool Threader::release() {
    if (_count == 0) return false;
    onThreadCountUpdate(--_count);
    if (_count != 0) return false;
    if (_onComplete) _onComplete();
    onThreadClear(*this);
    return true;
}
