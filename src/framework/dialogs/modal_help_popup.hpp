#pragma once

#include "framework/dialogs/mono_modal_animated.hpp"

class Image;
class Label;

// Explains one thing with a title, a picture and a few lines.
class ModalHelpPopup : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    // `sprite` is a picture's source, as tables name it. None when its template is missing.
    static ModalHelpPopup* Make(const Text& title, const Value& sprite, const Text& description);
    using MonoModalAnimated::make;
    void make(const Text& title, const Value& sprite, const Text& description);

private:
    Ref<Label> _description, _title;
    Ref<Image> _sprite;
};
