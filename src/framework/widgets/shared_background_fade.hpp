#pragma once

#include "engine/draw/image.hpp"

// Dims the whole screen, behind everything on the topmost layer, until it is told to fade out.
class SharedBackgroundFade : public Component {
    REGISTERED_CLASS
public:
    static SharedBackgroundFade* Make();
    void fadeOut();

    // One layer for the whole game that keeps taps away, above or among the dialogs. A new one replaces the old.
    static void MakeModalBlocker();
    static void MakeModalBlockerModal();
    static void DestoryModalBlocker();

private:
    void onStarted() override;

    Ref<Image> _image;
};
