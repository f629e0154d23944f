#include "data/types/type_select.hpp"
#include "server/commands/command.hpp"

// The goals that the makers of the game follow. A device says that a player has reached one; the server looks for
// itself.
namespace {
void claimConversion(CommandCall& call) {
    TypeRowPtr goal = call.needRow("player_conversions", "conversionId");
    TabulonRowPtr reached = call.me()["player_conversions"]->getOrCreate(goal->id());
    int32_t times = reached->getInt("conversion_count"), most = goal->getInt("max_conversions");
    call.need(most == -1 || times < most);
    call.need(goal->getZML("req_ml", static_cast<float>(times))->canAfford());
    reached->set("conversion_count", times + 1);
}

void passMilestone(CommandCall& call) {
    int32_t next = call.me().personal()->getInt("player_milestone") + 1;
    TypeRowPtr milestone = TypeSelect::Select("player_milestones", next);
    call.need(milestone && milestone->getZML("ml")->canAfford());
    call.me().personal()->set("player_milestone", next);
}

const Command goalCommands[] = {
    {"PlayerConversionClaim", claimConversion},
    {"PlayerMilestone", passMilestone},
};
}  // namespace
