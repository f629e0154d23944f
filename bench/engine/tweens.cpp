/*
 * Compares the update of 200 endless tweens with a plain loop that eases and sets 200 positions by
 * hand. Both benchmarks build a Field first, outside the timing, and each pass stands for one
 * frame of a sixtieth of a second.
 */
#include <benchmark/benchmark.h>

#include "base/life/world.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/tweens.hpp"

// A busy frame: 200 tweens of position, scale and rotation, beside the same sums without any tween.

namespace {
constexpr size_t count = 200;

struct Field {
    World world;
    World::Enter entered{world};
    std::vector<Object*> objects;
    Field() {
        for (size_t i = 0; i < count; ++i) objects.push_back(&Object::make("cell"));
    }
};

void tweens(benchmark::State& state) {
    Field field;
    for (size_t i = 0; i < count; ++i) {
        Object& object = *field.objects[i];
        Tween made = i % 4 == 0   ? tween::scaleTo(object, 1.2f, 1).ease(Ease::OutBack)
                     : i % 4 == 1 ? tween::turnTo(object, 90, 1)
                     : i % 4 == 2 ? tween::moveTo(object, {0, 20}, 1).ease(Ease::OutCubic)
                                  : tween::moveYTo(object, 20, 1).ease(Ease::OutBack);
        // Endless and back and forth, so all the tweens are still running however many passes the
        // benchmark takes.
        made.loops(-1, Loop::Yoyo);
    }
    for (auto _ : state) Tweens::current().update(1.0 / 60);
}
BENCHMARK(tweens)->Unit(benchmark::kMicrosecond);

void yardstick(benchmark::State& state) {
    Field field;
    float time = 0;
    for (auto _ : state) {
        time = std::fmod(time + 1 / 60.f, 1.f);
        // A quadratic ease out: halfway through the second, 0.5 * 1.5 = 0.75 of the way is done.
        float share = time * (2 - time);
        for (Object* object : field.objects) object->setAnchoredPosition(mix(Vec2{}, Vec2{0, 20}, share));
    }
}
BENCHMARK(yardstick)->Unit(benchmark::kMicrosecond);
}  // namespace

BENCHMARK_MAIN();
