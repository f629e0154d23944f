#include "features/tutorial/unlock/unlock_celebration.hpp"

#include "common/audio/sound_player.hpp"
#include "common/templates/templates.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/draw/renderer.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "features/tutorial/run/tutorial_triggers.hpp"
#include "features/tutorial/unlock/feature_lead.hpp"
#include "features/tutorial/unlock/unlock_row.hpp"
#include "features/tutorial/unlock/unlock_tutorials.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/root/game.hpp"
#include "fx/confetti/shared_confetti.hpp"
#include "fx/decor/rainbow_stage.hpp"
#include "net/commands/progress/tutorials.hpp"

using EventsUnlocked = ModalEventsUnlocked;
using SmallUnlocked = ModalFeatureUnlocked;

const ClassInfo UnlockCelebration::info("UnlockCelebration", &ModalItemsConverted::info, nullptr,
                                        {field("_dimmer", &UnlockCelebration::_dimmer),
                                         field("_confettiHolder", &UnlockCelebration::_confettiHolder),
                                         field("_sound", &UnlockCelebration::_sound),
                                         field("_complete", &UnlockCelebration::_complete)},
                                        {method("tapClose", &UnlockCelebration::tapClose)});
const ClassInfo EventsUnlocked::info("ModalEventsUnlocked", &UnlockCelebration::info, makes<EventsUnlocked>(),
                                     {field("_stage", &EventsUnlocked::_stage),
                                      field("_titleScreen", &EventsUnlocked::_titleScreen),
                                      field("_crown", &EventsUnlocked::_crown), field("_lead", &EventsUnlocked::_lead),
                                      field("_next", &EventsUnlocked::_next)},
                                     {method("tapOpen", &EventsUnlocked::tapOpen),
                                      method("tapLater", &EventsUnlocked::tapLater)},
                                     {function("MakeTutorial", &EventsUnlocked::MakeTutorial)});
const ClassInfo SmallUnlocked::info("ModalFeatureUnlocked", &UnlockCelebration::info, makes<SmallUnlocked>(),
                                    {field("_colorList", &SmallUnlocked::_colorList)},
                                    {method("setupAndStart", &SmallUnlocked::setupAndStart),
                                     method("startSequence", &SmallUnlocked::startSequence)},
                                    {function("tutorialFeatureModal", &SmallUnlocked::tutorialFeatureModal)});

namespace {
const DialogSample eventsSample("events_unlocked", [] { EventsUnlocked::Make({}, {}, {}, "events_unlocked"); });
const DialogSample lightSample("light_unlocked_*", [] {
    constexpr int32_t lamplight = 20300;
    SmallUnlocked::tutorialFeatureModal(lamplight);
});
constexpr const char* eventsUnlock = "eventsUnlock";
int32_t ownTutorial() {
    TypeRowPtr row = Helpers::TutorialRow({}, eventsUnlock);
    return row ? row->id() : 0;
}
}  // namespace

void UnlockCelebration::tapClose() {
    if (std::exchange(_complete, true)) return;
    rootCanvasGroup().setTakesTaps(false);
    UnlockTutorials::leaveDusk(object(), *_dimmer);
    Sequence(this).append(tween::fadeTo(rootCanvasGroup(), 0, 0.3)).call([this] { close(); });
}

// Events

void EventsUnlocked::Make(TabulonMLPtr zml, Action callback, Step<EventsUnlocked> initialization, const Text& key) {
    MonoModal::Make<EventsUnlocked>(
        [=](EventsUnlocked& dialog) {
            dialog.init(zml, callback);
            if (initialization) initialization(dialog);
        },
        key);
}

void EventsUnlocked::MakeTutorial(int32_t prefabId) {
    Make({}, {}, {}, Helpers::GetPrefabKey(prefabId));
}

EventsUnlocked& EventsUnlocked::init(TabulonMLPtr zml, Action callback) {
    _payout = std::move(zml);
    _closeCallback = std::move(callback);
    return *this;
}

void EventsUnlocked::make() {
    ModalItemsConverted::make();
    bool more = UnlockTutorials::goOnAfter(ownTutorial());
    _lead->setActive(!more);
    _next->setActive(more);
    ServerBase::TutorialSeen2(eventsUnlock, eventsUnlock);
    startSequence();
}

void EventsUnlocked::tapOpen() {
    if (complete()) return;
    FeatureLead::follow(ownTutorial());
    tapClose();
}

void EventsUnlocked::tapLater() {
    if (!complete()) FeatureLead::putOff();
    tapClose();
}

void EventsUnlocked::startSequence() {
    const std::vector<Text> coins{"icons/token"};
    Renderer::dissolve();
    for (Object* part : {_dimmer.get(), _titleScreen.get(), _crown.get()}) part->setActive(true);
    SoundPlayer::PlaySoundClip(_sound);
    tween::moveBy(_crown, {0, -300}, 0.5);
    tween::turnTo(_crown, -25, 1.5).ease(Ease::OutQuad).loops(-1, Loop::Yoyo);
    _titleScreen->setScale(0);
    Sequence(this)
        .append(_stage->intro())
        .insert(0.3, _stage->clouds())
        .insert(0.5, tween::scaleTo(_titleScreen, 1, 0.5).ease(Ease::OutBack))
        .insert(1, _stage->burst());
    SharedConfettiv2::Make(_confettiHolder.get(), coins, 0.8f, 2, 2, 3, -1, 0.5f, 1.5f, 450);
    SharedConfettiv2::Make(_confettiHolder.get(), coins, 0.4f, 2, 2, 3, -1, 0.8f, 0.5f, 450);
    afterSeconds(1, [this] { ModalItemsConverted::init(_payout, nullptr, {}, nullptr); });
}

void EventsUnlocked::close() {
    if (Action callback = std::exchange(_closeCallback, {})) callback();
    ModalItemsConverted::close();
}

// Anything smaller

void SmallUnlocked::Make(Step<SmallUnlocked> initialization, const Text& key) {
    MonoModal::Make<SmallUnlocked>(std::move(initialization), key);
}

void SmallUnlocked::tutorialFeatureModal(int32_t tutorialId) {
    Text key = UnlockRow(tutorialId).display("tutorial_modal");
    if (!key.empty()) Make([tutorialId](SmallUnlocked& dialog) { dialog.setupAndStart(tutorialId); }, key);
}

void SmallUnlocked::setupAndStart(int32_t tutorialId) {
    _payout = UnlockRow(tutorialId).payout();
    Renderer::dissolve();
    _dimmer->setActive(true);
    SoundPlayer::PlaySoundClip(_sound);
    const std::vector<Text> paper{"particles/paper", "particles/curl"};
    SharedConfettiv2::Make(_confettiHolder.get(), paper, _colorList, 0.5f, 2.5f, 6, 6, -1, 0.5f);
    SharedConfettiv2::Make(_confettiHolder.get(), paper, _colorList, 0.5f, 4, 6, 6, -1, 0.35f);
}

void SmallUnlocked::startSequence() {
    afterSeconds(0, [this] { init(_payout, nullptr, {}, nullptr); });
}
