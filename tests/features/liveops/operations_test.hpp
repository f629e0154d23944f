/*
 * Gives tests of timed operations a base: it fills type tables and the player's row sets, plays
 * the server through answer, and keeps the calendar that each accepted reply carries. A test first
 * writes its entries with schedule(), then calls create(), which starts the scheduler and waits
 * for the operations, and then reaches one of them through op(). The static helpers write type
 * rows and player columns directly, without a request.
 */
#pragma once

#include "features/liveops/core/live_ops.hpp"
#include "framework/scheduler/scheduler.hpp"
#include "net/pipeline/server_time.hpp"
#include "tests/framework/content_test.hpp"

// A player, a calendar that the test writes, and a server that resets whatever it is asked to.
class OperationsTest : public ContentTest {
protected:
    explicit OperationsTest(std::initializer_list<const char*> moreRowSets = {})
        : ContentTest({{"modal_message", "modal/modalMessage"}, {"pop", "modal/modalEventAnnouncement"}}) {
        // The key columns differ: tabulon_ml_relative goes by id, the sets added below by type,
        // and the first two have none.
        Map sets{{"users", List()}, {"personal", List()}, {"tabulon_ml_relative", List{"id"}}};
        for (const char* name : {"currencies", "scheduler_data", "roll_calls", "reward_milestones", "premium_milestone",
                                 "crafting_recipes", "crafting_items", "event_seasons", "login_reward_groups_2"})
            sets.set(name, List{"type"});
        for (const char* name : moreRowSets) sets.set(name, List{"type"});
        auto& server = TabulonAuthorityServer::Singleton();
        server.addDef("user", sets);
        server.becomePlayer({"43", "credential"});
        settings(R"({"314": {"name": "", "value": "1"}, "544": {"name": "", "value": "contextWelcome"}})");
        table("scheduler_threads", R"({"1": {}, "2": {"class_name": "LiveOperationNoReset"}})");
        // answer reads a single command from each post, so requests have to come one by one.
        Config::setBatchServerRequests(false);
        // A refusal comes first and so changes nothing. Otherwise a command such as
        // LiveOpsResetMilestone marks its schedule as reset before the reply is built.
        answer = [this](const Map& post) {
            if (refusing) return std::string(R"({"code":0})");
            if (post["c"].text().starts_with("LiveOpsReset"))
                set("scheduler_data", post["schedulerId"], "has_reset", 1);
            return Json::write(Map{{"code", 1}, {"schedule", calendar}});
        };
    }

    // From and until so many seconds from now.
    void schedule(int32_t id, int32_t from, int32_t until, std::string_view data = "{}", const Map& more = {}) {
        // With from at -5 and until at 10 the entry is already running and has ten seconds left.
        // Columns in more are set last, so they can replace a default or add one such as parent.
        Map item{{"id", id},
                 {"thread", 1},
                 {"start_time", ServerTime::Now() + from},
                 {"end_time", ServerTime::Now() + until},
                 {"data", data}};
        for (auto& [key, value] : more) item.set(key, value);
        calendar.add(item);
    }
    void create() {
        Scheduler::Bootstrap(LiveOps::CreateLiveOps);
        while (!LiveOps::IsCreated()) frames();
        // Drops what the start itself has sent, so that tests looking at posts find only what they
        // cause.
        std::erase_if(posts, [](const Map& post) { return post["c"] == Value("SchedulerSync"); });
    }
    template <class T = LiveOperation>
    static T& op(int32_t id) {
        // An unknown id and an operation of another class both end in the throw, never in a null
        // reference.
        auto* found = dynamic_cast<T*>(LiveOps::FindItemByContentId(id));
        if (!found) throw GameError("no such operation");
        return *found;
    }

    static void table(const char* name, std::string_view rows) {
        TypeSelect::Singleton().register_(name, TypeTable::make(name, *read(rows).ifMap()));
    }
    static void set(const char* rowSet, const Value& key, const char* column, const Value& value) {
        Game::Me()->getRowSet(rowSet)->getOrCreate(key)->set(column, value);
    }
    // A token of the rules language.
    static Map cell(const char* rowSet, int32_t key, const char* sign, int32_t target, const char* column = "amount") {
        // For instance, currencies, 1, ">=" and 1 ask whether the amount of currency 1 is at least
        // 1.
        return {{"type", "cell"},   {"rowSet", rowSet}, {"rowKey", key},
                {"column", column}, {"operator", sign}, {"target", target}};
    }
    static void row(const char* name, int32_t id, const Map& columns) {
        if (!TypeSelect::Exists(name)) table(name, "{}");
        Map written;
        // Nested lists and maps go in as JSON text, the form that req_ml has in the tables written
        // by hand.
        for (auto& [key, value] : columns)
            written.set(key, value.ifList() || value.ifMap() ? Value(Json::write(value)) : value);
        TypeSelect::Singleton().append(name, {{std::to_string(id), written}});
    }
    Action says(const char* what) {
        return [this, what] { tell(what); };
    }

    List calendar;
    // While set, each request gets code 0 and leaves the player's rows as they are.
    bool refusing = false;
};
