#pragma once

#include <map>

#include "base/life/event.hpp"
#include "base/life/found.hpp"
#include "base/value/value.hpp"

class TabulonRow;

// One of the player's row sets beside its twin, which holds the amounts that he is shown. For the rows that it follows
// it remembers what the server's latest change has added. Without the twin set every call is a line in the log.
class FollowedRows {
public:
    static constexpr std::string_view LocalRowsetPrepend = "local_";
    static Text getLocalRowsetName(std::string_view rowsetName);

    explicit FollowedRows(Text rowsetKey) : _rowsetKey(std::move(rowsetKey)) {}

    void follow(const Text& key);  // resets it, unless it is followed already
    void unfollow(const Text& key);
    void reset(const Text& key);  // to the server's amount; it is followed from then on
    void resetAll();
    void add(const Text& key, int32_t amount) const;
    int32_t delta(const Text& key, bool useLastLocalValue) const;

private:
    struct Followed {
        int32_t serverCount = 0, beforeServerValue = 0;
        ScopedConnection before, after;
    };
    Kept<TabulonRow> serverRow(const Text& key) const;
    Kept<TabulonRow> localRow(const Text& key) const;

    Text _rowsetKey;
    std::map<std::string, Followed> _rows;  // by row key
};
