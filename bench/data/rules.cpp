// How long a rule takes, in a game in which many others listen for changes.

#include <benchmark/benchmark.h>

#include "base/value/json.hpp"
#include "data/live/authority_server.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/user/user.hpp"
#include "framework/root/game.hpp"

namespace {
std::string cost(int first, int second) {
    // One condition as JSON: cost(1, 2) gives a list of two, that the currencies rows 1 and 2 each
    // have an amount of at least 100.
    auto cell = [](int currency) {
        return R"({"type":"cell","rowSet":"currencies","rowKey":)" + std::to_string(currency) +
               R"(,"column":"amount","operator":">=","target":100})";
    };
    return "[" + cell(first) + "," + cell(second) + "]";
}

struct Player {
    Player() {
        auto& server = TabulonAuthorityServer::Singleton();
        server.addDef("user", {{"users", List{}}, {"currencies", List{"type"}}});
        server.becomePlayer({"1", {}});
        currencies = server.me()->getRowSet("currencies");
        for (int i = 0; i < 200; ++i) currencies->getOrCreate(i)->set("amount", 1000);
        for (int i = 0; i < 10'000; ++i) {
            // The remainders spread the 10,000 rules evenly over the 200 rows. Rule 7 names rows 7
            // and 107, and row 1 is named by rules 1, 101, 201 and so on up to 9901.
            listening.push_back(TabulonML::Make(cost(i % 100, 100 + i % 100)));
            listening.back()->activateEvents();
        }
    }

    // The order of these members matters: the world is entered before the constructor's body uses
    // it, and the rules are destroyed first, while it is still entered.
    World world;
    World::Enter inside{world};
    TabulonRowSet* currencies = nullptr;
    std::vector<TabulonMLPtr> listening;
};

void testCost(benchmark::State& state) {
    Player player;
    for (auto _ : state) benchmark::DoNotOptimize(player.listening[7]->canAfford());
}
BENCHMARK(testCost);

void makeAndTestCost(benchmark::State& state) {
    Player player;
    // Built before the loop, so that the figure holds the making and testing of a rule but not the
    // joining of its text.
    const Text text = cost(1, 2);
    for (auto _ : state) benchmark::DoNotOptimize(TabulonML::Make(text)->canAfford());
}
BENCHMARK(makeAndTestCost);

// One row that a hundred rules look at.
void changeRow(benchmark::State& state) {
    Player player;
    TabulonRowPtr row = player.currencies->get(1);
    for (auto _ : state) row->set("amount", 5);
}
BENCHMARK(changeRow);
}  // namespace

BENCHMARK_MAIN();
