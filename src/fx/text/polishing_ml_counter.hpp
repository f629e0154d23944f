#pragma once

#include "engine/draw/canvas_group.hpp"
#include "fx/text/polishing_text_tween.hpp"

// Shows how far a rule has come, and itself only while that is more than nothing.
class PolishingMLCounter : public Component {
    REGISTERED_CLASS
protected:
    void onCreated() override;
    void onDestroyed() override;

private:
    void show();

    // Authored.
    Text zml;
    Ref<CanvasGroup> _container;
    Ref<PolishingTextTween> _text;

    TabulonMLPtr _zml;
    bool _visible = true;
};
