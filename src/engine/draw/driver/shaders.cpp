#include "engine/draw/driver/shaders.hpp"

#include "engine/draw/detail/draw_list.hpp"

#include "base/log/log.hpp"

namespace {
const char* const vertexSource = R"(
attribute vec2 at;
attribute vec2 uv;
attribute vec4 colour;
attribute vec4 overlay;
attribute vec4 effects;
attribute vec2 line;
uniform vec2 scale;
uniform vec2 fieldTexel;
varying vec2 vUv;
varying vec4 vColour;
varying vec4 vOverlay;
varying vec4 vEffects;
varying vec4 vLine;

void main() {
    gl_Position = vec4(at * scale - 1.0, 0.0, 1.0);
    vUv = uv;
    vColour = colour;
    vOverlay = overlay;
    vEffects = effects;
    // Taps lie a quarter of a screen pixel from the middle, but never further than a pixel of the field.
    vLine = vec4(line, fieldTexel * min(1.0, 8.0 / max(line.x, 0.01)));
}
)";

// Colours are premultiplied. Opacity 0 with a colour adds light. Pictures take the next smaller copy a little late,
// which keeps them crisp.
const char* const fragmentSource = R"(
#ifdef GL_FRAGMENT_PRECISION_HIGH
precision highp float;
#else
precision mediump float;
#endif
uniform sampler2D picture;
uniform sampler2D field;
uniform sampler2D coverTexture;
uniform vec4 cover;
uniform float coverAmount;
uniform float least;
varying vec2 vUv;
varying vec4 vColour;
varying vec4 vOverlay;
varying vec4 vEffects;
varying vec4 vLine;

#ifdef FIELDS
float tap(vec2 offset) {
    return clamp(texture2D(field, vUv + offset).a * vLine.x + vLine.y, 0.0, 1.0);
}
vec4 ink() {
    float c = 0.25 * (tap(-vLine.zw) + tap(vLine.zw) + tap(vec2(vLine.z, -vLine.w)) + tap(vec2(-vLine.z, vLine.w)));
    c += vEffects.z * 0.3 * c * (1.0 - c);
    return vec4(c);
}
#endif

void main() {
#ifdef FIELDS
#ifdef PICTURES
    vec4 c = vEffects.w > 0.5 ? ink() : texture2D(picture, vUv, -0.5);
#else
    vec4 c = ink();
#endif
#else
    vec4 c = texture2D(picture, vUv, -0.5);
#endif
#ifdef COVERED
    float covered = texture2D(coverTexture, vec2(vLine.x, 1.0 - vLine.y) * cover.xy + cover.zw).a;
    c *= 1.0 + (covered - 1.0) * coverAmount;
#endif
#ifdef CUTS
    if (c.a < least) discard;
#endif
    vec3 rgb = c.rgb * vColour.rgb;
    rgb += (dot(rgb, vec3(0.299, 0.587, 0.114)) - rgb) * vEffects.x;
    rgb += (vOverlay.rgb * c.a - rgb) * vOverlay.a;
    gl_FragColor = vec4(rgb, c.a * (1.0 - vEffects.y)) * vColour.a;
}
)";
}  // namespace

GLuint Shaders::compile(GLenum kind, int parts, const char* source) {
    const char* sources[5] = {};
    GLsizei count = 0;
    if (parts & Pictures) sources[count++] = "#define PICTURES\n";
    if (parts & Fields) sources[count++] = "#define FIELDS\n";
    if (parts & Cuts) sources[count++] = "#define CUTS\n";
    if (parts & Covered) sources[count++] = "#define COVERED\n";
    sources[count++] = source;
    GLuint shader = _gl.CreateShader(kind);
    _gl.ShaderSource(shader, count, sources, nullptr);
    _gl.CompileShader(shader);
    return shader;
}

Shaders::Program Shaders::link(int parts) {
    Program program;
    program.linked = true;
    program.name = _gl.CreateProgram();
    GLuint vertex = compile(GL_VERTEX_SHADER, parts, vertexSource);
    GLuint fragment = compile(GL_FRAGMENT_SHADER, parts, fragmentSource);
    _gl.AttachShader(program.name, vertex);
    _gl.AttachShader(program.name, fragment);
    const char* const attributes[] = {"at", "uv", "colour", "overlay", "effects", "line"};
    for (GLuint i = 0; i < std::size(attributes); ++i) _gl.BindAttribLocation(program.name, i, attributes[i]);
    _gl.LinkProgram(program.name);
    GLint linked = 1;
    _gl.GetProgramiv(program.name, GL_LINK_STATUS, &linked);
    if (!linked) {
        char text[1024] = "";
        for (GLuint shader : {vertex, fragment}) {
            _gl.GetShaderInfoLog(shader, sizeof text, nullptr, text);
            if (*text) Log::error(std::string("a shader does not compile: ") + text);
        }
        _gl.GetProgramInfoLog(program.name, sizeof text, nullptr, text);
        Log::error(std::string("a shader does not link: ") + text);
    }
    _gl.DeleteShader(vertex);
    _gl.DeleteShader(fragment);

    _gl.UseProgram(program.name);
    program.scale = _gl.GetUniformLocation(program.name, "scale");
    program.fieldTexel = _gl.GetUniformLocation(program.name, "fieldTexel");
    program.cover = _gl.GetUniformLocation(program.name, "cover");
    program.coverAmount = _gl.GetUniformLocation(program.name, "coverAmount");
    program.least = _gl.GetUniformLocation(program.name, "least");
    const char* const samplers[] = {"picture", "field", "coverTexture"};
    for (GLint i = 0; i < 3; ++i) _gl.Uniform1i(_gl.GetUniformLocation(program.name, samplers[i]), i);
    return program;
}

const Shaders::Program& Shaders::get(int parts) {
    Program& program = _programs[parts];
    if (!program.linked) program = link(parts);
    return program;
}
