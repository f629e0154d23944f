#include "features/tutorial/markers/ends_with_tutorial.hpp"

#include "engine/scene/object.hpp"
#include "features/tutorial/run/tutorial.hpp"
#include "framework/canvas/bring_forward.hpp"

void whenTutorialEnds(Component& owner, Action call) {
    auto running = Zolvane::Tutorial::Tutorial::Running();
    if (running.empty()) return;
    owner.eachFrame([its = std::weak_ptr(running.back()), call = std::move(call)] {
        auto tutorial = its.lock();
        if (tutorial && tutorial->isPlaying()) return true;
        call();
        return false;
    });
}

void endsWithTutorial(Component& marker) {
    whenTutorialEnds(marker, [&marker] { marker.object().destroy(); });
}

void highlightForTutorial(Component& owner, Object& button, Object* halo, bool on) {
    if (halo) {
        halo->setActive(on);
        halo->toBack();
    }
    Helpers::bringForward(button, on);
    if (!on) return;
    whenTutorialEnds(owner, [&owner, button = Ref<Object>(&button), halo = Ref<Object>(halo)] {
        if (button) highlightForTutorial(owner, *button, halo.get(), false);
    });
}
