/*
 * Checks the templates and dialogs of the game in several languages. Templates are copied one by
 * one to a bare stage, stripped of behaviour and examined with Sight as they were authored, both
 * the loose ones and those inside the built packs. Other tests ask whether the rows of "prefabs"
 * lead to a template, and open the dialogs and the panels of the developer menu in the running
 * game. Faults of looks are added without stopping, so that one run names them all.
 */
#include "common/localization/mono_text_localized.hpp"
#include "common/templates/template_source.hpp"
#include "data/types/type_select.hpp"
#include "display/connection/device_text.hpp"
#include "engine/files/desktop_folder.hpp"
#include "engine/files/file_name.hpp"
#include "engine/files/files.hpp"
#include "engine/layout/layout_element.hpp"
#include "engine/packs/pack_art.hpp"
#include "engine/template/template.hpp"
#include "engine/template/template_files.hpp"
#include "engine/ui/canvas.hpp"
#include "engine/ui/scroll_view.hpp"
#include "engine/ui/selectable.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/dev/menu/modal_developer_menu.hpp"
#include "framework/root/game.hpp"
#include "tests/journeys/support/journey.hpp"
#include "tests/journeys/support/sight.hpp"
#include "tests/support/folders.hpp"

namespace {
// What makes an object's looks, and needs nothing but its own fields for it.
bool makesLooks(const Component& component) {
    // One shared role is enough. The classes listed after it have to be kept as well, though their
    // roles alone may not tell so.
    constexpr int roles = Component::Draws | Component::Groups | Component::Masks | Component::Arranges;
    const ClassInfo* kinds[] = {&Selectable::info, &ScrollView::info,        &LayoutElement::info, &CanvasScaler::info,
                                &SafeArea::info,   &MonoTextLocalized::info, &DeviceText::info};
    return (component.roles() & roles) ||
           std::ranges::any_of(kinds, [&](const ClassInfo* kind) { return component.classInfo()->is(*kind); });
}

// Packs read from it for as long as the program runs.
Folder& builtPacks() {
    static DesktopFolder folder(packsFolder);
    return folder;
}

std::shared_ptr<const ContentPack> openPack(std::string_view name) {
    // The reason for a failure is dropped here, so callers have to test the pointer.
    std::string error;
    return ContentPack::open(builtPacks(), std::string(name) + ".pack", error);
}

class TemplatesJourney : public Journey, public testing::WithParamInterface<const char*> {
protected:
    void SetUp() override { begin({.player = "dev", .language = GetParam()}); }

    void lookAsAuthored(const Template& original) {
        Object& stage = Object::make("stage");
        // The stage sleeps until the behaviour has been removed, so that no component starts that
        // would need a running game or data.
        stage.setActive(false);
        stage.add<CanvasScaler>();
        for (Component* component : original.copy(&stage).getAllBelow<Component>(true))
            if (!makesLooks(*component)) component->destroyNow();
        stage.setActive(true);
        run(0.1);
        Sight sight(Sight::Showing::AsAuthored);
        // Errors logged while the copy ran are taken along, so they are reported under the
        // template that caused them.
        for (const auto& found : {sight.faultsOfLabels(), sight.faultsOfButtons(), takeErrors()})
            for (const std::string& fault : found) ADD_FAILURE() << original.path().view() << ": " << fault;
        // Buttons are searched in the whole scene, so a stage left standing would have its faults
        // counted against the next template.
        stage.destroyNow();
    }
};

class LabelsJourney : public TemplatesJourney {};  // whose texts are longer in one language than in another

constexpr int parts = 4;

class DialogsJourney : public Journey, public testing::WithParamInterface<std::tuple<const char*, int>> {
public:
    // Parts count from 0 but are named from 1: "en" with part 0 becomes "en1".
    static std::string nameOf(const testing::TestParamInfo<ParamType>& each) {
        auto [language, part] = each.param;
        return language + std::to_string(part + 1);
    }
};
}  // namespace

