#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "server/commands/command.hpp"

// How often a player has been shown each row of "asset_bundle_invocations", and until when that row runs.
namespace {
std::string counterOf(TypeRow& row) {
    return "abi_" + row.getString("unique_name").string();
}

void invoked(CommandCall& call) {
    TypeRowPtr row = call.needRow("asset_bundle_invocations", "assetBundleInvocationType");
    TabulonRowPtr personal = call.me().personal();
    int32_t shown = personal->getInt(counterOf(*row)), end = row->getInt("end_time");
    call.need(row->getInt("start_time") < call.now && (end == 0 || call.now < end));
    call.need(shown < row->getInt("max_invokes") && row->getZML("req_ml")->canAfford());
    personal->set(counterOf(*row), shown + 1);
    personal->set(counterOf(*row) + "_exp", end);
}

// A row that runs again under the same name begins with a new count.
void invokerExpired(CommandCall& call) {
    TabulonRowPtr personal = call.me().personal();
    for (TypeRow& row : TypeSelect::Select("asset_bundle_invocations")) {
        int32_t expiry = personal->getInt(counterOf(row) + "_exp");
        if (expiry == 0 || expiry >= call.now) continue;
        personal->set(counterOf(row), 0);
        personal->set(counterOf(row) + "_exp", 0);
    }
}

const Command invocationCommands[] = {{"AssetBundlesInvoked", invoked}, {"AssetBundlesInvokerExpired", invokerExpired}};
}  // namespace
