#include "framework/root/game_root.hpp"

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "base/time/clock.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/logging.hpp"
#include "engine/scene/scene.hpp"
#include "engine/services/insight/crashes.hpp"
#include "engine/template/template_files.hpp"
#include "framework/root/detail/game_state.hpp"
#include "framework/screens/context.hpp"

const ClassInfo GameRoot::info("Game", &Component::info, makes<GameRoot>(),
                               {field("_contexts", &GameRoot::_contexts),
                                field("_contextFolder", &GameRoot::_contextFolder),
                                field("_initialContext", &GameRoot::_initialContext)});

namespace {
PerWorld<Ref<GameRoot>> newest;
}

GameRoot* GameRoot::current() {
    return newest->get();
}

void GameRoot::onCreated() {
    *newest = this;
    ++GameState::current().roots;
    if (!_contextFolder.empty())
        for (const std::string& path : TemplateFiles::paths(_contextFolder.string() + "/"))
            _contexts.emplace_back(path);
    for (const TemplateRef& screen : _contexts) {
        auto found = screen.get();  // a missing file has been logged
        if (found && !_byName.emplace(found->prototype().name(), found).second)
            Log::error("two screens are called " + found->prototype().name().string());
    }
}

void GameRoot::onStarted() {
    GameState& state = GameState::current();
    if (state.roots == 1) {
        Action go = whileAlive(this, [this] { ready(); });
        return state.bootStrap ? state.bootStrap(go) : go();
    }
    state.switching = false;
    ready();
    if (!state.andThen) return;
    Game::WaitOneFrame([] {
        if (Action andThen = std::exchange(GameState::current().andThen, {})) guard("after the switch", andThen);
        (*Game::OnAfterSceneReload)();
    });
}

void GameRoot::ready() {
    GameState& state = GameState::current();
    Helpers::Log("Bootstrap Completed!");
    if (_contexts.empty()) return Log::error("NO CONTEXTS HAVE BEEN CONFIGURED!");
    Text next = state.roots == 1 ? _initialContext : state.to;
    Helpers::Log("Going to context: " + next.string());
    toContext(next);
    Helpers::Log("Done Context Swap");
}

Context* GameRoot::toContext(const Text& name) {
    GameState& state = GameState::current();
    if (state.loadStart < 0) state.loadStart = Clock::current().realTime();
    Ref<Context> old = _context;
    Object* oldObject = old ? &old->object() : nullptr;
    clearContext();

    auto found = _byName.find(name);
    if (found == _byName.end() || !found->second->prototype().get<Context>()) {
        Log::error("Error loading context: Cannot find context with name " + name.string());
        constexpr std::string_view lobby = Constants::General::LobbyContext;  // better than no screen at all
        return name != lobby && has(lobby) ? toContext(lobby) : nullptr;
    }
    Context* opened = found->second->prototype().copy(&object(), name).get<Context>();
    _context = opened;
    Game::setCurrentContext(name);

    state.lastLoad = {state.from, name, static_cast<float>(Clock::current().realTime() - state.loadStart)};
    state.loadStart = -1;
    opened->SetContextData(std::exchange(state.data, nullptr));
    (*Game::OnContextChange)(oldObject, &opened->object());
    CrashService::setKey("Context", name);
    return opened;
}

void GameRoot::clearContext() {
    if (_context) _context->object().destroy();
    _context = nullptr;
}
