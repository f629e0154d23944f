#include "features/tutorial/mascot/shared_tutorial_popup.hpp"

#include <algorithm>

#include "base/value/convert.hpp"
#include "common/audio/sound_player.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/user/user.hpp"
#include "display/binding/tie_in_dispatcher.hpp"
#include "engine/scene/scene.hpp"
#include "engine/ui/button.hpp"
#include "features/decorating/scroller/modal_vovudi_vevov_scroll_single1.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "features/tutorial/dialog/dialog.hpp"
#include "features/tutorial/dialog/speakers.hpp"
#include "features/tutorial/run/tutorial.hpp"
#include "features/tutorial/run/tutorial_triggers.hpp"
#include "features/tutorial/steps/shared_tutorial_block.hpp"
#include "framework/canvas/transform_extensions.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/root/game.hpp"
#include "framework/widgets/shared_background_fade.hpp"
#include "fx/skeleton/skeleton_animation_controller.hpp"
#include "fx/skeleton/skeleton_character_animation.hpp"

using Popup = SharedTutorialPopup;

const ClassInfo Popup::info("SharedTutorialPopup", &Component::info, makes<Popup>(),
                            {field("_mascotContainer", &Popup::_mascotContainer), field("_button", &Popup::_button),
                             field("_tutorialSkipButton", &Popup::_tutorialSkipButton),
                             field("_onOpenSfx", &Popup::_onOpenSfx)},
                            {method("clear", &Popup::clear), method("tapButton", &Popup::tapButton),
                             method("tapEducation", &Popup::tapEducation),
                             method("skipTutorial", &Popup::skipTutorial)},
                            {function("hasSeenPreviousTutorial", &Popup::hasSeenPreviousTutorial)});

namespace {
LiveOperation* eventCalled(const Text& name) {
    Value id = Helpers::NamingService(name);
    return id.none() ? nullptr : LiveOps::FindItemByContentId(Convert::integer32(id).value_or(0));
}
// The dialog that explains it, or none.
Text educationOf(const LiveOperation* event) {
    return event ? Convert::text(event->data()["education_modal"]) : Text();
}
}  // namespace

Popup* Popup::Make() {
    auto* made = Helpers::Create<Popup>("shared/sharedTutorialPopup");
    return made ? made->make() : nullptr;
}

void Popup::onStarted() {
    TransformExtensions::SetCanvasLayer(object(), CanvasManager::Layer::DoNotDestroy);
    TabulonRowPtr personal = Game::Me() ? Game::Me()->personal() : nullptr;
    if (_tutorialSkipButton)
        _tutorialSkipButton->setActive(personal && personal->getInt(ModalVovudiVevov::SkipFunctionFlag) == 1);
}

// A line

void Popup::play(const Text& speaker, const Text& text, Action callback, const Map& dict, Tutorial* parent, Dialog*) {
    if (_onOpenSfx) SoundPlayer::PlayPrioritySoundClip(_onOpenSfx);
    _tutorial = parent;
    _callback = std::move(callback);

    TieInDataSourcePtr record = TieInDataSource::make(Map());
    if (!dict.has("persist_animated_character"))
        if (TypeRowPtr row = Zolvane::Tutorial::speakerRow(speaker)) {
            record->set("speaker", row->getRaw("sprite"));
            record->set("speaker_name", Zolvane::Tutorial::speakerName(row));
        }
    if (dict.has("flip_speaker") && _mascotContainer)
        _mascotContainer->setScale({-_mascotContainer->scale().x, _mascotContainer->scale().y});
    if (const Value* name = dict.find("liveOp")) _op = eventCalled(Convert::text(*name));
    if (const Map* about = _op && dict.has("liveOp") ? _op->displayContent()["tutorial_content"].ifMap() : nullptr)
        for (auto& [key, value] : *about) record->set(key, value);
    if (dict.has("cheer")) Game::DelayedCallback(whileAlive(this, [this] { cheer(); }), 1);

    record->set("education", dict.has("liveOp") && !educationOf(_op.get()).empty());
    record->set("dialog", text);
    if (TypeRowPtr row = parent ? parent->tutorialTypeRow() : nullptr; row && row->hasColumn("payout"))
        record->set("payout", Value::box(row->getZML("payout")));
    if (auto* bindings = object().get<TieInDispatcher>()) bindings->dispatch(record);
    if (_button) _button->setInteractable(true);
}

void Popup::cheer() {
    if (auto* mascot = object().getBelow<SkeletonAnimationController>()) mascot->playExciteOnStart();
    if (auto* character = object().getBelow<SkeletonCharacterAnimation>())
        character->playExcited(false, whileAlive(character, [character] { character->playIdle(true); }));
}

void Popup::clear() {
    object().destroy();
}

void Popup::callBack() {
    if (Action done = std::exchange(_callback, {})) done();
}

void Popup::tapButton() {
    if (_button) _button->setInteractable(false);
    callBack();
}

void Popup::tapEducation(const Text& key) {
    if (!_op) _op = eventCalled(key);
    if (Text dialog = educationOf(_op.get()); !dialog.empty()) MonoModal::Make(dialog);
    callBack();
}

// Skipping

// The tutorial ends here, whoever listens: otherwise it would keep its holds for ever.
void Popup::skipTutorial() {
    _callback = {};
    SharedBackgroundFade::DestoryModalBlocker();
    Ref<Tutorial> skipped = _tutorial;
    (*onTutorialSkipped)();
    if (skipped && skipped->isPlaying()) skipped->forceKill();
    if (auto* blocker = Scene::current().findComponent<Zolvane::Tutorial::SharedTutorialBlock>())
        blocker->object().destroy();
    object().destroy();
    getStartingSupplyPayout();
}

bool Popup::hasSeenPreviousTutorial() {
    return Helpers::TutorialWasSeen("vovudiVevov1") || Helpers::TutorialWasSeen("vovudiVevov2");
}

void Popup::getStartingSupplyPayout() {
    if (auto* rooms = Scene::current().findComponent<ModalVovudiVevovScrollSingle1>()) rooms->payStartSupplyBox({});
}
