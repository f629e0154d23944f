#pragma once

#include "framework/dev/gallery/gallery.hpp"

// Opens a dialog with something to show, for the developer menu and for the test that looks at every dialog. It is
// registered beside the dialog's code, by its key in "prefabs" or, where it has none, by a few words:
//     const DialogSample sample("modal_shop", [] { ModalShop::Make(); });
// A dialog without a sample is opened by its key alone. One that cannot stand by itself says so with `nullptr`.
// One sample stands for all keys that begin alike when its name ends in a star: "room_*".
class DialogSample {
public:
    DialogSample(const char* name, void (*open)());

    struct Opener {
        Text name;
        Action open;
    };
    // For all dialogs in "prefabs" that can stand by themselves, and all other samples; in the order of their names.
    static std::vector<Opener> openers();
};

// A button for each of them.
class GalleryDialogs : public GalleryPart {
    REGISTERED_CLASS
protected:
    void fill() override;
};
