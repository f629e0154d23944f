#include "common/localization/string_localized.hpp"
#include "engine/draw/image.hpp"
#include "features/progression/mascot/mascot_entrence.hpp"
#include "features/progression/widgets/chicklet_progression_milestone.hpp"
#include "tests/journeys/support/journey.hpp"
#include "tests/journeys/support/sight.hpp"

using MascotsJourney = Journey;

TEST_F(MascotsJourney, AMascotComesSpeaksAndGoesAndALockNamesItsLevel) {
    begin({.rows = R"({"users": {"": {"dev": 1}}})"});
    auto openPanel = [&] {
        tap("developer");
        tapText("Mascots and locks");
    };
    openPanel();
    look("panel");

    constexpr size_t lines = 4;
    std::vector<std::string> said;
    auto listen = [&](size_t times) {
        for (size_t i = 0; i < times; ++i) {
            tap("speak");
            said.push_back(textAt("stage/line"));
        }
        run(0.1);
    };
    listen(2);
    restart(day);
    openPanel();
    listen(10);
    EXPECT_EQ(std::set(said.begin(), said.begin() + lines).size(), lines) << "each once, whatever comes between";
    for (size_t i = 2; i < said.size(); ++i)
        EXPECT_TRUE(said[i] != said[i - 1] && said[i] != said[i - 2]) << "not so soon again";

    auto* entrance = Scene::current().find("stage/tilde")->get<MascotEntrence>();
    int came = 0, went = 0;
    entrance->entranceComplete.add([&] { ++came; });
    entrance->exitComplete.add([&] { ++went; });
    entrance->animateEntrence();
    entrance->animateExit();  // before he has arrived
    run(1);
    EXPECT_EQ(came * 10 + went, 11);
    EXPECT_EQ(Scene::current().find("tilde/mascot")->scale().x, 0);
    tap("fromRight");
    run(1);
    EXPECT_EQ(Scene::current().find("right/mascot")->scale().x, 1);

    EXPECT_GT(Scene::current().find("marker")->get<ChickletProgressionMilestone>()->payout()->target(), 0);
    tap("pass");
    tap("locked");
    film("bookmark and lock", 1, 4);
    Text opens = StringLocalized("feature_opens_at_level", {StringLocalized("light_5").value(), 9}).value();
    EXPECT_EQ(textAt("note/text"), Sight::withoutMarkup(opens));
    EXPECT_TRUE(Scene::current().find("locked")->get<Image>()->material());
    run(3);
    look("at rest");
}

TEST_F(MascotsJourney, WhoStandsSomewhereSpeaksWhenTapped) {
    begin("settled");
    tap("dailyGift");
    run(2);
    EXPECT_FALSE(Scene::current().find("quip")) << "Mr. Ombry does not speak behind it";
    back();
    run(1);
    tap("perch/tilde");
    look("lobby", 0.4);
    EXPECT_NE(textAt("says/words"), "");
    EXPECT_TRUE(waitFor([] { return !Scene::current().find("perch/says"); }));

    tap("knobs/shop");
    run(1);
    tap("keeperTaps");
    look("shop", 0.4);
    EXPECT_NE(textAt("says/words"), "");
    back();

    tap("knobs/club");
    run(2);
    tap("membersPlace/henrik");
    look("club", 0.4);
    EXPECT_NE(textAt("says/words"), "");
}
