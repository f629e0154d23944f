/*
 * Fades a picture in when its object starts, and on request fades it out and destroys the object.
 * Apart from that it keeps at most one tap blocker for each world, on either of two layers. Both
 * ways of making one go through makeBlocker(), which removes the earlier one first, so a single
 * call takes away whichever is there.
 */
#include "framework/widgets/shared_background_fade.hpp"

#include "base/life/world.hpp"
#include "common/templates/templates.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/tweens.hpp"
#include "framework/canvas/transform_extensions.hpp"

const ClassInfo SharedBackgroundFade::info(
    "SharedBackgroundFade", &Component::info, makes<SharedBackgroundFade>(),
    {field("_image", &SharedBackgroundFade::_image)}, {method("fadeOut", &SharedBackgroundFade::fadeOut)},
    {function("MakeModalBlocker", &SharedBackgroundFade::MakeModalBlocker),
     function("MakeModalBlockerModal", &SharedBackgroundFade::MakeModalBlockerModal),
     function("DestoryModalBlocker", &SharedBackgroundFade::DestoryModalBlocker)});

namespace {
const PerWorld<Ref<Object>> modalBlocker;

void makeBlocker(CanvasManager::Layer layer) {
    SharedBackgroundFade::DestoryModalBlocker();
    *modalBlocker = Helpers::CreateSceneObject("shared/modalBlocker", CanvasManager::GetLayer(layer));
}
}  // namespace

SharedBackgroundFade* SharedBackgroundFade::Make() {
    Object* made = Helpers::CreateSceneObject("shared/sharedBackgroundFade");
    return made ? made->get<SharedBackgroundFade>() : nullptr;
}

void SharedBackgroundFade::onStarted() {
    TransformExtensions::SetCanvasLayer(object(), CanvasManager::Layer::TopMost);
    // Comes after the move to the layer, as the order counts among the objects there.
    object().toBack();
    if (!_image) return;
    _image->setAlpha(0);
    tween::fadeTo(*_image, 0.7f, 0.35);
}

void SharedBackgroundFade::fadeOut() {
    // With nothing to fade there is no tween to wait for, so the object goes at once.
    if (!_image) return object().destroy();
    // A fade-in that still runs would pull the alpha towards 0.7 against the fade-out.
    Tweens::current().kill(_image.get());
    tween::fadeTo(*_image, 0, 0.35).onComplete([this] { object().destroy(); });
}

void SharedBackgroundFade::MakeModalBlocker() {
    makeBlocker(CanvasManager::Layer::TopMost);
}

void SharedBackgroundFade::MakeModalBlockerModal() {
    makeBlocker(CanvasManager::Layer::Modal);
}

void SharedBackgroundFade::DestoryModalBlocker() {
    if (*modalBlocker) (*modalBlocker)->destroy();
}
