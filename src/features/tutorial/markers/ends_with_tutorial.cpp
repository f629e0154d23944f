#include "features/tutorial/markers/ends_with_tutorial.hpp"

#include "engine/scene/object.hpp"
#include "features/tutorial/run/tutorial.hpp"

void endsWithTutorial(Component& marker) {
    auto running = Zolvane::Tutorial::Tutorial::Running();
    if (running.empty()) return;
    marker.eachFrame([&marker, its = std::weak_ptr(running.back())] {
        auto tutorial = its.lock();
        if (tutorial && tutorial->isPlaying()) return true;
        marker.object().destroy();
        return false;
    });
}
