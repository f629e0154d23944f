#include "engine/draw/paint/draw_order.hpp"

#include "base/life/world.hpp"
#include "engine/draw/graphic.hpp"
#include "engine/draw/mask.hpp"
#include "engine/scene/object.hpp"

const ClassInfo DrawGroup::info("DrawGroup", &Component::info, nullptr);

namespace {
PerWorld<DrawOrder> orders;
}

DrawOrder& DrawOrder::current() {
    return *orders;
}

bool Inherited::sameAs(const Inherited& other) const {
    return look == other.look && clip == other.clip && masks == other.masks && interactable == other.interactable &&
           takesTaps == other.takesTaps;
}

// Components take these roles only by deriving from these classes.
Graphic& DrawOrder::Entry::graphic() const {
    return static_cast<Graphic&>(*component);
}
Mask& DrawOrder::Entry::mask() const {
    return static_cast<Mask&>(*component);
}

void DrawOrder::collect(const Object& root) {
    _entries.clear();
    _inherited.assign(1, {});
    _layers.assign(1, {0, &root, 0, 0, 0});
    for (size_t i = 0; i < _layers.size(); ++i) {  // what has an order of its own adds a layer
        _layers[i].first = _entries.size();
        _top = _layers[i].object;
        visit(*_layers[i].object, _layers[i].inherited);
        _layers[i].last = _entries.size();
    }
    if (_layers.size() == 1) return;

    std::stable_sort(_layers.begin(), _layers.end(), [](auto& a, auto& b) { return a.order < b.order; });
    _sorted.clear();
    for (const Layer& layer : _layers)
        _sorted.insert(_sorted.end(), _entries.begin() + static_cast<ptrdiff_t>(layer.first),
                       _entries.begin() + static_cast<ptrdiff_t>(layer.last));
    std::swap(_entries, _sorted);
}

// The same surroundings as in the last frame keep their stamp, and what was drawn in them stays good.
uint32_t DrawOrder::keep(Inherited inherited, Inherited& last) {
    inherited.stamp = last.stamp != 0 && inherited.sameAs(last) ? last.stamp : ++_stamps;
    last = inherited;
    _inherited.push_back(inherited);
    return static_cast<uint32_t>(_inherited.size() - 1);
}

uint32_t DrawOrder::enter(const Object& object, uint32_t inherited) {
    for (Component* component : object.liveComponents()) {
        if (!(component->roles() & Component::Groups) || !component->running()) continue;
        auto& group = static_cast<DrawGroup&>(*component);
        Inherited now = _inherited[inherited];
        if (group.drawOrder()) {
            now.clip = Inherited::everywhere;
            now.masks = 0;
        }
        group.apply(now);
        inherited = keep(now, group._last);
    }
    return inherited;
}

bool DrawOrder::putOff(const Object& object, uint32_t inherited) {
    for (Component* component : object.liveComponents()) {
        if (!(component->roles() & Component::Groups) || !component->running()) continue;
        if (auto order = static_cast<DrawGroup&>(*component).drawOrder()) {
            _layers.push_back({*order, &object, inherited, 0, 0});
            return true;
        }
    }
    return false;
}

void DrawOrder::visit(const Object& object, uint32_t inherited) {
    int roles = object.roles();
    if (roles & Component::Groups) {
        if (&object != _top && putOff(object, inherited)) return;
        inherited = enter(object, inherited);
    }
    Mask* mask = nullptr;
    if (roles & Component::Masks)
        for (Component* component : object.liveComponents())
            if ((component->roles() & Component::Masks) && component->running()) mask = static_cast<Mask*>(component);
    if ((roles & Component::Draws) && !(mask && !mask->showsPicture()))
        for (Component* component : object.liveComponents())
            if ((component->roles() & Component::Draws) && component->running())
                _entries.push_back({component, inherited, Entry::Shows});

    uint32_t outside = inherited;
    bool stencil = mask && !mask->plain();
    if (mask) {
        Inherited now = _inherited[inherited];
        now.clip = now.clip.common(object.worldRect());
        now.masks += stencil;
        inherited = keep(now, mask->_last);
    }
    if (stencil) _entries.push_back({mask, outside, Entry::MaskOn});
    for (Object* child : object.liveChildren())
        if (child->activeSelf()) visit(*child, inherited);
    if (stencil) _entries.push_back({mask, outside, Entry::MaskOff});
}

std::vector<Graphic*> DrawOrder::at(Vec2 worldPoint) const {
    std::vector<Graphic*> found;
    for (size_t i = _entries.size(); i-- > 0;) {
        const Entry& entry = _entries[i];
        if (entry.kind == Entry::MaskOff && !entry.mask().contains(worldPoint))
            while (_entries[i].kind != Entry::MaskOn || _entries[i].component != entry.component) --i;
        if (entry.kind != Entry::Shows) continue;
        Graphic& graphic = entry.graphic();
        const Inherited& state = inherited(entry);
        if (graphic.takesTaps() && state.takesTaps && state.clip.contains(worldPoint) && graphic.hit(worldPoint))
            found.push_back(&graphic);
    }
    return found;
}
