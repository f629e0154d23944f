#pragma once

#include "base/life/event.hpp"
#include "engine/scene/object.hpp"

namespace Zolvane::Tutorial {
// Tells of each tap on its object, one frame later: whatever the tap does has happened by then, even if that was the
// object's end.
class TutorialClickListener : public Component {
    REGISTERED_CLASS
public:
    Action callback;

private:
    void onCreated() override;
    void clicked();
};
}  // namespace Zolvane::Tutorial
