/*
 * Plays a decorating season on a small tree of areas, rooms and decorations. The fixture writes
 * recipes, supplies and a progression row, schedules the operation and lets it start; the tests
 * then set craft counts and stock directly and ask nodes, season, progress bars and toasts what
 * they make of it. Nodes come in two forms: ones that stand alone and read the type tables, and a
 * tree whose owner caches each node.
 */
#include "base/value/convert.hpp"
#include "data/ml/leaves/cell.hpp"
#include "features/decorating/event/progress_crafting_operation.hpp"
#include "features/decorating/progress/payout_view.hpp"
#include "features/decorating/progress/shared_crafting_progress.hpp"
#include "features/decorating/toast/shared_vovudi_vevov_toast.hpp"
#include "features/decorating/tree/crafting_base.hpp"
#include "services/alerts/alert_manager.hpp"
#include "tests/features/liveops/operations_test.hpp"

using testing::ElementsAre;
using testing::UnorderedElementsAre;

namespace {
using Season = ProgressCraftingLiveOperation;

// Areas 1 and 2 with rooms 11, 12, 21, 22, each with two decorations: 111, 112 … A decoration costs two of a supply.
class SeasonTest : public OperationsTest {
protected:
    SeasonTest() {
        const int32_t supplies[] = {1, 2, 3, 1, 4, 3, 5, 6};
        // Starts behind the last supply and steps back before each use, while the loops run from
        // decoration 222 down to 111. Read forwards, the array therefore belongs to 111, 112, 121,
        // 122, 211, 212, 221, 222; supplies 1 and 3 are each needed in two places.
        const int32_t* supply = std::end(supplies);
        for (int32_t area : {2, 1}) {
            recipe(area, "[]");
            for (int32_t room : {area * 10 + 2, area * 10 + 1}) {
                // The first room of an area has no condition; the second opens once the first has
                // been crafted, so 12 waits for 11 and 22 for 21.
                recipe(room, "[]",
                       room % 10 == 1 ? List() : List{cell("crafting_recipes", room - 1, ">=", 1, "crafts")});
                for (int32_t piece : {2, 1})
                    recipe(room * 10 + piece, List{cell("crafting_items", *--supply, ">=", 2)});
            }
        }
        for (int32_t id = 1; id <= 6; ++id) row("crafting_items", id, {{"rarity", id}});
        row("lo_crafting_progression", 1, {{"name", "Rooms"}, {"description", ""}, {"root_nodes", List{1, 2}}});
        schedule(1, -5, 600,
                 R"({"class_name": "ProgressCraftingLiveOperation", "typeTables": {"lo_crafting_progression": 1}})",
                 {{"category", "vovudi_vevov"}});
        create();
        seconds(1);
    }
    // The id carries the place in the tree: 112 has parent 11 and sequence 2, 11 has parent 1, and
    // an area gets parent 0. Decoration 112 alone has no limit on its crafts.
    static void recipe(int32_t id, const Value& cost, const List& unlock = {}) {
        row("crafting_recipes", id,
            {{"name", id},
             {"sprite", "icons/craft"},
             {"parent_node", id / 10},
             {"node_sequence", id < 10 ? 0 : id % 10},
             {"req_ml", "[]"},
             {"cost", cost},
             {"max_crafts", id == 112 ? -1 : 1},
             {"display_content", Map{{"unlock_ml", Json::write(unlock)}}}});
    }
    // Sets the count and nothing else: no supply is spent and no parent is updated.
    static void craft(int32_t id) { set("crafting_recipes", id, "crafts", 1); }
    static void own(int32_t supply, int32_t amount) { set("crafting_items", supply, "amount", amount); }
    static Season& season() { return *Season::GetActiveLiveOp(); }
};

struct Piece;
struct Pieces : CraftingBase<Piece> {
    std::vector<Piece*> RootNodes() override { return {GetCraftingNodeById(1)}; }
    Piece* GetCraftingNodeById(int32_t id) override;
};
struct Piece final : CraftingNodeBase<Piece> {
    Piece(int32_t id, Pieces& owner) : CraftingNodeBase(id, owner) { addChildNodes(id); }
    // Runs inside the constructor and asks the owner for each child, so making one node makes the
    // whole branch below it. The pointers kept here own nothing.
    void addChildNodes(int32_t id) override {
        for (auto& child : GetChildTypeRowsOfNode(id))
            _childNodes.push_back(_craftingBase.GetCraftingNodeById(child->id()));
    }
};
Piece* Pieces::GetCraftingNodeById(int32_t id) {
    // The right side is evaluated first, so the children are in the cache before their parent.
    // Since an id is built once, nodes can be compared by address, and they live as long as the
    // cache keeps them.
    if (!_cache.contains(id)) _cache[id] = std::make_unique<Piece>(id, *this);
    return _cache[id].get();
}
}  // namespace

