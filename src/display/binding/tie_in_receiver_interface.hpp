#pragma once

#include "base/value/value.hpp"

// Takes a value of any kind from a record that a template shows: a number, a rule, a map.
class ITieInReceiver {
public:
    virtual ~ITieInReceiver() = default;
    virtual void process(const Value& value) = 0;
};
