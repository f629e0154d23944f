#pragma once

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/value/text.hpp"

class Value;

// A list of values, shared by reference: copying the handle shares the elements, copy() makes new ones.
class List {
public:
    List();
    List(std::initializer_list<Value> values);
    List(const List& other);
    List(List&& other) noexcept;
    List& operator=(List other) noexcept;
    ~List();

    size_t size() const;
    bool empty() const { return size() == 0; }
    const Value& operator[](size_t index) const;  // none when there is no such element
    void set(size_t index, Value value);          // fills up with none
    void add(Value value);
    void insert(size_t index, Value value);
    void removeAt(size_t index);
    void clear();
    void reserve(size_t count);
    std::vector<Value>& items() const;
    std::vector<Value>::const_iterator begin() const;
    std::vector<Value>::const_iterator end() const;

    List copy() const;  // the elements themselves stay shared
    bool same(const List& other) const { return _body == other._body; }

private:
    friend class Value;
    struct Body;
    Body* _body;
};

// Keys and values in the order they were first set; setting a key again keeps its place. Shared by reference like a
// list. Small maps are searched, large ones keep an index.
class Map {
public:
    struct Entry;

    Map();
    Map(std::initializer_list<std::pair<Text, Value>> entries);
    // Takes over so many keys and values, in exactly the room they need. Of equal keys the last value wins.
    Map(Text* keys, Value* values, size_t count);
    Map(const Map& other);
    Map(Map&& other) noexcept;
    Map& operator=(Map other) noexcept;
    ~Map();

    size_t size() const;
    bool empty() const { return size() == 0; }
    const Value& operator[](std::string_view key) const;  // none when there is no such key
    const Value* find(std::string_view key) const;
    const Value* find(const std::same_as<Text> auto& key) const {  // quicker: the text knows its hash
        return find(key.view(), key.hash());
    }
    bool has(std::string_view key) const { return find(key) != nullptr; }
    void set(const Text& key, Value value);
    bool remove(std::string_view key);
    void clear();
    void reserve(size_t count);
    const Entry& at(size_t index) const;
    const Entry* begin() const;
    const Entry* end() const;

    Map copy() const;  // the values themselves stay shared
    bool same(const Map& other) const { return _body == other._body; }

private:
    friend class Value;
    struct Body;
    const Value* find(std::string_view key, uint32_t hash) const;
    Body* _body;
};

// One value of any kind the game's data knows. Two are equal only when kind and value agree: 5, 5.0 and "5" are three.
// Lists, maps and boxed objects are shared by reference. Conversions between kinds are in convert.hpp.
class Value {
public:
    enum class Kind : uint8_t { None, Flag, Integer, Double, Text, List, Map, Object };

    Value() : _kind(Kind::None), _integer(0) {}
    Value(std::nullptr_t) : Value() {}
    Value(std::same_as<bool> auto flag) : _kind(Kind::Flag), _integer(flag) {}
    template <std::integral I>
        requires(!std::same_as<I, bool>)
    Value(I integer) : _kind(Kind::Integer), _integer(static_cast<int64_t>(integer)) {}
    Value(std::same_as<double> auto number) : _kind(Kind::Double), _double(number) {}
    Value(std::same_as<float> auto number) : Value(asWritten(number)) {}
    Value(Text text) : _kind(Kind::Text), _text(std::move(text)) {}
    Value(const char* text) : Value(Text(text)) {}
    Value(const std::string& text) : Value(Text(text)) {}
    Value(std::string_view text) : Value(Text(text)) {}
    Value(List list) : _kind(Kind::List), _list(std::move(list)) {}
    Value(Map map) : _kind(Kind::Map), _map(std::move(map)) {}
    Value(const Value& other);
    Value(Value&& other) noexcept;
    Value& operator=(const Value& other);
    Value& operator=(Value&& other) noexcept;
    ~Value() {
        if (_kind >= Kind::Text) drop();
    }

    // Keeps any run-time object in a value; as<T>() finds it again.
    template <class T>
    static Value box(T object) {
        return Value(new BoxOf<T>(std::move(object)));
    }
    template <class T>
    T* as() const {
        return _kind == Kind::Object && _box->tag == &tagOf<T> ? &static_cast<BoxOf<T>*>(_box)->object : nullptr;
    }

    Kind kind() const { return _kind; }
    bool none() const { return _kind == Kind::None; }
    explicit operator bool() const = delete;  // ask for what you mean: none(), flag(), …

    // The value if it is of that kind, else the given one.
    bool flag(bool otherwise = false) const { return _kind == Kind::Flag ? _integer != 0 : otherwise; }
    int64_t integer(int64_t otherwise = 0) const { return _kind == Kind::Integer ? _integer : otherwise; }
    // Also takes an integer.
    double number(double otherwise = 0) const {
        return _kind == Kind::Double ? _double : _kind == Kind::Integer ? static_cast<double>(_integer) : otherwise;
    }
    std::string_view text(std::string_view otherwise = {}) const {
        return _kind == Kind::Text ? _text.view() : otherwise;
    }

    // None when the value is of another kind.
    const Text* ifText() const { return _kind == Kind::Text ? &_text : nullptr; }
    const List* ifList() const { return _kind == Kind::List ? &_list : nullptr; }
    const Map* ifMap() const { return _kind == Kind::Map ? &_map : nullptr; }

    // Steps into a map or a list; none when there is nothing.
    const Value& operator[](std::string_view key) const { return _kind == Kind::Map ? _map[key] : nothing(); }
    const Value& operator[](size_t index) const { return _kind == Kind::List ? _list[index] : nothing(); }
    const Value& operator[](const char* key) const { return (*this)[std::string_view(key)]; }
    const Value& operator[](int index) const { return (*this)[static_cast<size_t>(index)]; }

    // New lists and maps all the way down.
    Value deepCopy() const;

    friend bool operator==(const Value& a, const Value& b) { return equal(a, b); }
    static const Value& nothing();

private:
    struct Box {
        explicit Box(const void* t) : tag(t) {}
        virtual ~Box() = default;
        const void* tag;
        uint32_t references = 1;
    };
    template <class T>
    static inline const char tagOf = 0;
    template <class T>
    struct BoxOf : Box {
        explicit BoxOf(T o) : Box(&tagOf<T>), object(std::move(o)) {}
        T object;
    };
    explicit Value(Box* box) : _kind(Kind::Object), _box(box) {}
    static double asWritten(float number);  // 0.1f is 0.1: the shortest form that reads back the same
    void drop();
    static bool equal(const Value& a, const Value& b);

    Kind _kind;
    union {
        int64_t _integer;
        double _double;
        Text _text;
        List _list;
        Map _map;
        Box* _box;
    };
};

struct Map::Entry {
    Text key;
    Value value;
};
