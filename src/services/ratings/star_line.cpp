#include "services/ratings/star_line.hpp"

#include "common/audio/sound_player.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/sequence.hpp"
#include "engine/scene/object.hpp"

const ClassInfo StarLine::info("StarLine", &Component::info, makes<StarLine>(), {field("_stars", &StarLine::_stars)});

void StarLine::light(int32_t stars, Action then) {
    constexpr double apart = 0.12, admired = 0.6;
    _lit = std::min(stars, static_cast<int32_t>(_stars.size()));
    Sequence lighting(this);
    for (int32_t i = 0; i < _lit; ++i)
        lighting.insertCall(i * apart, [star = _stars[static_cast<size_t>(i)]] {
            if (!star) return;
            star->child("lit")->setActive(true);
            tween::punchScale(star, {0.25f, 0.25f}, 0.4);
            SoundPlayer::PlaySound("daub-1");
        });
    lighting.insertCall(_lit * apart + admired, then ? std::move(then) : Action([] {}));
}
