#pragma once

#include "base/registry/convert_geometry.hpp"
#include "engine/draw/image.hpp"
#include "engine/scene/object.hpp"

// Rains confetti over the screen in a triumph: rows of pieces that fall in waves, each spinning at its own pace. The
// pieces hang below the parent they are given, and go with it or when they have fallen. With the last one all is gone.
class SharedConfetti : public Component {
    REGISTERED_CLASS
public:
    // Despite their names, `imageRows` is how many pieces a row has, and `imageColumns` how many rows there are. Loops
    // below 0 never end; a scale of -1 is drawn by chance.
    static SharedConfetti* Make(Object* parent, std::vector<Text> sprites, float delay, float speed, int imageColumns,
                                int imageRows, int loops, float scaleFactor);

protected:
    static SharedConfetti* create(const char* path, Object* parent, std::vector<Text> sprites, float delay, float speed,
                                  int imageColumns, int imageRows, int loops, float scaleFactor);
    void toScreen();
    Vec2 screen() const;
    void calculateBounds(float secondRow = 100, const std::vector<Colour>& colours = {});

    struct Piece {
        SpritePtr sprite;
        Vec2 from;
        float wave;  // how many delays it waits
        bool tumbles = false;
        Colour colour;
    };
    void drop(const Piece& piece);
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

    bool _sprinkling = false;  // more pieces will come

private:
    void goAfterTheLastPiece();
    std::vector<Ref<Object>> _pieces;
};

// The same in colours; it can also go on sprinkling the two sides of the screen.
class SharedConfettiv2 : public SharedConfetti {
    REGISTERED_CLASS
public:
    static SharedConfettiv2* Make(Object* parent, std::vector<Text> sprites, std::vector<Colour> colours, float delay,
                                  float speed, int imageColumns, int imageRows, int loops, float scaleFactor);
    // The last two are for sprinkling.
    static SharedConfettiv2* Make(Object* parent, std::vector<Text> sprites, float delay, float speed, int imageColumns,
                                  int imageRows, int loops, float scaleFactor, float spawnDelay, float panelWidth);

    void setupAndStart();                            // as authored: a burst, then sprinkling
    void startConfetti() { sprinkle(0, 0, false); }  // from the paths
    void startConfettiWithSprites() { sprinkle(0, 0, true); }

private:
    void sprinkle(int row, int piece, bool fromSprites);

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
