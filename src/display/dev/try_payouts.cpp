/*
 * Alternates between two steps each time play() runs with a display at hand. With no payout kept,
 * it builds tokens from the table below and shows them in "payout" and, if present, "price". With
 * one kept, it pays it, lets it go and starts the flight, whose end calls play() again and so
 * shows the next.
 */
#include "display/rules/ml_display.hpp"
#include "fx/dev/tryout.hpp"

namespace {
struct Thing {
    const char* rowSet;
    int key, amount;
    const char* sprite;
};
// show() reads as many rows as the Things parameter says, so that parameter's upper bound of 8
// must not exceed the rows here.
const Thing things[] = {
    {"currencies", 103, 250, "icons/ink"},      {"currencies", 27, 1000, "icons/token"},
    {"currencies", 10, 1, "icons/chest-open"},  {"currencies", 15, 2, "icons/puzzle"},
    {"currencies", 14, 5, "icons/ticket-pink"}, {"power_ups", 3, 2, "icons/power-up"},
    {"currencies", 4, 3, "icons/ticket"},       {"currencies", 2, 40, "icons/xp-star"},
};

// A payout is shown, paid and flies to the balances above it.
class TryPayouts : public Tryout {
    REGISTERED_CLASS
    std::vector<Parameter> parameters() const override {
        return {{"Things", 8, 1, 8, true}, {"Times", 1, 1, 20, true}, {"Way", 0, 0, 1, true, {"Arc", "Middle"}}};
    }

    void play() override {
        auto* display = on<MLDisplay>("payout");
        if (!display) return;
        if (!_payout) return show(*display);
        _payout->pay();
        // Emptied before the flight, because aToB() can call back at once when no item is left to
        // fly, and play() must then show anew instead of paying again.
        _payout.reset();
        display->aToB(whileAlive(this, [this] { play(); }), 0.6f, true, choice("Way") == 1);
    }
    void show(MLDisplay& display) {
        List tokens;
        for (int i = 0; i < choice("Things"); ++i)
            tokens.add(Map{{"type", "cell"},
                           {"rowSet", things[i].rowSet},
                           {"rowKey", std::to_string(things[i].key)},
                           {"column", "amount"},
                           {"operator", "+="},
                           {"target", things[i].amount * choice("Times")},
                           {"sprite", things[i].sprite}});
        _payout = TabulonML::Make(tokens);
        display.show(_payout);
        if (auto* price = on<MLDisplay>("price")) price->show(_payout);
    }

    TabulonMLPtr _payout;
};
const ClassInfo TryPayouts::info("TryPayouts", &Tryout::info, makes<TryPayouts>());
}  // namespace
