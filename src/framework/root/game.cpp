#include "framework/root/game.hpp"

#include "base/log/log.hpp"
#include "base/time/clock.hpp"
#include "common/content/pictures.hpp"
#include "common/game/routine_runner.hpp"
#include "engine/scene/scene.hpp"
#include "framework/root/detail/game_state.hpp"
#include "framework/root/game_root.hpp"
#include "framework/screens/context.hpp"

namespace {
PerWorld<GameState> states;

// What lapses with the screen waits on the root. Without one, as in tools and tests, nothing can end it.
Component& screenRunner() {
    GameRoot* root = GameRoot::current();
    return root ? static_cast<Component&>(*root) : RoutineRunner::Make();
}

// However often the old screen says that it may go.
void reload() {
    GameState& state = GameState::current();
    if (!std::exchange(state.switching, false)) return;
    state.loadStart = Clock::current().realTime();
    Scene::current().load("Game");
}
}  // namespace

GameState& GameState::current() {
    return *states;
}

// Calls that are put off

void Game::WaitTillNextFrame(Action call) {
    if (call) screenRunner().nextFrame(std::move(call));
}

void Game::WaitTillEndOfFrame(Action call) {
    if (call) screenRunner().endOfFrame(std::move(call));
}

void Game::LoadImage(const Text& url, std::function<void(std::shared_ptr<const Sprite>)> callback) {
    Helpers::CreatePicture(url, std::move(callback));
}

// Screens

void Game::start(const Text& sceneTemplate, std::function<void(Action ready)> bootStrap) {
    GameState::current().bootStrap = std::move(bootStrap);
    Scene::current().onBuild.add([sceneTemplate](const Text&) {
        if (auto scene = Template::find(sceneTemplate))
            for (Object* object : scene->prototype().liveChildren()) object->copy(nullptr);
    });
    Scene::current().load("Game");
}

void Game::loadContext(const Text& name, Action andThen) {
    loadContext(name, nullptr, std::move(andThen));
}

void Game::loadContext(const Text& name, std::shared_ptr<IContextData> data, Action andThen) {
    GameState& state = GameState::current();
    ::Context* open = Context();
    state.from = open ? open->object().name() : "Null";
    state.to = name;
    state.data = std::move(data);
    state.andThen = std::move(andThen);
    state.switching = true;
    (*OnBeforeSceneReload)();
    if (open)
        open->contextWillUnload(reload);
    else
        reload();
}

void Game::clearContext() {
    if (GameRoot* root = GameRoot::current()) root->clearContext();
}

Context* Game::Context() {
    GameRoot* root = GameRoot::current();
    return root ? root->context() : nullptr;
}

const Game::ContextLoadInfo& Game::LastContextChangeInfo() {
    return GameState::current().lastLoad;
}
