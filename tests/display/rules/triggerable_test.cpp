#include "display/rules/tabulon_ml_triggerable.hpp"

#include "data/user/my_rows.hpp"
#include "engine/files/files.hpp"
#include "engine/files/memory_folder.hpp"
#include "tests/data/ml/rules_test.hpp"

namespace {
std::string* made = nullptr;

class TriggerTestPopup : public Component, public TabulonMLTriggerable::ITabulonMLTriggerable {
    REGISTERED_CLASS
public:
    void make(const TypeRowPtr& row) override { *made += row->getString("name").string() + " "; }
};
const ClassInfo TriggerTestPopup::info("TriggerTestPopup", &Component::info, makes<TriggerTestPopup>());
}  // namespace

TEST_F(RulesTest, rowsAreTriggeredOnce) {
    auto folder = std::make_unique<MemoryFolder>();
    folder->write("templates/popup.json", R"({"TriggerTestPopup":{}})");
    Files::useResources(std::move(folder));
    made = &told;
    table("offers", R"({"1":{"name":"seen","rule":[]},"2":{"name":"now","rule":[]},"3":{"name":"none"},
        "4":{"name":"broken","rule":[{"type":"abstract","class":"?"}]},
        "5":{"name":"later","rule":[{"type":"cell","rowSet":"currencies","rowKey":1,"column":"amount",
                                     "operator":">","target":100}]}})");
    set("hats", 1, "triggered", 1);
    auto triggers = Template::read("triggers", R"({"TabulonMLTriggerable":{"_typeTableName":"offers",
        "_tabulonMLColumn":"rule","_rowSetName":"hats","_triggerTemplate":"popup"}})");

    Object& first = triggers->copy();
    EXPECT_EQ(take(), "now ");
    set("currencies", 1, "amount", 100);
    first.destroy();
    frames();
    set("currencies", 1, "amount", 101);
    set("currencies", 1, "amount", 100);
    EXPECT_EQ(take(), "");  // it is gone

    triggers->copy();
    EXPECT_EQ(take(), "");
    set("currencies", 1, "amount", 101);
    set("currencies", 1, "amount", 102);
    EXPECT_EQ(take(), "later ");

    Game::MyRows("hats")->reset();  // as after a restart
    set("hats", 1, "triggered", 1);
    triggers->copy();
    EXPECT_EQ(take(), "");
}
