/*
 * Ties a slider to one number that _field names by a dotted path. At the start the slider takes
 * the number's present value; after that each move rounds the number, writes it back to the
 * component, shows it and calls _changed. Reading and writing both go through place(), which
 * throws a GameError when no component of _on has the field.
 */
#include "fx/dev/field_knob.hpp"

#include <cmath>

#include "base/text/format.hpp"
#include "base/text/strings.hpp"
#include "base/value/convert.hpp"
#include "engine/scene/object.hpp"

const ClassInfo FieldKnob::info("FieldKnob", &Component::info, makes<FieldKnob>(),
                                {field("_on", &FieldKnob::_on), field("_field", &FieldKnob::_field),
                                 field("_slider", &FieldKnob::_slider), field("_shown", &FieldKnob::_shown),
                                 field("_changed", &FieldKnob::_changed)});

// A number inside a component's field: the whole value, and the list or map in which the number lies.
struct FieldKnob::Place {
    Component* component = nullptr;
    const Field* field = nullptr;
    Value whole, around;
    Text name;

    Value value() const {
        if (around.none()) return whole;
        const List* list = around.ifList();
        return list ? (*list)[index()] : around[name];
    }
    // Changes the list or map through a copy of its handle and then hands whole back to the field,
    // so it counts on that copy sharing its elements with the one inside whole.
    void set(const Value& value) {
        if (around.none())
            whole = value;
        else if (const List* list = around.ifList())
            List(*list).set(index(), value);
        else
            Map(*around.ifMap()).set(name, value);
        field->read(component, whole);
    }
    size_t index() const { return static_cast<size_t>(Convert::needInteger(name)); }
};

FieldKnob::Place FieldKnob::place() const {
    Place found;
    auto path = Strings::split(_field, ".");
    for (Component* component : _on ? _on->components() : std::vector<Component*>())
        if (const Field* field = component->classInfo()->field(path.front())) {
            found.component = component;
            found.field = field;
            break;
        }
    if (!found.field) throw GameError(object().path() + " finds no field \"" + _field.string() + "\"");
    found.whole = found.field->write(found.component);
    // One step deeper for each part: for "_steps.0._duration" around ends as the element at index
    // 0, and name as "_duration".
    for (size_t i = 1; i < path.size(); ++i) {
        found.around = found.value();
        found.name = path[i];
    }
    return found;
}

void FieldKnob::onStarted() {
    if (!_slider) return;
    double value = place().value().number();
    // Set before the listener is added, so that the start neither rounds the field nor calls
    // _changed.
    _slider->setValue(static_cast<float>(value));
    show(value);
    _slider->onChange.add(this, [this](float moved) {
        Place found = place();
        // An integer stays an integer, 3.6 becoming 4; other numbers keep two decimals, 0.456
        // becoming 0.46.
        if (found.value().kind() == Value::Kind::Integer)
            found.set(static_cast<int64_t>(std::lround(moved)));
        else
            found.set(std::round(moved * 100.0) / 100);
        show(found.value().number());
        call(_changed);
    });
}

void FieldKnob::show(double value) {
    if (_shown) _shown->setText(Format::general(value, 4));
}
