#include "display/binding/tie_in_receiver.hpp"
#include "engine/draw/image.hpp"
#include "engine/layout/groups.hpp"
#include "engine/ui/button.hpp"
#include "net/pipeline/server_time.hpp"
#include "tests/display/payout_test.hpp"

class BindingTest : public PayoutTest {
protected:
    // One element below a dispatcher.
    Object& element(const std::string& components, const std::string& receiver) {
        Object& top =
            Template::read("test", R"({"name": "panel", "TieInDispatcher": {}, "children": [{"name": "title", )" +
                                       components + R"("TieInReceiver": {"dispatcher": "panel", )" + receiver + "}}]}")
                ->copy(&layer());
        dispatcher = top.get<TieInDispatcher>();
        return *top.child("title");
    }
    void show(const char* record) { dispatcher->dispatch(TieInDataSource::make(*read(record).ifMap())); }
    TieInDispatcher* dispatcher = nullptr;
};

TEST_F(BindingTest, StepsWorkOutTheValue) {
    ServerTime::set(1000);
    Game::Me()->defaultRow()->set("name", "Rosalind");
    const struct {
        const char *steps, *shown;
    } cases[] = {
        {"", "5"},
        {R"({"_operation": "DataSourceValue", "_prop1": "name"}, {"_operation": "Wrap", "_prop1": "<", "_prop2": ">"})",
         "<Ann>"},
        {R"({"_operation": "GameDotMe"}, {"_operation": "TabulonObjectToRowSet", "_prop1": "currencies"},
            {"_operation": "RowSetToRow", "_prop1": "27"}, {"_operation": "RowValue", "_prop1": "amount"})",
         "10"},
        {R"({"_operation": "DataSourceValue", "_prop1": "kind"}, {"_operation": "TypeSelect", "_prop1": "currencies"},
            {"_operation": "TypeRowValue", "_prop1": "name"})",
         "Tokens"},
        {R"({"_operation": "DataSourceValue", "_prop1": "end"}, {"_operation": "TimeUntil"}, {"_operation": "TimeToHuman"})",
         "1m 30s"},
        {R"({"_operation": "DataSourceValue", "_prop1": "title"}, {"_operation": "IntConditional", "_oper1": "GreaterThan", "_prop1": "4", "_prop2": "many", "_prop3": "few"})",
         "many"},
        {R"({"_operation": "DataSourceValue", "_prop1": "title"}, {"_operation": "IntConditional", "_oper1": 9, "_prop1": "4"})",
         "5"},
        {R"({"_operation": "DataSourceValue", "_prop1": "title"}, {"_operation": "RowSetCount"}, {"_operation": "MultiplyBy", "_prop1": "0.5"})",
         "2.5"},
        {R"({"_operation": "DataSourceValue", "_prop1": "curve"}, {"_operation": "RunFunction", "_prop1": "title"})",
         "20"},
    };
    for (auto& [steps, expected] : cases) {
        Object& made =
            element(R"("Label": {}, )", R"("_applyTo": "Text", "_postProcesses": [)" + std::string(steps) + "]");
        show(R"({"title": 5, "name": "Ann", "kind": 27, "end": 1090, "curve": "linear/10/2"})");
        EXPECT_EQ(made.get<Label>()->text(), expected) << steps;
    }
}

TEST_F(BindingTest, ValuesShowInManyWays) {
    const struct {
        const char *components, *applyTo, *value;
        std::function<std::string(Object&)> look;
        const char* expected;
    } cases[] = {
        {"", "Enabled", R"("1")", [](Object& on) { return std::to_string(on.activeSelf()); }, "1"},
        {"", "Enabled", R"("2")", [](Object& on) { return std::to_string(on.activeSelf()); }, "0"},
        {"", "Enabled", R"("")", [](Object& on) { return std::to_string(on.activeSelf()); }, "0"},
        {"", "Enabled", "2", [](Object& on) { return std::to_string(on.activeSelf()); }, "1"},
        {"", "Enabled", R"("False")", [](Object& on) { return std::to_string(on.activeSelf()); }, "0"},
        {"", "Scale", "1.5", [](Object& on) { return Format::number(on.scale().x); }, "1.5"},
        {R"("Image": {}, )", "ImageFill", R"("0.25")",
         [](Object& on) { return Format::number(on.get<Image>()->fillAmount()); }, "0.25"},
        {R"("Image": {}, )", "ImageColor", R"("#FF0000")", [](Object& on) { return on.get<Image>()->colour().html(); },
         "#FF0000"},
        {R"("Label": {}, )", "RichLabelText", R"({"en": "Hello"})",
         [](Object& on) { return on.get<Label>()->text().string(); }, "Hello"},
        {R"("Label": {}, "PolishingTextTween": {}, )", "ITieInReceiver", "1200",
         [](Object& on) { return on.get<Label>()->text().string(); }, "1,200"},
        {R"("MLDisplay": {"_chickletTemplate": "chicklet/chickletMLToken"}, )", "MLDisplay",
         R"([{"type": "cell", "rowSet": "currencies", "rowKey": "27", "operator": "+=", "target": 7}])",
         [](Object& on) { return shown(*on.get<MLDisplay>()); }, "7"},
        {R"("Row": {}, )", "LayoutGroup", R"({"_padding": 8, "padding_left": 2, "_padding_left": 4, "spacing": 5})",
         [](Object& on) {
             auto* row = on.get<Row>();
             return Format::number(row->padding().left) + Format::number(row->padding().top) +
                    Format::number(row->spacing());
         },
         "485"},
    };
    for (auto& one : cases) {
        Object& made = element(one.components, R"("_applyTo": ")" + std::string(one.applyTo) + '"');
        show((R"({"title": )" + std::string(one.value) + "}").c_str());
        EXPECT_EQ(one.look(made), one.expected) << one.applyTo << " " << one.value;
    }
}

TEST_F(BindingTest, ReceiversGetTheLastRecordAndLeaveWithTheirObject) {
    Object& title = element(R"("Button": {}, )", R"("_applyTo": "ButtonCallback")");
    for (const char* name : {"first", "second"}) {
        auto record = TieInDataSource::make(Map{{"title", "covered"}});
        record->set("title", Value::box(Action([this, name] { tell(name); })));
        dispatcher->dispatch(record);
    }
    title.get<Button>()->tap();
    EXPECT_EQ(take(), "second ");

    int late = 0;
    dispatcher->register_(dispatcher, [&](const TieInDataSourcePtr&) { ++late; });
    title.destroyNow();
    dispatcher->redispatch();
    EXPECT_EQ(late, 2);
}

TEST_F(BindingTest, ARecordHasLayers) {
    TypeRowPtr type = TypeSelect::Select("currencies", 27);
    TieInDataSource row(tokens()), both(Map{{"name", "Own"}}, type), empty;
    EXPECT_EQ(row.getString("name"), "Tokens");
    EXPECT_EQ(row.getInt("amount"), 10);
    EXPECT_EQ(both.getString("name"), "Own");
    EXPECT_EQ(both.getString("sprite"), "icons/token");
    EXPECT_FALSE(row.hasColumn("name"));
    EXPECT_EQ(empty.getInt("name", 5), 5);
    EXPECT_EQ(TieInDataSource(Map{{"id", 1LL << 32}}).getInt("id", 5), 5);
    both.merge(Map{{"name", "Other"}, {"flag", "0"}, {"on", "True"}}, false);
    EXPECT_EQ(both.getString("name"), "Own");
    EXPECT_FALSE(both.getBool("flag"));
    EXPECT_TRUE(both.getBool("on"));
}
