#include "base/value/value.hpp"

#include <algorithm>
#include <cstddef>
#include <cstring>
#include <new>

// List

struct List::Body {
    uint32_t references = 1;
    std::vector<Value> items;
};

List::List() : _body(new Body) {}
List::List(std::initializer_list<Value> values) : List() {
    _body->items = values;
}
List::List(const List& other) : _body(other._body) {
    ++_body->references;
}
List::List(List&& other) noexcept : _body(std::exchange(other._body, nullptr)) {}
List& List::operator=(List other) noexcept {
    std::swap(_body, other._body);
    return *this;
}
List::~List() {
    if (_body && --_body->references == 0) delete _body;
}

size_t List::size() const {
    return _body->items.size();
}
const Value& List::operator[](size_t index) const {
    return index < _body->items.size() ? _body->items[index] : Value::nothing();
}
void List::set(size_t index, Value value) {
    if (index >= size()) _body->items.resize(index + 1);
    _body->items[index] = std::move(value);
}
void List::add(Value value) {
    _body->items.push_back(std::move(value));
}
void List::insert(size_t index, Value value) {
    _body->items.insert(_body->items.begin() + static_cast<ptrdiff_t>(std::min(index, size())), std::move(value));
}
void List::removeAt(size_t index) {
    if (index < size()) _body->items.erase(_body->items.begin() + static_cast<ptrdiff_t>(index));
}
void List::clear() {
    _body->items.clear();
}
void List::reserve(size_t count) {
    _body->items.reserve(count);
}
std::vector<Value>& List::items() const {
    return _body->items;
}
std::vector<Value>::const_iterator List::begin() const {
    return _body->items.cbegin();
}
std::vector<Value>::const_iterator List::end() const {
    return _body->items.cend();
}
List List::copy() const {
    List made;
    made._body->items = _body->items;
    return made;
}

// Map

struct Map::Body {
    static constexpr size_t smallest = 12;  // up to here a search beats an index

    uint32_t references = 1;
    std::vector<Entry> entries;
    std::vector<uint32_t> index;  // open addressing over the hashes: place + 1, or 0

    void build() {
        index.clear();
        if (entries.size() <= smallest) return;
        size_t slots = 32;
        while (slots < entries.size() * 2) slots *= 2;
        index.resize(slots);
        for (size_t i = 0; i < entries.size(); ++i) enter(i);
    }
    void enter(size_t place) {
        size_t mask = index.size() - 1;
        size_t slot = entries[place].key.hash() & mask;
        while (index[slot]) slot = (slot + 1) & mask;
        index[slot] = static_cast<uint32_t>(place + 1);
    }
    Entry* find(std::string_view key, uint32_t hash) {
        if (index.empty()) {
            for (Entry& entry : entries)
                if (entry.key.hash() == hash && entry.key == key) return &entry;
            return nullptr;
        }
        size_t mask = index.size() - 1;
        for (size_t slot = hash & mask; index[slot]; slot = (slot + 1) & mask) {
            Entry& entry = entries[index[slot] - 1];
            if (entry.key.hash() == hash && entry.key == key) return &entry;
        }
        return nullptr;
    }
};

Map::Map() : _body(new Body) {}
Map::Map(std::initializer_list<std::pair<Text, Value>> entries) : Map() {
    reserve(entries.size());
    for (auto& [key, value] : entries) set(key, value);
}
Map::Map(const Map& other) : _body(other._body) {
    ++_body->references;
}
Map::Map(Map&& other) noexcept : _body(std::exchange(other._body, nullptr)) {}
Map& Map::operator=(Map other) noexcept {
    std::swap(_body, other._body);
    return *this;
}
Map::~Map() {
    if (_body && --_body->references == 0) delete _body;
}

