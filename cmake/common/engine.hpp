// Precompiled for the engine.

#include "cmake/common/base.hpp"

#include "base/life/callback.hpp"
#include "base/life/event.hpp"
#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "base/registry/class_info.hpp"
#include "base/registry/convert_geometry.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "engine/scene/object.hpp"
