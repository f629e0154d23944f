#include "fx/skeleton/character_event.hpp"

#include "engine/sound/sound.hpp"

template <>
const std::vector<Field> ConvertStruct<CharacterEvent>::fields{field("name", &CharacterEvent::name),
                                                               field("particle", &CharacterEvent::particle),
                                                               field("soundEffect", &CharacterEvent::soundEffect)};

void CharacterEvent::play() const {
    if (particle && !particle->playing()) particle->restart();
    if (!soundEffect.empty()) Sound::current().play(soundEffect);
}
