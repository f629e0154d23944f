#include <cstdint>

#include "base/life/guard.hpp"
#include "base/log/log.hpp"
#include "base/value/json.hpp"
#include "data/live/authority_server.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_data_loader.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "framework/root/game.hpp"

namespace {
// All that the game does with a rule.
void use(const Value& value) {
    TabulonMLPtr rule = TabulonML::Make(value, 2, nullptr, {5, "x"});
    const std::function<void()> uses[] = {
        [&] { rule->activateEvents(1); },
        [&] { rule->canAfford(); },
        [&] { rule->progressPercentHuman(); },
        [&] { rule->pay(); },
        [&] { rule->charge(); },
        [&] { rule->setDisplayFlags(1); },
        [&] { rule->merge(rule->getClone()); },
        [&] { rule->merge(TabulonML::Make(value)); },
        [&] { rule->target(); },
        [&] { rule->hasDisplay(); },
        [&] { rule->dispose(); },
    };
    for (auto& call : uses) guard("rule", call);
}
}  // namespace

// A column of the game's tables: as a rule of its own, and inside the tables, where it may refer to itself. Whatever it
// holds ends in a result or an error.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    Value column(std::string_view(reinterpret_cast<const char*>(data), size));
    World world;
    World::Enter inside(world);
    Log::setQuiet(true);
    auto& server = TabulonAuthorityServer::Singleton();
    server.addDef("user", {{"users", List{}}, {"currencies", List{"type"}}, {"tabulon_ml_relative", List{"name"}}});
    server.addDef("alliance", {{"alliances", List{}}, {"currencies", List{"type"}}});
    server.becomePlayer({"1", {}});
    TypeDataLoader::load({});
    Value parsed = Json::read(column.text());
    const Map row = {{"name", "a"}, {"value", column}, {"cost", column}, {"requires", parsed}, {"weight", 1}};
    for (const char* table : {"settings", "naming_service", "chance_drop_groups", "missions", "currencies"})
        TypeSelect::Singleton().register_(table, TypeTable::make(table, {{"1", row}}));

    guard("rule", [&] { use(column); });
    guard("value", [&] { TabulonML::Make("[]")->getSpecial(column); });
    guard("lookup", [&] { TypeSelect::Select("settings", 1)->getString("requires"); });
    return 0;
}
