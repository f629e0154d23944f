#include "common/localization/string_localized.hpp"
#include "engine/draw/canvas_group.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/tutorial/education/modal_education1.hpp"
#include "tests/journeys/support/journey.hpp"

namespace {
class EducationJourney : public Journey {
protected:
    static constexpr int tokens = 27;
    static constexpr const char* unpaid = R"({"personal": {"": {"education_20400": 0}}})";

    // The week's event explains itself.
    void openEvent() {
        MonoModal::Make("event_education_" + std::to_string(eventOfTheWeek));
        waitFor([&] { return dialog<ModalEducation1>(); });
    }
    static constexpr int eventOfTheWeek = 7;
};
}  // namespace

TEST_F(EducationJourney, EachIsReadPageByPage) {
    begin("settled");
    for (const char* key : {"modal_progression_education", "modal_classic_education", "event_education_2",
                            "modal_rooms_education", "modal_moonlight_education", "modal_bingo_pass_education",
                            "story_pass_education_1", "modal_education_designer_pass"}) {
        SCOPED_TRACE(key);
        MonoModal::Make(key);
        for (size_t page = 0; page < dialog<ModalEducation1>()->panelCount(); ++page) {
            look(key, 0.8);
            if (dialog<ModalEducation1>()->panelCount() > 1) tap("next");
        }
        EXPECT_EQ(dialog<ModalEducation1>()->currentPanel(), dialog<ModalEducation1>()->panels().front().get());
        tap("okay");
        waitFor([&] { return !dialog(); });
    }
}

TEST_F(EducationJourney, ContestLanternAndPuzzleExplainThemselves) {
    begin("settled");
    for (const char* key : {"modal_daily_tournament_rank", "modal_enchanted_pass_offer", "modal_puzzle_area"}) {
        SCOPED_TRACE(key);
        MonoModal::Make(key);
        look(key, 1);
        tap("info");
        waitFor([&] { return dialog<ModalEducation1>(); });
        look(std::string(key) + " explained", 0.8);
        tap("okay");
        waitFor([&] { return !dialog<ModalEducation1>(); });
        for (int left = 2; left > 0 && dialog(); --left) back(), run(1);  // after the Lantern Pass come its lengths
        EXPECT_FALSE(dialog());
    }
}

TEST_F(EducationJourney, ANewcomerReadsWhenEventsOpen) {
    begin();
    MonoModal::Make("modal_progression_education");
    run(1);
    tap("next");
    look("lights", 0.8);
    EXPECT_TRUE(shows(StringLocalized("education_events_from", {"4"}).value()));
    tap("light3/gains/later");
    run(0.4);
    EXPECT_TRUE(shows("education_with_events"));
    look("with events", 0);
}

TEST_F(EducationJourney, AttentionIsPaidForOnceThoughTheReplyIsLost) {
    begin({.player = "settled", .rows = unpaid});
    int64_t purse = storedAmount(tokens);
    server.loseNextReply("LiveOpsEducationSeen");
    openEvent();
    EXPECT_FALSE(shows("okay"));
    waitFor([&] { return shows("okay"); }, 60);
    EXPECT_TRUE(shows(StringLocalized("education_event_daub", {StringLocalized("item_event_finds").value()}).value()));
    tap("okay");
    waitFor([&] { return dialog<ModalItemsReceived>(); });
    look("paid", 2);
    tapText("button_collect");
    waitFor([&] { return !dialog(); }, 20);
    EXPECT_EQ(MonoModal::OpenModals().front()->rootCanvasGroup().alpha(), 0) << "it lights up once more";
    look("counted", 1);
    EXPECT_EQ(storedAmount(tokens), purse + 100);

    server.forgetCommands();
    openEvent();
    tap("okay");
    waitFor([&] { return !dialog(); });
    EXPECT_TRUE(server.commands("LiveOpsEducationSeen").empty());
}

TEST_F(EducationJourney, ARefusalKeepsNobodyFromReading) {
    begin({.player = "settled", .rows = unpaid});
    server.refuseNext("LiveOpsEducationSeen");
    openEvent();
    waitFor([&] { return shows("okay"); });
    back();
    waitFor([&] { return !dialog(); });
}
