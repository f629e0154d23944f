/*
 * Follows tutorials through their whole life: whether they may start, how their steps pass and
 * wait, what they send to the server, and what remains when they end or are killed. Most are
 * played through the fixture's tutorial(), and some by trigger key or by players in the scene. A
 * plain play() first asks the server, and only when it agrees do the steps run and the ads and the
 * back key get held; Start::AtOnce runs the steps within the call. Frames are therefore let pass
 * before a test looks at a plain play.
 */
#include "tests/features/tutorial/tutorial_fixture.hpp"

// The steps are 0 and 1 mark, 2 Sleep, 3 FlagSeen and 4 the wait for the door.
TEST_F(TutorialTest, ItKeepsItselfToItsEndAndTellsTheServerOfOneStepAFrame) {
    tutorial("intro_v2", mark + "," + mark + R"(, {"kind": "Sleep", "duration": 0.25}, {"kind": "FlagSeen"}, )" +
                             R"({"kind": "WaitForSceneObject", "path": "door"})")
        ->play(tellsEnd());
    EXPECT_FALSE(AdPlayer::Paused()) << "not before the server has agreed";
    seconds(2);
    EXPECT_TRUE(AdPlayer::Paused());
    std::string sent;
    for (const Map& post : posts)
        for (const char* key : {"c", "tutorial", "step", "variant"})
            if (post.has(key)) (sent += post[key].text()) += ' ';
    // The start names the whole file, intro_v2, while the steps give intro and variant 2 apart.
    // Steps 0 and 1 are passed without a post of their own. The start, step 2, the seen mark and
    // step 4 make the four posts.
    EXPECT_THAT(sent, testing::StartsWith("TutorialStart intro_v2 TutorialStep intro 2 2 "));
    EXPECT_THAT(sent, testing::AllOf(testing::HasSubstr("TutorialSeen2 intro "), testing::HasSubstr("intro 4 2")));
    EXPECT_EQ(posts.size(), 4u);

    Object::make("door");
    frames();
    EXPECT_EQ(take() + running(), "done ");
    EXPECT_FALSE(AdPlayer::Paused());
    // The tutorial has given its hold on the back key back, so one more release finds nothing to
    // release.
    EXPECT_FALSE(backKeyWasHeld());
}

TEST_F(TutorialTest, ItsRowAndTheServerDecideWhetherItStarts) {
    struct Case {
        Map row, mine;
        const char* outcome;
    };
    // With max_starts 3 a third start is still allowed and a fourth is not. With 0, as with the
    // fixture's -1, the starts are not limited. The last row names another asset than the file
    // that is played. A refused case expects no command at all, so it never asked the server.
    const Case cases[] = {
        {{{"active", 0}}, {}, "refused "},
        {{{"req_ml", "0"}}, {}, "refused "},
        {{}, {{"seen", 1}}, "refused "},
        {{{"max_starts", 3}}, {{"starts", 3}}, "refused "},
        {{{"max_starts", 3}}, {{"starts", 2}}, "done TutorialStart"},
        {{{"max_starts", 0}}, {{"starts", 9}}, "done TutorialStart"},
        {{{"asset_name", "another"}}, {}, "refused "},
    };
    for (const Case& each : cases) {
        // Every case has a name of its own, so the user's row from one cannot decide the next.
        std::string name = "t" + std::to_string(&each - cases);
        (*Game::Me())["tutorials"]->getOrCreate(name)->setNativeData(each.mine);
        tutorial(name, mark, each.row)->play(tellsEnd());
        frames(4);
        std::string ended = take();
        EXPECT_EQ(ended + commands(), each.outcome) << name;
    }
    // Now the row allows it and the server does not. The answer has code 0, and the tutorial ends
    // as refused without having held the ads.
    answer = [](const Map&) { return R"({"code":0})"; };
    tutorial("late", mark)->play(tellsEnd());
    frames(4);
    EXPECT_EQ(take(), "refused ");
    EXPECT_FALSE(AdPlayer::Paused());
}

