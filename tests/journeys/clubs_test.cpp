#include "features/clubs/hub/modal_club_view.hpp"
#include "tests/journeys/support/journey.hpp"

using ClubsJourney = Journey;

TEST_F(ClubsJourney, ACallDaubsTheCard) {
    begin("settled");
    tap("knobs/club");
    run(9);  // what others have called comes first
    look("hub");
    tap("callAndHold");
    run(5);
    look("called");
    EXPECT_EQ(storedAmount(13), 23);
    back();
    waitFor([&] { return !ModalClubView::IsClubOpen(); });
}
