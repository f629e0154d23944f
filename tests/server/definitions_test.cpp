#include "server/definitions/definitions.hpp"

#include <filesystem>

#include "base/log/log.hpp"
#include "base/text/strings.hpp"
#include "base/time/clock.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "common/templates/template_source.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "engine/files/desktop_folder.hpp"
#include "engine/files/files.hpp"
#include "engine/files/memory_folder.hpp"
#include "engine/template/template_files.hpp"
#include "server/definitions/schedule.hpp"
#include "server/definitions/short_rule.hpp"

using testing::IsEmpty;

namespace {
struct DefinitionsTest : testing::Test {
    World world;
    World::Enter here{world};
    std::vector<std::string> complaints;

    DefinitionsTest() {
        Log::setQuiet(true);
        Log::onLine().add([this](LogKind, std::string_view line) { complaints.emplace_back(line); });
    }
};
}  // namespace

// The tables as they are: ids are unique, texts exist, references lead somewhere, rules can be read.
TEST_F(DefinitionsTest, TheTablesAreSound) {
    DesktopFolder home(".");
    Definitions definitions(home);
    definitions.bringInto(world);
    for (const Definitions::Table& table : definitions.tables())
        for (auto& [id, row] : table.rows)
            for (auto& [column, value] : *row.ifMap()) {
                if (!value.text().starts_with("[{\"type\"")) continue;
                List written;
                const Value tokens = Json::read(value.text());
                for (const Value& token : *tokens.ifList()) {
                    Map data = token.ifMap()->copy();
                    data.remove("req");  // which need not hold now
                    written.add(data);
                }
                if (TabulonML::Make(written)->tokens().size() != written.size())
                    complaints.push_back(table.name.string() + ", " + id.string() + ", " + column.string());
            }
    Files::useResources(std::make_unique<DesktopFolder>("content"));
    for (auto& [id, row] : definitions.rows("prefabs")) {
        TemplateSource source(row["path"]);
        bool there = source.bundle.empty() ? bool(TemplateFiles::read(source.path))
                                           : std::filesystem::exists("content/packs/" + source.bundle.string() +
                                                                     "/templates/" + source.path.string() + ".json");
        if (!there) complaints.push_back("no template for prefab " + id.string());
    }
    EXPECT_THAT(complaints, IsEmpty());
}

TEST_F(DefinitionsTest, EditedTablesAreReadAgain) {
    std::string place = testing::TempDir() + "home";
    std::filesystem::remove_all(place);
    DesktopFolder editor(place), home(place);
    editor.write("server/tables/things.tsv", "id\tname\n1\tcup\n");
    editor.write("server/tables/_secret.tsv", "id\tname\n1\tkey\n");
    Definitions definitions(home);
    Text hash = definitions.tables()[1].hash;
    EXPECT_FALSE(definitions.refresh());

    editor.write("server/tables/things.tsv", "id\tname\tthing>things\tnote\n1\tcup\n3\tpot\t1\tx\n");
    std::filesystem::last_write_time(place + "/server/tables/things.tsv",
                                     std::filesystem::file_time_type::clock::now() + std::chrono::seconds(2));
    EXPECT_TRUE(definitions.refresh());
    EXPECT_NE(definitions.tables()[1].hash, hash);
    EXPECT_THAT(complaints, IsEmpty());
    EXPECT_FALSE(definitions.rows("things")["3"].ifMap()->has("note"));
}

