#include "features/tutorial/dialog/shared_tutorial_dialog.hpp"
#include "features/tutorial/run/tutorial.hpp"
#include "tests/journeys/support/journey.hpp"

using TutorialDialogJourney = Journey;
using Zolvane::Tutorial::Tutorial;

TEST_F(TutorialDialogJourney, ATapShowsTheWholeLineAndTheNextOneGoesOn) {
    begin("dev");
    tap("developer");
    tapText("Tutorials");
    tapText("Speak");
    waitFor([] { return Scene::current().findComponent<SharedTutorialDialog>(); });
    run(1.2);
    look("typing", 0.1);
    tap("tapScreen");
    look("first line");
    tap("DialogTapBlocker");
    look("second", 2);
    tap("DialogTapBlocker");
    waitFor([] { return Tutorial::Running().empty(); });
    run(1);
    EXPECT_EQ(Scene::current().findComponent<SharedTutorialDialog>(), nullptr);
}
