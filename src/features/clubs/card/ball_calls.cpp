#include "features/clubs/card/ball_calls.hpp"

#include "common/audio/voice_player.hpp"
#include "framework/canvas/transform_extensions.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "fx/decor/pops.hpp"

void ClubBalls::say(const CalledBall& ball) {
    VoicePlayer::CallBall("voices", {&ball.letter, 1}, ball.number);
}

// He may have opened a dialog over the card meanwhile.
void ClubBalls::starsExplode(Object& from, int stars) {
    auto* room = from.getAbove<MonoModal>();
    if (room && !room->isOnTop()) return;
    for (int i = 0; i < stars; ++i)
        if (auto* star = SharedStarParticle::Make(&from))
            TransformExtensions::SetCanvasLayer(star->object(), CanvasManager::Layer::TopMost, Placement::KeepWorld);
}
