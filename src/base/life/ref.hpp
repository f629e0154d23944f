#pragma once

#include "base/life/found.hpp"
#include "base/life/tracked.hpp"

// Refers to an object that somebody else owns. Reads as none as soon as the object's end is asked for, but keeps its
// identity: two references to the same object stay equal, so that a list can still find the entry of a dead one.
// Whoever reads through none gets a GameError, as with what a look-up gives.
// T may be an interface: then make the reference from the object's own class.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    template <class U>
        requires std::is_convertible_v<U*, T*>
    Ref(U* object) : _object(object), _life(object ? static_cast<const Tracked*>(object)->life() : nullptr) {
        if (_life) _life->hold();
    }
    Ref(const Ref& other) : _object(other._object), _life(other._life) {
        if (_life) _life->hold();
    }
    template <class U>
        requires(std::is_convertible_v<U*, T*> && !std::is_same_v<U, T>)
    Ref(const Ref<U>& other) : _object(other._object), _life(other._life) {
        if (_life) _life->hold();
    }
    Ref(Ref&& other) noexcept
        : _object(std::exchange(other._object, nullptr)), _life(std::exchange(other._life, nullptr)) {}
    Ref& operator=(Ref other) noexcept {
        std::swap(_object, other._object);
        std::swap(_life, other._life);
        return *this;
    }
    ~Ref() {
        if (_life) _life->release();
    }

    T* get() const { return _life && _life->object ? _object : nullptr; }
    T* operator->() const { return &**this; }
    T& operator*() const {
        T* object = get();
        if (!object) nothingFound(typeid(T*));
        return *object;
    }
    explicit operator bool() const { return _life && _life->object; }

    // Whether this ever referred to anything, dead or alive.
    bool assigned() const { return _life != nullptr; }
    const Life* identity() const { return _life; }

    friend bool operator==(const Ref& a, const Ref& b) { return a._life == b._life; }
    friend bool operator==(const Ref& a, const T* b) { return a.get() == b; }

private:
    template <class U>
    friend class Ref;

    T* _object = nullptr;
    Life* _life = nullptr;
};

template <class T>
Ref(T*) -> Ref<T>;
