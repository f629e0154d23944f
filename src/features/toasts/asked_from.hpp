#pragma once

#include "base/life/event.hpp"
#include "base/life/tracked.hpp"

class Context;
class MonoModal;

// Where the player was when something began that may answer late, such as an account. Who has left that place, or has
// opened something over it, plays on: what changes his screen waits until he is back there, or is in the lobby, or
// still at the welcome, and has nothing before him.
class AskedFrom {
public:
    AskedFrom();

    void whenFree(const Action& call) const;

private:
    bool stillThere() const;

    Ref<Context> _screen;
    Ref<MonoModal> _dialog;
};
