#pragma once

#include "engine/motion/sequence.hpp"
#include "engine/scene/component.hpp"

class Label;
class Puppet;

// The place where a story's hero stands, with his speech bubble. He comes from the story's pack; until he is there, and
// if he never comes, he does nothing and only the bubble speaks.
class StoryFigure : public Component {
    REGISTERED_CLASS
public:
    void load(const Text& source);
    void perform(const Text& clip);  // once, and idle again
    void keepUp(const Text& clip);   // until the next
    void tell(const Text& clip);     // this, and talking until the next
    void say(const Text& words, double seconds, const Text& clip = "talk");

private:
    // Authored.
    Ref<Object> _mascotAnchor;
    Ref<Label> heroQuipText;  // its parent is the bubble

    Ref<Puppet> _puppet;
    Sequence _speech;
};
