#pragma once

#include "engine/text/label.hpp"

// The parts of the developers' statistics. Each works while it is seen.

// The last switch of screens, and how long it took.
class ContextLoadProfiler : public Component {
    REGISTERED_CLASS
private:
    void onEnabled() override;
    void onDisabled() override { _switches.disconnect(); }
    void show();

    Ref<Label> contextInfoLabel;
    ScopedConnection _switches;
};

// What drawing the last frame took.
class DrawCallProfiler : public Component {
    REGISTERED_CLASS
private:
    void onFrame() override;

    Ref<Label> _drawCallCountDisplay, _totalBatchCountDisplay, _setPassCallsDisplay;
};

class MemoryProfiler : public Component {
    REGISTERED_CLASS
public:
    static constexpr int64_t ByteToMega = 1048576;
    static int64_t convertToMegabytes(int64_t bytes) { return bytes / ByteToMega; }

private:
    void onFrame() override;

    Ref<Label> totalMemoryDisplay, totalReservedDisplay, systemMemoryDisplay;
};
