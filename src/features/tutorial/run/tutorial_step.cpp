#include "features/tutorial/run/tutorial_step.hpp"

#include "features/tutorial/run/tutorial.hpp"
#include "framework/screens/context.hpp"
#include "net/pipeline/server_request.hpp"

namespace Zolvane::Tutorial {
const ClassInfo TutorialStep::info("TutorialStep", nullptr, nullptr,
                                   {field("id", &TutorialStep::_id), field("displayName", &TutorialStep::_displayName),
                                    field("version", &TutorialStep::_version),
                                    field("message", &TutorialStep::_message)});

void TutorialStep::init(Tutorial& tutorial) {
    _isPaused = tutorial.isPaused();
    if (std::exchange(_parent, &tutorial)) return;
    tutorial.onTutorialPaused.add(this, &TutorialStep::onTutorialPaused);
    tutorial.onTutorialResumed.add(this, &TutorialStep::onTutorialResumed);
}

void TutorialStep::play(Action callback, int step) {
    _playCallback = std::move(callback);
    _step = step;
    _playing = std::make_unique<Tracked>();
}

void TutorialStep::cleanUp() {
    _playing.reset();
    _playCallback = {};
}

void TutorialStep::playCallback() {
    if (Action done = endWithoutCallback()) done();
}

Action TutorialStep::endWithoutCallback() {
    _playing.reset();
    return std::exchange(_playCallback, {});
}

void TutorialStep::attempt(const std::function<void()>& part) {
    _parent->attempt(part);
}

void TutorialStep::completeWhen(std::function<bool()> holds) {
    if (holds()) return playCallback();
    Game::WaitOneFrame(whilePlaying([this, holds] { completeWhen(holds); }));
}

void TutorialStep::whenThere(std::function<Tracked*()> find, std::function<void(Tracked&)> then, std::string what) {
    constexpr int tenSeconds = 100;
    Action missing = [what = std::move(what)] { throw GameError(what + " is not there"); };
    lookAgain(std::move(find), std::move(then), std::move(missing), tenSeconds);
}

void TutorialStep::ifThere(std::function<Tracked*()> find, std::function<void(Tracked&)> then, Action otherwise) {
    constexpr int threeSeconds = 30;  // its dialog may still be on its way
    lookAgain(std::move(find), std::move(then), std::move(otherwise), threeSeconds);
}

void TutorialStep::lookAgain(std::function<Tracked*()> find, std::function<void(Tracked&)> then, Action missing,
                             int looks) {
    if (guides() && _parent->wasLeft()) return _parent->giveUp();
    if (Tracked* found = find()) return then(*found);
    if (looks == 0) return missing();
    int left = ServerRequest::AllAnswered() ? looks - 1 : looks;  // it may come with a reply
    Game::DelayedCallback(whilePlaying([this, find, then, missing, left] { lookAgain(find, then, missing, left); }),
                          0.1);
}

std::optional<Map> TutorialStep::stepData() const {
    std::optional<Map> content = _parent->displayContent();
    const Map* own = content ? (*content)["_steps"][ToString().view()].ifMap() : nullptr;
    return own ? std::optional(*own) : std::nullopt;
}

Component* TutorialStep::findModuleByName(std::string_view name) {
    if (!Game::Context()) return nullptr;
    for (Component* component : Game::Context()->object().components())
        if (component->classInfo()->name() == name) return component;
    return nullptr;
}
}  // namespace Zolvane::Tutorial
