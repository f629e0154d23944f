#pragma once

#include "engine/particles/particles.hpp"

// What happens at a named moment within a puppet's clips, such as "land".
struct CharacterEvent {
    Text name;
    Ref<Particles> particle;
    Text soundEffect;

    void play() const;
};

template <>
const std::vector<Field> ConvertStruct<CharacterEvent>::fields;
template <>
struct ConvertType<CharacterEvent> : ConvertStruct<CharacterEvent> {};
