#include "engine/puppet/animator.hpp"

#include <algorithm>

#include "base/log/log.hpp"
#include "base/time/clock.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/draw/graphic.hpp"
#include "engine/files/files.hpp"
#include "engine/scene/object.hpp"

const ClassInfo Animator::info("Animator", &Component::info, makes<Animator>(),
                               {field("_rules", &Animator::_rules), field("_speed", &Animator::_speed)},
                               {method("setFlag", &Animator::setFlag), method("setInteger", &Animator::setInteger),
                                method("setNumber", &Animator::setNumber), method("trigger", &Animator::trigger),
                                method("toState", &Animator::toState), method("stop", &Animator::stop)});

namespace {
using Set = void (*)(Object& object, float value, Vec2 start);
const std::pair<std::string_view, Set> properties[] = {
    {"x", [](Object& o, float v, Vec2) { o.setAnchoredPosition({v, o.anchoredPosition().y}); }},
    {"y", [](Object& o, float v, Vec2) { o.setAnchoredPosition({o.anchoredPosition().x, v}); }},
    {"moveX", [](Object& o, float v, Vec2 start) { o.setAnchoredPosition({start.x + v, o.anchoredPosition().y}); }},
    {"moveY", [](Object& o, float v, Vec2 start) { o.setAnchoredPosition({o.anchoredPosition().x, start.y + v}); }},
    {"scale", [](Object& o, float v, Vec2) { o.setScale(v); }},
    {"scaleX", [](Object& o, float v, Vec2) { o.setScale({v, o.scale().y}); }},
    {"scaleY", [](Object& o, float v, Vec2) { o.setScale({o.scale().x, v}); }},
    {"rotation", [](Object& o, float v, Vec2) { o.setRotation(v); }},
    {"tiltX", [](Object& o, float v, Vec2) { o.setTilt({v, o.tilt().y}); }},
    {"tiltY", [](Object& o, float v, Vec2) { o.setTilt({o.tilt().x, v}); }},
    {"width", [](Object& o, float v, Vec2) { o.setWidth(v); }},
    {"height", [](Object& o, float v, Vec2) { o.setHeight(v); }},
    {"active", [](Object& o, float v, Vec2) { o.setActive(v > 0.5f); }},
};

std::function<void(float)> bindAlpha(Object& object) {
    if (auto* group = object.get<CanvasGroup>())
        return [ref = Ref(group)](float value) {
            if (ref) ref->setAlpha(value);
        };
    if (auto* graphic = object.get<Graphic>())
        return [ref = Ref(graphic)](float value) {
            if (ref) ref->setAlpha(value);
        };
    return {};
}

// "Image.setFillAmount"
std::function<void(float)> bindMethod(Object& object, std::string_view property) {
    size_t dot = property.find('.');
    const ClassInfo* kind = dot < property.size() ? ClassInfo::find(property.substr(0, dot)) : nullptr;
    const Method* method = kind ? kind->method(property.substr(dot + 1)) : nullptr;
    if (!method) return {};
    for (Component* component : object.components())
        if (component->classInfo()->is(*kind))
            return [ref = Ref(component), method](float value) {
                if (ref) (*method)(ref.get(), List{value});
            };
    return {};
}

std::function<void(float)> bindProperty(Object& object, std::string_view name) {
    if (name == "alpha") return bindAlpha(object);
    for (auto& [known, set] : properties)
        if (known == name)
            return [ref = Ref(&object), set, start = object.anchoredPosition()](float value) {
                if (ref) set(*ref, value, start);
            };
    return bindMethod(object, name);
}

bool compare(const Value& found, const Value& wanted) {
    const List* test = wanted.ifList();
    if (!test)
        return found.none()                         ? wanted == Value(false)
               : wanted.kind() == Value::Kind::Flag ? found == wanted
                                                    : found.number() == wanted.number();
    std::string_view sign = (*test)[0].text();
    double number = found.number(), limit = (*test)[1].number();
    return sign == ">"    ? number > limit
           : sign == "<"  ? number < limit
           : sign == "!=" ? number != limit
                          : number == limit;
}
}  // namespace

void Animator::onCreated() {
    if (!_rules.none()) setRules(_rules);
}

