#pragma once

#include "base/value/text.hpp"

class Object;

// Objects that screens share by a name: "callABall". An object that has ended is no longer found, and its name is free.
namespace ABAnimation {
void PRegister(const Text& name, Object* object);  // replaces the one before
Object* PGet(const Text& name);                    // or none
bool PExists(const Text& name);
Object* PGetOrCreate(const Text& name, const Object& original);  // a copy of it, when the name is free
void PDeregister(const Text& name);
void PDestroy(const Text& name);  // the object too
}  // namespace ABAnimation
