/*
 * Runs a dialog that shows either a list of panels or one opened panel. `GalleryPanels` makes a
 * button for each titled template under "dev/"; a tap climbs to the enclosing menu and calls
 * `openPanel`, which hides the list and copies the template into the page, and going back reverses
 * this. `mayOpen` decides both whether the dialog is made and whether objects with `DeveloperOnly`
 * are active.
 */
#include "framework/dev/menu/modal_developer_menu.hpp"

#include "data/user/user.hpp"
#include "engine/template/template_files.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "framework/root/game.hpp"

const ClassInfo ModalDeveloperMenu::info("ModalDeveloperMenu", &MonoModalAnimated::info, makes<ModalDeveloperMenu>(),
                                         {field("_contents", &ModalDeveloperMenu::_contents),
                                          field("_page", &ModalDeveloperMenu::_page),
                                          field("_panel", &ModalDeveloperMenu::_panel)},
                                         {method("back", &ModalDeveloperMenu::processInput)});
const ClassInfo GalleryPanels::info("GalleryPanels", &GalleryPart::info, makes<GalleryPanels>());
const ClassInfo DeveloperOnly::info("DeveloperOnly", &Component::info, makes<DeveloperOnly>(), {},
                                    {method("openMenu", &DeveloperOnly::openMenu)});

namespace {
// While there is no player yet, the answer is no.
bool mayOpen() {
    return Game::Me() && Game::Me()->isDev();
}
}  // namespace

void ModalDeveloperMenu::Make() {
    if (mayOpen()) MonoModal::Make<ModalDeveloperMenu>({}, "modal_developer_menu");
}

void ModalDeveloperMenu::openPanel(const Text& path) {
    auto panel = Template::find(path);
    // Everything is checked before anything changes, so a failed lookup leaves the list on screen
    // instead of an empty page.
    if (!panel || !_panel || !_page || !_contents) return;
    _panel->destroyChildren();
    _contents->setActive(false);
    _page->setActive(true);
    panel->copy(_panel.get());
}

void ModalDeveloperMenu::showContents() {
    if (_panel) _panel->destroyChildren();
    if (_page) _page->setActive(false);
    if (_contents) _contents->setActive(true);
}

// Back takes two steps: from an open panel to the contents, and from the contents out of the
// dialog.
void ModalDeveloperMenu::processInput() {
    _page && _page->activeSelf() ? showContents() : close();
}

void GalleryPanels::fill() {
    for (Text path : TemplateFiles::paths("dev/")) {
        auto panel = Template::find(path);
        // The heading is read from the template's prototype, so no panel has to be copied into the
        // scene just to learn its title.
        Object* heading = panel ? panel->prototype().child("sash/heading") : nullptr;
        Label* title = heading ? heading->get<Label>() : nullptr;
        if (!title || title->text().empty()) continue;  // a part of other panels
        addItem(title->text()).get<Button>()->onTap.add([this, path] {
            if (auto* menu = object().getAbove<ModalDeveloperMenu>()) menu->openPanel(path);
        });
    }
}

// Asked once, at creation: a change in the player's rights does not reach objects that already
// exist.
void DeveloperOnly::onCreated() {
    object().setActive(mayOpen());
}
