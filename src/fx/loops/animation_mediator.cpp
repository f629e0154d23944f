#include "fx/loops/animation_mediator.hpp"

#include "framework/root/game.hpp"

namespace {
PerWorld<std::vector<Text>> pending;
}

void AnimationMediator::DispatchSyncronizeAnimations(const Text& group) {
    if (std::find(pending->begin(), pending->end(), group) != pending->end()) return;
    pending->push_back(group);
    if (pending->size() > 1) return;
    Game::WaitOneFrame([] {
        for (const Text& one : std::exchange(*pending, {})) (*OnSyncronizeAnimations)(one);
    });
}
