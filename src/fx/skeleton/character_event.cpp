#include "fx/skeleton/character_event.hpp"

#include "common/audio/sound_player.hpp"

template <>
const std::vector<Field> ConvertStruct<CharacterEvent>::fields{field("name", &CharacterEvent::name),
                                                               field("particle", &CharacterEvent::particle),
                                                               field("soundEffect", &CharacterEvent::soundEffect)};

void CharacterEvent::play() const {
    if (particle && !particle->playing()) particle->restart();
    if (!soundEffect.empty()) SoundPlayer::PlaySound(soundEffect);
}
