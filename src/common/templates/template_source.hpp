#pragma once

#include "base/life/ref.hpp"
#include "base/value/value.hpp"

class Object;

// Where a template or a picture comes from, as tables and callers name it:
//   "modal/modalDevTools"                         came with the game
//   ["logos", "hw/logo"], also as a text          lies in a content pack
//   {"path": "hw/logo", "bundle": "logos"}        the same; without "bundle" it came with the game
//   an object                                     is copied
struct TemplateSource {
    TemplateSource() = default;
    TemplateSource(const Value& value);
    TemplateSource(const char* text) : TemplateSource(Value(text)) {}
    TemplateSource(const Text& text) : TemplateSource(Value(text)) {}
    TemplateSource(Object* object);

    Text path;
    Text bundle;  // empty for what came with the game
    Ref<Object> original;

    bool empty() const { return path.empty() && !original; }
};
