#include "engine/run/background.hpp"

#include "base/life/world.hpp"

namespace {
PerWorld<std::unique_ptr<Background>> backgrounds;
}

Background* Background::current() {
    return backgrounds->get();
}
void Background::use(std::unique_ptr<Background> background) {
    *backgrounds = std::move(background);
}
