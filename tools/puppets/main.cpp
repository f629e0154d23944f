/*
 * Sets up a world with a fake clock and a fixed seed, opens an offscreen renderer large enough for
 * all cells, and puts one puppet into the scene for each picture. Each puppet is advanced by hand
 * to its own moment of the clip, so a single draw at the end shows the whole course, which is
 * saved as a PNG.
 */
#include <cstdio>
#include <cstdlib>
#include <fstream>

#include "base/life/world.hpp"
#include "base/time/clock.hpp"
#include "base/time/random.hpp"
#include "engine/draw/image.hpp"
#include "engine/draw/renderer.hpp"
#include "engine/files/desktop_folder.hpp"
#include "engine/files/files.hpp"
#include "engine/puppet/puppet.hpp"
#include "engine/scene/scene.hpp"

// Draws a strip of pictures of a puppet's clip, to look at while writing it:
//   puppets CONTENT witch idle strip.png [PICTURES]
// The pose of the clip "idle" comes before it, as in the game.

namespace {
constexpr int height = 420, perRow = 6;

void fail(const char* what) {
    std::fprintf(stderr, "%s\n", what);
    std::exit(1);
}
}  // namespace

int main(int count, char** words) {
    if (count < 5) fail("usage: puppets CONTENT PUPPET CLIP FILE.png [PICTURES]");
    World world;
    World::Enter entered(world);
    Clock::current().useFake();
    Random::current().seed(7);
    Files::useResources(std::make_unique<DesktopFolder>(words[1]));
    // A word that is no number counts as 0 and is raised to one picture.
    int pictures = count > 5 ? std::max(1, std::atoi(words[5])) : 10;

    std::vector<Puppet*> puppets;
    auto kind = PuppetKind::find(words[2]);
    if (!kind) return 1;
    if (!kind->clip(words[3])) fail("there is no such clip");
    int width = static_cast<int>(static_cast<float>(height) * kind->size.x / kind->size.y);
    Renderer::Options options;
    options.target = Renderer::Target::Offscreen;
    // Rounds up: 10 pictures need (10 + 5) / 6 = 2 rows.
    int rows = (pictures + perRow - 1) / perRow;
    options.width = width * std::min(pictures, perRow);
    options.height = height * rows;
    auto renderer = Renderer::open(options);
    if (!renderer) fail("nothing draws here");
    renderer->background = Colour::hex(0x5c3879);

    for (int i = 0; i < pictures; ++i) {
        Object& object = Object::make("puppet");
        object.setAnchor({0, 0});
        object.setPivot({0.5f, 0});
        object.setSize(kind->size * (height * 0.78f / kind->size.y));
        // Positions count upwards from the lower edge, so the first pictures get the highest row.
        // With two rows, picture 0 stands at 420 + 12 = 432.
        int row = rows - 1 - i / perRow;
        object.setAnchoredPosition({(static_cast<float>(i % perRow) + 0.5f) * static_cast<float>(width),
                                    static_cast<float>(row * height + 12)});
        auto& puppet = object.add<Puppet>();
        puppet.setPuppet(words[2]);
        if (puppet.has("idle")) puppet.play("idle", true, 0);
        puppet.advance(0.5);
        puppet.play(words[3], false);
        // Spreads the pictures from the start to the very end of the clip: of 10 pictures over 0.9
        // seconds, number 3 shows 0.3. A single picture shows the start, without a division by
        // zero.
        double time = kind->clip(words[3])->length * i / std::max(1, pictures - 1);
        // Goes in steps of a sixtieth, the last one cut short to end at the wanted time.
        for (double done = 0; done < time; done += 1.0 / 60) puppet.advance(std::min(1.0 / 60, time - done));
    }
    renderer->draw(Scene::current());
    std::ofstream(words[4], std::ios::binary) << renderer->read().png();
}