void Animator::setRules(const Value& rules) {
    _rules = rules.ifText() ? Files::readJson(Files::resources(), "animators/" + std::string(rules.text()) + ".json")
                            : rules;
    const Map* states = _rules["states"].ifMap();
    if (!states || states->empty())
        Log::error("The animator of " + object().path() + " has no states");
    else
        toState(_rules["start"].text(states->begin()->key));
}

void Animator::toState(const Text& name) {
    _state = name;
    const Value& clip = _rules["states"][name]["clip"];
    play(AnimationClip::find(clip.text(name)));
}

bool Animator::play(const AnimationClipPtr& clip, Action onEnd) {
    stop();
    if (!clip) {
        if (onEnd) guard("end of an animation", onEnd);
        return false;
    }
    _clip = clip;
    _onEnd = std::move(onEnd);
    _done = false;
    // So that copies do not move in step.
    if (clip->loops) _time = clip->length * std::clamp(parameter("CycleOffset").number(), 0.0, 1.0);
    bind();
    show();
    return true;
}

void Animator::stop() {
    ++_plays;
    _clip = nullptr;
    _bound.clear();
    _onEnd = nullptr;
    _time = 0;
    _done = true;
}

void Animator::bind() {
    for (const AnimationClip::Track& track : _clip->tracks) {
        Object* target = track.object.empty() ? &object() : object().child(track.object);
        auto set = target ? bindProperty(*target, track.property) : nullptr;
        if (set)
            _bound.push_back({&track, std::move(set)});
        else
            Log::error("Animation \"" + _clip->name + "\" finds no " + track.property + " of \"" + track.object +
                       "\" at " + object().path());
    }
}

void Animator::onFrame() {
    advance(Clock::current().frameTime() * _speed);
    if (!_rules.none()) followRules();
}

void Animator::advance(double seconds) {
    if (_done) return;
    AnimationClipPtr clip = _clip;
    uint32_t plays = _plays;
    double from = _time, to = _time + seconds;
    _done = !clip->loops && to >= clip->length - 1e-6;
    if (clip->loops && clip->length > 0)
        for (; to >= clip->length && plays == _plays; to -= clip->length, from = 0) runCalls(from, HUGE_VAL);
    if (plays != _plays) return;
    _time = _done ? clip->length : to;
    show();
    runCalls(from, _done ? HUGE_VAL : to);
    if (!_done || plays != _plays) return;
    if (Action end = std::exchange(_onEnd, nullptr)) guard("end of an animation", end);
}

void Animator::show() {
    for (Bound& one : _bound) one.set(static_cast<float>(one.track->line.at(_time)));
}

// Whichever component on this object has the method.
void Animator::runCalls(double from, double to) {
    AnimationClipPtr clip = _clip;
    uint32_t plays = _plays;
    for (const AnimationClip::Call& call : clip->calls) {
        if (call.time < from || call.time >= to) continue;
        bool found = false;
        for (Component* component : object().components()) {
            const Method* method = component->classInfo()->method(call.method);
            if (!method) continue;
            found = guard("key frame", [&] { (*method)(component, call.arguments); });
            break;
        }
        if (!found) Log::error("Animation \"" + clip->name + "\" could not call " + call.method);
        if (plays != _plays) return;
    }
}

void Animator::followRules() {
    constexpr int most = 8;  // rules may lead in a circle
    for (int i = 0; i < most; ++i)
        if (!tryWays(_rules["any"]) && !tryWays(_rules["states"][_state]["next"])) break;
}

bool Animator::tryWays(const Value& ways) {
    const List* list = ways.ifList();
    if (!list) return false;
    for (const Value& way : *list) {
        if (!allows(way["when"])) continue;
        if (way["when"].ifText()) resetTrigger(*way["when"].ifText());
        toState(way["to"].text());
        return true;
    }
    return false;
}

bool Animator::allows(const Value& when) {
    if (when.none()) return _done;
    if (const Text* name = when.ifText())
        return std::find(_triggers.begin(), _triggers.end(), *name) != _triggers.end();
    if (const Map* tests = when.ifMap())
        return std::all_of(tests->begin(), tests->end(),
                           [&](auto& test) { return compare(_parameters[test.key], test.value); });
    return false;
}
