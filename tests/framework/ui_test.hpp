#pragma once

#include "engine/files/desktop_folder.hpp"
#include "engine/files/files.hpp"
#include "engine/platform/profile.hpp"
#include "framework/canvas/canvas_manager.hpp"
#include "framework/input/event_mediator.hpp"
#include "framework/input/input_manager.hpp"
#include "tests/common/common_test.hpp"
#include "tests/support/robot.hpp"

// A game with its layers, the back key and a table of templates, on a screen of the design's size.
class UiTest : public CommonTest {
protected:
    UiTest() {
        PlatformProfile::current().width = 1920;
        PlatformProfile::current().height = 1080;
        const char* eases = "curves/eases.json";
        Files::resources().write(eases, *DesktopFolder("content/").read(eases));
        buildScene();
        Scene::current().onBuild.add([](const Text&) { buildScene(); });
        prefab("shared/modalBlocker", R"({"anchor": "stretch", "Image": {}, "CanvasGroup": {},
            "Button": {"_givesWay": false}})");
    }
    static void buildScene() {
        Object& game = Object::make("Game");
        game.add<CanvasManager>();
        game.add<InputManager>();
        game.add<EventMediator>();
    }
    // A template that is found by its path and, as a key, in the table.
    void prefab(const std::string& path, const std::string& json) {
        Files::resources().write("templates/test/" + path + ".json", json);
        Map row;
        row.set("key", path);
        row.set("path", path);
        row.set("data", "{\"of\": \"" + path + "\"}");
        _prefabs.set(std::to_string(_prefabs.size() + 1), row);
        TypeSelect::Singleton().register_("prefabs", TypeTable::make("prefabs", _prefabs));
    }

private:
    Map _prefabs;
};
