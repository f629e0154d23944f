#pragma once

#include "base/life/callback.hpp"
#include "base/value/value.hpp"

namespace Zolvane::Tutorial {
class Dialog;
class Tutorial;

// Whatever shows the lines of a `Dialog` step: one of its template's components is one.
class ITutorialDialog {
public:
    virtual ~ITutorialDialog() = default;

    // Shows one line, already in the player's language, and calls back when it stands there. `speaker` is a row of
    // "tutorial_speakers", or "default"; `dict` is what the step and its tutorial's row say beside the text. Without a
    // step there is neither `parent` nor `dialog`.
    virtual void play(const Text& speaker, const Text& text, Action callback, const Map& dict, Tutorial* parent,
                      Dialog* dialog) = 0;
    virtual void clear() = 0;  // takes it away
};
}  // namespace Zolvane::Tutorial
