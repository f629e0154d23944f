/*
 * Builds a synthetic scene from generated pictures and templates, then times its frames, the
 * making of its cards, and whole starts of the program. Bench owns a world, an optional renderer
 * and the scene's objects; build() must come before busyFrame(), which uses the labels and cards
 * it collects. Frame costs are taken within this process. For start and peak memory the program
 * runs itself again with an option, and the child prints two numbers that the parent reads through
 * a pipe.
 */
#include <SDL2/SDL.h>
#include <sys/resource.h>

#include <cstdio>
#include <ctime>

#include "base/life/world.hpp"
#include "base/time/clock.hpp"
#include "base/value/json.hpp"
#include "engine/assets/pixel_file.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/draw/image.hpp"
#include "engine/draw/renderer.hpp"
#include "engine/files/desktop_folder.hpp"
#include "engine/files/files.hpp"
#include "engine/motion/move.hpp"
#include "engine/run/frame_loop.hpp"
#include "engine/scene/scene.hpp"
#include "engine/template/template.hpp"
#include "engine/text/font.hpp"
#include "engine/text/label.hpp"

// Four bingo cards of 107 objects each and a bar of 300, at rest and with everything in motion. One line per figure:
//
//   instantiate  one card: made and put into the scene, what is left for the rest of that frame, and freed
//   *_frame      one frame's processor time: without drawing, with a driver that does nothing, and with pixels
//   start        from before the program begins to its second frame, and the same with less to show
//   peak_memory  after the scene at rest, and the same with less to show
//
// Less is an empty window, and one with a single white shape: a driver that fills pixels itself first loads its
// compiler for that, and what remains of the scene's figures is the game's own.