TEST_F(SeasonTest, NodesKnowTheirTreeAndFollowThePlayer) {
    CraftingNode piece(111), again(112), room(12);
    EXPECT_EQ(piece.getRootParent().nodeId(), 1);
    EXPECT_EQ(piece.getNextSibling()->nodeId(), 112);
    EXPECT_FALSE(piece.getPreviousSibling() || again.getNextSibling() || CraftingNode(1).getParentNode());
    EXPECT_EQ(room.childNodes().front().nodeId(), 121);
    EXPECT_THROW(CraftingNode(9), GameError);

    EXPECT_FALSE(piece.canCraft() || room.isUnlocked());
    own(1, 2);
    own(2, 2);
    EXPECT_TRUE(piece.canCraft() && season().checkNodeNew(CraftingNode(11)));
    for (int32_t id : {111, 112, 11}) craft(id);
    // 112 can be crafted again because its supply is still there and its crafts are unlimited; 111
    // has reached its limit of one. Room 12 is open because 11 now counts as crafted.
    EXPECT_TRUE(again.canCraft() && room.isUnlocked());
    EXPECT_FALSE(piece.canCraft() || season().checkNodeNew(again));
}

TEST_F(SeasonTest, AnOwnedTreeCountsItsLeaves) {
    Piece& area = *Object::make("tree").add<Pieces>().RootNodes().front();
    Piece& room = *area.childNodes().front();
    EXPECT_EQ(room.getNextSibling()->childNodes().back()->getRootParent(), &area);
    EXPECT_FALSE(area.hasCraftedLeaf() || room.getNextSibling()->isUnlocked());
    craft(111);
    craft(112);
    int32_t total = 0, crafted = 0;
    area.countCompletedLeaves(total, crafted);
    // Area 1 has the leaves 111, 112, 121 and 122, of which the first two are crafted.
    EXPECT_EQ(std::pair(total, crafted), std::pair(4, 2));
    // Two crafted leaves are not enough: the room goes by the children_crafted count in its own
    // row, which is still to be set.
    EXPECT_FALSE(room.isTreeFullyCrafted());
    set("crafting_recipes", 11, "children_crafted", 2);
    EXPECT_TRUE(room.isTreeFullyCrafted() && !area.isTreeFullyCrafted());
}

TEST_F(SeasonTest, KnowsWhereThePlayerStands) {
    // The counterpart sits at the same place in the other area: 121 and 221, 21 and 11, and for
    // 122 the room 22.
    EXPECT_EQ(season().getAlternateDecor(CraftingNode(121), false)->nodeId(), 221);
    EXPECT_EQ(season().getAlternateVersion(CraftingNode(21), true)->id(), 11);
    EXPECT_EQ(season().getPremiumParent(CraftingNode(122))->nodeId(), 22);
    EXPECT_THAT(season().findAllCraftingItemIds(), ElementsAre(1, 2, 3, 4, 5, 6));
    // Room 11 needs supplies 1 and 2. Room 21 has no condition of its own, yet its supplies are
    // not counted while area 1 is being worked on.
    EXPECT_THAT(season().findAllUnlockedCraftingItemIds(), ElementsAre(1, 2));
    craft(11);
    EXPECT_THAT(season().findAllUnlockedCraftingItemIds(), ElementsAre(1, 2, 3));
    EXPECT_EQ(season().getActiveRoomNode()->nodeId(), 12);
    craft(1);
    EXPECT_TRUE(season().onFinalArea() && !season().isEventComplete());
}

TEST_F(SeasonTest, ShowsWhatIsLackingFirstAndNothingTwice) {
    own(1, 1);
    craft(211);
    std::vector<int32_t> shown = *Season::GetChickletSupplies(Season::Sort::LackingFirst);
    EXPECT_THAT(shown, UnorderedElementsAre(1, 2, 3, 4, 5, 6));
    // The first two places are fixed, the others may come in any order.
    EXPECT_THAT(std::vector(shown.begin(), shown.begin() + 2), ElementsAre(3, 2));
    // Rarity equals the id in these tables, so the order 6 to 1 is falling by either.
    EXPECT_THAT(*Season::GetChickletSupplies(Season::Sort::Full), ElementsAre(6, 5, 4, 3, 2, 1));
}

