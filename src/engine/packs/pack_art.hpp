#pragma once

#include "engine/packs/pack.hpp"

// From now on the pack's pictures and puppets are found by name, like the game's own. A page is read from the pack when
// it is drawn, and leaves the memory again when room is needed.
void addPackArt(const std::shared_ptr<const ContentPack>& pack);
// Its pages leave the memory now. Whatever still shows one reads it again.
void unloadPackArt(const ContentPack& pack);
