// Precompiled for the game and the practice server.

#include "cmake/common/engine.hpp"
#include "engine/draw/image.hpp"
#include "engine/layout/groups.hpp"
#include "engine/motion/sequence.hpp"
#include "engine/motion/tween.hpp"
#include "engine/text/label.hpp"
