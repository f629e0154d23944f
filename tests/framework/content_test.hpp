#pragma once

#include "engine/files/desktop_folder.hpp"
#include "engine/files/files.hpp"
#include "engine/platform/profile.hpp"
#include "engine/text/label.hpp"
#include "framework/canvas/canvas_manager.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/input/event_mediator.hpp"
#include "framework/input/input_manager.hpp"
#include "tests/net/server_test.hpp"
#include "tests/support/robot.hpp"

// The game's own dialogs, used as a player uses them, with a server that answers as the test wants.
class ContentTest : public ServerTest {
protected:
    explicit ContentTest(std::initializer_list<std::pair<const char*, const char*>> templates) {
        Files::useResources(std::make_unique<DesktopFolder>("content/"));
        PlatformProfile::current().width = 1920;
        PlatformProfile::current().height = 1080;
        Object& game = Object::make("Game");
        game.add<CanvasManager>();
        game.add<InputManager>();
        game.add<EventMediator>();
        Map rows;
        for (auto& [key, path] : templates)
            rows.set(key, Map{{"id", static_cast<int64_t>(rows.size() + 1)}, {"key", key}, {"path", path}});
        TypeSelect::Singleton().register_("prefabs", TypeTable::make("prefabs", rows));
    }
    void settings(const char* rows) { TypeSelect::Singleton().append("settings", *read(rows).ifMap()); }

    static std::string text(const char* path) {
        Object* found = Scene::current().find(path);
        auto* label = found ? found->get<Label>() : nullptr;
        return label ? label->text().string() : "none";
    }
    // The newest dialog, if it is of this kind and not on its way out.
    template <class T>
    static T* open() {
        auto all = MonoModal::OpenModals();
        T* newest = all.empty() ? nullptr : dynamic_cast<T*>(all.back().get());
        return newest && !newest->closing() ? newest : nullptr;
    }
    Robot robot;
};
