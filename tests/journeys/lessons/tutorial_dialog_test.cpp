#include "common/templates/templates.hpp"
#include "data/user/user.hpp"
#include "engine/draw/canvas_group.hpp"
#include "features/tutorial/dialog/dialog.hpp"
#include "features/tutorial/dialog/tutorial_dialog_layouts.hpp"
#include "features/tutorial/mascot/shared_mascot_dialog.hpp"
#include "features/tutorial/run/tutorial.hpp"
#include "features/tutorial/steps/shared_tutorial_block.hpp"
#include "framework/root/game.hpp"
#include "services/ads/ad_player.hpp"
#include "tests/journeys/support/journey.hpp"

using Zolvane::Tutorial::SharedTutorialBlock;
using Zolvane::Tutorial::Tutorial;
using Zolvane::Tutorial::TutorialPtr;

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
    static bool over() { return Tutorial::Running().empty(); }
    static Object& layer() { return *CanvasManager::GetLayer(CanvasManager::Layer::DoNotDestroy); }
    // A tutorial of these dialogs, each with its own fields.
    static TutorialPtr say(const std::vector<std::string>& dialogs) {
        std::string steps;
        for (const std::string& fields : dialogs)
            steps += (steps.empty() ? "" : ",") +
                     (R"({"kind": "Dialog", "dialogTemplate": "shared/sharedTutorialDialogTop", )" + fields + "}");
        TutorialPtr made = Tutorial::read("said", R"({"steps": [)" + steps + "]}");
        made->play({}, Tutorial::Start::AtOnce);
        return made;
    }
    static std::string lines(const std::string& ending) {
        return R"("dialogs": [{"localizationKey": "tutorial_line", "endingMode": ")" + ending + R"("}])";
    }
};
}  // namespace

TEST_F(TutorialDialogJourney, ATapShowsTheWholeLineAndTheNextOneGoesOn) {
    openSamples();
    for (const char* layout :
         {"From the right", "From the left", "Popping in", "Above", "Below", "In the middle", "Caption"}) {
        tapText(layout);
        tap("tapScreen");
        look(layout);
        tap("DialogTapBlocker");
        look("its second line", 2.5);
        tap("DialogTapBlocker");
        waitFor([] { return over() && !speaking(); });
    }

    tapText("Above");
    run(0.5);
    int taps = 0;
    for (Vec2 place = Scene::current().root().worldRect().centre(); !over(); ++taps) robot.tapAt(place), robot.run(0.2);
    EXPECT_LE(taps, 10) << "he hurries, and most of his taps are lost";
}

TEST_F(TutorialDialogJourney, AButtonLeadsOn) {
    openSamples();
    tapText("Button leads on");
    for (const char* speaker : {"Tilde", "Otto", "Henrik", "Cosima", "Perpetua", "Ombry"}) {
        tapText(speaker);
        tapText(speaker[0] == 'T'   ? "From the left"
                : speaker[0] == 'C' ? "Above"
                : speaker[0] == 'O' ? "From the right"
                                    : "Below");
        run(1.2);
        look(speaker, 2.5);
        robot.tapAt(Scene::current().find("button/label")->worldPosition());
        run(0.6);
        tapText("button_continue");
        waitFor([] { return over() && !speaking(); });
    }
}

TEST_F(TutorialDialogJourney, WhatASpeakerGivesFliesToThePurse) {
    openSamples();
    tapText("With a gift");
    auto purse = [] { return Game::Me()->getRowSet("currencies")->getOrCreate("27")->getLong("amount"); };
    int64_t before = purse();
    for (const char* layout : {"From the right", "From the left"}) {
        tapText(layout);
        run(1);
        look(layout, 2.5);
        tap("DialogTapBlocker");
        run(2.5);
        tap("DialogTapBlocker");
        waitFor([] { return over() && !speaking(); });
    }
    EXPECT_EQ(purse(), before + 2);
}

TEST_F(TutorialDialogJourney, MascotsAndCardsSpeakAsWell) {
    openSamples();
    for (const char* layout : {"Counting", "Mascot", "Mascot, right", "Card"}) {
        tapText(layout);
        run(1);
        look(layout, 2.5);
        const char* onward = std::string_view(layout) == "Card" ? "card/go" : "DialogTapBlocker";
        tap(onward);
        look("its second line", 2.5);
        tap(onward);
        waitFor(over);
        run(1.5);
    }
}

