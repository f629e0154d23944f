#include "fx/sequence/polishing_chicklet.hpp"

#include <algorithm>
#include <cmath>

#include "engine/ui/scroll_view.hpp"
#include "framework/lists/mono_chicklet.hpp"

const ClassInfo PolishingChicklet::info(
    "PolishingChicklet", &Component::info, makes<PolishingChicklet>(),
    {field("_hotSpot", &PolishingChicklet::_hotSpot), field("_applyTo", &PolishingChicklet::_applyTo),
     field("_vector3Min", &PolishingChicklet::_vector3Min), field("_vector3Max", &PolishingChicklet::_vector3Max),
     field("_distanceThresold", &PolishingChicklet::_distanceThresold), field("_ease", &PolishingChicklet::_ease)});

namespace {
using HotSpot = PolishingChicklet::HotSpot;
using ApplyTo = PolishingChicklet::ApplyTo;
using Ease_ = PolishingChicklet::Ease;
const EnumNames<HotSpot> spotNames("PolishingChicklet.HotSpot",
                                   {{"TrayLeft", HotSpot::TrayLeft}, {"TrayMid", HotSpot::TrayMid}});
const EnumNames<ApplyTo> applyNames("PolishingChicklet.ApplyTo", {{"Scale", ApplyTo::Scale},
                                                                  {"LocalRotation", ApplyTo::LocalRotation},
                                                                  {"LocalPosition", ApplyTo::LocalPosition}});
const EnumNames<Ease_> easeNames("PolishingChicklet.Ease",
                                 {{"Linear", Ease_::Linear}, {"Sqrt", Ease_::Sqrt}, {"Pow", Ease_::Pow}});

Vector3 between(const Vector3& from, const Vector3& to, float share) {
    return {std::lerp(from.x, to.x, share), std::lerp(from.y, to.y, share), std::lerp(from.z, to.z, share)};
}
}  // namespace

void PolishingChicklet::onStarted() {
    auto* view = object().getAbove<ScrollView>();
    if (!view) return;
    _host = &view->object();
    _axis = view->horizontal() ? Axis::Horizontal : Axis::Vertical;
}

void PolishingChicklet::onFrame() {
    if (!_host) return Component::onFrame();
    float away = offset();
    if (_applyTo == ApplyTo::LocalRotation) {
        Vector3 turn = between(_vector3Min, _vector3Max, (away + 1) / 2);
        object().setTilt(turn.flat());
        object().setRotation(turn.z);
        return;
    }
    Vector3 value = between(_vector3Min, _vector3Max, 1 - std::abs(away));
    if (_applyTo == ApplyTo::Scale)
        object().setScale(value.flat());
    else
        object().setLocalPosition(value.flat());
}

// Measured in the units of the list, so that it is the same on every screen.
float PolishingChicklet::offset() const {
    auto* item = object().getAbove<MonoChicklet>();
    const Object& measured = item ? item->object() : object();
    Rect host = _host->rect();
    Vec2 spot = _hotSpot == HotSpot::TrayMid ? host.centre() : host.position();
    Vec2 way = spot - _host->toLocal(measured.worldPosition());
    float distance = _axis == Axis::Vertical ? way.y : way.x;
    float share = _distanceThresold > 0 ? std::clamp(distance / _distanceThresold, -1.f, 1.f)
                                        : static_cast<float>((distance > 0) - (distance < 0));
    switch (_ease) {
        case Ease::Sqrt:
            return std::copysign(std::sqrt(std::abs(share)), share);
        case Ease::Pow:
            return std::copysign(share * share, share);
        default:
            return share;
    }
}
