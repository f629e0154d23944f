#include "common/localization/mono_text_localized.hpp"
#include "common/templates/template_source.hpp"
#include "data/types/type_select.hpp"
#include "display/connection/device_text.hpp"
#include "engine/layout/layout_element.hpp"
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

namespace {
// What makes an object's looks, and needs nothing but its own fields for it.
bool makesLooks(const Component& component) {
    constexpr int roles = Component::Draws | Component::Groups | Component::Masks | Component::Arranges;
    const ClassInfo* kinds[] = {&Selectable::info, &ScrollView::info,        &LayoutElement::info, &CanvasScaler::info,
                                &SafeArea::info,   &MonoTextLocalized::info, &DeviceText::info};
    return (component.roles() & roles) ||
           std::ranges::any_of(kinds, [&](const ClassInfo* kind) { return component.classInfo()->is(*kind); });
}

class TemplatesJourney : public Journey, public testing::WithParamInterface<const char*> {
protected:
    void SetUp() override { begin({.player = "dev", .language = GetParam()}); }

    void lookAsAuthored(const Template& original) {
        Object& stage = Object::make("stage");
        stage.setActive(false);
        stage.add<CanvasScaler>();
        for (Component* component : original.copy(&stage).getAllBelow<Component>(true))
            if (!makesLooks(*component)) component->destroyNow();
        stage.setActive(true);
        run(0.1);
        Sight sight(Sight::Showing::AsAuthored);
        for (const auto& found : {sight.faultsOfLabels(), sight.faultsOfButtons(), takeErrors()})
            for (const std::string& fault : found) ADD_FAILURE() << original.path().view() << ": " << fault;
        stage.destroyNow();
    }
};
}  // namespace

TEST_P(TemplatesJourney, EveryTemplateLooksRightAsAuthored) {
    Game::clearContext();
    for (Text path : TemplateFiles::paths())
        if (auto found = Template::find(path)) lookAsAuthored(*found);
}

TEST_P(TemplatesJourney, EveryRowOfPrefabsLeadsToATemplate) {
    for (TypeRow& row : TypeSelect::Select("prefabs")) {
        TemplateSource source = row.getRaw("path");
        EXPECT_TRUE(!source.bundle.empty() || Template::find(source.path)) << row.getString("key").view();
    }
}

TEST_P(TemplatesJourney, EveryDialogWithASampleOpens) {
    for (const DialogSample* sample : DialogSample::all()) {
        SCOPED_TRACE(sample->name);
        size_t before = Scene::current().objectCount();
        sample->open();
        waitFor([&] { return Scene::current().objectCount() > before; });
        look(sample->name);
        Game::loadContext(Game::CurrentContext());
        run(1);
        if (dialog()) restart();  // some stay for good
    }
}

TEST_P(TemplatesJourney, EveryPanelOfTheDeveloperMenuOpens) {
    tap("developer");
    ASSERT_TRUE(waitFor([&] { return dialog<ModalDeveloperMenu>(); }));
    Ref<ModalDeveloperMenu> menu = dialog<ModalDeveloperMenu>();
    for (Text path : TemplateFiles::paths("dev/")) {
        ASSERT_TRUE(menu);
        menu->openPanel(path);
        look(path.string(), 0.2);
    }
}

INSTANTIATE_TEST_SUITE_P(In, TemplatesJourney, testing::Values("en", "de"),
                         [](const auto& each) { return std::string(each.param); });
