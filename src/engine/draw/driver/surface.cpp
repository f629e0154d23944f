#include "engine/draw/driver/surface.hpp"

void Surface::resize(int width, int height) {
    if (width == _width && height == _height) return;
    _width = width;
    _height = height;
    if (isWindow()) {
        _gl.GenFramebuffers(1, &_frame);
        _gl.GenTextures(1, &_colours);
        _gl.GenRenderbuffers(1, &_stencil);
    }
    _gl.BindFramebuffer(GL_FRAMEBUFFER, _frame);
    _gl.BindTexture(GL_TEXTURE_2D, _colours);
    _gl.TexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    _gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    _gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    _gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    _gl.FramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, _colours, 0);
    _gl.BindRenderbuffer(GL_RENDERBUFFER, _stencil);
    _gl.RenderbufferStorage(GL_RENDERBUFFER, GL_STENCIL_INDEX8, width, height);
    _gl.FramebufferRenderbuffer(GL_FRAMEBUFFER, GL_STENCIL_ATTACHMENT, GL_RENDERBUFFER, _stencil);
}

void Surface::use(const Rect& part) const {
    _gl.BindFramebuffer(GL_FRAMEBUFFER, _frame);
    _gl.Viewport(static_cast<GLint>(part.x), static_cast<GLint>(part.y), static_cast<GLsizei>(part.width),
                 static_cast<GLsizei>(part.height));
}
