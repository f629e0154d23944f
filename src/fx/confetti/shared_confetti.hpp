#pragma once

#include "base/registry/convert_geometry.hpp"
#include "engine/draw/image.hpp"

// Rains confetti over the screen behind a dialog's triumph: rows of pieces that fall in waves, each spinning in its own
// way. The pieces hang below the parent they are given and go with it.
class SharedConfetti : public Component {
    REGISTERED_CLASS
public:
    // Despite their names, `imageRows` is how many pieces a row has, and `imageColumns` how many rows there are. Below
    // 0 loops never end, and the scale is drawn by chance.
    static SharedConfetti* Make(Object* parent, std::vector<Text> sprites, float delay, float speed, int imageColumns,
                                int imageRows, int loops, float scaleFactor);

protected:
    struct Row {
        int pieces;
        float from;  // the first one's distance from the left edge, in steps
        float above;
        float wave;
        bool tumbles;
    };
    struct Screen {
        float width, height;
    };
    template <class Kind>
    static Kind* make(const char* path, Object* parent, std::vector<Text> sprites, float delay, float speed, int down,
                      int across, int loops, float scaleFactor);
    virtual void calculateBounds();
    virtual Colour tint() const { return Colour::white; }
    Screen screen() const;
    void addRow(const Row& row, float step, float end);
    void drop(SpritePtr sprite, Vec2 from, float end, float wave, bool tumbles, const Colour& colour);
    SpritePtr anySource() const;

    // Authored, or given to Make.
    Ref<Object> _parent;  // of the pieces
    float _delay = 0.5f;  // from wave to wave
    int _imagesAcross = 6, _imagesDown = 6;
    float _speed = 3;  // seconds of falling
    std::vector<Text> _imageSources;
    std::vector<SpritePtr> _sprites;
    int _loops = 1;
    float _scaleFactor = 1;
    float _secondRow = 100;  // how far above the screen every other row begins
};

// The same in colours; it can also go on sprinkling the sides of the screen.
class SharedConfettiv2 : public SharedConfetti {
    REGISTERED_CLASS
public:
    SharedConfettiv2() { _secondRow = 200; }

    static SharedConfettiv2* Make(Object* parent, std::vector<Text> sprites, std::vector<Colour> colours, float delay,
                                  float speed, int imageColumns, int imageRows, int loops, float scaleFactor);
    static SharedConfettiv2* Make(Object* parent, std::vector<Text> sprites, float delay, float speed, int imageColumns,
                                  int imageRows, int loops, float scaleFactor, float spawnDelay, float panelWidth);

    // As it was authored: one burst, then sprinkling.
    void setupAndStart();
    void startConfetti() { sprinkle(false); }            // from the paths
    void startConfettiWithSprites() { sprinkle(true); }  // from the sprites

private:
    Colour tint() const override;
    void sprinkle(bool fromSprites);

    // Authored.
    std::vector<Colour> _colors;
    float _spawnDelay = 0.1f, _panelWidth = 600;
};

// One piece.
class SharedConfettiImage : public Component {
    REGISTERED_CLASS
public:
    static SharedConfettiImage* Make(SpritePtr sprite);
    static SharedConfettiImage* Make(const Text& sprite) { return Make(Sprite::find(sprite)); }
    SharedConfettiImage* make(SpritePtr sprite);
    Image* image() const { return _confettiImage.get(); }

private:
    Ref<Image> _confettiImage;
};