TEST_F(TutorialDialogJourney, WhatAScreenLendsItGetsBackInItsPlace) {
    openSamples();
    Object& gift = *Scene::current().find("lifted");
    Vec2 place = gift.worldPosition();
    tapText("Look right");
    tapText("Lift the gift");
    look("lifted", 0.6);
    EXPECT_EQ(gift.parent(), CanvasManager::GetLayer(CanvasManager::Layer::TopMost));
    EXPECT_FLOAT_EQ(Scene::current().find("halves/left")->get<CanvasGroup>()->alpha(), 0.85f);
    tapText("Put it back");
    run(0.2);
    EXPECT_EQ(gift.parent()->name(), "halves");
    EXPECT_NEAR((gift.worldPosition() - place).length(), 0, 0.5);
}

TEST_F(TutorialDialogJourney, WheneverATutorialIsKilledNothingOfItsVoicesStays) {
    begin("dev");
    size_t before = layer().children().size();
    for (const char* view : {"sharedTutorialDialog", "sharedTutorialDialogFade", "SharedMascotDialog"})
        for (double moment : {0.0, 0.5, 1.2, 4.0, 5.5}) {
            SCOPED_TRACE(std::string(view) + " after " + std::to_string(moment));
            TutorialPtr said =
                say({R"("key": "own", "dialogTemplate": "shared/)" + std::string(view) + R"(", )" + lines("None"),
                     R"("key": "own", )" + lines("WaitForTap")});
            run(moment);
            said->forceKill();
            run(3);
            EXPECT_EQ(layer().children().size(), before);
            EXPECT_FALSE(AdPlayer::Paused());
        }

    say({R"("clearingMode": "Retain", )" + lines("None")});
    waitFor(over);
    EXPECT_TRUE(speaking()) << "kept for the next dialog";
    Game::loadContext(Game::CurrentContext());
    run(1);
    EXPECT_FALSE(speaking()) << "but not for the next screen";
    tap("developer");
}

TEST_F(TutorialDialogJourney, WhoSkipsACardHasTheScreenBack) {
    begin({.player = "settled", .rows = R"({"personal": {"": {"vovudi_vevov_seen": 1}}})"});
    size_t before = layer().children().size();
    TutorialPtr lesson = Tutorial::read("lesson", R"({"steps": [{"kind": "Blocker"},
        {"kind": "Dialog", "dialogTemplate": "shared/sharedTutorialPopup", "dialogs": [{"localizationKey": "tutorial_line", "endingMode": "None"}]}]})");
    lesson->play({}, Tutorial::Start::AtOnce);
    look("card", 1);
    EXPECT_TRUE(AdPlayer::Paused());
    tapText("button_skip");
    run(0.5);
    EXPECT_TRUE(over());
    EXPECT_FALSE(AdPlayer::Paused());
    EXPECT_EQ(layer().children().size(), before);
}

TEST_F(TutorialDialogJourney, AConversationKeepsItsBubble) {
    begin("dev");
    say({lines("None"), R"("clearingMode": "Clear", )" + lines("WaitForTap"),
         R"("clearingMode": "Clear", )" + lines("Duration")});
    waitFor([] { return Scene::current().find("DialogTapBlocker"); });
    EXPECT_EQ(Scene::current().findComponents<SharedTutorialDialog>().size(), 1u);
    tap("DialogTapBlocker");
    run(0.2);
    EXPECT_EQ(Scene::current().findComponents<SharedTutorialDialog>().size(), 2u) << "one leaves, one comes";
    waitFor([] { return over() && !speaking(); }, 15);

    say({R"("clearingMode": "Clear", "dialogs": [{"localizationKey": "no_such_text", "text": "The author's own"}])"});
    waitFor([&] { return textAt("plank/bubble/words") == "The author's own"; });
    expectError("Can't find localization: no_such_text");
    waitFor(over);
}

TEST_F(TutorialDialogJourney, ABubbleComesInOnceHoweverOftenItIsAsked) {
    begin("dev");
    for (const char* view : {"", "Left", "Top", "Bottom", "Fade", "Unlock"}) {
        SCOPED_TRACE(view);
        auto* bubble = Helpers::Create<SharedTutorialDialog>(Text("shared/sharedTutorialDialog" + std::string(view)));
        int told = 0;
        bubble->intro({});
        run(0.1);
        bubble->play("default", "Two words", [&] { ++told; }, {}, nullptr, nullptr);
        waitFor([&] { return told > 0; });
        bubble->skipStep();
        run(1);
        EXPECT_EQ(told, 1);
        EXPECT_TRUE(bubble->isTextSet());
        bubble->object().destroy();
    }
}
