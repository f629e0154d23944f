#include "data/ml/features/feature_link.hpp"

namespace {
const PerWorld<std::unique_ptr<FeatureLink>> links;
}

FeatureLink& FeatureLink::current() {
    if (!*links) *links = std::make_unique<FeatureLink>();
    return **links;
}
void FeatureLink::use(std::unique_ptr<FeatureLink> link) {
    *links = std::move(link);
}
