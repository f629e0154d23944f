#pragma once

#include "base/life/event.hpp"

class MonoModal;

// Goes on, once, when a dialog has closed. When there is none, or when it is closing already, that is at once: so
// nobody is left waiting for a reward that had nothing to show.
void afterClosing(MonoModal* dialog, Action next);

// Goes on, once, as soon as a dialog leaves, so that what opens next comes while this one still sinks.
void whenLeaving(MonoModal& dialog, Action next);
