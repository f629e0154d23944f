#pragma once

#include "engine/scene/component.hpp"

// Keeps a single object for each id. It sits on what stands in the scene's file and survives a switch of screens, such
// as the music: the scene that is loaded anew brings a second copy each time.
class DuplicateDetector : public Component {
    REGISTERED_CLASS

private:
    void onCreated() override;

    Text _duplicateID;             // the object's name when left empty
    bool _removeOriginal = false;  // the newcomer stays
};