TEST_F(TutorialTest, KilledAtAnyStepItLeavesNothingAndNeverGoesOn) {
    tutorial("inner", R"({"kind": "Sleep", "duration": 1})");
    const std::string waits[] = {R"({"kind": "Sleep", "duration": 1})",
                                 R"({"kind": "WaitForSceneObject", "path": "door"})",
                                 R"({"kind": "TabulonMLWait", "mlString": ")" + std::string(hasThreeStars) + "\"}",
                                 R"({"kind": "PlayTutorial", "targetTutorial": "tutorials/inner"})", forever};
    for (const std::string& wait : waits) {
        // After 0 frames the server has not agreed yet and nothing is held; after 6 the wait is
        // under way with its blockers and holds. The expectation on Paused below tells the two
        // apart.
        for (int after : {0, 6}) {
            SCOPED_TRACE(wait + std::to_string(after));
            // The round before left 3 here, with which the rule would be met from the start.
            stars()->set("amount", 0);
            TutorialPtr played =
                tutorial("t", R"({"kind": "Blocker"}, {"kind": "Blocker"},)" + wait + R"(, {"kind": "FlagSeen"})");
            played->play(tellsEnd());
            frames(after);
            EXPECT_EQ(AdPlayer::Paused(), after > 0);
            played->forceKill();
            // A second kill must do nothing: no second ending told and no hold released twice.
            played->forceKill();
            played.reset();
            // Now everything the waits were waiting for comes true: the door, the three stars and
            // the time of the sleeps. A tutorial still listening would go on to FlagSeen and send
            // it.
            Object& door = Object::make("door");
            stars()->set("amount", 3);
            seconds(2);
            door.destroy();
            EXPECT_EQ(take() + running(), "");
            EXPECT_THAT(commands(), testing::Not(testing::HasSubstr("Seen")));
            EXPECT_EQ(blockers(), 0u);
            EXPECT_EQ(TabulonML::ActiveZMLs(), 0);
            EXPECT_FALSE(AdPlayer::Paused());
            // Read before backKeyWasHeld, which empties the log.
            EXPECT_EQ(logged, "");
            EXPECT_FALSE(backKeyWasHeld());
        }
    }
}

TEST_F(TutorialTest, FinishedWithoutSuccessItKeepsItsHoldsUntilTheyAreReleased) {
    TutorialPtr played = tutorial("t", R"({"kind": "Sleep"})");
    played->play(tellsEnd(), Tutorial::Start::AtOnce);
    // The ending is told and the blockers go, but the ads stay held until releaseHolds is called.
    played->finish(false);
    EXPECT_EQ(take(), "refused ");
    EXPECT_EQ(blockers(), 0u);
    EXPECT_TRUE(AdPlayer::Paused());
    played->releaseHolds();
    played->releaseHolds();
    // One new hold has to be enough to pause again, which shows that the second release took
    // nothing away.
    AdPlayer::PauseSet();
    EXPECT_TRUE(AdPlayer::Paused());
}

TEST_F(TutorialTest, ASleepDoesNotCountAPauseAndNoStepWaitsForWhatCannotCome) {
    TutorialPtr played =
        tutorial("t", R"({"kind": "Sleep", "duration": 0.01}, {"kind": "PlaySFX", "waitForCallback": true},
        {"kind": "TabulonMLWait"}, {"kind": "WaitForNoModals"}, {"kind": "Sleep", "duration": 1})");
    played->play(tellsEnd(), Tutorial::Start::AtOnce);
    // No frame has passed since play, and the first four steps are already behind: a very short
    // sleep, a sound to wait for without a sound named, a wait without a rule, and a wait for
    // dialogs when none is open.
    EXPECT_EQ(played->playingStep(), 4);
    played->pause();
    // Five times the length of the sleep. After unpause the whole second is still to come: at 0.8
    // it is not over, at 2.3 it is.
    seconds(5);
    EXPECT_EQ(blockers(), 1u);
    played->unpause();
    seconds(0.8);
    EXPECT_EQ(take(), "");
    seconds(1.5);
    EXPECT_EQ(take(), "done ");
    EXPECT_EQ(blockers(), 0u);
}