size_t Map::size() const {
    return _body->entries.size();
}
const Value* Map::find(std::string_view key, uint32_t hash) const {
    Entry* entry = _body->find(key, hash);
    return entry ? &entry->value : nullptr;
}
const Value* Map::find(std::string_view key) const {
    return find(key, Text::hash(key));
}
const Value* Map::find(const Text& key) const {
    return find(key.view(), key.hash());
}
const Value& Map::operator[](std::string_view key) const {
    const Value* found = find(key);
    return found ? *found : Value::nothing();
}
void Map::set(const Text& key, Value value) {
    if (Entry* entry = _body->find(key.view(), key.hash())) {
        entry->value = std::move(value);
        return;
    }
    _body->entries.push_back({key, std::move(value)});
    if (_body->entries.size() <= Body::smallest) return;
    if (_body->entries.size() * 2 > _body->index.size())
        _body->build();
    else
        _body->enter(_body->entries.size() - 1);
}
bool Map::remove(std::string_view key) {
    Entry* entry = _body->find(key, Text::hash(key));
    if (!entry) return false;
    _body->entries.erase(_body->entries.begin() + (entry - _body->entries.data()));
    _body->build();
    return true;
}
void Map::clear() {
    _body->entries.clear();
    _body->index.clear();
}
void Map::reserve(size_t count) {
    _body->entries.reserve(count);
}
const Map::Entry& Map::at(size_t index) const {
    return _body->entries.at(index);
}
const Map::Entry* Map::begin() const {
    return _body->entries.data();
}
const Map::Entry* Map::end() const {
    return _body->entries.data() + _body->entries.size();
}
Map Map::copy() const {
    Map made;
    made._body->entries = _body->entries;
    made._body->index = _body->index;
    return made;
}

// Value

const Value& Value::nothing() {
    static const Value none;
    return none;
}

Value::Value(const Value& other) : _kind(other._kind), _integer(0) {
    switch (_kind) {
        case Kind::Text:
            new (&_text) Text(other._text);
            break;
        case Kind::List:
            new (&_list) List(other._list);
            break;
        case Kind::Map:
            new (&_map) Map(other._map);
            break;
        case Kind::Object:
            _box = other._box;
            ++_box->references;
            break;
        default:
            _integer = other._integer;  // a double's bits as well
    }
}

Value::Value(Value&& other) noexcept : _kind(other._kind), _integer(0) {
    // Every kind is one word that may change hands as it is.
    static_assert(sizeof(Text) <= sizeof(int64_t) && sizeof(List) <= sizeof(int64_t) && sizeof(Map) <= sizeof(int64_t));
    std::memcpy(static_cast<void*>(&_integer), static_cast<const void*>(&other._integer), sizeof(int64_t));
    other._kind = Kind::None;
    other._integer = 0;
}

Value& Value::operator=(const Value& other) {
    Value copy(other);
    return *this = std::move(copy);
}

Value& Value::operator=(Value&& other) noexcept {
    if (this == &other) return *this;
    Value old(std::move(*this));  // dropped last: it may own `other`
    new (this) Value(std::move(other));
    return *this;
}

void Value::drop() {
    switch (_kind) {
        case Kind::Text:
            _text.~Text();
            break;
        case Kind::List:
            _list.~List();
            break;
        case Kind::Map:
            _map.~Map();
            break;
        case Kind::Object:
            if (--_box->references == 0) delete _box;
            break;
        default:
            break;
    }
}

bool Value::equal(const Value& a, const Value& b) {
    if (a._kind != b._kind) return false;
    switch (a._kind) {
        case Kind::None:
            return true;
        case Kind::Flag:
        case Kind::Integer:
            return a._integer == b._integer;
        case Kind::Double:
            return a._double == b._double;
        case Kind::Text:
            return a._text == b._text;
        case Kind::Object:
            return a._box == b._box;
        case Kind::List:
            return a._list.same(b._list) ||
                   (a._list.size() == b._list.size() && std::equal(a._list.begin(), a._list.end(), b._list.begin()));
        case Kind::Map: {
            if (a._map.same(b._map)) return true;
            if (a._map.size() != b._map.size()) return false;
            for (auto& [key, value] : a._map) {
                const Value* other = b._map.find(key);
                if (!other || !(value == *other)) return false;
            }
            return true;
        }
    }
    return false;
}

Value Value::deepCopy() const {
    if (_kind == Kind::List) {
        List copy;
        copy.reserve(_list.size());
        for (const Value& item : _list) copy.add(item.deepCopy());
        return copy;
    }
    if (_kind == Kind::Map) {
        Map copy = _map.copy();
        for (size_t i = 0; i < copy.size(); ++i) copy._body->entries[i].value = _map.at(i).value.deepCopy();
        return copy;
    }
    return *this;
}
