#include "net/pipeline/parameter.hpp"

#include "common/settings/platforms.hpp"

namespace {
const EnumNames<DistributionPlatform> storeNames("DistributionPlatform",
                                                 {{"GooglePlay", DistributionPlatform::GooglePlay},
                                                  {"AppleAppStore", DistributionPlatform::AppleAppStore},
                                                  {"AmazonApps", DistributionPlatform::AmazonApps},
                                                  {"FacebookCanvas", DistributionPlatform::FacebookCanvas},
                                                  {"Dev", DistributionPlatform::Dev}});
}
