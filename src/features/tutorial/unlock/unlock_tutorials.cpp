#include "features/tutorial/unlock/unlock_tutorials.hpp"

#include "base/life/callback.hpp"
#include "base/value/convert.hpp"
#include "common/game/screens.hpp"
#include "common/settings/settings.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/motion/fade.hpp"
#include "features/tutorial/run/tutorial_triggers.hpp"
#include "features/tutorial/unlock/feature_lead.hpp"
#include "framework/canvas/canvas_manager.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/screens/waiting_veil.hpp"
#include "net/commands/progress/tutorials.hpp"
#include "sync/unlocks/feature_unlocks_sync.hpp"

namespace {
// The column "found_ml" tells of who has used the feature.
bool isFound(const TypeRow& tutorial) {
    return tutorial.hasColumn("found_ml") && tutorial.getZML("found_ml")->canAfford();
}
}  // namespace

UnlockTutorials::~UnlockTutorials() {
    if (_playing) _playing->forceKill();
}

List UnlockTutorials::usual() {
    return Helpers::settingList("post_game_unlocks").value_or(List());
}

void UnlockTutorials::play(const List& tutorialKeys, Action done) {
    FeatureLead::giveUp();
    for (const Value& key : tutorialKeys) _keys.push_back(Convert::text(key));
    _callback = std::move(done);
    Action begin = whileAlive(this, [this] { tryNextUnlock(); });
    Action stopWaiting = Game::inLobby() ? [] {} : WaitingVeil::cover();
    FeatureUnlocksSync::Instance().waitForPendingUnlocks([begin, stopWaiting] {
        stopWaiting();
        begin();
    });
}

bool UnlockTutorials::goOnAfter(int32_t tutorialId) {
    bool after = false;
    for (const Value& key : usual()) {
        TypeRowPtr row = Helpers::TutorialRow(Convert::text(key));
        if (after && Helpers::TutorialAvailable(row) && !isFound(*row)) return true;
        after = after || (row && row->id() == tutorialId);
    }
    return false;
}

void UnlockTutorials::leaveDusk(Object& dialog, Object& veil) {
    constexpr double fade = 0.3, patience = 5;
    auto running = Zolvane::Tutorial::Tutorial::Running();
    TypeRowPtr row = running.empty() ? nullptr : Helpers::TutorialRow({}, running.back()->name());
    if (!row || !goOnAfter(row->id())) {
        veil.setParent(dialog.parent());
        veil.setSiblingIndex(dialog.siblingIndex());
        return void(tween::fadeAway(veil, fade));
    }
    veil.setParent(CanvasManager::GetLayer(CanvasManager::Layer::Modal));  // below what says that the next one comes
    tween::fadeAway(veil, fade).delay(patience);
    MonoModal::OnModalOpen->add(&veil, [&veil](MonoModal&) { tween::fadeAway(veil, fade).delay(fade); });
}

// Who is on his way to a feature hears of the others next time.
void UnlockTutorials::tryNextUnlock() {
    if (FeatureLead::onTheWay()) {
        if (!Game::inLobby()) return;
        _keys.clear();
    }
    if (_keys.empty()) return std::exchange(_callback, {})();
    Text key = _keys.front();
    _keys.pop_front();
    checkFeatureUnlock(key);
}

void UnlockTutorials::checkFeatureUnlock(const Text& key) {
    TypeRowPtr row = Helpers::TutorialRow(key);
    if (!row || !Helpers::TutorialAvailable(row->getString("key_name"))) return tryNextUnlock();
    if (isFound(*row)) {
        ServerBase::TutorialSeen2(row->getString("key_name"), "");
        return tryNextUnlock();
    }
    _playing = Helpers::TutorialCreate(row->getString("asset_name"));
    if (!_playing) return tryNextUnlock();
    _playing->play(whileAlive(this, [this](bool) { tryNextUnlock(); }));
}
