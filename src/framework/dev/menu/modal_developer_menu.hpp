#pragma once

#include "framework/dev/gallery/gallery.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

// The developers' menu: a page of contents, and behind each entry a panel on which one part of the game can be tried
// out. Panels are the templates in the folder "dev" that have a heading; a new file there appears by itself.
// Only players whose record says that they are developers can open it.
class ModalDeveloperMenu : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make();

    // A panel, by its template; the back key then returns to the contents.
    void openPanel(const Text& path);
    void showContents();
    void processInput() override;

private:
    Ref<Object> _contents, _page;  // each scrolls by itself
    Ref<Object> _panel;            // below it the open one is shown
};

// A button for each panel.
class GalleryPanels : public GalleryPart {
    REGISTERED_CLASS
protected:
    void fill() override;
};

// On what only developers may see.
class DeveloperOnly : public Component {
    REGISTERED_CLASS
public:
    void openMenu() { ModalDeveloperMenu::Make(); }

private:
    void onCreated() override;
};
