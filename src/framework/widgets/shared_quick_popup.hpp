#pragma once

#include "base/registry/convert_geometry.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/sequence.hpp"
#include "engine/text/label.hpp"
#include "framework/canvas/canvas_manager.hpp"

// Base of texts that float above a place for a moment. Each call makes one of its own; none waits for another.
class FloatingText : public Component {
    REGISTERED_CLASS
public:
    // Rolls from one number to another.
    void updateDisplayValue(int32_t originalscore, int32_t score, Action callback = {});

protected:
    void put(Vec2 worldPos, Object* parent, CanvasManager::Layer layer);
    void setText(const Value& text);  // an empty one hides the label
    // Calls back after the animation's end, unless the object has gone before.
    void endWith(Sequence animation, bool destroys, Action callback);

    Ref<Label> _displayText;
    Ref<CanvasGroup> _alphaGroup;
};

// A text, a picture or both, which rise and grow into their place: "Copied!"
class SharedQuickPopUp : public FloatingText {
    REGISTERED_CLASS
public:
    enum class ColoredText { Red, Green, Purple, Pink, Yellow, ProgressionLightPurple };
    struct Options {
        float yOffset = 120;  // so far it rises
        float duration = 0.9f;
        float scale = 1;
        bool kill = true;    // fades and goes at the end; else its owner removes it
        Value picture = {};  // whatever a content slot can show
        ColoredText textColor = ColoredText::Purple;
        Action callback = {};
        Object* parent = nullptr;  // none: above everything
    };
    static SharedQuickPopUp* Make(Vec2 worldPos, const Value& text, const Options& options);
    static SharedQuickPopUp* Make(Vec2 worldPos, const Value& text) { return Make(worldPos, text, Options()); }
    static SharedQuickPopUp* MakeAlt(Vec2 worldPos, const Value& text, const Options& options);

private:
    static SharedQuickPopUp* make(const char* source, Vec2 worldPos, const Value& text, const Options& options);
    void fill(const Value& text, const Options& options);
    void animate(const Options& options);

    Ref<Image> _displayImage;
    std::vector<Text> _Mats;  // the label's font material for each colour
};

// A number that pops up over a cell, in the colour of the card's boost level.
class SharedQuickPopUp1 : public FloatingText {
    REGISTERED_CLASS
public:
    // Levels count from 1; a negative one stands for a loss.
    static SharedQuickPopUp1* Make(Vec2 worldPos, const Value& text, int32_t boostLevel, Action callback = {},
                                   Object* parent = nullptr);
    struct Stamp {
        float yOffset = -20;
        float duration = 1.2f;
        float scale = 1.5f;
    };
    // Stamped on, a little turned, and quickly gone.
    static SharedQuickPopUp1* MakeAlt(Vec2 worldPos, const Stamp& stamp, const Value& text, int32_t boostLevel,
                                      Action callback = {}, Object* parent = nullptr);

private:
    static SharedQuickPopUp1* make(const char* source, Vec2 worldPos, const Value& text, int32_t boostLevel,
                                   Object* parent);
    Colour colourOf(int32_t boostLevel) const;
    Sequence pop();
    Sequence stampOn(const Stamp& stamp);

    std::vector<Colour> _boostColors;  // from level 1; the last one is for all above
    Colour _lossColor{1, 0, 0, 1};
};
