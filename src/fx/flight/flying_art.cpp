#include "fx/flight/flying_art.hpp"

#include "common/content/content_slot.hpp"
#include "engine/draw/canvas_group.hpp"
#include "fx/tween/flight_paths.hpp"

namespace {
// What flies over buttons must not catch their taps.
Object& untouchable(Object& object) {
    CanvasGroup* group = object.get<CanvasGroup>();
    (group ? *group : object.add<CanvasGroup>()).setTakesTaps(false);
    return object;
}

Object& makePicture(const Value& content, Object* parent) {
    Object& object = Object::make("art", parent);
    auto& image = object.add<Image>();
    image.setTakesTaps(false);
    image.setKeepsAspect(true);
    image.setEnabled(false);  // until there is something to see
    Helpers::SetContent(&image, content, Helpers::SlotSize::Keep, [image = Ref(&image)] {
        if (image && image->sprite()) image->setEnabled(true);
    });
    return object;
}
}  // namespace

Object& FlyingArt::make(Object* parent) const {
    if (!parent) parent = CanvasManager::GetLayer(CanvasManager::Layer::TopMost);
    if (_original) return untouchable(_original->copy(parent));
    return makePicture(_content, parent);
}

Object& ABAnimation::SpriteMaker(const FlyingArt& art, CanvasManager::Layer layer) {
    return art.make(CanvasManager::GetLayer(layer));
}

Sequence ABAnimation::SetUpArt(Object& art, const ScreenPosition& from) {
    art.setPivot({0.5f, 0.5f});
    if (Object* source = from.object()) art.setSize(source->size() * (worldUnit(*source) / worldUnit(art)));
    art.setWorldPosition(from.position());
    art.setActive(false);
    Sequence sequence;
    return sequence.call([art = Ref(&art)] {
        if (art) art->setActive(true);
    });
}
