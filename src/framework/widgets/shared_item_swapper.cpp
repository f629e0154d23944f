/*
 * Copies a template, passes parameters to the copy's make method and then gives way to it.
 * Depending on the strategy, the copy becomes a sibling in the swapper's place and the whole
 * object goes, or it becomes a child and only this component goes. The run starts by itself at
 * creation or start, with the parameters from the field, or through process() with parameters from
 * data. In each case make comes before the listeners are told.
 */
#include "framework/widgets/shared_item_swapper.hpp"

#include "base/log/log.hpp"
#include "base/value/convert.hpp"
#include "engine/draw/image.hpp"

const EnumNames<SharedItemSwapper::InvokationStrategy> invokationNames(
    "SharedItemSwapper.InvokationStrategy", {{"AtCreation", SharedItemSwapper::InvokationStrategy::AtCreation},
                                             {"Start", SharedItemSwapper::InvokationStrategy::Start},
                                             {"Manual", SharedItemSwapper::InvokationStrategy::Manual}});
const EnumNames<SharedItemSwapper::ReplacementStrategy> replacementNames(
    "SharedItemSwapper.ReplacementStrategy", {{"Replace", SharedItemSwapper::ReplacementStrategy::Replace},
                                              {"Child", SharedItemSwapper::ReplacementStrategy::Child}});
const ClassInfo SharedItemSwapper::info("SharedItemSwapper", &Component::info, makes<SharedItemSwapper>(),
                                        {field("_invokeOn", &SharedItemSwapper::_invokeOn),
                                         field("_replacementStrategy", &SharedItemSwapper::_replacementStrategy),
                                         field("_sharedTemplate", &SharedItemSwapper::_sharedTemplate),
                                         field("_destroyImageOnChild", &SharedItemSwapper::_destroyImageOnChild),
                                         field("_callMake", &SharedItemSwapper::_callMake),
                                         field("_parameters", &SharedItemSwapper::_parameters),
                                         field("_afterCreation", &SharedItemSwapper::_afterCreation)},
                                        {method("process", &SharedItemSwapper::process)});

void SharedItemSwapper::onCreated() {
    if (_invokeOn == InvokationStrategy::AtCreation) run();
}

void SharedItemSwapper::onStarted() {
    if (_invokeOn == InvokationStrategy::Start) run();
}

// A single value is wrapped, so 5 becomes a list that holds 5. This runs whatever _invokeOn says.
void SharedItemSwapper::process(const Value& data) {
    run(data.ifList() ? *data.ifList() : List{data});
}

Object* SharedItemSwapper::run(const List& parameters) {
    auto prefab = _sharedTemplate.get();
    // The swapper stays, so that it can still run once it has been given a template.
    if (!prefab) return nullptr;
    bool replaces = _replacementStrategy == ReplacementStrategy::Replace;
    Object& copy = prefab->copy(replaces ? object().parent() : &object());
    if (_callMake) callMake(copy, parameters);
    if (replaces) {
        // The index is read before the object goes, so that the copy takes its place in the order
        // of the siblings.
        copy.setSiblingIndex(object().siblingIndex());
        object().destroy();
    } else {
        auto* image = _destroyImageOnChild ? object().get<Image>() : nullptr;
        if (image) image->destroy();
        // Destroys the component alone; the object lives on as the copy's parent.
        destroy();
    }
    afterCreation(copy);
    call(_afterCreation, Value::box(Ref<Tracked>(&copy)));
    return &copy;
}

namespace {
// A text as what the method's parameter wants.
Value fitting(const Value& given, std::string_view wanted) {
    // A value that can't be converted is passed on unchanged.
    auto as = [&](auto read) { return read ? Value(*read) : given; };
    if (wanted == "int") return as(Convert::integer(given));
    if (wanted == "float") return as(Convert::number(given));
    if (wanted == "flag") return as(Convert::flag(given));
    return wanted == "string" ? Value(Convert::text(given)) : given;
}
}  // namespace

void SharedItemSwapper::callMake(Object& copy, const List& parameters) const {
    // Only the first component with a make method is called; the search ends there.
    for (Component* component : copy.components()) {
        const Method* make = component->classInfo() ? component->classInfo()->method("make") : nullptr;
        if (!make) continue;
        std::string wanted = make->parameters();
        List arguments;
        for (size_t i = 0, at = 0; i < make->parameterCount; ++i) {
            // For "int, string" the first turn ends at 3 and takes "int"; the next starts at 5,
            // finds no further comma and takes the rest, up to 11.
            size_t end = std::min(wanted.find(", ", at), wanted.size());
            arguments.add(fitting(parameters[i], std::string_view(wanted).substr(at, end - at)));
            at = end + 2;
        }
        guard("make", [&] { (*make)(component, arguments); });
        return;
    }
}
