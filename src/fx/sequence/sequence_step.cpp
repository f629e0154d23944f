#include "fx/sequence/sequence_step.hpp"

#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "framework/lists/mono_chicklet.hpp"

namespace {
using Step = SequenceStep;
const EnumNames<Step::AttachMethod> attachNames("SequenceStep.AttachMethod", {{"Append", Step::AttachMethod::Append},
                                                                              {"Join", Step::AttachMethod::Join}});
const EnumNames<Step::TweenType> typeNames("SequenceStep.TweenType",
                                           {{"Move", Step::TweenType::Move},
                                            {"LocalMove", Step::TweenType::LocalMove},
                                            {"Scale", Step::TweenType::Scale},
                                            {"Fade", Step::TweenType::Fade},
                                            {"Color", Step::TweenType::Color},
                                            {"ShakeRotation", Step::TweenType::ShakeRotation}});
const EnumNames<Step::MoveType> moveNames("SequenceStep.MoveType",
                                          {{"To", Step::MoveType::To}, {"From", Step::MoveType::From}});
const EnumNames<Step::DelayType> delayNames("SequenceStep.DelayType",
                                            {{"Time", Step::DelayType::Time},
                                             {"ChickletIndex", Step::DelayType::ChickletIndex},
                                             {"SiblingIndex", Step::DelayType::SiblingIndex},
                                             {"SiblingIndexReverse", Step::DelayType::SiblingIndexReverse}});
const EnumNames<Step::AutoKillMode> killNames("SequenceStep.AutoKillMode",
                                              {{"Kill", Step::AutoKillMode::Kill},
                                               {"KeepAlive", Step::AutoKillMode::KeepAlive}});
}  // namespace

template <>
const std::vector<Field> ConvertStruct<SequenceStep>::fields{field("_attachMethod", &Step::_attachMethod),
                                                             field("_tweenType", &Step::_tweenType),
                                                             field("_duration", &Step::_duration),
                                                             field("_delayType", &Step::_delayType),
                                                             field("_delay", &Step::_delay),
                                                             field("_delayFactor", &Step::_delayFactor),
                                                             field("_ignoreTimeScale", &Step::_ignoreTimeScale),
                                                             field("_ease", &Step::_ease),
                                                             field("_loops", &Step::_loops),
                                                             field("_loopType", &Step::_loopType),
                                                             field("_moveType", &Step::_moveType),
                                                             field("_autoKillMode", &Step::_autoKillMode),
                                                             field("_bool_1", &Step::_bool_1),
                                                             field("_bool_2", &Step::_bool_2),
                                                             field("_vector3_1", &Step::_vector3_1),
                                                             field("_float_1", &Step::_float_1),
                                                             field("_float_2", &Step::_float_2),
                                                             field("_int_1", &Step::_int_1),
                                                             field("_color_1", &Step::_color_1)};

Tween SequenceStep::render(Object& object) const {
    Tween tween = make(object);
    if (!tween.motion()) return tween;
    if (_tweenType != TweenType::ShakeRotation) {
        if (_bool_1) tween.relative();
        if (_moveType == MoveType::From) tween.from();
    }
    tween.loops(_loops, _loopType).ease(_ease).delay(delayFor(object));
    if (_ignoreTimeScale) tween.realTime();
    if (_autoKillMode == AutoKillMode::KeepAlive) tween.keepAlive();
    return tween;
}

Tween SequenceStep::make(Object& object) const {
    auto snapped = [this](Tween tween) { return _bool_2 ? tween.snap() : tween; };
    switch (_tweenType) {
        case TweenType::Move:
            return snapped(tween::moveWorldTo(object, _vector3_1.flat(), _duration));
        case TweenType::LocalMove:
            return snapped(tween::moveLocalTo(object, _vector3_1.flat(), _duration));
        case TweenType::Scale:
            return tween::scaleTo(object, _vector3_1.flat(), _duration);
        case TweenType::Fade:
            if (!object.get<CanvasGroup>() && !object.get<Graphic>()) return {};
            return tween::fadeTo(&object, _float_1, _delay);
        case TweenType::Color:
            if (!object.get<Graphic>()) return {};
            return tween::colourTo(object.get<Graphic>(), _color_1, _delay);
        case TweenType::ShakeRotation:
            return tween::shakeRotation(
                object, _duration,
                {.strength = {_vector3_1.z, 0}, .vibrato = _int_1, .randomness = _float_1, .fade = _bool_1});
    }
    return {};
}

double SequenceStep::delayFor(const Object& object) const {
    size_t place = 0;
    if (_delayType == DelayType::ChickletIndex) {
        auto* item = object.getAbove<MonoChicklet>();
        place = item ? item->object().siblingIndex() : 0;
    } else if (_delayType != DelayType::Time) {
        place = object.siblingIndex();
        if (_delayType == DelayType::SiblingIndexReverse && object.parent())
            place = object.parent()->childCount() - 1 - place;
    }
    return _delay + _delayFactor * static_cast<double>(place);
}
