/*
 * Checks the catalogue of looks, the slots they are worn in and the notices about newly won ones.
 * The fixture builds small type tables, gives the player local rows for them and loads the
 * catalogue; the tests then change those rows and watch what the catalogue, the equip command and
 * the lobby's sync make of it. Events are collected as words, and take() reads and empties that
 * collection.
 */
#include "features/collections/looks/customizations.hpp"
#include "features/collections/looks/modal_unlocked_collections.hpp"
#include "sync/looks/customization_sync.hpp"
#include "tests/net/server_test.hpp"

class LooksTest : public ServerTest {
protected:
    LooksTest() {
        table("customizations", R"({
            "1": {"name": "Marigold", "group": 1, "prefab": "{\"prefab\": \"daubs/marigold\"}"},
            "2": {"name": "ink", "group": 1, "display_content": "{\"modal_unlock\": \"modal/ink\"}"},
            "3": {"name": "Éclair", "group": 1, "display_content": "{\"modal_unlock\": \"modal/cake\"}"},
            "99": {"name": "Stray", "group": 1},
            "11": {"name": "Oak", "group": 2}, "12": {"name": "Gilt", "group": 2}})");
        table("customization_slots", R"({"1": {"groups": "[1]", "default_customization": 1},
            "2": {"groups": "[2]", "default_customization": 11, "display_content": "{\"modal_unlock\": \"modal/gone\"}"},
            "3": {"groups": "[1,2]"}})");
        for (const char* rows : {"customizations", "customization_slots"}) Game::Me()->addLocalRowset(rows, {"type"});
        // Both calls must report back, although the second finds the catalogue already built and
        // may not list a look twice.
        for (int i = 0; i < 2; ++i) Customizations::LoadBootStrap([this] { tell("loaded"); });
    }
    static void table(const char* name, const char* rows) {
        TypeSelect::Singleton().register_(name, TypeTable::make(name, *read(rows).ifMap()));
    }
    static TabulonRowPtr own(const char* rowSet, int key) { return (*Game::Me())[rowSet]->getOrCreate(key); }
    // Gives the sync one frame and throws away what was told until then, so that a test hears just
    // what follows.
    CustomizationSync& lobby() {
        auto& sync = Object::make("lobby").add<CustomizationSync>();
        sync.onUnlockableCustomizationsAvailable.add([this] { tell("available"); });
        sync.onUnlockableCustomizationsComplete.add([this] { tell("complete"); });
        frames(1);
        take();
        return sync;
    }
};

TEST_F(LooksTest, TheCatalogueIsBuiltOnceInTheOrderOfNames) {
    EXPECT_EQ(take(), "loaded loaded ");
    std::vector<int32_t> ids;
    for (auto& look : Customizations::CustomizationInfoBlocks->at(1)) ids.push_back(look.tRow()->id());
    // Case and accents don't count: Éclair, ink, Marigold, Stray. Sorting by bytes would give 1,
    // 99, 2, 3.
    EXPECT_THAT(ids, testing::ElementsAre(3, 2, 1, 99));
}

TEST_F(LooksTest, ASlotFallsBackOnItsDefault) {
    // Pairs of the look worn and the look shown. Slot 1 takes group 1, so 2 is shown as it is; 12
    // belongs to group 2, and 7 and -2 have no row, so the default 1 steps in.
    const std::pair<int, int> cases[] = {{0, 1}, {2, 2}, {7, 1}, {12, 1}, {99, 1}, {-2, 1}};
    for (auto [worn, shown] : cases) {
        own("customization_slots", 1)->set("equipped", worn);
        EXPECT_EQ(Customizations::getCustomization(1)->id(), shown) << worn;
        // The fallback is for showing alone: with 7 worn, look 1 is shown but doesn't count as
        // equipped.
        EXPECT_EQ(Customizations::customizationEquipped(1), worn == 0) << worn;
        EXPECT_EQ(Customizations::customizationEquipped(2), worn == 2) << worn;
    }
    EXPECT_EQ(Customizations::getCustomization(3), nullptr);
    EXPECT_EQ(Customizations::getSlotActivePrefab(1, "prefab"), "daubs/marigold");
    EXPECT_THROW(Customizations::getSlotActivePrefab(1, "prefab_bingo"), GameError);

    EXPECT_TRUE(Customizations::customizationUnlocked(1));
    EXPECT_FALSE(Customizations::customizationUnlocked(2));
    own("customizations", 1)->set("unlocked", -1);
    EXPECT_FALSE(Customizations::customizationUnlocked(1));
}

TEST_F(LooksTest, ADoubleTapEquipsOnce) {
    EXPECT_TRUE(DauberHandler::EquipDauber(2));
    EXPECT_FALSE(DauberHandler::EquipDauber(3));
    seconds(1);
    EXPECT_EQ(commands(), "DauberEquip");
    EXPECT_TRUE(DauberHandler::EquipDauber(3));
}

TEST_F(LooksTest, EveryLobbyNoticesWhatIsWon) {
    lobby().object().destroyNow();
    CustomizationSync& sync = lobby();
    // The order matters: had it been unlocked before it was marked as seen, the lobby would have
    // announced it.
    own("customizations", 3)->set("seen_unlocked", 1);
    own("customizations", 3)->set("unlocked", 1);
    EXPECT_TRUE(Customizations::CustomizationInfoBlocks->at(1).front().available());
    EXPECT_EQ(take(), "") << "he has seen that one";

    own("customizations", 2)->set("unlocked", 1);
    own("customizations", 12)->set("unlocked", 1);
    EXPECT_EQ(take(), "available available ");
    // Look 2 is in group 1, which slots 1 and 3 take; look 12 is in group 2, which slots 2 and 3
    // take.
    EXPECT_EQ(sync.slotsDict(), (std::map<int32_t, std::vector<int32_t>>{{1, {2}}, {2, {12}}, {3, {2, 12}}}));

    Helpers::unlockCustomizationsPostgame([this] { tell("nothing"); }, sync);
    EXPECT_FALSE(sync.conversionPending()) << "a missing dialog doesn't keep the next from coming";
    Helpers::unlockCustomizationsPostgame([this] { tell("nothing"); }, sync);
    EXPECT_EQ(take(), "complete nothing ");

    sync.clearOldPendingUnlocks();
    seconds(1);
    EXPECT_EQ(commands(), "Batch[CustomizationSetValue CustomizationSetValue]");
}

TEST_F(LooksTest, WhatALobbyHasNotShownTheNextOneShows) {
    // Won before there is a lobby, so the sync has to find it in the rows when it starts instead
    // of hearing of a change.
    own("customizations", 2)->set("unlocked", 1);
    CustomizationSync& left = lobby();
    left.showCustomizationUnlockAnimation();
    left.clearOldPendingUnlocks();
    left.object().destroyNow();
    EXPECT_TRUE(lobby().conversionPending());
}

TEST_F(LooksTest, MixedLooksTakeTheirSlotsDialog) {
    // Look 2 alone names a dialog here, so that one is used whatever the slot. Looks 2 and 3 name
    // different ones, so the slot decides, and slot 1, which names none, gets the general dialog.
    EXPECT_EQ(ModalUnlockedCollections::GetPrefab({1, 2}, 2), "modal/ink");
    EXPECT_EQ(ModalUnlockedCollections::GetPrefab({2, 3}, 2), "modal/gone");
    EXPECT_EQ(ModalUnlockedCollections::GetPrefab({2, 3}, 1), "modal/modalUnlockedCollections");
}
