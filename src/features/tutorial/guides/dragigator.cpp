#include "common/scene_helpers/paths.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "features/tutorial/byname/members.hpp"
#include "features/tutorial/guides/tutorial_arrow.hpp"
#include "features/tutorial/run/tutorial.hpp"
#include "features/tutorial/run/tutorial_step.hpp"
#include "net/diagnostics/error_reporting.hpp"

namespace Zolvane::Tutorial {
namespace {
struct DragigatorStep {
    enum class ReferenceType : uint8_t { Reference, PathString };
    ReferenceType referenceType = ReferenceType::PathString;
    Text referenceKey, pathString;
    float duration = 1;
};
}  // namespace
}  // namespace Zolvane::Tutorial

using DragPoint = Zolvane::Tutorial::DragigatorStep;
template <>
struct ConvertType<DragPoint> : ConvertStruct<DragPoint> {};
template <>
const std::vector<Field> ConvertStruct<DragPoint>::fields{
    field("referenceType", &DragPoint::referenceType), field("referenceKey", &DragPoint::referenceKey),
    field("pathString", &DragPoint::pathString), field("duration", &DragPoint::duration)};

namespace Zolvane::Tutorial {
namespace {
// Shows a drag again and again, from one object over others, until a member of the screen's component is true. The
// player makes the drag himself meanwhile.
class Dragigator : public TutorialStep {
    REGISTERED_CLASS
public:
    enum class TerminationMethod : uint8_t { WaitForBool };

private:
    Text getTypeName() const override { return "Draginator"; }

    void play(Action callback, int step) override {
        TutorialStep::play(std::move(callback), step);
        _arrow = TutorialArrow::make(arrowTemplate);
        if (!_arrow) {
            ErrorReporting::ErrorOccured("The template of the drag guide " + ToString().string() + " is missing");
            return playCallback();
        }
        _arrow->setEnabled(false);  // the drag moves and fades it
        showDrag();
        auto find = [this] { return findModuleByName(moduleName); };
        whenThere(find, [this](Tracked& module) { waitOn(static_cast<Component&>(module)); }, moduleName.string());
    }

    void showDrag() {
        std::vector<Object*> points;
        std::vector<float> times;
        for (const DragigatorStep& each : steps)
            if (Object* found = find(each)) {
                points.push_back(found);
                times.push_back(each.duration);
            }
        if (points.size() < 2) return;
        Object& arrow = _arrow->object();
        auto* group = arrow.get<CanvasGroup>();
        auto place = [&arrow](Object* at) {
            return arrow.parent()->toLocal(at->toWorld(at->rect().centre())) - arrow.parent()->rect().centre();
        };
        _drag = Sequence(&arrow);
        _drag.call([&arrow, group, start = place(points[0])] {
            arrow.setAnchoredPosition(start);
            group->setAlpha(0);
        });
        _drag.append(tween::moveTo(arrow, place(points[1]), times[1]).ease(Ease::InOutSine));
        _drag.join(tween::fadeTo(group, 1, fadeTime));
        for (size_t i = 2; i < points.size(); ++i)
            _drag.append(tween::moveTo(arrow, place(points[i]), times[i]).ease(Ease::InOutSine));
        _drag.append(tween::fadeTo(group, 0, fadeTime)).loops(-1);
    }

    Object* find(const DragigatorStep& point) {
        bool stored = point.referenceType == DragigatorStep::ReferenceType::Reference;
        if (Object* found = stored ? objectIn(parent().retrieveFromCache(point.referenceKey))
                                   : Helpers::findByPath(point.pathString))
            return found;
        Log::error(stored ? "No such referenced object exists with the key: " + point.referenceKey.string() + "!"
                          : "Could not find object with path: " + point.pathString.string() + "!");
        return nullptr;
    }

    void waitOn(Component& module) {
        auto read = readerOf(parent(), module, memberTypeOf(memberType), memberName, parameters);
        completeWhen([read, from = Ref<Component>(&module)] {
            if (!from) throw GameError("the drag's screen has gone");
            return registry::readFlag(read());
        });
    }

    void playCallback() override {
        takeAway();
        TutorialStep::playCallback();
    }
    void cleanUp() override {
        TutorialStep::cleanUp();
        takeAway();
    }
    void takeAway() {
        _drag.kill();
        if (_arrow) _arrow->object().destroy();
    }

    static constexpr double fadeTime = 0.5;
    Text arrowTemplate = "shared/tutorialHand";
    std::vector<DragigatorStep> steps;
    TerminationMethod terminationMethod = TerminationMethod::WaitForBool;
    Text moduleName, memberName;
    WaitMember memberType = WaitMember::Variable;
    Texts parameters;

    Ref<TutorialArrow> _arrow;
    Sequence _drag;
};
const EnumNames<DragigatorStep::ReferenceType> dragReferences("DragigatorStep.ReferenceType",
                                                              {{"Reference", DragigatorStep::ReferenceType::Reference},
                                                               {"PathString",
                                                                DragigatorStep::ReferenceType::PathString}});
const EnumNames<Dragigator::TerminationMethod> terminations("Dragigator.TerminationMethod",
                                                            {{"WaitForBool",
                                                              Dragigator::TerminationMethod::WaitForBool}});
const ClassInfo Dragigator::info(
    "Dragigator", &TutorialStep::info, makes<Dragigator>(),
    {field("arrowTemplate", &Dragigator::arrowTemplate), field("steps", &Dragigator::steps),
     field("terminationMethod", &Dragigator::terminationMethod), field("moduleName", &Dragigator::moduleName),
     field("memberName", &Dragigator::memberName), field("memberType", &Dragigator::memberType),
     field("parameters", &Dragigator::parameters)});
}  // namespace
}  // namespace Zolvane::Tutorial
