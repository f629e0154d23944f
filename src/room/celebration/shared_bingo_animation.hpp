#pragma once

#include "engine/motion/sequence.hpp"
#include "engine/scene/component.hpp"

class Image;
class Label;

// A picture and a word that burst out over a card, between clouds and sparkles: for an instant win and the like. It
// plays as soon as it is made, and goes by itself.
class SharedBingoAnimation : public Component {
    REGISTERED_CLASS
public:
    static SharedBingoAnimation* Make(Object* parent, bool headerVisible, const Text& bingoText,
                                      const Text& spritePath);

private:
    void make(Object* parent, bool headerVisible, const Text& bingoText, const Text& spritePath);
    Sequence animateWord();
    Sequence animateSparkles();
    Sequence cloudsIn();
    Sequence cloudsOut();
    Sequence scaleWord(float scale, double seconds);
    void wobble();

    // Authored.
    std::vector<Ref<Object>> _clouds, _sparkles;
    Ref<Object> _instantWin, _instantWinText;
    Ref<Image> _bingoSprite;
    Ref<Label> _winText;
    float _step = 0.3f;
};
