#pragma once

struct CommandCall;

// While a player's event booster runs, each find for the event counts twice. It stands in his row of "scheduler_data"
// for the entry of the calendar that "naming_service" calls "shop_booster_event".
namespace EventBooster {
bool runs(CommandCall& call);
}
