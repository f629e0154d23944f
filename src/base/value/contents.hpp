#pragma once

#include "base/value/value.hpp"

// The list or map that a value holds: the same one, not a copy. Of anything else it is a new and empty one.
inline List listIn(const Value& value) {
    return value.ifList() ? *value.ifList() : List();
}
inline Map mapIn(const Value& value) {
    return value.ifMap() ? *value.ifMap() : Map();
}