TEST_F(TutorialTest, ItWaitsForARuleAndForTheLastDialog) {
    Files::resources().write("templates/test/d.json", R"({"name": "d", "MonoModal": {}})");
    TypeSelect::Singleton().register_(
        "prefabs", TypeTable::make("prefabs", {{"1", Map{{"key", "d"}, {"path", "d"}, {"data", "{}"}}}}));
    // Two dialogs, so that closing one is not enough.
    MonoModal::Make("d");
    MonoModal::Make("d");
    TutorialPtr played = tutorial("t", R"({"kind": "TabulonMLWait", "mlString": ")" + std::string(hasThreeStars) +
                                           R"("}, {"kind": "WaitForNoModals"})");
    played->play(tellsEnd(), Tutorial::Start::AtOnce);
    // With 2 the rule is not met and step 0 stays, which is 2 - 2. With 3 it is met and step 1
    // begins, which is 3 - 2.
    for (int amount : {2, 3}) {
        stars()->set("amount", amount);
        frames(2);
        EXPECT_EQ(played->playingStep(), amount - 2);
    }
    for (const char* ended : {"", "done "}) {
        MonoModal::OpenModals().back()->close();
        frames(2);
        EXPECT_EQ(take(), ended);
    }
}

TEST_F(TutorialTest, AFileWithAFaultIsNotPlayedAtAll) {
    // In turn: no steps, two kinds that are not accepted as steps, a field that Sleep does not
    // have, a value of the wrong type, and a step that is no object. Each must give null and a
    // line in the log.
    for (const char* steps : {"", R"({"kind": "Image"})", R"({"kind": "TutorialStep"})",
                              R"({"kind": "Sleep", "long": 1})", R"({"kind": "Sleep", "duration": "x"})", "7"}) {
        EXPECT_EQ(tutorial("t", steps), nullptr) << steps;
        EXPECT_NE(std::exchange(logged, {}), "");
    }
    // The file itself has no fault and lies beside the tutorials' folder, so it is the path
    // leading out of the folder that is refused.
    Files::resources().write("secret.json", R"({"steps": [)" + mark + "]}");
    EXPECT_EQ(Helpers::TutorialCreate("../secret"), nullptr);
}

TEST_F(TutorialTest, TheFirstWhoseTimeHasComeIsPlayedInTheVariantOfThePlayersGroup) {
    // This row has the key "late" too and comes first, but its rule "0" never lets it start, so
    // the next row with the key is taken. No row is left with the key "early", and the list below
    // passes over it.
    tutorial("early", forever, {{"key_name", "late"}, {"req_ml", "0"}});
    tutorial("late", forever);
    tutorial("late_v0", forever);
    tutorial("gone", forever, {{"asset_name", "nowhere"}});
    auto none = [this] { tell("none"); };

    Helpers::TriggerTutorialWithKey("late", none);
    // Group 7 gets variant 0 of "late", so the same key now leads to late_v0. The first trigger
    // came before the user had a group and played "late" itself.
    TypeSelect::Singleton().register_(
        "bucket_test_buckets",
        TypeTable::make("bucket_test_buckets", {{"7", Map{{"tutorial_variants", R"({"late": 0})"}}}}));
    Game::Me()->personal()->set("bucket_id", 7);
    Helpers::TriggerTutorials({"early", "late"}, none);
    EXPECT_EQ(take() + running(), "late late_v0 ");

    // An empty list and a row whose asset has no file both end in the fallback.
    Helpers::TriggerTutorials({}, none);
    Helpers::TriggerTutorialWithKey("gone", none);
    EXPECT_EQ(take(), "none none ");

    (*Game::Me())["tutorials"]->getOrCreate("late")->set("starts", 50);
    // 2 is the id of "late", the second row written. Its 50 starts do not matter, because
    // max_starts is -1.
    EXPECT_TRUE(Helpers::TutorialAvailable(2));
    (*Game::Me())["tutorials"]->getOrCreate("late")->set("seen", 1);
    EXPECT_FALSE(Helpers::TutorialAvailableFromKey("late"));
}