// Whoever plays while somebody edits neither loses a table, nor pays for nothing, nor gets rich.
TEST_F(DefinitionsTest, TablesWithAMistakeAreNotTaken) {
    std::string place = testing::TempDir() + "mistaken";
    std::filesystem::remove_all(place);
    DesktopFolder editor(place), home(place);
    const std::string columns = "id\tcost\tpayout\tweight\tnext>things\n";
    const std::string sound = columns + "1\t=currencies/27 >= 5\t=currencies/27 += 5\t1\t1\n";
    editor.write("server/tables/currencies.tsv", "id\tname\n27\ttokens\n");
    editor.write("server/players/row_sets.json", R"({"user": {"currencies": ["type"], "stats": ["type"]}})");
    const std::string room = "id\tcost_ml\tpayout_bingos_per_card\tpayout_blackout_per_card\n7\t0\t0\t0\n";
    editor.write("server/tables/bingo_rooms.tsv", room);
    editor.write("server/tables/things.tsv", sound);
    Definitions definitions(home);
    EXPECT_THAT(complaints, IsEmpty());
    const Value before = definitions.rows("things");

    auto moment = std::filesystem::file_time_type::clock::now();
    auto save = [&](const std::string& text, const std::string& name = "server/tables/things.tsv") {
        editor.write(name, text);
        std::filesystem::last_write_time(place + "/" + name, moment += std::chrono::seconds(5));
        complaints.clear();
        return definitions.refresh();
    };
    const std::pair<std::string, const char*> mistakes[] = {
        {"", "things.tsv:1: there are no rows"},
        {columns, "things.tsv:2: there are no rows"},
        {Strings::replace(sound, "payout", "payouts"), "things.tsv:1: the column payout has gone"},
        {sound + "1\n", "things.tsv:3: the id 1 is taken"},
        {sound + "\t2\n", "things.tsv:3: there is no id"},
        {sound + "2 \t\t\t1\n", "things.tsv:3: the id \"2 \" holds a blank"},
        {columns + "1\t\t\t1\t1\t1\n", "things.tsv:2: more cells than columns"},
        {columns + "1\t@nowhere\n", "things.tsv:2: cost: there is no text @nowhere"},
        {columns + "1\tcurrencies/27 >= 5\n", "things.tsv:2: cost: cannot make sense of"},
        {columns + "1\t=currencies/27 >= -5\n", "things.tsv:2: cost: cannot make sense of"},
        {columns + "1\t=currencies/27 >= 5\n", "things.tsv:2: costs something, but has no payout"},
        {columns + "1\t\t=currencies/72 += 5\n", "things.tsv:2: payout: there is no currencies/72"},
        {columns + "1\t\t=currency/27 += 5\n", "things.tsv:2: payout: there is no currency/27"},
        {columns + R"(1	{"shop":{"currency_id":"72"}})", "things.tsv:2: cost: there is no currency_id 72"},
        {columns + R"(1	{"pregame_prefab":{"1":"pregame_tea"}})", "cost: there is no pregame_prefab pregame_tea"},
        {columns + R"(1	{"typeTables":{"things":9}})", "things.tsv:2: cost: there is no things 9"},
        {columns + R"(1	{"notif_req":"=currencies/72 >= 1"})", "things.tsv:2: cost: there is no currencies/72"},
        {columns + "1\t\t\t1\n2\t\t\t1\n3\t\t\t1\n4\t\t\t1o\n", "things.tsv:5: weight: 1o is no number"},
        {columns + "1\t\t\t0\n", "things: no row has a weight"},
        {columns + "1\t\t\t\t2\n", "things.tsv:2: next: there is no things 2"},
    };
    for (auto& [text, complaint] : mistakes) {
        EXPECT_FALSE(save(text)) << complaint;
        EXPECT_THAT(complaints, testing::Contains(testing::HasSubstr(complaint)));
        EXPECT_EQ(Value(definitions.rows("things")), before) << complaint;
    }
    EXPECT_FALSE(save(Strings::replace(room, "7", "8"), "server/tables/bingo_rooms.tsv"));
    EXPECT_THAT(complaints, testing::Contains(testing::HasSubstr("bingo_rooms, 7: must stay")));
    editor.write("server/tables/bingo_rooms.tsv", room);
    const std::string product = "id\tprice_usd\tpayout\n3\t4.99\t=currencies/27 += 5\n";
    const std::string sale = "id\tpricing\tcost\tpayout\n5\tIAP\t3\t[]\n",
                      turn = "id\tfirst_day\tdays\n1\t2027-03-04\t7\n";
    const std::string code = "id\tpayout\tuntil\n1\t=currencies/27 += 5\t2027-03-04\n";
    const std::string missions =
        "id\tkey\tpayout\trequires\tdeed\n1\tdaubs\t[]\t=stats/mission_daubs.c >= 5\n"
        "2\tmore\t[]\t=stats/mission_more.c >= 9\tdaubs\n";
    const std::string chests = "id\tweight\tpayout\n1\t1\t=currencies/27 += 5\n";
    std::string wheel = "id\twheel\tpayout\tweight\n";
    for (int field = 1; field <= 12; ++field) wheel += std::to_string(field) + "\t1\t=currencies/27 += 5\t1\n";
    const struct {
        std::string file, sound;
        const char *right, *wrong, *complaint;
    } slips[] = {
        {"iaps.tsv", product, "4.99", "4,99", ":2: price_usd: 4,99 is no price, as 4.99 is"},
        {"_sale_packages.tsv", sale, "\t3\t", "\t33\t", ":2: cost: there is no iaps 33"},
        {"_sale_packages.tsv", sale, "IAP", "IPA", ":2: pricing: there is no IPA"},
        {"missions.tsv", missions, "\tdaubs\n", "\tdaub\n", ":3: deed: there is no mission daub"},
        {"missions.tsv", missions, "payout", "payouts", ":2: has no payout"},
        {"missions.tsv", missions, "_more", "_daubs", ":3: requires: does not ask for stats/mission_more.c"},
        {"_chest_prizes.tsv", chests, "currencies", "stats", ":2: payout: a round deals in currencies only"},
        {"settings.tsv", "id\tvalue\n668\t=currencies/27 += 5\n", "currencies", "stats",
         ":2: value: a round deals in currencies only"},
        {"bingo_rooms.tsv", room, "7\t0", "7\t=stats/a >= 1", ":2: cost_ml: a round deals in currencies only"},
        {"daily_spins.tsv", wheel, "\n12\t1", "\n12\t2", ":12: wheel 1 has 11 prizes for 12 fields"},
        {"_bonus_codes.tsv", code, "2027-03-04", "1804118400", ":2: until: 1804118400 is no day, as 2027-03-04 is"},
        {"_schedule.tsv", turn, "2027-03-04", "2027-04-31", ":2: first_day: 2027-04-31 is no day, as 2027-03-04 is"},
        {"_schedule.tsv", turn, "2027-03-04", "04.03.2027", ":2: first_day: 04.03.2027 is no day, as 2027-03-04 is"},
    };
    for (auto& [file, text, right, wrong, complaint] : slips) {
        EXPECT_FALSE(save(Strings::replace(text, right, wrong), "server/tables/" + file));
        EXPECT_THAT(complaints, testing::Contains("server/tables/" + file + complaint));
        editor.write("server/tables/" + file, text);
    }
    // As some programs save it.
    EXPECT_TRUE(save("\xEF\xBB\xBF" + Strings::replace(sound, "\n", "\r\n")));
    EXPECT_EQ(Value(definitions.rows("things")), before);
}

