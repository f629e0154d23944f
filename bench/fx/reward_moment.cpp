#include <benchmark/benchmark.h>

#include "bench/support/screen.hpp"
#include "engine/draw/image.hpp"
#include "engine/puppet/puppet.hpp"
#include "engine/text/label.hpp"
#include "fx/flight/reward_flight.hpp"
#include "fx/text/polishing_text_tween.hpp"

// The busiest moment that a reward can make: 300 copies fly, 40 counters roll and 10 puppets cheer, all at once and
// without drawing. The goal is a frame below 2 ms. The yardstick is an empty frame; the parts stand beside it.

namespace {
constexpr int copies = 300, counters = 40, puppets = 10;

struct Moment : Screen {
    Moment() { useContent(); }
    static Object& layer() { return *CanvasManager::GetLayer(CanvasManager::Layer::UI); }

    // Slow enough for all of them to be on their way for the whole measurement.
    void fly() {
        Object& from = Object::make("from", &layer());
        Object::make("to", &layer()).setWorldPosition({1700, 1000});
        RewardFlight{
            .art = "icons/token", .from = &from, .receiver = "to", .copies = copies, .duration = 1e5, .interval = 0}
            .start();
    }
    void roll() {
        for (int i = 0; i < counters; ++i) {
            Object& object = Object::make("counter", &layer());
            labels.push_back(&object.add<Label>());
            labels.back()->setStyle("label");
            object.add<PolishingTextTween>().setValue(1e9, PolishingTextTween::AnimationMode::Always, {}, 1e5);
        }
    }
    void cheer() {
        for (int i = 0; i < puppets; ++i) {
            auto& puppet = Object::make("puppet", &layer()).add<Puppet>();
            puppet.setPuppet(i % 2 ? "witch" : "bird");
            puppet.play("cheer", true);
        }
    }
    std::vector<Label*> labels;
};

void frames(benchmark::State& state, bool flying, bool rolling, bool cheering) {
    Moment screen;
    if (flying) screen.fly();
    if (rolling) screen.roll();
    if (cheering) screen.cheer();
    FrameLoop::current().steps(30);
    for (auto _ : state) {
        FrameLoop::current().step();
        for (Label* label : screen.labels) label->makeGlyphs();  // which is otherwise left to the drawing
    }
}
BENCHMARK_CAPTURE(frames, empty, false, false, false)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(frames, copies, true, false, false)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(frames, counters, false, true, false)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(frames, puppets, false, false, true)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(frames, all, true, true, true)->Unit(benchmark::kMicrosecond);
}  // namespace

BENCHMARK_MAIN();
