/*
 * Drops a strip in from the edge, runs a mission's progress up to its target, celebrates, and
 * takes the strip away again. Make() creates the toast and queues it with takeTurn(); doToast()
 * plays the motion and ends in closeToast(). A tap, or the player's having looked at it, can end
 * it sooner. These ways out share _leaving, so that only the first of them takes effect, and on
 * leaving the server is told if the mission is complete but unclaimed.
 */
#include "features/passes/missions/shared_mission_toast.hpp"

#include "base/text/format.hpp"
#include "common/audio/sound_player.hpp"
#include "common/content/content_slot.hpp"
#include "common/game/deferred.hpp"
#include "common/settings/settings.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/particles/particles.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "features/passes/missions/mission_view.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "fx/text/polishing_text_tween.hpp"
#include "net/commands/progress/missions.hpp"

using MissionToast = SharedMissionToast;

namespace {
constexpr float outside = 200;  // from where it drops in
}

const ClassInfo MissionToast::info(
    "SharedMissionToast", &Toast::info, makes<MissionToast>(),
    {field("_frame", &MissionToast::_frame), field("_completeDelay", &MissionToast::_completeDelay),
     field("_toastContainer", &MissionToast::_toastContainer), field("_toastButton", &MissionToast::_toastButton),
     field("_progressBar", &MissionToast::_progressBar), field("_icon", &MissionToast::_icon),
     field("_progress", &MissionToast::_progress), field("_missionText", &MissionToast::_missionText),
     field("_burst", &MissionToast::_burst), field("_completeSfx", &MissionToast::_completeSfx),
     field("_sprites", &MissionToast::_sprites), field("_useCommonColour", &MissionToast::_useCommonColour),
     field("_commonColour", &MissionToast::_commonColour),
     field("_toastStayDownDelay", &MissionToast::_toastStayDownDelay),
     field("_fillDuration", &MissionToast::_fillDuration)},
    {method("tapCollect", &MissionToast::tapCollect)});

MissionToast* MissionToast::Make(const Text& prefabKey, const TabulonRowPtr& mission, Options options) {
    auto* toast =
        Helpers::CreatePrefab<MissionToast>(prefabKey, CanvasManager::GetLayer(CanvasManager::Layer::TopMost));
    // Without a prefab there is no toast, so callers must be ready for null.
    if (!toast) return nullptr;
    // Set before make(), which looks in it for the dialog that a tap opens.
    toast->_data = Helpers::GetPrefabData(prefabKey).value_or(Map());
    toast->make(mission, std::move(options));
    return toast;
}

void MissionToast::make(const TabulonRowPtr& mission, Options options) {
    _mission = mission;
    _options = std::move(options);
    const TypeRow& type = *mission->type();
    _missionText->setText(MissionView::wordsOf(type, "name"));
    if (type.hasColumn("sprite")) Helpers::SetContent(_icon.get(), type.getString("sprite"));
    showFrame(type.getInt("priority"));
    // What cannot be tapped lets taps through to the game.
    _toastButton->object().setActive(_options.isInteractable && _data.has("modal") &&
                                     Helpers::settingInt("bingo_pass_toast_interactable", 0) != 0);

    // At least 1, as showProgress() divides by it.
    _finalTarget = std::max(static_cast<int32_t>(type.getZML("requires")->targetHuman()), 1);
    // A mission that has been claimed in the meantime is not worth showing again.
    comeBackOnlyWhile([mission] { return !mission->getBool("claimed"); });
    // Comes last, since doToast() relies on the target, the options and the texts set above.
    takeTurn();
}

void MissionToast::showProgress() {
    // Starts from the progress before the change and never beyond the target: 5 of 20 fills a
    // quarter of the bar, and 30 of 20 reads as 20.
    int32_t shown = std::min(_options.progressPrev, _finalTarget);
    _progressBar->setFillAmount(static_cast<float>(shown) / static_cast<float>(_finalTarget));
    _progress->setText("", " / " + Format::grouped(_finalTarget));
    _progress->setValue(shown, PolishingTextTween::AnimationMode::Never);
}

