/*
 * Fills the table of driver functions, in `load` with those that are looked up, in `idle` with
 * ones that do nothing; both go through GL_FUNCTIONS, so neither misses a name.
 */
#include "engine/draw/driver/gl.hpp"

namespace {
template <class R, class... A>
void makeIdle(R (*&function)(A...)) {
    function = [](A...) { return R(); };
}
}  // namespace

Gl Gl::idle() {
    Gl gl;
#define GL_IDLE(name) makeIdle(gl.name);
    GL_FUNCTIONS(GL_IDLE)
#undef GL_IDLE
    return gl;
}

bool Gl::load(void* (*find)(const char* name)) {
#define GL_FIND(name)                                          \
    name = reinterpret_cast<decltype(name)>(find("gl" #name)); \
    if (!name) return false;
    GL_FUNCTIONS(GL_FIND)
#undef GL_FIND
    return true;
}
