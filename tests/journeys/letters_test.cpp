#include "features/collections/payout/modal_items_received.hpp"
#include "features/social/letters/modal_message_compose.hpp"
#include "features/social/letters/modal_messages.hpp"
#include "features/social/letters/modal_messages_settings.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "tests/journeys/support/journey.hpp"

class LettersJourney : public Journey {
protected:
    void openLetters() {
        tap("knobs/letters");
        waitFor([&] { return dialog<ModalMessages>(); });
        run(1.2);
    }
    void collect() {
        waitFor([&] { return dialog<ModalItemsReceived>(); });
        run(2);
        back();
        waitFor([&] { return dialog<ModalMessages>(); });
    }
    size_t letters() { return server.rows(me(), "messages").size(); }
};

TEST_F(LettersJourney, RegularsWriteAndPutSomethingIn) {
    begin("settled");
    openLetters();
    look("none");
    back();
    pass(day);
    run(2);
    restart(day);
    int64_t tokens = storedAmount(27);
    EXPECT_EQ(letters(), 2u);
    look("lobby");
    openLetters();
    look("letters");
    server.loseNextReply("MessagesOpenAttachment");
    tapText("button_open");
    collect();
    EXPECT_EQ(storedAmount(27), tokens + 100);
    look("one opened");
    tapText("button_collect_all");
    collect();
    EXPECT_EQ(storedAmount(27), tokens + 200);
    tap("knobs/throwAway");
    waitFor([&] { return letters() == 1; });
    look("thrown away");
}
