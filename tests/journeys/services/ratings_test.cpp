#include "common/platform/navigation.hpp"
#include "data/user/user.hpp"
#include "engine/scene/scene.hpp"
#include "engine/services/scripted_outside.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/context_queue.hpp"
#include "services/practice/practice_pages.hpp"
#include "services/ratings/modal_rating.hpp"
#include "services/ratings/publishing_ratings.hpp"
#include "services/ratings/rating_get.hpp"
#include "services/support/modal_support.hpp"
#include "tests/journeys/support/journey.hpp"

namespace {
class RatingsJourney : public Journey {
protected:
    void comeBackFromABingo() {
        int64_t called = stored("stats", "total_call_bingos")["c"].integer();
        server.setRow(me(), "stats", "total_call_bingos", {{"name", "total_call_bingos"}, {"c", called + 1}});
        send("EmptyRequest");
        Helpers::reloadContext();
        run(3);
    }
    // Whether the lobby would ask now.
    bool asks() {
        auto passed = std::make_shared<bool>();  // when it asks, that comes with the dialog's end
        Scene::current().findComponent<RatingGet>()->run([passed] { *passed = true; });
        run(0.6);
        return !*passed;
    }
    int64_t answer() { return stored("personal")["rating_state"].integer(); }
};
}  // namespace

TEST_F(RatingsJourney, WhoLikesItHereHangsUpStarsAndTellsTheStore) {
    begin({.player = "settled", .profile = "phone-android"});
    comeBackFromABingo();
    EXPECT_FALSE(asks()) << "so soon after the start";
    run(300);
    EXPECT_TRUE(asks());
    look("do you like it");
    back();
    run(1);
    EXPECT_FALSE(dialog());
    EXPECT_EQ(answer(), 0);
    comeBackFromABingo();
    EXPECT_FALSE(asks()) << "not now";

    restart(day);
    run(300);
    EXPECT_FALSE(asks()) << "nothing went well yet";
    comeBackFromABingo();
    EXPECT_TRUE(asks());
    Vec2 yes = Scene::current().find("StateEnjoyingGame/yes")->worldRect().centre();
    for (int tap = 0; tap < 2; ++tap) robot.tapAt(yes);  // the second one gives no star
    look("stars");
    back();
    run(1);
    EXPECT_FALSE(dialog());
    EXPECT_EQ(answer(), 2);

    pass(day + 2);
    comeBackFromABingo();
    EXPECT_FALSE(asks()) << "he has put it off twice";
    pass(day);
    comeBackFromABingo();
    EXPECT_TRUE(asks());
    tap("star5");
    look("five", 1);
    EXPECT_EQ(answer(), 4);
    EXPECT_EQ(stored("personal")["rating"], Value(5));
    tapText("rating_share");
    waitFor([&] { return dialog<ModalPracticeStore>(); });
    tap("star4");
    look("store");
    back();
    run(1);
    EXPECT_EQ(answer(), 5);
    pass(30 * day);
    comeBackFromABingo();
    EXPECT_FALSE(asks());
}

TEST_F(RatingsJourney, WhoDoesNotIsAskedWhyAndLeftAloneForThreeDays) {
    begin("settled");
    run(300);
    comeBackFromABingo();
    EXPECT_TRUE(asks());
    tapText("rating_not_enjoying");
    look("why");
    tapText("rating_write");
    waitFor([&] { return dialog<ModalSupport>(); });
    back();
    run(1);
    EXPECT_FALSE(asks());
    pass(2 * day);
    comeBackFromABingo();
    EXPECT_FALSE(asks());
    pass(day + 2);
    comeBackFromABingo();
    EXPECT_TRUE(asks());
}

TEST_F(RatingsJourney, TheLobbyAsksBetweenItsGiftsAndItsOffers) {
    server.setSetting("lobby_pop_ups_per_visit", 9);
    begin({.player = "settled", .popUps = true});
    waitFor([] { return MonoModal::CloseAll(), !ContextQueue::Running(); });
    Game::Me()->defaultRow()->set("skip_main_queue_pops", 0);
    run(300);
    comeBackFromABingo();
    bool asked = false;
    for (int i = 0; i < 12 && !asked; ++i) {
        run(3);
        asked = dialog<ModalRating>();
        if (!asked) back();
    }
    EXPECT_TRUE(asked);
}

TEST_F(RatingsJourney, OnlyWhoGivesAllStarsIsSentToTheStore) {
    using Response = PublishingRatings::ExternalPromptResponse;
    begin({.player = "settled", .profile = "phone-android"});
    EXPECT_FALSE(PublishingRatings::getRatings()) << "nobody has started it";
    int32_t stars = 4;
    Response response = Response::Later;
    int sent = 0;
    PublishingRatings::Start([&](auto answer) { answer(stars); }, [&](auto answer) { ++sent, answer(response); }, false,
                             {}, "https://apps.apple.com/app/id1", "market://details?id=example.marigale.bingo");
    EXPECT_TRUE(PublishingRatings::getRatings());
    run(1);
    EXPECT_EQ(sent, 0);
    EXPECT_FALSE(PublishingRatings::getRatings());

    server.setRow(me(), "users", "", {{"rating", 0}});
    send("EmptyRequest");
    stars = 5;
    EXPECT_TRUE(PublishingRatings::getRatings());
    run(1);
    EXPECT_EQ(sent, 1);
    EXPECT_FALSE(PublishingRatings::getRatings()) << "later, he said";
    pass(day + 2);
    send("EmptyRequest");
    response = Response::Okay;
    EXPECT_TRUE(PublishingRatings::getRatings());
    waitFor([&] { return dialog<ModalPracticeStore>(); });
    pass(9 * day);
    send("EmptyRequest");
    EXPECT_FALSE(PublishingRatings::getRatings());
}
