#pragma once

#include "engine/draw/image.hpp"

// Shows pictures one after the other in its image, for as long as it can be seen.
class SimpleSpriteAnimatorUI : public Component {
    REGISTERED_CLASS
public:
    void startAnimation();
    void stopAnimation();

protected:
    void onCreated() override;
    void onEnabled() override { startAnimation(); }
    void onFrame() override;
    void onDisabled() override { stopAnimation(); }

private:
    void showNext();

    // Authored.
    float _time = 1;  // of each picture
    std::vector<SpritePtr> _sprites;
    float _delayBetweenCycles = 0;  // added to the last one's

    Ref<Image> _image;
    size_t _spriteIndex = 0;
    double _wait = 0;
    bool _running = false;
};
