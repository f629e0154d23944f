/*
 * With both dialogs available, opening the club as a player who has none must leave the search as
 * the single open modal.
 */
#include "features/clubs/hub/modal_club_view.hpp"
#include "tests/framework/ui_test.hpp"

using ClubDoor = UiTest;

TEST_F(ClubDoor, WithoutAClubTheSearchOpens) {
    prefab("modal_alliance_search", R"({"name": "search", "MonoModal": {}})");
    prefab("modal_club_view", R"({"name": "club", "MonoModal": {}})");
    player({});
    Helpers::OpenClub();
    ASSERT_EQ(MonoModal::OpenModals().size(), 1u);
    EXPECT_EQ(MonoModal::OpenModals()[0]->object().name(), "search");
}
