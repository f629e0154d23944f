#pragma once

#include "base/life/event.hpp"
#include "base/life/world.hpp"
#include "base/value/text.hpp"

// Brings loops into step: all that listen for a group begin anew with the next frame.
namespace AnimationMediator {
inline const PerWorld<Event<const Text&>> OnSyncronizeAnimations;
void DispatchSyncronizeAnimations(const Text& group);  // asked for twice in a frame, it happens once
}  // namespace AnimationMediator