TEST_F(TutorialTest, PlayersTakeTurnsAndThoseThatHaveGoneAreLeftOut) {
    for (const char* name : {"a", "b", "c", "d", "e"}) tutorial(name, forever);
    Object &a = player("a"), &b = player("b");
    player("c");
    player("d");
    frames(4);
    EXPECT_EQ(running(), "a ");
    // b goes while it is still waiting and a while it is playing. The turn must pass over b and
    // come to c.
    b.destroy();
    a.destroy();
    frames(4);
    EXPECT_EQ(running(), "c ");
    // The next one in the queue begins within finish, without a frame in between.
    Tutorial::Running()[0]->finish(true);
    EXPECT_EQ(running(), "d ");
    // Outside the queue it does not wait for d and plays beside it.
    player("e", R"(, "useTutorialQueue": false)");
    frames();
    EXPECT_EQ(running(), "d e ");
}

TEST_F(TutorialTest, APlayerWaitsForItsRulePaysAndPlaysOnlyOnce) {
    tutorial("Daub Tutorial!", mark);
    std::string rule = hasThreeStars;
    // The same rule serves as a condition and as a price list: doPlayMLString waits until the
    // amount is 3, while the two payments add 3 each. So 3 becomes 6 at the start and 9 at the
    // end. An empty doNotPlayMLString holds nothing back.
    player("Daub Tutorial!", R"(, "doNotPlayMLString": "", "doPlayMLString": ")" + rule + R"(", "payOnStart": ")" +
                                 rule + R"(", "payOnComplete": ")" + rule + "\"");
    frames(4);
    EXPECT_EQ(commands(), "");
    stars()->set("amount", 3);
    frames(8);
    ASSERT_EQ(posts.size(), 2u);
    // The seen mark is made from the tutorial's name, with the space turned into an underscore and
    // the exclamation mark dropped.
    EXPECT_EQ(posts.back()["tutorial"], Value("seen_Daub_Tutorial"));
    EXPECT_EQ(commands(), "TutorialStart TutorialSeen2");
    EXPECT_EQ(stars()->getInt("amount"), 9);

    // With the mark set in the user's personal data, a new player of the same tutorial does not
    // even ask the server.
    Game::Me()->personal()->set("seen_Daub_Tutorial", "1");
    player("Daub Tutorial!");
    frames(4);
    EXPECT_EQ(commands(), "");
}

TEST_F(TutorialTest, ABlockerLetsTapsThroughToItsTargetAlone) {
    Object* layer = CanvasManager::GetLayer(CanvasManager::Layer::UI);
    Object& screen = Template::read("s", R"({"name": "s", "children": [
        {"name": "yes", "at": [-200, 0], "size": [100, 100], "Image": {}, "Button": {}},
        {"name": "no", "at": [200, 0], "size": [100, 100], "Image": {}, "Button": {}}]})")
                         ->copy(layer);
    for (Object* button : screen.children())
        button->get<Button>()->onTap.add([this, button] { tell(button->name().view()); });
    SharedTutorialBlock& block = SharedTutorialBlock::Make(CanvasManager::Layer::DoNotDestroy, "missing");
    block.setTarget(screen.child("yes"));
    block.OnBlockHit.add([this] { tell("hit"); });
    block.OnBlockMiss.add([this] { tell("miss"); });
    // Taps "yes" first and then "no", so the words told can be matched to the taps.
    auto tapBoth = [&] {
        for (Object* button : screen.children()) Robot().tapAt(button->toWorld({}));
        return take();
    };
    // The finger goes down on "no" and comes up on "yes". While only the target may be tapped this
    // is neither a hit nor a miss.
    auto swipeToYes = [&] {
        Vec2 yes = screen.child("yes")->toWorld({}), no = screen.child("no")->toWorld({});
        Robot().dragFrom(no, yes - no);
        return take();
    };
    frames();
    EXPECT_EQ(tapBoth(), "yes hit miss ");
    EXPECT_EQ(swipeToYes(), "");
    // Now a tap anywhere counts as one on the target: tapping "no" taps "yes", and so does the
    // swipe.
    block.allowClickAnywhere = true;
    EXPECT_EQ(tapBoth(), "yes hit yes hit ");
    EXPECT_EQ(swipeToYes(), "yes hit ");
    // Nothing gets through and nothing is told, though the blocker still covers both buttons.
    block.allowClick = false;
    EXPECT_EQ(tapBoth(), "");
    // Without its image the blocker catches no taps, so both buttons answer for themselves again.
    block.disableImage();
    EXPECT_EQ(tapBoth(), "yes no ");
}
