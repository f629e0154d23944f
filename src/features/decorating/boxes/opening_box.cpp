#include "features/decorating/boxes/opening_box.hpp"

#include <cmath>
#include <numbers>

#include "common/audio/sound_player.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/sequence.hpp"
#include "engine/particles/particles.hpp"
#include "fx/flight/flying_art.hpp"

const ClassInfo OpeningBox::info("OpeningBox", &Component::info, makes<OpeningBox>(),
                                 {field("_body", &OpeningBox::_body), field("_closed", &OpeningBox::_closed),
                                  field("_open", &OpeningBox::_open), field("_light", &OpeningBox::_light),
                                  field("_burst", &OpeningBox::_burst), field("_rattle", &OpeningBox::_rattle)});

void OpeningBox::open(const std::vector<SupplyCell>& supplies, const SoundClipPtr& sound) {
    Sequence opening(this);
    _body->setScale({1.15f, 0.8f});
    opening.append(tween::scaleTo(_body, 1, 0.3).ease(Ease::OutBack));
    for (float degrees : {4.f, 8.f})
        opening.call([this] { SoundPlayer::PlaySoundClip(_rattle); })
            .append(tween::punchRotation(_body, degrees, 0.45, 14))
            .wait(0.08);
    opening.append(tween::scaleTo(_body, {1.18f, 0.74f}, 0.22))
        .append(tween::scaleTo(_body, {0.92f, 1.16f}, 0.1))
        .call([=, this] {
            _closed->setActive(false);
            _open->setActive(true);
            _burst->restart();
            if (sound) SoundPlayer::PlaySoundClip(sound);
            throwOut(supplies);
        })
        .append(tween::scaleTo(_body, 1, 0.8).ease(Ease::OutElastic))
        .join(tween::scaleTo(_light, 1, 0.4));
}

void OpeningBox::throwOut(const std::vector<SupplyCell>& supplies) {
    constexpr size_t most = 5;
    constexpr float degreesApart = 36, reach = 390;
    size_t count = std::min(supplies.size(), most);
    for (size_t i = 0; i < count; ++i) {
        Object& supply = FlyingArt(supplies[i].supply->getString("sprite")).make(&object());
        supply.setSize({150, 150});
        supply.setScale(0);
        float degrees = (static_cast<float>(i) - static_cast<float>(count - 1) / 2) * degreesApart;
        float angle = degrees * std::numbers::pi_v<float> / 180;
        Sequence(this)
            .wait(0.09 * static_cast<double>(i))
            .append(tween::moveTo(&supply, Vec2{std::sin(angle), std::cos(angle)} * reach, 0.5).ease(Ease::OutBack))
            .join(tween::scaleTo(&supply, 1, 0.3))
            .join(tween::turnTo(&supply, -degrees / 4, 0.5))
            .joinCall([i] { SoundPlayer::PlaySound("effects/reward-pop-" + std::to_string(i + 1)); });
    }
}
