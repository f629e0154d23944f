#pragma once

#include <memory>
#include <vector>

#include "base/life/event.hpp"

// Hands out a few keys to something that not everybody can have at once, the important first: who asks with the same or
// a higher priority takes the key of the least important holder. Nobody is ever blocked; who has to wait is called.
class ResourceLock {
public:
    class Key {
    public:
        Key(ResourceLock& lock, float priority) : _lock(&lock), _priority(priority) {}
        Event<> onInvalidated;  // somebody else has it now
        float priority() const { return _priority; }
        void release();

    private:
        friend class ResourceLock;
        ResourceLock* _lock;  // none once the lock has gone
        float _priority;
    };
    using KeyPtr = std::shared_ptr<Key>;
    using Callback = std::function<void(KeyPtr)>;

    explicit ResourceLock(int maxKeys) : _maxKeys(static_cast<size_t>(std::max(0, maxKeys))) {}
    ResourceLock(const ResourceLock&) = delete;
    ~ResourceLock();

    // Calls back with a key, now or when one is free. The number withdraws a request that still waits.
    int obtain(Callback callback, float priority);
    void stopWaiting(int request);
    KeyPtr obtainImmediate(float priority);  // none when there is none to be had
    void release(const KeyPtr& key) { release(key.get()); }
    bool acceptsKey(const KeyPtr& key) const;  // neither released nor taken away

private:
    struct KeyWaiter {
        int request;
        float priority;
        Callback callback;
    };
    void release(const Key* key);
    KeyPtr add(float priority);

    size_t _maxKeys;
    std::vector<KeyPtr> _keys;
    std::vector<KeyWaiter> _waiters;
    int _requests = 0;
};
