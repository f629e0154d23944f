#include "features/clubs/card/ball_calls.hpp"

#include "common/audio/voice_player.hpp"
#include "common/localization/localizations.hpp"
#include "engine/motion/whim.hpp"
#include "framework/canvas/transform_extensions.hpp"
#include "fx/decor/pops.hpp"

void ClubBalls::say(const CalledBall& ball) {
    std::string number = std::to_string(ball.number);
    if (Localizations2::MyLanguageCode() == "en") number += whim().integer(1, 3) == 1 ? "-1" : "-2";
    VoicePlayer::PlayLocalizedVoiceFromAssetBundle("voices", std::string(1, ball.letter), 1, 1, true, true, [number] {
        VoicePlayer::PlayLocalizedVoiceFromAssetBundle("voices", number, 1, 1, true);
    });
}

void ClubBalls::starsExplode(Object& from, int stars) {
    for (int i = 0; i < stars; ++i)
        if (auto* star = SharedStarParticle::Make(&from))
            TransformExtensions::SetCanvasLayer(star->object(), CanvasManager::Layer::TopMost, Placement::KeepWorld);
}
