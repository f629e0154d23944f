#include "features/tutorial/steps/shared_tutorial_block.hpp"

#include <algorithm>

#include "common/templates/templates.hpp"
#include "engine/draw/image.hpp"
#include "engine/input/pointers.hpp"
#include "framework/canvas/transform_extensions.hpp"

namespace Zolvane::Tutorial {
const ClassInfo SharedTutorialBlock::info("SharedTutorialBlock", &PointerHandler::info, makes<SharedTutorialBlock>(),
                                          {field("allowClick", &SharedTutorialBlock::allowClick),
                                           field("allowDown", &SharedTutorialBlock::allowDown),
                                           field("allowClickAnywhere", &SharedTutorialBlock::allowClickAnywhere)},
                                          {method("disableImage", &SharedTutorialBlock::disableImage)});

namespace {
Object& buildBlock() {
    Object& made = Object::make("Tutorial Blocker");
    RectLayoutExtensions::SetAndStretchToParentSize(made);
    made.setSizeDelta({600, 600});  // out to the edges, past any notch
    made.add<Image>().setAlpha(0);
    return made;
}

void tellHandlers(const Ref<Object>& object, SharedTutorialBlock::Message message, const PointerEvent& event) {
    if (!object) return;
    for (Component* component : object->components())
        if (auto* handler = dynamic_cast<PointerHandler*>(component);
            handler && handler->running() && handler->answers())
            (handler->*message)(event);
}
}  // namespace

SharedTutorialBlock& SharedTutorialBlock::Make(CanvasManager::Layer layer, const Text& path) {
    Object* made = Helpers::CreateSceneObject(path.empty() ? Text("shared/sharedTutorialBlock") : path);
    if (!made) made = &buildBlock();
    auto* block = made->get<SharedTutorialBlock>();
    if (!block) block = &made->add<SharedTutorialBlock>();
    block->make(layer);
    return *block;
}

void SharedTutorialBlock::make(CanvasManager::Layer layer) {
    TransformExtensions::SetCanvasLayer(object(), layer);
}

void SharedTutorialBlock::disableImage() {
    if (auto* image = object().get<Image>()) image->setEnabled(false);
}

void SharedTutorialBlock::passAlong(Message message, const PointerEvent& event) {
    std::vector<Object*> found = Pointers::objectsAt(event.position);
    for (const Ref<Object>& object : std::vector<Ref<Object>>(found.begin(), found.end()))
        if (object && !object->get<SharedTutorialBlock>()) tellHandlers(object, message, event);
}

bool SharedTutorialBlock::overTarget(const PointerEvent& event) const {
    std::vector<Object*> found = Pointers::objectsAt(event.position);
    return _target && std::find(found.begin(), found.end(), _target.get()) != found.end();
}

void SharedTutorialBlock::onPress(const PointerEvent& event) {
    if (!allowDown || !overTarget(event)) return;
    _pressed = _target;
    tellHandlers(_target, &PointerHandler::onPress, event);
}

void SharedTutorialBlock::onRelease(const PointerEvent& event) {
    tellHandlers(std::exchange(_pressed, nullptr), &PointerHandler::onRelease, event);
}

void SharedTutorialBlock::onDrag(const PointerEvent& event) {
    if (allowDown && overTarget(event)) tellHandlers(_target, &PointerHandler::onDrag, event);
}

void SharedTutorialBlock::onClick(const PointerEvent& event) {
    if (!allowClick || (event.dragged && !allowClickAnywhere)) return;
    if (!allowClickAnywhere && !overTarget(event)) return OnBlockMiss();
    if (!allowDown) {  // some answer to the press already, and all expect one before a click
        tellHandlers(_target, &PointerHandler::onPress, event);
        tellHandlers(_target, &PointerHandler::onRelease, event);
    }
    tellHandlers(_target, &PointerHandler::onClick, event);
    OnBlockHit();
}
}  // namespace Zolvane::Tutorial
