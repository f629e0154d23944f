/*
 * Lets the sample speakers of the developer menu talk, one layout after another, and looks at both
 * of their lines. The samples are opened once per test, so each layout must have finished before
 * the next is chosen.
 */
#include "features/tutorial/dialog/shared_tutorial_dialog.hpp"
#include "features/tutorial/run/tutorial.hpp"
#include "tests/journeys/support/journey.hpp"

using Zolvane::Tutorial::Tutorial;

namespace {
class TutorialDialogJourney : public Journey {
protected:
    void openSamples() {
        begin("dev");
        tap("developer");
        tapText("Speaking");
        run(0.5);
    }
    static bool speaking() { return Scene::current().findComponent<SharedTutorialDialog>() != nullptr; }
};
}  // namespace

TEST_F(TutorialDialogJourney, ATapShowsTheWholeLineAndTheNextOneGoesOn) {
    openSamples();
    for (const char* layout : {"From the right", "From the left", "Above", "Below", "In the middle", "Caption"}) {
        tapText(layout);
        // This tap comes while the line is still being written and completes it; the next one
        // moves on.
        tap("tapScreen");
        look(layout);
        tap("DialogTapBlocker");
        look("its second line", 2.5);
        tap("DialogTapBlocker");
        // Waits for the dialog to go as well, otherwise the next tap could land on the old one.
        waitFor([] { return Tutorial::Running().empty() && !speaking(); });
    }
}

TEST_F(TutorialDialogJourney, MascotsAndCardsSpeakAsWell) {
    openSamples();
    for (const char* layout : {"Counting", "Mascot", "Mascot, right", "Card"}) {
        tapText(layout);
        run(1);
        look(layout, 2.5);
        // The view compares the characters, where two plain pointers would compare addresses. A
        // card is led on by its own button.
        const char* onward = std::string_view(layout) == "Card" ? "card/go" : "DialogTapBlocker";
        tap(onward);
        look("its second line", 2.5);
        tap(onward);
        waitFor([] { return Tutorial::Running().empty(); });
        run(1.5);
    }
}
