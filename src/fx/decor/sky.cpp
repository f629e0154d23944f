/*
 * Moves clouds and fireworks across the sky with tweens whose ends start the next step. A cloud
 * goes back and forth between two legs without end, turning its direction after each. A firework
 * goes one way only: it notes its landing place, drops out of sight, rises after a delay, bursts
 * and destroys its object.
 */
#include "fx/decor/sky.hpp"

#include "common/audio/sound_player.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/whim.hpp"
#include "engine/platform/profile.hpp"

const ClassInfo CloudMover::info("CloudMover", &Component::info, makes<CloudMover>(),
                                 {field("_direction", &CloudMover::_direction)});
const ClassInfo FireworkAnimation::info("FireworkAnimation", &Component::info, makes<FireworkAnimation>(),
                                        {field("_delay", &FireworkAnimation::_delay),
                                         field("_xOffset", &FireworkAnimation::_xOffset),
                                         field("_fireworkSfx", &FireworkAnimation::_fireworkSfx),
                                         field("_colour", &FireworkAnimation::_colour)},
                                        {method("fireFirework", &FireworkAnimation::fireFirework),
                                         method("randomizeOffset", &FireworkAnimation::randomizeOffset)});

namespace {
using Direction = CloudMover::MovingDirection;
using FireworkColour = FireworkAnimation::FireworkColour;
const EnumNames<Direction> directionNames("CloudMover.MovingDirection",
                                          {{"Left", Direction::Left}, {"Right", Direction::Right}});
const EnumNames<FireworkColour> colourNames("FireworkAnimation.FireworkColour", {{"Orange", FireworkColour::Orange},
                                                                                 {"Blue", FireworkColour::Blue},
                                                                                 {"Green", FireworkColour::Green}});
}  // namespace

// Clouds

void CloudMover::onStarted() {
    _image = object().get<Image>();
    move();
}

// Only the way to the right takes time: back behind the left edge it jumps, when nothing of it shows any more.
void CloudMover::move() {
    constexpr float beyond = 10;
    if (!_image) return;
    auto screen = static_cast<float>(PlatformProfile::current().width);
    Rect cloud = object().worldRect();
    // Where the cloud's left side must come to: 10 past the right end of the screen, or so far
    // left that its right side is 10 before the start.
    float edge = _direction == Direction::Right ? screen + beyond : -cloud.width - beyond;
    // The share of a screen width still to go sets the time. On a screen of 1000, a cloud with its
    // left side at 510 has 500 left, a share of 0.5, and takes 37.5 to 50 seconds. To the left the
    // share is negative, and max turns it into a time of 0.
    float share = (edge - cloud.x) / screen, target = object().worldPosition().x + edge - cloud.x;
    _tween = tween::moveWorldXTo(object(), target, std::max(0.0, whim().number(75, 100) * share)).snap();
    _tween.onComplete([this] {
        _direction = _direction == Direction::Right ? Direction::Left : Direction::Right;
        move();
    });
}

// Fireworks

void FireworkAnimation::onStarted() {
    _animator = object().get<Animator>();
    constexpr int numbers[] = {2, 0, 1};  // as its animator's rules know the colours
    // The table is read in the order of the enum: Orange sends 2, Blue 0 and Green 1. A new or
    // moved colour needs its entry here.
    if (_animator) _animator->setInteger("colour", numbers[static_cast<size_t>(_colour)]);
    // Must be saved before the next line moves the object; launch steers back to it.
    _landingPos = object().anchoredPosition();
    object().setAnchoredPosition(_landingPos + Vec2{_xOffset, -1500});
    if (_delay != -1) fireFirework(_delay);
}

void FireworkAnimation::fireFirework(double delay) {
    afterSeconds(delay, [this] { launch(); });
}
void FireworkAnimation::randomizeOffset() {
    // Shifts the delay by up to a second either way. Only onStarted reads it, so a later call
    // changes nothing.
    _delay += static_cast<float>(whim().number(-1, 1));
}

void FireworkAnimation::launch() {
    if (!_fireworkSfx.empty()) SoundPlayer::PlaySound(_fireworkSfx, {.volume = 0.5f});
    // Height grows evenly while x starts slowly: at half time half the height is done but only a
    // quarter of the sideways way, so an offset of 200 still has 150 left.
    tween::moveYTo(object(), _landingPos.y, 0.75).ease(Ease::Linear).onComplete([this] { burst(); });
    tween::moveXTo(object(), _landingPos.x, 0.75).ease(Ease::InQuad);
}

void FireworkAnimation::burst() {
    if (_animator) _animator->trigger("firework");
    // Leaves 1.5 seconds for the burst to be seen; after that the object cannot be fired again.
    afterSeconds(1.5, [this] { object().destroy(); });
}
