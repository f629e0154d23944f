#pragma once

#include "framework/dev/gallery/gallery.hpp"

// Opens a dialog with something to show, for the developer menu and for the test that looks at every dialog. It is
// registered beside the dialog's code, by its key in "prefabs" or, where it has none, by a few words:
//     const DialogSample sample("modal_shop", [] { ModalShop::Make(); });
class DialogSample {
public:
    DialogSample(const char* name, void (*open)());
    static const std::vector<const DialogSample*>& all();

    const char* const name;
    void (*const open)();
};

// A button for each dialog in the table "prefabs". Those that somebody has to tell what to show get something to show.
class GalleryDialogs : public GalleryPart {
    REGISTERED_CLASS
protected:
    void fill() override;
};
