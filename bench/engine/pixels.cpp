/*
 * Builds one scene step by step and measures it after each addition, so every figure includes what
 * was there before. main() opens an offscreen renderer, places the background, then adds cards,
 * veil and blur, with a call of measure() between them. The background must be measured first,
 * because the first median becomes the divisor for all the later ones.
 */
#include <algorithm>
#include <cstdio>
#include <ctime>

#include "base/life/world.hpp"
#include "engine/draw/blur_behind.hpp"
#include "engine/draw/image.hpp"
#include "engine/draw/renderer.hpp"
#include "engine/files/desktop_folder.hpp"
#include "engine/files/files.hpp"
#include "engine/scene/scene.hpp"
#include "engine/text/label.hpp"

// What a frame of the game's own art costs where the processor fills the pixels (LP_NUM_THREADS=0): a background, four
// daubed cards on it, and those behind a dialog's veil, sharp and blurred. The yardstick is the background alone.

namespace {
Object& place(Vec2 centre, Vec2 size) {
    Object& object = Object::make("object");
    object.setAnchor({0, 0});
    object.setAnchoredPosition(centre);
    object.setSize(size);
    return object;
}

void addCard(Vec2 centre) {
    place(centre, {310, 350}).add<Image>().setPicture("bingo/card");
    for (int i = 0; i < 25; ++i) {
        // Cells lie 58 apart around the card's centre: i = 0 is 116 away from it on both axes, and
        // i = 12 lies exactly on it.
        Vec2 at = centre + Vec2{static_cast<float>(i % 5 - 2), static_cast<float>(i / 5 - 2)} * 58;
        place(at, {56, 56}).add<Image>().setPicture("bingo/cell");
        Label& number = place(at, {56, 56}).add<Label>();
        number.setStyle("number");
        number.setSize(32);
        number.setText(std::to_string(3 * i + 1));
        place(at, {54, 54}).add<Image>().setPicture("bingo/daub-marigold");
    }
}

void measure(const char* name, Renderer& renderer) {
    std::vector<double> times;
    for (int i = 0; i < 61; ++i) {
        // Processor time of the whole process, so time spent asleep does not count.
        std::clock_t start = std::clock();
        renderer.refresh();
        renderer.draw(Scene::current());
        renderer.show();
        times.push_back(static_cast<double>(std::clock() - start) * 1e3 / CLOCKS_PER_SEC);
    }
    std::ranges::sort(times);
    double median = times[times.size() / 2];
    // Set only once, on the first call, whose own ratio is therefore 1.00.
    static const double yardstick = median;
    std::printf("%-20s %7.2f ms %5.2f x %4d calls %5.2f fills\n", name, median, median / yardstick,
                renderer.statistics().batches, renderer.statistics().fills);
}
}  // namespace

int main() {
    World world;
    World::Enter entered(world);
    Files::useResources(std::make_unique<DesktopFolder>(CONTENT_FOLDER));
    Renderer::Options options;
    options.target = Renderer::Target::Offscreen;
    auto renderer = Renderer::open(options);
    if (!renderer) return 1;
    Vec2 screen = renderer->size();

    place(screen / 2, {1600, 960}).add<Image>().setPicture("scene/library");
    measure("background", *renderer);
    for (Vec2 centre : {Vec2{480, 180}, {800, 180}, {480, 540}, {800, 540}}) addCard(centre);
    measure("four_cards", *renderer);
    Object& veil = place(screen / 2, screen);
    veil.add<Image>().setColour(Colour::hex(0x23103a).withAlpha(0.62f));
    measure("veiled", *renderer);
    // Added to the veil that is already there, so the last two lines differ by the blur alone.
    veil.add<BlurBehind>();
    measure("veiled_and_blurred", *renderer);
}