TEST_P(LabelsJourney, EveryTemplateLooksRightAsAuthored) {
    // Clears the running screen away first, since its buttons would otherwise be examined together
    // with each template.
    Game::clearContext();
    for (Text path : TemplateFiles::paths())
        if (auto found = Template::find(path)) lookAsAuthored(*found);

    for (const std::string& name : builtPacks().list()) {
        if (FileName::type(name) != "pack") continue;
        auto pack = openPack(FileName::stem(name));
        ASSERT_TRUE(pack) << name;
        // The art goes in before the pack's templates are copied, because their images look for
        // it.
        addPackArt(pack);
        for (const PackArchive::File& file : pack->files()) {
            if (!file.path.starts_with("templates/")) continue;
            std::string json = pack->read(FileName::stem(file.path), "json").value_or("");
            // The name of the pack goes into the path, so that a fault tells which pack it comes
            // from.
            if (auto found = Template::read(name + ", " + file.path, json)) lookAsAuthored(*found);
        }
    }
}

TEST_P(TemplatesJourney, EveryRowOfPrefabsLeadsToATemplate) {
    for (TypeRow& row : TypeSelect::Select("prefabs")) {
        TemplateSource source = row.getRaw("path");
        // A source that names a bundle is looked up in that pack, the others among the loose
        // templates.
        auto pack = source.bundle.empty() ? nullptr : openPack(source.bundle);
        bool there = pack ? pack->has(FileName::stem(source.path), "json") : Template::find(source.path) != nullptr;
        EXPECT_TRUE(there) << row.getString("key").view();
    }
}

// In parts, which can run side by side.
TEST_P(DialogsJourney, EveryDialogOpens) {
    auto [language, part] = GetParam();
    begin({.player = "dev", .language = language});
    std::vector<DialogSample::Opener> all = DialogSample::openers();
    // Each part takes every fourth dialog: part 1 opens 1, 5, 9 and so on. Together the parts open
    // each one once, also when the number doesn't divide by four.
    for (size_t i = static_cast<size_t>(part); i < all.size(); i += parts) {
        const DialogSample::Opener& each = all[i];
        SCOPED_TRACE(each.name.string() + ": a dialog that needs data wants a DialogSample");
        // The dialogs share no sign of being open that could be waited for here, so a growing
        // number of objects has to do.
        size_t before = Scene::current().objectCount();
        each.open();
        waitFor([&] { return Scene::current().objectCount() > before; });
        look(each.name.string());
        // Loading the same context again clears the dialog away before the next one opens.
        Game::loadContext(Game::CurrentContext());
        run(1);
        if (dialog()) restart();  // some stay for good
    }
}

TEST_P(TemplatesJourney, EveryPanelOfTheDeveloperMenuOpens) {
    tap("developer");
    ASSERT_TRUE(waitFor([&] { return dialog<ModalDeveloperMenu>(); }));
    // A Ref notices when a panel has closed the menu, so the assertion in the loop fails instead
    // of a dead pointer being used.
    Ref<ModalDeveloperMenu> menu = dialog<ModalDeveloperMenu>();
    for (Text path : TemplateFiles::paths("dev/")) {
        ASSERT_TRUE(menu);
        menu->openPanel(path);
        look(path.string(), 0.2);
    }
}

INSTANTIATE_TEST_SUITE_P(In, TemplatesJourney, testing::Values("en", "de"),
                         [](const auto& each) { return std::string(each.param); });
INSTANTIATE_TEST_SUITE_P(In, LabelsJourney, testing::Values("en", "de", "fr", "es", "it"),
                         [](const auto& each) { return std::string(each.param); });
// Two languages times four parts make eight tests.
INSTANTIATE_TEST_SUITE_P(In, DialogsJourney, testing::Combine(testing::Values("en", "de"), testing::Range(0, parts)),
                         DialogsJourney::nameOf);
