#include "sync/local/local_inventory_manager.hpp"

#include "base/log/log.hpp"
#include "common/base/conversions.hpp"
#include "data/ml/leaves/cell.hpp"
#include "data/user/user.hpp"
#include "framework/root/game.hpp"
#include "net/pipeline/server_command.hpp"

const ClassInfo LocalInventoryManager::info("LocalInventoryManager", &Component::info, makes<LocalInventoryManager>(),
                                            {field("_rowSetsInInventory",
                                                   &LocalInventoryManager::_rowSetsInInventory)});

namespace {
PerWorld<Ref<LocalInventoryManager>> liveManager;

// None, with a line in the log, when the player has no such set.
TabulonRowPtr rowOfPlayer(const Text& rowsetName, const List& key) {
    TabulonRowSet* rows = Game::Me() ? (*Game::Me())[rowsetName] : nullptr;
    return rows ? rows->getOrCreateKey(Helpers::ParseRowKey(key)) : nullptr;
}
TabulonRowPtr twinOf(const Text& rowsetName, const List& key) {
    return rowOfPlayer(LocalInventoryManager::getLocalRowsetName(rowsetName), key);
}

template <class Call>
void eachCellOf(TabulonML& zml, Call call) {
    for (const TabulonMLPtr& token : zml.tokens())
        if (auto* cell = dynamic_cast<TabulonMLLeafCell*>(token.get()))
            call(cell->rowSet(), static_cast<int32_t>(cell->target()), List{cell->rowKey()});
}
}  // namespace

LocalInventoryManager* LocalInventoryManager::Instance() {
    return liveManager->get();
}

Text LocalInventoryManager::getLocalRowsetName(std::string_view rowsetName) {
    return std::string(LocalRowsetPrepend) + std::string(rowsetName);
}

void LocalInventoryManager::onCreated() {
    if (Instance()) return destroy();
    *liveManager = this;
    ServerBase::OnAfterGetMe->add(this, &LocalInventoryManager::OnMeChanged);
    OnMeChanged();
}

void LocalInventoryManager::OnMeChanged() {
    _localInventories.clear();
    if (!Game::Me()) return;
    for (const Text& name : _rowSetsInInventory) {
        TabulonRowSet* rows = (*Game::Me())[name];
        if (!rows) continue;
        Game::Me()->copyRowsetLocally(name, getLocalRowsetName(name));
        _localInventories[name.string()];
        for (TabulonRow& row : rows) makeLocalRow(name, {row.rowKey()});
    }
}

LocalInventoryManager::LocalInventory* LocalInventoryManager::inventory(const Text& rowsetName) {
    auto found = _localInventories.find(rowsetName.string());
    return found == _localInventories.end() ? nullptr : &found->second;
}

void LocalInventoryManager::makeLocalRow(const Text& rowsetName, const List& key) {
    LocalInventory* followed = inventory(rowsetName);
    if (followed && !followed->contains(Helpers::ParseRowKey(key).string())) resetLocalRow(rowsetName, key);
}

void LocalInventoryManager::removeListener(const Text& rowsetName, const List& key) {
    LocalInventory* followed = inventory(rowsetName);
    std::string name = Helpers::ParseRowKey(key).string();
    if (!followed || !followed->contains(name)) return;
    resetLocalRow(rowsetName, key);
    followed->erase(name);
}

// A row that was reset is followed from then on.
void LocalInventoryManager::resetLocalRow(const Text& rowsetName, const List& key) {
    TabulonRowPtr twin = twinOf(rowsetName, key), row = rowOfPlayer(rowsetName, key);
    LocalInventory* all = inventory(rowsetName);
    if (!twin || !row || !all) return;

    Followed& followed = (*all)[Helpers::ParseRowKey(key).string()];
    followed.serverCount = followed.beforeServerValue = row->getInt("amount");
    followed.after =
        row->onUpdate.add([&followed](TabulonRow* changed) { followed.serverCount = changed->getInt("amount"); });
    followed.before =
        row->onBeforeUpdate.add([&followed](TabulonRow*) { followed.beforeServerValue = followed.serverCount; });
    twin->set("amount", row->getInt("amount"));
}

void LocalInventoryManager::resetLocalRowZML(TabulonML& zml) {
    eachCellOf(zml, [&](const Text& rowSet, int32_t, const List& key) { resetLocalRow(rowSet, key); });
}

void LocalInventoryManager::resetAllLocalRows() {
    for (auto& [name, rows] : _localInventories)
        for (auto& [key, followed] : rows) resetLocalRow(name, {key});
}

void LocalInventoryManager::addToRow(const Text& rowsetName, int32_t amount, const List& key) {
    if (TabulonRowPtr twin = twinOf(rowsetName, key)) twin->set("amount", int64_t{twin->getInt("amount")} + amount);
}

void LocalInventoryManager::addZmlToLocal(TabulonML& zml) {
    eachCellOf(zml, [&](const Text& rowSet, int32_t amount, const List& key) { addToRow(rowSet, amount, key); });
}
void LocalInventoryManager::subtractZmlFromLocal(TabulonML& zml) {
    eachCellOf(zml, [&](const Text& rowSet, int32_t amount, const List& key) { addToRow(rowSet, -amount, key); });
}

int32_t LocalInventoryManager::getLocalDelta(const Text& rowsetName, bool useLastLocalValue, const List& key) {
    TabulonRowPtr twin = twinOf(rowsetName, key), row = rowOfPlayer(rowsetName, key);
    LocalInventory* all = inventory(rowsetName);
    if (!twin || !row || !all) return 0;
    if (!useLastLocalValue) return twin->getInt("amount") - row->getInt("amount");
    auto followed = all->find(Helpers::ParseRowKey(key).string());
    return row->getInt("amount") - (followed == all->end() ? 0 : followed->second.beforeServerValue);
}
