/*
 * Drives the game root through queued calls, its start, and switches between two small screens.
 * The fixture writes the templates, then logs scene builds and screen changes as words, so one
 * string shows the order of events. A switch from an open screen builds the scene anew before the
 * next screen opens, which takes frames; the tests let these pass before they read the log.
 */
#include "framework/root/game_root.hpp"

#include "engine/files/files.hpp"
#include "framework/core/ticking_timer.hpp"
#include "framework/root/duplicate_detector.hpp"
#include "framework/screens/context.hpp"
#include "tests/framework/game_test.hpp"

namespace {
struct Gift : IContextData {
    explicit Gift(int n) : coins(n) {}
    int coins;
};

// Keeps its object through scene loads, so each further load brings a second copy for the
// DuplicateDetector beside it to deal with. On its way out it queues calls, which Game has to bear
// even while everything is being taken down.
class Survivor : public Component {
    REGISTERED_CLASS
    void onCreated() override { object().survive(); }
    void onDestroyed() override {  // at the world's end
        Game::WaitOneFrame([] {});
        Game::DelayedCallback([] {}, 1);
    }
};
const ClassInfo Survivor::info("Survivor", &Component::info, makes<Survivor>());

class GameRootTest : public GameTest {
protected:
    // Scenes of a root with two screens, and music that is to stand there once.
    void start(std::function<void(Action)> bootStrap = {}) {
        for (const char* name : {"lobby", "bingo"})
            Files::resources().write("templates/" + std::string(name) + ".json",
                                     R"({"name": ")" + std::string(name) + R"(", "Context": {}})");
        Files::resources().write("templates/scene.json", R"({"name": "scene", "children": [
            {"name": "Game", "Game": {"_contexts": ["lobby", "bingo"], "_initialContext": "lobby"}},
            {"name": "music", "Survivor": {}, "DuplicateDetector": {}}]})");
        // Both listeners have to be in place before the start, or the first load and the first
        // screen would be missed.
        Scene::current().onBuild.add([this](const Text& name) { tell("load-" + name.string()); });
        Game::OnContextChange->add([this](Object*, Object* now) { tell(now->name()); });
        Game::start("scene", std::move(bootStrap));
        frames();
    }
};
}  // namespace

TEST_F(GameRootTest, CallsThatWereQueuedByCallsWaitAFrame) {
    Game::WaitOneFrame([this] {
        tell("a");
        Game::WaitOneFrame([this] { tell("c"); });
        // The throw ends this call alone, so b still runs in the same frame. The call for c was
        // queued while the queue was being worked off and waits for the next one.
        throw GameError("only this call ends");
    });
    Game::WaitOneFrame([this] { tell("b"); });
    EXPECT_EQ(take(), "");
    frames();
    EXPECT_EQ(take(), "a b ");
    frames();
    EXPECT_EQ(take(), "c ");
    Game::DelayedCallback({}, 1);
    EXPECT_THAT(logged, testing::HasSubstr("null callback"));
}

TEST_F(GameRootTest, TheFirstScreenWaitsForTheStart) {
    Action ready;
    start([&](Action go) { ready = go; });
    EXPECT_EQ(take(), "load-Game ");
    EXPECT_EQ(Game::Context(), nullptr);
    ready();
    EXPECT_EQ(take(), "lobby ");
    EXPECT_EQ(Game::CurrentContext(), "lobby");
    // Before the first screen the name is empty; after a failed switch it is "Null", as a later
    // test shows.
    EXPECT_EQ(Game::LastContextChangeInfo().fromContext, "");
}

TEST_F(GameRootTest, TwoRequestsMakeOneSwitchToTheLastOne) {
    start();
    take();
    Game::OnAfterSceneReload->add([this] { tell("after"); });
    // The second request replaces this one, so its callback is never called and the unknown name
    // does no harm.
    Game::loadContext("nowhere", [this] { tell("wrong"); });
    Game::loadContext("bingo", std::make_shared<Gift>(5), [this] {
        tell("then" + std::to_string(Game::Context()->data<Gift>()->coins));
        Game::WaitOneFrame([this] { tell("next"); });
    });
    Game::WaitTillEndOfFrame([this] { tell("endOfFrame"); });
    Game::DelayedCallback([this] { tell("delayed"); }, 0.3);
    frames();
    // The switch is still pending here. This call is dropped with the old scene, while the delayed
    // one above survives, and clearContext does not call off the switch.
    Game::WaitTillEndOfFrame([this] { tell("lapsed"); });
    Game::clearContext();
    EXPECT_EQ(take(), "endOfFrame ");
    frames(5);
    EXPECT_EQ(take(), "load-Game bingo then5 after next delayed ");
    EXPECT_EQ(Game::LastContextChangeInfo().fromContext, "lobby");
}

TEST_F(GameRootTest, AnUnknownScreenLeavesNoneOpen) {
    start();
    Game::loadContext("nowhere", [this] { tell("then"); });
    frames(3);
    EXPECT_EQ(take(), "load-Game lobby load-Game then ");
    EXPECT_EQ(Game::Context(), nullptr);
    EXPECT_THAT(logged, testing::HasSubstr("Cannot find context with name nowhere"));
    Game::loadContext("lobby");  // at once, since nothing has to be unloaded
    frames();
    EXPECT_EQ(take(), "load-Game lobby ");
    EXPECT_EQ(Game::LastContextChangeInfo().fromContext, "Null");
}

TEST_F(GameRootTest, AHundredSwitchesLeaveNothingBehind) {
    start();
    // Each pending callback holds a share of this pointer, so a count of 1 at the end means that
    // all of them have been let go.
    auto alive = std::make_shared<int>();
    size_t objects = 0;
    for (int i = 0; i < 100; ++i) {
        Game::Context()->afterSeconds(60, [alive] {});
        Game::Context()->object().add<Context>().nextFrame([alive] {});
        TickingTimer(Game::Context(), 0.1, [alive] {});
        Game::loadContext(i % 2 ? "lobby" : "bingo", [alive] {});
        frames(4);
        // After two switches the lobby is open again, as it is after the hundredth, so the two
        // object counts compare the same screen.
        if (i == 1) objects = Scene::current().objectCount();
    }
    EXPECT_EQ(Scene::current().objectCount(), objects);
    EXPECT_EQ(alive.use_count(), 1);
    EXPECT_EQ(Scene::current().findComponents<DuplicateDetector>().size(), 1u);
}
