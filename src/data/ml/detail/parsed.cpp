#include "data/ml/detail/parsed.hpp"

#include "base/life/world.hpp"
#include "base/value/json.hpp"

namespace {
constexpr size_t longest = 16'384, room = 4'000'000;  // characters; the values take a few times as much

struct Cache {
    std::unordered_map<Text, Value> values;
    size_t size = 0;
};
const PerWorld<Cache> caches;
}  // namespace

Value parsedJson(const Text& text) {
    if (text.size() > longest) return Json::read(text);
    Cache& cache = *caches;
    if (auto found = cache.values.find(text); found != cache.values.end()) return found->second;

    if (cache.size > room) cache = {};
    cache.size += text.size() + 64;
    return cache.values[text] = Json::read(text);
}
