#pragma once

#include "base/life/event.hpp"

class Component;
class Object;

// What a tutorial puts up or switches on by calling a function goes with that tutorial, however it ends.
void whenTutorialEnds(Component& owner, Action call);  // never, when none runs
void endsWithTutorial(Component& marker);              // with its object

// A halo round a button, which is drawn above its neighbours meanwhile.
void highlightForTutorial(Component& owner, Object& button, Object* halo, bool on);
