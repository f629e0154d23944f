#include "lobby/postgame/frame/modal_post_game.hpp"

#include "common/audio/music_play_list.hpp"
#include "common/localization/string_localized.hpp"
#include "common/rules/feature_unlocks.hpp"
#include "common/settings/constants.hpp"
#include "data/live/row_set.hpp"
#include "data/user/user.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/draw/image.hpp"
#include "engine/draw/renderer.hpp"
#include "engine/input/quick_taps.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/tweens.hpp"
#include "engine/ui/canvas.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/context.hpp"
#include "framework/widgets/shared_popup_text.hpp"
#include "lobby/postgame/frame/fast_forward.hpp"
#include "lobby/postgame/queue/post_game_queue.hpp"
#include "lobby/postgame/queue/post_game_step.hpp"
#include "net/commands/progress/missions.hpp"
#include "room/hall/modal_bingo_room.hpp"
#include "services/notifications/toast_listener.hpp"

const ClassInfo ModalPostGame::info(
    "ModalPostGame", &MonoModal::info, makes<ModalPostGame>(),
    {field("_veil", &ModalPostGame::_veil), field("_playlist", &ModalPostGame::_playlist),
     field("_buttonGroup", &ModalPostGame::_buttonGroup), field("_skipGroup", &ModalPostGame::_skipGroup),
     field("_buttonTranform", &ModalPostGame::_buttonTranform),
     field("_topBarTransfrom", &ModalPostGame::_topBarTransfrom), field("_breadCrumb", &ModalPostGame::_breadCrumb),
     field("_fastForwardButtonStates", &ModalPostGame::_fastForwardButtonStates),
     field("_breadCrumbFilledColour", &ModalPostGame::_breadCrumbFilledColour),
     field("_fastForwardPopupText", &ModalPostGame::_fastForwardPopupText)},
    {method("tapSkip", &ModalPostGame::tapSkip), method("showTopBar", &ModalPostGame::showTopBar),
     method("fastForward", static_cast<void (ModalPostGame::*)(bool)>(&ModalPostGame::fastForward))});

namespace {
const DialogSample frameSample("modal_postgame", nullptr);

constexpr double sliding = 0.5, slideOvershoot = 1.1;
}  // namespace

void ModalPostGame::Make(Step<ModalPostGame> initialization, const Text& key) {
    MonoModal::Make<ModalPostGame>(std::move(initialization), key);
}

void ModalPostGame::make() {
    MonoModal::make();
    for (Canvas* aboveDialogs : object().getAllBelow<Canvas>(true))
        aboveDialogs->setOrder(CanvasManager::GetSortOrderForLayer(layer()) + 1);
    if (auto* toasts = Context::Get<ToastListener>()) toasts->setToastAutoPlay(true);  // none covers a round
}

ModalPostGame& ModalPostGame::initPostGameQueue(PostGameQueue& queue) {
    setupEventUnlock();
    _queue = &queue;
    _buttonInitialY = _buttonTranform->anchoredPosition().y;
    for (const PostGameStep* step : queue.steps())
        if (!step->hidden()) _breadCrumbs.push_back(&_breadCrumb->copy(_breadCrumb->parent()));
    _breadCrumb->setActive(false);
    _breadCrumb->parent()->setActive(_breadCrumbs.size() > 1);  // one alone tells nothing
    return *this;
}

void ModalPostGame::updateBreadCrumbs() {
    if (!_queue || _queue->steps().empty() || _queue->steps().front()->hidden()) return;
    if (_currentBreadcrumb >= _breadCrumbs.size()) return;
    Object& crumb = *_breadCrumbs[_currentBreadcrumb++];
    crumb.get<Image>()->setColour(_breadCrumbFilledColour);
    tween::scaleTo(crumb, 1.3f, 0.3).ease(Ease::OutBack, 4);
}

// Coming and going

