#pragma once

class Component;

// What a tutorial puts up by calling a function goes with that tutorial, however it ends.
void endsWithTutorial(Component& marker);