TEST_F(DefinitionsTest, FeaturesAreJoinedAndMayTakeNothingTwice) {
    MemoryFolder home;
    home.write("server/tables/a/settings.tsv", "id\tname\n1\tcups\n2\tpots\n");
    home.write("server/tables/b/settings.tsv", "id\tvalue\tname\n2\t0\n3\t7\tlids\n4\t0\tcups\n");
    home.write("server/players/a/row_sets.json", R"({"user": {"cups": ["type"]}})");
    home.write("server/players/b/row_sets.json", R"({"user": {"lids": [], "cups": []}})");
    home.write("content/texts/a.tsv", "key\ten\nhello\tHello\n");
    home.write("content/texts/b.tsv", "key\ten\nhello\tHi\n");
    Definitions definitions(home);

    EXPECT_EQ(definitions.rows("settings").size(), 4u);
    EXPECT_EQ(definitions.setting("lids"), Value(7));
    EXPECT_EQ(Json::write(definitions.rowSets()), R"({"user":{"cups":["type"],"lids":[]}})");
    EXPECT_THAT(complaints, testing::UnorderedElementsAre("content/texts/b.tsv: hello is taken",
                                                          "server/tables/b/settings.tsv: 2 is taken",
                                                          "server/tables/b/settings.tsv:4: the name cups is taken",
                                                          "server/players/b/row_sets.json: user/cups is taken"));
}

TEST_F(DefinitionsTest, WhatIsChangedInACopyStaysThere) {
    MemoryFolder home;
    home.write("server/tables/things.tsv", "id\tname\n1\tcup\n");
    const Definitions read(home);
    Definitions copy(read);
    copy.tables()[0].types->first()->set("name", "pot");
    EXPECT_EQ(read.tables()[0].types->first()->getString("name"), "cup");
}

TEST(ShortRule, StandsForTokens) {
    auto rule = [](const char* text) {
        auto read = ShortRule::read(text);
        return read ? Json::write(*read) : "none";
    };
    EXPECT_EQ(
        rule("currencies/27 >= 100"),
        R"([{"type":"cell","rowSet":"currencies","rowKey":"27","column":"amount","operator":">=","target":100}])");
    EXPECT_EQ(rule("users/.level >= linear/1/2"),
              R"([{"type":"cell","rowSet":"users","rowKey":"","column":"level","operator":">=",)"
              R"("target":{"type":"func","func":"linear/1/2"}}])");
    EXPECT_EQ(rule("during 3"),
              R"([{"type":"abstract","class":"MLTokenSchedulerIdLookup","construct":[3,false,0,0]}])");
    EXPECT_EQ(rule("during 3 -60"),
              R"([{"type":"abstract","class":"MLTokenSchedulerIdLookup","construct":[3,false,0,-60]}])");
    EXPECT_EQ(rule("during puzzle"),
              R"([{"type":"abstract","class":"MLTokenSchedulerCategoryLookup","construct":["puzzle",0]}])");
    EXPECT_EQ(ShortRule::read("a/1 += 1, b/2 -= 2.5")->size(), 2u);
    for (const char* wrong : {"", "a", "a/1 >=", "a >= 1", "a/1 ~ 1", "a/1 >= 1,", "during puzzle -60"})
        EXPECT_EQ(rule(wrong), "none") << wrong;
}

