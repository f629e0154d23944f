#include "server/commands/analytics/statistics.hpp"

#include "base/codec/bytes.hpp"
#include "base/value/json.hpp"
#include "common/rules/typed_words.hpp"
#include "server/commands/command.hpp"

namespace {
constexpr size_t longestName = 60, longestData = 500, mostNames = 200, mostAtOnce = 100;

void count(CommandCall& call, std::string_view name, std::string_view data) {
    TabulonRowSet& counted = *call.me()["_statistics"];
    if (name.empty() || !TypedWords::fit(name, longestName)) return;
    if (counted.count() >= mostNames && !counted.get(name)) return;
    TabulonRowPtr row = counted.getOrCreate(name);
    row->set("c", row->getInt("c") + 1);
    row->set("last_time", call.now);
    if (data.size() <= longestData) row->set("data", data);
}
}  // namespace

void keepStatistics(CommandCall& call) {
    if (call.me().personal()->getBool("analytics_opted_out")) return;
    for (const char* field : {"_stats", "_bd"}) {
        Value sent = Json::read(Bytes::fromBase64(call.text(field)).value_or(""));
        for (size_t i = 0; sent.ifList() && i < std::min(sent.ifList()->size(), mostAtOnce); ++i)
            sent[i].ifMap() ? count(call, sent[i]["_type"].text(), sent[i]["data"].text())
                            : count(call, sent[i].text(), {});
    }
}
