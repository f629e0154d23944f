#pragma once

#include "framework/dev/gallery/gallery.hpp"

// A button for each dialog in the table "prefabs". Those that somebody has to tell what to show get something to show.
class GalleryDialogs : public GalleryPart {
    REGISTERED_CLASS
protected:
    void fill() override;

private:
    static void open(const Text& key);
};
