/*
 * Times whole frames with Google Benchmark: each benchmark sets up its own Screen, triggers one
 * piece of interface work and calls FrameLoop::current().step() to carry it out. The message
 * benchmark supplies its prefab row through TypeSelect. The list benchmarks share the List
 * fixture, which writes its templates to the in-memory resources before copying them onto the
 * modal layer. Filling the tray is lazy, so one benchmark times the first frame after a fill,
 * while the other steps until every row has its object.
 */
#include <benchmark/benchmark.h>

#include <chrono>

#include "bench/support/screen.hpp"
#include "common/localization/string_localized.hpp"
#include "data/types/type_select.hpp"
#include "engine/files/memory_folder.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/scroll_view.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/lists/mono_tray2.hpp"

// Opening and closing a message, and a list of 1,000 rows, without drawing; the goals are 2 ms and one frame, 16 ms.
// The yardstick is an empty frame.

namespace {
void emptyFrame(benchmark::State& state) {
    Screen screen;
    for (auto _ : state) FrameLoop::current().step();
}
BENCHMARK(emptyFrame)->Unit(benchmark::kMicrosecond);

void messageOpensAndCloses(benchmark::State& state) {
    Screen screen;
    screen.useContent();
    Map rows;
    rows.set("1", Map{{"key", "modal_message"}, {"path", "modal/modalMessage"}});
    TypeSelect::Singleton().register_("prefabs", TypeTable::make("prefabs", rows));
    for (auto _ : state) {
        // The callback must have run by the end of the first step, because made is dereferenced
        // right after it. One iteration covers two frames, one after opening and one after
        // closing, so compare it with twice the empty frame.
        ModalMessage* made = nullptr;
        ModalMessage::Make(StringLocalized("We are dusting the shelves and will open again soon."),
                           [&](ModalMessage& modal) { made = &modal; });
        FrameLoop::current().step();
        made->closeNoAnimation();
        FrameLoop::current().step();
    }
}
BENCHMARK(messageOpensAndCloses)->Unit(benchmark::kMicrosecond);

// A row like that of a friend: 8 objects, three texts.
struct List : Screen {
    MonoTray2* tray;
    ScrollView* view;
    std::vector<int> numbers;
    List() {
        Files::resources().write("templates/row.json",
                                 R"({"name": "row", "size": [800, 120], "Image": {}, "MonoChicklet": {},
            "children": [{"name": "face", "Image": {}, "children": [{"name": "frame", "Image": {}}]},
                         {"name": "name", "Label": {"_text": "Rosalind"}}, {"name": "club", "Label": {"_text": "Night Owls"}},
                         {"name": "button", "Image": {}, "Button": {}, "children": [{"name": "label", "Label": {"_text": "Visit"}}]}]})");
        // "_content" and "_chickletPrefabDefault" refer by name to the child "tray" and to the
        // template "row" above, so renaming either means changing both places. At 900 high against
        // rows of 120, the view has space for about 7.5 of the 1,000 rows.
        Files::resources().write("templates/list.json", R"({"name": "list", "size": [800, 900], "Image": {}, "Mask": {},
            "ScrollView": {"_content": "tray"}, "children": [{"name": "tray", "anchor": "stretch-top", "pivot": [0.5, 1],
            "Column": {}, "FitContent": {"_width": false}, "MonoTray2": {"_chickletPrefabDefault": "row"}}]})");
        view = Template::find("list")->copy(CanvasManager::GetLayer(CanvasManager::Layer::Modal)).get<ScrollView>();
        tray = view->content()->get<MonoTray2>();
        for (int i = 0; i < 1000; ++i) numbers.push_back(i);
        FrameLoop::current().step();
    }
};

void listOpens(benchmark::State& state) {
    List list;
    for (auto _ : state) {
        list.tray->fillWithLazy<MonoChicklet>(list.numbers);
        FrameLoop::current().step();
        // Emptying the tray and the frame after it stay off the clock, yet must happen, so that
        // each iteration fills an empty tray.
        state.PauseTiming();
        list.tray->clear();
        FrameLoop::current().step();
        state.ResumeTiming();
    }
}
BENCHMARK(listOpens)->Unit(benchmark::kMicrosecond);

// The longest frame on the way from the first row to the last, as fast as it goes.
void listScrolls(benchmark::State& state) {
    double longest = 0;
    for (auto _ : state) {
        List list;
        list.tray->fillWithLazy<MonoChicklet>(list.numbers);
        // Ends only when all 1,000 rows exist as children. The position is set again before each
        // step, since the content can grow as rows are added.
        while (list.tray->object().childCount() != 1000) {
            auto start = std::chrono::steady_clock::now();
            list.view->setNormalised({0, 0});
            FrameLoop::current().step();
            std::chrono::duration<double> took = std::chrono::steady_clock::now() - start;
            longest = std::max(longest, took.count());
        }
    }
    // Seconds become milliseconds, so 0.016 is reported as 16. This is the maximum over all
    // iterations; the benchmark's own time also includes building the list.
    state.counters["longest_ms"] = longest * 1000;
}
BENCHMARK(listScrolls)->Unit(benchmark::kMillisecond);
}  // namespace

BENCHMARK_MAIN();
