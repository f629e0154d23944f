#pragma once

#include <cstdint>
#include <functional>
#include <memory>

#include "base/geometry/vec2.hpp"
#include "engine/assets/picture.hpp"

class Textures;

// Pixels as the graphics driver draws them. A texture exists without a driver too: its pixels are read or made when it
// is first drawn. Those made at run time can be changed with `edit`; the change shows in the next frame.
class Texture {
public:
    enum class Wrap : uint8_t { Clamp, Repeat };  // what lies beyond the edge

    explicit Texture(Picture picture, Wrap wrap = Wrap::Clamp);
    // Read when first needed, and let go of once the driver has them; read again after the driver has had to make room.
    using Source = std::function<Picture()>;
    Texture(int width, int height, Source source);
    ~Texture();
    Texture(const Texture&) = delete;
    Texture& operator=(const Texture&) = delete;

    static constexpr int largest = 8192;  // pixels to a side
    int width() const { return _width; }
    int height() const { return _height; }

    const Picture& picture() const;
    Picture& edit();      // the size must stay
    void unload() const;  // frees the memory of one that can be read again

private:
    friend class Sprite;
    friend class Textures;
    void letGo() const;

    int _width, _height;
    Wrap _wrap = Wrap::Clamp;
    Source _source;
    mutable Picture _picture;
    uint32_t _changes = 1;  // of the pixels

    // The driver's side.
    struct Sent {
        Textures* holder = nullptr;
        uint32_t name = 0;
        uint32_t changes = 0;
        uint32_t frame = 0;  // in which it was drawn last
        size_t bytes = 0;
        bool hasSmaller = false, readsSmaller = false;  // copies of itself
    };
    mutable Sent _sent;
};
