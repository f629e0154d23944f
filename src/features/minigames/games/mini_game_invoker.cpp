#include "features/minigames/games/mini_game_invoker.hpp"

#include <algorithm>

#include "base/log/log.hpp"
#include "base/value/convert.hpp"
#include "common/game/deferred.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/constants_bingo.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "features/minigames/games/mono_minigame.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/dialogs/refusal.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/lobby_pause.hpp"
#include "framework/screens/waiting_veil.hpp"
#include "net/commands/round/games.hpp"

namespace {
const PerWorld<std::shared_ptr<MiniGameInvoker>> invoker;
const ClassInfo invokerInfo("MiniGameInvoker", nullptr, nullptr, {}, {},
                            {function("PlayMiniGame", &MiniGameInvoker::PlayMiniGame)});

MonoMinigame& openDialog(const Text& name, const List& texts) {
    const ClassInfo* game = ClassInfo::find(name);
    const Method* make = game && game->is(MonoMinigame::info) ? game->function("Make") : nullptr;
    if (!make || make->parameterCount != texts.size()) throw GameError("there is no bonus game " + name.string());
    auto* dialog = ConvertType<MonoMinigame*>::read((*make)(nullptr, texts), nullptr);
    if (!dialog) throw GameError("the bonus game " + name.string() + " did not open");
    return *dialog;
}

Text classNameOf(std::string_view table, int32_t id) {
    TypeRowPtr row = TypeSelect::Select(table, id);
    if (!row) throw GameError("there is no bonus game " + std::to_string(id) + " in " + std::string(table));
    return "Modal" + row->getString("class_name").string();
}

MonoMinigame& openScratchCard(const ServerRequest& deal) {
    int32_t card = Convert::integer32(deal["scratchId"]).value_or(0);
    Text name = classNameOf("scratch_cards", card);
    // The card that was once full of candy keeps its template's name.
    std::string dialogClass = name.string();
    for (size_t at; (at = dialogClass.find("Candy")) != std::string::npos;) dialogClass.replace(at, 5, "Cherry");
    MonoMinigame& dialog = openDialog(dialogClass, {Convert::text(deal["game_type"]), Convert::text(deal["typeIds"]),
                                                    Convert::text(deal["minigame"]), std::to_string(card), name});
    dialog.setScratchId(card);
    return dialog;
}

MonoMinigame& openGame(const ServerRequest& deal) {
    int32_t type = Convert::integer32(deal["game_type"]).value_or(0);
    if (type == Constants::MiniGames::ScratchGameId) return openScratchCard(deal);
    return openDialog(classNameOf("mini_games", type), {Convert::text(deal["game_type"]), Convert::text(deal["payout"]),
                                                        Convert::text(deal["payout_id"])});
}
}  // namespace

class MiniGameInvoker::StateIdle : public StateOf<MiniGameInvoker> {
public:
    void playMiniGame() {
        if (tickets() != 0) return (void)toState<StatePlaying>();
        ModalMessage::Make(StringLocalized(OutOfMiniGamesLocalizationKey));
        toState<StateIdle>();
    }
};

// What the lobby has to show comes first, and he ends it by a tap. What he does not see may itself wait until this is
// over: so it does not wait for ever.
class MiniGameInvoker::StateLoading : public StateOf<MiniGameInvoker> {
    void enter() override {
        constexpr double patience = 10;
        Game::OnContextChange->add(this, [this](Object*, Object*) { toState<StateIdle>(); });
        _stopWaiting =
            WaitingVeil::cover(nullptr, "shared/gameIsDealt");  // else it would open over what he does by then
        Action play = whileHere([this] { toState<StateIdle>()->playMiniGame(); });
        ContextObservers::whenIdle(play);
        Game::DelayedCallback(
            [play, before = MonoModal::OpenModals()] {
                auto isNew = [&](auto& dialog) { return std::ranges::count(before, dialog) == 0; };
                if (std::ranges::none_of(MonoModal::OpenModals(), isNew)) play();
            },
            patience);
    }
    void exit() override { _stopWaiting(); }

    Action _stopWaiting;
};

// From the request until the dialog has closed, or has gone with its screen.
class MiniGameInvoker::StatePlaying : public StateOf<MiniGameInvoker> {
    void enter() override {
        _lobby.emplace();
        Game::OnContextChange->add(this, [this](Object*, Object*) { afterPlay(); });
        _stopWaiting = WaitingVeil::cover(nullptr, "shared/gameIsDealt");  // he has paid for it and cannot walk away
        Server::MiniGameStart(whileHere([this](const ServerRequest& reply) { afterRequest(reply); }));
    }
    void exit() override {
        _lobby.reset();
        _stopWaiting();
    }

    void afterRequest(const ServerRequest& reply) {
        _stopWaiting();
        if (!reply.wasSuccessful()) {
            explainRefusal(reply);
            return afterPlay();
        }
        bool opened = guard("bonus game", [&] {
            MonoMinigame& dialog = openGame(reply);
            if (dialog.closing()) return afterPlay();
            dialog.onClose.add(this, [this] { afterPlay(); });
        });
        if (!opened) afterPlay();
    }

    void afterPlay() { toState<StateIdle>(); }

    std::optional<LobbyPause> _lobby;
    Action _stopWaiting;
};

MiniGameInvoker& MiniGameInvoker::Singleton() {
    if (!*invoker) *invoker = std::make_shared<MiniGameInvoker>();
    return **invoker;
}

MiniGameInvoker::MiniGameInvoker() {
    toState<StateIdle>();
}

int32_t MiniGameInvoker::tickets() {
    return (*Game::Me())["currencies"]->getOrCreate(Constants::Currencies::MinigameId)->getInt("amount");
}

void MiniGameInvoker::playMiniGame() {
    auto* idle = state<StateIdle>();
    if (!idle) return;
    auto* observers = Context::Get<ContextObservers>();
    if (observers && !observers->isIdle()) return (void)toState<StateLoading>();
    idle->playMiniGame();
}

bool MiniGameInvoker::waiting() const {
    return state<StateLoading>() != nullptr;
}

void MiniGameInvoker::whenOver(Action call) {
    if (!state<StatePlaying>()) return call();
    onStateChanged.add(once([call = std::move(call)](State*, State*) { call(); }));
}
