#include "base/value/value.hpp"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstddef>
#include <cstdlib>
#include <cstring>
#include <new>
#include <stdexcept>

#include "base/value/convert.hpp"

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

// Entries are moved byte by byte, which none of their parts minds. A map that is made whole keeps them right behind its
// body, in one allocation.
struct Map::Body {
    static constexpr uint32_t smallest = 12;  // up to here a search beats an index

    uint32_t references = 1;
    uint32_t size = 0;
    uint32_t capacity = 0;
    uint32_t slots = 0;  // of the index: a power of two, or 0 for none
    Entry* entries = nullptr;
    uint32_t* index = nullptr;  // open addressing over the hashes: place + 1, or 0

    static Body* make(size_t capacity) {
        void* memory = std::malloc(sizeof(Body) + capacity * sizeof(Entry));
        if (!memory) throw std::bad_alloc();
        Body* body = new (memory) Body;
        body->capacity = static_cast<uint32_t>(capacity);
        body->entries = body->inside();
        return body;
    }
    void release() {
        if (--references > 0) return;
        clear();
        if (entries != inside()) std::free(entries);
        std::free(this);
    }

    Entry* inside() { return reinterpret_cast<Entry*>(this + 1); }
    Entry* begin() { return entries; }
    Entry* end() { return entries + size; }

    void reserve(size_t wanted) {
        if (wanted <= capacity) return;
        bool own = entries == inside();
        void* memory = std::realloc(static_cast<void*>(own ? nullptr : entries), wanted * sizeof(Entry));
        if (!memory) throw std::bad_alloc();
        if (own) std::memcpy(memory, static_cast<void*>(entries), size * sizeof(Entry));
        entries = static_cast<Entry*>(memory);
        capacity = static_cast<uint32_t>(wanted);
    }
    void append(Text key, Value value) {
        if (size == capacity) reserve(std::max<size_t>(4, size * size_t{2}));
        new (entries + size) Entry{std::move(key), std::move(value)};
        ++size;
        if (!slots && size <= smallest) return;
        if (size * uint64_t{2} > slots)
            build(size * size_t{3});
        else
            enter(size - 1);
    }
    void remove(Entry* entry) {
        uint32_t place = static_cast<uint32_t>(entry - entries);
        if (slots) leave(place);
        Entry last = std::move(*entry);  // ends when the map is whole again
        entry->~Entry();
        --size;
        std::memmove(static_cast<void*>(entry), static_cast<void*>(entry + 1), (size - place) * sizeof(Entry));
    }
    void clear() {
        std::free(std::exchange(index, nullptr));
        slots = 0;
        while (size > 0) {
            Entry last = std::move(entries[--size]);
            entries[size].~Entry();
        }
    }

    Entry* find(std::string_view key, uint32_t hash) {
        if (!slots) {
            for (Entry& entry : *this)
                if (entry.key.hash() == hash && entry.key == key) return &entry;
            return nullptr;
        }
        for (uint32_t slot = home(hash); index[slot]; slot = next(slot)) {
            Entry& entry = entries[index[slot] - 1];
            if (entry.key.hash() == hash && entry.key == key) return &entry;
        }
        return nullptr;
    }

    // The index.
    uint32_t home(uint32_t hash) const { return hash & (slots - 1); }
    uint32_t next(uint32_t slot) const { return (slot + 1) & (slots - 1); }
    void build(size_t room) {
        std::free(std::exchange(index, nullptr));
        slots = 32;
        while (slots < room) slots *= 2;
        index = static_cast<uint32_t*>(std::calloc(slots, sizeof(uint32_t)));
        if (!index) throw std::bad_alloc();
        for (uint32_t i = 0; i < size; ++i) enter(i);
    }
    void enter(uint32_t place) {
        uint32_t slot = home(entries[place].key.hash());
        while (index[slot]) slot = next(slot);
        index[slot] = place + 1;
    }
    void leave(uint32_t place) {
        uint32_t hole = home(entries[place].key.hash());
        while (index[hole] != place + 1) hole = next(hole);
        // Later ones move up, unless that would put them before their home.
        for (uint32_t slot = next(hole); index[slot]; slot = next(slot)) {
            uint32_t wanted = home(entries[index[slot] - 1].key.hash());
            if (((slot - wanted) & (slots - 1)) < ((slot - hole) & (slots - 1))) continue;
            index[hole] = index[slot];
            hole = slot;
        }
        index[hole] = 0;
        for (uint32_t slot = 0; slot < slots; ++slot) index[slot] -= index[slot] > place + 1;
    }
};

Map::Map() : _body(Body::make(0)) {}
Map::Map(std::initializer_list<std::pair<Text, Value>> entries) : _body(Body::make(entries.size())) {
    for (auto& [key, value] : entries) set(key, value);
}
Map::Map(Text* keys, Value* values, size_t count) : _body(Body::make(count)) {
    if (count > Body::smallest) _body->build(count * 2);
    uint64_t seen = 0;  // a bit for each hash: mostly tells a new key without a search
    for (size_t i = 0; i < count; ++i) {
        uint64_t bit = uint64_t{1} << (keys[i].hash() >> 26);
        Entry* same = seen & bit ? _body->find(keys[i].view(), keys[i].hash()) : nullptr;
        seen |= bit;
        if (same)
            same->value = std::move(values[i]);
        else
            _body->append(std::move(keys[i]), std::move(values[i]));
    }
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
    if (_body) _body->release();
}

size_t Map::size() const {
    return _body->size;
}
const Value* Map::find(std::string_view key, uint32_t hash) const {
    Entry* entry = _body->find(key, hash);
    return entry ? &entry->value : nullptr;
}
const Value* Map::find(std::string_view key) const {
    return find(key, Text::hash(key));
}
const Value& Map::operator[](std::string_view key) const {
    const Value* found = find(key);
    return found ? *found : Value::nothing();
}
void Map::set(const Text& key, Value value) {
    if (Entry* entry = _body->find(key.view(), key.hash()))
        entry->value = std::move(value);
    else
        _body->append(key, std::move(value));
}
bool Map::remove(std::string_view key) {
    Entry* entry = _body->find(key, Text::hash(key));
    if (!entry) return false;
    _body->remove(entry);
    return true;
}
void Map::clear() {
    _body->clear();
}
void Map::reserve(size_t count) {
    _body->reserve(count);
}
const Map::Entry& Map::at(size_t index) const {
    if (index >= size()) throw std::out_of_range("no such entry in this map");
    return _body->entries[index];
}
const Map::Entry* Map::begin() const {
    return _body->begin();
}
const Map::Entry* Map::end() const {
    return _body->end();
}
Map Map::copy() const {
    Map made;
    made.reserve(size());
    if (_body->slots) made._body->build(_body->slots);
    for (auto& [key, value] : *this) made._body->append(key, value);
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

double Value::asWritten(float number) {
    if (!std::isfinite(number) || number == std::trunc(number)) return number;
    char digits[32];
    char* end = std::to_chars(digits, std::end(digits), number).ptr;
    return Convert::parsePlainNumber({digits, end}).value_or(number);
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
