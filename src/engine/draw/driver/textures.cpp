#include "engine/draw/driver/textures.hpp"

#include <atomic>
#include <bit>
#include <cstring>

#include "engine/draw/texture.hpp"
#include "engine/run/background.hpp"

namespace {
// Each half as large as the one before, down to a single pixel. Drivers take longer over it, and some spoil the edges.
std::vector<Picture> smallerCopies(const Picture& picture) {
    std::vector<Picture> copies;
    for (const Picture* last = &picture; last->width > 1 || last->height > 1; last = &copies.back()) {
        Picture half = last->halved();
        copies.push_back(std::move(half));
    }
    return copies;
}
}  // namespace

// Of a texture whose file is read in the background.
struct Textures::Pixels {
    Texture texture;
    std::vector<Picture> smaller = {};
    std::atomic<bool> done = false;
};

Textures::Textures(const Gl& gl, const Renderer::Options& options)
    : _gl(gl), _budget(options.textureBudget), _largest(options.largestTexture) {
    GLint devices = _largest;
    _gl.GetIntegerv(GL_MAX_TEXTURE_SIZE, &devices);
    _largest = std::min(_largest, devices);
    auto says = [this](GLenum about, const char* words) {
        auto* text = reinterpret_cast<const char*>(_gl.GetString(about));
        return text && std::strstr(text, words);
    };
    // From the third version on all do, and no longer name it.
    _anySize = !says(GL_VERSION, "OpenGL ES 2.") || says(GL_EXTENSIONS, "GL_OES_texture_npot");
    _gl.PixelStorei(GL_UNPACK_ALIGNMENT, 1);
}

Textures::~Textures() {
    while (!_held.empty()) drop(*_held.back());
}

bool Textures::stale(const Texture& texture) {
    return texture._sent.changes != texture._changes;
}

void Textures::beginFrame() {
    ++_frame;
    _binds = 0;
    _complete = true;
    std::fill(std::begin(_bound), std::end(_bound), nullptr);
}

void Textures::bind(GLuint unit, const Texture& texture, Copies copies) {
    Texture::Sent& sent = texture._sent;
    bool smaller = copies == Copies::Smaller;
    if (_bound[unit] == &texture && (sent.readsSmaller == smaller || !sent.hasSmaller)) return;
    if (!sent.holder) {
        sent.holder = this;
        _held.push_back(&texture);
        _gl.GenTextures(1, &sent.name);
    }
    sent.frame = _frame;
    bind(unit, sent.name);
    _bound[unit] = &texture;
    if (stale(texture)) send(texture);
    if (sent.hasSmaller && std::exchange(sent.readsSmaller, smaller) != smaller)
        _gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, smaller ? GL_LINEAR_MIPMAP_NEAREST : GL_LINEAR);
}

void Textures::bind(GLuint unit, GLuint surfaceTexture) {
    _bound[unit] = nullptr;
    ++_binds;
    _gl.ActiveTexture(GL_TEXTURE0 + unit);
    _gl.BindTexture(GL_TEXTURE_2D, surfaceTexture);
}

void Textures::endFrame(Renderer::Statistics& statistics) {
    std::erase_if(_coming, [this](auto& coming) { return coming.first->_sent.frame != _frame; });
    while (_bytes > _budget) {
        const Texture* oldest = nullptr;
        for (const Texture* texture : _held)
            if (texture->_source && texture->_sent.frame < (oldest ? oldest->_sent.frame : _frame)) oldest = texture;
        if (!oldest) break;
        drop(*oldest);
    }
    statistics.textures = _binds;
    statistics.textureBytes = _bytes;
}

void Textures::drop(const Texture& texture) {
    _gl.DeleteTextures(1, &texture._sent.name);
    _bytes -= texture._sent.bytes;
    texture._sent = {};
    std::erase(_held, &texture);
    _coming.erase(&texture);
}

// Whether its pixels are there; with smaller copies, when the background has made them.
bool Textures::fetch(const Texture& texture, std::vector<Picture>& smaller) {
    Background* background = Background::current();
    if (!background || !texture._source || !texture._picture.empty()) return true;
    std::shared_ptr<Pixels>& pixels = _coming[&texture];
    if (!pixels) {
        pixels.reset(new Pixels{{texture._width, texture._height, texture._source}});
        background->run([pixels] {
            const Picture& own = pixels->texture.picture();
            if (own.channels == 4) pixels->smaller = smallerCopies(own);
            pixels->done = true;
        });
    }
    if (!pixels->done) return false;
    texture._picture = std::move(pixels->texture._picture);
    smaller = std::move(pixels->smaller);
    _coming.erase(&texture);
    return true;
}

// Empty when the device takes it as it is.
Picture Textures::fitted(const Picture& picture) const {
    bool colours = picture.channels == 4;
    auto fit = [&](int side) {
        if (colours && !_anySize) side = static_cast<int>(std::bit_ceil(static_cast<unsigned>(side)));
        return std::min(side, _largest);
    };
    int width = fit(picture.width), height = fit(picture.height);
    Picture made;
    if (width != picture.width || height != picture.height)
        made = picture.resized(width, height);
    else if (colours && !picture.premultiplied)
        made = picture;
    if (!made.empty()) made.premultiply();
    return made;
}

// Atlas pages have room around each picture for two or three smaller copies of themselves, so that icons stay smooth
// at half their size and below.
void Textures::send(const Texture& texture) {
    Texture::Sent& sent = texture._sent;
    _bytes -= std::exchange(sent.bytes, 0);
    static const Picture notYet(1, 1);
    std::vector<Picture> smaller;
    bool here = fetch(texture, smaller);
    _complete &= here;
    const Picture& read = here ? texture.picture() : notYet;
    sent.changes = texture._picture.empty() ? 0 : texture._changes;  // what is still on its way stays stale
    Picture own = fitted(read);
    const Picture& picture = own.empty() ? read : own;
    bool colours = picture.channels == 4;
    if (colours && (smaller.empty() || !own.empty())) smaller = smallerCopies(picture);
    GLenum format = colours ? GL_RGBA : GL_ALPHA;
    GLint level = 0;
    auto sendLevel = [&](const Picture& pixels) {
        _gl.TexImage2D(GL_TEXTURE_2D, level++, static_cast<GLint>(format), pixels.width, pixels.height, 0, format,
                       GL_UNSIGNED_BYTE, pixels.bytes.data());
        sent.bytes += pixels.bytes.size();
    };
    sendLevel(picture);
    for (const Picture& copy : smaller) sendLevel(copy);
    _bytes += sent.bytes;
    sent.hasSmaller = colours;
    sent.readsSmaller = false;
    texture.letGo();

    GLint wrap = texture._wrap == Texture::Wrap::Repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE;
    _gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
    _gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
    _gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    _gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
}
