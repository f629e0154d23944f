#pragma once

#include "engine/motion/sequence.hpp"
#include "engine/text/label.hpp"

// Lets a character say something whenever it is tapped, and when the screen opens: one of the texts whose keys begin
// with an occasion, "quip_welcome_back", and whose speaker it is. With "quip_" it says what is true at any time. The
// first time of all it introduces itself.
class Quips : public Component {
    REGISTERED_CLASS
public:
    void speak();
    void speakAbout(const Text& occasion);  // from now on; at once unless a toast lies on its words
    void fallSilent();                      // as it leaves

private:
    void onStarted() override;
    std::vector<Text> lines() const;
    void say(const Text& key);

    Text _speaker, _occasion, _introduction;
    float _silence = -1;  // seconds until it speaks by itself; below 0: never
    Ref<Object> _bubble;  // is seen while it speaks
    Ref<Label> _label;
    Sequence _speech;
};
