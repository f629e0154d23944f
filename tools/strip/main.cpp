/*
 * Lays out a sheet of cells, fills each with its own copy of a puppet or a particle effect, and
 * brings every copy to a later moment than the one before. The copies are objects of the current
 * scene, so the drawing functions hand back only the renderer, and main draws the scene once and
 * saves the PNG. The world has to be entered and the resources set before either of them runs.
 */
#include <cstdio>
#include <cstdlib>
#include <fstream>

#include "base/life/world.hpp"
#include "base/time/clock.hpp"
#include "engine/draw/renderer.hpp"
#include "engine/files/desktop_folder.hpp"
#include "engine/files/files.hpp"
#include "engine/particles/particles.hpp"
#include "engine/puppet/puppet.hpp"
#include "engine/scene/scene.hpp"

// Draws pictures of a movement's course side by side, to look at while writing it: a puppet's clip, coming from "idle"
// as in the game, or a particle effect.

namespace {
constexpr double frame = 1.0 / 60;
constexpr int perRow = 6;

// Never returns, so callers go on to use what they have just checked. Exiting this way does not
// destroy the locals of main.
void fail(const char* what) {
    std::fprintf(stderr, "%s\n", what);
    std::exit(1);
}

// Cells in rows; each holds the same thing at a later time.
struct Sheet {
    int pictures, width, height;

    std::unique_ptr<Renderer> open() const {
        Renderer::Options options;
        options.target = Renderer::Target::Offscreen;
        options.width = width * std::min(pictures, perRow);
        // Rounds the rows up, so that a last row that is only partly filled still has room.
        options.height = height * ((pictures + perRow - 1) / perRow);
        auto renderer = Renderer::open(options);
        if (!renderer) fail("nothing draws here");
        renderer->background = Colour::hex(0x5c3879);
        return renderer;
    }
    // An object in the middle of a cell's lower edge.
    Object& cell(int index) const {
        Object& object = Object::make("cell");
        // Rows count from the lower edge, the first pictures go on top. Of 12 pictures, 0 to 5 get
        // row 1 and 6 to 11 get row 0.
        int row = (pictures - 1) / perRow - index / perRow;
        object.setAnchor({0, 0});
        object.setPivot({0.5f, 0});
        object.setAnchoredPosition({(static_cast<float>(index % perRow) + 0.5f) * static_cast<float>(width),
                                    static_cast<float>(row * height + 12)});
        return object;
    }
    // How far along a picture is, from 0 for the first to 1 for the last; a single picture gets 0.
    double share(int index) const { return static_cast<double>(index) / std::max(1, pictures - 1); }
};

std::unique_ptr<Renderer> drawClip(const char* name, const char* clip, int pictures) {
    auto kind = PuppetKind::find(name);
    if (!kind || !kind->clip(clip)) fail("there is no such clip");
    constexpr float height = 420;
    Sheet sheet{pictures, static_cast<int>(height * kind->size.x / kind->size.y), static_cast<int>(height)};
    auto renderer = sheet.open();
    for (int i = 0; i < pictures; ++i) {
        Object& object = sheet.cell(i);
        // Fills 78 percent of the cell's height and keeps the puppet's proportions, which leaves
        // room for movement.
        object.setSize(kind->size * (height * 0.78f / kind->size.y));
        auto& puppet = object.add<Puppet>();
        puppet.setPuppet(name);
        // This half second passes before the clip starts and does not count towards its time.
        puppet.advance(0.5);
        puppet.play(clip);
        double time = kind->clip(clip)->length * sheet.share(i);
        // Steps by whole frames and shortens the last one: 0.04 seconds are two frames and a rest
        // of about 0.0067.
        for (double done = 0; done < time; done += frame) puppet.advance(std::min(frame, time - done));
    }
    return renderer;
}

std::unique_ptr<Renderer> drawEffect(const char* name, double seconds, int pictures) {
    if (!findEffect(name)) fail("there is no such effect");
    constexpr float scale = 0.5f;
    Sheet sheet{pictures, 320, 360};
    auto renderer = sheet.open();
    for (int i = 0; i < pictures; ++i) {
        Object& object = sheet.cell(i);
        // At half scale this takes 250 by 280 pixels of a cell of 320 by 360.
        object.setSize({500, 560});
        object.setScale(scale);
        Object& emitter = Object::make("emitter", &object);
        emitter.stretch();
        auto& particles = emitter.add<Particles>();
        particles.setEffect(name);
        // The first picture would otherwise be at time 0. With 12 pictures over 2 seconds, it
        // shows 0.03, the next about 0.18 and the last 2.
        particles.simulate(std::max(0.03, seconds * sheet.share(i)));
    }
    return renderer;
}
}  // namespace

int main(int count, char** words) {
    if (count < 6)
        fail(
            "usage: strip CONTENT FILE.png puppet NAME CLIP [PICTURES]\n"
            "       strip CONTENT FILE.png effect NAME SECONDS [PICTURES]");
    World world;
    World::Enter entered(world);
    Clock::current().useFake();
    Files::useResources(std::make_unique<DesktopFolder>(words[1]));
    // Text that is no number counts as 0 and so gives one picture; the upper limit keeps the sheet
    // at ten rows.
    int pictures = count > 6 ? std::clamp(std::atoi(words[6]), 1, 60) : 12;
    // Any word other than "effect" is taken to mean a puppet.
    bool effect = std::string_view(words[3]) == "effect";
    auto renderer =
        effect ? drawEffect(words[4], std::atof(words[5]), pictures) : drawClip(words[4], words[5], pictures);
    renderer->draw(Scene::current());
    std::ofstream(words[2], std::ios::binary) << renderer->read().png();
}
