#pragma once

#include "fx/flight/flying_art.hpp"

// A reward on its way to the player, as it goes everywhere in the game: its art pops up where it was won, rests a
// moment and flies in an arc to its counter, one copy after another. With every landing the counter bumps, and the
// caller lets it roll up.
//   RewardFlight{.art = "icons/token", .from = claim, .receiver = "currency_27", .copies = 20,
//                .onLanding = [=](int landed) { … }, .onComplete = closeDialog}.start();
// Nothing of it depends on the dialog, the counter or the screen: all landings are told, then the completion, once.
struct RewardFlight {
    FlyingArt art;
    ScreenPosition from;
    Text receiver;  // a name, or a JSON list of them
    int copies = 1;
    double duration = 0.45, interval = 0.06;
    float spread = 70;  // how far around its source the art pops up
    float size = 96;
    Object* parent = nullptr;  // of the copies; else they fly in the layer TopMost
    // One of them with each landing.
    std::vector<Text> sounds{"effects/coin-land-1", "effects/coin-land-2", "effects/coin-land-3",
                             "effects/coin-land-4"};
    std::function<void(int landed)> onLanding = {};
    Action onComplete = {};

    Sequence start() const;

private:
    Sequence flyOne(int index, const ScreenPosition& to, const std::function<void(int)>& land) const;
};
