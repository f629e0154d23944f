#include "framework/dialogs/modal_blocker.hpp"

#include "base/log/log.hpp"
#include "engine/draw/blur_behind.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/tweens.hpp"
#include "engine/ui/button.hpp"
#include "engine/ui/canvas.hpp"
#include "framework/canvas/transform_extensions.hpp"
#include "framework/dialogs/mono_modal.hpp"

const ClassInfo ModalBlocker::info("ModalBlocker", &Component::info, makes<ModalBlocker>(),
                                   {field("_blockerPrefab", &ModalBlocker::_blockerPrefab),
                                    field("_fadeBlocker", &ModalBlocker::_fadeBlocker),
                                    field("_closeOnBlockerTap", &ModalBlocker::_closeOnBlockerTap),
                                    field("_topLayer", &ModalBlocker::_topLayer),
                                    field("_autoSizeToParent", &ModalBlocker::_autoSizeToParent),
                                    field("_spawnInsideModal", &ModalBlocker::_spawnInsideModal)});
const ClassInfo BlockerListeners::info("BlockerListeners", &Component::info, makes<BlockerListeners>());

void ModalBlocker::onCreated() {
    (*OnBlockerCreated)(*this);
    _modal = object().get<MonoModal>();
    if (_modal) _modal->onClose.add(this, &ModalBlocker::modalClosed);
    if (auto prefab = _blockerPrefab.get()) makeBlocker(*prefab);
}

// The dialog comes to its layer later, and so lies above its blocker.
void ModalBlocker::makeBlocker(const Template& prefab) {
    Object* layer = CanvasManager::GetLayer(blockerLayer());
    _blocker = &prefab.copy(layer ? layer : object().parent());
    if (!layer) setBlockerBehindModal();  // a dialog by itself, such as in a preview
    if (_spawnInsideModal) sortInside();
    if (_autoSizeToParent) RectLayoutExtensions::SetAndStretchToParentSize(*_blocker);
    if (auto* button = _blocker->get<Button>(); button && _closeOnBlockerTap)
        button->onTap.add(this, &ModalBlocker::tap);
    if (auto* group = _blocker->get<CanvasGroup>(); group && _fadeBlocker) {
        float full = group->alpha();
        group->setAlpha(0);
        tween::fadeTo(*group, full, 0.25);
    }
}

// Right above everything on the layers below, though it belongs to the dialog.
void ModalBlocker::sortInside() {
    auto* canvas = _blocker->get<Canvas>();
    if (!canvas) return Log::error("Modal Blocker object requires a canvas if using the 'Spawn Inside Modal' Option.");
    int padding = CanvasManager::SINGLETON() ? CanvasManager::SINGLETON()->layerPadding() : 1;
    canvas->setOverridesSorting(true);
    canvas->setOrder(CanvasManager::GetSortOrderForLayer(blockerLayer()) - padding + 1);
    _blocker->setParent(&object());
    _blocker->toBack();
}

void ModalBlocker::setBlockerBehindModal(Object* modal) {
    if (!modal) modal = &object();
    if (!_blocker || !modal->parent()) return;
    _blocker->setParent(modal->parent());
    size_t from = _blocker->siblingIndex(), to = modal->siblingIndex();
    _blocker->setSiblingIndex(from < to ? to - 1 : to);
}

void ModalBlocker::clearOut() {
    if (!_blocker) return;
    if (auto* image = _blocker->get<Image>()) image->setColour({0, 0, 0, 0});
    if (auto* blur = _blocker->get<BlurBehind>()) blur->setAlpha(0);
}

Sequence ModalBlocker::fadeBlocker(double seconds) {
    Sequence fade(this);
    if (auto* group = _blocker ? _blocker->get<CanvasGroup>() : nullptr) {
        Tweens::current().kill(group);
        fade.append(tween::fadeTo(*group, 0, seconds)).call([group = Ref(group)] {
            if (group) group->setTakesTaps(false);
        });
    }
    return fade;
}

// Whoever taps twice on what opens a dialog does not mean to close it again: on its way in it answers nobody.
void ModalBlocker::tap() {
    if (_modal && !_modal->closing() && _modal->rootCanvasGroup().interactable()) _modal->close();
}

// A dialog that closes for good takes the blocker along in this very frame; one that is retained lets it fade.
void ModalBlocker::modalClosed() {
    if (_modal) _modal->onClose.remove(this, &ModalBlocker::modalClosed);
    if (!_blocker) return;
    if (auto* listeners = _blocker->get<BlockerListeners>()) listeners->animateOut();
    if (!_blocker) return;
    if (!_fadeBlocker) return _blocker->destroy();
    fadeBlocker(0.4).onComplete([blocker = _blocker] {
        if (blocker) blocker->destroy();
    });
}

void ModalBlocker::outlive(double seconds) {
    if (_blocker) tween::fadeAway(*std::exchange(_blocker, nullptr), 0.4).ease(Ease::Linear).delay(seconds);
}

void ModalBlocker::onDestroyed() {
    if (_blocker) _blocker->destroy();
}
