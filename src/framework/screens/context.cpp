/*
 * Registers the plain screen component and puts off its unload callback by one frame.
 */
#include "framework/screens/context.hpp"

const ClassInfo Context::info("Context", &Component::info, makes<Context>());

void Context::contextWillUnload(Action unloadComplete) {
    if (unloadComplete) nextFrame(std::move(unloadComplete));
}
