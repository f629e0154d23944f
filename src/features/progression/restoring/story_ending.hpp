#pragma once

#include "common/audio/clip_field.hpp"
#include "common/localization/string_localized.hpp"
#include "engine/motion/sequence.hpp"
#include "engine/scene/component.hpp"

class Button;
class CanvasGroup;
class Image;
class Label;
class Particles;
class Story;
class StoryFigure;
class Teletype;

// The show for a restored story: its scene grows out of the book's last page until it fills the screen, its hero says
// goodbye line by line as the player taps, and the scene goes back into the book.
class StoryEnding : public Component {
    REGISTERED_CLASS
public:
    void play(const Story& story, const Object& pagePicture, Action done);
    void tapAdvance();

private:
    void frameScene();
    Tween growTo(float share);
    void celebrate();
    void sayLine();
    void end();

    // Authored.
    Ref<Object> _window;  // cuts the scene
    Ref<Image> _storyCompleteFullScreenImage, _comeback, _dim;
    Ref<CanvasGroup> _textArea;
    Ref<Label> _restoredText, _heroName;
    std::vector<Ref<Particles>> _sparkles;  // middle, left, right
    Ref<StoryFigure> _character;
    Vec2 _characterStoryCompleteOffScreenPosition{-270, -2200}, _characterStoryCompleteOnScreenPosition{-270, -794};
    Ref<Object> _bubble, _tapAdvanceImage;
    Ref<Teletype> storyTeletype;
    Ref<Button> _tapAdvanceButton;
    SoundClipPtr _storyCompleteMusic;
    float _storyCompleteInterval = 5;  // for which the scene is seen by itself

    Rect _onPage;
    float _grown = 0, _zoom = 1;
    Tween _zooming;
    std::vector<StringLocalized> _storyCompleteQuips;
    size_t _storyIndex = 0;
    Action _done;
};
