#pragma once

#include "framework/dev/gallery/gallery.hpp"

// A button for each tutorial that the server knows. It closes the developer menu and plays the tutorial on the open
// screen, without asking whether its time has come.
class GalleryTutorials : public GalleryPart {
    REGISTERED_CLASS
protected:
    void fill() override;
};