TEST_F(SeasonTest, AToastTellsWhatNewSuppliesMakePossible) {
    AlertManager::InitAlerts();
    // The stock grows before the toast is asked for, so the season judges by the new amount, as it
    // would after a real payout.
    auto receive = [this](int32_t supply, int32_t amount) {
        TabulonMLPtr payout = TabulonML::Make(List{cell("crafting_items", supply, "+=", amount)});
        TabulonRowSet& stock = *(*Game::Me())["crafting_items"];
        stock.update({{"key", std::to_string(supply)}},
                     {{"type", supply}, {"amount", stock.getOrCreate(supply)->getInt("amount") + amount}});
        Season::TryShowToast(payout, {}, says("looked"));
        seconds(1);
    };
    commands();
    receive(2, 1);
    set("scheduler_data", 1, "has_seen", 1);
    Action release = Season::ToastsPause();
    // This brings supply 2 up to the two that decoration 112 costs, but no toast may come while
    // the pause is held.
    receive(2, 1);
    EXPECT_EQ(take() + commands(), "") << "unseen, and then paused";

    release();
    seconds(1);
    ASSERT_EQ(posts.size(), 1u);
    EXPECT_EQ(posts[0]["toastId"], Value("112"));
    EXPECT_TRUE(Scene::current().find("sharedVovudiVevovToast"));
    EXPECT_EQ(season().alertList()->count(), 1);
    commands();

    seconds(6);
    receive(2, 1);
    // Covers everything told since the pause: one answer in all, and no second toast command for a
    // decoration that was already possible.
    EXPECT_EQ(take() + commands(), "looked ");
    EXPECT_FALSE(Scene::current().find("sharedVovudiVevovToast"));
    EXPECT_EQ((*Game::Me())["crafting_items"]->get(2)->getInt("amount"), 3);
}

TEST_F(SeasonTest, AnAreaIsAsFarAsItsRoomsAndCountsItselfAsOneMore) {
    using Progress = SharedCraftingProgress;
    for (int32_t piece : {111, 121, 122}) craft(piece);
    auto& progress = Object::make("progress").add<Progress>();
    progress.init(Progress::NodeType::Room, CraftingNode(11), false, season());
    // Room 11 has one of its two decorations.
    EXPECT_FLOAT_EQ(progress.getCompleteAmount(Progress::Parent::Without), 0.5f);
    progress.init(Progress::NodeType::Area, CraftingNode(1), false, season());
    // The rooms stand at 0.5 and 1, which makes 1.5 / 2. With the area counted as a third part
    // that isn't crafted yet, it is 1.5 / 3 = 0.5.
    EXPECT_FLOAT_EQ(progress.getCompleteAmount(Progress::Parent::Without), 0.75f);
    EXPECT_FLOAT_EQ(progress.getCompleteAmount(Progress::Parent::Included), 0.5f);
}

TEST_F(SeasonTest, PowerUpsAreShownAsOneAndLooksComeLast) {
    TabulonMLPtr payout = TabulonML::Make(List{cell("customizations", 3, "+=", 1), cell("currencies", 6, "+=", 2),
                                               cell("currencies", 14, "+=", 1500), cell("currencies", 8, "+=", 3)});
    auto told = [](const TabulonMLPtr& shown, const char* column) {
        std::string all;
        for (const TabulonMLPtr& token : shown->tokens()) {
            // Casting to a reference throws if a token is no leaf cell, so an unexpected shape
            // fails the test instead of being skipped.
            auto& item = dynamic_cast<TabulonMLLeafCell&>(*token);
            all += item.rowKey().string() + ":" + Convert::text(item.data()[column]).string() + ";";
        }
        return all;
    };
    // Currencies 6 and 8 are added up, 2 + 3 = 5, under the id passed in; 14 stays by itself, and
    // the look moves from first to last. filterZML groups alike but uses its own id 9.
    EXPECT_EQ(told(PayoutView::condensed(*payout, 57), "target"), "14:1500;57:5;3:1;");
    EXPECT_EQ(told(Object::make("progress").add<SharedCraftingProgress>().filterZML(*payout), "amount_override"),
              "14:x1,500  +;9:x5  +;3:;");
}
