#pragma once

#include <GLES2/gl2.h>

// The driver's functions that the renderer uses. They are looked up at run time, so that the same code also runs on a
// driver that does nothing, to measure what drawing costs the game itself.
struct Gl {
    // clang-format off
#define GL_FUNCTIONS(X) \
    X(ActiveTexture) X(AttachShader) X(BindAttribLocation) X(BindBuffer) X(BindFramebuffer) X(BindRenderbuffer) \
    X(BindTexture) X(BlendColor) X(BlendFunc) X(BufferData) X(Clear) X(ClearColor) X(ColorMask) X(CompileShader) X(CreateProgram) \
    X(CreateShader) X(DeleteFramebuffers) X(DeleteRenderbuffers) X(DeleteShader) X(DeleteTextures) X(Disable) \
    X(DrawElements) X(Enable) X(EnableVertexAttribArray) X(Finish) X(FramebufferRenderbuffer) \
    X(FramebufferTexture2D) X(GenBuffers) X(GenFramebuffers) X(GenRenderbuffers) X(GenTextures) X(GetIntegerv) \
    X(GetProgramInfoLog) X(GetProgramiv) X(GetShaderInfoLog) X(GetShaderiv) X(GetString) X(GetUniformLocation) \
    X(LinkProgram) X(PixelStorei) X(ReadPixels) X(RenderbufferStorage) X(Scissor) X(ShaderSource) X(StencilFunc) \
    X(StencilOp) X(TexImage2D) X(TexParameteri) X(Uniform1f) X(Uniform1i) X(Uniform2f) X(Uniform4f) X(UseProgram) \
    X(VertexAttribPointer) X(Viewport)
    // clang-format on
#define GL_MEMBER(name) decltype(&gl##name) name;
    GL_FUNCTIONS(GL_MEMBER)
#undef GL_MEMBER

    static Gl idle();
    // False when one is missing.
    bool load(void* (*find)(const char* name));
};
