#include "data/types/type_select.hpp"

#include "base/log/log.hpp"
#include "base/text/strings.hpp"

namespace {
const PerWorld<TypeSelect> tables;
}

TypeSelect& TypeSelect::Singleton() {
    return *tables;
}
void TypeSelect::share(World& from, World& to) {
    tables.share(from, to);
}

TypeTable* TypeSelect::find(std::string_view name) const {
    TypeTablePtr* table = _tables.find(name);
    return table ? table->get() : nullptr;
}
TypeTablePtr TypeSelect::select(std::string_view name) const {
    TypeTablePtr* table = _tables.find(name);
    if (!table && _complete) Log::missing("table", name);
    return table ? *table : TypeTablePtr();
}
TypeRowPtr TypeSelect::select(std::string_view name, const Value& id) const {
    TypeTable* table = find(name);
    if (!table && _complete) Log::missing("table", name);
    return table ? table->row(Convert::needInteger32(id)) : TypeRowPtr();
}

void TypeSelect::register_(const Text& name, TypeTablePtr table) {
    _loaded = true;
    _tables.set(name, std::move(table));
}

void TypeSelect::append(const Text& name, const Map& data) {
    if (!_loaded) return;
    if (TypeTable* table = find(name))
        table->append(data);
    else
        register_(name, TypeTable::make(name, data));
}

std::vector<Text> TypeSelect::tableList() const {
    std::vector<Text> names;
    for (auto& [name, table] : _tables) names.push_back(name);
    return names;
}

void TypeSelect::setOverrides(const Value& overrides) {
    retoreOverrides();
    const Map* byTable = overrides.ifMap();
    if (!byTable) return;
    for (auto& [name, rows] : *byTable)
        if (TypeTablePtr table = select(name); table && rows.ifMap())
            _typeRestore.push_back({table, table->setOverrides(*rows.ifMap())});
}

void TypeSelect::retoreOverrides() {
    for (auto& [table, rows] : _typeRestore) table->setOverrides(rows);
    _typeRestore.clear();
}

void TypeSelect::setMultiOverrides(const List& list) {
    std::vector<TypeTable*> done;
    for (const Value& overrides : list) {
        const Map* byTable = overrides.ifMap();
        if (!byTable) continue;
        for (auto& [name, rows] : *byTable) {
            TypeTable* table = find(name);
            if (!table || !rows.ifMap() || std::find(done.begin(), done.end(), table) != done.end()) continue;
            _multiRestore.push_back({select(name), table->setOverrides(*rows.ifMap())});
            done.push_back(table);
        }
    }
}

void TypeSelect::ClearOverrides() {
    std::vector<Restore> changed = std::exchange(Singleton()._multiRestore, {});
    for (auto each = changed.rbegin(); each != changed.rend(); ++each) each->table->setOverrides(each->rows);
    Singleton().retoreOverrides();
}

void TypeSelect::loadTranslations(const Map& group) {
    for (auto& [key, value] : group) {
        std::vector<std::string_view> parts = Strings::split(key, ".");
        if (parts.size() < 3) continue;
        TypeTable* table = find(parts[0]);
        if (TypeRow* row = table ? table->find(parts[1]) : nullptr)
            row->set(parts[2], value.ifText() ? value : Value());
    }
}
