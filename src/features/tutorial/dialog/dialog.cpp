#include "features/tutorial/dialog/dialog.hpp"

#include <algorithm>
#include <unordered_map>

#include "base/text/elements.hpp"
#include "common/localization/localizations.hpp"
#include "common/localization/reading_time.hpp"
#include "common/localization/string_localized.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/ml/value_lookup.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/draw/tap_area.hpp"
#include "engine/scene/scene.hpp"
#include "engine/ui/button.hpp"
#include "features/tutorial/dialog/i_tutorial_dialog.hpp"
#include "features/tutorial/run/tutorial.hpp"
#include "framework/canvas/transform_extensions.hpp"
#include "framework/root/game.hpp"

using Zolvane::Tutorial::Dialog;
using Line = Dialog::DialogText;

const ClassInfo Dialog::info("Dialog", &TutorialStep::info, makes<Dialog>(),
                             {field("dialogTemplate", &Dialog::dialogTemplate),
                              field("clearingMode", &Dialog::clearingMode), field("speaker", &Dialog::speaker),
                              field("data", &Dialog::data), field("key", &Dialog::key),
                              field("dialogs", &Dialog::dialogs), field("endingDelay", &Dialog::endingDelay)},
                             {method("skipTextStep", &Dialog::skipTextStep),
                              method("skipDialogNextAction", &Dialog::skipDialogNextAction)});
template <>
const std::vector<Field> ConvertStruct<Line>::fields{field("localizationKey", &Line::localizationKey),
                                                     field("text", &Line::text),
                                                     field("endingMode", &Line::endingMode),
                                                     field("endingDelay", &Line::endingDelay),
                                                     field("dialogData", &Line::dialogData),
                                                     field("hasBlocker", &Line::hasBlocker),
                                                     field("blocker", &Line::blocker),
                                                     field("isLocalized", &Line::isLocalized),
                                                     field("pendingUpdates", &Line::pendingUpdates)};

