#include "fx/flight/reward_flight.hpp"

#include <cmath>

#include "common/audio/sound_player.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/whim.hpp"
#include "framework/core/promise.hpp"
#include "fx/flight/receivers.hpp"
#include "fx/tween/flight_paths.hpp"
#include "fx/tween/named_eases.hpp"

namespace {
constexpr double pop = 0.2, rest = 0.12;
constexpr float goldenAngle = 2.39996f;  // places that never fall into rows

Vec2 placeAround(int index, int count) {
    float radius = std::sqrt((static_cast<float>(index) + 0.5f) / static_cast<float>(count));
    float angle = static_cast<float>(index) * goldenAngle;
    return Vec2{std::cos(angle), std::sin(angle)} * radius;
}

// Around the counter's outer side and up to it from below, so that nothing flies over its number.
Path bow(Vec2 from, Vec2 to) {
    Vec2 way = to - from;
    float aside = std::copysign(0.15f * std::abs(way.y), way.x);
    return Path::bezier(from + Vec2{way.x * 0.6f + aside, way.y * 0.05f}, {to.x + aside, from.y + way.y * 0.5f}, to);
}
}  // namespace

Sequence RewardFlight::start() const {
    AtoBReceiverAnimator* counter = AtoBReceiverAnimator::findReceiver(receiver);
    ScreenPosition to = counter ? ScreenPosition(counter->receiverTransform()) : ScreenPosition(receiver);

    auto land = [counter = Ref(counter), sounds = sounds, onLanding = onLanding](int index) {
        if (counter) counter->bump();
        if (!sounds.empty())
            SoundPlayer::PlaySound(sounds[static_cast<size_t>(index) % sounds.size()], {.volume = 0.7f});
        if (onLanding) onLanding(index + 1);
    };
    Sequence flight;
    for (int i = 0; i < copies; ++i) flight.insert(i * interval, flyOne(i, to, land));
    return flight.call(Promise(onComplete));
}

Sequence RewardFlight::flyOne(int index, const ScreenPosition& to, const std::function<void(int)>& land) const {
    const Easing& soft = AnimationCurveLibrary::GetCurve(AnimationEase::EaseInOut2);
    Vec2 start = from.position(), end = to.position();
    Object& copy = art.make(parent);
    copy.setPivot({0.5f, 0.5f});
    copy.setSize({size, size});
    copy.setScale(0);
    copy.setWorldPosition(start);
    copy.toBack();  // the first one lies on top

    Vec2 place = start + placeAround(index, copies) * (spread * ABAnimation::worldUnit(copy));
    Sequence own;
    return own.append(tween::scaleTo(copy, 1.15f, pop).ease(Ease::OutBack))
        .join(tween::moveWorldTo(copy, place, pop))
        .append(tween::scaleTo(copy, 1, rest))
        .append(tween::moveAlong(copy, bow(place, end), duration).ease(soft))
        .join(tween::scaleTo(copy, 0.6f, duration).ease(Ease::InQuad))
        .call([copy = Airborne(copy), land, index] {
            copy.land();
            land(index);
        });
}
