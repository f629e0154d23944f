#include "base/life/guard.hpp"
#include "base/value/convert.hpp"
#include "data/ml/features/operations.hpp"
#include "data/ml/features/rewards.hpp"
#include "data/ml/value_lookup.hpp"

// The features that "abstract" tokens can name. The names, and the order of the arguments, are the server's.

namespace {
using Feature = std::shared_ptr<MLAbstractInterface>;

int32_t integer(const Value& value) {
    return Convert::needInteger32(value);
}
int32_t lookedUp(const Value& value) {
    return integer(ValueLookup::Lookup(value));
}
bool flag(const Value& value) {
    if (value.kind() != Value::Kind::Flag) throw GameError("neither true nor false: " + Convert::text(value).string());
    return value.flag();
}

Feature schedulerId(const List& given) {
    using Token = MLTokenSchedulerIdLookup;
    bool outside = given.size() > 1 && flag(given[1]);
    integer(given[2]);  // seconds before the start, which play no part
    return std::make_shared<Token>(lookedUp(given[0]), outside ? Token::When::Outside : Token::When::Inside,
                                   integer(given[3]));
}
template <const char* rowSet>
Feature dynamicCustomization(const List& given) {
    return std::make_shared<MLDynamicCustomization>(rowSet, integer(given[0]), Convert::text(given[1]),
                                                    TabulonML::Make(given[2]));
}
constexpr char schedulerData[] = "scheduler_data", premiumMilestone[] = "premium_milestone";

// Known by name, but never met and with nothing to show.
Feature inert(const List&) {
    return std::make_shared<MLAbstractInterface>();
}

const struct {
    std::string_view name;
    size_t fewest, most;
    Feature (*make)(const List& given);
} kinds[] = {
    {"MLTokenSchedulerLookup", 2, 2,
     [](const List& given) -> Feature {
         return std::make_shared<MLTokenSchedulerLookup>(integer(given[0]), integer(given[1]));
     }},
    {"MLTokenSchedulerCategoryLookup", 2, 2,
     [](const List& given) -> Feature {
         return std::make_shared<MLTokenSchedulerCategoryLookup>(Convert::text(given[0]), integer(given[1]));
     }},
    {"MLTokenSchedulerIdLookup", 1, 4, schedulerId},
    {"MLTokenStorySaleLookup", 1, 1,
     [](const List& given) -> Feature { return std::make_shared<MLTokenStorySaleLookup>(integer(given[0])); }},
    {"MLTokenRewardNextTarget", 1, 2,
     [](const List& given) -> Feature { return std::make_shared<MLTokenRewardNextTarget>(integer(given[0])); }},
    {"MLTokenMissionAvailable", 1, 1,
     [](const List& given) -> Feature { return std::make_shared<MLTokenMissionAvailable>(integer(given[0])); }},
    {"MLTokenMissionClaimable", 1, 2,
     [](const List& given) -> Feature {
         return std::make_shared<MLTokenMissionClaimable>(lookedUp(given[0]), given.size() > 1 ? integer(given[1]) : 1);
     }},
    {"MLTokenCustomization", 1, 1,
     [](const List& given) -> Feature { return std::make_shared<MLTokenCustomization>(lookedUp(given[0])); }},
    {"MLDynamicCustomization", 3, 3, dynamicCustomization<schedulerData>},
    {"MLDynamicPMECustomization", 4, 4, dynamicCustomization<premiumMilestone>},
    {"MLDynamicPMECurrency", 3, 3, inert},
    {"MLTokenMissionExchange", 1, 1, inert},
    {"MLTokenLoginRewardTryRollover", 1, 1, inert},
};
}  // namespace

Feature MLAbstractInterface::make(std::string_view className, const List& construct) {
    for (auto& [name, fewest, most, make] : kinds) {
        if (name != className) continue;
        if (construct.size() >= fewest && construct.size() <= most) return make(construct);
        throw GameError(std::string(name) + " does not take " + std::to_string(construct.size()) + " arguments");
    }
    throw GameError("no feature for rules is called " + std::string(className));
}
