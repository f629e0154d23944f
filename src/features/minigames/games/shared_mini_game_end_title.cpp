#include "features/minigames/games/shared_mini_game_end_title.hpp"

#include "common/audio/sound_player.hpp"
#include "common/templates/templates.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "fx/decor/rainbow_stage.hpp"

using EndTitle = SharedMiniGameEndTitle;

const ClassInfo EndTitle::info("SharedMiniGameEndTitle", &Component::info, makes<EndTitle>(),
                               {field("_stage", &EndTitle::_stage), field("_crown", &EndTitle::_crown),
                                field("_successSfx", &EndTitle::_successSfx)});

EndTitle* EndTitle::Make() {
    return Helpers::Create<EndTitle>("shared/sharedMiniGameEndTitle");
}

EndTitle* EndTitle::MakeOver(Object& dialog) {
    EndTitle* title = Make();
    if (title) title->object().setParent(&dialog);
    return title;
}

void EndTitle::startSuccessSequence() {
    SoundPlayer::PlaySoundClip(_successSfx);
    tween::fadeTo(object(), 1, 0.3).from(0.f);
    _crown->setScale(0);
    Sequence(this)
        .append(_stage->intro())
        .insert(0.3, _stage->clouds())
        .insert(0.5, tween::scaleTo(_crown, 1, 0.4).ease(Ease::OutBack))
        .insert(0.7, _stage->burst());
    tween::turnTo(_crown, -6, 1).from(6.f).ease(Ease::InOutQuad).loops(-1, Loop::Yoyo);
}
