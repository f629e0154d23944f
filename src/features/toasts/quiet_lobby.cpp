#include "features/toasts/quiet_lobby.hpp"

#include <algorithm>

#include "base/life/guard.hpp"
#include "common/game/deferred.hpp"
#include "common/game/screens.hpp"
#include "data/live/authority_server.hpp"
#include "engine/scene/scene.hpp"
#include "engine/ui/input_field.hpp"
#include "features/gifts/returning/lobby_tray.hpp"
#include "features/liveops/events/modal_limited_events.hpp"
#include "features/puzzles/panel/shared_puzzle.hpp"
#include "features/social/chat/shared_chat_client.hpp"
#include "features/tutorial/run/tutorial.hpp"
#include "framework/dialogs/modal_confirm1.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/root/start_up.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/context_queue.hpp"
#include "framework/screens/modal_screen_transition.hpp"
#include "framework/screens/waiting_veil.hpp"
#include "lobby/chrome/shared_progression_lobby_menu.hpp"
#include "lobby/observers/main_observers.hpp"
#include "lobby/postgame/queue/post_game_queue.hpp"
#include "net/pipeline/asked_link.hpp"
#include "net/pipeline/keep_reply.hpp"
#include "room/offers/modal_additional_daubs.hpp"

bool isChatOpen() {
    SharedChatClient* chat = SharedChatClient::Singleton();
    return chat && chat->isVisible();
}

// The lobby's menu, until what he has chosen from it is there.
static bool isMenuOpen() {
    auto* menu = Game::inLobby() ? Scene::current().findComponent<SharedProgressionLobbyMenu>() : nullptr;
    return menu && menu->isOpen();
}

// He has taken his tea, or seen a film, and has no dialog before him that says so.
static bool isGiftOnItsWay() {
    return LobbyTray::isOnItsWay() || ServerRequest::IsAsked("VideoAdsWatched");
}

// One that is on its way out counts as closed. The list of events lies below those that it leads to. It outlasts them,
// and is not among the open ones.
static std::vector<Ref<MonoModal>> dialogsThatStay() {
    std::vector<Ref<MonoModal>> open = MonoModal::OpenModals();
    if (auto* events = ModalLimitedEvents::Open()) open.insert(open.begin(), events);
    std::erase_if(open, [](auto& dialog) { return dialog->closing(); });
    return open;
}

static bool hasSomethingOpen(const std::vector<Ref<MonoModal>>& but) {
    auto isNew = [&](auto& dialog) {
        bool below = !but.empty() && dialog.get() == ModalLimitedEvents::Open();
        return !below && std::ranges::count(but, dialog) == 0;
    };
    return isChatOpen() || std::ranges::any_of(dialogsThatStay(), isNew);
}

void whenNothingOpen(const Action& call, const std::vector<Ref<MonoModal>>& but) {
    constexpr double soon = 0.2;
    // What he has asked for, or is about to choose, comes first.
    if (WaitingVeil::isUp() || isMenuOpen() || isGiftOnItsWay())
        return (void)Game::DelayedCallback([=] { whenNothingOpen(call, but); }, soon);
    if (!hasSomethingOpen(but)) return call();
    auto waiting = std::make_shared<std::vector<Connection>>();
    Action again = [=] {
        for (Connection& each : *waiting) each.disconnect();
        Game::WaitOneFrame([=] { whenNothingOpen(call, but); });  // one dialog often opens the next as it closes
    };
    waiting->push_back(MonoModal::OnModalClose->add([again](MonoModal&) { again(); }));
    if (isChatOpen()) waiting->push_back(SharedChatClient::Singleton()->onHidden.add(again));
    if (auto* events = ModalLimitedEvents::Open()) waiting->push_back(events->onClose.add(again));
}

bool isPlayerBusy() {
    return !MonoModal::OpenModals().empty() || ModalLimitedEvents::Open() || isChatOpen() ||
           !Zolvane::Tutorial::Tutorial::Running().empty() || isMenuOpen();
}

// Results lead from tap to tap, up to the offer of the next round. On that alone a toast finds its place. An offer of
// more daubs lies below it, over and out of sight.
static bool isBusyAfterRound() {
    auto* starter = Context::Get<PostGameStarter>();
    PostGameQueue* results = starter ? starter->queue() : nullptr;
    auto isSeen = [](auto& dialog) { return !dynamic_cast<ModalAdditionalDaubs*>(dialog.get()); };
    return results && (!results->ended() || std::ranges::count_if(MonoModal::OpenModals(), isSeen) > 1 ||
                       !Zolvane::Tutorial::Tutorial::Running().empty());
}

