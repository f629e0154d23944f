#include "lobby/postgame/rewards/post_game_chest.hpp"

#include "engine/motion/move.hpp"
#include "engine/particles/particles.hpp"
#include "framework/canvas/canvas_manager.hpp"
#include "fx/skeleton/skeleton_animation_controller.hpp"
#include "fx/tween/sequence_extensions.hpp"

const ClassInfo PostGameChest::info("PostGameChest", &Component::info, makes<PostGameChest>(),
                                    {field("_body", &PostGameChest::_body), field("_closed", &PostGameChest::_closed),
                                     field("_open", &PostGameChest::_open), field("_light", &PostGameChest::_light),
                                     field("_shadow", &PostGameChest::_shadow),
                                     field("_sparks", &PostGameChest::_sparks),
                                     field("_circlePop", &PostGameChest::_circlePop),
                                     field("_chestDropSFX", &PostGameChest::_chestDropSFX),
                                     field("_chestOpenSFX", &PostGameChest::_chestOpenSFX)});

Sequence PostGameChest::drop() {
    if (!_rest) _rest = _body->anchoredPosition();
    _body->setAnchoredPosition(*_rest + Vec2{0, std::max(CanvasManager::SizeDelta().y, 1080.f)});
    _shadow->setScale(0);
    return Sequence(this)
        .append(tween::moveTo(_body, *_rest, 0.35).ease(Ease::InQuad))
        .join(tween::scaleTo(_shadow, 1, 0.35).ease(Ease::InQuad))
        .append(tween::punchScale(_body, {0.14f, -0.18f}, 0.25, 6));
}

Sequence PostGameChest::open() {
    using TweenSequenceExtensions::AppendSound;
    Sequence sequence(this);
    AppendSound(sequence, _chestDropSFX)
        .append(tween::shakeRotation(_body, 0.35, {.strength = {7, 0}, .vibrato = 18, .fade = false}));
    return AppendSound(sequence, _chestOpenSFX).call([this] {
        _closed->setActive(false);
        _open->setActive(true);
        _light->setActive(true);
        tween::scaleTo(_light, 1, 0.3).from(Vec2{});
        _circlePop->playCustom("medium", false);
    });
}

Sequence PostGameChest::pop() {
    return Sequence(this)
        .call([this] { _sparks->restart(); })
        .append(tween::punchScale(_body, {-0.1f, 0.16f}, 0.25, 6));
}
