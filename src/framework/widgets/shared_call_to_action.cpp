/*
 * Makes a prompt from a shared template, lifts it to the topmost layer, sets its words and starts
 * its pulse. The sound belongs to the same sequence as the pulse and comes first in it. The object
 * destroys itself after the last step, so the pointer from Make() is good only until then.
 */
#include "framework/widgets/shared_call_to_action.hpp"

#include "common/audio/sound_player.hpp"
#include "common/localization/text_label.hpp"
#include "common/templates/templates.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/sequence.hpp"
#include "framework/canvas/transform_extensions.hpp"

const ClassInfo SharedCallToAction::info("SharedCallToAction", &Component::info, makes<SharedCallToAction>(),
                                         {field("_label", &SharedCallToAction::_label),
                                          field("_container", &SharedCallToAction::_container),
                                          field("_callToAction", &SharedCallToAction::_callToAction)});

SharedCallToAction* SharedCallToAction::Make(StringLocalized label, Action callback, float duration) {
    Object* made = Helpers::CreateSceneObject("shared/sharedCallToAction");
    auto* prompt = made ? made->get<SharedCallToAction>() : nullptr;
    // Without the template or its component the callback is never called; null is the caller's
    // only sign of it.
    if (!prompt) return nullptr;
    TransformExtensions::SetCanvasLayer(*made, CanvasManager::Layer::TopMost);
    if (prompt->_label) TextLabelExtensions::SetTextProperties(*prompt->_label, label.value());
    prompt->animate(std::move(callback), duration);
    return prompt;
}

void SharedCallToAction::animate(Action callback, float duration) {
    Object& moving = _container ? *_container : object();
    moving.setScale(0);
    Sequence pulse(this);
    pulse.call([sound = _callToAction] { SoundPlayer::PlaySound(sound, {.volume = 0.8f}); });
    // Five steps of a quarter each: a duration of 2 gives 5 * 0.5 = 2.5 seconds.
    for (float scale : {1.5f, 1.f, 1.25f, 1.f, 0.f}) pulse.append(tween::scaleTo(moving, scale, duration / 4));
    pulse.onComplete([this, callback = std::move(callback)] {
        // The callback comes after this, so it must not count on the prompt.
        object().destroy();
        if (callback) callback();
    });
}