bool isLobbyBusy() {
    if (!Game::inLobby()) return isBusyAfterRound();
    bool shelfShows = *MainObservers::PauseOnAwake;  // the story that he has just restored, and then the next
    bool piecesFly = Scene::current().findComponent<SharedPuzzle>() != nullptr;
    return ContextQueue::Running() || shelfShows || piecesFly || WaitingVeil::isUp() || isPlayerBusy();
}

void whenLobbyQuiet(Action call) {
    if (!isLobbyBusy()) return call();
    Game::DelayedCallback([call = std::move(call)] { whenLobbyQuiet(call); }, 1);
}

// A question goes with its answer, which may be what asks the server.
AskedFrom::AskedFrom() : _screen(Game::Context()) {
    _dialogs = dialogsThatStay();
    std::erase_if(_dialogs, [](auto& dialog) { return dynamic_cast<ModalConfirm1*>(dialog.get()); });
}

bool AskedFrom::left() const {
    if (!_dialogs.empty()) return !_dialogs.back() || _dialogs.back()->closing();
    return _screen.assigned() && !_screen;
}

// Or has only gone back to what lay below. Another dialog over his own, such as the question that an earlier account
// has led to, comes first.
bool AskedFrom::stillThere() const {
    if (Game::Context() != _screen.get() || isChatOpen() || isMenuOpen()) return false;
    auto dialogs = dialogsThatStay();
    return dialogs.empty() ? _dialogs.empty() : std::ranges::count(_dialogs, dialogs.back()) > 0;
}

// The lobby's queue may be what waits for a reply.
static bool hasNothingToDo() {
    return (Game::inLobby() || Game::atWelcome()) && !WaitingVeil::isUp() && !isPlayerBusy();
}

void AskedFrom::whenFree(const Action& call) const {
    bool isWaiting = WaitingVeil::isUp() || isGiftOnItsWay();
    if (ModalScreenTransition::isAway() && !isWaiting && (stillThere() || hasNothingToDo())) return call();
    Game::DelayedCallback([*this, call] { whenFree(call); }, 1);
}

ServerRequest::Callback whenFreeToSee(ServerRequest::Callback show) {
    return [show = std::move(show), askedFrom = AskedFrom()](const ServerRequest& reply) {
        askedFrom.whenFree([show, reply = keepReply(reply)] { show(*reply); });
    };
}

void whenFree(const Action& call) {
    AskedFrom().whenFree(call);
}

namespace {
bool writesIn(MonoModal& dialog) {
    auto used = [](InputField* field) { return field == InputField::current() || !field->text().empty(); };
    return std::ranges::any_of(dialog.object().getAllBelow<InputField>(), used);
}

std::string wordsIn(MonoModal& dialog) {
    std::string words;
    for (InputField* field : dialog.object().getAllBelow<InputField>()) words += field->text();
    return words;
}

// What any reply opens. Only what he has surely begun himself since he asked keeps it back: his chat, a dialog in which
// he writes, another screen. AskedFrom waits for all other dialogs, too, but here one may itself wait for the reply.
// Whoever plays here after him is not shown it at all.
class Asked : public AskedFor, public std::enable_shared_from_this<Asked> {
    bool hasGoneOn() const override {
        if (anotherPlays()) return true;
        if (isChatOpen() && !_inChat) return true;
        if (_screen.assigned() && _screen.get() != Game::Context()) return !hasNothingToDo();
        auto dialogs = dialogsThatStay();
        if (dialogs.empty() || std::ranges::count(_dialogs, dialogs.back()) > 0) return false;
        bool isBack = !_sent.empty() && wordsIn(*dialogs.back()) == _sent;  // before what he has written and sent
        return writesIn(*dialogs.back()) && !isBack;
    }
    void whenFree(Action open) override {
        if (anotherPlays()) return;
        _late.push_back(std::move(open));
        if (_late.size() == 1) wait();
    }
    static Text player() { return TabulonAuthorityServer::Singleton().userId(); }
    bool anotherPlays() const { return !_player.empty() && _player != player(); }
    void wait() {
        Game::DelayedCallback([self = shared_from_this()] { self->look(); }, 0.2);
    }
    void look() {
        if (anotherPlays()) return _late.clear();
        if (hasGoneOn() || !ModalScreenTransition::isAway()) return wait();
        for (const Action& open : std::exchange(_late, {})) guard("late reply", open);
    }

    Text _player = player();
    Ref<Context> _screen = Game::Context();
    std::vector<Ref<MonoModal>> _dialogs = dialogsThatStay();
    std::string _sent = _dialogs.empty() ? "" : wordsIn(*_dialogs.back());
    bool _inChat = isChatOpen();
    std::vector<Action> _late;
};

class AskedAnswers : public AskedLink {
    std::shared_ptr<AskedFor> ask() override { return std::make_shared<Asked>(); }
};
const StartUp::Link<AskedLink, AskedAnswers> askedAnswers;
}  // namespace
