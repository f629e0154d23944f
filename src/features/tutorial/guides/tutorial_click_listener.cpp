/*
 * Reports taps on its object through `callback`, heard from the button if there is one and from
 * pointer events otherwise.
 */
#include "features/tutorial/guides/tutorial_click_listener.hpp"

#include "common/game/deferred.hpp"
#include "engine/input/pointer_events.hpp"
#include "engine/ui/button.hpp"

namespace Zolvane::Tutorial {
const ClassInfo TutorialClickListener::info("TutorialClickListener", &Component::info, makes<TutorialClickListener>());

void TutorialClickListener::onCreated() {
    if (object().get<Button>()) {
        // This event tells of every button, so the others have to be sorted out.
        Button::onAnyTap().add(this, [this](Button& tapped) {
            if (&tapped.object() == &object()) clicked();
        });
        return;
    }
    auto* events = object().get<PointerEvents>();
    (events ? *events : object().add<PointerEvents>()).on(PointerEvents::Kind::Click).add(this, [this](auto&) {
        clicked();
    });
}

void TutorialClickListener::clicked() {
    // Takes a copy of the callback, as the listener may be destroyed before the next frame.
    Game::WaitOneFrame([call = callback] {
        if (call) call();
    });
}
}  // namespace Zolvane::Tutorial
