#include "features/tutorial/markers/shared_tutorial_markers.hpp"

#include "base/registry/script_access.hpp"
#include "common/templates/templates.hpp"
#include "features/tutorial/markers/ends_with_tutorial.hpp"
#include "framework/canvas/transform_extensions.hpp"

const ClassInfo SharedTutorialArrow::info("SharedTutorialArrow", &Component::info, makes<SharedTutorialArrow>(), {},
                                          {method("make", &SharedTutorialArrow::make)},
                                          {function("Make", &SharedTutorialArrow::Make)});
const ClassInfo SharedTutorialPointer::info("SharedTutorialPointer", &Component::info, makes<SharedTutorialPointer>(),
                                            {}, {method("make", &SharedTutorialPointer::make)},
                                            {function("Make", &SharedTutorialPointer::Make)});

namespace {
const ScriptAccess arrowAccess(SharedTutorialArrow::info, {"Make", "make"});
const ScriptAccess pointerAccess(SharedTutorialPointer::info, {"Make", "make"});
}  // namespace

SharedTutorialArrow* SharedTutorialArrow::Make() {
    return Helpers::Create<SharedTutorialArrow>("shared/sharedTutorialArrow");
}

void SharedTutorialArrow::onStarted() {
    TransformExtensions::SetCanvasLayer(object(), CanvasManager::Layer::TopMost);
    endsWithTutorial(*this);
}

SharedTutorialPointer* SharedTutorialPointer::Make() {
    return Helpers::Create<SharedTutorialPointer>("shared/sharedTutorialPointer");
}

void SharedTutorialPointer::onStarted() {
    TransformExtensions::SetCanvasLayer(object(), CanvasManager::Layer::TopMost);
    endsWithTutorial(*this);
}
