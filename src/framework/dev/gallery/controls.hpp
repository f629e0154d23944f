#pragma once

#include "engine/template/binding.hpp"
#include "framework/dev/gallery/gallery.hpp"

// The controls of a panel, as lists in its template. A button for each thing that can be tried there:
//   {"title": "Pop in", "tap": ["pops", "playEnter"]}
class GalleryButtons : public GalleryPart {
    REGISTERED_CLASS
public:
    struct Entry {
        Text title;
        Bindings tap;
    };

protected:
    void fill() override;

private:
    std::vector<Entry> _buttons;
};

// And a slider for any number that a template can set, so that a designer finds the right one by playing with it:
//   {"title": "Growing", "of": "badge", "field": "_steps.0._duration", "most": 2, "then": ["badge", "play"]}
class GalleryKnobs : public GalleryPart {
    REGISTERED_CLASS
public:
    struct Knob {
        Text title;
        Ref<Object> of;  // some component there has the field
        Text field;
        float least = 0, most = 1;
        Bindings then;  // after each change
    };

protected:
    void fill() override;

private:
    std::vector<Knob> _knobs;
};

template <>
struct ConvertType<GalleryButtons::Entry> : ConvertStruct<GalleryButtons::Entry> {};
template <>
struct ConvertType<GalleryKnobs::Knob> : ConvertStruct<GalleryKnobs::Knob> {};
