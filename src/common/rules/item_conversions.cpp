#include "common/rules/item_conversions.hpp"

#include "common/base/conversions.hpp"
#include "net/pipeline/server_request.hpp"

namespace {
TabulonMLPtr merged(const std::map<Text, std::vector<TabulonMLPtr>>& lists, const Text& key) {
    TabulonMLPtr all = TabulonML::Make(List());
    if (auto list = lists.find(key); list != lists.end())
        for (const TabulonMLPtr& one : list->second) all->merge(one);
    return all;
}
}  // namespace

Map Helpers::ServerAdditionalParameters(bool convertItems) {
    return convertItems ? Map{{"item_conversions_auto", "1"}} : Map();
}

void Helpers::cacheConvertedItemsReqs(const ServerRequest& req, ItemConversions& cache) {
    const Map* report = req["item_conversions"].ifMap();
    if (!report) return;
    for (auto& [key, entry] : *report) {
        cache.itemsConverted[key] += ToInt32(entry["items_converted"]);
        cache.itemsCharged[key].push_back(TabulonML::Make(entry["items_charged"]));
        cache.itemsAquired[key].push_back(TabulonML::Make(entry["items_acquired"]));
    }
}

void Helpers::mergeCachedConversionsPayouts(Map& mergedItemConversions, const ItemConversions& cache) {
    for (auto& [key, count] : cache.itemsConverted)
        mergedItemConversions.set(key, Map{{"items_acquired", Value::box(merged(cache.itemsAquired, key))},
                                           {"items_charged", Value::box(merged(cache.itemsCharged, key))},
                                           {"items_converted", count}});
}
