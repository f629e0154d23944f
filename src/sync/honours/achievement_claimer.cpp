#include "sync/honours/achievement_claimer.hpp"

#include <deque>

#include "common/game/deferred.hpp"
#include "common/game/session.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "features/toasts/quiet_lobby.hpp"
#include "framework/screens/context_queue.hpp"
#include "net/commands/progress/missions.hpp"

namespace {
using ClaimMode = AchievementClaimer::ClaimMode;
using StartListening = AchievementClaimer::StartListening;
const EnumNames<ClaimMode> claimModes("AchievementClaimer.ClaimMode", {{"Automatic", ClaimMode::Automatic},
                                                                       {"Manual", ClaimMode::Manual},
                                                                       {"Hybrid", ClaimMode::Hybrid}});
const EnumNames<StartListening> startModes("AchievementClaimer.StartListening",
                                           {{"Immediate", StartListening::Immediate},
                                            {"Manual", StartListening::Manual},
                                            {"PostMainQueue", StartListening::PostMainQueue}});

// Claims and toasts, one after the other. A screen takes its own along, also the one that is under way.
class ClaimQueue {
public:
    using Turn = std::function<void(Action finish)>;

    void add(const AchievementClaimer& owner, Turn turn) {
        _waiting.emplace_back(&owner, std::move(turn));
        if (_waiting.size() == 1) runFirst();
    }

    void drop(const AchievementClaimer& owner) {
        bool wasRunning = !_waiting.empty() && _waiting.front().first == &owner;
        std::erase_if(_waiting, [&](auto& entry) { return entry.first == &owner; });
        if (wasRunning) runFirst();
    }

private:
    void runFirst() {
        int turn = ++_turns;
        if (_waiting.empty()) return;
        Turn(_waiting.front().second)([this, turn] {
            if (turn != _turns) return;
            _waiting.pop_front();
            runFirst();
        });
    }

    std::deque<std::pair<const AchievementClaimer*, Turn>> _waiting;
    int _turns = 0;
};
PerWorld<ClaimQueue> claimQueue;

bool isMarked(const TypeRow& achievement, const char* column) {
    TabulonRowPtr row = (*Game::Me())["achievements"]->get(achievement.id());
    return row && row->getInt(column) != 0;
}

bool isClaimed(const TypeRow& achievement) {
    return isMarked(achievement, "claimed");
}
}  // namespace

const ClassInfo AchievementClaimer::info("AchievementClaimer", &Component::info, makes<AchievementClaimer>(),
                                         {field("_onClaimTemplate", &AchievementClaimer::_onClaimTemplate),
                                          field("_scanFrequency", &AchievementClaimer::_scanFrequency),
                                          field("_claimMode", &AchievementClaimer::_claimMode),
                                          field("_startListening", &AchievementClaimer::_startListening)},
                                         {method("startListening", &AchievementClaimer::startListening)});

// Watches one achievement until it is claimed.
class AchievementClaimer::AchievementPender : public Tracked {
public:
    AchievementPender(AchievementClaimer& claimer, TypeRowPtr type)
        : _claimer(claimer), _type(std::move(type)), _ml(_type->getZML("requires", 1, Game::Me())) {
        // Not the row itself: he has none before its claim or toast.
        (*Game::Me())["achievements"]->onUpdate.add(this, [this](TabulonRow*) { rowUpdated(); });
        _ml->activateEvents(claimer._scanFrequency);
        _ml->onProgress.add(this, [this](TabulonML&) { check(); });
        check();
    }

    int32_t group() const { return _type->getInt("group"); }

private:
    void check() {
        if (_claimed || _ml->canAfford() == _affordable) return;
        _affordable = !_affordable;
        if (!_affordable) return _claimer.onBecomeUnaffordable();
        if (_claimer._claimMode == ClaimMode::Automatic) claim();
        if (_claimer._claimMode == ClaimMode::Hybrid) _claimer.toastUnlessSeen(_type);
        _claimer.onBecameAffordable();
    }

    // A claim may outlast this pender. It waits for a quiet lobby like its toast, or a counter that he watches for
    // something else would grow, and nobody says why.
    void claim() {
        if (std::exchange(_claiming, true)) return;
        claimQueue->add(_claimer,
                        [pender = Ref(this), claimer = Ref(&_claimer), id = _type->id()](const Action& finish) {
                            whenLobbyQuiet(whileAlive(claimer.get(), [=] {
                                ServerBase::AchievementsClaim(id, [=](const ServerRequest& reply) {
                                    if (pender) pender->_claiming = false;
                                    if (!claimer || !reply.wasSuccessful()) return finish();
                                    claimer->showToast(id, finish);
                                });
                            }));
                        });
    }

