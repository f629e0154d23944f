#include "features/liveops/kinds/no_reset_operation.hpp"

const ClassInfo LiveOperationNoReset::info("LiveOperationNoReset", &LiveOperation::info, makes<LiveOperationNoReset>());