void ModalPostGame::animateIn() {
    _fastForwardEnabled = FastForward::chosen();
    fastForward(false);
    _buttonTranform->setActive(true);
    // They lie where numbers have been, and another's bingo may end the round while he daubs: he sees first that it is
    // over.
    auto* room = ModalBingoRoom::current();
    double untilSeen = room && room->handedOver() ? 0 : QuickTaps::pause;
    _answering = afterSeconds(untilSeen, [this] {  // by the clock, also for who hurries
        tween::moveYTo(_buttonTranform, 35, sliding).ease(Ease::OutBack, slideOvershoot).onComplete([this] {
            _buttonGroup->setTakesTaps(true);
        });
    });
}

void ModalPostGame::coverRoom() {
    _veil->object().setActive(true);
    tween::fadeTo(*_veil, 1, 0.3).from(0.f);
    showTopBar();
    if (auto* music = Context::Get<ContextMusic>(); music && !_playlist.empty())
        music->pushContextOverride(MusicPlayListDefinition::find(_playlist));
}

void ModalPostGame::showTopBar() {
    tween::moveYTo(_topBarTransfrom, 0, sliding).ease(Ease::OutBack, slideOvershoot);
}

// The veil goes as that of the next dialog comes, so that the room neither flashes through nor darkens.
void ModalPostGame::close() {
    if (closing()) return;
    _veil->object().setParent(object().parent());
    tween::fadeAway(_veil->object(), 0.25).ease(Ease::Linear);
    MonoModal::close();
}

void ModalPostGame::disableButtons() {
    _answering.stop();
    _buttonGroup->setTakesTaps(false);
    Tweens::current().kill(_buttonTranform.get());
    tween::moveYTo(_buttonTranform, _buttonInitialY, sliding).ease(Ease::InBack, slideOvershoot).onComplete([this] {
        _buttonTranform->setActive(false);
    });
}

void ModalPostGame::hideSkip() {
    _skipGroup->setTakesTaps(false);
    tween::fadeTo(*_skipGroup, 0, 0.25).onComplete([skip = _skipGroup] { skip->object().setActive(false); });
}

void ModalPostGame::showSkip() {
    Tweens::current().kill(_skipGroup.get());
    _skipGroup->object().setActive(true);
    _skipGroup->setAlpha(1);
    _skipGroup->setTakesTaps(true);
}

void ModalPostGame::giveWay(bool toAButton) {
    constexpr double untilHeLooks = 3;  // who taps on and on does not
    _answering.stop();
    _buttonGroup->setTakesTaps(false);
    Tweens::current().kill(_buttonGroup.get());
    tween::fadeTo(*_buttonGroup, 0, 0.25);
    if (toAButton) return;
    _answering = afterSeconds(untilHeLooks, [this] {
        _buttonGroup->setTakesTaps(true);
        tween::fadeTo(*_buttonGroup, 1, 0.25);
    });
}

// The buttons

// What he skips goes at once, but softly.
void ModalPostGame::tapSkip() {
    Renderer::dissolve();
    if (_queue) _queue->skip();
}

void ModalPostGame::fastForward(bool swapSetting) {
    if (swapSetting) _fastForwardEnabled = !_fastForwardEnabled;
    FastForward::choose(_fastForwardEnabled);
    FastForward::report(_fastForwardEnabled);
    _fastForwardButtonStates->toState(_fastForwardEnabled ? StateClass::of<SharedFastForward::StateFast>()
                                                          : StateClass::of<SharedFastForward::StateNormal>());
    Tweens::current().setSpeed(_fastForwardEnabled ? FastForward::speed() : 1, this);
    if (!swapSetting) return;
    StringLocalized state(_fastForwardEnabled ? "fast_forward_on" : "fast_forward_off");
    _fastForwardPopupText->animateScrollUpAndFade({state.value()});
}

// Missions begin with the events, which a level reached here may open.

void ModalPostGame::setupEventUnlock() {
    if (Helpers::IsFeatureUnlocked(Constants::FeatureUnlocks::EventsId)) return;
    Game::Me()->getRowSet("feature_unlocks")->onUpdate.add(this, &ModalPostGame::featureUnlocksUpdated);
}

void ModalPostGame::featureUnlocksUpdated(TabulonRow* row) {
    if (row && row->getInt("type") == Constants::FeatureUnlocks::EventsId && row->getInt("unlocked") == 1)
        Server::MissionsSync();
}