    void rowUpdated() {
        if (!isClaimed(*_type) || std::exchange(_claimed, true)) return;
        if (std::exchange(_affordable, false)) _claimer.onBecomeUnaffordable();
        Game::WaitOneFrame(whileAlive(this, [this] { _claimer.afterClaimed(*this); }));
    }

    AchievementClaimer& _claimer;
    TypeRowPtr _type;
    TabulonMLPtr _ml;
    bool _affordable = false, _claiming = false, _claimed = false;
};

AchievementClaimer::AchievementClaimer() = default;
AchievementClaimer::~AchievementClaimer() = default;

void AchievementClaimer::onCreated() {
    auto* queue = _startListening == StartListening::PostMainQueue ? object().get<ContextQueue>() : nullptr;
    if (!queue) return;
    if (queue->completed())
        Game::WaitOneFrame(whileAlive(this, [this] { startListening(); }));
    else
        queue->onQueueComplete.add(this, [this] { startListening(); });
}

void AchievementClaimer::onStarted() {
    if (_startListening == StartListening::Immediate) startListening();
}

void AchievementClaimer::onDestroyed() {
    _penders.clear();
    claimQueue->drop(*this);
}

void AchievementClaimer::startListening() {
    if (!Game::Me() || !TypeSelect::Exists("achievements") || std::exchange(_started, true)) return;
    for (TypeRow& group : TypeSelect::Select("achievement_groups")) watchGroup(group.id());
    for (const TypeRowPtr& achievement : TypeSelect::Select("achievements")->rows())
        if (isClaimed(*achievement)) {
            if (_claimMode != ClaimMode::Manual) toastUnlessSeen(achievement);
        } else if (achievement->getInt("group") == 0) {
            _penders.push_back(std::make_shared<AchievementPender>(*this, achievement));
        }
}

TypeRowPtr AchievementClaimer::NextAchievementInGroup(int32_t groupId) {
    TypeRowPtr next;
    for (const TypeRowPtr& achievement : TypeSelect::Select("achievements")->rows())
        if (achievement->getInt("group") == groupId && !isClaimed(*achievement) &&
            (!next || achievement->getInt("group_sequence") < next->getInt("group_sequence")))
            next = achievement;
    return next;
}

void AchievementClaimer::watchGroup(int32_t groupId) {
    TypeRowPtr next = NextAchievementInGroup(groupId);
    if (!next) return;
    for (const TypeRowPtr& achievement : TypeSelect::Select("achievements")->rows())
        if (achievement->getInt("group") == groupId && !isClaimed(*achievement) &&
            achievement->getInt("group_sequence") == next->getInt("group_sequence"))
            _penders.push_back(std::make_shared<AchievementPender>(*this, achievement));
}

void AchievementClaimer::afterClaimed(AchievementPender& pender) {
    int32_t group = pender.group();
    _penders.remove_if([&](auto& each) { return each.get() == &pender; });
    if (group != 0 && std::ranges::none_of(_penders, [&](auto& each) { return each->group() == group; }))
        watchGroup(group);
}

void AchievementClaimer::toastUnlessSeen(const TypeRowPtr& achievement) {
    claimQueue->add(*this, [claimer = Ref(this), achievement](const Action& finish) {
        claimer && !isMarked(*achievement, "toasted") ? claimer->showToast(achievement->id(), finish) : finish();
    });
}

// In the lobby it waits for a quiet moment. Whoever plays on before he has had a look is told in the next one.
void AchievementClaimer::showToast(int32_t achievementId, Action done) {
    whenLobbyQuiet(whileAlive(this, [this, achievementId, done = std::move(done)] {
        auto found = _onClaimTemplate.get();
        auto* toast = found ? found->copy().get<IAchevementClaimed>() : nullptr;
        if (!toast) return done();
        toast->make(achievementId, [achievementId, done] {
            constexpr double rest = 3;  // several on one evening are no parade
            ServerBase::AchievementsToasted(achievementId);
            Game::DelayedCallback(done, rest);
        });
    }));
}
