#pragma once

#include <cstring>
#include <functional>
#include <memory>
#include <vector>

#include "base/life/guard.hpp"
#include "base/life/ref.hpp"

using Action = std::function<void()>;

// One handler's place in an event. Disconnecting twice, or after either side has gone, does nothing.
class Connection {
public:
    Connection() = default;
    void disconnect();
    bool connected() const;

private:
    template <class...>
    friend class Event;
    struct Slot {
        virtual ~Slot() = default;
        Ref<Tracked> owner;
        bool owned = false;
        bool removed = false;
        unsigned char method[2 * sizeof(void*)] = {};
        bool gone() const { return removed || (owned && !owner); }
    };
    explicit Connection(const std::shared_ptr<Slot>& slot) : _slot(slot) {}
    std::weak_ptr<Slot> _slot;
};

// A connection that ends with the one who holds it.
class ScopedConnection {
public:
    ScopedConnection() = default;
    ScopedConnection(Connection connection) : _connection(std::move(connection)) {}
    ScopedConnection(ScopedConnection&& other) noexcept : _connection(std::exchange(other._connection, {})) {}
    ScopedConnection& operator=(ScopedConnection&& other) noexcept {
        _connection.disconnect();
        _connection = std::exchange(other._connection, {});
        return *this;
    }
    ~ScopedConnection() { _connection.disconnect(); }
    void disconnect() { _connection.disconnect(); }

private:
    Connection _connection;
};

// A list of handlers, called in the order added; one added twice is called twice, and removing takes one away. Handlers
// may add and remove, also themselves, while the event is raised: new ones wait for the next time. A handler that was
// added with an owner ends with it. One that throws ends only itself.
template <class... Args>
class Event {
public:
    using Handler = std::function<void(Args...)>;

    Event() = default;
    Event(const Event&) = delete;
    Event& operator=(const Event&) = delete;

    Connection add(Handler handler) { return append(nullptr, std::move(handler)); }
    Connection add(const Tracked* owner, Handler handler) { return append(owner, std::move(handler)); }
    template <class C, class B>
        requires std::is_base_of_v<B, C>
    Connection add(C* owner, void (B::*method)(Args...)) {
        auto slot = append(owner, [owner, method](Args... args) { (owner->*method)(args...); });
        std::memcpy(slot._slot.lock()->method, &method, sizeof method);
        return slot;
    }

    // Takes away the newest equal handler; says whether there was one.
    template <class C, class B>
        requires std::is_base_of_v<B, C>
    bool remove(const C* owner, void (B::*method)(Args...)) {
        if (!_list) return false;
        const Life* life = static_cast<const Tracked*>(owner)->lifeIfAny();
        for (size_t i = _list->slots.size(); i-- > 0;) {
            Slot& slot = *_list->slots[i];
            if (slot.removed || slot.owner.identity() != life || !life) continue;
            if (std::memcmp(slot.method, &method, sizeof method) != 0) continue;
            slot.removed = true;
            _list->tidy();
            return true;
        }
        return false;
    }
    // Takes away every handler of this owner.
    void removeAll(const Tracked* owner) {
        if (!_list) return;
        for (auto& slot : _list->slots)
            if (slot->owned && slot->owner.identity() == owner->lifeIfAny()) slot->removed = true;
        _list->tidy();
    }
    void clear() {
        if (!_list) return;
        for (auto& slot : _list->slots) slot->removed = true;
        _list->tidy();
    }

    void operator()(Args... args) const {
        if (!_list) return;
        std::shared_ptr<List> list = _list;  // a handler may destroy this event
        list->raise(list->slots.size(), args...);
    }

    bool empty() const {
        if (_list)
            for (auto& slot : _list->slots)
                if (!slot->gone()) return false;
        return true;
    }

    // What would be called now, as one call: for timers and delays that must not call who is added later.
    Handler snapshot() const {
        if (empty()) return {};
        std::vector<std::shared_ptr<Slot>> now = _list->slots;
        return [now](Args... args) {
            for (auto& slot : now)
                if (!slot->gone()) guard("event handler", [&] { slot->call(args...); });
        };
    }

private:
    struct Slot : Connection::Slot {
        Handler call;
    };
    struct List {
        std::vector<std::shared_ptr<Slot>> slots;
        int raising = 0;

        void raise(size_t count, Args... args) {
            ++raising;
            for (size_t i = 0; i < count; ++i) {
                Slot* slot = slots[i].get();
                if (!slot->gone()) guard("event handler", [&] { slot->call(args...); });
            }
            --raising;
            tidy();
        }
        void tidy() {
            if (raising > 0) return;
            std::vector<std::shared_ptr<Slot>> ended;  // until the list is whole again: what they hold may look at it
            for (auto& slot : slots)
                if (slot->gone()) ended.push_back(slot);
            if (!ended.empty()) std::erase_if(slots, [](auto& slot) { return slot->gone(); });
        }
    };

    Connection append(const Tracked* owner, Handler handler) {
        if (!_list) _list = std::make_shared<List>();
        auto slot = std::make_shared<Slot>();
        slot->call = std::move(handler);
        if (owner) {
            slot->owner = Ref<Tracked>(const_cast<Tracked*>(owner));
            slot->owned = true;
        }
        if (_list->slots.size() >= 8 && _list->slots.size() == _list->slots.capacity()) _list->tidy();
        _list->slots.push_back(slot);
        return Connection(slot);
    }

    std::shared_ptr<List> _list;
};

inline void Connection::disconnect() {
    if (auto slot = _slot.lock()) slot->removed = true;
    _slot.reset();
}
inline bool Connection::connected() const {
    auto slot = _slot.lock();
    return slot && !slot->gone();
}
