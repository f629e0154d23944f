#pragma once

#include <algorithm>
#include <memory>
#include <unordered_map>
#include <vector>

#include "engine/draw/driver/gl.hpp"
#include "engine/draw/renderer.hpp"

class Texture;

// The textures that the driver holds. Each is sent when it is first drawn, no larger than the device can take; files
// are read in the background, where there is one. When together they pass the budget, those that can be read again and
// were not drawn for longest leave.
class Textures {
public:
    Textures(const Gl& gl, const Renderer::Options& options);
    ~Textures();

    void beginFrame();
    enum class Copies { Own, Smaller };  // which of its sizes may be read
    void bind(GLuint unit, const Texture& texture, Copies copies);
    void bind(GLuint unit, GLuint surfaceTexture);
    void endFrame(Renderer::Statistics& statistics);
    // Whether all that this frame has drawn was there, and nothing is left out while the background reads it.
    bool complete() const { return _complete; }

    // Whether its pixels are other than those that were sent.
    static bool stale(const Texture& texture);
    void drop(const Texture& texture);
    // The texture may have ended since.
    bool holds(const Texture* texture) const { return std::ranges::find(_held, texture) != _held.end(); }

private:
    struct Pixels;
    bool fetch(const Texture& texture, std::vector<Picture>& smaller);
    void send(const Texture& texture);
    Picture fitted(const Picture& picture) const;

    const Gl& _gl;
    size_t _budget;
    int _largest;          // side
    bool _anySize = true;  // else textures that repeat or shrink must have powers of two as sides
    std::vector<const Texture*> _held;
    std::unordered_map<const Texture*, std::shared_ptr<Pixels>> _coming;
    bool _complete = true;
    size_t _bytes = 0;
    const Texture* _bound[2] = {};
    uint32_t _frame = 0;
    int _binds = 0;
};
