#pragma once

#include "features/tutorial/byname/members.hpp"

namespace Zolvane::Tutorial {
// What a guide points at, as its file names it.
struct GuideTarget {
    enum class ReferenceType : uint8_t {
        Reference,     // a step before has stored it
        PathString,    // by its name or path in the scene
        HasComponent,  // the object with the so many-th component of a class
        Function,      // what a component's member gives
    };
    enum class Behaviour : uint8_t {
        Forced,    // the player can tap nothing else
        Optional,  // he may do what he likes until he taps it
    };

    ReferenceType referenceType = ReferenceType::PathString;
    MemberType memberType = MemberType::Method;
    Text className, memberName;
    Texts parameters;
    int32_t componentIndex = 0;
    Text referenceKey;
    Text path;  // or a class's name, for HasComponent

    Vec2 offset;
    bool imageFlash = true;
    Behaviour behaviour = Behaviour::Forced;
    bool sendMessages = false;  // presses and drags reach it, too
    bool dimBackground = false;

    // None while it is not there, or does not answer to taps yet.
    Object* find(const Tutorial& tutorial) const;
    std::string words() const;  // for the log

    static std::vector<Field> fieldsWith(const char* pathName, std::vector<Field> more);
};
}  // namespace Zolvane::Tutorial