namespace {
double seconds(clockid_t clock) {
    timespec time;
    clock_gettime(clock, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}
// Counts this thread alone: neither waiting nor the work of other threads is in it.
double processor() {
    return seconds(CLOCK_THREAD_CPUTIME_ID);
}

// One texture with four plain parts.
void makePictures() {
    struct Part {
        const char* name;
        int x, width, height;
        uint32_t colour;
        uint8_t alpha;
    };
    constexpr Part parts[] = {{"frame", 0, 310, 376, 0xf2c14e, 255},
                              {"cell", 320, 56, 56, 0xfff8e7, 255},
                              {"daub", 384, 48, 48, 0xe4572e, 160},
                              {"icon", 448, 16, 16, 0x76b041, 255}};
    PixelFile::Pixels page(512, 512, 4);
    // The parts leave gaps, such as x from 310 to 319, which have to be transparent rather than
    // whatever the memory held.
    std::fill_n(page.bytes.get(), page.size(), uint8_t{0});
    Map pictures;
    for (const Part& part : parts) {
        for (int y = 0; y < part.height; ++y)
            for (int x = part.x; x < part.x + part.width; ++x) {
                uint8_t* pixel = page.at(x, y);
                // Colours are stored multiplied by their alpha. The daub's red is 0xe4 = 228, and
                // 228 * 160 / 255 gives 143.
                for (int i = 0; i < 3; ++i)
                    pixel[i] = static_cast<uint8_t>((part.colour >> (16 - 8 * i) & 255) * part.alpha / 255);
                pixel[3] = part.alpha;
            }
        pictures.set(std::string("bench/") + part.name, Map{{"page", 0},
                                                            {"x", part.x},
                                                            {"y", 0},
                                                            {"w", part.width},
                                                            {"h", part.height},
                                                            {"opaque", part.alpha == 255}});
    }
    Map index{{"pages", List{Map{{"file", "page.pix"}, {"width", 512}, {"height", 512}}}}, {"pictures", pictures}};
    std::string file = PixelFile::encode(page);
    // The lambda keeps its own copy of the encoded page, since it may be called after this
    // function has returned. It can ignore the name asked for because the index lists a single
    // page.
    Sprite::addAtlas(Json::write(index), [file](std::string_view) { return file; });
}

Map text(int number, int size, const char* colour) {
    return Map{{"_text", std::to_string(number)}, {"_face", "plain"}, {"_size", size}, {"_colour", colour}};
}

// Distances from the parent's upper left corner.
Map node(const std::string& name, float x, float y, float width, float height) {
    // Callers count y downwards, while positions here grow upwards, hence the minus: a y of 8
    // becomes -8. The pivot (0, 1) makes the node's own upper left corner the point that is
    // placed.
    return Map{{"name", name},
               {"anchor", "top-left"},
               {"pivot", List{0, 1}},
               {"at", List{x, -y}},
               {"size", List{width, height}}};
}

// Makes the 107 objects: the root, the frame, 5 letters, and 25 cells that each have a number, a
// daub and a button, so 1 + 1 + 5 + 25 * 4.
Map card() {
    List children;
    Map frame = node("frame", 0, 0, 310, 376);
    frame.set("Image", Map{{"_sprite", "bench/frame"}});
    children.add(frame);
    for (int column = 0; column < 5; ++column) {
        // A step of 60 is a cell of 56 and a gap of 4. The last column starts at 247 and ends at
        // 303, which leaves the same margin of 7 on the right as on the left.
        Map letter = node("letter", 7 + 60.f * column, 8, 56, 56);
        Map label = text(0, 24, "#33202a");
        // text() takes only numbers, so its 0 is replaced by one letter of the word.
        label.set("_text", std::string(1, "BINGO"[column]));
        letter.set("Label", label);
        children.add(letter);
    }
    for (int row = 0; row < 5; ++row)
        for (int column = 0; column < 5; ++column) {
            Map cell = node("cell", 7 + 60.f * column, 72 + 60.f * row, 56, 56);
            Map number = node("number", 0, 0, 56, 56), daub = node("daub", 4, 4, 48, 48);
            Map button = node("button", 0, 0, 56, 56);
            // Numbers rise by 3 down a column and by 15 across: column 2, row 1 shows 34, and the
            // largest is 73.
            number.set("Label", text(15 * column + 3 * row + 1, 24, "#33202a"));
            daub.set("Image", Map{{"_sprite", "bench/daub"}});
            // The daub is made with its card but starts inactive.
            daub.set("active", false);
            button.set("TapArea", Map());
            button.set("Button", Map());
            cell.set("Image", Map{{"_sprite", "bench/cell"}});
            cell.set("children", List{number, daub, button});
            children.add(cell);
        }
    Map root = node("card", 0, 0, 310, 376);
    root.set("children", children);
    return root;
}

// Makes the 300 objects: the root and 23 columns, each with 4 rows of an icon and a label, so 1 +
// 23 * (1 + 4 * 3). Its 92 labels are more than the 40 that busyFrame() changes.
Map bar() {
    Map row{{"_spacing", 4}, {"_sizeWidth", true}, {"_sizeHeight", true}};
    List columns;
    for (int column = 0; column < 23; ++column) {
        List rows;
        for (int i = 0; i < 4; ++i) {
            Map icon{{"name", "icon"},
                     {"Image", Map{{"_sprite", "bench/icon"}}},
                     {"LayoutElement", Map{{"_preferred", List{16, 16}}}}};
            Map label{{"name", "label"}, {"Label", text(column * 4 + i, 14, "#ffffff")}};
            rows.add(Map{{"name", "row"}, {"Row", row}, {"children", List{icon, label}}});
        }
        columns.add(
            Map{{"name", "column"},
                {"Column", Map{{"_spacing", 4}, {"_sizeWidth", true}, {"_sizeHeight", true}, {"_expandHeight", true}}},
                {"LayoutElement", Map{{"_least", List{0, 0}}, {"_preferred", List{0, 0}}, {"_flexible", List{1, 1}}}},
                {"children", rows}});
    }
    Map root = node("bar", 0, 576, 1280, 136);
    root.set("Row", row);
    root.set("children", columns);
    return root;
}

class Bench {
public:
    // Without a target nothing is drawn at all, as when logic is tested.
    explicit Bench(std::optional<Renderer::Target> target) {
        Clock::current().useFake();
        scene.root().setSize({1280, 720});
        if (!target) return;
        Renderer::Options options;
        options.target = *target;
        options.waitsForScreen = false;
        renderer = Renderer::open(options);
        if (!renderer) exit(1);
        renderer->background = Colour::hex(0x203040);
    }

    void build() {
        // SDL may return null, in which case the content folder is looked for in the working
        // directory. The string belongs to the caller and must go back through SDL_free, once it
        // has been copied.
        char* base = SDL_GetBasePath();
        Files::useResources(std::make_unique<DesktopFolder>(std::string(base ? base : "") + "content"));
        SDL_free(base);
        Font::addIndex(Files::readJson(Files::resources(), "fonts/glyphs.json"),
                       [](std::string_view file) { return Files::resources().read(file); });
        makePictures();
        // Kept as a member, because instantiate() makes further cards from it long after the scene
        // is built.
        cardTemplate = Template::read("bench/card", Json::write(card()));
        Object& all = Template::read("bench/bar", Json::write(bar()))->copy();
        for (Label* label : all.getAllBelow<Label>()) labels.push_back(label);
        for (int i = 0; i < 4; ++i) cards.push_back(&addCard(i));
    }

    // Four places fill the width of 1280: place 0 starts at 8, and place 3 starts at 962 and ends
    // at 1272, with 8 left over.
    Object& addCard(int place) {
        Object& made = cardTemplate->copy();
        made.setAnchoredPosition({8.f + 318 * static_cast<float>(place), -96});
        return made;
    }

    void frame() {
        FrameLoop::current().step();
        if (renderer) renderer->show();
    }

    // Each frame: 200 tweens run, 40 texts change, and 25 objects are freed and others made.
    void busyFrame() {
        // Restarts the tweens at busy frames 0, 60, 120 and so on. It runs before the number is
        // raised, so the first call sees 0 and does its one-time setup.
        if (number % 60 == 0) startTweens();
        // Moving on by 37 each frame makes every one of these texts differ from the last: label 3
        // shows 377 in frame 2 and 414 in frame 3.
        for (size_t i = 0; i < 40; ++i)
            labels[i]->setText(std::to_string((number * 37 + static_cast<int>(i) * 101) % 1000));
        // Last frame's daubs go first, and the list is cleared at once so that no pointer to a
        // destroyed object stays in it.
        for (Object* daub : daubs) daub->destroy();
        daubs.clear();
        static const SpritePtr picture = Sprite::find("bench/daub");
        for (int i = 0; i < 25; ++i) {
            Object& daub = Object::make("daub");
            daub.setAnchor({0, 1});
            daub.setPivot({0, 1});
            // The row lies between the cards, which end at 472, and the bar, which starts at 576.
            // The 25th daub starts at 1216.
            daub.setAnchoredPosition({16.f + 50 * static_cast<float>(i), -500});
            daub.setSize(picture->size);
            daub.add<Image>().setSprite(picture);
            daubs.push_back(&daub);
        }
        ++number;
        frame();
    }

    // Gives each of the 100 cells two tweens: all of them move, the first 50 also scale, and the
    // other 50 change colour through a group. The index runs on across the four cards and matches
    // the order of the remembered places.
    void startTweens() {
        size_t at = 0;
        for (Object* card : cards)
            for (Object* cell : card->children()) {
                if (!(cell->name() == "cell")) continue;
                // Only in the first round. The place that counts is the one read after the pivot
                // is centred, since an anchored position is that of the pivot.
                if (number == 0) {
                    places.push_back(cell->anchoredPosition());
                    cell->setPivotInPlace({0.5f, 0.5f});
                    places.back() = cell->anchoredPosition();
                    if (at >= 50) cell->add<CanvasGroup>();
                }
                // Back to rest before each round; otherwise the cells would climb another 20 every
                // time. The scale is reset below for the same reason, while the colour tween names
                // white as its own start.
                cell->setAnchoredPosition(places[at]);
                Easing back(Ease::OutBack, 1.70158);
                tween::moveTo(cell, places[at] + Vec2{0, 20}, 1).ease(at % 2 ? back : Easing(Ease::OutCubic));
                if (at < 50) {
                    cell->setScale(1);
                    tween::scaleTo(cell, 1.2f, 1).ease(back);
                } else {
                    auto* group = cell->get<CanvasGroup>();
                    tween::between(group, Colour::white, Colour{1, 0.5f, 0.25f, 1}, 1, [group](const Colour& colour) {
                        group->setColour(colour);
                    }).ease(Ease::OutCubic);
                }
                ++at;
            }
    }

    // The world is entered before the scene below is looked up, and members go in reverse, so the
    // renderer is gone before the world is left.
    World world;
    World::Enter enter{world};
    std::unique_ptr<Renderer> renderer;
    Scene& scene = Scene::current();
    std::shared_ptr<const Template> cardTemplate;
    std::vector<Object*> cards, daubs;
    std::vector<Label*> labels;
    std::vector<Vec2> places;
    int number = 0;
};

void print(const char* name, double value, const char* unit) {
    std::printf("%-28s %9.3f %s\n", name, value, unit);
    std::fflush(stdout);
}

// Reorders the caller's values, which must not be empty. Of 9 it takes the fifth smallest; of an
// even count, the upper of the two in the middle.
double median(std::vector<double>& values) {
    std::nth_element(values.begin(), values.begin() + static_cast<ptrdiff_t>(values.size() / 2), values.end());
    return values[values.size() / 2];
}

void instantiate() {
    Bench bench(Renderer::Target::Nowhere);
    bench.build();
    // Clears the four places for the cards that are made and freed in each round; the bar stays as
    // the surroundings.
    for (Object* card : bench.cards) card->destroy();
    std::vector<double> create, settle, free, empty;
    for (int i = 0; i < 260; ++i) {
        // Unmeasured frames between the last round's frees and the idle frame that serves as this
        // round's baseline.
        for (int rest = 0; rest < 3; ++rest) bench.frame();
        double start = processor();
        bench.frame();
        double idle = processor() - start;

        start = processor();
        Object* made[4];
        for (int place = 0; place < 4; ++place) made[place] = &bench.addCard(place);
        double created = processor();
        bench.frame();
        double settled = processor();
        for (Object* card : made) card->destroy();
        // Freeing is timed up to the end of a frame, like settling, so the idle frame is taken off
        // both. If that frame takes 1.0 ms and this stretch 1.8 ms, one card costs 0.2 ms.
        bench.frame();
        double freed = processor();
        // The first 60 rounds only warm up, which leaves 200 for the medians.
        if (i < 60) continue;
        create.push_back((created - start) / 4);
        settle.push_back((settled - created - idle) / 4);
        free.push_back((freed - settled - idle) / 4);
    }
    print("instantiate.create", median(create) * 1e6, "us");
    print("instantiate.settle", median(settle) * 1e6, "us");
    print("instantiate.free", median(free) * 1e6, "us");
}

void frames(const char* name, std::optional<Renderer::Target> target, void (Bench::*step)()) {
    Bench bench(target);
    bench.build();
    for (int i = 0; i < 60; ++i) (bench.*step)();
    double start = processor();
    // The figure is a mean, so the costly frames that start tweens count too: after 60 frames of
    // warming up, 600 busy ones contain exactly ten such starts.
    for (int i = 0; i < 600; ++i) (bench.*step)();
    print(name, (processor() - start) / 600 * 1e3, "ms");
}

// In a process of its own: prints when its second frame begins, and its peak memory after that many.
int runOnce(const std::string& what) {
    Bench bench(Renderer::Target::Offscreen);
    if (what == "--scene") bench.build();
    if (what == "--shape") Object::make("shape").add<Image>();
    bench.frame();
    // Not processor time: the parent subtracts its own reading of this clock, which processes on
    // one machine share.
    double second = seconds(CLOCK_MONOTONIC);
    for (int i = 0; i < 60; ++i) bench.frame();
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    std::printf("%.6f %ld\n", second, usage.ru_maxrss);
    return 0;
}

// The clock is read before popen, so the shell and the loading of the program are part of the
// start. That figure is the median of nine runs, while the memory is the last run's, turned from
// KiB into MiB.
void startAndMemory(const std::string& program, const char* what, const char* startName, const char* memoryName) {
    std::vector<double> times;
    long memory = 0;
    for (int i = 0; i < 9; ++i) {
        double before = seconds(CLOCK_MONOTONIC), second = 0;
        FILE* run = popen((program + " " + what).c_str(), "r");
        if (!run || std::fscanf(run, "%lf %ld", &second, &memory) != 2) std::puts("it does not start");
        if (run) pclose(run);
        times.push_back(second - before);
    }
    print(startName, median(times) * 1e3, "ms");
    print(memoryName, static_cast<double>(memory) / 1024, "MiB");
}
}  // namespace

int main(int count, char** arguments) {
    std::string what = count > 1 ? arguments[1] : "";
    // Must come before the benchmarks, because startAndMemory() runs this same program with these
    // options, and a child that went on would start children of its own.
    if (what == "--scene" || what == "--shape" || what == "--empty") return runOnce(what);
    if (what == "--shot") {
        Bench bench(Renderer::Target::Offscreen);
        bench.build();
        // Stops about halfway through the first round of 60 frames, so the picture shows cells in
        // motion.
        for (int i = 0; i < 31; ++i) bench.busyFrame();
        std::string file = bench.renderer->read().png();
        return DesktopFolder(".").write(count > 2 ? arguments[2] : "bench.png", file) ? 0 : 1;
    }
    instantiate();
    frames("idle_frame.no_drawing", std::nullopt, &Bench::frame);
    frames("busy_frame.no_drawing", std::nullopt, &Bench::busyFrame);
    frames("idle_frame.no_pixels", Renderer::Target::Nowhere, &Bench::frame);
    frames("busy_frame.no_pixels", Renderer::Target::Nowhere, &Bench::busyFrame);
    frames("idle_frame.drawing", Renderer::Target::Offscreen, &Bench::frame);
    frames("busy_frame.drawing", Renderer::Target::Offscreen, &Bench::busyFrame);
    startAndMemory(arguments[0], "--scene", "start.scene", "peak_memory.scene");
    startAndMemory(arguments[0], "--shape", "start.one_shape", "peak_memory.one_shape");
    startAndMemory(arguments[0], "--empty", "start.empty_window", "peak_memory.empty_window");
}
