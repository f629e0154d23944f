/*
 * Plays a two-line sample conversation in whichever dialog template is asked for. The setters only
 * store speaker, button and gift; speak() turns them into steps, writes these as JSON for
 * Tutorial::read() and plays the result at once. One run at most is held in _shown, and it is
 * killed when another starts or the panel is destroyed.
 */
#include "base/value/json.hpp"
#include "engine/scene/scene.hpp"
#include "features/tutorial/dialog/tutorial_dialog_layouts.hpp"
#include "features/tutorial/run/tutorial.hpp"

using Zolvane::Tutorial::Tutorial;

namespace {
// The developer menu's panel of everything in which a tutorial's lines can stand.
class SpeakingSamples : public Component {
    REGISTERED_CLASS
    void speak(const Text& dialogTemplate) {
        // A template ending in "Popup" gets "None" for both lines, even with a button. Other
        // templates get "Custom" when the button is on, since the button then ends the line; null
        // lets each line keep its own "WaitForTap".
        const char* byButton = dialogTemplate.view().ends_with("Popup") ? "None" : _button ? "Custom" : nullptr;
        Map told{{"cheer", 1}};
        if (_button) told.set("button_localization", "button_continue");
        List lines;
        for (auto& [key, ending, move] : {std::tuple("tutorial_welcome", "WaitForTap", "Greet"),
                                          std::tuple("tutorial_tap_number", "WaitForTap", "Thoughtful")})
            lines.add(
                Map{{"localizationKey", key}, {"endingMode", byButton ? byButton : ending}, {"dialogData", move}});
        if (_gift)
            told.set("payout", Json::read(R"([{"type": "cell", "rowSet": "currencies", "rowKey": "27",
                                               "column": "amount", "operator": "+=", "target": 1}])"));
        // "Retain" keeps the bubble after its last line, so that animatePayout still finds it; the
        // "Clear" step at the end takes it away.
        List steps{Map{{"kind", "Blocker"}, {"templatePath", "shared/sharedTutorialDim"}},
                   Map{{"kind", "Dialog"},
                       {"dialogTemplate", dialogTemplate},
                       {"clearingMode", "Retain"},
                       {"speaker", _speaker},
                       {"data", told},
                       {"dialogs", lines}},
                   Map{{"kind", "Blocker"}, {"blockAction", "ClearBlock"}}};
        if (_gift) {
            steps.add(Map{{"kind", "CallComponentMethod"},
                          {"className", "SharedTutorialDialog"},
                          {"methodName", "animatePayout"}});
            // Leaves the payout a second to fly before the bubble is cleared.
            steps.add(Map{{"kind", "Sleep"}, {"duration", 1}});
        }
        steps.add(Map{{"kind", "Dialog"}, {"clearingMode", "Clear"}});
        if (_shown) _shown->forceKill();
        _shown = Tutorial::read("speaking", Json::write(Map{{"steps", steps}}));
        // The unlock caption is closed by hand when the run ends, whatever the flag says.
        auto end = [](bool) {
            if (auto* caption = Scene::current().findComponent<SharedTutorialDialogProgressionUnlock>())
                caption->manualClose();
        };
        if (_shown) _shown->play(end, Tutorial::Start::AtOnce);
    }
    void choose(const Text& speaker) { _speaker = speaker; }
    void setButton(bool button) { _button = button; }
    void setGift(bool gift) { _gift = gift; }
    void onDestroyed() override {
        if (_shown) _shown->forceKill();
    }

    Text _speaker = "1";
    bool _button = false, _gift = false;
    Zolvane::Tutorial::TutorialPtr _shown;
};
const ClassInfo SpeakingSamples::info("SpeakingSamples", &Component::info, makes<SpeakingSamples>(), {},
                                      {method("speak", &SpeakingSamples::speak),
                                       method("choose", &SpeakingSamples::choose),
                                       method("setButton", &SpeakingSamples::setButton),
                                       method("setGift", &SpeakingSamples::setGift)});
}  // namespace
