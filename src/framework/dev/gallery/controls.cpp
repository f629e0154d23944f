/*
 * Builds the tappable and draggable items of a panel from lists that a template supplies. When the
 * component starts, `fill` makes one item for each entry through `addItem`: a button calls its
 * bindings, and a slider changes a number inside a component's field and then calls its bindings.
 * `FieldNumber` does the reading and writing: it takes the whole field as a `Value`, walks a
 * dotted path to the number and hands the whole value back to the field. It is made anew for each
 * read and each write, so that it works on what the field holds at that moment.
 */
#include "framework/dev/gallery/controls.hpp"

#include <cmath>

#include "base/text/format.hpp"
#include "base/text/strings.hpp"
#include "base/value/convert.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "engine/ui/slider.hpp"

using Knob = GalleryKnobs::Knob;

template <>
const std::vector<Field> ConvertStruct<GalleryButtons::Entry>::fields{field("title", &GalleryButtons::Entry::title),
                                                                      field("tap", &GalleryButtons::Entry::tap)};
template <>
const std::vector<Field> ConvertStruct<Knob>::fields{field("title", &Knob::title), field("of", &Knob::of),
                                                     field("field", &Knob::field), field("least", &Knob::least),
                                                     field("most", &Knob::most),   field("then", &Knob::then)};
const ClassInfo GalleryButtons::info("GalleryButtons", &GalleryPart::info, makes<GalleryButtons>(),
                                     {field("_buttons", &GalleryButtons::_buttons)});
const ClassInfo GalleryKnobs::info("GalleryKnobs", &GalleryPart::info, makes<GalleryKnobs>(),
                                   {field("_knobs", &GalleryKnobs::_knobs)});

void GalleryButtons::fill() {
    for (const Entry& entry : _buttons) addItem(entry.title).get<Button>()->onTap.add([tap = entry.tap] { call(tap); });
}

namespace {
// A number inside a component's field: the whole value, and the list or map in which the number lies.
class FieldNumber {
public:
    explicit FieldNumber(const Knob& knob) {
        auto path = Strings::split(knob.field, ".");
        // The first component whose class has the field wins. An unset `of` gives an empty list,
        // and so ends in the error below.
        for (Component* component : knob.of ? knob.of->components() : std::vector<Component*>())
            if ((_field = component->classInfo()->field(path.front()))) {
                _component = component;
                break;
            }
        if (!_field) throw GameError("no component has the field \"" + knob.field.string() + "\"");
        _whole = _field->write(_component);
        // For "_steps.0._duration" the first pass makes `_around` the list and `_name` "0"; the
        // second makes `_around` the step and `_name` "_duration". `value()` reads both members,
        // so `_around` must move on before `_name` does. A path of one part leaves `_around`
        // empty, and the field itself is the number.
        for (size_t i = 1; i < path.size(); ++i) {
            _around = value();
            _name = path[i];
        }
    }
    Value value() const {
        if (_around.none()) return _whole;
        const List* list = _around.ifList();
        return list ? (*list)[index()] : _around[_name];
    }
    void set(double number) {
        // An integer stays an integer, so 2.6 is stored as 3; other numbers are rounded to
        // hundredths, so 0.237 becomes 0.24.
        Value set = value().kind() == Value::Kind::Integer ? Value(static_cast<int64_t>(std::lround(number)))
                                                           : Value(std::round(number * 100) / 100);
        // Only `_whole` is handed to the field at the end. A nested number is written through a
        // copy of its list or map, so this relies on such copies sharing their contents.
        if (_around.none())
            _whole = set;
        else if (const List* list = _around.ifList())
            List(*list).set(index(), set);
        else
            Map(*_around.ifMap()).set(_name, set);
        _field->read(_component, _whole);
    }

private:
    size_t index() const { return static_cast<size_t>(Convert::needInteger(_name)); }

    Component* _component = nullptr;
    const Field* _field = nullptr;
    Value _whole, _around;
    Text _name;
};
}  // namespace

void GalleryKnobs::fill() {
    for (const Knob& knob : _knobs) {
        Object& item = addItem(knob.title);
        auto* slider = item.getBelow<Slider>();
        auto* shown = item.child("value")->get<Label>();
        auto show = [knob, shown] { shown->setText(Format::general(FieldNumber(knob).value().number(), 4)); };
        // The slider works in shares of the range: with `least` 0 and `most` 2, a field of 0.5
        // puts it at 0.25. The two ends must differ, as their distance is the divisor.
        slider->setValue(
            static_cast<float>((FieldNumber(knob).value().number() - knob.least) / (knob.most - knob.least)));
        show();
        // The way back: a share of 0.25 between 0 and 2 sets 0.5. The label reads the field again,
        // so it shows the rounded number that was stored, and the bindings run last, when the new
        // number is in place.
        slider->onChange.add([knob, show](float share) {
            FieldNumber(knob).set(std::lerp(knob.least, knob.most, share));
            show();
            call(knob.then);
        });
    }
}
