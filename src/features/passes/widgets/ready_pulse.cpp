/*
 * Makes the frame of a claimable reward pulse, and places and scales the things that share one
 * reward tile.
 */
#include "features/passes/widgets/ready_pulse.hpp"

#include "engine/motion/move.hpp"
#include "engine/motion/tweens.hpp"
#include "engine/scene/object.hpp"

void ReadyPulse::start(Object* frame, float scale, double seconds) {
    // Ending an earlier pulse also sets the scale back to 1, so the new one swings between 1 and
    // `scale` however often it is started.
    stop(frame);
    tween::scaleTo(frame, scale, seconds).ease(Ease::Linear).loops(-1, Loop::Yoyo);
}

void ReadyPulse::stop(Object* frame) {
    if (!frame) return;
    Tweens::current().kill(frame);
    frame->setScale(1);
}

const ClassInfo PrizeTile::info("PrizeTile", &LayoutControl::info, makes<PrizeTile>());

void PrizeTile::arrange(Axis axis) {
    // The other pass sets both coordinates, so this one has nothing left to do.
    if (axis == Axis::Up) return;
    const std::vector<Object*>& things = object().liveChildren();
    Vec2 room = object().size();
    size_t above = things.size() > 2 ? 1 : 0, inRow = things.size() - above;
    // Three things in a room of 100 by 100: the first stands at (0, 22) with scale 0.64, the
    // others get a width of 50 each and stand at (-25, -27) and (25, -27) with scale 0.52. Two
    // things stand at x -25 and 25 with scale 0.6.
    for (size_t i = 0; i < things.size(); ++i) {
        float width = room.x / static_cast<float>(inRow), place = static_cast<float>(i) - static_cast<float>(above);
        float scale = i < above            ? 0.64f
                      : things.size() == 1 ? 1
                                           : std::min(above ? 0.52f : 0.64f, 1.2f * width / room.x);
        things[i]->setScale(scale);
        things[i]->setAnchoredPosition(i < above
                                           ? Vec2{0, room.y * 0.22f}
                                           : Vec2{(place + 0.5f) * width - room.x / 2, above ? -room.y * 0.27f : 0});
    }
}
