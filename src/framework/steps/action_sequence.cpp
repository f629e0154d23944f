#include "framework/steps/action_sequence.hpp"

#include "base/life/callback.hpp"
#include "base/log/log.hpp"

const ClassInfo ActionItem::info("ActionItem", &Component::info, nullptr,
                                 {field("args", &ActionItem::args), field("_choices", &ActionItem::_choices),
                                  field("_choiceIndex", &ActionItem::_choiceIndex)});
const ClassInfo ActionSequence::info("ActionSequence", &Component::info, makes<ActionSequence>(),
                                     {field("_playOnStart", &ActionSequence::_playOnStart),
                                      field("sequence", &ActionSequence::sequence)},
                                     {method("run", &ActionSequence::run)});

Text ActionItem::choice() const {
    auto index = static_cast<size_t>(_choiceIndex);
    return index < _choices.size() ? _choices[index] : Text();
}

Component* ActionItem::thatCan(const Ref<Component>& component, const std::function<bool(const ClassInfo&)>& can) {
    if (!component || can(*component->classInfo())) return component.get();
    for (Component* beside : component->object().liveComponents())
        if (can(*beside->classInfo())) return beside;
    return nullptr;
}

Component* ActionItem::withMethod(const Ref<Component>& component, std::string_view name) {
    return thatCan(component, [&](const ClassInfo& kind) { return kind.method(name) != nullptr; });
}

void ActionSequence::onStarted() {
    if (_playOnStart) run();
}

void ActionSequence::run() {
    ++_run;
    runStep(0);
}

void ActionSequence::runStep(size_t index) {
    if (index >= sequence.size()) return;
    auto doNext = once(whileAlive(this, [this, index, run = _run] {
        if (run == _run) runStep(index + 1);
    }));
    if (sequence[index])
        sequence[index]->run(doNext);
    else
        doNext();
}

namespace {
const Field* fieldOf(const Tracked* object, std::string_view name) {
    if (!object) return nullptr;
    const Field* field = object->classInfo()->field(name);
    if (!field) Log::missing("field", std::string(object->classInfo()->name()) + "." + std::string(name));
    return field;
}
}  // namespace

void ActionSequence::SetField(Tracked* inObj, std::string_view fieldName, const Value& newValue) {
    const Field* field = fieldOf(inObj, fieldName);
    if (field) field->read(inObj, newValue);
}

Value ActionSequence::GetField(const Tracked* inObj, std::string_view fieldName) {
    const Field* field = fieldOf(inObj, fieldName);
    return field ? field->write(inObj) : Value();
}
