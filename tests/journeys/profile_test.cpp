#include "features/social/profile/modal_profile_v2.hpp"
#include "tests/journeys/support/journey.hpp"

using ProfileJourney = Journey;

TEST_F(ProfileJourney, Sketch) {
    begin("settled");
    ModalProfileV2::Make({});
    look("profile", 1);
    dialog<ModalProfileV2>()->toTab(ModalProfileV2::TabCollections);
    look("looks", 1);
}
