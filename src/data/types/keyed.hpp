#pragma once

#include <vector>

#include "base/value/text.hpp"

// Pointers of one kind by key, in the order in which the keys were first set. Tables keep their rows in it, objects
// their row sets. Removing leaves a gap until the next tidying, so a loop over the entries may remove what it meets.
template <class Pointer>
class Keyed {
public:
    struct Entry {
        Text key;
        Pointer item;  // none in a gap
    };

    size_t size() const { return _entries.size() - _gaps; }
    bool empty() const { return size() == 0; }

    Pointer* find(std::string_view key) const { return find(key, Text::hash(key)); }
    Pointer* find(const Text& key) const { return find(key.view(), key.hash()); }

    // A key that is there already keeps its place.
    Pointer& set(const Text& key, Pointer item) {
        if (Pointer* there = find(key)) return *there = std::move(item);
        if (_gaps > 8 && _gaps > _entries.size() / 2) tidy();
        _entries.push_back({key, std::move(item)});
        if (_entries.size() * 2 > _slots.size())
            index();
        else
            enter(_entries.size() - 1);
        return _entries.back().item;
    }
    bool remove(std::string_view key) {
        Pointer* there = find(key);
        if (!there) return false;
        Pointer last = std::exchange(*there, {});  // ends when all is whole again
        ++_gaps;
        return true;
    }
    void reserve(size_t count) { _entries.reserve(count); }

    // Steps over the gaps.
    class Iterator {
    public:
        Iterator(const Entry* at, const Entry* end) : _at(at), _end(end) { skip(); }
        const Entry& operator*() const { return *_at; }
        const Entry* operator->() const { return _at; }
        Iterator& operator++() {
            ++_at;
            skip();
            return *this;
        }
        bool operator==(const Iterator& other) const { return _at == other._at; }

    private:
        void skip() {
            while (_at != _end && !_at->item) ++_at;
        }
        const Entry* _at;
        const Entry* _end;
    };
    Iterator begin() const { return {_entries.data(), _entries.data() + _entries.size()}; }
    Iterator end() const { return {_entries.data() + _entries.size(), _entries.data() + _entries.size()}; }

private:
    static constexpr size_t smallest = 8;  // up to here a search beats an index

    Pointer* find(std::string_view key, uint32_t hash) const {
        if (_slots.empty()) {
            for (const Entry& entry : _entries)
                if (entry.item && entry.key.hash() == hash && entry.key == key) return item(entry);
            return nullptr;
        }
        for (size_t slot = hash & (_slots.size() - 1); _slots[slot]; slot = (slot + 1) & (_slots.size() - 1)) {
            const Entry& entry = _entries[_slots[slot] - 1];
            if (entry.item && entry.key.hash() == hash && entry.key == key) return item(entry);
        }
        return nullptr;
    }
    static Pointer* item(const Entry& entry) { return const_cast<Pointer*>(&entry.item); }

    void tidy() {
        std::erase_if(_entries, [](const Entry& entry) { return !entry.item; });
        _gaps = 0;
        index();
    }
    void index() {
        _slots.clear();
        if (_entries.size() <= smallest) return;
        size_t count = 32;
        while (count < _entries.size() * 3) count *= 2;
        _slots.resize(count);
        for (size_t place = 0; place < _entries.size(); ++place) enter(place);
    }
    void enter(size_t place) {
        size_t slot = _entries[place].key.hash() & (_slots.size() - 1);
        while (_slots[slot]) slot = (slot + 1) & (_slots.size() - 1);
        _slots[slot] = static_cast<uint32_t>(place + 1);
    }

    std::vector<Entry> _entries;
    std::vector<uint32_t> _slots;  // open addressing over the hashes: place + 1, or 0
    size_t _gaps = 0;
};
