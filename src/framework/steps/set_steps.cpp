/*
 * Carries out two steps of a sequence: writing a text into a member of a component, and switching
 * an object on or off. The first looks up its target by name in the registered class info,
 * converts the text by the type it finds there, and goes on through doNext only once a setter or
 * field was found. Setters are tried before fields.
 */
#include "framework/steps/set_steps.hpp"

#include "base/log/log.hpp"
#include "base/value/convert.hpp"
#include "common/settings/logging.hpp"

const ClassInfo SetComponentValue::info("SetComponentValue", &ActionItem::info, makes<SetComponentValue>(),
                                        {field("component", &SetComponentValue::component),
                                         field("propertyName", &SetComponentValue::propertyName),
                                         field("_value", &SetComponentValue::_value)});
const ClassInfo SetObjectValue::info("SetObjectValue", &ActionItem::info, makes<SetObjectValue>(),
                                     {field("_target", &SetObjectValue::_target),
                                      field("active", &SetObjectValue::active)});

namespace {
// What a text means for a field or parameter of that type; types that read texts themselves get it as it is.
Value read(const Text& text, std::string_view type) {
    Value::Kind kind = Value::Kind::Text;
    if (type == ConvertType<bool>::name) kind = Value::Kind::Flag;
    if (type == ConvertType<int>::name) kind = Value::Kind::Integer;
    if (type == ConvertType<float>::name) kind = Value::Kind::Double;
    // A text that does not convert becomes an empty value, and the setter or field still gets
    // that.
    return Convert::to(kind, text).value_or(Value());
}

// "interactable" and "_interactable" are both set by "setInteractable".
std::string setterOf(std::string_view property) {
    if (property.starts_with('_')) property.remove_prefix(1);
    std::string name = "set" + std::string(property);
    // Only a to z are raised; an empty property leaves just "set".
    if (name.size() > 3 && name[3] >= 'a' && name[3] <= 'z') name[3] += 'A' - 'a';
    return name;
}
}  // namespace

bool SetComponentValue::set() {
    if (Component* noticing = withMethod(component, setterOf(propertyName))) {
        const Method& setter = *noticing->classInfo()->method(setterOf(propertyName));
        // The setter's own parameters decide the type, so "0.5" reaches a float setter as a number
        // and a text setter as it stands.
        setter(noticing, {read(_value, setter.parameters())});
        return true;
    }
    // Unlike for the setter, the name must match here exactly, with its underscore.
    Component* target = thatCan(component, [&](const ClassInfo& kind) { return kind.field(propertyName) != nullptr; });
    if (!target) return false;
    const Field& field = *target->classInfo()->field(propertyName);
    field.read(target, read(_value, field.type->name));
    return true;
}

void SetComponentValue::run(const Action& doNext) {
    if (set()) return doNext();
    Helpers::Log("Could not find property : " + propertyName.string());
}

void SetObjectValue::run(const Action& doNext) {
    if (_target) _target->setActive(active);
    if (doNext) doNext();
}
