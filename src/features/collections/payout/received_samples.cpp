#include "common/rules/payouts.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "framework/dev/menu/dialog_samples.hpp"

// For the developer menu. Nothing is paid, so the counters rise to what the player has.
namespace {
TabulonMLPtr someThings(size_t count) {
    const struct {
        const char* rowSet;
        int32_t id, amount;
    } things[] = {{"currencies", 27, 2500}, {"currencies", 14, 10},  {"power_ups", 6, 2}, {"currencies", 15, 3},
                  {"currencies", 4, 1},     {"currencies", 11, 200}, {"power_ups", 1, 1}, {"power_ups", 2, 1},
                  {"power_ups", 3, 1},      {"power_ups", 4, 1}};
    TabulonMLPtr all = TabulonML::Make(List());
    for (auto& [rowSet, id, amount] : std::span(things).first(count))
        all->merge(Helpers::CreatePayoutZML(rowSet, id, "+=", amount));
    return all;
}

const DialogSample receivedSamples[] = {
    {"one thing received", [] { ModalItemsReceived::Make(someThings(1)); }},
    {"six things received", [] { ModalItemsReceived::Make(someThings(6)); }},
    {"ten things received", [] { ModalItemsReceived::Make(someThings(10)); }},
    {"things received by themselves", [] { ModalItemsReceived::Make(someThings(3), {.autoClaim = true}); }},
    {"things received from the pass", [] { ModalItemsReceived::MakeBingoPass(someThings(2)); }},
    {"things restored", [] { ModalItemsReceived::MakeRestore(someThings(3)); }},
};
}  // namespace
