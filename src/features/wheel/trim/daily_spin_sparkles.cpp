/*
 * Keeps two sets of ten sparkles and uses them again for each win. init makes them at scale 0 and
 * has to come first, since it also sets the ring's radius; the two animate calls bring them out,
 * and clear stops them and shrinks them away without destroying them.
 */
#include "features/wheel/trim/daily_spin_sparkles.hpp"

#include "engine/motion/move.hpp"
#include "engine/motion/sequence.hpp"
#include "engine/motion/tweens.hpp"
#include "fx/flight/flying_art.hpp"

using Sparkles = DailySpinSparkles;

const ClassInfo Sparkles::info("DailySpinSparkles", &Component::info, makes<Sparkles>(),
                               {field("_topMiddle", &Sparkles::_topMiddle), field("_topLeft", &Sparkles::_topLeft),
                                field("_topRight", &Sparkles::_topRight),
                                field("_bottomMiddle", &Sparkles::_bottomMiddle),
                                field("_spinner", &Sparkles::_spinner)});

void Sparkles::init(const Object& wheel) {
    constexpr int ofEachKind = 10;
    height = wheel.height() / 2;
    for (std::vector<Ref<Object>>* kind : {&_sliceSparkles, &_circleSparkles})
        for (int i = 0; i < ofEachKind; ++i) {
            Object& made = ABAnimation::SpriteMaker("particles/sparkle", CanvasManager::Layer::TopMost);
            made.setParent(&object());
            made.setAnchoredPosition({});
            made.setScale(0);
            kind->emplace_back(&made);
        }
}

void Sparkles::animateSlice() {
    // Neighbours form a pair, one for each side. The five pairs start at 0, 0.3, 0.6, 0.9 and 1.2
    // seconds.
    for (size_t i = 0; i + 1 < _sliceSparkles.size(); i += 2)
        if (_sliceSparkles[i] && _sliceSparkles[i + 1])
            climb(*_sliceSparkles[i], *_sliceSparkles[i + 1], 0.15 * static_cast<double>(i));
}

void Sparkles::climb(Object& left, Object& right, double delay) {
    for (Object* each : {&left, &right}) {
        each->setWorldPosition(_bottomMiddle->worldPosition());
        Object* corner = each == &left ? _topLeft.get() : _topRight.get();
        // The two moves take 1.5 + 0.5 = 2 seconds. Growing and turning are inserted at 0 and run
        // beside them, and the shrinking follows at the top.
        Sequence way(each);
        way.append(tween::moveWorldTo(each, corner->worldPosition(), 1.5).ease(Ease::Linear))
            .append(tween::moveWorldTo(each, _topMiddle->worldPosition(), 0.5).ease(Ease::Linear))
            .append(tween::scaleTo(each, 0, 0.05))
            .insert(0, tween::scaleTo(each, 1, 2))
            .insert(0, tween::turnBy(each, 1440, 2))
            .delay(delay);
    }
}

void Sparkles::layOutCircle() {
    float step = 360.f / static_cast<float>(_circleSparkles.size());
    for (size_t i = 0; i < _circleSparkles.size(); ++i) {
        _circleSparkles[i]->setAnchoredPosition({0, height});
        _circleSparkles[i]->setParent(_spinner.get(), Placement::KeepWorld);
        // Each sparkle is placed at the top and then hangs on _spinner, which turns on by 36
        // degrees to free the spot for the next.
        _spinner->setRotation(step * static_cast<float>(i + 1));
    }
}

void Sparkles::animateCircle() {
    // Only once: the sparkles belong to _spinner afterwards, and a second layout would put them
    // all on the same point of it.
    if (!std::exchange(_setup, true)) layOutCircle();
    for (const Ref<Object>& each : _circleSparkles) {
        each->setScale(0);
        tween::scaleTo(each, 1, 0.5);
        tween::turnBy(each, 360, 1.5).ease(Ease::Linear).loops(-1, Loop::Incremental);
    }
    _round.kill();
    _round = tween::turnBy(_spinner, 360, 5).ease(Ease::Linear).loops(-1, Loop::Incremental);
}

void Sparkles::clear() {
    _round.kill();
    for (std::vector<Ref<Object>>* kind : {&_sliceSparkles, &_circleSparkles})
        for (const Ref<Object>& each : *kind) {
            // The ring's sparkles turn without end until killed. The kill comes before the
            // shrinking, which it would otherwise stop as well.
            Tweens::current().kill(each.get());
            if (each) tween::scaleTo(each, 0, 0.2);
        }
}