void MissionToast::showFrame(int32_t priority) {
    // Priorities 1 to 3 take the first three sprites. Any other, or one for which no sprite was
    // authored, leaves the frame as it is.
    if (priority >= 1 && priority <= std::min<int64_t>(3, std::ssize(_sprites)))
        _frame->setSprite(_sprites[static_cast<size_t>(priority - 1)]);
    if (_useCommonColour && priority == 1) _frame->setColour(_commonColour);
}

void MissionToast::showCompletedFrame(int32_t priority) {
    // The fourth sprite is the completed frame. Priority 3 keeps its own, and so does a toast with
    // fewer than four sprites.
    if (priority != 3 && _sprites.size() >= 4) _frame->setSprite(_sprites[3]);
}

void MissionToast::doToast() {
    // The wait after completion is stretched until the text can be read: with 5 seconds of
    // reading, 1 of filling and 0.5 of delay it is 3.5, unless the authored stay is longer.
    double cheering = std::max<double>(_toastStayDownDelay, readingSeconds() - _fillDuration - _completeDelay);
    toState<StateProgress>();
    showProgress();
    _motion = Sequence(this);
    // The call takes no time of its own, so the number counts up while the bar fills, both over
    // _fillDuration.
    _motion.append(tween::moveYTo(_toastContainer, 0, 0.6).ease(Ease::OutBack).from(outside))
        .call([this] { _progress->setValue(_finalTarget, _fillDuration, {}); })
        .append(tween::fillTo(_progressBar, 1, _fillDuration).ease(Ease::Linear))
        .wait(_completeDelay)
        .call([this] {
            // From here on wasLookedAt() may end the toast.
            toState<StateComplete>();
            _burst->play();
            SoundPlayer::PlaySoundClip(_completeSfx);
            showCompletedFrame(_mission->type()->getInt("priority"));
        })
        .wait(cheering)
        .call([this] { closeToast(); });
}

void MissionToast::closeToast() {
    // Both the end of the motion and a tap lead here; the second to come finds _leaving set and
    // does nothing.
    if (std::exchange(_leaving, true)) return;
    hasBeenSeen();
    if (_options.preFinishCallback) _options.preFinishCallback();
    Sequence(this).append(tween::moveYTo(_toastContainer, outside, 0.5).ease(Ease::InBack)).call([this] {
        finishUp();
    });
}

void MissionToast::finishUp() {
    tellServer();
    object().destroy();
}

// Not before he has seen that it is done.
void MissionToast::wasLookedAt() {
    // The order of the tests matters: a toast that is not yet complete returns before _leaving is
    // set, and can still play to its end.
    if (!state<StateComplete>() || std::exchange(_leaving, true)) return;
    tellServer();
    leave();
}

void MissionToast::tellServer() {
    const TypeRow& type = *_mission->type();
    // A mission already claimed, or one whose requirement is not met, is not reported.
    if (!_mission->getBool("claimed") && type.getZML("requires")->canAfford()) Server::ToastsSeen(1, type.id());
}

void MissionToast::onDestroyed() {
    Toast::onDestroyed();
    // Runs whichever way the toast went. The callback is moved out and put off by a frame, so it
    // does not depend on the toast that is being destroyed.
    if (_options.postFinishCallback) Game::WaitOneFrame(std::exchange(_options.postFinishCallback, {}));
}

void MissionToast::tapCollect() {
    if (_leaving) return;
    // Stops the fill and the celebration, which would otherwise go on while the strip slides out.
    _motion.kill();
    closeToast();
    // The open dialogs are closed first; the other way round the new one would be closed with
    // them.
    MonoModal::CloseAll();
    MonoModal::Make(Text(_data["modal"].text()));
}

const ClassInfo SharedMissionToastV2::info("SharedMissionToastV2", &MissionToast::info, makes<SharedMissionToastV2>(),
                                           {field("_useCompleteColor", &SharedMissionToastV2::_useCompleteColor),
                                            field("_completeColor", &SharedMissionToastV2::_completeColor)});

// Takes the place of the sprite change whatever the priority. Without the flag the frame keeps its
// look on completion.
void SharedMissionToastV2::showCompletedFrame(int32_t) {
    if (_useCompleteColor) tween::colourTo(_frame.get(), _completeColor, 0.3);
}
