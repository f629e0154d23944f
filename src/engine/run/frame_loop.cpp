#include "engine/run/frame_loop.hpp"

#include "base/life/world.hpp"
#include "base/time/clock.hpp"
#include "engine/draw/renderer.hpp"
#include "engine/input/pointers.hpp"
#include "engine/layout/layout.hpp"
#include "engine/motion/tweens.hpp"
#include "engine/run/inbox.hpp"
#include "engine/scene/scene.hpp"
#include "engine/sound/sound.hpp"

namespace {
PerWorld<FrameLoop> loops;
}

FrameLoop& FrameLoop::current() {
    return *loops;
}

void FrameLoop::step() {
    Clock& clock = Clock::current();
    Scene& scene = Scene::current();
    clock.beginFrame();
    scene.loadRequested();
    Inbox::current()->deliver();
    Input::current().beginFrame();
    Pointers::current().dispatch();
    scene.startNew();
    scene.runFrames();
    scene.runNextFrame();
    Tweens::current().update(clock.frameTime());
    Sound::current().update(clock.frameTime());
    scene.startNew();  // what tweens and replies have just opened is never drawn half made
    scene.runDestruction();
    Layout::current().settle();
    onDraw();
    if (Renderer* renderer = Renderer::current()) renderer->draw(scene);
    scene.runEndOfFrame();
}

void FrameLoop::steps(int count) {
    for (int i = 0; i < count && !_quitting; ++i) step();
}
