#pragma once

#include <map>

#include "engine/scene/component.hpp"
#include "features/liveops/boards/model/entries.hpp"

class MonoTray2;
class ScrollView;

// The scrolling list of every leaderboard. Its rows are equally high, and only those exist that can be seen, so a board
// of any length opens at once. While the player's own row is out of view, a copy of it is pinned to that edge.
// A row is a chicklet that is filled by `initData` from its entry.
class BoardList : public Component {
    REGISTERED_CLASS
public:
    void show(Boards::Entries entries);  // from the top
    void clear() { show({}); }
    const Boards::Entries& entries() const { return _entries; }

    void scrollToChicklet(size_t index, double seconds);  // into the middle, or as near as the ends allow
    void scrollToMe(double seconds);

private:
    void onFrame() override { refresh(); }
    void refresh();
    void updateAnchors(float from, float to);
    void placeThumb(float from, float window);
    Object* addRow(MonoTray2& tray, const Map& entry);
    float topOf(size_t index) const { return _margin + static_cast<float>(index) * (_rowHeight + _spacing); }

    // Authored.
    Ref<ScrollView> _trayViewport;
    Ref<MonoTray2> _tray2, _topAnchor2, _bottomAnchor2;  // the pinned ones take the list's kind of row
    Ref<Object> _thumb;                                  // runs in its parent
    float _rowHeight = 112, _spacing = 12, _margin = 14;

    Boards::Entries _entries;
    std::map<size_t, Ref<Object>> _rows;
};