// Each week has its event. One that comes once takes the place of that week's, and all others keep their numbers.
TEST_F(DefinitionsTest, AnEventMayTakeTheWeekOfAnother) {
    std::string place = testing::TempDir() + "calendar";
    std::filesystem::remove_all(place);
    DesktopFolder editor(place), home(place);
    editor.write("server/tables/scheduler_threads.tsv", "id\tactive\t_one_at_a_time\n2\t1\t1\n");
    const std::string circle =
        "id\tthread\tfirst_day\tdays\tevery_days\n1\t2\t0\t7\t14\n2\t2\t7\t7\t14\n3\t2\t2027-03-04\t7\t\n";
    editor.write("server/tables/_schedule.tsv", circle);
    Definitions definitions(home);
    EXPECT_THAT(complaints, IsEmpty());

    auto on = [&](int64_t day) {
        List found = Timetable::between(definitions, day * 86400, day * 86400);
        EXPECT_EQ(found.size(), 1u) << day;
        EXPECT_EQ(Timetable::current(definitions, 2, day * 86400)["id"], found[0]["id"]);
        return found[0]["series"].integer();
    };
    constexpr int64_t guest = 20881;  // 4 March 2027, a Thursday
    EXPECT_THAT((std::vector{on(guest - 14), on(guest - 7), on(guest), on(guest + 6), on(guest + 7), on(guest + 14)}),
                testing::ElementsAre(2, 1, 3, 3, 1, 2));

    auto moment = std::filesystem::file_time_type::clock::now();
    auto complaintAbout = [&](const std::string& text) {
        editor.write("server/tables/_schedule.tsv", text);
        std::filesystem::last_write_time(place + "/server/tables/_schedule.tsv", moment += std::chrono::seconds(5));
        complaints.clear();
        EXPECT_FALSE(definitions.refresh());
        return complaints.empty() ? "" : complaints[0];
    };
    EXPECT_THAT(complaintAbout(circle + "4\t2\t13\t7\t28\n"), testing::HasSubstr("_schedule.tsv:5: is on while 1 is"));
    const std::string today = std::to_string(static_cast<int64_t>(Clock::current().utc()) / 86400);
    for (const std::string& disturbed :
         {Strings::replace(circle, "\t14\n", "\t21\n"), Strings::replace(circle, "\t7\t14\n", "\t6\t14\n"),
          circle + "4\t2\t" + today + "\t7\t\n"})
        EXPECT_THAT(complaintAbout(disturbed), testing::HasSubstr("leave its days"));
}

TEST_F(DefinitionsTest, SomethingIsAlwaysOn) {
    DesktopFolder home(".");
    Definitions definitions(home);
    for (int64_t now : {1'800'000'000, 1'900'000'000})
        for (int64_t thread : {2, 3}) {
            Value item = Timetable::current(definitions, thread, now);
            EXPECT_LE(item["start_time"].integer(now + 1), now);
            EXPECT_GE(item["end_time"].integer(), now);
        }
}

// Whoever plays by the brightest light still has something to find on most of its days.
TEST_F(DefinitionsTest, NoEventIsUsedUpInOneSitting) {
    constexpr int64_t findsOfARound = 4 * 6 * 5, rounds = 8;  // on four cards by Sunrise, with nothing missed
    DesktopFolder home(".");
    Definitions definitions(home);
    for (auto& [id, event] : definitions.rows("lo_reward_milestones")) {
        Value track = event["reward_milestone"];
        const Value tiers = Json::read(Convert::text(definitions.rows("premium_milestone")[id]["milestones_free"]));
        if (tiers.ifList()) track = tiers.ifList()->items().back();
        int64_t last = 0;
        for (auto& [step, target] : definitions.rows("reward_milestone_targets"))
            if (target["reward_milestone"] == track) last = std::max(last, target["target"].integer());
        EXPECT_GE(last, rounds * findsOfARound) << "event " << id.view();
    }
}
