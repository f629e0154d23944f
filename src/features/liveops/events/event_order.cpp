#include "features/liveops/events/event_order.hpp"

#include "common/templates/templates.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "net/pipeline/server_time.hpp"

std::vector<Text> InEventOrder(std::vector<Text> prefabKeys) {
    auto rank = [](const Text& key) {
        LiveOperation* op = LiveOps::FindItemByData(Helpers::GetPrefabData(key).value_or(Map()));
        if (!op) return std::pair(0, 0);
        if (op->preview()) return std::pair(1, 0);
        return op->startTime() > ServerTime::Now() ? std::pair(2, 0) : std::pair(3, -op->startTime());
    };
    std::stable_sort(prefabKeys.begin(), prefabKeys.end(), [&](auto& a, auto& b) { return rank(a) < rank(b); });
    return prefabKeys;
}
