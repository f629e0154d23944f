/*
 * Keeps the shown amounts of several row sets, following every row that they hold when the
 * player's record arrives. A new record drops the old followings, copies the authored sets to
 * their local twins and follows their rows again. Calls by set name then go to that set's
 * FollowedRows, while calls with ZML are split into their cells and take the same path. Resetting
 * and adding also reach sets that are not followed here, through a short-lived FollowedRows.
 */
#include "sync/local/local_inventory_manager.hpp"

#include "common/base/conversions.hpp"
#include "data/ml/leaves/cell.hpp"
#include "data/user/user.hpp"
#include "framework/root/game.hpp"
#include "net/commands/server_command.hpp"

const ClassInfo LocalInventoryManager::info("LocalInventoryManager", &Component::info, makes<LocalInventoryManager>(),
                                            {field("_rowSetsInInventory",
                                                   &LocalInventoryManager::_rowSetsInInventory)});

namespace {
PerWorld<Ref<LocalInventoryManager>> liveManager;

// Passes on the set, amount and key of the tokens that are cells and skips other kinds, so a
// payout may mix them.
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

void LocalInventoryManager::onCreated() {
    // A second manager goes before it subscribes, so that the sets are not copied and followed
    // twice.
    if (Instance()) return destroy();
    *liveManager = this;
    ServerBase::OnAfterGetMe->add(this, &LocalInventoryManager::OnMeChanged);
    // The event tells of later records; the one that is there already is taken up by this call.
    OnMeChanged();
}

void LocalInventoryManager::OnMeChanged() {
    // Cleared even when there is no player, since the followings belong to rows of the earlier
    // record.
    _localInventories.clear();
    if (!Game::Me()) return;
    for (const Text& name : _rowSetsInInventory) {
        TabulonRowSet* rows = (*Game::Me())[name];
        if (!rows) continue;
        // The twins must exist before makeLocalRow() below, because a reset without a twin set
        // does nothing.
        Game::Me()->copyRowsetLocally(name, getLocalRowsetName(name));
        // Built in place under its name; a name authored twice keeps the first entry.
        _localInventories.try_emplace(name.string(), name);
        for (TabulonRow& row : rows) makeLocalRow(name, {row.rowKey()});
    }
}

LocalInventoryManager::LocalInventory* LocalInventoryManager::inventory(const Text& rowsetName) {
    // Finds just the sets that OnMeChanged() has entered. For others following and unfollowing do
    // nothing.
    auto found = _localInventories.find(rowsetName.string());
    return found == _localInventories.end() ? nullptr : &found->second;
}

void LocalInventoryManager::makeLocalRow(const Text& rowsetName, const List& key) {
    if (LocalInventory* rows = inventory(rowsetName)) rows->follow(Helpers::ParseRowKey(key));
}

void LocalInventoryManager::removeListener(const Text& rowsetName, const List& key) {
    if (LocalInventory* rows = inventory(rowsetName)) rows->unfollow(Helpers::ParseRowKey(key));
}

// The twins of a set that only an earlier screen has followed are still there, and can be set right too.
void LocalInventoryManager::resetLocalRow(const Text& rowsetName, const List& key) {
    if (LocalInventory* rows = inventory(rowsetName)) return rows->reset(Helpers::ParseRowKey(key));
    // The temporary sets the twin to the server's amount, and its listeners end with it, so the
    // row is not followed afterwards.
    LocalInventory(rowsetName).reset(Helpers::ParseRowKey(key));
}

void LocalInventoryManager::resetLocalRowZML(TabulonML& zml) {
    eachCellOf(zml, [&](const Text& rowSet, int32_t, const List& key) { resetLocalRow(rowSet, key); });
}

void LocalInventoryManager::resetAllLocalRows() {
    for (auto& [name, rows] : _localInventories) rows.resetAll();
}

void LocalInventoryManager::addToRow(const Text& rowsetName, int32_t amount, const List& key) {
    // Adding needs no remembered server amounts, so a temporary will do and the set need not be
    // among the authored ones. It must have a twin, though.
    LocalInventory(rowsetName).add(Helpers::ParseRowKey(key), amount);
}

void LocalInventoryManager::addZmlToLocal(TabulonML& zml) {
    eachCellOf(zml, [&](const Text& rowSet, int32_t amount, const List& key) { addToRow(rowSet, amount, key); });
}
void LocalInventoryManager::subtractZmlFromLocal(TabulonML& zml) {
    // The cells are the same as for adding with the sign turned: a cost of 3 changes the twin by
    // -3.
    eachCellOf(zml, [&](const Text& rowSet, int32_t amount, const List& key) { addToRow(rowSet, -amount, key); });
}

int32_t LocalInventoryManager::getLocalDelta(const Text& rowsetName, bool useLastLocalValue, const List& key) {
    LocalInventory* rows = inventory(rowsetName);
    // With 10 shown and 15 on the server the plain delta is -5, and it returns to 0 once 5 has
    // been added. A set without followings gives 0.
    return rows ? rows->delta(Helpers::ParseRowKey(key), useLastLocalValue) : 0;
}
