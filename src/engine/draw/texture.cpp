#include "engine/draw/texture.hpp"

#include <algorithm>

#include "engine/draw/driver/textures.hpp"

Texture::Texture(Picture picture, Wrap wrap)
    : _width(picture.width), _height(picture.height), _wrap(wrap), _picture(std::move(picture)) {}

Texture::Texture(int width, int height, Source source)
    : _width(std::clamp(width, 1, largest)), _height(std::clamp(height, 1, largest)), _source(std::move(source)) {}

Texture::~Texture() {
    if (_sent.holder) _sent.holder->drop(*this);
}

const Picture& Texture::picture() const {
    if (_picture.empty() && _source) {
        _picture = _source();
        static const Picture notYet(1, 1);
        if (_picture.empty()) return notYet;
        if (_picture.width != _width || _picture.height != _height) _picture = Picture(_width, _height);
    }
    return _picture;
}

Picture& Texture::edit() {
    picture();
    _source = nullptr;
    ++_changes;
    return _picture;
}

void Texture::unload() const {
    letGo();
    if (_source && _sent.holder) _sent.holder->drop(*this);
}

void Texture::letGo() const {
    if (_source) _picture = {};
}
