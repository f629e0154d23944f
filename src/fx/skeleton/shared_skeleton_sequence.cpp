/*
 * Plays a list of scenes in order, with one image fading over each change. playScene switches on
 * the scene at _index and waits for its characters; sceneComplete covers it, switches it off,
 * raises the index and returns to playScene. When the index reaches the end, the image fades away
 * and the object is destroyed.
 */
#include "fx/skeleton/shared_skeleton_sequence.hpp"

#include "common/templates/templates.hpp"
#include "engine/motion/fade.hpp"
#include "framework/canvas/transform_extensions.hpp"
#include "framework/core/threader.hpp"
#include "fx/skeleton/skeleton_character_animation.hpp"

using Overlay = SharedSkeletonSequence;

const ClassInfo SharedSkeletonSequence::info("SharedSkeletonSequence", &MonoStateMachine::info, makes<Overlay>(),
                                             {field("_fadeTime", &Overlay::_fadeTime), field("_fade", &Overlay::_fade),
                                              field("_scenes", &Overlay::_scenes)},
                                             {}, {function("Make", &Overlay::Make)});

SharedSkeletonSequence* SharedSkeletonSequence::Make() {
    Object* made = Helpers::CreateSceneObject("shared/sharedSkeletonSequence");
    auto* overlay = made ? made->get<SharedSkeletonSequence>() : nullptr;
    if (!overlay) return nullptr;
    TransformExtensions::SetCanvasLayer(*made, CanvasManager::Layer::TopMost);
    overlay->start();
    return overlay;
}

void SharedSkeletonSequence::start() {
    // playScene indexes the list without checking, so an empty one has to end here.
    if (_scenes.empty()) return object().destroy();
    if (_fade) _fade->setAlpha(0);
    for (auto& scene : _scenes)
        if (scene) scene->setActive(false);
    playScene();
}

void SharedSkeletonSequence::playScene() {
    fadeTo(0);
    Object* scene = _scenes[_index].get();
    // An empty entry counts as finished at once, as does a scene without characters, so neither
    // holds up the ones behind it.
    if (!scene) return sceneComplete();
    scene->setActive(true);
    auto characters = scene->getAllBelow<SkeletonCharacterAnimation>();
    if (characters.empty()) return sceneComplete();
    // Each character releases once, so the longest clip decides: with three of them, the third
    // release ends the scene. The callbacks share the counter, which keeps it alive after this
    // method returns.
    auto threads = std::make_shared<Threader>(static_cast<unsigned>(characters.size()),
                                              whileAlive(this, [this] { sceneComplete(); }));
    for (auto* character : characters) character->playCustom("scene", false, [threads] { threads->release(); });
}

void SharedSkeletonSequence::sceneComplete() {
    fadeTo(1, [this] {
        // Done only after the fade has covered the picture, so nobody sees the scene vanish.
        if (Object* scene = _scenes[_index].get()) scene->setActive(false);
        if (++_index < _scenes.size()) return playScene();
        fadeTo(0, [this] { object().destroy(); });
    });
}

void SharedSkeletonSequence::fadeTo(float alpha, Action callback) {
    // Each direction takes half the authored time: 0.5 gives 0.25 seconds to cover and 0.25 to
    // uncover.
    Sequence(this).append(tween::fadeTo(_fade, alpha, _fadeTime / 2).ease(Ease::Linear)).call(std::move(callback));
}
