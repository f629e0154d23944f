#pragma once

#include "common/base/bag.hpp"
#include "engine/text/label.hpp"

// Shows one text after another: hints while a screen loads, or the dots that say that it does.
class PolishingTextLoop : public Component {
    REGISTERED_CLASS
public:
    void setText(std::vector<Text> texts, int loops, double duration, bool randomOrder);  // loops below 0: without end
    void loopText();  // the next one, and so on; in order it begins with the second

private:
    // Authored.
    Ref<Label> _text;
    bool _randomOrder = false;
    int _loops = -1;
    float _duration = 1;
    std::vector<Text> _textList;

    int _repeatCount = 0;
    Bag<Text> _randomTextList;
    Text _currentText;
    Routine _next;
};
