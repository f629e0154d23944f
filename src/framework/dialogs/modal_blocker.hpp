#pragma once

#include "base/life/world.hpp"
#include "engine/motion/sequence.hpp"
#include "engine/template/template.hpp"
#include "framework/canvas/canvas_manager.hpp"

class Button;
class CanvasGroup;
class MonoModal;

// On a veil's template: hears that the veil is about to go, so that it can do more than fade.
class BlockerListeners : public Component {
    REGISTERED_CLASS
public:
    BlockerListeners() : Component(Steps::None) {}
    Action onAnimateOut;
    void animateOut() {
        if (onAnimateOut) onAnimateOut();
    }
};

// On a dialog: makes the veil that lies behind it and keeps taps from what is below. The veil never outlives its
// dialog, unless it is told to.
class ModalBlocker : public Component {
    REGISTERED_CLASS
public:
    static inline const PerWorld<Event<ModalBlocker&>> OnBlockerCreated;

    Object* blocker() const { return _blocker.get(); }
    bool isFadeBlocker() const { return _fadeBlocker; }
    CanvasManager::Layer blockerLayer() const {
        return _topLayer ? CanvasManager::Layer::TopMost : CanvasManager::Layer::Modal;
    }

    // Right behind another object, or behind the dialog.
    void setBlockerBehindModal(Object* modal = nullptr);
    void clearOut();  // cannot be seen, but still keeps taps away
    Sequence fadeBlocker(double seconds = 0.5);

    void tap();          // on the veil, when that closes the dialog
    void modalClosed();  // the veil goes, as it does when the dialog closes
    // It goes softly when the dialog has gone, after so long: the next one's veil may come meanwhile.
    void outlive(double seconds = 0);

private:
    void onCreated() override;
    void onDestroyed() override;
    void makeBlocker(const Template& prefab);
    void sortInside();

    TemplateRef _blockerPrefab{"shared/modalBlocker"};
    bool _fadeBlocker = true;
    bool _closeOnBlockerTap = false;
    bool _topLayer = false;
    bool _autoSizeToParent = false;
    bool _spawnInsideModal = false;

    Ref<Object> _blocker;
    Ref<MonoModal> _modal;
};
