#pragma once

#include <cstdint>
#include <string_view>

#include "base/value/value.hpp"

// What those who help players are told about the one who asks.
namespace Helpers {
std::string_view SupportPlatformName(int32_t distributionPlatform);
Map GetSupportCustomFields();
Map GetCustomSupportMetaData();
}  // namespace Helpers
