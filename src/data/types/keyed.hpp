#pragma once

#include <concepts>
#include <iterator>
#include <utility>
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
    Pointer* find(const std::same_as<Text> auto& key) const { return find(key.view(), key.hash()); }

    // The last one; there must be one.
    const Pointer& back() const {
        size_t place = _entries.size() - 1;
        while (!_entries[place].item) --place;
        return _entries[place].item;
    }

    // A key that is there already keeps its place.
    Pointer& set(const Text& key, Pointer item) {
        if (Pointer* there = find(key)) return *there = std::move(item);
        if (_gaps > 8 && _gaps > _entries.size() / 2) tidy();
        _entries.push_back({key, std::move(item)});
        if (_slots.empty() && _entries.size() <= smallest) return _entries.back().item;
        if (_entries.size() * 2 > _slots.size())
            index(_entries.size() * 3);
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
    void reserve(size_t count) {
        _entries.reserve(count);
        if (count > smallest && count * 2 > _slots.size()) index(count * 2);
    }
    void clear() { *this = {}; }

    // Goes by places and steps over the gaps: what is added on the way is left out, what is removed is not met.
    class Iterator {
    public:
        Iterator(const Keyed* all, size_t at) : _all(all), _end(all->_entries.size()), _at(at) { skip(); }
        const Entry& operator*() const { return _all->_entries[_at]; }
        const Entry* operator->() const { return &**this; }
        Iterator& operator++() {
            ++_at;
            skip();
            return *this;
        }
        bool operator==(std::default_sentinel_t) const { return _at >= _end || _at >= _all->_entries.size(); }

    private:
        void skip() {
            while (!(*this == std::default_sentinel) && !(*this)->item) ++_at;
        }
        const Keyed* _all;
        size_t _end, _at;
    };
    Iterator begin() const { return {this, 0}; }
    std::default_sentinel_t end() const { return {}; }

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
        index(_entries.size() * 3);
    }
    void index(size_t room) {
        size_t count = 32;
        while (count < room) count *= 2;
        _slots.assign(count, 0);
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
