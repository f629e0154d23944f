#pragma once

#include "features/liveops/core/live_operation.hpp"

// A live operation that has nothing to set up on the server: it counts as reset from the moment it is prepared.
class LiveOperationNoReset : public LiveOperation {
    REGISTERED_CLASS
protected:
    void setReset() override { _hasReset = true; }
};
