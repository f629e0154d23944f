/*
 * Previews a curved flight by moving a demo object from this object to a target and back, over and
 * over. `Test` reads the fields anew on each call, so it can be repeated after changing them, and
 * it places optional marks where the curve's two handles lie.
 */
#include "framework/dev/tools/bezier_tester.hpp"

#include "base/registry/convert_geometry.hpp"
#include "fx/tween/flight_paths.hpp"

const ClassInfo BezierTester::info("BezierTester", &Component::info, makes<BezierTester>(),
                                   {field("demoObject", &BezierTester::demoObject),
                                    field("curveTarget", &BezierTester::curveTarget),
                                    field("demoTime", &BezierTester::demoTime),
                                    field("handle1Map", &BezierTester::handle1Map),
                                    field("handle2Map", &BezierTester::handle2Map),
                                    field("_mark1", &BezierTester::_mark1), field("_mark2", &BezierTester::_mark2)},
                                   {method("Test", &BezierTester::Test)});

void BezierTester::Test() {
    if (!demoObject || !curveTarget) return;
    Vec2 from = object().worldPosition(), to = curveTarget->worldPosition();
    // A handle is given in shares of the way on each axis: from (100, 100) to (300, 200), the
    // share (0.5, 1) lies at (200, 200).
    auto handle = [&](Vec2 share) { return from + Vec2{(to.x - from.x) * share.x, (to.y - from.y) * share.y}; };
    if (_mark1) _mark1->setWorldPosition(handle(handle1Map));
    if (_mark2) _mark2->setWorldPosition(handle(handle2Map));

    // The earlier motion loops on, so it must end before a new one takes the same object. It may
    // have stopped anywhere, hence the return to the start.
    _motion.kill();
    demoObject->setWorldPosition(from);
    _motion =
        ABAnimation::bezierTweenTransform(*demoObject, demoTime, to, handle1Map, handle2Map).loops(-1, Loop::Yoyo);
}
