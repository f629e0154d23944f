#include "net/commands/parameter.hpp"

#include "common/settings/platforms.hpp"
#include "data/types/type_row.hpp"
#include "data/user/user.hpp"

namespace {
const EnumNames<DistributionPlatform> storeNames("DistributionPlatform",
                                                 {{"GooglePlay", DistributionPlatform::GooglePlay},
                                                  {"AppleAppStore", DistributionPlatform::AppleAppStore},
                                                  {"AmazonApps", DistributionPlatform::AmazonApps},
                                                  {"FacebookCanvas", DistributionPlatform::FacebookCanvas},
                                                  {"Dev", DistributionPlatform::Dev}});
}

Text toParameter(const TypeRow& row) {
    return row.idText();
}
Text toParameter(const User& player) {
    return player.id();
}

Map parameters(std::initializer_list<Parameter> own, const Map& additional) {
    Map all = additional.copy();
    for (const Parameter& each : own) all.set(each.key, each.value);
    return all;
}
Map addParameters(const Map& additional, std::initializer_list<Parameter> own) {
    for (const Parameter& each : own)
        if (additional.has(each.key)) throw GameError("the parameter " + each.key.string() + " is the command's own");
    return parameters(own, additional);
}
