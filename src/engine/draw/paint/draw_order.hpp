#pragma once

#include <vector>

#include "engine/draw/paint/draw_group.hpp"

class Graphic;
class Mask;
class Object;

// Everything that shows, from back to front, with what the groups and masks above do to it. It is made anew for each
// frame's drawing, and by whoever looks for what lies under a finger, so that a tap always meets what one sees.
class DrawOrder {
public:
    static DrawOrder& current();

    // Goes through all active objects of the scene.
    void collect(const Object& root);

    struct Entry {
        enum Kind : uint32_t { Shows, MaskOn, MaskOff };
        Component* component;
        uint32_t inherited : 30;
        Kind kind : 2;

        Graphic& graphic() const;
        Mask& mask() const;
    };
    const std::vector<Entry>& entries() const { return _entries; }
    const Inherited& inherited(const Entry& entry) const { return _inherited[entry.inherited]; }

    // What takes a tap there, the topmost first; beyond a mask's edge there is nothing.
    std::vector<Graphic*> at(Vec2 worldPoint) const;

private:
    struct Layer {
        int order;
        const Object* object;
        uint32_t inherited;
        size_t first, last;  // of the entries
    };
    void visit(const Object& object, uint32_t inherited);
    uint32_t enter(const Object& object, uint32_t inherited);
    bool putOff(const Object& object, uint32_t inherited);
    uint32_t keep(Inherited inherited, Inherited& last);

    std::vector<Entry> _entries, _sorted;
    std::vector<Inherited> _inherited;
    std::vector<Layer> _layers;
    const Object* _top = nullptr;  // of the layer that is being collected
    uint32_t _stamps = 0;
};
