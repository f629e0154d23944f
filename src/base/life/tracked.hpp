#pragma once

#include <cstddef>
#include <cstdint>
#include <type_traits>
#include <utility>

class ClassInfo;
class Tracked;

// What remains of a tracked object when it is gone: its identity. Made when somebody first refers to the object,
// freed with the last reference.
struct Life {
    Tracked* object = nullptr;  // none from the moment the object's end is asked for
    Tracked* twin = nullptr;    // while a tree is copied: this object's copy
    uint32_t references = 0;

    void hold() { ++references; }
    void release() {
        if (--references == 0) delete this;
    }
};

// Base of everything that others may refer to without owning it: scene objects, components, and all classes that are
// found by name. Keep it the first base.
class Tracked {
public:
    Tracked() = default;
    Tracked(const Tracked&) {}  // a copy is somebody else
    Tracked& operator=(const Tracked&) { return *this; }
    virtual ~Tracked() {
        if (!_life) return;
        _life->object = nullptr;
        _life->release();
    }

    // The registered class of this object, or none.
    virtual const ClassInfo* classInfo() const { return nullptr; }

    bool ending() const { return _ending; }

    // Shared with every reference to this object.
    Life* life() const {
        if (!_life) {
            _life = new Life;
            _life->hold();
            if (!_ending) _life->object = const_cast<Tracked*>(this);
        }
        return _life;
    }
    Life* lifeIfAny() const { return _life; }

protected:
    // From now on every reference reads as none, though the object is still whole.
    void endLife() {
        _ending = true;
        if (_life) _life->object = nullptr;
    }

private:
    mutable Life* _life = nullptr;
    bool _ending = false;
};
