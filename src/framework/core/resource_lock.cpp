#include "framework/core/resource_lock.hpp"

#include <algorithm>

ResourceLock::~ResourceLock() {
    for (auto& key : _keys) key->_lock = nullptr;
}

void ResourceLock::Key::release() {
    if (_lock) _lock->release(this);
}

ResourceLock::KeyPtr ResourceLock::add(float priority) {
    return _keys.emplace_back(std::make_shared<Key>(*this, priority));
}

ResourceLock::KeyPtr ResourceLock::obtainImmediate(float priority) {
    if (_keys.size() < _maxKeys) return add(priority);
    auto least =
        std::min_element(_keys.begin(), _keys.end(), [](auto& a, auto& b) { return a->priority() < b->priority(); });
    if (least == _keys.end() || (*least)->priority() > priority) return nullptr;
    KeyPtr taken = *least;
    _keys.erase(least);
    taken->_lock = nullptr;
    KeyPtr made = add(priority);  // first, lest a handler gets one key too many
    taken->onInvalidated();
    return made;
}

int ResourceLock::obtain(Callback callback, float priority) {
    int request = ++_requests;
    if (KeyPtr key = obtainImmediate(priority))
        callback(key);
    else
        _waiters.push_back({request, priority, std::move(callback)});
    return request;
}

void ResourceLock::release(const Key* key) {
    auto held = std::find_if(_keys.begin(), _keys.end(), [&](auto& one) { return one.get() == key; });
    if (held != _keys.end()) {
        (*held)->_lock = nullptr;
        _keys.erase(held);
    }
    while (_keys.size() < _maxKeys && !_waiters.empty()) {
        auto first = std::max_element(_waiters.begin(), _waiters.end(),
                                      [](auto& a, auto& b) { return a.priority < b.priority; });
        KeyWaiter waiter = std::move(*first);
        _waiters.erase(first);
        waiter.callback(add(waiter.priority));
    }
}

void ResourceLock::stopWaiting(int request) {
    std::erase_if(_waiters, [&](KeyWaiter& waiter) { return waiter.request == request; });
}

bool ResourceLock::acceptsKey(const KeyPtr& key) const {
    return std::find(_keys.begin(), _keys.end(), key) != _keys.end();
}
