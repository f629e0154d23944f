#include "features/liveops/boards/rows/board_list.hpp"

#include "engine/ui/scroll_view.hpp"
#include "framework/lists/mono_tray2.hpp"

const ClassInfo BoardList::info("BoardList", &Component::info, makes<BoardList>(),
                                {field("_trayViewport", &BoardList::_trayViewport), field("_tray2", &BoardList::_tray2),
                                 field("_topAnchor2", &BoardList::_topAnchor2),
                                 field("_bottomAnchor2", &BoardList::_bottomAnchor2),
                                 field("_thumb", &BoardList::_thumb), field("_rowHeight", &BoardList::_rowHeight),
                                 field("_spacing", &BoardList::_spacing), field("_margin", &BoardList::_margin)});

void BoardList::show(Boards::Entries entries) {
    _entries = std::move(entries);
    _rows.clear();
    _tray2->clear();
    _trayViewport->stop();
    _tray2->object().setHeight(topOf(_entries.all.size()) - _spacing + _margin);
    _tray2->object().setAnchoredPosition({});
    for (MonoTray2* anchor : {_topAnchor2.get(), _bottomAnchor2.get()}) {
        anchor->clear();
        anchor->setChickletPrefabDefault(_tray2->chickletPrefab());
    }
    refresh();
}

void BoardList::scrollToChicklet(size_t index, double seconds) {
    _trayViewport->moveTo({0, topOf(index) + (_rowHeight - _trayViewport->viewport().height()) / 2}, seconds);
}

void BoardList::scrollToMe(double seconds) {
    if (_entries.meIndex) scrollToChicklet(*_entries.meIndex, seconds);
}

Object* BoardList::addRow(MonoTray2& tray, const Map& entry) {
    auto* row = tray.addChicklet<MonoChicklet>(entry, [](MonoChicklet& made, const Map& data) { made.initData(data); });
    return row ? &row->object() : nullptr;
}

// One more row at each end than can be seen: the list may still move in this frame.
void BoardList::refresh() {
    float from = _tray2->object().anchoredPosition().y, window = _trayViewport->viewport().height();
    auto indexAt = [&](float y, float more) {
        return std::min(static_cast<size_t>(std::max(0.f, (y - _margin) / (_rowHeight + _spacing) + more)),
                        _entries.all.size());
    };
    size_t first = indexAt(from, -1), end = indexAt(from + window, 2);
    std::erase_if(_rows, [=](auto& row) {
        bool gone = row.first < first || row.first >= end;
        if (gone && row.second) row.second->destroy();
        return gone;
    });
    for (size_t index = first; index < end; ++index) {
        if (_rows.contains(index)) continue;
        if (Ref<Object> row = _rows[index] = addRow(*_tray2, _entries.all[index]))
            row->setAnchoredPosition({0, -topOf(index)});
    }
    updateAnchors(from, from + window);
    placeThumb(from, window);
}

void BoardList::updateAnchors(float from, float to) {
    constexpr float slack = 1;
    const std::optional<size_t>& me = _entries.meIndex;
    bool above = me && topOf(*me) < from + _margin - slack;
    bool below = me && !above && topOf(*me) + _rowHeight > to - _margin + slack;
    for (auto [anchor, shown] : {std::pair{_topAnchor2.get(), above}, {_bottomAnchor2.get(), below}}) {
        anchor->object().setActive(shown);
        if (!shown || anchor->object().childCount() > 0) continue;
        Map pinned = _entries.all[*me].copy();
        pinned.set("is_anchor", 1);
        if (Object* copy = addRow(*anchor, pinned)) copy->setLocalPosition({0, _rowHeight / 2});
    }
    if (auto mine = me ? _rows.find(*me) : _rows.end(); mine != _rows.end() && mine->second)
        mine->second->setActive(!above && !below);
}

void BoardList::placeThumb(float from, float window) {
    constexpr float shortest = 64;
    float whole = _tray2->object().height(), track = _thumb->parent()->height();
    _thumb->setActive(whole > window);
    if (whole <= window) return;
    _thumb->setHeight(std::max(shortest, track * window / whole));
    _thumb->setAnchoredPosition({0, -(track - _thumb->height()) * std::clamp(from / (whole - window), 0.f, 1.f)});
}
