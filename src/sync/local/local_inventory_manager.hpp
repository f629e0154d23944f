#pragma once

#include <map>

#include "engine/scene/component.hpp"
#include "sync/local/followed_rows.hpp"

class TabulonML;
class TabulonRow;

// The amounts that the player is shown. The server raises a count at once, but its counter shall rise when the reward
// lands: so each followed row has a twin in "local_" and its set's name, which only changes when the game says so.
// Counters watch the twin. A row is named by its set and the parts of its key: addToRow("currencies", 3, {14}).
class LocalInventoryManager : public Component {
    REGISTERED_CLASS
public:
    static LocalInventoryManager* Instance();  // none on a screen without one

    static constexpr std::string_view LocalRowsetPrepend = FollowedRows::LocalRowsetPrepend;
    static Text getLocalRowsetName(std::string_view rowsetName) { return FollowedRows::getLocalRowsetName(rowsetName); }

    void makeLocalRow(const Text& rowsetName, const List& key);  // follows it, unless it does already
    void removeListener(const Text& rowsetName, const List& key);

    // To the server's amount.
    void resetLocalRow(const Text& rowsetName, const List& key);
    void resetLocalRowZML(TabulonML& zml);
    void resetAllLocalRows();

    void addToRow(const Text& rowsetName, int32_t amount, const List& key);
    void addZmlToLocal(TabulonML& zml);
    void subtractZmlFromLocal(TabulonML& zml);

    // With useLastLocalValue what the server's latest change has added; else how far the twin is ahead of the server.
    int32_t getLocalDelta(const Text& rowsetName, bool useLastLocalValue, const List& key);

    void OnMeChanged();  // follows all rows of its sets anew

private:
    using LocalInventory = FollowedRows;

    void onCreated() override;
    LocalInventory* inventory(const Text& rowsetName);

    std::vector<Text> _rowSetsInInventory;
    std::map<std::string, LocalInventory> _localInventories;
};
