#pragma once

#include <map>

#include "engine/scene/component.hpp"
#include "framework/root/start_up.hpp"

// Times the operations of the start, and reports to the server those that take too long, begin twice or end without
// having begun. It watches until the tables have come; from there on only where a setting asks for it.
class BootStrapMonitor : public Component {
    REGISTERED_CLASS
public:
    static bool BootstrapMonitorEnabled();

private:
    struct BootStrapOperationInfo {
        int32_t startTime = 0;
        int32_t endTime = -1;   // while it runs
        bool sentFlag = false;  // it has been reported as long
    };

    void onCreated() override;
    void onFrame() override;
    void started(StartUp::Operation operation);
    void ended(StartUp::Operation operation);

    int32_t _longStepThreshold = 30;  // seconds; 0: nothing is long
    std::map<StartUp::Operation, BootStrapOperationInfo> bootstrapOperations;
};
