#include "framework/screens/modal_screen_transition.hpp"

#include "base/life/world.hpp"
#include "common/audio/sound_player.hpp"
#include "common/templates/templates.hpp"
#include "engine/motion/move.hpp"
#include "framework/canvas/transform_extensions.hpp"

const ClassInfo ModalScreenTransition::info("ModalScreenTransition", &Component::info, makes<ModalScreenTransition>(),
                                            {field("_curtain", &ModalScreenTransition::_curtain),
                                             field("_starPattern", &ModalScreenTransition::_starPattern),
                                             field("_loadingPageInSfx", &ModalScreenTransition::_loadingPageInSfx)});

namespace {
PerWorld<Ref<ModalScreenTransition>> theCurtain;
constexpr float raised = 1.25f;  // heights of the screen: the hem hangs lower than the cloth

Tween slide(Object& curtain, float height) {
    return tween::anchorsTo(&curtain, {0, height}, {1, height + 1}, 1);
}
}  // namespace

ModalScreenTransition* ModalScreenTransition::Singleton() {
    if (*theCurtain) return theCurtain->get();
    Object* made = Helpers::CreateSceneObject("shared/screenTransition");
    *theCurtain = made ? made->get<ModalScreenTransition>() : nullptr;
    if (!*theCurtain) return nullptr;
    TransformExtensions::SetCanvasLayer(*made, CanvasManager::Layer::DoNotDestroy);
    made->stretch();
    (*theCurtain)->_curtain->setAnchors({0, raised}, {1, raised + 1});
    made->setActive(false);
    return theCurtain->get();
}

bool ModalScreenTransition::isScreenCovered() {
    return *theCurtain && (*theCurtain)->_covered;
}

void ModalScreenTransition::cover(Action whenCovered) {
    ModalScreenTransition* curtain = Singleton();
    if (!curtain) return whenCovered();
    curtain->onIntroComplete.add(std::move(whenCovered));
    curtain->transitionIntro();
}

void ModalScreenTransition::uncover() {
    if (isScreenCovered()) (*theCurtain)->transitionOutro();
}

void ModalScreenTransition::transitionIntro() {
    object().setActive(true);
    object().toFront();
    _starPattern->setAnchoredPosition({});
    tween::moveXTo(_starPattern, 100, 5);

    _move.kill();
    _move = Sequence(this);
    _move.wait(0.3)
        .call([this] { SoundPlayer::PlaySoundClip(_loadingPageInSfx); })
        .append(slide(*_curtain, 0).ease(Ease::OutCubic))
        .call([this] { introComplete(); });
}

void ModalScreenTransition::introComplete() {
    _covered = true;
    onIntroComplete();
    onIntroComplete.clear();
}

void ModalScreenTransition::transitionOutro() {
    _move.kill();
    _move = Sequence(this);
    _move.wait(0.5).append(slide(*_curtain, raised).ease(Ease::InCubic)).call([this] { outroComplete(); });
}

void ModalScreenTransition::outroComplete() {
    _covered = false;
    object().setActive(false);
    onOutroComplete();
}