namespace Zolvane::Tutorial {
namespace {
const EnumNames<Dialog::ClearingMode> clearingModeNames("Dialog.ClearingMode",
                                                        {{"Retain", Dialog::ClearingMode::Retain},
                                                         {"RetainIntro", Dialog::ClearingMode::RetainIntro},
                                                         {"Clear", Dialog::ClearingMode::Clear},
                                                         {"ClearIntroOutro", Dialog::ClearingMode::ClearIntroOutro}});
const EnumNames<Dialog::EndingMode> endingModeNames("Dialog.EndingMode",
                                                    {{"None", Dialog::EndingMode::None},
                                                     {"Duration", Dialog::EndingMode::Duration},
                                                     {"WaitForTap", Dialog::EndingMode::WaitForTap},
                                                     {"Custom", Dialog::EndingMode::Custom}});

// What shows the lines, by key. They outlive their step and even their tutorial; after that they go with the screen.
PerWorld<std::unordered_map<Text, Ref<Object>>> retainedViews;

ITutorialDialog* dialogOn(const Object* object) {
    if (object)
        for (Component* component : object->components())
            if (auto* dialog = dynamic_cast<ITutorialDialog*>(component)) return dialog;
    return nullptr;
}
}  // namespace

void Dialog::play(Action callback, int step) {
    TutorialStep::play(std::move(callback), step);
    if (key.empty()) key = "default";
    _doNextSkip = false;
    _currentIndex = 0;
    Ref<Object>& retained = (*retainedViews)[key];
    if (!retained) retained = makeView();
    _view = retained;
    if (!_view) return playCallback();
    if (!view()) throw GameError("\"" + dialogTemplate.string() + "\" cannot show a tutorial's lines");
    watchView();
    doNext();
}

Object* Dialog::makeView() {
    if (dialogTemplate.empty()) Log::error("A dialog of the tutorial " + parent().name().string() + " has no template");
    Object* made = dialogTemplate.empty() ? nullptr : Helpers::CreateSceneObject(dialogTemplate);
    if (made)
        Game::OnBeforeSceneReload->add(made, [made] {
            if (Tutorial::Running().empty()) made->destroy();
        });
    return made;
}

ITutorialDialog* Dialog::view() const {
    return dialogOn(_view.get());
}

// Whoever destroys it, perhaps with its screen, ends the tutorial: nobody else would go on.
void Dialog::watchView() {
    Game::WaitOneFrame(whilePlaying([this] {
        if (_view) return watchView();
        if (!_doNextSkip) parent().forceKill();
    }));
}

Text Dialog::currentSpeaker() const {
    std::optional<Map> content = parent().displayContent();
    const Value* told = content ? content->find("speaker") : nullptr;
    return told ? Convert::text(ValueLookup::Lookup(*told)) : speaker;
}

Map Dialog::values() const {
    Map all = data.copy();
    if (std::optional<Map> own = stepData())
        for (auto& [name, value] : *own) all.set(name, value);
    return all;
}

Text Dialog::wordsOf(const DialogText& line, const Map& values) const {
    bool localized = TypeSelect::Exists("localizations_2") &&
                     Helpers::settingBool("enable_tutorial_localizations_2", false) &&
                     Localizations2::Find(line.localizationKey);
    if (!localized) {
        Log::error("Can't find localization: " + line.localizationKey.string());
        return line.text;
    }
    List parameters;
    if (const List* columns = values["user_row_values"].ifList(); columns && Game::Me())
        for (const Value& column : *columns) parameters.add(Game::Me()->defaultRow()->getString(Convert::text(column)));
    return StringLocalized(line.localizationKey, parameters).value();
}

// One line after the other

const Dialog::DialogText* Dialog::getCurrentDialogText() const {
    return _currentIndex < std::ssize(dialogs) ? &dialogs[static_cast<size_t>(_currentIndex)] : nullptr;
}

bool Dialog::awaitsTap() const {
    const DialogText* line = getCurrentDialogText();
    return line && line->endingMode == EndingMode::WaitForTap;
}

void Dialog::doNext() {
    if (_doNextSkip || !_view) return;
    const DialogText* line = getCurrentDialogText();
    if (!line) {
        if (clearingMode == ClearingMode::Clear || clearingMode == ClearingMode::ClearIntroOutro) {
            retainedViews->erase(key);
            view()->clear();
        }
        return playCallback();
    }
    Map told = values();
    Text words = wordsOf(*line, told);
    double stays = std::max<double>(line->endingDelay, secondsToRead(Elements::count(words)));
    view()->play(currentSpeaker(), words, whilePlaying([this, index = _currentIndex, stays] {
                     if (index == _currentIndex) afterText(stays);
                 }),
                 told, &parent(), this);
}

void Dialog::afterText(double stays) {
    const DialogText* line = getCurrentDialogText();
    if (!line) return;
    if (line->endingMode == EndingMode::None) doneCurrent();
    if (line->endingMode == EndingMode::WaitForTap) createDialogBlocker();
    if (line->endingMode == EndingMode::Duration)
        Game::DelayedCallback(whilePlaying([this, index = _currentIndex] {
                                  if (index == _currentIndex) doneCurrent();
                              }),
                              stays);
}

void Dialog::doneCurrent() {
    if (!active() || !getCurrentDialogText()) return;
    destroyBlocker();
    ++_currentIndex;
    doNext();
}

void Dialog::skipTextStep() {
    removeDialogBlocker();
    doneCurrent();
}

void Dialog::skipDialogNextAction() {
    _doNextSkip = true;
    removeDialogBlocker();
    destroyBlocker();
}

void Dialog::destroyBlocker() {
    const DialogText* line = getCurrentDialogText();
    if (!line || !line->hasBlocker) return;
    if (Object* blocker = Scene::current().find(line->blocker)) blocker->destroy();
}

// The tap for the next line, wherever it comes.
void Dialog::createDialogBlocker() {
    if (_tapToContinue) return;
    Object& made = Object::make("DialogTapBlocker");
    TransformExtensions::SetCanvasLayer(made, CanvasManager::Layer::DoNotDestroy);
    RectLayoutExtensions::SetAndStretchToParentSize(made);
    made.setSizeDelta({600, 600});  // out to the edges, past any notch
    made.add<TapArea>();
    made.add<Button>().onTap.add(this, [this] {
        if (awaitsTap()) skipTextStep();
    });
    _tapToContinue = &made;
}

void Dialog::removeDialogBlocker() {
    if (_tapToContinue) _tapToContinue->destroy();
}

// The end

void Dialog::cleanUp() {
    TutorialStep::cleanUp();
    removeDialogBlocker();
    if (_view) _view->destroy();
}

void Dialog::takeBack() {
    if (_view) _view->destroy();
}

bool Dialog::missingLocalization() const {
    return std::any_of(dialogs.begin(), dialogs.end(), [](const DialogText& line) {
        return line.pendingUpdates || !(line.isLocalized || Localizations2::Find(line.localizationKey));
    });
}
}  // namespace Zolvane::Tutorial
