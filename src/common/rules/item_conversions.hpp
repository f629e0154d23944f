#pragma once

#include <map>

#include "data/ml/tabulon_ml.hpp"

class ServerRequest;

// When a player claims what he cannot use any more, the server can give him something else for it and say so in its
// reply. Screens with many claims collect these reports in one of these and show them together.
struct ItemConversions {
    std::map<Text, std::vector<TabulonMLPtr>> itemsAquired, itemsCharged;
    std::map<Text, int32_t> itemsConverted;
};

namespace Helpers {
// For a command that claims: asks for it.
Map ServerAdditionalParameters(bool convertItems = false);

void cacheConvertedItemsReqs(const ServerRequest& req, ItemConversions& cache);
// Key → "items_acquired" and "items_charged", expressions; "items_converted", a count. Replaces what stood there.
void mergeCachedConversionsPayouts(Map& mergedItemConversions, const ItemConversions& cache);
}  // namespace Helpers
