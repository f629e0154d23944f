#include "features/decorating/dialog/shared_mascot.hpp"

#include "common/content/content_slot.hpp"
#include "common/templates/templates.hpp"
#include "engine/draw/image.hpp"
#include "engine/puppet/puppet.hpp"
#include "framework/canvas/transform_extensions.hpp"

const ClassInfo SharedMascot::info("SharedMascot", &MonoStateMachine::info, makes<SharedMascot>(),
                                   {field("_image", &SharedMascot::_image)});

SharedMascot* SharedMascot::Make(const Value& mascot, Mood cheer, Facing flip, CanvasManager::Layer layer) {
    auto* made = Helpers::Create<SharedMascot>("shared/sharedMascot");
    return made ? made->make(mascot, cheer, flip, layer) : nullptr;
}

SharedMascot* SharedMascot::make(const Value& mascot, Mood cheer, Facing flip, CanvasManager::Layer layer) {
    TransformExtensions::SetCanvasLayer(object(), layer);
    Helpers::SetContent(_image.get(), mascot, Helpers::SlotSize::Keep, whileAlive(this, [this, cheer] {
                            if (cheer == Mood::Cheer) Cheer(object());
                        }));
    if (flip == Facing::Flipped) object().setScale({-object().scale().x, object().scale().y});
    return this;
}

void SharedMascot::Cheer(const Object& holder) {
    if (Puppet* character = holder.getBelow<Puppet>()) character->playOnce("excite");
}
