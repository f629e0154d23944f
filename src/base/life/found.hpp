#pragma once

#include <memory>
#include <typeinfo>

// Pointers for what a look-up gives: something, or none. Whoever asks first can go on without it. Whoever reads through
// none gets a GameError, which ends his step and not the game: what the server sends need not be all that a feature
// counts on.

[[noreturn]] void nothingFound(const std::type_info& pointer);

// To something that its owner keeps.
template <class T>
class Found {
public:
    Found(std::nullptr_t = nullptr) {}
    Found(T* found) : _found(found) {}

    T* get() const { return _found; }
    operator T*() const { return _found; }
    T* operator->() const { return &**this; }
    T& operator*() const {
        if (!_found) nothingFound(typeid(T*));
        return *_found;
    }

private:
    T* _found = nullptr;
};

// Keeps it.
template <class T>
class Kept : public std::shared_ptr<T> {
public:
    Kept(std::nullptr_t = nullptr) {}
    Kept(std::shared_ptr<T> found) noexcept : std::shared_ptr<T>(std::move(found)) {}

    T* operator->() const { return &**this; }
    T& operator*() const {
        if (!this->get()) nothingFound(typeid(T*));
        return *this->get();
    }
};
