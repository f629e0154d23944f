#include "engine/draw/driver/shaders.hpp"

#include "engine/draw/detail/draw_list.hpp"

#include "base/log/log.hpp"

namespace {
// Each value that goes from corners to pixels has its price, so a program has only those that it uses.
const char* const sharedSource = R"(
#ifdef GL_FRAGMENT_PRECISION_HIGH
precision highp float;
#else
precision mediump float;
#endif
varying vec4 vColour;
#if defined(PICTURE) || defined(GLYPHS) || defined(BACKDROP)
#define TEXTURED
varying vec2 vUv;
#endif
#if defined(GLYPHS) || defined(COVERED)
#define LINE
varying vec3 vLine;
#endif
#ifdef RECOLOURS
varying vec4 vOverlay;
varying float vGrey;
#endif
)";

// Colours are premultiplied. Opacity 0 with a colour adds light.
const char* const vertexSource = R"(
precision highp float;
attribute vec2 at;
attribute vec2 uv;
attribute vec4 colour;
attribute vec4 overlay;
attribute vec4 effects;
attribute vec2 line;
uniform vec2 scale;
uniform vec2 part;

void main() {
    gl_Position = vec4(at * scale - 1.0, 0.0, 1.0);
    vColour = vec4(colour.rgb, 1.0 - effects.y) * colour.a;
#ifdef BACKDROP
    vUv = at * scale * 0.5 * part;
#elif defined(TEXTURED)
    vUv = uv;
#endif
#ifdef LINE
    vLine = vec3(line, effects.z * 0.3);
#endif
#ifdef RECOLOURS
    vOverlay = vec4(overlay.rgb * colour.a, overlay.a);
    vGrey = effects.x;
#endif
}
)";

// Pictures take the next smaller copy a little late, which keeps them crisp. A blur reads between two pixels on either
// side, and so gets five for the price of three.
const char* const fragmentSource = R"(
uniform sampler2D picture;
uniform sampler2D coverTexture;
uniform vec4 cover;
uniform float coverAmount;
uniform float least;
uniform vec2 spread;
uniform vec2 edge;

void main() {
#if defined(GLYPHS)
    float ink = clamp(texture2D(picture, vUv).a * vLine.x + vLine.y, 0.0, 1.0);
    vec4 c = vec4(ink + vLine.z * ink * (1.0 - ink));
#elif defined(SPREADS)
    vec4 c = texture2D(picture, vUv) * 0.34 +
             (texture2D(picture, vUv - spread) + texture2D(picture, min(vUv + spread, edge))) * 0.33;
#elif defined(BACKDROP)
    vec4 c = texture2D(picture, min(vUv, edge));
#elif defined(TEXTURED)
    vec4 c = texture2D(picture, vUv, -0.5);
#else
    vec4 c = vec4(1.0);
#endif
#ifdef COVERED
    float covered = texture2D(coverTexture, vec2(vLine.x, 1.0 - vLine.y) * cover.xy + cover.zw).a;
    c *= 1.0 + (covered - 1.0) * coverAmount;
#endif
#ifdef CUTS
    if (c.a < least) discard;
#endif
#ifdef BACKDROP
    vec4 result = c;  // its colour only says how much it is blurred
#else
    vec4 result = c * vColour;
#endif
#ifdef RECOLOURS
    result.rgb += (dot(result.rgb, vec3(0.299, 0.587, 0.114)) - result.rgb) * vGrey;
    result.rgb += (vOverlay.rgb * c.a - result.rgb) * vOverlay.a;
#endif
    gl_FragColor = result;
}
)";
}  // namespace

GLuint Shaders::compile(GLenum kind, int parts, const char* source) {
    constexpr const char* names[] = {"PICTURE", "GLYPHS", "BACKDROP", "SPREADS", "RECOLOURS", "CUTS", "COVERED"};
    std::string defines;
    for (size_t i = 0; i < std::size(names); ++i)
        if (parts & 1 << i) defines += std::string("#define ") + names[i] + "\n";
    const char* sources[] = {defines.c_str(), sharedSource, source};
    GLuint shader = _gl.CreateShader(kind);
    _gl.ShaderSource(shader, std::size(sources), sources, nullptr);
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
    program.part = _gl.GetUniformLocation(program.name, "part");
    program.edge = _gl.GetUniformLocation(program.name, "edge");
    program.spread = _gl.GetUniformLocation(program.name, "spread");
    program.cover = _gl.GetUniformLocation(program.name, "cover");
    program.coverAmount = _gl.GetUniformLocation(program.name, "coverAmount");
    program.least = _gl.GetUniformLocation(program.name, "least");
    const char* const samplers[] = {"picture", "coverTexture"};
    for (GLint i = 0; i < 2; ++i) _gl.Uniform1i(_gl.GetUniformLocation(program.name, samplers[i]), i);
    return program;
}

const Shaders::Program& Shaders::get(int parts) {
    Program& program = _programs[parts];
    if (!program.linked) program = link(parts);
    return program;
}
