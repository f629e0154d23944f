/*
 * Gives tutorial tests a player, a server and a canvas, and short ways to write a tutorial and see
 * what it did. The constructor sets up the user's tables, the canvas, the empty table of tutorials
 * and the template for blockers, which must be there before a tutorial is made. A test calls
 * tutorial() with its steps as JSON, plays the result, and reads endings told by tellsEnd() beside
 * running() and blockers(). Tests that need a tutorial started from the scene use player()
 * instead.
 */
#pragma once

#include "engine/files/files.hpp"
#include "engine/platform/profile.hpp"
#include "engine/template/template.hpp"
#include "engine/ui/button.hpp"
#include "features/tutorial/run/tutorial_player.hpp"
#include "features/tutorial/run/tutorial_triggers.hpp"
#include "features/tutorial/steps/shared_tutorial_block.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/input/event_mediator.hpp"
#include "services/ads/ad_player.hpp"
#include "tests/net/server_test.hpp"
#include "tests/support/robot.hpp"

// True when row 4 of currencies, the one stars() returns, has an amount of at least 3. The
// backslashes are part of the text, because the rule is put inside a JSON string.
inline constexpr const char* hasThreeStars =
    R"([{\"type\":\"cell\",\"rowSet\":\"currencies\",\"rowKey\":\"4\",\"column\":\"amount\",\"operator\":\">=\",\"target\":3}])";

// Tutorials from files that a test writes, on a server that agrees to everything.
class TutorialTest : public ServerTest {
protected:
    using Tutorial = Zolvane::Tutorial::Tutorial;
    using TutorialPtr = Zolvane::Tutorial::TutorialPtr;
    using SharedTutorialBlock = Zolvane::Tutorial::SharedTutorialBlock;

    TutorialTest() {
        auto& server = TabulonAuthorityServer::Singleton();
        server.addDef("user",
                      *read(R"({"users":[],"personal":[],"currencies":["type"],"tutorials":["key_name"]})").ifMap());
        Game::setMe(server.get<User>("7"));
        // Tests count and read the posts one by one, so requests must not be gathered into one.
        Config::setBatchServerRequests(false);
        Object::make("Game").add<CanvasManager>();
        TypeSelect::Singleton().register_("tutorials", TypeTable::make("tutorials"));
        Files::resources().write("templates/test/shared/sharedTutorialBlock.json",
                                 R"({"name": "block", "anchor": "stretch", "Image": {}, "SharedTutorialBlock": {}})");
    }

    // A file and its row.
    TutorialPtr tutorial(const std::string& name, const std::string& steps, const Map& columns = {}) {
        Files::resources().write("tutorials/" + name + ".json", R"({"steps": [)" + steps + "]}");
        Map row{{"id", ++_rows}, {"key_name", name}, {"asset_name", name},
                {"active", 1},   {"max_starts", -1}, {"req_ml", "1"}};
        // Set after the defaults, so a test's own columns win, even over key_name and asset_name.
        for (auto& [column, value] : columns) row.set(column, value);
        TypeSelect::Singleton().append("tutorials", {{std::to_string(_rows), row}});
        return Helpers::TutorialCreate(name);
    }
    Tutorial::Done tellsEnd() {
        return [this](bool success) { tell(success ? "done" : "refused"); };
    }
    // fields follow the tutorial's path within the same object and have to begin with a comma.
    static Object& player(const std::string& name, const std::string& fields = "") {
        return Template::read(
                   "p", R"({"name": "p", "TutorialPlayer": {"tutorial": "tutorials/)" + name + "\"" + fields + "}}")
            ->copy();
    }
    static std::string running() {
        std::string names;
        for (auto& each : Tutorial::Running()) names += each->name().string() + " ";
        return names;
    }
    static size_t blockers() { return Scene::current().root().getAllBelow<SharedTutorialBlock>(true).size(); }
    static TabulonRowPtr stars() { return (*Game::Me())["currencies"]->getOrCreate(4); }
    // Releasing a hold that nobody has is an error line.
    bool backKeyWasHeld() {
        // Asking gives up one hold and empties the log, so a test has to look at the log first.
        EventMediator::EscapeEventResume();
        return std::exchange(logged, {}).empty();
    }

    // mark passes by itself. forever stays the current step until the test ends the tutorial or a
    // jump leaves it.
    const std::string mark = R"({"kind": "TrackingStep"})", forever = R"({"kind": "EventConditional"})";

private:
    int _rows = 0;
};
