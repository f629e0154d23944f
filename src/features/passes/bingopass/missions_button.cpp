#include "features/passes/bingopass/missions_button.hpp"

#include "common/audio/sound_player.hpp"
#include "common/rules/feature_unlocks.hpp"
#include "common/settings/constants.hpp"
#include "common/templates/templates.hpp"
#include "data/user/user.hpp"
#include "engine/text/label.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "features/passes/bingopass/modal_bingo_pass_v2.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/context_queue.hpp"
#include "framework/widgets/shared_popup_text.hpp"
#include "services/alerts/red_dot.hpp"

using Constants::FeatureUnlocks::EventsId;

const ClassInfo MissionsButton::info("MissionsButton", &MonoStateMachine::info, makes<MissionsButton>(),
                                     {field("_missionsRedDot", &MissionsButton::_missionsRedDot),
                                      field("_missionsReqLevel", &MissionsButton::_missionsReqLevel),
                                      field("_missionsLockedPopupText", &MissionsButton::_missionsLockedPopupText),
                                      field("_lockedFeatureButtonSfx", &MissionsButton::_lockedFeatureButtonSfx),
                                      field("_unlockedFeatureButtonSfx", &MissionsButton::_unlockedFeatureButtonSfx)},
                                     {method("tapMissions", &MissionsButton::tapMissions)});

void MissionsButton::onStarted() {
    MonoStateMachine::onStarted();
    Game::Me()->defaultRow()->onUpdate.add(this, [this](TabulonRow*) { updateMissions(); });
    LiveOps::OnGathered->add(this, &MissionsButton::updateMissions);
    ContextQueue* queue = ContextQueue::Running();
    _counts = !queue;
    if (queue)
        queue->onQueueComplete.add(this, [this] {
            _counts = true;
            updateMissions();
        });
    updateMissions();
}

void MissionsButton::findSeason() {
    _seasons.clear();
    _missionModalKey = {};
    for (auto& [id, operation] : LiveOps::LiveOperations()) {
        auto* season = dynamic_cast<BingoPassLiveOperation*>(operation.get());
        if (!season || !season->bingoPassTypeRow()) continue;
        for (Event<>* change : {&season->onStarted, &season->onReady, &season->onEnded})
            _seasons.emplace_back(change->add(this, &MissionsButton::updateMissions));
        if (season->active()) _missionModalKey = Helpers::GetPrefabKey(season->bingoPassTypeRow()->getInt("prefab_id"));
    }
}

void MissionsButton::updateMissions() {
    findSeason();
    bool unlocked = Helpers::IsFeatureUnlocked(EventsId), open = unlocked && !_missionModalKey.empty();
    _missionsReqLevel->setText(std::to_string(Helpers::getFeatureLevelReq(EventsId)));
    open ? void(toState<StateUnlocked>()) : void(toState<StateLocked>());
    if (!open || !_counts) return _missionsRedDot->setupCustom(nullptr);
    auto [goals, rewards] = ModalBingoPassV2::BingoPassAlerts();
    auto both = std::make_shared<AlertList>(std::vector{goals, rewards});
    both->init(0);
    _missionsRedDot->setupCustom(both);
}

void MissionsButton::tapMissions() {
    bool open = state<StateUnlocked>() != nullptr;
    SoundPlayer::PlaySoundClip(open ? _unlockedFeatureButtonSfx : _lockedFeatureButtonSfx);
    if (open) return MonoModal::Make(_missionModalKey);
    if (Helpers::IsFeatureUnlocked(EventsId))
        return _missionsLockedPopupText->animateScrollUpAndFadeCustom(StringLocalized("pass_between_seasons"));
    _missionsLockedPopupText->animateScrollUpAndFadeCustom(
        StringLocalized("pass_locked"),
        {StringLocalized("feature_story_pass").value(), Helpers::getFeatureLevelReq(EventsId)});
}
