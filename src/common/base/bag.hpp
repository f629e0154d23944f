#pragma once

#include <algorithm>

#include "common/base/chance.hpp"

// Hands out its items in any order, each once before any comes again. Adding or removing one begins a new round.
template <class T>
class Bag {
public:
    Bag() = default;
    explicit Bag(std::vector<T> values, int copies = 1) {
        for (int i = 0; i < std::max(copies, 1); ++i) _items.insert(_items.end(), values.begin(), values.end());
        shuffle();
    }

    // The next one; throws GameError when the bag is empty.
    T Pick() {
        if (_items.empty()) throw GameError("Cannot pick from an empty bag!");
        T item = _items[_next++];
        if (_next == _items.size()) shuffle();
        return item;
    }

    void Add(T item) {
        _items.push_back(std::move(item));
        shuffle();
    }
    void AddRange(const std::vector<T>& items) {
        _items.insert(_items.end(), items.begin(), items.end());
        shuffle();
    }
    bool Remove(const T& item) {
        auto found = std::find(_items.begin(), _items.end(), item);
        if (found == _items.end()) return false;
        _items.erase(found);
        shuffle();
        return true;
    }
    void Clear() {
        _items.clear();
        _next = 0;
    }

    bool Contains(const T& item) const { return std::find(_items.begin(), _items.end(), item) != _items.end(); }
    size_t Count() const { return _items.size(); }
    const std::vector<T>& items() const { return _items; }  // in this round's order

private:
    void shuffle() {
        Helpers::Shuffle(_items);
        _next = 0;
    }

    std::vector<T> _items;
    size_t _next = 0;
};
