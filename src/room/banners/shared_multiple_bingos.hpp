#pragma once

#include "common/audio/clip_field.hpp"
#include "engine/draw/sprite.hpp"
#include "engine/motion/sequence.hpp"
#include "framework/pools/mono_poolable.hpp"

class Image;
class Label;

// A banner over a card for one to five bingos at once, with their points: the more there are, the more stars, clouds
// and crowns come with it. It plays by itself and goes back to its pool.
class SharedMultipleBingos : public MonoPoolable {
    REGISTERED_CLASS
public:
    static SharedMultipleBingos* Make(int32_t bingoCount, bool hasInstaWin, Object* parent, int32_t bingoPoints);
    void make(int32_t bingoCount, bool hasInstaWin, Object* parent, int32_t bingoPoints);
    void cleanupAnim() { _bingoSequence.kill(); }

protected:
    void onDestroyed() override;
    virtual void setPointsText(const Text& text);
    virtual void afterBingoAnimation() {}

private:
    void dress(bool hasInstaWin);
    Sequence animateText(Label& text, const SoundClipPtr& sound);
    Sequence animateWord();
    Sequence animateDecor();

    // Authored; the lists begin with two bingos, the sounds with one.
    std::vector<Text> _bingoTypes, _bingoTypeFonts;  // keys of texts, and their materials
    Ref<Label> _bingoType, _pointsText;
    std::vector<Ref<Image>> _stars;
    std::vector<SpritePtr> _starSpriteMap;
    Ref<Object> _bingo, _bSparkle, _oSparkle, _clouds, _burstOne, _burstTwo, _confetti, _crown, _instaWin, _sparkles;
    std::vector<SoundClipPtr> _bingoSounds;

    size_t _bingoCount = 1;
    Sequence _bingoSequence;
};
