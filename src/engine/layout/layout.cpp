#include "engine/layout/layout.hpp"

#include <algorithm>

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "base/registry/convert_geometry.hpp"
#include "engine/layout/layout_element.hpp"

const ClassInfo LayoutControl::info("LayoutControl", &Component::info, nullptr);
const ClassInfo LayoutElement::info("LayoutElement", &Component::info, makes<LayoutElement>(),
                                    {field("_least", &LayoutElement::_least),
                                     field("_preferred", &LayoutElement::_preferred),
                                     field("_flexible", &LayoutElement::_flexible),
                                     field("_ignoresLayout", &LayoutElement::_ignoresLayout)});

namespace {
constexpr int mostRounds = 12;  // whoever still quarrels then gets what he has

PerWorld<Layout> layouts;

int depth(const Object& object) {
    int levels = 0;
    for (const Object* at = &object; at; at = at->parent()) ++levels;
    return levels;
}
}  // namespace

const LayoutWish& LayoutControl::wish(Axis axis) {
    int i = static_cast<int>(axis);
    if (!std::exchange(_measured[i], true)) _wishes[i] = measure(axis);
    return _wishes[i];
}

void LayoutControl::onLayoutChanged() {
    Layout& layout = Layout::current();
    if (layout._arranging == this) return;  // its own doing
    _measured[0] = _measured[1] = false;
    if (object().inScene()) layout.mark(*this);
}

Layout& Layout::current() {
    return *layouts;
}

void Layout::mark(LayoutControl& control) {
    if (std::exchange(control._marked, true)) return;
    _marked.emplace_back(&control);
}

std::vector<LayoutControl*> Layout::takeMarked() {
    std::vector<std::pair<int, LayoutControl*>> found;
    for (auto& ref : std::exchange(_marked, {}))
        if (ref) {
            ref->_marked = false;
            if (ref->object().active() && ref->enabled()) found.emplace_back(depth(ref->object()), ref.get());
        }
    std::stable_sort(found.begin(), found.end(), [](auto& a, auto& b) { return a.first < b.first; });
    std::vector<LayoutControl*> controls;
    for (auto& [level, control] : found) controls.push_back(control);
    return controls;
}

void Layout::settle() {
    for (int round = 0; !_marked.empty(); ++round) {
        if (round == mostRounds) {
            Log::warning("the layout does not settle at " + (_marked[0] ? _marked[0]->object().path() : std::string()));
            for (auto& ref : std::exchange(_marked, {}))
                if (ref) ref->_marked = false;
            return;
        }
        // From the leaves upwards: only who now wishes for something else concerns the parent.
        std::vector<LayoutControl*> changed = takeMarked();
        for (size_t i = changed.size(); i-- > 0;) {
            LayoutWish before[2] = {changed[i]->_wishes[0], changed[i]->_wishes[1]};
            if (changed[i]->wish(Axis::Across) == before[0] && changed[i]->wish(Axis::Up) == before[1]) continue;
            if (Object* parent = changed[i]->object().parent())
                for (Component* component : parent->liveComponents())
                    if (component->roles() & Component::Arranges)
                        static_cast<LayoutControl*>(component)->onLayoutChanged();
        }
        if (!_marked.empty()) {
            for (LayoutControl* control : changed) mark(*control);
            continue;
        }
        for (LayoutControl* control : changed) {
            _arranging = control;
            control->arrange(Axis::Across);
            control->arrange(Axis::Up);
            _arranging = nullptr;
        }
    }
}

void Layout::rebuild(Object& object) {
    for (LayoutControl* control : object.getAllBelow<LayoutControl>()) control->onLayoutChanged();
    current().settle();
}

bool Layout::ignored(const Object& object) {
    if (!object.activeSelf()) return true;
    auto* element = object.get<LayoutElement>();
    return element && element->ignoresLayout();
}

LayoutWish Layout::wishOf(Object& object, Axis axis) {
    LayoutWish wish;
    if (object.roles() & (Component::Arranges | Component::Measures))
        for (Component* component : object.liveComponents()) {
            if (component->roles() & Component::Arranges) {
                const LayoutWish& own = static_cast<LayoutControl*>(component)->wish(axis);
                wish = {std::max(wish.least, own.least), std::max(wish.preferred, own.preferred),
                        std::max(wish.flexible, own.flexible)};
            } else if (component->roles() & Component::Measures) {
                float width = axis == Axis::Across ? 1e9f : object.width();
                wish.preferred = std::max(wish.preferred, along(component->preferredSize(width), axis));
            }
        }
    if (auto* element = object.get<LayoutElement>()) {
        if (float least = along(element->least(), axis); least >= 0) wish.least = least;
        if (float preferred = along(element->preferred(), axis); preferred >= 0) wish.preferred = preferred;
        if (float flexible = along(element->flexible(), axis); flexible >= 0) wish.flexible = flexible;
    }
    wish.preferred = std::max(wish.preferred, wish.least);
    return wish;
}
