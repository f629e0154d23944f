#include "features/tutorial/run/tutorial.hpp"

#include <algorithm>

#include "base/life/callback.hpp"
#include "base/text/characters.hpp"
#include "base/text/strings.hpp"
#include "bingo/flow/bingo_state.hpp"
#include "common/analytics/marketing.hpp"
#include "common/game/screens.hpp"
#include "common/settings/logging.hpp"
#include "data/user/my_rows.hpp"
#include "data/user/user.hpp"
#include "engine/input/pointers.hpp"
#include "features/tutorial/run/tutorial_step.hpp"
#include "features/tutorial/run/tutorial_triggers.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/input/event_mediator.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/waiting_veil.hpp"
#include "net/commands/progress/tutorials.hpp"
#include "services/ads/ad_player.hpp"

namespace Zolvane::Tutorial {
namespace {
PerWorld<std::vector<TutorialPtr>> runningTutorials;

// Those above all others tell of something that has nothing to do with the place: a lost connection, maintenance.
Ref<MonoModal> newestDialog() {
    std::vector<Ref<MonoModal>> open = MonoModal::OpenModals();
    std::erase_if(open, [](auto& each) { return each->closing() || each->layer() > CanvasManager::Layer::Modal; });
    return open.empty() ? nullptr : open.back();
}
}  // namespace

VariantName::VariantName(std::string_view name) : base(name) {
    size_t at = name.rfind("_v");
    if (at == name.npos) return;
    std::string_view digits = name.substr(at + 2);
    if (digits.empty() || digits.find_first_not_of("0123456789") != digits.npos) return;
    base = name.substr(0, at);
    variant = Convert::integer32(digits).value_or(-1);
}

Tutorial::Tutorial(Text name, std::vector<std::unique_ptr<TutorialStep>> steps)
    : _name(Strings::replace(Strings::replace(name, "(clone)", ""), "(Clone)", "")), _steps(std::move(steps)) {}

Tutorial::~Tutorial() = default;

std::vector<TutorialPtr> Tutorial::Running() {
    return *runningTutorials;
}

void Tutorial::play(Done onComplete, Start logStart, FindBy useKey) {
    TutorialPtr self = shared_from_this();
    forceKill();
    Helpers::Log("Starting Tutorial (" + logName() + ")");
    _useKey = useKey;
    _onComplete = std::move(onComplete);
    _run = std::make_unique<Tracked>();
    _place = newestDialog();
    _ledOn = false;
    runningTutorials->push_back(self);
    Game::OnContextChange->add(_run.get(), [this](Object*, Object*) { onScreenChange(); });
    logStart == Start::Logged ? startRequest() : startTutorial();
}

void Tutorial::startRequest() {
    TypeRowPtr row = tutorialTypeRow();
    if (!row || row->getInt("active") == 0) {
        Helpers::Log("Tutorial with the name " + Strings::replace(_name, " ", "_") +
                     "doesn't exist, or its not active");
        return finish(false);
    }
    if (!mayStart(*row)) return finish(false);
    auto answered = whileAlive(_run.get(), [this](const ServerRequest& reply) {
        reply.wasSuccessful() && !wasLeft() ? startTutorial() : finish(false);
    });
    // He would open something else while nothing comes, or have an empty screen before him: that of the greeting, or
    // the one between a round's results and the next round. Only a round itself goes on.
    auto* round = Context::Get<BingoState>();
    bool waits = Game::inLobby() || Game::atWelcome() || (round && round->afterGame());
    Action stopWaiting = waits ? WaitingVeil::cover(_place ? &_place->object() : nullptr) : [] {};
    ServerBase::TutorialStart(row->getString("asset_name"), "", [=](const ServerRequest& reply) mutable {
        stopWaiting();
        answered(reply);
    });
}

bool Tutorial::wasLeft() const {
    Ref<MonoModal> newest = newestDialog();
    bool counts = !_ledOn || dynamic_cast<ModalMessage*>(newest.get());
    return counts && _goesAlongTo.empty() && newest != _place;
}

// A screen that fills itself anew asks for its lesson again. Two of them would wait for the same tap.
bool Tutorial::mayStart(TypeRow& row) const {
    auto isTwin = [this](const TutorialPtr& other) { return other.get() != this && other->name() == _name; };
    if (std::ranges::any_of(*runningTutorials, isTwin)) return false;
    TabulonRowSet* met = Game::MyRows("tutorials");
    if (!met) return false;
    TabulonRowPtr mine = met->getOrCreate(row.getString("key_name"));
    int32_t most = row.getInt("max_starts");
    if (mine->getInt("seen") > 0 || (most > 0 && mine->getInt("starts") >= most)) return false;
    return row.getZML("req_ml")->canAfford();
}

void Tutorial::startTutorial() {
    Pointers::current().cancelAll();  // a finger that is still down would open something behind it
    if (!std::exchange(_holds, true)) {
        AdPlayer::PauseSet();
        EventMediator::EscapeEventPause();
    }
    _playingStep = 0;
    playStep();
}

void Tutorial::playStep() {
    attempt([this] {
        TutorialStep& step = *_steps.at(static_cast<size_t>(_playingStep));
        step.init(*this);
        step.play(whileAlive(_run.get(), [this] { onStepComplete(); }), _playingStep);
    });
}

void Tutorial::attempt(const std::function<void()>& part) {
    TutorialPtr self = shared_from_this();
    Ref<Tracked> run = _run.get();
    std::string where = "the tutorial " + _name.string() + ", step " + std::to_string(_playingStep);
    if (!guard(where.c_str(), part) && run) giveUp();
}

void Tutorial::giveUp() {
    releaseHolds();
    finish(false);
}

void Tutorial::onStepComplete() {
    TutorialPtr self = shared_from_this();
    Ref<Tracked> run = _run.get();
    Helpers::Log("Tutorial - On Step Completed");
    ++_playingStep;
    onTutorialStepFinished();
    if (!run) return;
    if (_playingStep < std::ssize(_steps)) {
        Helpers::Log("Playing tutorial step " + std::to_string(_playingStep));
        scheduleServerLog();
        return playStep();
    }
    Helpers::Log("Completing Tutorial (" + logName() + ")");
    Helpers::LogFacebookTutorialEvent(logName());
    finish(true);
}

void Tutorial::onScreenChange() {
    for (const Value& screen : _goesAlongTo)
        if (screen.text() == Game::CurrentContext()) return;
    forceKill();
}

void Tutorial::scheduleServerLog() {
    if (std::exchange(_serverLogScheduled, true)) return;
    Game::WaitOneFrame([self = shared_from_this()] { self->serverLog(); });
}

void Tutorial::serverLog() {
    _serverLogScheduled = false;
    VariantName name(_name);
    ServerBase::TutorialStep(name.base, _playingStep, name.variant);
}

void Tutorial::finish(bool success) {
    TutorialPtr self = shared_from_this();
    Done onComplete = std::exchange(_onComplete, {});
    endRun(success);
    if (success) releaseHolds();
    if (onComplete) onComplete(success);
}

void Tutorial::forceKill() {
    TutorialPtr self = shared_from_this();
    releaseHolds();
    if (!isPlaying()) return;
    _onComplete = {};
    endRun(false);
    onKilled();
}

void Tutorial::endRun(bool completed) {
    if (!std::exchange(_run, nullptr)) return;
    std::erase(*runningTutorials, shared_from_this());
    _isPaused = false;
    for (auto& step : _steps) {
        if (step->active()) step->cleanUp();
        if (!completed) step->takeBack();
        step->onTutorialEnded();
    }
}

void Tutorial::releaseHolds() {
    if (!std::exchange(_holds, false)) return;
    AdPlayer::PauseRemove();
    EventMediator::EscapeEventResume();
}

void Tutorial::pause() {
    _isPaused = true;
    onTutorialPaused();
}

void Tutorial::unpause() {
    _isPaused = false;
    onTutorialResumed();
}

TypeRowPtr Tutorial::tutorialTypeRow() {
    if (!_tRow) _tRow = _useKey == FindBy::KeyName ? Helpers::TutorialRow(_name) : Helpers::TutorialRow({}, _name);
    return _tRow;
}

std::optional<Map> Tutorial::displayContent() {
    TypeRowPtr row = tutorialTypeRow();
    if (!row || !row->hasColumn("display_content")) return {};
    return row->getJsonDictionary("display_content");
}

std::string Tutorial::logName() const {
    return Characters::lower(Strings::replace(_name, " ", "_"));
}
}  // namespace Zolvane::Tutorial
