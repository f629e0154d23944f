/*
 * Tests how the amounts that a screen shows part from the server's and come back to them. The
 * fixture gives the player 100 of currency 14, puts a manager on a screen and tells it that the
 * player was fetched; after that a test changes the server's row and compares the local one and
 * both deltas.
 */
#include "data/user/user.hpp"
#include "net/commands/server_command.hpp"
#include "sync/local/local_inventory_manager.hpp"
#include "tests/net/server_test.hpp"

namespace {
class LocalInventory : public ServerTest {
protected:
    LocalInventory() {
        auto& server = TabulonAuthorityServer::Singleton();
        server.addDef("user", {{"currencies", List{"type"}}, {"keepsakes", List{"type", "week"}}});
        server.becomePlayer({"43", {}});
        serverSays(100);
        manager = &Object::make("screen").add<LocalInventoryManager>();
        LocalInventoryManager::info.field("_rowSetsInInventory")->read(manager, List{"currencies", "keepsakes"});
        (*ServerBase::OnAfterGetMe)();
    }
    static void serverSays(int amount) {
        (*Game::Me())["currencies"]->update({{"key", "14"}}, {{"type", 14}, {"amount", amount}});
    }
    static int shown() { return (*Game::Me())["local_currencies"]->get(14)->getInt("amount"); }
    std::pair<int, int> deltas() {
        return {manager->getLocalDelta("currencies", true, {14}), manager->getLocalDelta("currencies", false, {14})};
    }

    LocalInventoryManager* manager;
};
}  // namespace

TEST_F(LocalInventory, TheShownAmountOnlyChangesWhenTheGameSaysSo) {
    serverSays(120);
    serverSays(150);
    EXPECT_EQ(shown(), 100);
    // 30 is the last step, from 120 to 150; -50 is the shown 100 less the server's 150.
    EXPECT_EQ(deltas(), std::pair(30, -50));

    manager->addToRow("currencies", 45, {14});
    manager->makeLocalRow("currencies", {14});
    manager->subtractZmlFromLocal(*TabulonML::Make(
        R"([{"type":"cell","rowSet":"currencies","rowKey":"14","column":"amount","operator":">=","target":5}])"));
    // 100 + 45 - 5: makeLocalRow leaves a row that is already there as it stands.
    EXPECT_EQ(shown(), 140);

    manager->resetAllLocalRows();
    EXPECT_EQ(shown(), 150);
    EXPECT_EQ(deltas(), std::pair(0, 0));
    manager->addToRow("keepsakes", 2, {7, 12});
    // A key of two columns is joined by a bar, in the order of the row set's columns.
    EXPECT_EQ((*Game::Me())["local_keepsakes"]->getKey("7|12")->getInt("amount"), 2);
}

TEST_F(LocalInventory, APlayerThatIsFetchedAgainIsFollowedOnceAndNotByADeadScreen) {
    (*ServerBase::OnAfterGetMe)();
    serverSays(130);
    EXPECT_EQ(deltas(), std::pair(30, -30));
    manager->object().destroyNow();
    frames();
    serverSays(160);
    EXPECT_EQ(LocalInventoryManager::Instance(), nullptr);
    // The local row belongs to the player and outlives the screen.
    EXPECT_EQ(shown(), 100);
}

TEST_F(LocalInventory, WhatAnEarlierScreenHasShownCanBeSetRightOnOneThatDoesNotFollowIt) {
    manager->object().destroyNow();
    serverSays(160);
    // OnAfterGetMe is not fired again, so this manager follows nothing.
    Object::make("next screen").add<LocalInventoryManager>().resetLocalRow("currencies", {14});
    EXPECT_EQ(shown(), 160);
}

TEST_F(LocalInventory, WhatIsNoLongerFollowedShowsTheServersAmount) {
    serverSays(150);
    manager->removeListener("currencies", {14});
    EXPECT_EQ(shown(), 150);
}
