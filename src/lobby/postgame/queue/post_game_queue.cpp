#include "lobby/postgame/queue/post_game_queue.hpp"

#include <map>

#include "base/life/callback.hpp"
#include "base/log/log.hpp"
#include "bingo/flow/bingo_state.hpp"
#include "common/base/conversions.hpp"
#include "common/settings/logging.hpp"
#include "data/types/type_select.hpp"
#include "features/minigames/streak/bingo_streaks.hpp"
#include "framework/input/event_mediator.hpp"
#include "framework/screens/context.hpp"
#include "lobby/postgame/frame/modal_post_game.hpp"
#include "lobby/postgame/queue/post_game_step.hpp"
#include "net/pipeline/server_request.hpp"
#include "sync/honours/achievement_claimer.hpp"
#include "sync/local/local_inventory_manager.hpp"

const ClassInfo PostGameStarter::info("PostGameStarter", &Component::info, makes<PostGameStarter>());

void PostGameStarter::onStarted() {
    auto* round = object().get<BingoState>();
    round->onRoundEnded.add(this, [this, round](const ServerRequest& reply) {
        _queue = std::make_unique<PostGameQueue>(round->postGameId(), reply.parsed());
        _queue->start();
    });
}

// Building

PostGameQueue::PostGameQueue(int32_t id, Value req) : _bingoGameEndReq(std::move(req)) {
    Helpers::Log("post game id: " + std::to_string(id));
    TypeRowPtr row = TypeSelect::Select("post_games", id);
    if (!row) {
        Log::missing("row of post_games", std::to_string(id));
        return;
    }
    _steps = availableSteps(*row, "steps");
    _stepsAfterSkip = availableSteps(*row, "steps_after_skip");
    Text prefab = row->hasColumn("prefab") ? row->getString("prefab") : Text();
    if (!prefab.empty())
        ModalPostGame::Make(whileAlive(this, [this](ModalPostGame& frame) { frameCreated(frame); }), prefab);
}

PostGameQueue::~PostGameQueue() {
    if (_resumeBackKey) _resumeBackKey();
}

std::deque<PostGameStep*> PostGameQueue::availableSteps(const TypeRow& postGame, std::string_view column) {
    List told = postGame.hasColumn("told") ? postGame.getJsonList("told").value_or(List()) : List();
    std::deque<PostGameStep*> available;
    std::multimap<ptrdiff_t, PostGameStep*> lines;  // by their places among those that are told
    for (const Value& id : postGame.getJsonList(column).value_or(List())) {
        TypeRowPtr row = TypeSelect::Select("post_game_steps", Helpers::ToInt32(id));
        if (!row) {
            Log::missing("row of post_game_steps", std::to_string(Helpers::ToInt32(id)));
            continue;
        }
        std::unique_ptr<PostGameStep> step = createStep(*row);
        if (!step->isAvailable()) continue;
        auto place = std::ranges::find(told, id) - told.begin();
        bool listed = place < std::ssize(told), isTold = listed && !step->isMoment();
        if (listed) lines.emplace(place, step.get());
        PostGameStep* kept = _allSteps.emplace_back(std::move(step)).get();
        if (kept->leadsAway())
            _leadsAway = kept;
        else
            (isTold ? _told : available).push_back(kept);
    }
    for (auto& [place, step] : lines) _listed.push_back(step);
    return available;
}

void PostGameQueue::frameCreated(ModalPostGame& frame) {
    if (ended()) return frame.close();
    _modalPostGame = &frame;
    frame.initPostGameQueue(*this);
    if (_frameWanted) frame.animateIn();
    if (_veilWanted) frame.coverRoom();
    if (_phase == Phase::Final) frame.hideSkip();
}

void PostGameQueue::showFrame() {
    if (!std::exchange(_frameWanted, true) && _modalPostGame) _modalPostGame->animateIn();
}

void PostGameQueue::coverRoom() {
    if (!std::exchange(_veilWanted, true) && _modalPostGame) _modalPostGame->coverRoom();
}

void PostGameQueue::giveWay(bool toAButton) {
    if (_modalPostGame) _modalPostGame->giveWay(toAButton);
}

// Running

void PostGameQueue::start() {
    _resumeBackKey = EventMediator::EscapeEventPause();
    _phase = Phase::Regular;
    for (PostGameStep* step : _told) step->settle();
    doNext();
}

// A step that is skipped has two of these, and its dialog may answer long after: only the first call of either counts.
Action PostGameQueue::continuation() {
    return whileAlive(this, [this, turn = _turn] {
        if (turn != _turn) return;
        ++_turn;
        doNext();
    });
}

void PostGameQueue::doNext() {
    _currentStep = nullptr;
    if (_steps.empty()) return doFinal();
    if (_modalPostGame) _modalPostGame->updateBreadCrumbs();
    _currentStep = _steps.front();
    _steps.pop_front();
    if (_skipped) return pass(*_currentStep);
    if (_modalPostGame) _modalPostGame->showSkip();
    _currentStep->run(continuation());
}

// Its line in the summary leads back to it.
void PostGameQueue::pass(PostGameStep& step) {
    if (std::ranges::count(_listed, &step)) _told.push_back(&step);
    step.skipStep(continuation());
}

void PostGameQueue::skip() {
    if (_shown) {
        if (_modalPostGame) _modalPostGame->hideSkip();  // another tap would begin a story's ending anew
        return _shown->skipStep(_afterShown);
    }
    if (_phase != Phase::Regular || std::exchange(_skipped, true)) return;
    if (_modalPostGame) _modalPostGame->hideSkip();
    pass(*_currentStep);
}

void PostGameQueue::showTold(PostGameStep& step, Action done) {
    _shown = &step;
    _afterShown = once(whileAlive(this, [this, done = std::move(done)] {
        _shown = nullptr;
        if (_modalPostGame) _modalPostGame->hideSkip();
        done();
    }));
    if (_modalPostGame) _modalPostGame->showSkip();
    step.show(_afterShown);
}

void PostGameQueue::leadAway(Action otherwise) {
    PostGameStep* step = std::exchange(_leadsAway, nullptr);
    if (!step) return otherwise();
    _skipped ? step->skipStep(std::move(otherwise)) : showTold(*step, std::move(otherwise));
}

void PostGameQueue::doFinal() {
    if (_stepsAfterSkip.empty()) return cleanUp();
    if (std::exchange(_phase, Phase::Final) != Phase::Final && _modalPostGame) _modalPostGame->hideSkip();
    PostGameStep* step = _stepsAfterSkip.front();
    _stepsAfterSkip.pop_front();
    step->run(continuation());
}

void PostGameQueue::cleanUp() {
    _phase = Phase::Ended;
    std::exchange(_resumeBackKey, {})();
    // What was skipped has never flown to its counter.
    if (auto* shown = LocalInventoryManager::Instance()) shown->resetAllLocalRows();
    if (auto* honours = Context::Get<AchievementClaimer>()) honours->startListening();  // to what the round has earned
    if (!_modalPostGame.assigned()) return;
    BingoStreaks::resetActiveBingoStreakFlag();
    if (_modalPostGame) _modalPostGame->close();
}
